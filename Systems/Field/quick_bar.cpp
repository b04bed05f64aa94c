/*
 * Shows the five worn items as square slots and counts down until each can be used. A profile sets
 * what lies in the slots and which is active; between profiles, update moves the clock on and
 * _count_down changes a slot only when its shown second changes. Layout works from one common
 * side, which also decides between long and short captions. A press only emits the slot's key
 * through chosen; the selection itself changes with a later profile. The reload button is separate
 * and shares no state with the bar.
 */
#include "Systems/Field/quick_bar.h"

#include <cmath>

#include "Data/Models/field_loadout.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/format.h"
#include "Systems/Field/field_icons.h"
#include "Systems/Field/hud_look.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/inactive_visual.h"
#include "Systems/UI/kit_style.h"
#include "Systems/UI/ui_theme.h"

namespace {

// The key serves several ends at once: the button's name, the value sent by chosen, the field in
// the profile's equipment and the field in the key bindings.
struct Kind {
    const char* key;
    const char* caption;
    const char* short_caption;
    // What lies in an empty slot.
    const char* icon;
};
constexpr std::array<Kind, quick_bar::SLOTS> KINDS = {{
    {"primary_weapon", "Основное", "Осн", "primary_weapon"},
    {"secondary_weapon", "Запасное", "Зап", "secondary_weapon"},
    {"melee", "Ближнее", "Бл", "melee"},
    {"grenade", "Метание", "Мет", "grenade"},
    {"medicine", "Лечение", "Леч", "health"},
}};
// Places in KINDS; they must move along if its rows are reordered.
constexpr size_t MELEE = 2, MEDICINE = 4;

// Four gaps of 5 and the extra 16 before medicine make up the 36 in bar_width, so the three
// numbers must change together.
constexpr double GAP = 5, MEDICINE_GAP = 16;
constexpr int CAPTION_POINTS = 24, COUNT_POINTS = 28, KEY_POINTS = 17;
constexpr double CAPTION_BAND = 28, CAPTION_INSET = 8;
// The world shines through.
constexpr float GROUND = 0.62f;
constexpr double FAINT = 0.42;
// Of what isn't there: grey, but to be seen at night.
constexpr double LIGHT = 0.85;

bool is_medicine(size_t index) {
    return index == MEDICINE;
}

}

// A slot of the kit, seen through, with a golden edge while its weapon is in hand.
class quick_bar::slot_button : public soft_button {
public:
    bool occupied = false;
    bool active = false;
    // What is written over it: below, across it, and in the corner.
    std::string caption;
    std::string count;
    std::string key;

protected:
    void draw(Canvas& canvas) override {
        const float light = down() ? 0.8f : hovered() ? 1.3f : 1.0f;
        kit_style::draw(canvas, inside(), occupied ? "slot_occupied" : "slot_empty", {light, light, light, GROUND});
        if (active)
            canvas.outline(inside(), FieldTheme::GOLD, 2);
    }
    void draw_above(Canvas& canvas) override {
        const auto write = [&](const std::string& text, int points, double left, double baseline,
                               const Colour& colour) {
            hud_look::write(canvas, {left, baseline}, text, points, colour, hud_look::ON_PLATE);
        };
        const auto middle = [&](const std::string& text, int points) {
            return (size().x - hud_look::width(text, points)) / 2;
        };
        write(caption, CAPTION_POINTS, middle(caption, CAPTION_POINTS), size().y - 7,
              enabled() ? FieldTheme::TEXT : FieldTheme::MUTED);
        // Centres the count in what is left above the lowest 18, taking digits as three quarters
        // of their point size high: a side of 72 gives a baseline of (54 + 21) / 2 = 37.5.
        write(count, COUNT_POINTS, middle(count, COUNT_POINTS), (size().y - 18 + COUNT_POINTS * 0.75) / 2,
              FieldTheme::TEXT);
        write(key, KEY_POINTS, 7, 4 + KEY_POINTS, FieldTheme::GOLD);
    }
};

quick_bar::quick_bar() {
    set_name("QuickBar");
    set_updating(true);
    resized.connect(this, &quick_bar::_write_captions);
    for (size_t i = 0; i < SLOTS; i++) {
        const Kind& kind = KINDS[i];
        Slot& slot = _slots[i];
        slot.button = add<slot_button>();
        slot.button->set_name(kind.key);
        slot.button->set_tooltip(kind.caption);
        // Capturing the key pointer is sound because it points to a literal in KINDS, which
        // outlives the bar.
        slot.button->pressed.connect(this, [this, key = kind.key] { chosen.emit(key); });
        _fill(i, {});
    }
}

void quick_bar::_fill(size_t index, const Value& item) {
    Slot& slot = _slots[index];
    if (slot.art)
        slot.art->free_later();
    // The icon is the same control as the old art, so the pointer must go before anybody dims or
    // updates a control that is about to be freed.
    slot.icon = nullptr;
    if (item.is_record()) {
        auto icon = make<item_icon>(item_catalog::definition_of(item), item);
        // Taken before the move below hands the icon over to the button.
        slot.icon = icon.get();
        slot.art = slot.button->insert(0, std::move(icon));
    } else {
        slot.art = slot.button->insert(0, FieldTheme::texture(KINDS[index].icon, {}));
        inactive_visual::dim(*slot.art, true, LIGHT);
    }
    slot.art->fill_parent({6, 5, 6, CAPTION_BAND});
    slot.empty = !item.is_record();
    slot.art->set_opacity(slot.empty ? FAINT : 1);
    slot.button->occupied = !slot.empty;
}

void quick_bar::update_profile(const Value& profile) {
    _profile = profile;
    // A profile can push the clock forward but never back, so a countdown doesn't jump up because
    // of an older time.
    _now = std::max(_now, profile["travel"]["updated_at"].real());
    const std::string selected = profile["travel"]["cordon"]["weapon_slot"].text("unarmed");
    for (size_t i = 0; i < SLOTS; i++) {
        Slot& slot = _slots[i];
        const Value item = is_medicine(i) ? field_loadout::medicine(profile) : profile["equipment"][KINDS[i].key];
        const bool worn = item.is_record() && !item.empty();
        // Sums up what is seen, such as "bandage:3". Only a change of kind or quantity rebuilds
        // the picture; otherwise the icon just takes the item's new condition. An empty slot gives
        // an empty text, which matches the state the constructor left.
        const std::string shown =
            worn ? worded("%s:%d", item["definition_id"].text(), item["quantity"].whole(1)) : std::string();
        if (shown != slot.shown)
            _fill(i, worn ? item : Value());
        else if (slot.icon)
            slot.icon->update_condition(item);
        slot.shown = shown;
        // No countdown gives -1 a match, so _count_down goes through the whole slot again. Without
        // this, a new icon or a change of weapon would keep the old enabled and dimmed state while
        // the second stayed the same.
        slot.seconds = -1;
        // Bare hands count as the melee slot.
        slot.active = KINDS[i].key == selected || (i == MELEE && selected == "unarmed");
        slot.button->active = slot.active;
    }
    _count_down();
    redraw();
}

void quick_bar::update(double seconds) {
    _now += seconds;
    if (!_profile.is_null())
        _count_down();
}

void quick_bar::_count_down() {
    const double draws = _profile["travel"]["cordon"]["weapon"]["ready_at"].real() - _now;
    for (size_t i = 0; i < SLOTS; i++) {
        Slot& slot = _slots[i];
        // Medicine has its own cooldown. The time until the weapon is ready belongs to the slot in
        // hand alone; other slots have nothing to wait for.
        const double left = is_medicine(i) ? field_loadout::cooldown(_profile, _now) : slot.active ? draws : 0;
        const int64_t seconds = countdown_seconds(left);
        if (seconds == slot.seconds)
            continue;
        slot.seconds = seconds;
        slot.button->count = seconds > 0 ? worded("%d", seconds) : "";
        redraw();
        // Melee and medicine can be pressed even when empty. The active slot also stays enabled
        // during its countdown, while medicine on cooldown is disabled unless it is the selected
        // slot.
        const bool usable = !slot.empty || i == MELEE || is_medicine(i);
        slot.button->set_enabled(usable && (seconds == 0 || slot.active));
        if (slot.icon)
            inactive_visual::dim(*slot.icon, seconds > 0);
    }
}

void quick_bar::set_driving(bool driving) {
    // Hidden slots keep their index, so medicine stays in its place at the end of the bar.
    for (size_t i = 0; i < SLOTS; i++)
        _slots[i].button->set_visible(!driving || is_medicine(i));
}

void quick_bar::refresh_hotkeys() {
    if (!key_bindings::enabled())
        return;
    const Value bindings = key_bindings::read();
    for (size_t i = 0; i < SLOTS; i++)
        _slots[i].button->key = key_bindings::caption(static_cast<int>(bindings[KINDS[i].key].whole()));
}

// Either all captions are short, or none is.
void quick_bar::_write_captions() {
    // A side of 72.8 leaves 56.8 for the words; one long caption wider than that switches all five
    // to the short form.
    const double room = _side() - 2 * CAPTION_INSET;
    const bool whole = std::ranges::all_of(
        KINDS, [room](const Kind& kind) { return hud_look::width(kind.caption, CAPTION_POINTS) <= room; });
    for (size_t i = 0; i < SLOTS; i++)
        _slots[i].button->caption = whole ? KINDS[i].caption : KINDS[i].short_caption;
}

// The largest square that fits both ways, at least 1. With 400 by 80, the width allows (400 - 36)
// / 5 = 72.8, which is less than the height and so wins.
double quick_bar::_side() const {
    return std::max(1.0, std::min(size().y, (size().x - bar_width(0)) / SLOTS));
}

void quick_bar::arrange() {
    const double side = _side();
    for (size_t i = 0; i < SLOTS; i++)
        if (_slots[i].button->visible())
            place(*_slots[i].button,
                  {static_cast<double>(i) * (side + GAP) + (is_medicine(i) ? MEDICINE_GAP : 0), 0, side, side});
}

reload_button::reload_button() {
    set_name("Reload");
    set_tooltip("Перезарядка");
}

// Only the inscribed circle takes a press: at 60 by 40 that is 20 around the middle, and the
// corners stay free.
bool reload_button::hit(Point place) const {
    return place.distance(size() / 2) <= std::min(size().x, size().y) / 2;
}

void reload_button::draw(Canvas& canvas) {
    constexpr double PRESSED_INSET = 0.045, PICTURE_SHARE = 0.7;
    double side = std::min(size().x, size().y);
    // Takes the inset off both sides, so a plate of 60 shrinks to 54.6 around the same middle.
    if (down())
        side *= 1 - 2 * PRESSED_INSET;
    const Rect plate{(size() - Size{side, side}) / 2, {side, side}};
    const float light = !enabled() ? 0.6f : hovered() ? 1.15f : 1.0f;
    const Colour tint{light, light, light, enabled() ? 0.85f : 0.68f};
    kit_style::draw(canvas, plate, down() ? "button_pressed" : "button_normal", tint);
    const Picture picture = hud_icon("reload");
    if (!picture)
        return;
    const Size icon = picture.size() * std::max(1.0, std::floor(side * PICTURE_SHARE / picture.size().x));
    const Point corner = plate.center() - icon / 2;
    canvas.picture(picture, {{std::round(corner.x), std::round(corner.y)}, icon}, {.tint = tint, .hard = true});
}
