// face.h
// What stands behind a `Font`: a FreeType face and what was asked of it before. Widths are in parts of the size.
#pragma once
#include <ft2build.h>
#include FT_FREETYPE_H

#include <array>
#include <cstdint>
#include <string>
#include <unordered_map>

#include "Platform/Picture/font.h"

struct Font::Face {
    struct Sign {
        // The font itself or the fall-back font; null until asked for.
        Face* face = nullptr;
        uint32_t number = 0;
        float advance = 0;
    };

    // FreeType reads from it as long as the face lives.
    std::string bytes;
    FT_Face type = nullptr;
    FontLook look;
    float units = 1;

    const Sign& sign(char32_t character);
    float kerning(const Sign& left, const Sign& right);
    void forget_signs();

private:
    Sign _find(char32_t character);

    // Latin, Cyrillic and what lies between; the rest on demand.
    std::array<Sign, 0x530> _common = {};
    std::unordered_map<char32_t, Sign> _others;
    std::unordered_map<uint64_t, float> _kernings;
};

FT_Library type_library();

// Characters of a text one by one, with the byte at which each begins. Of small pictures that are joined to one, as a
// family or a flag is, all but the first read as joiners.
class TextCharacters {
public:
    explicit TextCharacters(std::string_view text) : _text(text) {}
    bool next();
    char32_t character() const { return _character; }
    size_t start() const { return _start; }
    size_t end() const { return _end; }

private:
    std::string_view _text;
    char32_t _character = 0;
    // The one before, unless it is a part of a picture that is whole.
    char32_t _before = 0;
    size_t _start = 0;
    size_t _end = 0;
};
