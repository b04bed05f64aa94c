#include "Platform/Picture/face.h"

#include FT_ADVANCES_H

#include <utility>

namespace {

// They join small pictures to one, or choose among its kinds and colours.
bool only_joins(char32_t sign) {
    return (sign >= 0x200b && sign <= 0x200f) || (sign >= 0x2060 && sign <= 0x2064) ||
           (sign >= 0xfe00 && sign <= 0xfe0f) || sign == 0xfeff || (sign >= 0x1f3fb && sign <= 0x1f3ff) ||
           (sign >= 0xe0000 && sign <= 0xe0fff);
}

// The small pictures that phones write with letters: there are thousands, and all that are missing look alike.
bool is_small_picture(char32_t sign) {
    return (sign >= 0x1f000 && sign <= 0x1faff) || (sign >= 0x2600 && sign <= 0x27bf);
}
constexpr char32_t ANY_PICTURE = U'◈';

constexpr char32_t JOINER = 0x200d;

// Two such letters are a flag.
bool is_half_flag(char32_t sign) {
    return sign >= 0x1f1e6 && sign <= 0x1f1ff;
}

bool are_one_picture(char32_t before, char32_t sign) {
    return (before == JOINER && is_small_picture(sign)) || (is_half_flag(before) && is_half_flag(sign));
}

}

FT_Library type_library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

bool TextCharacters::next() {
    if (_end >= _text.size())
        return false;
    _start = _end++;
    const char32_t before = std::exchange(_before, 0);
    const auto byte = [&](size_t at) { return static_cast<unsigned char>(_text[at]); };
    const unsigned first = byte(_start);
    const int more = first < 0xC2 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : first < 0xF5 ? 3 : 0;
    _character = more == 0 ? first : first & (0x3Fu >> more);
    for (int i = 0; i < more; i++) {
        // A damaged byte counts as one character.
        if (_end >= _text.size() || (byte(_end) & 0xC0) != 0x80) {
            _end = _start + 1;
            _character = 0xFFFD;
            return true;
        }
        _character = _character << 6 | (byte(_end++) & 0x3F);
    }
    if (more == 0 && first >= 0x80)
        _character = 0xFFFD;
    if (are_one_picture(before, _character))
        _character = JOINER;
    else
        _before = _character;
    return true;
}

const Font::Face::Sign& Font::Face::sign(char32_t character) {
    Sign& known = character < _common.size() ? _common[character] : _others[character];
    if (!known.face)
        known = _find(character);
    return known;
}

Font::Face::Sign Font::Face::_find(char32_t character) {
    if (character < ' ' && character != '\t')
        return {this, 0, 0};
    if (only_joins(character))
        return {this, FT_Get_Char_Index(type, ' '), 0};
    const char32_t shown = character == '\t' ? U' ' : character;
    Face* face = this;
    uint32_t number = FT_Get_Char_Index(type, shown);
    Face* other = fallback().face().get();
    if (number == 0 && other && other != this) {
        number = FT_Get_Char_Index(other->type, shown);
        face = number == 0 ? this : other;
    }
    if (number == 0 && is_small_picture(character))
        return sign(ANY_PICTURE);
    FT_Fixed advance = 0;
    FT_Get_Advance(face->type, number, FT_LOAD_NO_SCALE, &advance);
    const float width = static_cast<float>(advance) / face->units;
    return {face, number, width > 0 ? width + static_cast<float>(face->look.bolder) : 0};
}

float Font::Face::kerning(const Sign& left, const Sign& right) {
    if (left.face != this || right.face != this || !FT_HAS_KERNING(type))
        return 0;
    const auto [known, is_new] = _kernings.try_emplace(static_cast<uint64_t>(left.number) << 32 | right.number, 0.0f);
    if (is_new) {
        FT_Vector pair{};
        FT_Get_Kerning(type, left.number, right.number, FT_KERNING_UNSCALED, &pair);
        known->second = static_cast<float>(pair.x) / units;
    }
    return known->second;
}

void Font::Face::forget_signs() {
    _common = {};
    _others.clear();
}
