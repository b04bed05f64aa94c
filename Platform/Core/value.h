// value.h
// `Value`, the one dynamic type of the whole program: profiles, definitions, requests and answers are made of it.
//
// Copying shares storage; writing copies only the levels on the way. Reading never fails: a missing key or
// another type gives the default. Keep a `Value`, never a reference into one, across a call that may run other code.
#pragma once
#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <functional>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class Value;
struct Entry;

// One step of a path into a value: a key of a record or an index of a list.
class Step {
public:
    Step(const char* key) : _key(key) {}
    Step(std::string_view key) : _key(key) {}
    Step(const std::string& key) : _key(key) {}
    // The formatter takes the condition for a type.
    // clang-format off
    template <std::integral Index>
        requires(!std::same_as<Index, bool>)
    Step(Index index) : _index(static_cast<int64_t>(index)), _is_index(true) {}
    // clang-format on

    bool is_index() const { return _is_index; }
    int64_t index() const { return _index; }
    std::string_view key() const { return _key; }

private:
    std::string_view _key;
    int64_t _index = 0;
    bool _is_index = false;
};

// Where a write goes: `"level"`, `3`, or `{"travel", "cordon", "room"}`. Lives for one call.
class Path {
public:
    Path(std::initializer_list<Step> steps) : _steps(std::data(steps)), _size(steps.size()) {}
    Path(std::span<const Step> steps) : _steps(steps.data()), _size(steps.size()) {}
    // The formatter takes the condition for a type.
    // clang-format off
    template <class One>
        requires(std::constructible_from<Step, One> && !std::same_as<std::remove_cvref_t<One>, Path>)
    Path(const One& step) : _one(step), _size(1) {}
    // clang-format on

    std::span<const Step> steps() const { return {_steps ? _steps : &_one, _size}; }

private:
    Step _one{""};
    const Step* _steps = nullptr;
    size_t _size = 0;
};

// A text of up to 15 bytes as it lies in a value's two words, read in whole words that overlap. Inline, so that the
// compiler works out the keys that stand in the code.
struct ShortText {
    static constexpr size_t LONGEST = 15;
    uint64_t low = 0;
    uint64_t high = 0;

    explicit ShortText(std::string_view text) {
        const char* at = text.data();
        const size_t size = text.size();
        if (size > 8) {
            low = word_at<uint64_t>(at);
            high = word_at<uint64_t>(at + size - 8) >> 8 * (16 - size);
        } else if (size >= 4) {
            low = word_at<uint32_t>(at) | word_at<uint32_t>(at + size - 4) << 8 * (size - 4);
        } else if (size > 0) {
            low = word_at<uint8_t>(at) | word_at<uint8_t>(at + size / 2) << 8 * (size / 2) |
                  word_at<uint8_t>(at + size - 1) << 8 * (size - 1);
        }
        high |= (TEXT_KIND | size << 4) << 56;
    }

    uint32_t hash() const {
        return static_cast<uint32_t>(stirred(low ^ 0x9E3779B97F4A7C15u, high ^ 0xE7037ED1A0B428DBu));
    }
    // Each bit of either word has its part in every bit of the result, so keys that differ in one sign stand apart.
    static constexpr uint64_t stirred(uint64_t a, uint64_t b) {
        const auto product = static_cast<unsigned __int128>(a) * b;
        return static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
    }

    template <class Word>
    static uint64_t word_at(const char* at) {
        Word word;
        std::memcpy(&word, at, sizeof word);
        return word;
    }

private:
    static constexpr uint64_t TEXT_KIND = 4;
};

class Value {
public:
    enum class Kind : uint8_t { null, boolean, whole, real, text, list, record };

    Value() noexcept { _words[0] = _words[1] = 0; }
    Value(std::nullptr_t) noexcept : Value() {}
    template <std::same_as<bool> Flag>
    Value(Flag flag) noexcept : Value(Kind::boolean, flag ? 1 : 0) {}
    // The formatter takes the condition for a type.
    // clang-format off
    template <std::integral Whole>
        requires(!std::same_as<Whole, bool>)
    Value(Whole number) noexcept : Value(Kind::whole, static_cast<uint64_t>(number)) {}
    // clang-format on
    template <std::floating_point Real>
    Value(Real number) noexcept : Value(static_cast<double>(number), 0) {}
    Value(std::string_view text);
    Value(const std::string& text) : Value(std::string_view(text)) {}
    Value(const char* text) : Value(std::string_view(text)) {}

    Value(const Value& other) noexcept : Value(other._words) {
        if (_tag() & ELSEWHERE)
            _share();
    }
    Value(Value&& other) noexcept : Value(other._words) { other._words[0] = other._words[1] = 0; }
    Value& operator=(const Value& other) noexcept { return *this = Value(other); }
    Value& operator=(Value&& other) noexcept {
        const Value old(std::move(*this));
        std::swap(_words, other._words);
        return *this;
    }
    ~Value() {
        if (_tag() & ELSEWHERE)
            _part();
    }

    static Value list(std::initializer_list<Value> items = {});
    static Value list(std::span<const Value> items);
    static Value list(std::vector<Value> items);
    // A key that stands twice keeps its first place and takes the last value.
    static Value record(std::initializer_list<Entry> entries = {});

    // What it is.
    Kind kind() const noexcept { return static_cast<Kind>(_tag() & 7); }
    bool is_null() const noexcept { return kind() == Kind::null; }
    bool is_boolean() const noexcept { return kind() == Kind::boolean; }
    bool is_text() const noexcept { return kind() == Kind::text; }
    bool is_list() const noexcept { return kind() == Kind::list; }
    bool is_record() const noexcept { return kind() == Kind::record; }
    // A finite number, whole or real.
    bool is_number() const noexcept;
    bool is_number(double least, double most) const noexcept;
    // A finite number without a fraction: 12.0 counts as 12.
    bool is_whole() const noexcept;
    bool is_whole(int64_t least, int64_t most) const noexcept;

    // Reading with a default for a missing value or another type.
    bool boolean(bool otherwise = false) const noexcept { return is_boolean() ? _words[0] != 0 : otherwise; }
    // A real is cut toward zero and clamped to 64 bits.
    int64_t whole(int64_t otherwise = 0) const noexcept {
        if (kind() == Kind::whole)
            return static_cast<int64_t>(_words[0]);
        return kind() == Kind::real ? _cut(otherwise) : otherwise;
    }
    double real(double otherwise = 0) const noexcept {
        if (kind() == Kind::real)
            return std::bit_cast<double>(_words[0]);
        return kind() == Kind::whole ? static_cast<double>(static_cast<int64_t>(_words[0])) : otherwise;
    }
    std::string text(std::string_view otherwise = {}) const;
    // The text without a copy; valid while this value stands unchanged. Empty for any other type.
    std::string_view view() const& noexcept {
        if (kind() != Kind::text)
            return {};
        return _tag() & ELSEWHERE ? _long_text() : std::string_view(reinterpret_cast<const char*>(_words), _tag() >> 4);
    }
    std::string_view view() const&& = delete;

    // Lists and records. Anything else is empty.
    size_t size() const noexcept;
    bool empty() const noexcept { return size() == 0; }
    // Always inline: of a key that stands in the code only three numbers are left.
    [[gnu::always_inline]] const Value& operator[](std::string_view key) const& noexcept {
        if (key.size() > ShortText::LONGEST)
            return _find_long(key);
        const ShortText wanted(key);
        return _find(wanted, wanted.hash());
    }
    Value operator[](std::string_view key) const&& { return static_cast<const Value&>(*this)[key]; }
    template <std::integral Index>
    const Value& operator[](Index index) const& noexcept {
        return _at(static_cast<int64_t>(index));
    }
    template <std::integral Index>
    Value operator[](Index index) const&& {
        return _at(static_cast<int64_t>(index));
    }
    // What stands at the end of a path; the value itself for an empty one.
    Value at(const Path& path) const;
    // Whether a record has the key, even with null behind it.
    bool has(std::string_view key) const noexcept;
    // Whether a list holds an equal item.
    bool contains(const Value& item) const noexcept;

    // For loops. The range shares the storage, so the loop may change or drop the value it came from.
    class Items;
    class Entries;
    Items items() const;
    Entries entries() const;

    // Writing. Null becomes a record or a list as the path asks; nothing else is ever replaced by a container.
    // An index may be at most the list's size (then it appends). False, and nothing changed, where the path leads
    // nowhere.
    bool set(const Path& path, Value value);
    bool remove(const Path& path);
    // Appends to the list (or null) behind the path, or to this one.
    bool add(Value item);
    bool add(const Path& path, Value item);
    bool insert(size_t index, Value item);
    // Lays the other record's keys over this one, top level only.
    void merge(const Value& over);
    // A stable sort of a list.
    void sort(const std::function<bool(const Value&, const Value&)>& before);

    // By content, whatever the order of keys; 1 equals 1.0, exactly.
    friend bool operator==(const Value& a, const Value& b) noexcept;
    // Whether both are one storage (for plain values: the same kind and content).
    friend bool same(const Value& a, const Value& b) noexcept {
        return a._words[0] == b._words[0] && a._words[1] == b._words[1];
    }

private:
    friend struct Storage;

    // In the tag: what the value holds lies in a block.
    static constexpr uint8_t ELSEWHERE = 8;

    explicit Value(const uint64_t (&words)[2]) noexcept {
        _words[0] = words[0];
        _words[1] = words[1];
    }
    Value(Kind kind, uint64_t bits) noexcept {
        _words[0] = bits;
        _words[1] = static_cast<uint64_t>(kind) << 56;
    }
    Value(double number, int) noexcept;
    uint8_t _tag() const noexcept { return static_cast<uint8_t>(_words[1] >> 56); }
    // One more, or one less, holds the block.
    void _share() const noexcept;
    void _part() noexcept;
    std::string_view _long_text() const noexcept;
    const Value& _at(int64_t index) const noexcept;
    const Value& _find(ShortText key, uint32_t hash) const noexcept;
    const Value& _find_long(std::string_view key) const noexcept;
    int64_t _cut(int64_t otherwise) const noexcept;

    // Little-endian: the last of the 16 bytes is the tag (kind, a "stands elsewhere" bit, length of a short text);
    // texts of up to 15 bytes lie before it, longer ones and containers behind a pointer.
    uint64_t _words[2];
};

struct Entry {
    Value key;
    Value value;

    Entry(Value entry_key, Value entry_value) : key(std::move(entry_key)), value(std::move(entry_value)) {}
    std::string_view name() const& noexcept { return key.view(); }
};

class Value::Items {
public:
    const Value* begin() const noexcept { return _begin; }
    const Value* end() const noexcept { return _end; }

private:
    friend class Value;
    Value _owner;
    const Value* _begin = nullptr;
    const Value* _end = nullptr;
};

class Value::Entries {
public:
    const Entry* begin() const noexcept { return _begin; }
    const Entry* end() const noexcept { return _end; }

private:
    friend class Value;
    Value _owner;
    const Entry* _begin = nullptr;
    const Entry* _end = nullptr;
};

// A new value with every part that equals the old one's, in content and order, sharing the old one's storage:
// afterwards `same` on a section tells whether it changed.
Value reuse(Value fresh, const Value& old);
