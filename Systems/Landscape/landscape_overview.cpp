#include "Systems/Landscape/landscape_overview.h"

#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Systems/Inventory/landscape_equipment.h"
#include "Systems/Inventory/landscape_inventory.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/group_panel.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/pixel_art.h"

namespace {

// Shares of the page's width.
constexpr double STATE = 0.245, GEAR = 0.35, BAG = 0.405;

struct Reading {
    const char* id;
    const char* caption;
    Colour colour;
    bool is_need;
};
constexpr Reading READINGS[] = {{"health", "ЗДОРОВЬЕ", FieldTheme::GREEN, false},
                                {"stamina", "ВЫНОСЛИВОСТЬ", FieldTheme::GOLD, false},
                                {"hunger", "ГОЛОД", FieldTheme::GOLD, true},
                                {"thirst", "ЖАЖДА", rgb(0x96bfcb), true}};

Column* column_on_plate(Control& parent, const char* name) {
    auto* plate = parent.add<Panel>();
    plate->set_name(name);
    plate->set_style(FieldTheme::quiet_style(FieldTheme::plaque(12)));
    auto* column = plate->add<Column>();
    column->set_gap(10);
    return column;
}

}

landscape_overview::landscape_overview() {
    set_name("LandscapeOverview");
    set_theme(FieldTheme::inventory_theme());
}

void landscape_overview::assemble() {
    auto* row = add<Row>();
    row->set_gap(7);
    _beside_bag = row->add<Margin>();
    _beside_bag->set_stretch(STATE + GEAR);
    _left = _beside_bag->add<Row>();
    static_cast<Row*>(_left)->set_gap(7);
    _add_state(*_left);
    Column* middle = column_on_plate(*_left, "GearFrame");
    static_cast<Control*>(middle->parent())->set_stretch(GEAR);
    auto gear = make<landscape_equipment>();
    gear->profile = profile;
    gear->effects_enabled = runtime_settings::setting("camp_effects").boolean();
    gear->vibration_enabled = runtime_settings::setting("vibration").boolean();
    _gear = middle->add(std::move(gear));
    Column* right = column_on_plate(*row, "InventoryFrame");
    static_cast<Control*>(right->parent())->set_stretch(BAG);
    auto bag = make<landscape_inventory>();
    bag->profile = profile;
    bag->set_inspection_place(*_beside_bag);
    _bag = right->add(std::move(bag));
    status = _bag->heading();

    _gear->inventory_requested.connect(
        this, [this](const std::string& slot, const std::string&) { _bag->inspect_slot(slot); });
    _bag->inspection_changed.connect(this, [this](bool open) { _left->set_visible(!open); });
    _bag->action_requested.connect(this,
                                   [this](const std::string& action, const std::string& item, const std::string& slot) {
                                       action_requested.emit(action, item, slot);
                                   });
    _bag->pet_action_requested.connect(
        this, [this](const std::string& action, const Value& payload) { pet_action_requested.emit(action, payload); });
    _bag->workshop_action_requested.connect(this, [this](const std::string& action, const Value& payload) {
        workshop_action_requested.emit(action, payload);
    });
    _show_meters();
}

void landscape_overview::_add_state(Control& parent) {
    Column* column = column_on_plate(parent, "StateFrame");
    static_cast<Control*>(column->parent())->set_stretch(STATE);
    column->add(FieldTheme::label("СОСТОЯНИЕ", 28));
    for (size_t i = 0; i < std::size(READINGS); i++)
        _add_meter(*column, i);
    Scroll* cards = concept_layout::hinted_scroll(*column);
    cards->set_bars(Scroll::Bar::off, Scroll::Bar::hidden);
    auto* list = cards->add<Column>();
    list->set_gap(8);
    _ails = concept_layout::text(*list, "", 16, FieldTheme::GOLD);
    _add_card(*list, "head", "ГОЛОВА");
    _add_card(*list, "face", "ЛИЦО");
    _add_card(*list, "chest", "ГРУДЬ");
    _add_card(*list, "feet", "ОБУВЬ");
    if (service)
        list->add<group_panel>(*service);
}

void landscape_overview::_add_meter(Control& parent, size_t index) {
    const Reading& reading = READINGS[index];
    auto* whole = parent.add<Column>();
    whole->set_gap(3);
    auto* row = whole->add<Row>();
    row->set_gap(8);
    row->add(FieldTheme::texture(reading.id, {27, 30}));
    row->add(FieldTheme::label(reading.caption, 18))->set_stretch(1);
    auto* number = row->add(FieldTheme::label("", 20, reading.colour));
    auto* bar = whole->add<Progress>();
    bar->set_least(0, 15);
    bar->override("background", FieldTheme::meter_track(rgb(0x161814)));
    bar->override("fill", FieldTheme::box(reading.colour, rgb(0, 0), 0, 0));
    _meters.push_back({number, bar});
}

void landscape_overview::_add_card(Control& parent, const char* slot, const char* caption) {
    auto* card = parent.add<soft_button>();
    card->set_name(std::string("Summary_") + slot);
    card->set_least(0, 76);
    FieldTheme::list_row(*card, false, 5);
    auto* row = card->add<Row>();
    row->set_gap(12);
    row->set_pointer(Pointer::ignores);
    auto* icon = row->add(even_art());
    icon->set_least(56, 56);
    auto* texts = row->add<Column>();
    texts->set_gap(3);
    texts->set_stretch(1);
    texts->set_align(Fill::center);
    texts->add(FieldTheme::label(caption, 14));
    auto* title = texts->add(FieldTheme::label("", 15, FieldTheme::MUTED));
    title->set_most_lines(1);
    auto* condition = texts->add<Progress>();
    condition->set_least(0, 6);
    condition->set_range(0, 100);
    card->pressed.connect(this, [this, slot] { _bag->inspect_slot(slot); });
    _cards.push_back({slot, icon, title, condition});
    _show_card(_cards.back());
}

void landscape_overview::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    _show_meters();
    _gear->update_profile(newer);
    _bag->update_profile(newer);
    if (changed("equipment"))
        for (const Card& card : _cards)
            _show_card(card);
}

void landscape_overview::_show_meters() {
    for (size_t i = 0; i < _meters.size(); i++) {
        const Reading& reading = READINGS[i];
        const double now = (reading.is_need ? profile["needs"][reading.id] : profile[reading.id]).real(100);
        const double most = reading.is_need ? 100 : profile["stats"][reading.id].real(100);
        _meters[i].number->set_text(
            worded("%d / %d", static_cast<int64_t>(std::ceil(now)), static_cast<int64_t>(most)));
        _meters[i].bar->set_range(0, most);
        _meters[i].bar->set_value(now);
    }
    concept_layout::say(*_ails, survival_model::healing_objection(profile));
}

void landscape_overview::_show_card(const Card& card) {
    const Value& item = profile["equipment"][card.slot];
    const bool worn = item.has("definition_id");
    const Value definition = worn ? item_catalog::definition(item["definition_id"].text()) : Value();
    card.icon->set_picture(worn ? item_icon::texture_for(definition) : FieldTheme::icon(card.slot));
    card.title->set_text(worn ? definition["name"].text() : "Не надето");
    card.condition->set_value(worn ? item["condition"].real(100) : 0);
}

void landscape_overview::set_busy(bool busy) {
    device_page::set_busy(busy);
    _bag->set_busy(busy);
}

void landscape_overview::request_ended(const std::string& action, int number, const request_failure* refusal) {
    device_page::request_ended(action, number, refusal);
    if (!refusal)
        _bag->confirm();
}

bool landscape_overview::handle_back() {
    return _bag->handle_back();
}
