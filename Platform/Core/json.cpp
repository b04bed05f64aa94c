// Reading stands on simdjson; writing is ours.
#include "Platform/Core/json.h"

#include <simdjson.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <iterator>
#include <vector>

#include "Platform/Core/storage.h"

namespace {

using simdjson::dom::element_type;

// `is_sound` becomes false where a record can't be made of what stands there.
Value from(const simdjson::dom::element& element, bool& is_sound);

// The library counts only so far.
constexpr size_t COUNTED = 0xFFFFFF;

// The library's size stops at COUNTED, so from there on the items are counted one by one. The
// result must be exact, as from_array fills the storage without looking for room.
template <class Container>
uint32_t size_of(const Container& container) {
    const size_t size = container.size();
    return static_cast<uint32_t>(size < COUNTED ? size : std::distance(container.begin(), container.end()));
}

// Builds the items directly in storage made for exactly this many. An unsound item doesn't end the
// loop; the flag makes json::read drop the whole result.
Value from_array(const simdjson::dom::array& array, bool& is_sound) {
    Value list = Storage::container(Value::Kind::list, size_of(array));
    Storage* storage = Storage::of(list);
    for (const simdjson::dom::element item : array)
        new (storage->items() + storage->size++) Value(from(item, is_sound));
    return list;
}

Value from_object(const simdjson::dom::object& object, bool& is_sound) {
    Value record = Storage::container(Value::Kind::record, size_of(object));
    // Stops at the first entry that can't be appended; the record is then incomplete, and
    // json::read gives it to nobody.
    for (const auto& [key, item] : object)
        if (!Storage::append(record, key, from(item, is_sound))) {
            is_sound = false;
            break;
        }
    return record;
}

Value from(const simdjson::dom::element& element, bool& is_sound) {
    switch (element.type()) {
        case element_type::ARRAY:
            return from_array(element.get_array().value_unsafe(), is_sound);
        case element_type::OBJECT:
            return from_object(element.get_object().value_unsafe(), is_sound);
        case element_type::STRING:
            return element.get_string().value_unsafe();
        case element_type::INT64:
            return element.get_int64().value_unsafe();
        case element_type::UINT64:
            // The parser uses this type just for numbers too large for int64_t, so they become the
            // nearest double and may lose their last digits.
            return static_cast<double>(element.get_uint64().value_unsafe());
        case element_type::DOUBLE:
            return element.get_double().value_unsafe();
        case element_type::BOOL:
            return element.get_bool().value_unsafe();
        default:
            return {};
    }
}

// A text that is being written, through a bare pointer. Its memory serves the next one too: only what is finished is
// allocated for itself.
class Buffer {
public:
    // Room for so many more characters; `end` tells where the writing stopped.
    char* room(size_t count) {
        // Growing may move the memory, so a pointer from an earlier call is no longer valid after
        // this one. The end stays where it is until `end` or `add` moves it.
        if (static_cast<size_t>(_limit - _end) < count) [[unlikely]]
            _grow(count);
        return _end;
    }
    void end(char* stopped) { _end = stopped; }
    void add(char c) {
        *room(1) = c;
        _end++;
    }
    void add(std::string_view part) {
        std::memcpy(room(part.size()), part.data(), part.size());
        _end += part.size();
    }
    std::string text() const { return {_memory.data(), _end}; }

private:
    static std::vector<char>& _kept() {
        // One memory for each thread, and a Buffer starts writing at its front. Two Buffers in use
        // at once on a thread would write over each other, so a text must be finished before the
        // next is begun.
        thread_local std::vector<char> memory(4096);
        return memory;
    }
    void _grow(size_t count) {
        // The place is kept as a distance, because resizing may leave the old pointers without
        // memory behind them.
        const auto used = static_cast<size_t>(_end - _memory.data());
        // Doubling keeps copying rare; a large request takes what it needs: with 4000 of 4096
        // used, room for 10000 gives 14000.
        _memory.resize(std::max(_memory.size() * 2, used + count));
        _end = _memory.data() + used;
        _limit = _memory.data() + _memory.size();
    }

    std::vector<char>& _memory = _kept();
    char* _end = _memory.data();
    char* _limit = _memory.data() + _memory.size();
};

// A 1 in each of eight bytes. Multiplied by a character it repeats that character eight times;
// shifted by 7 it marks the top bit of each byte.
constexpr uint64_t ONES = 0x0101010101010101u;

// Whether none of eight characters needs an escape (it may say "no" too often, never "yes").
bool are_plain(uint64_t eight) {
    // Taking 1 from a zero byte borrows and sets its top bit; bytes that had that bit before are
    // masked out. The exclusive or below makes zeros of the characters looked for: a quote, 0x22 ^
    // 0x22, becomes 0.
    const auto has_zero = [](uint64_t bytes) { return (bytes - ONES) & ~bytes & ONES << 7; };
    // Below 0x20 the subtraction sets the top bit: a tab, 0x09, becomes 0xE9. Bytes from 0x80 on
    // are masked out, so UTF-8 letters count as plain.
    const uint64_t control = (eight - ONES * 0x20) & ~eight & ONES << 7;
    return !(control | has_zero(eight ^ ONES * '"') | has_zero(eight ^ ONES * '\\'));
}

// Copies a text in which nothing needs an escape, as nearly all are; false if it may hold something that does. There is
// room for eight characters at least.
bool copy_plain(char* out, std::string_view text) {
    const size_t size = text.size();
    const char* at = text.data();
    if (size <= 8) {
        // Eight characters are written even for a shorter text, and the caller moves on only by
        // the true size.
        const uint64_t word = ShortText(text).low;
        std::memcpy(out, &word, 8);
        // Spaces are laid over the unused bytes so that they don't count as control characters:
        // with three characters the shift is 24 bits. At size 8 it would be 64 bits, which the
        // language leaves undefined, hence the separate case.
        return size == 8 ? are_plain(word) : are_plain(word | ONES * ' ' << 8 * size);
    }
    uint64_t word;
    for (size_t i = 0; i + 8 < size; i += 8) {
        std::memcpy(&word, at + i, 8);
        if (!are_plain(word))
            return false;
        std::memcpy(out + i, &word, 8);
    }
    // The last eight characters are taken from the end and may overlap the block before: 20
    // characters go as 0 to 7, 8 to 15 and 12 to 19. So no rest is left to copy singly.
    std::memcpy(&word, at + size - 8, 8);
    std::memcpy(out + size - 8, &word, 8);
    return are_plain(word);
}

// Walks a value and writes it into one Buffer; lists and records come back to `write` for their
// parts. `_level` counts the open brackets, both for the depth limit and for the indent. Sorted
// output also has names in order, line breaks and tabs; otherwise nothing is put between the
// signs.
class Writer {
public:
    explicit Writer(bool sorted) : _sorted(sorted) {}

    void write(const Value& value) {
        // Nobody could read it back, and the whole text would be lost with it.
        if (_level == json::MOST_LEVELS && (value.is_list() || value.is_record()))
            return _out.add("null");
        switch (value.kind()) {
            case Value::Kind::null:
                _out.add("null");
                break;
            case Value::Kind::boolean:
                _out.add(value.boolean() ? "true" : "false");
                break;
            case Value::Kind::whole:
                _whole(value.whole());
                break;
            case Value::Kind::real:
                _real(value.real());
                break;
            case Value::Kind::text:
                _text(value.view());
                break;
            case Value::Kind::list:
                _list(Storage::of(value));
                break;
            case Value::Kind::record:
                _record(Storage::of(value));
                break;
        }
    }

    std::string text() const { return _out.text(); }

private:
    // A 64-bit whole number has up to 20 characters and the shortest form of a double up to 24, so
    // the ".0" added to some still fits.
    static constexpr size_t LONGEST_NUMBER = 32;

    void _whole(int64_t number) {
        char* start = _out.room(LONGEST_NUMBER);
        _out.end(std::to_chars(start, start + LONGEST_NUMBER, number).ptr);
    }

    void _real(double number) {
        // JSON has no infinity and no NaN.
        if (!std::isfinite(number)) {
            _out.add("null");
            return;
        }
        // Most reals of a profile are whole or have one decimal: then the digits are those of a whole number. Dividing
        // it by ten rounds as reading does, so the comparison tells whether they read back the same.
        const double tenfold = std::round(number * 10);
        // 2.5 gives 25, and 25 / 10 is 2.5 again, so it is written here. 0.25 gives 3, and 0.3
        // differs, so it takes the general way below. Negative zero does too, as a whole number
        // would lose its sign.
        if (std::abs(tenfold) < 1e15 && tenfold / 10 == number && !(number == 0 && std::signbit(number))) {
            const auto digits = static_cast<int64_t>(tenfold);
            // The sign is written apart because the whole part may be zero: -0.5 has the digits
            // -5, and -5 / 10 is 0.
            if (digits < 0)
                _out.add('-');
            _whole(std::abs(digits) / 10);
            // The decimal is written even when it is 0: "3.0" is read back as a real, "3" as a
            // whole number.
            const char decimal[] = {'.', static_cast<char>('0' + std::abs(digits) % 10)};
            _out.add({decimal, 2});
            return;
        }
        char* start = _out.room(LONGEST_NUMBER);
        char* end = std::to_chars(start, start + LONGEST_NUMBER, number).ptr;
        // For the same reason ".0" is added where the shortest form has neither point nor
        // exponent, as with negative zero, "-0".
        if (std::none_of(start, end, [](char c) { return c == '.' || c == 'e'; })) {
            *end++ = '.';
            *end++ = '0';
        }
        _out.end(end);
    }

    // The ten characters beyond the escapes are for the two quotes and for the eight that
    // copy_plain writes even into an empty text.
    void _text(std::string_view text) {
        // Six characters are the longest escape, so nothing below looks for room again.
        char* out = _out.room(text.size() * 6 + 10);
        *out++ = '"';
        // On false something may have been written already, but `out` hasn't moved, so the loop
        // starts again at the first character and writes over it.
        if (copy_plain(out, text))
            out += text.size();
        else
            for (const char c : text)
                out = _sign(out, static_cast<unsigned char>(c));
        *out++ = '"';
        _out.end(out);
    }

    static char* _sign(char* out, unsigned char c) {
        // The character must come unsigned: the bytes of UTF-8 letters lie above 0x7F and would
        // otherwise be negative and taken for control characters.
        if (c >= 0x20 && c != '"' && c != '\\') {
            *out++ = static_cast<char>(c);
            return out;
        }
        // The two texts belong together place by place: a line break is found at 2, where the
        // letter is "n". An addition must go into both.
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
        // Pointers are sorted, so the record itself keeps its order. Without sorting this stays
        // empty and the entries are read as they stand.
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
        // The comma comes before each item but the first, so none is left at the end.
        if (!first)
            _out.add(',');
        _line();
    }

    void _close(char bracket, bool empty) {
        // Lowered before the line break, so the closing bracket is indented like the line that
        // opened it. An empty list or record stays on one line, as "[]".
        _level--;
        if (!empty)
            _line();
        _out.add(bracket);
    }

    void _line() {
        if (!_sorted)
            return;
        _out.add('\n');
        for (int i = 0; i < _level; i++)
            _out.add('\t');
    }

    bool _sorted;
    int _level = 0;
    Buffer _out;
};

}

std::optional<Value> json::read(std::string_view text) {
    // Kept for each thread, so its memory serves later texts too. The elements lie in that memory
    // and last until the next parse, so they are turned into values before this returns.
    thread_local simdjson::dom::parser parser;
    // It counts what lies in the innermost list as one more.
    constexpr size_t DEPTH = MOST_LEVELS + 1;
    // Memory is asked for at the first call and when a text is larger than any before; the minimum
    // of 4096 spares small texts a series of steps. A failure is reported like a text that can't
    // be read.
    if (text.size() > parser.capacity() || parser.max_depth() != DEPTH)
        if (parser.allocate(std::max<size_t>(text.size(), 4096), DEPTH))
            return {};
    simdjson::dom::element root;
    // Called this way the library copies a text where it needs room to read past the end, so
    // callers needn't provide any.
    if (parser.parse(text.data(), text.size()).get(root))
        return {};
    bool is_sound = true;
    Value read = from(root, is_sound);
    // A text is read as a whole or not at all: one unsound record anywhere in it gives nothing.
    return is_sound ? std::optional(std::move(read)) : std::nullopt;
}

std::string json::write(const Value& value) {
    Writer writer(false);
    writer.write(value);
    return writer.text();
}

std::string json::write_sorted(const Value& value) {
    Writer writer(true);
    writer.write(value);
    return writer.text() + "\n";
}
