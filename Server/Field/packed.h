// packed.h
// Records as plain bytes, for what is written down with every step of a fight: the fields in their order, without
// names. Most are 0 or empty: a bit for each tells whether it follows, and one more bit where they end.
//
// The record lists its fields once, in `each_field(one, each)`. What is new there stands last: `order` sees to it.
#pragma once
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "Platform/Core/json.h"
#include "Platform/Core/value.h"
#include "Server/Field/fighter.h"

namespace packed {

template <class Number>
void put(const Number& number, std::string& bytes) {
    static_assert(std::is_trivially_copyable_v<Number>);
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}
inline void put(const std::string& text, std::string& bytes) {
    put(static_cast<uint32_t>(text.size()), bytes);
    bytes += text;
}
inline void put(const Value& value, std::string& bytes) {
    put(json::write(value), bytes);
}
inline void put(const trail& way, std::string& bytes) {
    put(static_cast<uint32_t>(way.marks().size()), bytes);
    for (const trail::Mark& mark : way.marks())
        put(mark, bytes);
}

template <class Number>
void take(std::string_view& bytes, Number& to) {
    if (bytes.size() < sizeof to)
        return;
    std::memcpy(&to, bytes.data(), sizeof to);
    bytes.remove_prefix(sizeof to);
}
inline void take(std::string_view& bytes, std::string& to) {
    uint32_t size = 0;
    take(bytes, size);
    to = bytes.substr(0, size);
    bytes.remove_prefix(to.size());
}
inline void take(std::string_view& bytes, Value& to) {
    std::string text;
    take(bytes, text);
    to = json::read(text).value_or(Value());
}
inline void take(std::string_view& bytes, trail& to) {
    uint32_t count = 0;
    take(bytes, count);
    std::vector<trail::Mark> marks(std::min<size_t>(count, bytes.size() / sizeof(trail::Mark)));
    for (trail::Mark& mark : marks)
        take(bytes, mark);
    to = trail(std::move(marks));
}

// Tells whether bytes are still what they were.
inline uint32_t sum(std::string_view bytes) {
    uint64_t all = bytes.size(), word = 0;
    const auto add = [&] {
        all = (all ^ word) * 0x9E3779B97F4A7C15u;
        all ^= all >> 32;
    };
    for (; bytes.size() >= sizeof word; bytes.remove_prefix(sizeof word)) {
        std::memcpy(&word, bytes.data(), sizeof word);
        add();
    }
    word = 0;
    std::memcpy(&word, bytes.data(), bytes.size());
    add();
    return static_cast<uint32_t>(all);
}

// Nobody makes one: it only lends its fields' names.
template <class One>
extern const One ANY;

// What the first so many fields are called, as one number: while it stays the same, they stand where older worlds have
// them.
template <class One, class Fields>
constexpr uint64_t order(const Fields& each_field, int count) {
    uint64_t all = 0;
    each_field(ANY<One>, [&](const char* name, const auto&) {
        if (count-- <= 0)
            return;
        for (all = all * 31 + ' '; *name; name++)
            all = all * 31 + static_cast<unsigned char>(*name);
    });
    return all;
}

template <class One, class Fields>
void write(const One& one, const Fields& each_field, std::string& bytes) {
    const size_t start = bytes.size();
    uint64_t follow = 0, bit = 1;
    put(follow, bytes);
    each_field(one, [&](const char*, const auto& field) {
        if (field != std::remove_cvref_t<decltype(field)>()) {
            follow |= bit;
            put(field, bytes);
        }
        bit <<= 1;
    });
    follow |= bit;
    std::memcpy(bytes.data() + start, &follow, sizeof follow);
}

// Takes the next one from the front of the bytes.
template <class One, class Fields>
void read(std::string_view& bytes, const Fields& each_field, One& one) {
    uint64_t follow = 0;
    take(bytes, follow);
    // Cut off: nothing more can be read.
    if (follow == 0)
        bytes = {};
    each_field(one, [&](const char*, auto& field) {
        // What an older one didn't know yet stays as it is.
        if (follow > 1)
            field = {};
        if (follow > 1 && follow & 1)
            take(bytes, field);
        follow >>= 1;
    });
}

}
