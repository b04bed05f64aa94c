/*
 * Builds a centred panel over a shaded screen: heading, a column with the text, and a row of two
 * buttons. The first answer sends `confirmed` and frees the window; the second goes through the
 * popup's dismiss.
 */
#include "Platform/Interface/confirm_window.h"

#include "Platform/Interface/button.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/series.h"

namespace {

// Only the picture filter and hints lie higher.
constexpr int NUMBER = 126;
constexpr double WIDTH = 420;

}

ConfirmWindow::ConfirmWindow(std::string title, std::string text, std::string yes, std::string no) : Popup(NUMBER) {
    set_shade(rgb(0, 0.6f));
    _panel = add<Panel>();
    _panel->set_kind("Window");
    _panel->center_in_parent();
    _panel->set_least(WIDTH, 0);
    auto* whole = _panel->add<Column>();
    auto* heading = whole->add<Label>(std::move(title));
    heading->set_kind("Heading");
    heading->set_wrapped(true);
    _column = whole->add<Column>();
    // Spare height goes to this column, so the answers stay at the bottom when the window is made
    // higher.
    _column->set_stretch(0, 1);
    auto* words = _column->add<Label>(std::move(text));
    words->set_wrapped(true);
    auto* answers = whole->add<Row>();
    const auto answer = [answers](std::string caption) {
        auto* button = answers->add<Button>(std::move(caption));
        // Equal stretch gives both answers the same share of the row.
        button->set_stretch(1);
        return button;
    };
    answer(std::move(yes))->pressed.connect(this, [this] {
        // In this order: what is going away hears nothing.
        confirmed.emit();
        // Freed later, not here: the button whose signal is still running belongs to this window.
        free_later();
    });
    answer(std::move(no))->pressed.connect(this, [this] { dismiss(); });
}

void ConfirmWindow::set_window_scale(double scale) {
    _panel->set_scale({scale, scale});
}

void ConfirmWindow::set_least_window(double width, double height) {
    // Replaces both limits, so the width given here takes the place of WIDTH.
    _panel->set_least(width, height);
}
