#include "Systems/UI/level_badge.h"

#include "Data/Models/game_data.h"
#include "Platform/Canvas/canvas.h"
#include "Platform/Core/format.h"

namespace {

constexpr int TIERS = 10;

// The painted plates and digits, all on sheets of their own: where the plate, its window and the digit lie.
struct Painted {
    const char* plate;
    Rect region;
    Rect window;
    Rect digit;
};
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
    return static_cast<size_t>(digits[index] - '0');
}

// The pixel set: pictures of plates and digits by path, and each plate's window.
bool draw_pixels(Canvas& canvas, Size room, size_t tier, const std::string& digits) {
    const Value& set = game_data::parsed("level_badges.json");
    if (set["plates"].size() != TIERS || set["digits"].size() != TIERS)
        return false;
    const auto load = [](const Value& row) {
        const std::string path = row["texture"].text();
        return Picture::exists(path) ? Picture::load(path) : Picture();
    };
    const Value& row = set["plates"][tier];
    const Picture plate = load(row);
    std::vector<Picture> glyphs;
    for (size_t i = 0; i < digits.size(); i++)
        glyphs.push_back(load(set["digits"][digit_at(digits, i)]));
    if (!plate || std::ranges::count(glyphs, Picture()))
        return false;

    // Whole pixels of the window for each of the picture, where there is room for one.
    const double unit = canvas.pixel();
    const auto whole = [unit](double place) { return std::floor(place * unit) / unit; };
    const Size size = plate.size();
    const double wanted = std::min(room.x / size.x, room.y / size.y), scale = wanted * unit < 1 ? wanted : whole(wanted);
    const Point corner{whole((room.x - size.x * scale) / 2), whole((room.y - size.y * scale) / 2)};
    canvas.picture(plate, {corner, size * scale}, {.hard = true});

    constexpr double OVERLAP = 2;
    double width = 0, height = 1;
    for (const Picture& glyph : glyphs) {
        width += glyph.size().x - OVERLAP;
        height = std::max(height, glyph.size().y);
    }
    const Value& its = row["window"];
    const Rect window{corner + Point{its[0].real(), its[1].real()} * scale, Size{its[2].real(), its[3].real()} * scale};
    const double fit = std::min({scale, window.width / std::max(1.0, width), 1.25 * window.height / height});
    double x = window.center().x - (width + OVERLAP) * fit / 2;
    for (const Picture& glyph : glyphs) {
        const Size drawn = glyph.size() * fit;
        canvas.picture(glyph, {{whole(x), whole(window.center().y - drawn.y / 2)}, drawn}, {.hard = true});
        x += (glyph.size().x - OVERLAP) * fit;
    }
    return true;
}

void draw_painted(Canvas& canvas, Size room, size_t tier, const std::string& digits) {
    const auto load = [](const std::string& name) { return Picture::load("Data/Art/UI/Levels/" + name + ".png"); };
    const auto& [plate, region, window, unused] = PAINTED[tier];
    const double factor = std::min(room.x / region.width, room.y / region.height);
    const Rect drawn{(room - region.size() * factor) / 2, region.size() * factor};
    canvas.picture(load(plate).part(region), drawn);

    double height = 0.81 * window.height * factor, gap = 0.07 * height, width = gap * static_cast<double>(digits.size() - 1);
    for (size_t i = 0; i < digits.size(); i++)
        width += height * PAINTED[digit_at(digits, i)].digit.width / PAINTED[digit_at(digits, i)].digit.height;
    const double fit = std::min(1.0, 0.82 * window.width * factor / std::max(1.0, width));
    height *= fit;
    gap *= fit;
    const Point middle = drawn.place() + (window.center() - region.place()) * factor;
    double x = middle.x - width * fit / 2;
    for (size_t i = 0; i < digits.size(); i++) {
        // The light around a digit reaches so far beyond it.
        constexpr double GLOW = 24;
        const size_t digit = digit_at(digits, i);
        const Rect core = PAINTED[digit].digit;
        const double scale = height / core.height;
        const Rect area{x, middle.y - height / 2, core.width * scale, height};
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
    set_tooltip(format("Уровень %d", level));
    redraw();
}

void level_badge::draw(Canvas& canvas) {
    if (inside().empty())
        return;
    const size_t tier = static_cast<size_t>(std::min((_level - 1) / 10, TIERS - 1));
    const std::string digits = std::to_string(_level);
    if (!draw_pixels(canvas, size(), tier, digits))
        draw_painted(canvas, size(), tier, digits);
}
