#include "Systems/UI/toast_panel.h"

#include "Platform/Core/text.h"
#include "Platform/Interface/surface.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/notification_paper.h"
#include "Systems/UI/scroll_hint.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr const char* PLATE = "notification_plate";
// Seconds until a notice can be read and answered.
constexpr double UNSEEN = 0.6;

struct Dress {
    Sides margins;
    Colour symbol;
    Colour title;
    Colour text;
    Colour done;
    Colour open;
    Colour ground;
};
constexpr Dress ON_PLATE{.margins = {12, 16, 20, 16},
                         .symbol = rgb(0xe2bd6e),
                         .title = rgb(0xf0e2b6),
                         .text = rgb(0xd6cfbb),
                         .done = profile_news::DONE,
                         .open = profile_news::OPEN,
                         .ground = rgb(0x343126)};
constexpr Dress ON_PAPER{.margins = 20,
                         .symbol = rgb(0x75501e),
                         .title = rgb(0x2b2415),
                         .text = rgb(0x3d3422),
                         .done = rgb(0x36552a),
                         .open = rgb(0x75501e),
                         .ground = rgb(0xc9bea0)};

// Larger letters are for headings that take two lines at most with them.
class heading : public soft_label {
protected:
    void fit(double width) override {
        look().choose([this, width] {
            return look().words_fit(text(), width) && look().font.wrap(text(), look().size, width).size() <= 2;
        });
    }
};

// As high as its text, but no higher than it may be.
class long_text : public Scroll {
public:
    std::function<double(double width)> most_height;

protected:
    double least_height(double width) override {
        return std::min(parts().front()->height_needed(width - bar_width() - number("bar_gap")), most_height(width));
    }
    void arrange() override {
        Scroll::arrange();
        // Only where there is something to scroll does a press mean the toast, and not what lies beneath.
        set_pointer(most_offset().y > 0 ? Pointer::takes : Pointer::ignores);
    }
};

}

toast_panel::toast_panel() : toast_panel(!kit_style::has(PLATE)) {}

toast_panel::toast_panel(bool on_paper) : _on_paper(on_paper) {
    const Dress& dress = on_paper ? ON_PAPER : ON_PLATE;
    auto plate = std::make_shared<notification_paper>(
        on_paper ? Picture::load("Data/Art/Retro/ui/notification_plate_plain.png") : Picture(), dress.margins);
    if (!on_paper)
        plate->use_kit(kit_style::style(PLATE));
    set_style(std::move(plate));
    set_pointer(Pointer::ignores);

    _row = add<Row>();
    _row->set_pointer(Pointer::ignores);
    _symbol = _row->add(FieldTheme::label("✓", 26, dress.symbol));
    _symbol->set_shadow_strength(on_paper ? 0 : 0.75);
    _symbol->set_align(Align::center);

    auto* column = _row->add<Column>();
    column->set_pointer(Pointer::ignores);
    column->set_stretch(1);
    column->set_gap(4);
    _title = column->add<heading>();
    _title->set_wrapped(true);
    _title->set_shadow_strength(on_paper ? 0 : 0.6);
    _title->override("font_color", chrome_palette::color(dress.title));
    _title->set_least(0, 34);

    auto* holder = column->add<Margin>();
    holder->set_pointer(Pointer::ignores);
    auto* scroll = holder->add<long_text>();
    _scroll = scroll;
    holder->add<scroll_hint>(*scroll, dress.ground)->fill_parent();
    auto* beside_bar = scroll->add<Margin>(Sides{0, 0, 6, 0});
    beside_bar->set_pointer(Pointer::ignores);
    _text = beside_bar->add<RichText>();
    _text->override("font_color", chrome_palette::color(dress.text));
    _text->override("shadow_color", rgb(0, on_paper ? 0 : 0.55f));
    _text->override("line_spacing", 4.0);
    _text->set_least(0, 32);

    _actions = column->add<Row>();
    _actions->set_pointer(Pointer::ignores);
    scroll->most_height = [this](double width) {
        constexpr double LEAST = 32, MARGINS = 64;
        const double buttons = _actions->visible() ? _actions->height_needed(width) : 0;
        return std::max(LEAST, notification_layout::area().height - MARGINS - _title->height_needed(width) - buttons);
    };
}

void toast_panel::show(const profile_news::Item& item, const std::vector<toast_action>& actions) {
    const Dress& dress = _on_paper ? ON_PAPER : ON_PLATE;
    const int title = notification_layout::points(22, 13);
    FieldTheme::set_points(*_title, title);
    FieldTheme::set_points(*_text, notification_layout::points_below(title, 17, 12));

    if (!_on_paper) {
        // The sign stands in the middle of the plate's well, the text beyond it; the plate is drawn in whole pixels.
        constexpr double WELL_MIDDLE = 15.5, TEXT = 35;
        const double pixel = kit_style::pixel(WindowSurface::current()->pixel()), left = dress.margins.left;
        const double width = 2 * (WELL_MIDDLE * pixel - left);
        _symbol->set_least(width, 0);
        _row->set_gap(TEXT * pixel - left - width);
    }
    _symbol->set_text(item.symbol);
    _title->set_text(item.title);
    std::vector<RichText::Piece> pieces = item.caption;
    for (RichText::Piece& piece : pieces)
        if (piece.colour)
            piece.colour = chrome_palette::color(*piece.colour == profile_news::DONE ? dress.done : dress.open);
    _text->set_pieces(std::move(pieces));
    _scroll->set_offset({});
    _show_actions(actions);
}

void toast_panel::_show_actions(const std::vector<toast_action>& actions) {
    _actions->clear();
    _actions->set_visible(!actions.empty());
    for (const toast_action& action : actions) {
        auto* button =
            _actions->add<soft_button>(action.key.empty() ? action.label : action.key + " · " + action.label);
        button->set_name(action.label);
        button->set_wrapped(true);
        button->set_least(0, 56);
        button->set_stretch(1);
        // A finger that was on its way means what lies beneath.
        button->set_pointer(Pointer::ignores);
        button->after(UNSEEN, [button] { button->set_pointer(Pointer::takes); });
        button->pressed.connect(this, [this, callback = action.callback] {
            end_actions();
            callback();
        });
    }
}

void toast_panel::end_actions() {
    for (Node* each : _actions->children())
        static_cast<soft_button*>(each)->set_enabled(false);
}

bool toast_panel::answer(size_t action) {
    const Nodes buttons = _actions->children();
    auto* button = action < buttons.size() ? static_cast<soft_button*>(buttons[action]) : nullptr;
    if (!button || !button->enabled() || !_actions->visible())
        return false;
    button->click();
    return true;
}

double toast_panel::seconds() const {
    constexpr double LEAST = 5, MOST = 14, TO_NOTICE = 3, LETTERS_A_SECOND = 36;
    const size_t letters = text::length(_title->text()) + text::length(_text->visible_text());
    return std::clamp(TO_NOTICE + static_cast<double>(letters) / LETTERS_A_SECOND, LEAST, MOST);
}

bool toast_panel::scrolls_at(Point place) const {
    if (_scroll->most_offset().y <= 0)
        return false;
    const std::vector<Control*> under = WindowSurface::current()->under(place);
    return !under.empty() && under.front()->within(_scroll);
}

void toast_panel::fit(double width) {
    // On a narrow sheet of paper the text needs the room.
    constexpr double ROOM_FOR_SYMBOL = 420;
    _symbol->set_visible(!_on_paper || width >= ROOM_FOR_SYMBOL);
}
