// detail_dialog.h
// The game's dialog: a heading, a body that scrolls, and two buttons, over a dark screen. Add it once and call `popup`
// each time; either button and Escape hide it, and nothing but its owner frees it.
//
//     _question = add<detail_dialog>();
//     _question->confirmed.connect(this, &workshop_view::dismantle);
//     …
//     _question->body->clear();
//     concept_layout::text(*_question->body, "Вещь пропадёт.");
//     _question->popup("Разбор", 420, 460);
#pragma once
#include "Platform/Interface/popup.h"
#include "Platform/Interface/scroll.h"
#include "Systems/UI/ui_theme.h"

class safe_frame;

class detail_dialog : public Popup {
public:
    detail_dialog();

    // The sizes are wishes: no dialog is larger than the safe area. One wider than 360 gets large buttons.
    void popup(std::string title, double height = 360, double width = 360);
    // By `ok`. The dialog is still shown then, and hidden right after.
    Signal<> confirmed;

    Panel* panel;
    soft_label* heading;
    Scroll* scroll;
    Column* body;
    // "Отмена" and "Подтвердить", unless renamed.
    soft_button* cancel;
    soft_button* ok;

    // Beside an answer in capitals the other one is written so, too.
    static void write_alike(const soft_button& yes, soft_button& no);

protected:
    // A button like these two, for the body.
    static Held<soft_button> button(std::string caption);
    void close() override { set_visible(false); }

private:
    void _fit();

    safe_frame* _frame;
    Row* _actions;
    Size _desired;
};
