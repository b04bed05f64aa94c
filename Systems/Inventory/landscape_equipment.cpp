#include "Systems/Inventory/landscape_equipment.h"

#include "Data/Models/equipment_level.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/pet_model.h"
#include "Platform/Core/format.h"
#include "Platform/Device/phone.h"
#include "Systems/Inventory/camp_environment.h"
#include "Systems/Inventory/debuff_bar.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Retro/Figures/retro_portrait.h"
#include "Systems/UI/inactive_visual.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

enum Side { LEFT, RIGHT, BELOW };

struct Slot {
    const char* id;
    const char* name;
    Side side;
    // Below the cell, where the name is too long.
    const char* caption = nullptr;
};
constexpr const char *MEDICINE = "medicine", *PETS = "pets";
constexpr Slot SLOTS[] = {{"head", "Голова", LEFT},
                          {"face", "Лицо", LEFT},
                          {"chest", "Грудь", LEFT},
                          {"legs", "Ноги", LEFT},
                          {"feet", "Обувь", LEFT},
                          {"hands", "Перчатки", RIGHT},
                          {"backpack", "Рюкзак", RIGHT},
                          {"armor", "Бронежилет", RIGHT},
                          {"primary_weapon", "Основное оружие", RIGHT, "Оружие"},
                          {"secondary_weapon", "Доп. оружие", RIGHT},
                          {"transport", "Транспорт", BELOW, "Техника"},
                          {PETS, "Питомцы", BELOW, "Пёс"},
                          {"device_1", "Устройство", BELOW, "Прибор"},
                          {"night_vision", "ПНВ", BELOW},
                          {"melee", "Ближний бой", BELOW, "Ближний"},
                          {"grenade", "Метательное", BELOW, "Бросок"},
                          {MEDICINE, "Аптечка", BELOW}};
constexpr int IN_COLUMN = 5;
constexpr int IN_ROW = 7;

constexpr double MOST_SLOT = 76, LEAST_SLOT = 48, LEAST_ON_PHONE = 36;
// Milliseconds.
constexpr int TOUCH = 20;
constexpr double CAPTION_SIZE = 19;
constexpr double FINGER = 32;
constexpr double CAPTION = 24, GAP = 6, DETAILS = 26, PLAQUE = 34, RIVETS = 28;

std::string hint(const std::string& name, const Value& item) {
    if (!item.has("definition_id"))
        return name + " · Пусто";
    const Value& definition = item_catalog::definition_of(item);
    const std::string id = item["definition_id"].text(), damage = item_catalog::damage_summary(id);
    std::string text = name + " · " + definition["name"].text("Предмет");
    if (definition.has("item_level"))
        text += worded("\nРейтинг · %d РТ", definition["item_level"].whole());
    if (item_catalog::durable(id))
        text += "\n" + item_catalog::condition_summary(item);
    return damage.empty() ? text : text + "\nУрон: " + damage;
}

}

landscape_equipment::landscape_equipment() {
    set_name("LandscapeEquipment");
    set_stretch(1, 1);
}

void landscape_equipment::assemble() {
    _ground = add<camp_environment>(effects_enabled);
    _figure = add<retro_portrait>();
    _pet = add(even_art());
    auto* plaque = add<Panel>();
    plaque->set_style(FieldTheme::quiet_style(FieldTheme::header_material(2)));
    plaque->set_pointer(Pointer::ignores);
    _plaque = plaque;
    _rating = plaque->add(FieldTheme::label("", 20, FieldTheme::GOLD));
    _rating->set_align(Align::center);
    _details = add(FieldTheme::label("", 18, FieldTheme::MUTED));
    _details->set_most_lines(1);
    for (const Slot& slot : SLOTS) {
        auto* button = add<soft_button>();
        button->override("least_height", 0.0);
        button->set_name(slot.id);
        button->pressed.connect(this, [this, &slot] {
            _select(slot.id);
            inventory_requested.emit(slot.id, slot.name);
        });
        auto* caption = add(FieldTheme::label(slot.caption ? slot.caption : slot.name, 13));
        caption->set_align(Align::center);
        caption->override("font_size", CAPTION_SIZE);
        _places.push_back({slot.id, slot.name, button, caption, {}, {}});
        _show(_places.back());
    }
    _statuses = add<debuff_bar>();
    // Only its badges are pressed: fingers beside it mean the slots.
    _statuses->set_pointer(Pointer::ignores);
    _statuses->status_selected.connect(_details, [this](const std::string& text) { _details->set_text(text); });
    _statuses->update_profile(profile);
    _show_person();
}

Value landscape_equipment::_item_in(const std::string& slot) const {
    return slot == MEDICINE ? field_loadout::medicine(profile) : profile["equipment"][slot];
}

void landscape_equipment::update_profile(const Value& newer) {
    const Value before = std::exchange(profile, newer);
    const auto touched = [&](const char* section) { return !same(before[section], profile[section]); };
    const bool clothes = touched("equipment");
    if (clothes || touched("inventory") || touched("medicine_slot"))
        for (Place& place : _places)
            if (clothes || place.slot == MEDICINE)
                _show(place);
    if (clothes || touched("needs") || touched("inventory") || touched("radiation")) {
        _statuses->update_profile(profile);
        relayout();
    }
    if (clothes || touched("pets") || touched("level") || touched("travel") || touched("adventure"))
        _show_person();
}

void landscape_equipment::_show_person() {
    _figure->configure(profile["equipment"]);
    const std::string pet = pet_model::active(profile)["texture"].text();
    _pet->set_picture(pet.empty() ? Picture() : Picture::load(pet));
    _rating->set_text(worded("СР. РТ · %d", equipment_level::average(profile)));
    for (const Place& place : _places)
        if (place.slot == PETS)
            place.button->set_enabled(pet_model::available(profile));
}

// The slot keeps its golden edge until another is chosen.
void landscape_equipment::_select(const std::string& slot) {
    if (slot == PETS)
        return;
    _selected = slot;
    if (Phone* device = vibration_enabled ? phone() : nullptr)
        device->vibrate(TOUCH);
    for (Place& place : _places) {
        FieldTheme::selection(*place.button, place.slot == slot, 4);
        if (place.slot != slot)
            continue;
        const std::string text = hint(place.name, place.item);
        _details->set_text(text.substr(0, text.find('\n')));
    }
}

void landscape_equipment::_show(Place& place) {
    const Value item = place.slot == PETS ? Value() : _item_in(place.slot);
    const bool worn = item.has("definition_id");
    const bool same_thing = worn && place.icon && item["definition_id"] == place.item["definition_id"];
    place.item = item;
    place.button->set_tooltip(place.slot == PETS ? "Выбрать питомца" : hint(place.name, item));
    if (same_thing)
        return place.icon->update_condition(item);
    place.button->clear();
    FieldTheme::slot_button(*place.button, worn);
    FieldTheme::selection(*place.button, place.slot == _selected, 4);
    place.icon = nullptr;
    if (worn) {
        place.icon = place.button->add<item_icon>(item_catalog::definition(item["definition_id"].text()), item, false);
        return;
    }
    const char* icon = place.slot == MEDICINE ? "health" : place.slot == PETS ? "pet" : place.slot.c_str();
    inactive_visual::dim(*place.button->add(FieldTheme::texture(icon, {24, 24})), place.slot != PETS);
}

// Five down each side, the rest in a row below, the figure in between.
void landscape_equipment::arrange() {
    const bool small = safe_layout::phone();
    const double caption = small ? 0 : CAPTION, height = size().y - (small ? 0 : DETAILS);
    const double down = height / (IN_COLUMN + 1) - caption - GAP, across = (size().x - GAP * (IN_ROW - 1)) / IN_ROW;
    const double side = std::floor(std::clamp(std::min(down, across), small ? LEAST_ON_PHONE : LEAST_SLOT, MOST_SLOT));
    const double step = side + caption + GAP, wide = std::max(side, 104.0);
    const double bottom = height - side - caption;
    int placed[3] = {};
    for (size_t i = 0; i < _places.size(); i++) {
        const Side where = SLOTS[i].side;
        const int index = placed[where]++;
        const double column = (bottom - GAP) / IN_COLUMN;
        const double edge = (wide - side) / 2;
        Point at{where == LEFT ? edge : size().x - side - edge, 6 + index * std::max(step, column)};
        if (where == BELOW)
            at = {(size().x - side) * index / (IN_ROW - 1), bottom};
        place(*_places[i].button, {at, {side, side}});
        _places[i].caption->set_visible(caption > 0);
        const double room = where == BELOW ? (size().x - side) / (IN_ROW - 1) : wide;
        place(*_places[i].caption, {at.x + (side - room) / 2, at.y + side, room, caption});
    }
    const Rect ground{0, 0, size().x, bottom - GAP};
    const Rect middle{side + 20, 0, size().x - 2 * (side + 20), ground.height};
    place(*_ground, ground);
    place(*_pet,
          {middle.x + 0.56 * middle.width, 0.55 * ground.height, 0.44 * middle.width, 0.45 * ground.height - PLAQUE});
    // Between the slots, so far from them that a finger tells both.
    const double beside = (wide + side) / 2 + (small ? FINGER : GAP);
    place(*_statuses, {beside, 6, size().x - 2 * beside, 42});
    // The badges leave his face free.
    const double above = std::max(0.1 * ground.height, _statuses->depth() + 10);
    place(*_figure, {middle.x, above, middle.width, 0.94 * ground.height - above});
    const double rating = std::max(size().x - 2 * (wide + GAP), _plaque->width_needed() + RIVETS);
    place(*_plaque, {(size().x - rating) / 2, ground.height - PLAQUE - 2, rating, PLAQUE});
    _details->set_visible(!small);
    place(*_details, {4, height, size().x - 8, DETAILS});
}
