// update_window.h
// What every update of the game is shown in: a plate over all else, with a bar and up to two answers.
#pragma once
#include <string>

#include "Platform/Interface/layer.h"
#include "Systems/UI/safe_layout.h"

class Button;
class Column;
class Progress;
class music_toggle;
class soft_label;

class update_window : public Layer, public safe_layout::Listener {
public:
    // `music` puts the switch for it into the corner, for windows that lie over the start.
    update_window(int number, double width, bool music = false);
    void safe_layout_changed() override { relayout(); }

    // Shows the window, too. The lower line tells how far it is.
    void say(std::string title, std::string details, std::string state = {});
    void set_title(std::string title);
    void set_state(std::string state);
    // From 0 to 1; below 0 there is no bar.
    void set_share(double share);
    // Without a caption there is no such button. While it works, the first can only be seen.
    void set_answers(const char* first, const char* second = "", bool works = false);
    Signal<bool> answered;

    // A text in the middle of such a window.
    static soft_label* add_text(Control& column, int points, const Colour& colour, std::string text = {});

protected:
    void assemble() override;
    void arrange() override;

private:
    const double _width;
    const bool _has_music;
    soft_label* _title = nullptr;
    soft_label* _details = nullptr;
    Progress* _bar = nullptr;
    soft_label* _state = nullptr;
    Control* _answers = nullptr;
    Button* _first = nullptr;
    Button* _second = nullptr;
    music_toggle* _music = nullptr;
};
