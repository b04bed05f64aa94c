#include "Systems/Trading/bank_view.h"

#include "Data/Models/bank_model.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_inspection.h"
#include "Data/Models/item_state.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/panel.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/item_facts.h"
#include "Systems/UI/item_grid.h"
#include "Systems/UI/quantity_picker.h"

namespace {

constexpr int NUMBER = 22;
constexpr Size WINDOW{1180, 740};
constexpr Size QUESTION{560, 470};
constexpr int64_t LEAST_CELLS = 10;
// Of the window's plate: side by side, both halves need that much.
constexpr double NARROW = 660;

bool is_parked(const Value& item) {
    return item_catalog::definition_of(item)["parked_vehicle"].boolean();
}

}

bank_view::bank_view(std::string npc) : page_window(NUMBER, WINDOW, ""), _npc(std::move(npc)) {
    set_name("BankView");
    join_group("bank_windows");
}

std::string bank_view::store_hint() const {
    return "Общий схрон у банкиров Сектора. Вес не ограничен. Расширения покупаются по порядку.";
}

Value bank_view::tiers() const {
    return bank_model::rules()["tiers"];
}

Value bank_view::state() const {
    return bank_model::state(profile);
}

int64_t bank_view::cells() const {
    return bank_model::slots(profile);
}

bool bank_view::open_here() const {
    return bank_model::available(profile, _npc);
}

bool bank_view::storable(const Value& item) const {
    return bank_model::storable(profile, item);
}

void bank_view::assemble() {
    title->set_text(store_title());
    _money = heading->insert(1, FieldTheme::label("", 30, FieldTheme::GREEN));
    _add_tiers();
    add_more();
    _hint = concept_layout::text(*body, "", 20, FieldTheme::MUTED);
    _add_sides();
    question = add<detail_dialog>();
    say("Выберите вещь, чтобы переместить её.");
    show();
}

void bank_view::_add_tiers() {
    _tier_grid = body->add<Grid>();
    _tier_grid->set_even(true);
    _tier_grid->set_gaps(8, 8);
    for (const Value& tier : tiers().items()) {
        _tiers.push_back(concept_layout::button(*_tier_grid, "", [this, tier] { _ask_to_buy(tier); }));
        // Those that are open can't be pressed, but are read.
        _tiers.back()->override("font_disabled_color", FieldTheme::MUTED);
    }
    _tier_grid->set_visible(!_tiers.empty());
}

void bank_view::_add_sides() {
    _tabs = body->add<Row>();
    _tabs->set_gap(8);
    auto* panes = body->add<Row>();
    panes->set_gap(20);
    panes->set_stretch(1, 1);
    for (const bool store : {true, false}) {
        auto* tab = concept_layout::button(*_tabs, store ? tab_caption() : "РЮКЗАК", [this, store] {
            _at_store = store;
            _show_sides();
        });
        tab->set_stretch(1);
        _sides.push_back({store, tab, _add_pane(*panes, store)});
    }
    body->above<Panel>()->resized.connect(this, &bank_view::_show_sides);
    _show_sides();
}

void bank_view::_show_sides() {
    const bool narrow = body->above<Panel>()->size().x < NARROW;
    _tier_grid->set_columns(narrow ? 2 : 4);
    _tabs->set_visible(narrow);
    for (const Side& side : _sides) {
        side.pane->set_visible(!narrow || side.store == _at_store);
        FieldTheme::selection(*side.tab, side.store == _at_store);
    }
}

Control* bank_view::_add_pane(Control& parent, bool store) {
    auto* pane = parent.add<Column>();
    pane->set_gap(6);
    pane->set_stretch(1, 1);
    soft_label* caption = pane->add(FieldTheme::label("", 22, FieldTheme::GOLD));
    caption->set_most_lines(1);
    Scroll* scroll = concept_layout::hinted_scroll(*pane);
    scroll->set_bars(Scroll::Bar::off, Scroll::Bar::always);
    auto* grid = scroll->add<item_grid>(5, 40);
    grid->chosen.connect(this, [this, store](const Value& item) { _ask_to_move(item, store); });
    if (!store)
        grid->objection = [this](const Value& item) {
            return storable(item)                    ? ""
                   : item_state::worn(profile, item) ? "сначала снимите с персонажа"
                                                     : "ставится в убежище";
        };
    (store ? _store_title : _bag_title) = caption;
    (store ? _store : _bag) = grid;
    return pane;
}

void bank_view::show() {
    const Value kept = state();
    const int64_t rubles = profile["rubles"].whole(), level = kept["level"].whole(), room = cells();
    _money->set_text(grouped(purse()) + " ₽");
    _hint->set_text(store_hint());
    const Value offered = tiers();
    for (size_t i = 0; i < _tiers.size(); i++) {
        const int64_t its = offered[i]["level"].whole(), price = offered[i]["price"].whole();
        _tiers[i]->set_text(worded("%d ур. · %d ячеек\n%s", its, offered[i]["slots"].whole(),
                                   level >= its ? "ОТКРЫТО" : grouped(price) + " ₽"));
        _tiers[i]->set_enabled(!busy() && its == level + 1 && rubles >= price);
        FieldTheme::selection(*_tiers[i], its == level);
    }
    _store_title->set_text(
        worded("%s · %d / %d %s", pane_title(), static_cast<int64_t>(kept["items"].size()), room, places()));
    _bag_title->set_text("РЮКЗАК · " + inventory_capacity::summary(profile));
    Value carried = Value::list();
    for (const Value& item : profile["inventory"].items())
        if (!is_parked(item))
            carried.add(item);
    _store->show_items(kept["items"], std::max(LEAST_CELLS, room));
    _bag->show_items(carried, inventory_capacity::slots_maximum(profile));
    _store->set_open(!busy());
    _bag->set_open(!busy());
}

void bank_view::_ask_to_move(const Value& item, bool from_store) {
    if (!from_store && !storable(item))
        return say("Сначала снимите вещь с персонажа. Транспорт остаётся на стоянке.", FieldTheme::GOLD);
    if (cells() == 0)
        return say(closed(), FieldTheme::GOLD);
    Held<quantity_picker> choice;
    if (const int64_t count = item["quantity"].whole(1); count > 1) {
        choice = make<quantity_picker>(count, count);
        choice->set_large();
    }
    Column& words = offer(from_store ? "ЗАБРАТЬ" : "ПОЛОЖИТЬ", from_store ? take_action() : put_action(),
                          Value::record({{"instance_id", item["instance_id"]}, {"quantity", 1}}),
                          [picker = choice.get()](Value& payload) {
                              if (picker)
                                  payload.set("quantity", picker->value());
                              return true;
                          });
    words.add(concept_layout::icon(item, {0, 140}));
    words.add(std::move(choice));
    words.add<item_facts>()->display(item_inspection::facts(item));
    question->popup(item_catalog::definition_of(item)["name"].text(), QUESTION.y, QUESTION.x);
}

void bank_view::_ask_to_buy(const Value& tier) {
    const std::string price = grouped(tier["price"].whole());
    Column& words =
        offer(worded("КУПИТЬ · %s ₽", price), "bank_upgrade", Value::record({{"level", tier["level"]}}));
    concept_layout::text(
        words,
        worded(
            "Уровень %d: всего %d ячеек.\nЦена этого расширения: %s ₽.\nВещи сохранятся во всех "
            "отделениях банка.",
            tier["level"].whole(), tier["slots"].whole(), price),
        24);
    question->popup("РАСШИРЕНИЕ СХРОНА", QUESTION.y, QUESTION.x);
}

Column& bank_view::offer(std::string yes, const std::string& action, Value payload,
                         std::function<bool(Value& payload)> complete) {
    // What the player sees now is what he agrees to.
    if (const Value kept = state(); kept.has("revision"))
        payload.set("revision", kept["revision"]);
    if (!_npc.empty())
        payload.set("npc_id", _npc);
    question->confirmed.only(this, [this, action, payload, complete = std::move(complete)] {
        Value sent = payload;
        if (busy() || (complete && !complete(sent)))
            return;
        say("Сверяем опись…");
        action_requested.emit(action, sent);
    });
    question->ok->set_text(std::move(yes));
    question->body->clear();
    return *question->body;
}

void bank_view::update_profile(const Value& newer) {
    page_window::update_profile(newer);
    if (!question)
        return;
    if (!open_here())
        return dismiss();
    show();
}

void bank_view::set_busy(bool now_busy) {
    page_window::set_busy(now_busy);
    if (question)
        show();
}

void bank_view::request_ended(const std::string& action, const request_failure* refusal) {
    page_window::request_ended(action, refusal);
    if (!refusal)
        say("Опись сохранена. Выберите следующую вещь.");
}
