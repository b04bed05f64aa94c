// kept.h
// Fields of records that list them once, as values: see `each_field` in enemy.cpp and run.cpp.
#pragma once
#include <string>
#include <type_traits>

#include "Data/Models/points.h"
#include "Platform/Core/value.h"
#include "Server/Field/fighter.h"

namespace kept {

template <class Field>
Value written(const Field& field) {
    if constexpr (std::is_same_v<Field, Point>)
        return ::to_value(field);
    else if constexpr (std::is_same_v<Field, trail>)
        return field.to_value();
    else if constexpr (std::is_enum_v<Field>)
        return static_cast<int64_t>(field);
    else
        return field;
}

inline void read(const Value& value, std::string& to) {
    to = value.text();
}
inline void read(const Value& value, int64_t& to) {
    to = value.whole();
}
inline void read(const Value& value, double& to) {
    to = value.real();
}
inline void read(const Value& value, bool& to) {
    to = value.boolean();
}
inline void read(const Value& value, Point& to) {
    to = to_point(value);
}
inline void read(const Value& value, trail& to) {
    to = trail(value);
}
// A list stays a list, and a record a record.
inline void read(const Value& value, Value& to) {
    if (to.is_null() || (to.is_list() ? value.is_list() : value.is_record()))
        to = value;
}
template <class Field>
requires std::is_enum_v<Field>
void read(const Value& value, Field& to) {
    to = static_cast<Field>(value.whole());
}

}
