// How values are stored: texts of up to 15 bytes inside the value, everything longer in one counted block each.
#include "Platform/Core/value.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "Platform/Core/number.h"
#include "Platform/Core/storage.h"

static_assert(std::endian::native == std::endian::little, "a value's tag lies in its last byte");

namespace {

const Value NOTHING;

}

Value::Value(double number, int) noexcept {
    _words[0] = std::bit_cast<uint64_t>(number);
    _words[1] = static_cast<uint64_t>(Kind::real) << 56;
}

Value::Value(std::string_view text) {
    _words[0] = _words[1] = 0;
    if (text.size() <= ShortText::LONGEST) {
        const ShortText inside(text);
        _words[0] = inside.low;
        _words[1] = inside.high;
        return;
    }
    Storage* storage = Storage::make(static_cast<uint32_t>(text.size()), 1, 0);
    storage->size = static_cast<uint32_t>(text.size());
    std::memcpy(storage->characters(), text.data(), text.size());
    _words[0] = reinterpret_cast<uintptr_t>(storage);
    _words[1] = static_cast<uint64_t>(static_cast<uint8_t>(Kind::text) | ELSEWHERE) << 56;
}

void Value::_share() const noexcept {
    Storage::of(*this)->owners.fetch_add(1, std::memory_order_relaxed);
}

void Value::_part() noexcept {
    Storage* storage = Storage::of(*this);
    if (storage->owners.fetch_sub(1, std::memory_order_acq_rel) == 1)
        Storage::free(storage, kind());
}

Value Value::list(std::initializer_list<Value> items) {
    return list(std::span<const Value>(items));
}

Value Value::list(std::span<const Value> items) {
    Value made = Storage::container(Kind::list, static_cast<uint32_t>(items.size()));
    Storage* storage = Storage::of(made);
    for (const Value& item : items)
        new (storage->items() + storage->size++) Value(item);
    return made;
}

Value Value::list(std::vector<Value> items) {
    Value made = Storage::container(Kind::list, static_cast<uint32_t>(items.size()));
    Storage* storage = Storage::of(made);
    for (Value& item : items)
        new (storage->items() + storage->size++) Value(std::move(item));
    return made;
}

Value Value::record(std::initializer_list<Entry> entries) {
    Value made = Storage::container(Kind::record, static_cast<uint32_t>(entries.size()));
    for (const Entry& entry : entries)
        if (!Storage::append(made, entry.key.view(), entry.value))
            Storage::put(made, entry.key.view()) = entry.value;
    return made;
}

int64_t Value::_cut(int64_t otherwise) const noexcept {
    const double number = real();
    return std::isnan(number) ? otherwise : cut(number);
}

bool Value::is_number() const noexcept {
    return kind() == Kind::whole || (kind() == Kind::real && std::isfinite(std::bit_cast<double>(_words[0])));
}

bool Value::is_number(double least, double most) const noexcept {
    return is_number() && real() >= least && real() <= most;
}

bool Value::is_whole() const noexcept {
    if (kind() == Kind::whole)
        return true;
    const double number = std::bit_cast<double>(_words[0]);
    return kind() == Kind::real && std::isfinite(number) && number == std::floor(number);
}

bool Value::is_whole(int64_t least, int64_t most) const noexcept {
    if (kind() == Kind::whole)
        return whole() >= least && whole() <= most;
    return is_whole() && real() >= static_cast<double>(least) && real() <= static_cast<double>(most);
}

std::string Value::text(std::string_view otherwise) const {
    return std::string(is_text() ? view() : otherwise);
}

std::string_view Value::_long_text() const noexcept {
    const Storage* storage = Storage::of(*this);
    return {storage->characters(), storage->size};
}

size_t Value::size() const noexcept {
    return is_list() || is_record() ? Storage::of(*this)->size : 0;
}

const Value& Value::_find(ShortText key, uint32_t hash) const noexcept {
    if (!is_record())
        return NOTHING;
    const auto is_it = [key](const Value& other) { return other._words[0] == key.low && other._words[1] == key.high; };
    const Entry* found = Storage::of(*this)->search(hash, is_it);
    return found ? found->value : NOTHING;
}

const Value& Value::_find_long(std::string_view key) const noexcept {
    const Entry* found = is_record() ? Storage::of(*this)->find(key) : nullptr;
    return found ? found->value : NOTHING;
}

const Value& Value::_at(int64_t index) const noexcept {
    if (!is_list() || index < 0 || index >= static_cast<int64_t>(size()))
        return NOTHING;
    return Storage::of(*this)->items()[index];
}

Value Value::at(const Path& path) const {
    const Value* here = this;
    for (const Step& step : path.steps())
        here = step.is_index() ? &here->_at(step.index()) : &(*here)[step.key()];
    return *here;
}

bool Value::has(std::string_view key) const noexcept {
    return is_record() && Storage::of(*this)->find(key);
}

bool Value::contains(const Value& item) const noexcept {
    for (size_t i = 0; is_list() && i < size(); i++)
        if (_at(static_cast<int64_t>(i)) == item)
            return true;
    return false;
}

Value::Items Value::items() const {
    Items range;
    if (is_list()) {
        range._owner = *this;
        range._begin = Storage::of(*this)->items();
        range._end = range._begin + size();
    }
    return range;
}

Value::Entries Value::entries() const {
    Entries range;
    if (is_record()) {
        range._owner = *this;
        range._begin = Storage::of(*this)->entries();
        range._end = range._begin + size();
    }
    return range;
}

bool Value::set(const Path& path, Value value) {
    // Looks first, so that a path that leads nowhere changes nothing.
    const Value* here = this;
    for (const Step& step : path.steps()) {
        if (!here->is_null() && !(step.is_index() ? here->is_list() : here->is_record()))
            return false;
        if (step.is_index() && (step.index() < 0 || step.index() > static_cast<int64_t>(here->size())))
            return false;
        if (&step != &path.steps().back())
            here = step.is_index() ? &here->_at(step.index()) : &(*here)[step.key()];
    }

    Value* target = this;
    for (const Step& step : path.steps()) {
        if (target->is_null())
            *target = step.is_index() ? list() : record();
        if (!step.is_index()) {
            target = &Storage::put(*target, step.key());
            continue;
        }
        const auto index = static_cast<uint32_t>(step.index());
        const uint32_t size = Storage::of(*target)->size;
        Storage* storage = Storage::own(*target, index == size ? size + 1 : 0);
        if (index == size)
            new (storage->items() + storage->size++) Value();
        target = storage->items() + index;
    }
    *target = std::move(value);
    return true;
}

bool Value::remove(const Path& path) {
    const std::span<const Step> steps = path.steps();
    if (steps.empty())
        return false;
    const std::span<const Step> way = steps.first(steps.size() - 1);
    const Step& last = steps.back();
    {
        const Value parent = at(way);
        const auto size = static_cast<int64_t>(parent.size());
        if (last.is_index() ? !parent.is_list() || last.index() < 0 || last.index() >= size : !parent.has(last.key()))
            return false;
    }

    Value* target = this;
    for (const Step& step : way)
        target =
            step.is_index() ? Storage::own(*target, 0)->items() + step.index() : &Storage::put(*target, step.key());
    Storage* storage = Storage::own(*target, 0);
    if (last.is_index()) {
        Value* items = storage->items();
        for (uint32_t i = static_cast<uint32_t>(last.index()); i + 1 < storage->size; i++)
            items[i] = std::move(items[i + 1]);
        items[--storage->size].~Value();
        return true;
    }
    Entry* entries = storage->entries();
    for (uint32_t i = storage->place(storage->find(last.key())); i + 1 < storage->size; i++)
        entries[i] = std::move(entries[i + 1]);
    entries[--storage->size].~Entry();
    storage->note_all();
    return true;
}

bool Value::add(Value item) {
    if (!is_list() && !is_null())
        return false;
    if (is_null())
        *this = list();
    Storage* storage = Storage::of(*this);
    if (storage->size == storage->capacity)
        storage = Storage::own(*this, std::max(4u, storage->size + 1));
    else
        storage = Storage::own(*this, storage->size + 1);
    new (storage->items() + storage->size++) Value(std::move(item));
    return true;
}

bool Value::add(const Path& path, Value item) {
    const Value there = at(path);
    if (!there.is_list() && !there.is_null())
        return false;
    std::vector<Step> steps(path.steps().begin(), path.steps().end());
    steps.emplace_back(there.size());
    return set(std::span<const Step>(steps), std::move(item));
}

bool Value::insert(size_t index, Value item) {
    if (index > size() || !add(std::move(item)))
        return false;
    Value* items = Storage::own(*this, 0)->items();
    for (size_t i = size() - 1; i > index; i--)
        std::swap(items[i], items[i - 1]);
    return true;
}

void Value::merge(const Value& over) {
    for (const auto& [key, value] : over.entries())
        set(key.view(), value);
}

void Value::sort(const std::function<bool(const Value&, const Value&)>& before) {
    if (!is_list() || size() < 2)
        return;
    std::vector<Value> sorted(items().begin(), items().end());
    std::stable_sort(sorted.begin(), sorted.end(), before);
    *this = list(std::move(sorted));
}

// Comparing ----------------------------------------------------------------------------------------------------------

namespace {

bool equal_numbers(const Value& a, const Value& b) {
    if (a.kind() == b.kind())
        return a.kind() == Value::Kind::whole ? a.whole() == b.whole() : a.real() == b.real();
    const int64_t whole = a.kind() == Value::Kind::whole ? a.whole() : b.whole();
    const double real = a.kind() == Value::Kind::real ? a.real() : b.real();
    // Every real in this range without a fraction is one whole number, so the comparison is exact.
    return real >= -9223372036854775808.0 && real < 9223372036854775808.0 && real == std::floor(real) &&
           static_cast<int64_t>(real) == whole;
}

// Lists or records of one size, whose parts are still to be compared.
struct Pair {
    const Value* a;
    const Value* b;
};

bool are_numbers(const Value& a, const Value& b) {
    using Kind = Value::Kind;
    return (a.kind() == Kind::whole || a.kind() == Kind::real) && (b.kind() == Kind::whole || b.kind() == Kind::real);
}

// Whether two values may be equal: plain ones are, and containers are put off.
bool may_equal(const Value& a, const Value& b, std::vector<Pair>& open) {
    if (are_numbers(a, b))
        return equal_numbers(a, b);
    if (a.kind() != b.kind())
        return false;
    if (same(a, b))
        return true;
    if (a.is_text())
        return a.view() == b.view();
    if (a.size() != b.size() || !(a.is_list() || a.is_record()))
        return false;
    open.push_back({&a, &b});
    return true;
}

bool parts_may_equal(const Value& a, const Value& b, std::vector<Pair>& open) {
    const Storage* left = Storage::of(a);
    const Storage* right = Storage::of(b);
    for (uint32_t i = 0; i < left->size; i++) {
        if (a.is_list()) {
            if (!may_equal(left->items()[i], right->items()[i], open))
                return false;
            continue;
        }
        const Entry& entry = left->entries()[i];
        const Entry* twin = right->entries() + i;
        // Most records that are compared have the same order.
        if (!same(twin->key, entry.key) && twin->name() != entry.name())
            twin = right->find(entry.name());
        if (!twin || !may_equal(entry.value, twin->value, open))
            return false;
    }
    return true;
}

}

// A list of open pairs stands in for recursion, so that no depth can exhaust the stack.
bool operator==(const Value& a, const Value& b) noexcept {
    // Nearly all that is compared is plain.
    if (!((a._tag() | b._tag()) & Value::ELSEWHERE))
        return are_numbers(a, b) ? equal_numbers(a, b) : same(a, b);
    // Its room is kept: comparing happens all the time.
    thread_local std::vector<Pair> open;
    open.clear();
    if (!may_equal(a, b, open))
        return false;
    while (!open.empty()) {
        const Pair pair = open.back();
        open.pop_back();
        if (!parts_may_equal(*pair.a, *pair.b, open))
            return false;
    }
    return true;
}

Value reuse(Value fresh, const Value& old) {
    if (same(fresh, old) || fresh.kind() != old.kind())
        return fresh;
    if (fresh.is_text())
        return fresh.view() == old.view() ? old : fresh;
    if (!fresh.is_list() && !fresh.is_record())
        return fresh;
    const bool record = fresh.is_record();
    const Storage* before = Storage::of(old);
    Storage* now = Storage::own(fresh, 0);
    bool unchanged = now->size == before->size;
    for (uint32_t i = 0; i < now->size; i++) {
        const Value* twin = nullptr;
        if (!record) {
            twin = i < before->size ? before->items() + i : nullptr;
        } else if (const std::string_view key = now->entries()[i].name();
                   i < before->size && before->entries()[i].name() == key) {
            twin = &before->entries()[i].value;
        } else {
            // Another order is another content for whoever walks it.
            unchanged = false;
            const Entry* moved = before->find(key);
            twin = moved ? &moved->value : nullptr;
        }
        if (!twin) {
            unchanged = false;
            continue;
        }
        Value& part = record ? now->entries()[i].value : now->items()[i];
        part = reuse(std::move(part), *twin);
        unchanged = unchanged && same(part, *twin);
    }
    return unchanged ? old : fresh;
}
