// text_entry.h
// What all fields for typing share: caret and selection, keys, clipboard, input methods. `TextField` shows one line,
// `TextArea` several.
//
// Looks: "normal", "focus" and "read_only"; "placeholder_color", "caret_color", "selection_color".
#pragma once
#include "Platform/Interface/editing.h"
#include "Platform/Interface/text_look.h"
#include "Platform/Scene/timer.h"

class TextEntry : public Control {
public:
    TextEntry();

    const std::string& text() const { return _editing.text(); }
    // By the program: tells nobody. The caret goes to the end.
    void set_text(std::string_view text);
    // By the player.
    Signal<std::string> changed;
    // The player pressed Enter.
    Signal<std::string> submitted;
    Signal<bool> focused;

    void set_placeholder(std::string placeholder);
    // In characters; 0 for no end.
    void set_most(int characters) { _most = characters; }
    // Can still be selected and copied.
    bool read_only() const { return _read_only; }
    void set_read_only(bool read_only);
    void set_keyboard(KeyboardKind kind) { _keyboard = kind; }
    // The line that tells what became of the text: where there is little room, it stays in sight with the field.
    void set_answer(Control* line) { _answer = line; }
    Rect in_sight() const override;

    // Places are gaps between characters.
    int caret() const { return _editing.caret(); }
    void set_caret(int place) { select(place, place); }
    void select(int from, int to);
    void select_all() { select(0, _editing.length()); }
    std::string selected() const { return _editing.selected(); }

    bool takes_text() const override { return !_read_only; }

protected:
    // The text as it is shown, with what an input method still works on.
    virtual std::string shown() const;
    // What of a typed or pasted text may enter.
    virtual std::string accepted(std::string text) const { return text; }
    virtual std::vector<TextLine> broken(const std::string& shown) const = 0;
    // Where the upper left corner of the text lies, in its own units.
    virtual Point start() const = 0;
    // Where a line begins, counted from there.
    virtual double indent(const TextLine&) const { return 0; }
    // Something about text or caret has changed: the caret has to stay in view.
    virtual void follow_caret() = 0;
    virtual bool enter_pressed(const Event& event);

    const std::vector<TextLine>& lines() const { return _lines; }
    void break_lines() { _lines = broken(shown()); }
    // Counted from `start()`.
    Rect caret_area() const;
    const TextLook& look() const { return _look; }
    Sides margins() const;
    void draw_box(Canvas& canvas);
    void draw_text(Canvas& canvas, Point start);
    void type(std::string_view text);

    void restyle() override;
    void arrange() override;
    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    void release(const Touch& touch) override;
    void cancel(const Touch&) override { _selecting = false; }
    bool key(const Event& event) override;
    void focus_changed(bool has_it) override;

private:
    struct Part {
        int from;
        int to;
        Colour colour;
    };

    bool _press_key(const Event& event);
    bool _press_shortcut(const Event& event);
    void _compose(const Event& event);
    void _erase(int until);
    void _go(int place, bool selecting);
    void _go_lines(int count, bool selecting);
    void _edited();
    void _moved();
    void _begin_text();
    void _show_caret();

    // Places of the shown text differ while an input method is at work.
    int _shown_caret() const;
    size_t _line_of(int place) const;
    int _place_at(Point point) const;
    void _draw_parts(Canvas& canvas, size_t line, Point at, const Part& part) const;

    Editing _editing;
    std::string _placeholder;
    std::string _composition;
    int _composed_caret = 0;
    int _most = 0;
    bool _read_only = false;
    KeyboardKind _keyboard = KeyboardKind::text;
    Weak<Control> _answer;

    std::vector<TextLine> _lines;
    // The column that the caret keeps on its way up and down; -1 for none.
    double _column = -1;
    bool _selecting = false;
    int _presses = 0;
    double _last_press = -1;
    Point _pressed_at;
    bool _caret_seen = false;
    Timer _blinking;

    Style _normal;
    Style _focus;
    Style _quiet;
    Colour _placeholder_colour;
    Colour _caret_colour;
    Colour _selection_colour;
    TextLook _look;
};
