// storage.h
// The counted block behind a long text, a list or a record. Only `value.cpp` and the JSON reader look here.
#pragma once
#include <atomic>
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

// The header; behind it lie the characters, items or entries, then a record's hash index (position + 1, 0 = free).
struct Storage {
    std::atomic<uint32_t> owners{1};
    uint32_t size;
    union {
        struct {
            uint32_t capacity;
            uint32_t slots;
        };
        // Only while the block waits to be freed.
        uintptr_t next;
    };

    char* characters() { return reinterpret_cast<char*>(this + 1); }
    const char* characters() const { return reinterpret_cast<const char*>(this + 1); }
    Value* items() { return reinterpret_cast<Value*>(this + 1); }
    const Value* items() const { return reinterpret_cast<const Value*>(this + 1); }
    Entry* entries() { return reinterpret_cast<Entry*>(this + 1); }
    const Entry* entries() const { return reinterpret_cast<const Entry*>(this + 1); }
    uint32_t* index() { return reinterpret_cast<uint32_t*>(entries() + capacity); }
    const uint32_t* index() const { return reinterpret_cast<const uint32_t*>(entries() + capacity); }

    static Storage* of(const Value& value) { return reinterpret_cast<Storage*>(value._words[0]); }
    static Storage* make(uint32_t capacity, size_t item_size, uint32_t slots);
    static void free(Storage* storage, Value::Kind kind);
    static Value held(Value::Kind kind, Storage* storage);
    // An empty list or record with room for so many.
    static Value container(Value::Kind kind, uint32_t capacity);
    // The block, made this container's own and large enough, to be written.
    static Storage* own(Value& container, uint32_t room);
    // The place of a key, made where it is missing.
    static Value& put(Value& record, std::string_view key);

    // Adds an entry to a record that is being read: nobody shares it, and it has room. False, and nothing added, where
    // so many keys crowd together in the index that somebody must have chosen them for it.
    static bool append(Value& record, std::string_view key, Value value);

    // Null for a missing key.
    const Entry* find(std::string_view key) const;
    // `free_slot` is told where in the index a missing key belongs.
    template <class Matches>
    const Entry* search(uint32_t hash, Matches matches, uint32_t* free_slot = nullptr) const;
    uint32_t place(const Entry* entry) const { return static_cast<uint32_t>(entry - entries()); }
    // Enters one key, or all, into the index.
    void note(uint32_t position);
    void note_all();
};

template <class Matches>
const Entry* Storage::search(uint32_t hash, Matches matches, uint32_t* free_slot) const {
    const Entry* all = entries();
    if (!slots) {
        for (const Entry* entry = all; entry != all + size; entry++)
            if (matches(entry->key))
                return entry;
        return nullptr;
    }
    for (uint32_t slot = hash;; slot++) {
        const uint32_t found = index()[slot & (slots - 1)];
        if (!found) {
            if (free_slot)
                *free_slot = slot & (slots - 1);
            return nullptr;
        }
        if (matches(all[found - 1].key))
            return all + found - 1;
    }
}
