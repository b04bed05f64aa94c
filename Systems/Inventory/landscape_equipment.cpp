#include "Systems/Inventory/landscape_equipment.h"

#include "Data/Models/item_catalog.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Retro/retro_actor.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/shadowed_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

enum Side { LEFT, RIGHT, BELOW };

struct Slot {
    const char* id;
    const char* name;
    Side side;
};
constexpr Slot SLOTS[] = {{"head", "Голова", LEFT},
                          {"face", "Лицо", LEFT},
                          {"chest", "Грудь", LEFT},
                          {"legs", "Ноги", LEFT},
                          {"feet", "Обувь", LEFT},
                          {"hands", "Перчатки", RIGHT},
                          {"backpack", "Рюкзак", RIGHT},
                          {"armor", "Бронежилет", RIGHT},
                          {"primary_weapon", "Оружие", RIGHT},
                          {"secondary_weapon", "Запасное", RIGHT},
                          {"transport", "Техника", BELOW},
                          {"device_1", "Прибор", BELOW},
                          {"device_2", "Прибор", BELOW},
                          {"night_vision", "ПНВ", BELOW},
                          {"melee", "Ближнее", BELOW},
                          {"grenade", "Бросок", BELOW}};
constexpr int IN_COLUMN = 5;
constexpr int IN_ROW = 6;

constexpr double MOST_SLOT = 76, LEAST_SLOT = 48, LEAST_ON_PHONE = 36;
constexpr double CAPTION = 24, GAP = 6;

// One pixel of the figure covers whole units.
constexpr const char* CLOTHES = "wear/wear_field_jacket_walk";

}

landscape_equipment::landscape_equipment() {
    set_name("LandscapeEquipment");
    set_stretch(1, 1);
}

void landscape_equipment::assemble() {
    _ground = add<pixel_art>(Picture::load("Data/Art/Retro/ui/camp_view.png"), Art::Fit::cover);
    _ground->set_clips(true);
    const RetroSheet sheet = RetroActor::sheet(CLOTHES);
    _figure = add<pixel_art>(sheet ? sheet.picture.part(sheet.cell(0, 0)) : Picture());
    for (const Slot& slot : SLOTS) {
        auto* button = add<soft_button>();
        button->set_name(slot.id);
        button->set_tooltip(slot.name);
        button->pressed.connect(this, [this, &slot] { inventory_requested.emit(slot.id, slot.name); });
        auto* caption = add(FieldTheme::label(slot.name, 13));
        caption->set_align(Align::center);
        FieldTheme::fit_caption(*caption, 13, 9);
        _places.push_back({slot.id, button, caption, {}, {}});
        _show(_places.back());
    }
}

void landscape_equipment::update_profile(const Value& newer) {
    const Value before = std::exchange(profile, newer);
    if (same(before["equipment"], profile["equipment"]))
        return;
    for (Place& place : _places)
        _show(place);
}

void landscape_equipment::_show(Place& place) {
    const Value item = profile["equipment"][place.slot];
    const bool worn = item.has("definition_id");
    const bool same_thing = worn && place.icon && item["definition_id"] == place.item["definition_id"];
    place.item = item;
    if (same_thing)
        return place.icon->update_condition(item);
    place.button->clear();
    FieldTheme::slot_button(*place.button, worn);
    place.icon = nullptr;
    if (worn)
        place.icon = place.button->add<item_icon>(item_catalog::definition(item["definition_id"].text()), item, false);
    else
        place.button->add(FieldTheme::texture(place.slot, {24, 24}))->set_opacity(0.35);
}

// Five down each side, the rest in a row below, the figure in between.
void landscape_equipment::arrange() {
    const bool small = safe_layout::phone();
    const double caption = small ? 0 : CAPTION;
    const double down = size().y / (IN_COLUMN + 1) - caption - GAP, across = (size().x - GAP * (IN_ROW - 1)) / IN_ROW;
    const double side = std::floor(std::clamp(std::min(down, across), small ? LEAST_ON_PHONE : LEAST_SLOT, MOST_SLOT));
    const double step = side + caption + GAP, wide = std::max(side, 104.0);
    const double bottom = size().y - side - caption;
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
    place(*_ground, ground);
    place(*_figure, {side + 20, 0.1 * ground.height, ground.width - 2 * (side + 20), 0.84 * ground.height});
}
