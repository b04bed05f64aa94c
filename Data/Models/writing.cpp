#include "Data/Models/writing.h"

#include <algorithm>

#include "Platform/Core/text.h"

namespace {

struct Range {
    char32_t first;
    char32_t last;
};
// What no font draws though it isn't blank: joiners, marks of direction, selectors of variants, fillers.
constexpr Range UNSEEN[] = {{0xad, 0xad},     {0x34f, 0x34f},   {0x61c, 0x61c},   {0x115f, 0x1160},
                            {0x17b4, 0x17b5}, {0x180b, 0x180f}, {0x200b, 0x200f}, {0x202a, 0x202e},
                            {0x2060, 0x206f}, {0x2800, 0x2800}, {0x3164, 0x3164}, {0xfe00, 0xfe0f},
                            {0xfeff, 0xfeff}, {0xffa0, 0xffa0}, {0xfff0, 0xfffb}, {0xe0000, 0xe0fff}};

bool is_seen(char32_t character) {
    return !text::is_blank(character) && std::ranges::none_of(UNSEEN, [character](const Range& range) {
        return character >= range.first && character <= range.last;
    });
}

}

bool writing::shows_anything(std::string_view text) {
    return std::ranges::any_of(text::characters(text), is_seen);
}
