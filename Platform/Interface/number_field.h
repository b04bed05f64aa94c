// number_field.h
// A whole number between two ends: typed, or stepped with its two buttons, the arrow keys and the wheel.
#pragma once
#include <cstdint>

#include "Platform/Interface/text_field.h"

class Button;

class NumberField : public TextField {
public:
    explicit NumberField(int64_t from = 0, int64_t to = 100);

    int64_t value() const { return _value; }
    // Clamps, and tells nobody.
    void set_value(int64_t value);
    void set_range(int64_t from, int64_t to);
    void set_step(int64_t step) { _step = step; }
    // Of its buttons, for fingers. Before it enters the tree.
    void set_step_width(double width) { _step_width = width; }
    // By the player, for values that differ: stepped, or typed and taken over.
    Signal<int64_t> value_changed;
    // What is typed, as it would be taken over now.
    int64_t typed() const;
    // Takes over what is typed. Enter and losing the focus do it too; call it before the value is sent.
    void commit();

protected:
    void assemble() override;
    std::string accepted(std::string text) const override;
    bool key(const Event& event) override;
    bool enter_pressed(const Event& event) override;
    bool wheel(const Touch& touch, Point notches) override;
    void release(const Touch& touch) override;
    void focus_changed(bool has_it) override;

private:
    Button* _add_step(const char* sign, int way);
    void _change(int64_t value);
    void _step_by(int way);
    void _show_value();

    int64_t _from;
    int64_t _to;
    int64_t _step = 1;
    double _step_width = 0;
    int64_t _value;
    Button* _less = nullptr;
    Button* _more = nullptr;
};
