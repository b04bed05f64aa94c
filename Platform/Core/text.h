// text.h
// Texts are UTF-8 and are counted in characters, not bytes. Case and letter classes hold for every script.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace text {

// Characters; a damaged byte counts as one.
size_t length(std::string_view text);
// The first `count` characters.
std::string_view first(std::string_view text, size_t count);
// The part from character `start` on, at most `count` characters long.
std::string_view part(std::string_view text, size_t start, size_t count = std::string_view::npos);
std::u32string characters(std::string_view text);
std::string from_characters(std::u32string_view characters);

std::string upper(std::string_view text);
std::string lower(std::string_view text);
bool is_letter(char32_t character);
// Digits and other numeric characters of any script.
bool is_numeric(char32_t character);
bool is_blank(char32_t character);

// Without blanks and control characters at both ends.
std::string_view trim(std::string_view text);
// The pieces between separators, empty ones included; an empty text gives one empty piece.
std::vector<std::string_view> split(std::string_view text, std::string_view separator);
std::string join(const std::vector<std::string>& pieces, std::string_view separator);
std::string replace(std::string_view text, std::string_view what, std::string_view with);
bool holds(std::string_view text, std::string_view part);

// Only `[a-z0-9_]+`: what an id from outside must be to stand in a file name.
bool is_plain_id(std::string_view text);
// Exactly `size` lower-case hexadecimal digits.
bool is_hex(std::string_view text, size_t size);

// Order for lists that people read: "2" before "10", case ignored. Negative, 0 or positive.
int natural_order(std::string_view a, std::string_view b);

}
