// letters.h
// Single letters as pictures, at the size in pixels at which they are seen. For the canvas; others have `Font`.
#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Picture/font.h"
#include "Platform/Picture/pages.h"

// A letter of a line: `place` is where its pen stands, in parts of the font's size.
struct PlacedLetter {
    Font::Face* face = nullptr;
    uint32_t number = 0;
    float place = 0;
};

// Also gives the line's width in parts of the size.
float place_letters(const Font& font, std::string_view line, std::vector<PlacedLetter>& letters);

bool is_smooth(const Font& font);

// What a line's letters cover, for a pen that begins at 0, 0; nothing for blanks.
Rect letters_area(const Font& font, std::string_view line, double size);

struct LetterPicture {
    // Nowhere for a blank.
    Pages::Spot spot;
    // From the pen to the upper left corner, in pixels; y points down.
    int left = 0;
    int top = 0;
};

struct LetterSize {
    // In 64ths of a pixel.
    int size = 0;
    int outline = 0;
    // How far the pen stands right of a whole pixel, in quarters.
    int quarters = 0;
    // With an empty rim: a letter that is turned fades at its edges.
    bool rimmed = false;

    bool operator==(const LetterSize&) const = default;
};

LetterPicture letter_picture(const PlacedLetter& letter, const LetterSize& size);
