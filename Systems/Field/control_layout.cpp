#include "Systems/Field/control_layout.h"

#include "Platform/Files/ini.h"
#include "Platform/Interface/control.h"
#include "Systems/Field/quick_bar.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

// Which layout a file was written for. Until the second the fire button was another one.
constexpr int VERSION = 2;
constexpr std::string_view REPLACED_IN_2 = "fire";
// What no thumb would find under the fire pad.
constexpr std::array<std::string_view, 4> UNDER_FIRE = {"interaction", "quickbar", "reload", "run"};
constexpr double EDGE = 18;

Size reserved;

// What was stored of one control, without what makes no sense.
Value sound(const Value& stored) {
    Value made = Value::record();
    const auto take = [&](const char* name, double least, double most) {
        if (const Value value = stored.has(name) ? stored[name] : Value(1.0); value.is_number())
            made.set(name, std::clamp(value.real(), least, most));
    };
    take("scale", control_layout::LEAST_SCALE, control_layout::MOST_SCALE);
    take("opacity", control_layout::LEAST_OPACITY, 1);
    const Value& center = stored["center"];
    if (center.size() == 2 && center[0].is_number() && center[1].is_number())
        made.set("center",
                 Value::list({std::clamp(center[0].real(), 0.0, 1.0), std::clamp(center[1].real(), 0.0, 1.0)}));
    return made;
}

// Over the right thumb, beside the stick where the area is narrow.
Rect fire_3d(Size area, const Rect& stick) {
    constexpr double GAP = 12, MARGIN = 6;
    constexpr Point FROM_CORNER{190, 330};
    const double unit = std::clamp(area.y / 900, 0.45, 1.25), side = std::clamp(area.y * 0.2, 96.0, 200.0);
    const Point middle = area - FROM_CORNER * unit;
    Rect pad{middle.x - side / 2, middle.y - side / 2, side, side};
    if (pad.overlaps(stick.grown(GAP)))
        pad.x = std::min(area.x - side - MARGIN, stick.right() + GAP);
    if (pad.overlaps(stick.grown(GAP)))
        pad.y = std::max(MARGIN, stick.y - side - GAP);
    return pad;
}

}

Size control_layout::corner() {
    return reserved;
}

void control_layout::reserve_corner(Size corner) {
    reserved = corner;
}

Value control_layout::read() {
    const Value section = runtime_settings::section(LISTENERS);
    const bool older = section["version"].whole(1) < VERSION;
    Value layout = Value::record();
    for (const auto& [key, name] : KEYS)
        if (section[key].is_record() && !(older && key == REPLACED_IN_2))
            layout.set(key, sound(section[key]));
    return layout;
}

bool control_layout::save(const Value& layout) {
    Value stored = Value::record();
    for (const auto& [key, name] : KEYS)
        if (layout.has(key))
            stored.set(key, layout[key]);
    stored.set("version", VERSION);
    return runtime_settings::save_section(LISTENERS, stored);
}

std::array<Rect, control_layout::KEYS.size()> control_layout::defaults(Size area) {
    constexpr double VITALS = 440, FULL_HEIGHT = 830;
    constexpr Size RUN{96, 48}, RELOAD{64, 64};
    const double w = area.x, h = area.y;
    const bool desktop = key_bindings::enabled(), narrow = w < 700;
    const double pad = std::clamp(h * 0.28, 80.0, 160.0);
    const double slot = std::clamp(std::min(h * (desktop ? 0.11 : 0.16), (w - 72) / 7), 48.0, desktop ? 92.0 : 112.0);
    const double bar = quick_bar::bar_width(slot), bar_left = (w - bar) / 2;
    // There the quick bar needs the whole width.
    const double raised = narrow ? slot + 90 : 0;
    const double radar = std::clamp(h * 0.34, 110.0, 240.0);
    const double effects = std::min(w - 40, 760.0);
    const double map = std::clamp(h * 0.2, 120.0, 190.0);
    const bool corner = reserved != Size();
    // Where the right thumb rests.
    const Point thumb{w - pad - EDGE - reserved.x * std::min(1.0, h / FULL_HEIGHT), h - pad - EDGE - raised};
    const Rect stick{EDGE, h - pad - EDGE - raised, pad, pad};
    return {{
        stick,
        fire_3d(area, stick),
        {(w - 180) / 2, narrow ? 154 : h - slot - 150, 180, 48},
        {bar_left, h - slot - 50, bar, slot},
        corner ? Rect{thumb + Point{-0.84, 0.4} * pad, RELOAD} : Rect{{EDGE, h - pad - 94 - raised}, RELOAD},
        corner ? Rect{thumb + Point{-1.78, 0.125} * pad, RUN} : Rect{{94, h - pad - 86 - raised}, RUN},
        corner ? Rect{w - 178 - VITALS, 20, VITALS, 32} : Rect{(w - VITALS) / 2, h - slot - 90, VITALS, 32},
        {bar_left, h - 44, bar, 38},
        {w - 118, 12, 106, 38},
        {w - 244, 12, 120, 38},
        {EDGE, 58, radar, radar * 1.22},
        {(w - effects) / 2, corner ? 64.0 : 14.0, effects, std::clamp(h * 0.11, 64.0, 100.0)},
        {EDGE, desktop ? h - map - EDGE : 96, map, map},
    }};
}

Rect control_layout::rect(std::string_view key, Size area, const Value& layout) {
    constexpr double MARGIN = 6, LEAST_FIT = 0.1;
    const auto* known = std::ranges::find(KEYS, key, &Movable::key);
    if (known == KEYS.end())
        return {};
    const Value& changed = layout[key];
    const Rect usual = defaults(area)[static_cast<size_t>(known - KEYS.begin())];
    Size size = usual.size() * changed["scale"].real(1);
    const double fit = std::min({1.0, (area.x - 2 * MARGIN) / size.x, (area.y - 2 * MARGIN) / size.y});
    size = size * std::max(LEAST_FIT, fit);
    const Value& center = changed["center"];
    const Point middle =
        center.size() == 2 ? Point{center[0].real() * area.x, center[1].real() * area.y} : usual.center();
    const auto within = [=](double start, double room, double length) {
        return std::clamp(start, MARGIN, std::max(MARGIN, room - length - MARGIN));
    };
    return {within(middle.x - size.x / 2, area.x, size.x), within(middle.y - size.y / 2, area.y, size.y), size.x,
            size.y};
}

Value control_layout::effective(Size area, const Value& layout) {
    Value sorted = layout;
    const auto restore = [&sorted](std::string_view key, const char* member) {
        Value own = sorted[key];
        own.remove(member);
        sorted.set(key, own);
    };
    Rect fire = rect("fire", area, sorted);
    const auto covered = [&](std::string_view key) { return rect(key, area, sorted).overlaps(fire); };
    if (sorted["fire"].has("center") && std::ranges::any_of(UNDER_FIRE, covered)) {
        restore("fire", "center");
        fire = rect("fire", area, sorted);
    }
    for (const std::string_view key : UNDER_FIRE) {
        if (!sorted.has(key) || !covered(key))
            continue;
        restore(key, "center");
        if (covered(key))
            restore(key, "scale");
    }
    return sorted;
}

void control_layout::place(Control& control, std::string_view key, Size area, const Value& layout) {
    control.put(rect(key, area, layout));
    control.set_opacity(layout[key]["opacity"].real(1));
}
