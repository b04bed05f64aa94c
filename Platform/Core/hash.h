// hash.h
// The one text hash of the game: 32-bit FNV-1a over UTF-8, the same on every device and build.
#pragma once
#include <cstdint>
#include <string_view>

constexpr uint32_t text_hash(std::string_view text, uint32_t start = 2166136261u) {
    uint32_t hash = start;
    for (const char c : text)
        hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return hash;
}
