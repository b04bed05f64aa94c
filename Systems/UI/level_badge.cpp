/*
 * Draws a level as digits on a plate that changes every ten levels. draw works out the tier and
 * the digits and hands them to one of two painters: draw_pixels when the set listed in
 * level_badges.json is complete, draw_painted otherwise. Both fit the plate into the room first
 * and then the digits into the plate's window. set_level keeps the level at 1 or above, and the
 * tier and digit lookups rely on that.
 */
#include "Systems/UI/level_badge.h"

#include "Data/Models/game_data.h"
#include "Platform/Canvas/canvas.h"
#include "Platform/Core/format.h"
#include "Systems/UI/pixel_art.h"

namespace {

constexpr int TIERS = 10;

// The painted plates and digits, all on sheets of their own: where the plate, its window and the digit lie.
struct Painted {
    const char* plate;
    Rect region;
    Rect window;
    Rect digit;
};
// Each row serves twice: plate, region and window belong to the tier of that index, while the last
// rectangle is where the digit of the same index lies on its own sheet. Row 0 thus holds the first
// tier's plate and the digit 0. Rectangles are left, top, width and height in pixels of the sheet.
constexpr Painted PAINTED[TIERS] = {
    {"tier_01_levels_001_010", {29, 123, 345, 225}, {60, 181, 282, 111}, {130, 62, 195, 292}},
    {"tier_02_levels_011_020", {28, 121, 348, 231}, {61, 179, 280, 111}, {137, 65, 133, 286}},
    {"tier_03_levels_021_030", {27, 119, 345, 245}, {59, 178, 279, 110}, {99, 63, 201, 285}},
    {"tier_04_levels_031_040", {25, 111, 348, 243}, {61, 181, 274, 104}, {93, 63, 191, 289}},
    {"tier_05_levels_041_050", {29, 114, 346, 255}, {62, 173, 277, 105}, {74, 66, 208, 284}},
    {"tier_06_levels_051_060", {20, 52, 366, 232}, {80, 115, 247, 102}, {132, 46, 191, 288}},
    {"tier_07_levels_061_070", {2, 51, 395, 260}, {94, 115, 216, 101}, {119, 42, 196, 290}},
    {"tier_08_levels_071_080", {21, 42, 355, 275}, {76, 116, 237, 99}, {97, 45, 205, 287}},
    {"tier_09_levels_081_090", {0, 40, 397, 278}, {88, 119, 222, 97}, {87, 48, 205, 286}},
    {"tier_10_levels_091_100", {12, 16, 377, 309}, {89, 120, 226, 97}, {76, 42, 204, 290}},
};

size_t digit_at(const std::string& digits, size_t index) {
    // Holds for the characters 0 to 9 alone; a minus sign would lead outside the tables.
    return static_cast<size_t>(digits[index] - '0');
}

// The pixel set: a plate for each tier, the window in it, and the digits.
struct PixelSet {
    struct Plate {
        Picture picture;
        Rect window;
    };
    std::vector<Plate> plates;
    std::vector<Picture> digits;
};

// Empty unless all of it is there.
PixelSet read_pixel_set() {
    const Value& rows = game_data::parsed("level_badges.json");
    // TIERS stands for the ten digits here as well, whose rows are taken in order from 0 to 9.
    if (rows["plates"].size() != TIERS || rows["digits"].size() != TIERS)
        return {};
    PixelSet set;
    // All files are checked before the first is loaded, because draw looks only at whether there
    // are plates; a set with plates but missing digits would break draw_pixels.
    for (const char* key : {"plates", "digits"})
        for (const Value& row : rows[key].items())
            if (!Picture::exists(row["texture"].text()))
                return {};
    for (const Value& row : rows["plates"].items()) {
        const Value& window = row["window"];
        set.plates.push_back({Picture::load(row["texture"].text()),
                              {window[0].real(), window[1].real(), window[2].real(), window[3].real()}});
    }
    for (const Value& row : rows["digits"].items())
        set.digits.push_back(Picture::load(row["texture"].text()));
    return set;
}

const PixelSet& pixel_set() {
    static game_data::Prepared<PixelSet> prepared(read_pixel_set);
    return prepared.get();
}

void draw_pixels(Canvas& canvas, Size room, size_t tier, const std::string& digits) {
    const auto& [plate, its_window] = pixel_set().plates[tier];
    const auto glyph_at = [&](size_t index) -> const Picture& { return pixel_set().digits[digit_at(digits, index)]; };

    canvas.set_material(even_pixels());
    const double unit = canvas.pixel();
    // Rounds a place down to a whole window pixel: at 1.5 pixels a unit, 3.5 becomes 5 / 1.5,
    // about 3.33.
    const auto whole = [unit](double place) { return std::floor(place * unit) / unit; };
    const Size size = plate.size();
    const double scale = std::min(room.x / size.x, room.y / size.y);
    const Point corner{whole((room.x - size.x * scale) / 2), whole((room.y - size.y * scale) / 2)};
    canvas.picture(plate, {corner, size * scale});

    constexpr double GAP = 1;
    // The height starts at 1 because it is divided by below.
    double width = 0, height = 1;
    for (size_t i = 0; i < digits.size(); i++) {
        width += glyph_at(i).size().x + GAP;
        height = std::max(height, glyph_at(i).size().y);
    }
    const Rect window{corner + its_window.place() * scale, its_window.size() * scale};
    // Digits are drawn no larger than the plate's own scale and no wider than the window, but may
    // be up to a quarter higher than it. At scale 2, digits 25 wide and 10 high in a window of 40
    // by 20 get the least of 2, 1.6 and 2.5.
    const double fit = std::min({scale, window.width / std::max(1.0, width), 1.25 * window.height / height});
    // width has a gap after the last digit too, which is taken off so that the number stands in
    // the middle.
    double x = window.center().x - (width - GAP) * fit / 2;
    for (size_t i = 0; i < digits.size(); i++) {
        const Size drawn = glyph_at(i).size() * fit;
        canvas.picture(glyph_at(i), {{whole(x), whole(window.center().y - drawn.y / 2)}, drawn});
        x += (glyph_at(i).size().x + GAP) * fit;
    }
}

void draw_painted(Canvas& canvas, Size room, size_t tier, const std::string& digits) {
    const auto load = [](const std::string& name) { return Picture::load("Data/Art/UI/Levels/" + name + ".png"); };
    // The row's digit rectangle belongs to a digit and not to this tier, so it is left aside.
    const auto& [plate, region, window, unused] = PAINTED[tier];
    const double factor = std::min(room.x / region.width, room.y / region.height);
    const Rect drawn{(room - region.size() * factor) / 2, region.size() * factor};
    canvas.picture(load(plate).part(region), drawn);

    double height = 0.81 * window.height * factor, gap = 0.07 * height,
           width = gap * static_cast<double>(digits.size() - 1);
    // All digits share one height, and each width follows from its own shape: the 1, at 133 by
    // 286, is 46.5 wide when 100 high.
    for (size_t i = 0; i < digits.size(); i++)
        width += height * PAINTED[digit_at(digits, i)].digit.width / PAINTED[digit_at(digits, i)].digit.height;
    // This only shrinks. In a window 90 units wide the digits may take 73.8, so a number 100 wide
    // is drawn at 0.738 of its size, gaps included.
    const double fit = std::min(1.0, 0.82 * window.width * factor / std::max(1.0, width));
    height *= fit;
    gap *= fit;
    // The window is given on the sheet, so the region's corner is taken off before scaling: in the
    // first row the window's middle lies 201 - 29 = 172 pixels from the region's left edge.
    const Point middle = drawn.place() + (window.center() - region.place()) * factor;
    double x = middle.x - width * fit / 2;
    for (size_t i = 0; i < digits.size(); i++) {
        // The light around a digit reaches so far beyond it.
        constexpr double GLOW = 24;
        const size_t digit = digit_at(digits, i);
        const Rect core = PAINTED[digit].digit;
        const double scale = height / core.height;
        const Rect area{x, middle.y - height / 2, core.width * scale, height};
        // Source and target grow by the same amount, each in its own measure, so the digit keeps
        // its size and place. x then moves on by the core alone, and the light may reach over the
        // neighbours.
        canvas.picture(load("digit_" + std::to_string(digit)).part(core.grown(GLOW)), area.grown(GLOW * scale));
        x += area.width + gap;
    }
}

}

level_badge::level_badge(int level) {
    set_level(level);
}

void level_badge::set_level(int level) {
    level = std::max(1, level);
    if (level == _level)
        return;
    _level = level;
    set_tooltip(worded("Уровень %d", level));
    redraw();
}

void level_badge::draw(Canvas& canvas) {
    if (inside().empty())
        return;
    // Levels 1 to 10 give tier 0 and 11 gives 1; from 91 on it stays at 9, so level 137 has the
    // last plate with three digits.
    const size_t tier = static_cast<size_t>(std::min((_level - 1) / 10, TIERS - 1));
    const std::string digits = std::to_string(_level);
    if (pixel_set().plates.empty())
        draw_painted(canvas, size(), tier, digits);
    else
        draw_pixels(canvas, size(), tier, digits);
}
