#include "Platform/Core/storage.h"

#include <bit>
#include <cstdlib>
#include <cstring>
#include <new>

namespace {

// From this many keys on a record finds them by hash.
constexpr uint32_t INDEXED_FROM = 16;
// By chance no key ever lies so far behind its place, in a record of any size.
constexpr uint32_t LONGEST_STRETCH = 1000;

uint32_t slots_for(uint32_t capacity) {
    return capacity < INDEXED_FROM ? 0 : std::bit_ceil(capacity + capacity / 2);
}

uint32_t key_hash(std::string_view key) {
    if (key.size() <= ShortText::LONGEST)
        return ShortText(key).hash();
    constexpr uint64_t ODD = 0x9E3779B97F4A7C15u;
    uint64_t hash = key.size();
    for (size_t at = 0; at + 8 < key.size(); at += 8)
        hash = ShortText::stirred(hash ^ ShortText::word_at<uint64_t>(key.data() + at), ODD);
    return static_cast<uint32_t>(
        ShortText::stirred(hash ^ ShortText::word_at<uint64_t>(key.data() + key.size() - 8), ODD));
}

}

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
        if (!(value._tag() & Value::ELSEWHERE))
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

const Entry* Storage::find(std::string_view key) const {
    const uint32_t hash = slots ? key_hash(key) : 0;
    if (key.size() > ShortText::LONGEST)
        return search(hash, [key](const Value& other) { return other.view() == key; });
    return search(hash, [wanted = ShortText(key)](const Value& other) {
        return other._words[0] == wanted.low && other._words[1] == wanted.high;
    });
}

bool Storage::append(Value& record, std::string_view key, Value value) {
    Storage* storage = of(record);
    Value name(key);
    const uint32_t hash = storage->slots ? key_hash(key) : 0;
    uint32_t free_slot = 0;
    // A key that stands inside its value is compared as it lies there.
    const Entry* twin = name._tag() & Value::ELSEWHERE
                            ? storage->search(
                                  hash, [key](const Value& other) { return other.view() == key; }, &free_slot)
                            : storage->search(
                                  hash, [&name](const Value& other) { return same(other, name); }, &free_slot);
    if (twin) {
        storage->entries()[storage->place(twin)].value = std::move(value);
        return true;
    }
    if (storage->slots && ((free_slot - hash) & (storage->slots - 1)) > LONGEST_STRETCH)
        return false;
    new (storage->entries() + storage->size++) Entry(std::move(name), std::move(value));
    if (storage->slots)
        storage->index()[free_slot] = storage->size;
    return true;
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
    bool indexed = false;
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
        indexed = slots && slots == old->slots;
        if (indexed)
            std::memcpy(fresh->index(), old->index(), slots * sizeof(uint32_t));
        if (old->owners.fetch_sub(1, std::memory_order_acq_rel) == 1)
            free(old, container.kind());
    }
    container._words[0] = reinterpret_cast<uintptr_t>(fresh);
    if (!indexed)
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
    value._words[1] = static_cast<uint64_t>(static_cast<uint8_t>(kind) | Value::ELSEWHERE) << 56;
    return value;
}

Value& Storage::put(Value& record, std::string_view key) {
    Storage* storage = of(record);
    if (const Entry* found = storage->find(key)) {
        const uint32_t place = storage->place(found);
        return own(record, 0)->entries()[place].value;
    }
    // Made first: the key may lie in the very block that is about to move.
    Value name(key);
    storage = own(record, storage->size + 1);
    Entry* entry = new (storage->entries() + storage->size) Entry(std::move(name), Value());
    storage->note(storage->size++);
    return entry->value;
}
