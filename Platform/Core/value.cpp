// value.cpp
// How values are stored: texts of up to 15 bytes inside the value, everything longer in one counted block each.
#include "Platform/Core/value.h"

#include <atomic>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <new>

#include "Platform/Core/number.h"
#include "Platform/Core/storage.h"

static_assert(std::endian::native == std::endian::little, "a value's tag lies in its last byte");

namespace {

const Value NOTHING;

// From this many keys on a record finds them by hash.
constexpr uint32_t INDEXED_FROM = 16;

uint32_t slots_for(uint32_t capacity) {
    return capacity < INDEXED_FROM ? 0 : std::bit_ceil(capacity + capacity / 2);
}

uint32_t key_hash(std::string_view key) {
    if (key.size() <= ShortText::LONGEST)
        return ShortText(key).hash();
    const auto stirred = [](uint64_t bits) {
        bits *= 0x9E3779B97F4A7C15u;
        return bits ^ bits >> 32;
    };
    uint64_t hash = key.size();
    for (size_t at = 0; at + 8 <= key.size(); at += 8)
        hash = stirred(hash ^ ShortText::word_at<uint64_t>(key.data() + at));
    return static_cast<uint32_t>(stirred(hash ^ ShortText::word_at<uint64_t>(key.data() + key.size() - 8)));
}

}

// Storage ------------------------------------------------------------------------------------------------------------

Storage* Storage::make(uint32_t capacity, size_t item_size, uint32_t slots) {
    const size_t bytes = sizeof(Storage) + capacity * item_size + slots * sizeof(uint32_t);
    void* memory = std::malloc(bytes);
    if (!memory)
        throw std::bad_alloc();
    auto* storage = new (memory) Storage;
    storage->size = 0;
    storage->capacity = capacity;
    storage->slots = slots;
    if (slots)
        std::memset(storage->index(), 0, slots * sizeof(uint32_t));
    return storage;
}

// Frees a block that nobody owns any more, and what only it owned. A list of pending blocks stands in for recursion,
// so that no depth can exhaust the stack.
void Storage::free(Storage* storage, Value::Kind kind) {
    struct Pending {
        Storage* next = nullptr;

        void add(Storage* block, Value::Kind block_kind) {
            block->next = reinterpret_cast<uintptr_t>(next) | (block_kind == Value::Kind::record ? 1 : 0);
            next = block;
        }
    } pending;

    const auto release = [&pending](Value& value) {
        if (!(value._tag() & ELSEWHERE))
            return;
        Storage* block = of(value);
        if (block->owners.fetch_sub(1, std::memory_order_acq_rel) != 1)
            return;
        if (value.is_text())
            std::free(block);
        else
            pending.add(block, value.kind());
    };

    if (kind == Value::Kind::text) {
        std::free(storage);
        return;
    }
    pending.add(storage, kind);
    while (Storage* block = pending.next) {
        const bool record = block->next & 1;
        pending.next = reinterpret_cast<Storage*>(block->next & ~uintptr_t{1});
        if (record) {
            for (Entry* entry = block->entries(); entry != block->entries() + block->size; entry++) {
                release(entry->key);
                release(entry->value);
            }
        } else {
            for (Value* item = block->items(); item != block->items() + block->size; item++)
                release(*item);
        }
        std::free(block);
    }
}

template <class Matches>
int64_t Storage::search(uint32_t hash, Matches matches) const {
    const Entry* all = entries();
    if (!slots) {
        for (uint32_t i = 0; i < size; i++)
            if (matches(all[i].key))
                return i;
        return -1;
    }
    for (uint32_t slot = hash;; slot++) {
        const uint32_t found = index()[slot & (slots - 1)];
        if (!found)
            return -1;
        if (matches(all[found - 1].key))
            return found - 1;
    }
}

int64_t Storage::find(std::string_view key) const {
    if (key.size() > ShortText::LONGEST)
        return search(slots ? key_hash(key) : 0, [key](const Value& other) { return other.view() == key; });
    return find(ShortText(key));
}

int64_t Storage::find(ShortText wanted) const {
    return search(slots ? wanted.hash() : 0, [&wanted](const Value& other) {
        return other._words[0] == wanted.low && other._words[1] == wanted.high;
    });
}

Value& Storage::append(Value& record, Value key) {
    Storage* storage = of(record);
    // A key that stands inside its value is compared as it lies there.
    const int64_t found = key._tag() & ELSEWHERE || storage->slots
                              ? storage->find(key.view())
                              : storage->search(0, [&key](const Value& other) { return same(other, key); });
    if (found >= 0)
        return storage->entries()[found].value;
    Entry* entry = new (storage->entries() + storage->size) Entry(std::move(key), Value());
    storage->note(storage->size++);
    return entry->value;
}

void Storage::note(uint32_t position) {
    if (!slots)
        return;
    uint32_t slot = key_hash(entries()[position].key.view());
    while (index()[slot & (slots - 1)])
        slot++;
    index()[slot & (slots - 1)] = position + 1;
}

void Storage::note_all() {
    if (!slots)
        return;
    std::memset(index(), 0, slots * sizeof(uint32_t));
    for (uint32_t i = 0; i < size; i++)
        note(i);
}

Storage* Storage::own(Value& container, uint32_t room) {
    const bool record = container.is_record();
    Storage* old = of(container);
    const bool alone = old->owners.load(std::memory_order_acquire) == 1;
    if (alone && room <= old->capacity)
        return old;
    const uint32_t capacity = room <= old->size ? old->size : std::max(room, old->size + old->size / 2);
    const uint32_t slots = record ? slots_for(capacity) : 0;
    Storage* fresh = make(capacity, record ? sizeof(Entry) : sizeof(Value), slots);
    fresh->size = old->size;
    if (alone) {
        // Nobody else looks: the contents move as they are.
        std::memcpy(static_cast<void*>(fresh + 1), static_cast<void*>(old + 1),
                    old->size * (record ? sizeof(Entry) : sizeof(Value)));
        std::free(old);
    } else {
        if (record)
            for (uint32_t i = 0; i < old->size; i++)
                new (fresh->entries() + i) Entry(old->entries()[i]);
        else
            for (uint32_t i = 0; i < old->size; i++)
                new (fresh->items() + i) Value(old->items()[i]);
        if (old->owners.fetch_sub(1, std::memory_order_acq_rel) == 1)
            free(old, container.kind());
    }
    container._words[0] = reinterpret_cast<uintptr_t>(fresh);
    if (slots == old->slots && !alone && slots)
        std::memcpy(fresh->index(), old->index(), slots * sizeof(uint32_t));
    else
        fresh->note_all();
    return fresh;
}

Value Storage::container(Value::Kind kind, uint32_t capacity) {
    const bool record = kind == Value::Kind::record;
    Storage* storage = make(capacity, record ? sizeof(Entry) : sizeof(Value), record ? slots_for(capacity) : 0);
    return held(kind, storage);
}

Value Storage::held(Value::Kind kind, Storage* storage) {
    Value value;
    value._words[0] = reinterpret_cast<uintptr_t>(storage);
    value._words[1] = static_cast<uint64_t>(static_cast<uint8_t>(kind) | ELSEWHERE) << 56;
    return value;
}

Value& Storage::put(Value& record, std::string_view key) {
    Storage* storage = of(record);
    const int64_t found = storage->find(key);
    if (found >= 0)
        return own(record, 0)->entries()[found].value;
    // Made first: the key may lie in the very block that is about to move.
    Value name(key);
    storage = own(record, storage->size + 1);
    Entry* entry = new (storage->entries() + storage->size) Entry(std::move(name), Value());
    storage->note(storage->size++);
    return entry->value;
}

// Value --------------------------------------------------------------------------------------------------------------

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

Value::Value(const Value& other) noexcept {
    _words[0] = other._words[0];
    _words[1] = other._words[1];
    if (_tag() & ELSEWHERE)
        Storage::of(*this)->owners.fetch_add(1, std::memory_order_relaxed);
}

Value::Value(Value&& other) noexcept {
    _words[0] = other._words[0];
    _words[1] = other._words[1];
    other._words[0] = other._words[1] = 0;
}

Value& Value::operator=(const Value& other) noexcept {
    return *this = Value(other);
}

Value& Value::operator=(Value&& other) noexcept {
    Value old;
    std::swap(old._words, _words);
    std::swap(_words, other._words);
    return *this;
}

Value::~Value() {
    if (!(_tag() & ELSEWHERE))
        return;
    Storage* storage = Storage::of(*this);
    if (storage->owners.fetch_sub(1, std::memory_order_acq_rel) == 1)
        Storage::free(storage, kind());
}

Value Value::list(std::initializer_list<Value> items) {
    Value made = Storage::container(Kind::list, static_cast<uint32_t>(items.size()));
    for (const Value& item : items)
        made.add(item);
    return made;
}

Value Value::list(std::vector<Value> items) {
    Value made = Storage::container(Kind::list, static_cast<uint32_t>(items.size()));
    for (Value& item : items)
        made.add(std::move(item));
    return made;
}

Value Value::record(std::initializer_list<Entry> entries) {
    Value made = Storage::container(Kind::record, static_cast<uint32_t>(entries.size()));
    for (const Entry& entry : entries)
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

std::string_view Value::view() const& noexcept {
    if (!is_text())
        return {};
    if (_tag() & ELSEWHERE) {
        const Storage* storage = Storage::of(*this);
        return {storage->characters(), storage->size};
    }
    return {reinterpret_cast<const char*>(_words), static_cast<size_t>(_tag() >> 4)};
}

size_t Value::size() const noexcept {
    return is_list() || is_record() ? Storage::of(*this)->size : 0;
}

const Value& Value::_find(ShortText key) const noexcept {
    if (!is_record())
        return NOTHING;
    const Storage* storage = Storage::of(*this);
    const int64_t found = storage->find(key);
    return found < 0 ? NOTHING : storage->entries()[found].value;
}

const Value& Value::_find_long(std::string_view key) const noexcept {
    if (!is_record())
        return NOTHING;
    const Storage* storage = Storage::of(*this);
    const int64_t found = storage->find(key);
    return found < 0 ? NOTHING : storage->entries()[found].value;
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
    return is_record() && Storage::of(*this)->find(key) >= 0;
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
        target = step.is_index() ? Storage::own(*target, 0)->items() + step.index() : &Storage::put(*target, step.key());
    Storage* storage = Storage::own(*target, 0);
    if (last.is_index()) {
        Value* items = storage->items();
        for (uint32_t i = static_cast<uint32_t>(last.index()); i + 1 < storage->size; i++)
            items[i] = std::move(items[i + 1]);
        items[--storage->size].~Value();
        return true;
    }
    Entry* entries = storage->entries();
    for (auto i = static_cast<uint32_t>(storage->find(last.key())); i + 1 < storage->size; i++)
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

}

bool operator==(const Value& a, const Value& b) noexcept {
    using Kind = Value::Kind;
    const bool numbers = (a.kind() == Kind::whole || a.kind() == Kind::real) &&
                         (b.kind() == Kind::whole || b.kind() == Kind::real);
    if (numbers)
        return equal_numbers(a, b);
    if (a.kind() != b.kind())
        return false;
    if (same(a, b))
        return true;
    if (a.is_text())
        return a.view() == b.view();
    if (a.size() != b.size() || !(a.is_list() || a.is_record()))
        return false;
    const Storage* left = Storage::of(a);
    const Storage* right = Storage::of(b);
    if (a.is_list())
        return std::equal(left->items(), left->items() + left->size, right->items());
    for (uint32_t i = 0; i < left->size; i++) {
        const Entry& entry = left->entries()[i];
        // Most records that are compared have the same order.
        const bool in_place = right->entries()[i].key.view() == entry.key.view();
        const int64_t found = in_place ? i : right->find(entry.key.view());
        if (found < 0 || !(entry.value == right->entries()[found].value))
            return false;
    }
    return true;
}

bool same(const Value& a, const Value& b) noexcept {
    return a._words[0] == b._words[0] && a._words[1] == b._words[1];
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
        int64_t twin = i;
        if (record) {
            const std::string_view key = now->entries()[i].key.view();
            if (i >= before->size || before->entries()[i].key.view() != key) {
                twin = before->find(key);
                unchanged = false;
            }
        } else if (i >= before->size) {
            twin = -1;
        }
        if (twin < 0) {
            unchanged = false;
            continue;
        }
        Value& part = record ? now->entries()[i].value : now->items()[i];
        const Value& old_part = record ? before->entries()[twin].value : before->items()[twin];
        part = reuse(std::move(part), old_part);
        unchanged = unchanged && same(part, old_part);
    }
    return unchanged ? old : fresh;
}
