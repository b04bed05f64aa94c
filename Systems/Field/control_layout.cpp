#include "Systems/Field/control_layout.h"

#include "Platform/Files/ini.h"
#include "Platform/Interface/control.h"
#include "Systems/Menu/runtime_settings.h"

namespace {

// Which controls there are, from the area's upper right corner.
struct Default {
    std::string_view key;
    Rect area;
};
constexpr Default DEFAULTS[] = {{"fps", {-118, 12, 106, 38}}, {"ping", {-244, 12, 120, 38}}};

Rect default_rect(std::string_view key, Size area) {
    for (const Default& row : DEFAULTS)
        if (row.key == key)
            return row.area.moved({area.x, 0});
    return {};
}

// What was stored of one control, without what makes no sense.
Value sound(const Value& stored) {
    Value made = Value::record();
    const auto take = [&](const char* name, double least, double most) {
        if (const Value value = stored.has(name) ? stored[name] : Value(1.0); value.is_number())
            made.set(name, std::clamp(value.real(), least, most));
    };
    take("scale", 0.65, 1.65);
    take("opacity", 0.25, 1);
    const Value& center = stored["center"];
    if (center.size() == 2 && center[0].is_number() && center[1].is_number())
        made.set("center", Value::list({std::clamp(center[0].real(), 0.0, 1.0), std::clamp(center[1].real(), 0.0, 1.0)}));
    return made;
}

}

Value control_layout::read() {
    const Value section = Ini::open(runtime_settings::SETTINGS_FILE).section(LISTENERS);
    Value values = Value::record();
    for (const Default& row : DEFAULTS)
        if (section[row.key].is_record())
            values.set(row.key, sound(section[row.key]));
    return values;
}

Rect control_layout::rect(std::string_view key, Size area, const Value& values) {
    constexpr double MARGIN = 6, LEAST_FIT = 0.1;
    const Value& changed = values[key];
    const Rect usual = default_rect(key, area);
    Size size = usual.size() * changed["scale"].real(1);
    const double fit = std::min({1.0, (area.x - 2 * MARGIN) / size.x, (area.y - 2 * MARGIN) / size.y});
    size = size * std::max(LEAST_FIT, fit);
    const Value& center = changed["center"];
    const Point middle = center.size() == 2 ? Point{center[0].real() * area.x, center[1].real() * area.y} : usual.center();
    const auto within = [=](double start, double room, double length) {
        return std::clamp(start, MARGIN, std::max(MARGIN, room - length - MARGIN));
    };
    return {within(middle.x - size.x / 2, area.x, size.x), within(middle.y - size.y / 2, area.y, size.y), size.x, size.y};
}

void control_layout::place(Control& control, std::string_view key, Size area, const Value& values) {
    control.put(rect(key, area, values));
    control.set_opacity(values[key]["opacity"].real(1));
}
