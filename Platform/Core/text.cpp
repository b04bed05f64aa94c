// Character classes and case come from utf8proc.
#include "Platform/Core/text.h"

#include <utf8proc.h>

#include <algorithm>

namespace {

// The character at the start of `text` and its length in bytes; a damaged byte stands for itself.
struct Decoded {
    char32_t character;
    size_t size;
};

Decoded decoded(std::string_view text) {
    utf8proc_int32_t character = 0;
    const auto size = utf8proc_iterate(reinterpret_cast<const utf8proc_uint8_t*>(text.data()),
                                       static_cast<utf8proc_ssize_t>(text.size()), &character);
    if (size <= 0)
        return {U'\uFFFD', 1};
    return {static_cast<char32_t>(character), static_cast<size_t>(size)};
}

void append(std::string& text, char32_t character) {
    utf8proc_uint8_t bytes[4];
    const auto size = utf8proc_encode_char(static_cast<utf8proc_int32_t>(character), bytes);
    text.append(reinterpret_cast<char*>(bytes), static_cast<size_t>(size));
}

template <class Change>
std::string changed(std::string_view text, Change change) {
    std::string result;
    result.reserve(text.size());
    while (!text.empty()) {
        const Decoded next = decoded(text);
        if (next.character == U'\uFFFD')
            result.append(text.substr(0, next.size));
        else
            append(result, static_cast<char32_t>(change(static_cast<utf8proc_int32_t>(next.character))));
        text.remove_prefix(next.size);
    }
    return result;
}

size_t bytes_of(std::string_view text, size_t characters) {
    size_t bytes = 0;
    while (characters-- > 0 && bytes < text.size())
        bytes += decoded(text.substr(bytes)).size;
    return bytes;
}

bool is_digit(char c) {
    return c >= '0' && c <= '9';
}

}

size_t text::length(std::string_view text) {
    size_t count = 0;
    for (; !text.empty(); count++)
        text.remove_prefix(decoded(text).size);
    return count;
}

std::string_view text::first(std::string_view text, size_t count) {
    return text.substr(0, bytes_of(text, count));
}

std::string_view text::part(std::string_view text, size_t start, size_t count) {
    return first(text.substr(bytes_of(text, start)), count);
}

std::u32string text::characters(std::string_view text) {
    std::u32string result;
    while (!text.empty()) {
        const Decoded next = decoded(text);
        result += next.character;
        text.remove_prefix(next.size);
    }
    return result;
}

std::string text::from_characters(std::u32string_view characters) {
    std::string result;
    for (const char32_t character : characters)
        append(result, character);
    return result;
}

std::string text::upper(std::string_view text) {
    return changed(text, utf8proc_toupper);
}

std::string text::lower(std::string_view text) {
    return changed(text, utf8proc_tolower);
}

bool text::is_letter(char32_t character) {
    const auto category = utf8proc_category(static_cast<utf8proc_int32_t>(character));
    return category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO;
}

bool text::is_numeric(char32_t character) {
    const auto category = utf8proc_category(static_cast<utf8proc_int32_t>(character));
    return category >= UTF8PROC_CATEGORY_ND && category <= UTF8PROC_CATEGORY_NO;
}

bool text::is_blank(char32_t character) {
    const auto category = utf8proc_category(static_cast<utf8proc_int32_t>(character));
    return (category >= UTF8PROC_CATEGORY_ZS && category <= UTF8PROC_CATEGORY_CC);
}

std::string_view text::trim(std::string_view text) {
    while (!text.empty()) {
        const Decoded next = decoded(text);
        if (!is_blank(next.character))
            break;
        text.remove_prefix(next.size);
    }
    while (!text.empty()) {
        size_t start = text.size() - 1;
        while (start > 0 && (static_cast<unsigned char>(text[start]) & 0xC0) == 0x80)
            start--;
        if (!is_blank(decoded(text.substr(start)).character))
            break;
        text.remove_suffix(text.size() - start);
    }
    return text;
}

std::vector<std::string_view> text::split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> pieces;
    while (true) {
        const size_t found = separator.empty() ? std::string_view::npos : text.find(separator);
        pieces.push_back(text.substr(0, found));
        if (found == std::string_view::npos)
            return pieces;
        text.remove_prefix(found + separator.size());
    }
}

std::string text::join(const std::vector<std::string>& pieces, std::string_view separator) {
    std::string result;
    for (const std::string& piece : pieces) {
        if (&piece != pieces.data())
            result += separator;
        result += piece;
    }
    return result;
}

std::string text::replace(std::string_view text, std::string_view what, std::string_view with) {
    std::string result;
    const std::vector<std::string_view> pieces = split(text, what);
    for (const std::string_view& piece : pieces) {
        if (&piece != pieces.data())
            result += with;
        result += piece;
    }
    return result;
}

bool text::holds(std::string_view text, std::string_view part) {
    return text.find(part) != std::string_view::npos;
}

bool text::is_plain_id(std::string_view text) {
    return !text.empty() && std::all_of(text.begin(), text.end(),
                                        [](char c) { return (c >= 'a' && c <= 'z') || is_digit(c) || c == '_'; });
}

bool text::is_hex(std::string_view text, size_t size) {
    return text.size() == size &&
           std::all_of(text.begin(), text.end(), [](char c) { return is_digit(c) || (c >= 'a' && c <= 'f'); });
}

int text::natural_order(std::string_view a, std::string_view b) {
    // Readers look for "ё" among the "е", not behind the alphabet.
    const std::string left = replace(lower(a), "ё", "е"), right = replace(lower(b), "ё", "е");
    size_t i = 0, j = 0;
    while (i < left.size() && j < right.size()) {
        if (!is_digit(left[i]) || !is_digit(right[j])) {
            if (left[i] != right[j])
                return static_cast<unsigned char>(left[i]) < static_cast<unsigned char>(right[j]) ? -1 : 1;
            i++, j++;
            continue;
        }
        const auto number = [](const std::string& text, size_t& at) {
            while (at < text.size() && text[at] == '0')
                at++;
            const size_t start = at;
            while (at < text.size() && is_digit(text[at]))
                at++;
            return std::string_view(text).substr(start, at - start);
        };
        const std::string_view first = number(left, i), second = number(right, j);
        if (first.size() != second.size())
            return first.size() < second.size() ? -1 : 1;
        if (const int order = first.compare(second))
            return order;
    }
    const size_t rest_left = left.size() - i, rest_right = right.size() - j;
    return rest_left == rest_right ? 0 : rest_left < rest_right ? -1 : 1;
}
