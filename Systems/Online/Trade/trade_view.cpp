/*
 * Runs the trade window: it takes the trade from the server's snapshot, shows both halves and
 * sends what the player does back through `service`. show() keeps the latest section in `_trade`;
 * the sending methods read id, revision and offers from it but don't change it, so the halves
 * change when the next section arrives. _allow() decides whether agreeing is possible, both from
 * update() and when the service changes. assemble() must have run before show() gets a section
 * with content, since that uses the controls made there. Dialogs go through _open(), which lets go
 * of the previous one.
 */
#include "Systems/Online/Trade/trade_view.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Interface/number_field.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Trade/trade_picker.h"
#include "Systems/Online/Trade/trade_side.h"
#include "Systems/Online/online_layout.h"
#include "Systems/Trading/market_presentation.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/page_window.h"
#include "Systems/UI/safe_frame.h"

namespace {

constexpr int NUMBER = 28;
constexpr Size WANTED{1240, 820};
using social_limits::TRADED_RUBLES;
// Seconds in which nobody agrees to an offer that was changed under his finger.
constexpr double LOOKS_FIRST = 1;
constexpr double NUMERAL = 120;
constexpr const char* ADVICE = "Проверьте предметы и суммы обеих сторон. Любое изменение сбрасывает оба подтверждения.";
constexpr const char* UNKNOWN = "Одной из этих вещей ваша игра ещё не знает: сначала обновите её.";
constexpr const char* SHORT_ADVICE = "Любое изменение сбрасывает оба подтверждения.";

// These four keys decide whether show() draws anything anew. The contents of the offers aren't
// compared, so a changed offer becomes visible through its new revision, not by itself.
bool same_state(const Value& one, const Value& other) {
    return std::ranges::all_of(std::array{"id", "revision", "ready", "phase"},
                               [&](const char* key) { return one[key] == other[key]; });
}

// A profile with a thing that this client's definitions lack can't be read at all.
bool all_known(const Value& things) {
    return std::ranges::none_of(things.items(),
                                [](const Value& thing) { return item_catalog::definition_of(thing).empty(); });
}

// Lies over everything once both have agreed.
class closed_deal : public Popup {
public:
    // Built along with the window but hidden; show() reveals it for the countdown phase.
    closed_deal() : Popup(NUMBER) {
        set_name("TradeCountdown");
        set_shade(rgb(0, 0.72f));
        set_visible(false);
    }
    Signal<> called_off;

protected:
    // Closing the cover calls off the trade instead of merely hiding the cover.
    void close() override { called_off.emit(); }
};

// All about one of the things, for whoever doesn't buy a pig in a poke.
class thing_window : public page_window {
public:
    explicit thing_window(const Value& thing)
        : page_window(NUMBER, {620, 760}, item_catalog::definition_of(thing)["name"].text("Предмет")) {
        concept_layout::item_details(*concept_layout::hinted_scroll(*body)->add<Column>(), thing);
    }
};

}

trade_view::trade_view() : Popup(NUMBER) {
    set_name("TradeView");
    set_shade(rgb(0, 0.4f));
}

Value trade_view::section(const Value& snapshot) {
    return snapshot["trade"];
}

// `service` must be set by now, as its signal is connected here. Texts that depend on the trade
// stay empty until show().
void trade_view::assemble() {
    Column* column = online_layout::window(*this, WANTED);
    auto* head = column->add<Row>();
    head->set_gap(16);
    head->add(FieldTheme::label("ОБМЕН", 30, FieldTheme::GOLD))->set_fill(Fill::start, Fill::center);
    _advice = concept_layout::text(*head, "", 18, FieldTheme::MUTED);
    _advice->set_fill(Fill::whole, Fill::center);
    auto* cancel = head->add<soft_button>("Отмена обмена");
    cancel->set_name("TradeCancel");
    cancel->pressed.connect(this, &trade_view::_cancel);

    auto* sides = column->add<Row>();
    sides->set_gap(12);
    sides->set_stretch(1, 1);
    _own = sides->add<trade_side>(true);
    _others = sides->add<trade_side>(false);
    for (trade_side* side : {_own, _others})
        side->inspected.connect(this, &trade_view::_inspect);
    _own->removed.connect(this, &trade_view::_remove);
    _own->adding_requested.connect(this, &trade_view::_open_picker);
    _own->rubles_requested.connect(this, &trade_view::_open_purse);
    // The revision is that of the trade received last, so the agreement names the state it is
    // meant for.
    _own->confirmed.connect(this, [this] {
        service->act("trade_confirm", _trade["id"].text(),
                     json::write(Value::record({{"revision", _trade["revision"]}})));
    });
    _add_cover();
    service->changed.connect(this, &trade_view::_allow);
}

// Over the whole screen while the countdown runs.
void trade_view::_add_cover() {
    auto* cover = add<closed_deal>();
    cover->called_off.connect(this, &trade_view::_cancel);
    auto* panel = cover->add<safe_frame>(Size{480, 0}, 16)->add<Panel>();
    panel->set_style(FieldTheme::plaque(14));
    auto* column = panel->add<Column>();
    column->set_gap(20);
    _countdown = column->add(FieldTheme::label("", 60, FieldTheme::GOLD));
    _countdown->override("font_size", NUMERAL);
    auto* what = column->add(FieldTheme::label("Оба игрока согласились\nСодержимое сделки заблокировано", 24));
    for (soft_label* text : {_countdown, what})
        text->set_align(Align::center);
    auto* cancel = column->add<soft_button>("Отменить всю сделку");
    cancel->set_name("TradeCancelAll");
    online_layout::action(*cancel, 320);
    cancel->pressed.connect(this, &trade_view::_cancel);
    _cover = cover;
}

// An empty section leaves the window as it was.
void trade_view::show(const Value& section) {
    if (section.empty())
        return;
    // `_trade` is replaced before the comparison below, so the dialogs find the current balance
    // and inventory even when nothing is drawn anew.
    const Value before = std::exchange(_trade, section);
    _mine = section["self"].text();
    const Value& players = section["players"];
    // With players "a" and "b" and the own id "b", the first entry isn't his, so index 0 gives "a"
    // as the other one.
    _other = players[players[0].view() == _mine ? 1 : 0].text();
    // The time and his purse change more often.
    if (same_state(before, section))
        return;
    const bool counting = section["phase"].view() == "countdown";
    // Moves the server's deadline onto the program's clock: deadline 1005, server time 1000 and a
    // clock at 40 give 45. Later sections in the same state return above and leave it alone.
    if (counting)
        _due = Clock::now() + section["deadline"].real() - section["server_time"].real();
    const Value& theirs = section["offers"][_other];
    // The wait starts when the other's offer changes, not on the first showing nor after a change
    // of his own. A change seen at 20 blocks agreeing until 21.
    if (!before.is_null() && before["offers"][_other] != theirs)
        _seen_at = Clock::now() + LOOKS_FIRST;
    _readable = all_known(theirs["display_items"]);
    _advice->set_text(!_readable ? UNKNOWN : safe_layout::phone() ? SHORT_ADVICE : ADVICE);
    // Must come before update(0): _allow() in there relies on the phase that this call stores in
    // the own half.
    _own->show(section, _mine);
    _others->show(section, _other);
    _cover->set_visible(counting);
    // A picker or purse left open would have no effect any more, since _send() refuses outside the
    // offer phase.
    if (counting)
        _close_dialog();
    // Updates are needed for the countdown and for the wait after a change; update() switches them
    // off again when neither is left.
    set_updating(counting || _seen_at > Clock::now());
    update(0);
}

// What the other one says of the offers stays beside them, where a notice would be gone too soon.
bool trade_view::hear(const Value& event) {
    // Talk about another trade isn't taken, and the result says so.
    if (event["kind"].view() != "trade_talk" || event["target"].view() != _trade["id"].view())
        return false;
    std::string_view words = event["text"].view();
    // The name already stands at the head of that half, so it is cut off: "Ivan: deal?" becomes
    // "deal?". A text without this beginning is shown whole.
    const std::string name = _trade["actors"][_other]["name"].text() + ": ";
    if (words.starts_with(name))
        words.remove_prefix(name.size());
    _others->say(std::string(words));
    return true;
}

void trade_view::update(double) {
    _allow();
    const double left = _due - Clock::now();
    // Rounded up, so 4.2 seconds read as 5 and "1" stays until the time has run out. From then on
    // the transfer is announced instead of a zero.
    _countdown->set_text(left > 0 ? std::to_string(static_cast<int>(std::ceil(left))) : "ПЕРЕДАЧА…");
    if (!_cover->visible() && Clock::now() >= _seen_at)
        set_updating(false);
}

// Being busy blocks agreeing only while there is also a command; busy without one doesn't count.
// The own half adds its own condition, the offer phase.
void trade_view::_allow() {
    const bool sending = service->busy() && !service->command().is_null();
    _own->allow(_readable && service->connected() && !sending && Clock::now() >= _seen_at);
}

// --- What the player does

void trade_view::_cancel() {
    // The button in the head, the cover and close() all end here. It sends the request and leaves
    // the window standing.
    service->act("trade_cancel", _trade["id"].text());
}

// Sends things and rubles together, so a caller that changes one passes the other along as it is.
// The phase is checked here because it may have moved on since the dialog or button was shown.
void trade_view::_send(const Value& stacks, int64_t rubles) {
    if (_trade["phase"].view() != "offer")
        return;
    const Value offer = Value::record({{"revision", _trade["revision"]}, {"items", stacks}, {"rubles", rubles}});
    service->act("trade_offer", _trade["id"].text(), json::write(offer));
}

// Works on `items`, not on the `display_items` that are drawn. Taking "b" from a, b, c sends a and
// c; the rubles stay as they are.
void trade_view::_remove(const std::string& instance) {
    const Value offer = _trade["offers"][_mine];
    Value left = Value::list();
    for (const Value& stack : offer["items"].items())
        if (stack["instance_id"].view() != instance)
            left.add(stack);
    _send(left, offer["rubles"].whole());
}

// The picker builds its filter and rows from these two values, so they are filled in before
// _open() adds it.
void trade_view::_open_picker() {
    auto picker = make<trade_picker>();
    picker->inventory = _trade["inventory"];
    for (const Value& stack : _trade["offers"][_mine]["items"].items())
        picker->selected.set(stack["instance_id"].view(), stack["quantity"]);
    // The rubles are read at the confirmation, not at the opening, so a sum that changed in
    // between isn't sent back in its old form.
    picker->confirmed.connect(this, [this](const Value& stacks) {
        _send(stacks, _trade["offers"][_mine]["rubles"].whole());
        _close_dialog();
    });
    picker->cancelled.connect(this, &trade_view::_close_dialog);
    _open(std::move(picker));
}

void trade_view::_open_purse() {
    const int64_t balance = _trade["balance"].whole();
    auto made = make<detail_dialog>();
    detail_dialog* dialog = &*made;
    concept_layout::text(*dialog->body,
                         "На счёте: " + market_presentation::money(balance) + "\nЗа одну сделку — до " +
                             market_presentation::money(TRADED_RUBLES),
                         20);
    // The smaller of limit and balance ends the field: with 300 on the account and a higher limit,
    // it stops at 300.
    auto number = make<NumberField>(0, std::min(TRADED_RUBLES, balance));
    number->set_step_width(online_layout::step_width());
    NumberField* field = dialog->body->add(std::move(number));
    field->set_name("TradeSum");
    field->set_value(_trade["offers"][_mine]["rubles"].whole());
    // Submitting the field presses the button, so both ways lead through the one handler for
    // `confirmed`.
    field->submitted.connect(dialog, [dialog] { dialog->ok->click(); });
    dialog->ok->set_text("Указать сумму");
    dialog->cancel->set_text("Назад");
    // commit() takes in what is still being typed before value() is read. The things go along
    // unchanged.
    dialog->confirmed.connect(this, [this, field] {
        field->commit();
        _send(_trade["offers"][_mine]["items"], field->value());
    });
    _open(std::move(made));
    dialog->popup("ПЕРЕДАТЬ РУБЛИ", 380, 540);
    // A phone's keyboard would cover half of it.
    if (!safe_layout::phone()) {
        field->take_focus();
        field->select_all();
    }
}

void trade_view::_inspect(const Value& thing) {
    _open(make<thing_window>(thing));
}

// add() takes over the dialog; `_dialog` is just a weak reference to it.
void trade_view::_open(Held<Popup> dialog) {
    _close_dialog();
    _dialog = add(std::move(dialog));
}

// Freed later and not at once, because the picker's own signals call this and their handlers have
// to finish first.
void trade_view::_close_dialog() {
    if (_dialog)
        _dialog->free_later();
}
