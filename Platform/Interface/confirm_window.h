// confirm_window.h
// A question with two answers, in the middle of the screen. It is gone after either; Escape is the second one.
//
//     auto* question = add<ConfirmWindow>("Выйти из игры?", "Закрыть игру?", "Выйти", "Остаться");
//     question->confirmed.connect(this, [] { system_services::quit(); });
#pragma once
#include "Platform/Interface/popup.h"

class Panel;

class ConfirmWindow : public Popup {
public:
    ConfirmWindow(std::string title, std::string text, std::string yes, std::string no);

    Signal<> confirmed;
    // "No", Escape or "back": `dismissed` of the popup.

    // What more it shows stands here, below the text.
    Control& column() { return *_column; }
    void set_least_window(double width, double height);
    // Everything in the window is so much larger.
    void set_window_scale(double scale);

private:
    Panel* _panel;
    Control* _column;
};
