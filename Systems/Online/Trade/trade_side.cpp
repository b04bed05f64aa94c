/*
 * Draws one player's half of the trade and turns presses into signals; it sends nothing itself.
 * The constructor builds the fixed parts once, with the purse button, "add" and "confirm" in the
 * own half alone, and show() refills them from the trade for the player it is given. show() also
 * records in `_open` whether the offer phase is running; allow() combines that with its argument,
 * so it has to be called again after show() when the phase has changed. In the other half
 * `_purse`, `_add` and `_confirm` stay null.
 */
#include "Systems/Online/Trade/trade_side.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Map/map_portrait.h"
#include "Systems/Online/online_layout.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/currency_display.h"
#include "Systems/UI/safe_layout.h"

namespace {

using social_limits::TRADED_STACKS;
constexpr int DIGITS = 6;
constexpr Colour AGREED = rgb(0x1b2a1a);

// For a desktop and for a phone, where letters and buttons are drawn larger anyway.
struct Sizes {
    double portrait, row, cross, button, padding, gap;
    Size icon, purse;
};
// Both tables are constants, and the choice is made anew at each call: a portrait measures 72 on a
// desktop and 46 on a phone.
const Sizes& sizes() {
    static constexpr Sizes DESKTOP{72, 84, 52, 76, 20, 10, {68, 76}, {190, 44}},
        PHONE{46, 66, 66, 66, 14, 6, {40, 46}, {130, 32}};
    return safe_layout::phone() ? PHONE : DESKTOP;
}

// One offered thing: a button to look at it and, in the own half, a cross to take it back. `cross`
// stays null in the other half, so check it or `_own` before use.
class thing_row : public Row {
public:
    explicit thing_row(bool own) {
        set_gap(8);
        button = add<soft_button>();
        button->override("most_width", 0.0);
        button->set_stretch(1);
        button->set_least(0, sizes().row);
        button->set_tooltip("Рассмотреть");
        FieldTheme::list_row(*button, false, 4);
        _row = button->add<Row>();
        _row->set_pointer(Pointer::ignores);
        _row->set_gap(10);
        _text = concept_layout::text(*_row, "", 20);
        _text->set_stretch(1);
        _text->set_fill(Fill::whole, Fill::center);
        _text->set_most_lines(2);
        if (!own)
            return;
        cross = add<soft_button>("×");
        cross->set_kind("StepButton");
        cross->set_least(sizes().cross, sizes().cross);
        cross->set_fill(Fill::center, Fill::center);
        cross->set_tooltip("Забрать из предложения");
    }

    // Called whenever the list is refreshed; an unchanged thing returns at once, so its icon isn't
    // built again. The thing is kept for this comparison and for whoever inspects the row.
    void show(const Value& thing) {
        if (thing == _thing)
            return;
        _thing = thing;
        // The new icon goes in at index 0, in front of the text; appended, it would stand behind
        // it.
        if (_icon)
            _icon->free_later();
        _icon = _row->insert(0, concept_layout::icon(thing, sizes().icon));
        _icon->set_fill(Fill::start, Fill::center);
        // The text tells how many.
        online_layout::plain(*_icon);
        const std::string name = item_catalog::definition_of(thing)["name"].text("Предмет");
        const std::string state = online_layout::state(thing);
        // A state takes the place of the quantity: three bandages without one read "× 3" in the
        // second line, while a thing with a state shows that instead.
        _text->set_text(name + "\n" + (state.empty() ? worded("× %d", thing["quantity"].whole(1)) : state));
    }
    const Value& thing() const { return _thing; }

    soft_button* button;
    soft_button* cross = nullptr;

private:
    Row* _row;
    soft_label* _text;
    Control* _icon = nullptr;
    Value _thing;
};

}

trade_side::trade_side(bool own) : _own(own) {
    set_name(own ? "OwnOffer" : "OtherOffer");
    set_stretch(1, 1);
    auto* column = add<Column>();
    column->set_gap(sizes().gap);
    _add_head(*column);
    auto* listed = concept_layout::hinted_scroll(*column)->add<Column>();
    _things = listed->add<ShownList>();
    _things->set_gaps(0, 6);
    _nothing =
        concept_layout::text(*listed, own ? "Добавьте вещи или рубли." : "Вещей пока нет.", 20, FieldTheme::MUTED);
    _words = concept_layout::text(*column, "", 20, FieldTheme::GOLD);
    say("");
    _add_answer(*column);
}

void trade_side::_add_head(Control& column) {
    auto* head = column.add<Row>();
    head->set_gap(sizes().gap);
    _portrait = head->add<map_portrait>(sizes().portrait);
    auto* texts = head->add<Column>();
    texts->set_gap(0);
    texts->set_align(Fill::center);
    texts->set_stretch(1);
    _name = texts->add(FieldTheme::label("", 24));
    _count = texts->add(FieldTheme::label("", 18, FieldTheme::MUTED));
    for (soft_label* text : {_name, _count})
        text->set_most_lines(1);

    // Where the sum goes depends on the half: straight into the head for the other player, into a
    // button for the own half, so that pressing the sum asks for a new one.
    Control* purse = head;
    if (_own) {
        _purse = head->add<soft_button>();
        _purse->set_name("TradeRubles");
        _purse->set_tooltip("Сколько рублей передать");
        _purse->pressed.connect(this, [this] { rubles_requested.emit(); });
        purse = _purse;
    }
    _rubles = purse->add<currency_display>(Currency::rubles, DIGITS);
    _rubles->set_least(sizes().purse);
    _rubles->set_fill(Fill::end, Fill::center);
    // The display lies inside the button here and must let the pointer through, or it would take
    // the presses meant for the button.
    if (_own)
        _rubles->set_pointer(Pointer::ignores);
}

void trade_side::_add_answer(Control& column) {
    auto* answer = column.add<Row>();
    answer->set_gap(sizes().gap);
    answer->set_least(0, sizes().button);
    // `signal` refers to a member of this object, not to a local, so the handler may go on using
    // the reference after this method has returned.
    const auto button = [&](const char* name, const char* caption, Signal<>& signal) {
        auto* made = answer->add<soft_button>(caption);
        made->set_name(name);
        made->override("most_width", 0.0);
        made->set_stretch(1);
        made->set_least(0, sizes().button);
        made->set_capitals(true);
        made->pressed.connect(this, [&signal] { signal.emit(); });
        return made;
    };
    if (_own) {
        _add = button("TradeAdd", "+ Добавить", adding_requested);
        _confirm = button("TradeConfirm", "ПОДТВЕРДИТЬ", confirmed);
        FieldTheme::primary(*_confirm);
    }
    _state = answer->add(FieldTheme::label("", 22));
    _state->set_align(Align::center);
    _state->set_fill(Fill::whole, Fill::center);
    _state->set_stretch(1);
}

// An empty text clears the line; otherwise a dash is put in front, so "hello" becomes "— hello".
void trade_side::say(std::string words) {
    concept_layout::say(*_words, words.empty() ? "" : "— " + std::move(words));
}

// For the own half alone, since `_confirm` is null in the other. Outside the offer phase the
// button stays off whatever the argument says.
void trade_side::allow(bool confirming) {
    _confirm->set_enabled(_open && confirming);
}

// `whose` is the player's id, the key into actors, offers and ready. The references taken here
// point into `trade` and serve this call; the handlers connected below therefore copy the id or
// ask the row for its thing.
void trade_side::show(const Value& trade, const std::string& whose) {
    const Value &actor = trade["actors"][whose], &offer = trade["offers"][whose], &things = offer["display_items"];
    const bool ready = trade["ready"][whose].boolean();
    // Set before the list is refreshed, because the rows read it to switch their crosses.
    _open = trade["phase"].view() == "offer";
    set_style(FieldTheme::quiet_style(FieldTheme::box(
        ready ? AGREED : FieldTheme::PANEL, ready ? FieldTheme::GREEN : FieldTheme::BORDER, 4, sizes().padding)));
    _portrait->update_profile(actor);
    _name->set_text(actor["name"].text());
    _count->set_text(worded("%d / %d стаков", things.size(), TRADED_STACKS));
    _rubles->set_value(offer["rubles"].whole());
    // Rubles alone are an offer, too: the hint goes as soon as there is either a thing or a sum
    // above zero.
    _nothing->set_visible(things.empty() && offer["rubles"].whole() == 0);
    _things->show(
        things, [](const Value& thing) { return thing["instance_id"].text(); },
        [this](const Value& thing) {
            auto row = make<thing_row>(_own);
            // Asks the row for its present thing, since a row may be given changed data later. The
            // cross can keep a copy of the id, because that is the key a row is found by.
            row->button->pressed.connect(this, [this, its = &*row] { inspected.emit(its->thing()); });
            if (_own)
                row->cross->pressed.connect(this, [this, id = thing["instance_id"].text()] { removed.emit(id); });
            return row;
        },
        [this](thing_row& row, const Value& thing) {
            row.show(thing);
            if (row.cross)
                row.cross->set_enabled(_open);
        });
    // Agreement ends the talk beside this offer. Without it the last words are left standing, so
    // that a mere refresh doesn't wipe them.
    if (ready)
        say("");
    // In the own half the state and the confirm button take turns: the button until he agrees, the
    // state afterwards. The other half has no button and shows its state throughout.
    _state->set_visible(!_own || ready);
    _state->set_text(ready ? "ПОДТВЕРДИЛ" : "ОЖИДАЕТ");
    _state->override("font_color", chrome_palette::color(ready ? FieldTheme::GREEN : FieldTheme::MUTED));
    if (!_own)
        return;
    _purse->set_enabled(_open);
    // A full offer switches off adding but not the crosses, so room can still be made.
    _add->set_enabled(_open && things.size() < TRADED_STACKS);
    _confirm->set_visible(!ready);
}
