#include "Systems/Inventory/item_inspector.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/adventure_model.h"
#include "Data/Models/black_market_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_inspection.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/rows.h"
#include "Data/Models/server_time.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/art.h"
#include "Systems/Inventory/profession_actions.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/folding_row.h"
#include "Systems/UI/item_facts.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

namespace {

constexpr double NARROW = 580, NARROW_ON_PHONE = 480;
constexpr Size CARD{240, 260}, ON_PHONE{170, 180};

// What a thing is for, by a key of its definition. The first that it has counts.
struct Purpose {
    const char* key;
    const char* action;
    const char* caption;
};
constexpr Purpose PURPOSES[] = {{"blueprint_recipe", "use", "ИЗУЧИТЬ СХЕМУ"},
                                {"rename_card", "rename", "СМЕНИТЬ НИК"},
                                {"vehicle_paint", "paint", "ПЕРЕКРАСИТЬ ТРАНСПОРТ"},
                                {"name_color_card", "name_color", "ВЫБРАТЬ ЦВЕТ ИМЕНИ"},
                                {"consumable", "use", "ПРИМЕНИТЬ"},
                                {"camp_placeable", "use", "ПРИМЕНИТЬ"},
                                {"reveals_world", "use", "ПРИМЕНИТЬ"},
                                {"talent_reset", "use", "ПРИМЕНИТЬ"},
                                {"unlock_character", "use", "ПРИМЕНИТЬ"}};

bool has(const Value& definition, const char* key) {
    const Value& value = definition[key];
    return value.is_boolean() ? value.boolean() : !value.is_null();
}

std::string worn_slot(const Value& profile, const Value& item) {
    for (const std::string_view slot : player_profile::EQUIPMENT_SLOTS)
        if (profile["equipment"][slot].is_record() && profile["equipment"][slot]["instance_id"] == item["instance_id"])
            return std::string(slot);
    return {};
}

// The facts that a comparison doesn't tell already.
Value without(const Value& facts, const Value& compared) {
    Value rest = Value::list();
    for (const Value& fact : facts.items()) {
        const std::string_view key = fact["key"].view() == "rating" ? "item_level" : fact["key"].view();
        if (rows::find(compared, "key", key).is_null())
            rest.add(fact);
    }
    return rest;
}

std::string rarity_name(const Value& definition) {
    return item_catalog::rarity(definition["rarity"].text("common"))["name"].text();
}

}

item_inspector::item_inspector() {
    set_name("SelectedItemInspector");
    set_pointer(Pointer::takes);
    set_theme(FieldTheme::inventory_theme());
    set_style(FieldTheme::quiet_style(FieldTheme::plaque(8)));
    auto* column = add<Column>();
    column->set_gap(8);
    auto* header = column->add<Row>();
    concept_layout::text(*header, "ПРЕДМЕТ", 22, FieldTheme::MUTED);
    auto* close = concept_layout::button(*header, "ЗАКРЫТЬ  ×", [this] { closed.emit(); });
    close->set_name("CloseItemInspector");

    Scroll* scroll = concept_layout::hinted_scroll(*column);
    auto* content = scroll->add<Margin>(Sides(0, 0, 20, 0))->add<Column>();
    const bool phone = safe_layout::phone();
    auto* row = content->add<folding_row>(phone ? NARROW_ON_PHONE : NARROW);
    row->set_gap(20);
    auto* picture = row->add<Column>();
    _card = picture->add<Panel>();
    _card->set_name("SelectedItemArtCard");
    _card->set_style(FieldTheme::slot_material(8, true));
    _card->set_least(phone ? ON_PHONE : CARD);
    auto* texts = row->add<Column>();
    texts->set_gap(6);
    texts->set_stretch(1);
    _name = concept_layout::text(*texts, "", 30, FieldTheme::GOLD);
    auto* kind = texts->add<Row>();
    _rarity = concept_layout::text(*kind, "", 20, FieldTheme::MUTED);
    _level = kind->add(FieldTheme::label("", 20, FieldTheme::MUTED));
    _level->set_name("RequiredItemLevel");
    // Before all else: it is what one chooses by.
    _comparison = concept_layout::text(*texts, "", 20, FieldTheme::GREEN);
    _comparison->set_name("EquipmentComparison");
    _comparison_facts = texts->add<item_facts>();
    _comparison_facts->set_name("ComparisonFacts");
    _facts = texts->add<item_facts>();
    _facts->set_name("ItemFacts");
    _description = concept_layout::text(phone ? *content : *picture, "", 20);
    _description->set_mark(text_scale::CATEGORY, "description");

    _quick = concept_layout::button(*column, "", [this] {
        const bool bound = _profile["medicine_slot"] == _item["instance_id"];
        chosen.emit(bound ? "unequip" : "equip", "medicine");
    });
    _quick->set_name("BindMedicine");
    // Each stone and each tool kit of the bag has a button of its own there: they scroll with the text.
    _professions = content->add<profession_actions>();
    _professions->action_requested.connect(
        this, [this](const std::string& action, const Value& payload) { work_requested.emit(action, payload); });

    auto* actions = column->add<Row>();
    actions->set_gap(8);
    const auto add_action = [actions](const char* name, const char* caption, std::function<void()> press) {
        auto* button = concept_layout::button(*actions, caption, std::move(press));
        button->set_name(name);
        button->set_wrapped(true);
        button->set_least(0, 60);
        button->set_stretch(1);
        button->override("most_width", 0.0);
        return button;
    };
    _main = add_action("SelectedItemAction", "", [this] { _act(); });
    FieldTheme::primary(*_main);
    _discard = add_action("DiscardSelected", "ВЫБРОСИТЬ", [this] { discard_pressed.emit(); });
    _refuel = add_action("RefuelSelected", "ЗАПРАВИТЬ", [this] { refuel_pressed.emit(); });
}

void item_inspector::set_busy(bool busy) {
    _busy = busy;
    _professions->set_busy(busy);
    if (!_pet.is_null())
        show_pet(_profile, _pet);
    else if (!_item.is_null())
        show(_profile, _item);
}

void item_inspector::follow(const Value& profile) {
    _professions->show(profile, _pet.is_null() ? _item["instance_id"].text() : "");
}

// Things -------------------------------------------------------------------------------------------------------------

void item_inspector::show(const Value& profile, const Value& item) {
    _profile = profile;
    _item = item;
    _pet = {};
    _definition = item_catalog::definition_of(item);
    const Choice choice = _choice();
    _name->set_text(_definition["name"].text());
    _rarity->set_text(rarity_name(_definition));
    _show_level(_definition["required_level"].whole(1));
    std::string description = _definition["description"].text();
    if (item["condition"].real(100) <= 0)
        description = item_catalog::condition_summary(item) + "\n" + description;
    if (const std::string set = character_stats::set_line(profile, _definition); !set.empty())
        description += "\n\n" + set;
    _description->set_text(description);
    _show_picture(_definition, item);
    _show_comparison(choice);
    _professions->show(profile, item["instance_id"].text());
    _show_actions(choice);
}

item_inspector::Choice item_inspector::_choice() const {
    const auto* purpose =
        std::ranges::find_if(PURPOSES, [this](const Purpose& one) { return has(_definition, one.key); });
    if (purpose != std::end(PURPOSES))
        return {purpose->action, "", purpose->caption};
    if (const std::string slot = worn_slot(_profile, _item); !slot.empty())
        return {"unequip", slot, "СНЯТЬ"};
    const Value& slots = _definition["slots"];
    if (slots.empty())
        return {};
    for (const Value& slot : slots.items())
        if (!_profile["equipment"][slot.view()].is_record())
            return {"equip", slot.text(), "НАДЕТЬ"};
    return {"equip", slots[0].text(), "НАДЕТЬ"};
}

void item_inspector::_show_picture(const Value& definition, const Value& item) {
    const std::string key = definition["id"].text(definition["name"].view()) + "/" + item["instance_id"].text();
    if (_picture && _pictured == key)
        return _picture->update_condition(item);
    _pictured = key;
    _card->clear();
    _picture = _card->add<presentation_icon>(definition, item);
}

void item_inspector::_show_level(int64_t required) {
    const bool low = _profile["level"].whole(1) < required;
    _level->set_text(worded("Требуется уровень %d", required));
    _level->override("font_color", chrome_palette::color(low ? rgb(0xf18b78) : FieldTheme::MUTED));
}

void item_inspector::_show_comparison(const Choice& choice) {
    const std::string slot = choice.slot.empty() ? _definition["slots"][0].text() : choice.slot;
    const Value compared = slot.empty() ? Value::list() : item_inspection::comparison_facts(_profile, _item, slot);
    _facts->display(without(item_inspection::facts(_item), compared));
    _comparison_facts->display(compared);
    _comparison_facts->set_visible(!compared.empty());
    _comparison->set_visible(!slot.empty());
    if (slot.empty())
        return;
    const Value& worn = _profile["equipment"][slot];
    _comparison->set_text(!worn_slot(_profile, _item).empty() ? "Этот предмет уже надет."
                          : worn.is_record() ? "СРАВНЕНИЕ · " + item_catalog::definition_of(worn)["name"].text()
                                             : "СРАВНЕНИЕ · Слот пуст");
}

void item_inspector::_show_actions(const Choice& choice) {
    const bool wears = choice.action == "equip" || choice.action == "unequip";
    const bool fights = wears && adventure_model::equipment_locked(_profile);
    const bool broken = _item["condition"].real(100) <= 0;
    const bool grown = _profile["level"].whole(1) >= _definition["required_level"].whole(1);
    const bool known =
        _definition.has("blueprint_recipe") && workshop_model::known(_profile, _definition["blueprint_recipe"].view());
    const bool rides = wears && choice.slot == "transport" && _profile["travel"]["cordon"]["riding"].boolean();
    _offered = choice;
    _possible =
        !choice.action.empty() && !fights && !rides && !known && (choice.action != "equip" || (grown && !broken));
    if (rides)
        _offered.caption = "СНАЧАЛА СЛЕЗЬТЕ";
    if (fights)
        _offered.caption = "НЕЛЬЗЯ МЕНЯТЬ В БОЮ";
    if (broken && choice.action == "equip")
        _offered.caption = "УНИЧТОЖЕНО · НУЖЕН РЕМОНТ";
    if (known)
        _offered.caption = "ИЗУЧЕНО";
    _main->set_tooltip(fights ? adventure_model::error_message("encounter_active") : "");
    // Where one has just pressed nothing may throw away: without a use its place stays empty.
    _main->set_opacity(choice.action.empty() ? 0 : 1);
    _main->set_text(_offered.caption);
    _main->set_enabled(_possible && !_busy);

    const bool medicine = field_loadout::is_medicine(_definition);
    const bool bound = _profile["medicine_slot"] == _item["instance_id"];
    _quick->set_visible(medicine);
    _quick->set_text(bound ? "УБРАТЬ ИЗ БЫСТРОГО СЛОТА" : "В БЫСТРЫЙ СЛОТ");
    _quick->set_enabled(!_busy && grown);
    _discard->set_visible(true);
    _discard->set_enabled(!_busy && !_definition["quest_item"].boolean() && !_definition["protected"].boolean());
    const Value filled = _definition.has("vehicle")       ? _item
                         : _definition.has("fuel_liters") ? transport_model::vehicle(_profile)
                                                          : Value();
    _refuel->set_visible(!filled.is_null() && transport_model::needs_fuel(transport_model::vehicle_rules(filled)));
    _refuel->set_enabled(!_busy);
    set_updating(medicine);
    if (medicine)
        _count_down();
}

void item_inspector::update(double) {
    _count_down();
}

void item_inspector::_count_down() {
    const double seconds = std::ceil(field_loadout::cooldown(_profile, server_time(_profile)));
    _main->set_text(seconds > 0 ? worded("%s · %d с", _offered.caption, static_cast<int64_t>(seconds))
                                : _offered.caption);
    _main->set_enabled(_possible && !_busy && seconds <= 0);
}

// Companions ---------------------------------------------------------------------------------------------------------

void item_inspector::show_pet(const Value& profile, const Value& pet) {
    _profile = profile;
    _item = {};
    _pet = pet;
    set_updating(false);
    for (Control* part : std::initializer_list<Control*>{_discard, _refuel, _quick, _comparison, _comparison_facts})
        part->set_visible(false);
    _professions->show(profile, "");
    _name->set_text(pet["name"].text());
    _rarity->set_text(rarity_name(pet));
    _show_level(pet["level"].whole(1));
    _facts->display(
        Value::list({Value::record({{"key", "damage"},
                                    {"label", "Урон после вашего удара"},
                                    {"value", worded("%d–%d", pet["damage_min"].whole(), pet["damage_max"].whole())},
                                    {"tone", "gold"}}),
                     Value::record({{"key", "find"},
                                    {"label", "Шанс находки питомца"},
                                    {"value", worded("%d%%", pet["find_chance"].whole())},
                                    {"tone", "positive"}})}));
    const bool free = pet_model::available(profile);
    _description->set_text(
        std::string("Персональный спутник. Передача запрещена. Один спутник рядом. Питомцы не занимают вес и ячейки "
                    "рюкзака.") +
        (free ? "" : "\nВыбрать спутника можно после остановки и завершения встречи."));
    _show_picture(Value::record({{"name", pet["name"]}, {"rarity", pet["rarity"]}, {"icon_path", pet["texture"]}}), {});
    const bool active = pet_model::state(profile)["active"] == pet["id"];
    _main->set_opacity(1);
    _main->set_tooltip("");
    _main->set_text(active ? "ОСТАВИТЬ ОТДЫХАТЬ" : "ПОЗВАТЬ С СОБОЙ");
    _main->set_enabled(!_busy && free && (active || profile["level"].whole(1) >= pet["level"].whole(1)));
}

// What is pressed ----------------------------------------------------------------------------------------------------

void item_inspector::_act() {
    if (!_pet.is_null())
        return pet_chosen.emit(pet_model::state(_profile)["active"] == _pet["id"] ? "" : _pet["id"].text());
    if (_offered.action == "paint" || _offered.action == "name_color")
        return _choose_colour(_offered.action == "paint" ? "paint" : "nick");
    chosen.emit(_offered.action, _offered.slot);
}

void item_inspector::_choose_colour(const char* palette) {
    constexpr double SWATCH = 28;
    auto* chooser = add<detail_dialog>();
    chooser->set_name("PaletteChooser");
    chooser->ok->set_visible(false);
    chooser->cancel->set_text("Закрыть");
    chooser->cancel->pressed.connect(chooser, [chooser] { chooser->free_later(); });
    for (const Value& row : black_market_model::data()["palettes"][palette].items()) {
        auto* button = concept_layout::button(*chooser->body, row["name"].text(),
                                              [this, chooser, action = _offered.action, id = row["id"].text()] {
                                                  chooser->free_later();
                                                  chosen.emit(action, id);
                                              });
        button->override("most_width", 0.0);
        button->set_least(0, 52);
        // Dark colours can't be read as letters.
        auto* swatch = button->add<Shade>(Colour::from_hex(row["color"].text(), FieldTheme::TEXT), false);
        swatch->anchor({{0, 0.5, 0, 0.5}, {16, -SWATCH / 2, 16 + SWATCH, SWATCH / 2}});
    }
    chooser->popup("Выберите цвет", 660, 560);
}
