// encoding.h
// Bytes as text, and packed bytes.
#pragma once
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

std::string to_base64(std::string_view bytes);
// Strict: nothing when a character doesn't belong there.
std::optional<std::string> from_base64(std::string_view text);

std::string to_hex(std::string_view bytes);
std::optional<std::string> from_hex(std::string_view text);

std::string gzip(std::string_view bytes);

struct Unpacked {
    enum class Result { ok, too_large, damaged } result = Result::damaged;
    std::string bytes;
};
// Never makes more than `most` bytes, whatever the data claims. Packed data longer than that is too large as well.
Unpacked gunzip(std::string_view packed, size_t most);
