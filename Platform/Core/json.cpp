// json.cpp
// Reading stands on simdjson; writing is ours.
#include "Platform/Core/json.h"

#include <simdjson.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <vector>

#include "Platform/Core/storage.h"

namespace {

using simdjson::dom::element_type;

Value from(const simdjson::dom::element& element);

Value from_array(const simdjson::dom::array& array) {
    Value list = Storage::container(Value::Kind::list, static_cast<uint32_t>(array.size()));
    Storage* storage = Storage::of(list);
    for (const simdjson::dom::element item : array)
        new (storage->items() + storage->size++) Value(from(item));
    return list;
}

Value from_object(const simdjson::dom::object& object) {
    Value record = Storage::container(Value::Kind::record, static_cast<uint32_t>(object.size()));
    for (const auto& [key, item] : object)
        Storage::append(record, key) = from(item);
    return record;
}

Value from(const simdjson::dom::element& element) {
    switch (element.type()) {
        case element_type::ARRAY: return from_array(element.get_array().value_unsafe());
        case element_type::OBJECT: return from_object(element.get_object().value_unsafe());
        case element_type::STRING: return element.get_string().value_unsafe();
        case element_type::INT64: return element.get_int64().value_unsafe();
        case element_type::UINT64: return static_cast<double>(element.get_uint64().value_unsafe());
        case element_type::DOUBLE: return element.get_double().value_unsafe();
        case element_type::BOOL: return element.get_bool().value_unsafe();
        default: return {};
    }
}

// Text that grows by doubling, written through a bare pointer.
class Buffer {
public:
    // Room for so many more characters; `end` moves to where the writing stopped.
    char* room(size_t count) {
        if (_text.size() - _used < count)
            _text.resize(std::max(_text.size() * 2, _used + count + 256));
        return _text.data() + _used;
    }
    void end(const char* stopped) { _used = static_cast<size_t>(stopped - _text.data()); }
    void add(char c) {
        *room(1) = c;
        _used++;
    }
    void add(std::string_view part) {
        std::memcpy(room(part.size()), part.data(), part.size());
        _used += part.size();
    }
    std::string take() {
        _text.resize(_used);
        return std::move(_text);
    }

private:
    std::string _text;
    size_t _used = 0;
};

bool is_plain(unsigned char c) {
    return c >= 0x20 && c != '"' && c != '\\';
}

// Whether none of eight characters needs an escape (it may say "no" too often, never "yes").
bool are_plain(const char* eight) {
    uint64_t word;
    std::memcpy(&word, eight, 8);
    constexpr uint64_t ONES = 0x0101010101010101u;
    const auto has_zero = [](uint64_t bytes) { return (bytes - ONES) & ~bytes & ONES << 7; };
    const uint64_t control = (word - ONES * 0x20) & ~word & ONES << 7;
    return !(control | has_zero(word ^ ONES * '"') | has_zero(word ^ ONES * '\\'));
}

class Writer {
public:
    explicit Writer(bool sorted) : _sorted(sorted) {}

    void write(const Value& value) {
        switch (value.kind()) {
            case Value::Kind::null: _out.add("null"); break;
            case Value::Kind::boolean: _out.add(value.boolean() ? "true" : "false"); break;
            case Value::Kind::whole: _whole(value.whole()); break;
            case Value::Kind::real: _real(value.real()); break;
            case Value::Kind::text: _text(value.view()); break;
            case Value::Kind::list: _list(Storage::of(value)); break;
            case Value::Kind::record: _record(Storage::of(value)); break;
        }
    }

    std::string take() { return _out.take(); }

private:
    static constexpr size_t LONGEST_NUMBER = 32;

    void _whole(int64_t number) {
        char* start = _out.room(LONGEST_NUMBER);
        _out.end(std::to_chars(start, start + LONGEST_NUMBER, number).ptr);
    }

    void _real(double number) {
        if (!std::isfinite(number)) {
            _out.add("null");
            return;
        }
        // Most reals of a profile are whole or have one decimal: then the digits are those of a whole number. Dividing
        // it by ten rounds as reading does, so the comparison tells whether they read back the same.
        const double tenfold = std::round(number * 10);
        if (std::abs(tenfold) < 1e15 && tenfold / 10 == number && !(number == 0 && std::signbit(number))) {
            const auto digits = static_cast<int64_t>(tenfold);
            if (digits < 0)
                _out.add('-');
            _whole(std::abs(digits) / 10);
            const char decimal[] = {'.', static_cast<char>('0' + std::abs(digits) % 10)};
            _out.add({decimal, 2});
            return;
        }
        char* start = _out.room(LONGEST_NUMBER);
        char* end = std::to_chars(start, start + LONGEST_NUMBER, number).ptr;
        if (std::none_of(start, end, [](char c) { return c == '.' || c == 'e'; })) {
            *end++ = '.';
            *end++ = '0';
        }
        _out.end(end);
    }

    void _text(std::string_view text) {
        // Six characters are the longest escape, so nothing below looks for room again.
        char* out = _out.room(text.size() * 6 + 2);
        const char* at = text.data();
        const char* const end = at + text.size();
        *out++ = '"';
        while (at != end) {
            if (end - at >= 8 && are_plain(at)) {
                std::memcpy(out, at, 8);
                at += 8;
                out += 8;
            } else if (is_plain(static_cast<unsigned char>(*at))) {
                *out++ = *at++;
            } else {
                out = _escape(out, static_cast<unsigned char>(*at++));
            }
        }
        *out++ = '"';
        _out.end(out);
    }

    static char* _escape(char* out, unsigned char c) {
        constexpr std::string_view SHORT = "\"\\\n\t\r", LETTERS = "\"\\ntr";
        *out++ = '\\';
        if (const size_t found = SHORT.find(static_cast<char>(c)); found != std::string_view::npos) {
            *out++ = LETTERS[found];
            return out;
        }
        constexpr char HEX[] = "0123456789abcdef";
        for (const char part : {'u', '0', '0', HEX[c >> 4], HEX[c & 15]})
            *out++ = part;
        return out;
    }

    void _list(const Storage* list) {
        _open('[');
        for (uint32_t i = 0; i < list->size; i++) {
            _next(i == 0);
            write(list->items()[i]);
        }
        _close(']', list->size == 0);
    }

    void _record(const Storage* record) {
        std::vector<const Entry*> order;
        for (uint32_t i = 0; _sorted && i < record->size; i++)
            order.push_back(record->entries() + i);
        std::sort(order.begin(), order.end(), [](auto* a, auto* b) { return a->name() < b->name(); });
        _open('{');
        for (uint32_t i = 0; i < record->size; i++) {
            const Entry& entry = _sorted ? *order[i] : record->entries()[i];
            _next(i == 0);
            _text(entry.name());
            _out.add(':');
            if (_sorted)
                _out.add(' ');
            write(entry.value);
        }
        _close('}', record->size == 0);
    }

    void _open(char bracket) {
        _out.add(bracket);
        _level++;
    }

    void _next(bool first) {
        if (!first)
            _out.add(',');
        _line();
    }

    void _close(char bracket, bool empty) {
        _level--;
        if (!empty)
            _line();
        _out.add(bracket);
    }

    void _line() {
        if (!_sorted)
            return;
        _out.add('\n');
        for (size_t i = 0; i < _level; i++)
            _out.add('\t');
    }

    bool _sorted;
    size_t _level = 0;
    Buffer _out;
};

}

std::optional<Value> json::read(std::string_view text) {
    thread_local simdjson::dom::parser parser;
    if (text.size() > parser.capacity() || parser.max_depth() != MOST_LEVELS)
        if (parser.allocate(std::max<size_t>(text.size(), 4096), MOST_LEVELS))
            return {};
    simdjson::dom::element root;
    if (parser.parse(text.data(), text.size()).get(root))
        return {};
    return from(root);
}

std::string json::write(const Value& value) {
    Writer writer(false);
    writer.write(value);
    return writer.take();
}

std::string json::write_sorted(const Value& value) {
    Writer writer(true);
    writer.write(value);
    return writer.take() + "\n";
}
