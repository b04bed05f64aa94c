// control_layout.h
// Where the field's movable controls stand: by default, and as the player moved, resized and faded them.
#pragma once
#include <array>
#include <string_view>

#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

class Control;

namespace control_layout {

struct Movable {
    std::string_view key;
    // What the player calls it.
    std::string_view name;
};
// In the order in which the editor lists them.
inline constexpr std::array<Movable, 13> KEYS = {{
    {"stick", "Движение"},
    {"fire", "Огонь"},
    {"interaction", "Действие"},
    {"quickbar", "Оружие и лечение"},
    {"reload", "Перезарядка"},
    {"run", "Лёгкий бег"},
    {"vitals", "Здоровье и потребности"},
    {"experience", "Уровень и опыт"},
    {"fps", "Счётчик FPS"},
    {"ping", "Индикатор связи"},
    {"radar", "Радар детектора"},
    {"effects", "Панель эффектов"},
    {"minimap", "Миникарта"},
}};

// Whoever places himself joins the group, and is told when the player has changed the layout.
constexpr const char* LISTENERS = "field_controls";
class Listener {
public:
    virtual ~Listener() = default;
    virtual void apply_control_layout() = 0;
    // The player has bound other keys.
    virtual void apply_key_bindings() {}
};

// What the screen that holds the field keeps for its own buttons in the lower right corner; nothing until it says so.
constexpr Size MENU_CORNER{176, 140};
Size corner();
void reserve_corner(Size corner);

// How far a control may be shrunk and enlarged, and how far it may fade.
constexpr double LEAST_SCALE = 0.65, MOST_SCALE = 1.65, LEAST_OPACITY = 0.25;

// What the player changed, by the control's key: `scale`, `opacity`, and `center` in shares of the area.
Value read();
// False when the file can't be written.
bool save(const Value& layout);

// Where nothing was changed, in the order of `KEYS`.
std::array<Rect, KEYS.size()> defaults(Size area);
Rect rect(std::string_view key, Size area, const Value& layout);
// The same layout, but for what would lie under the fire pad: that stands where it does by default.
Value effective(Size area, const Value& layout);
// Under a parent of that size.
void place(Control& control, std::string_view key, Size area, const Value& layout);

}
