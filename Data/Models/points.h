// points.h
// Points and rectangles as the definitions and the profile store them: [x, y] and [x, y, width, height].
#pragma once
#include "Platform/Core/plane.h"
#include "Platform/Core/value.h"

// Missing numbers count as 0.
inline Point to_point(const Value& pair) {
    return {pair[0].real(), pair[1].real()};
}

inline Point to_point(const Value& pair, Point otherwise) {
    return pair.size() == 2 ? to_point(pair) : otherwise;
}

inline Rect to_rect(const Value& four) {
    return {four[0].real(), four[1].real(), four[2].real(), four[3].real()};
}

inline Value to_value(Point point) {
    return Value::list({point.x, point.y});
}

inline Value to_value(const Rect& rect) {
    return Value::list({rect.x, rect.y, rect.width, rect.height});
}

// Exactly two finite numbers from `least` to `most`.
inline bool is_point(const Value& pair, double least, double most) {
    return pair.is_list() && pair.size() == 2 && pair[0].is_number(least, most) && pair[1].is_number(least, most);
}
