/*
 * Finds the pieces of the interface kit and draws them so that their pixels cover whole window
 * pixels. Pictures and margins come from piece_of, which looks a piece up at the first request and
 * keeps the answer for the rest of the run, a missing piece included. Callers learn of a missing
 * piece by false, null or an empty picture. Enlarged and turned pictures have a second store in
 * texture.
 */
#include "Systems/UI/kit_style.h"

#include <algorithm>
#include <map>

#include "Platform/Core/json.h"
#include "Platform/Files/packaged.h"

namespace {

constexpr std::string_view FOLDER = "Data/Art/Retro/ui/kit/";

struct Margins {
    std::string_view piece;
    Sides sides;
};
// Left, top, right and bottom in pixels of the kit, or one number for all four. These serve pieces
// for which kit.json gives no margins.
constexpr Margins MARGINS[] = {
    {"panel_window", 12},
    {"panel_plain", 12},
    {"panel_inset", 6},
    {"panel_header", {10, 6, 10, 6}},
    {"panel_row", {10, 6, 10, 6}},
    {"tooltip", 5},
    {"button_normal", {8, 7, 8, 7}},
    {"button_hover", {8, 7, 8, 7}},
    {"button_pressed", {8, 7, 8, 7}},
    {"button_selected", {8, 7, 8, 7}},
    {"button_disabled", {8, 7, 8, 7}},
    {"button_primary_normal", {8, 7, 8, 7}},
    {"button_primary_hover", {8, 7, 8, 7}},
    {"button_primary_pressed", {8, 7, 8, 7}},
    {"button_primary_disabled", {8, 7, 8, 7}},
    {"tab_normal", {8, 6, 8, 4}},
    {"tab_hover", {8, 6, 8, 4}},
    {"tab_selected", {8, 6, 8, 4}},
    {"tab_disabled", {8, 6, 8, 4}},
    {"slot_empty", 6},
    {"slot_occupied", 6},
    {"slot_hover", 6},
    {"slot_selected", 6},
    {"slot_disabled", 6},
    {"selection_frame", 8},
    {"list_row_normal", {6, 4, 6, 4}},
    {"list_row_hover", {6, 4, 6, 4}},
    {"list_row_selected", {6, 4, 6, 4}},
    {"progress_track", {4, 3, 4, 3}},
    {"chip_counter", {4, 3, 4, 3}},
    {"scroll_track", 3},
    {"scroll_grabber_normal", 3},
    {"scroll_grabber_hover", 3},
    {"scroll_grabber_pressed", 3},
    {"keycap", 3},
    {"lineedit_normal", 5},
    {"lineedit_focus", 5},
    {"notification_plate", {30, 8, 10, 8}},
    {"badge_level", {6, 5, 6, 5}},
    {"dialog_portrait_frame", 8},
};

std::string path(std::string_view piece) {
    return std::string(FOLDER) + std::string(piece) + ".png";
}

Sides times(const Sides& sides, double factor) {
    return {sides.left * factor, sides.top * factor, sides.right * factor, sides.bottom * factor};
}

Sides margins_of(std::string_view name) {
    static const Value drawn = json::read(packaged::text(std::string(FOLDER) + "kit.json")).value_or(Value());
    // Exactly four numbers in kit.json go before the table; otherwise the table counts, and a
    // piece in neither has no margins.
    const Value& own = drawn[name]["margins"];
    if (own.size() == 4)
        return {own[0].real(), own[1].real(), own[2].real(), own[3].real()};
    const auto* found = std::ranges::find(MARGINS, name, &Margins::piece);
    return found == std::end(MARGINS) ? Sides() : found->sides;
}

struct Piece {
    // None when the kit lacks it.
    Picture picture;
    Sides margins;
};

// Asked for each box in each frame.
const Piece& piece_of(std::string_view name) {
    // A std::map leaves its elements where they are when others are added, so the references
    // handed out stay valid.
    static std::map<std::string, Piece, std::less<>> known;
    auto found = known.find(name);
    if (found == known.end()) {
        // Without "panel_window" no piece is loaded, even if its own file is there.
        const bool drawn = kit_style::available() && packaged::exists(path(name));
        found = known.emplace(name, Piece{drawn ? Picture::load(path(name)) : Picture(), margins_of(name)}).first;
    }
    return found->second;
}

}

double kit_style::pixel(double pixels_in_unit, int scale) {
    // Rather too thick than a hairline: small windows need frames, too.
    constexpr double UP = 0.25;
    // At scale 2 and 1.2 pixels a unit, 2.4 + 0.25 rounds to 3 window pixels, where 2.4 alone
    // would give 2; the answer is 3 / 1.2 = 2.5 units. The least of 1 keeps a kit pixel from
    // vanishing. Without a pixel count above 0 there is nothing to divide by, and the scale itself
    // is the answer.
    return pixels_in_unit > 0 ? std::max(1.0, std::round(scale * pixels_in_unit + UP)) / pixels_in_unit : scale;
}

double kit_style::pixel(const Canvas& canvas, int scale) {
    return pixel(canvas.pixel(), scale);
}

bool kit_style::available() {
    static const bool present = packaged::exists(path("panel_window"));
    return present;
}

bool kit_style::has(std::string_view piece) {
    return piece_of(piece).picture.exists();
}

Sides kit_style::margins(std::string_view piece, bool rotated) {
    const Sides& own = piece_of(piece).margins;
    // A quarter turn to the left brings the top to the left and the right side to the top: {30, 8,
    // 10, 8} becomes {8, 10, 8, 30}.
    return rotated ? Sides{own.top, own.right, own.bottom, own.left} : own;
}

Picture kit_style::texture(std::string_view piece, int scale, bool rotated) {
    static std::map<std::tuple<std::string, int, bool>, Picture> made;
    // The plain picture is already kept by piece_of, so only enlarged or turned ones get an entry
    // here.
    if (!has(piece) || (scale == 1 && !rotated))
        return piece_of(piece).picture;
    const auto [found, is_new] = made.try_emplace({std::string(piece), scale, rotated});
    if (is_new) {
        Image image = Image::load(path(piece));
        if (rotated)
            image = image.turned(-1);
        // Width and height are read after the turn, so they fit the turned image.
        found->second = Picture(image.resized_hard(image.width() * scale, image.height() * scale));
    }
    return found->second;
}

std::shared_ptr<kit_picture> kit_style::style(std::string_view piece, int scale, bool rotated, double content) {
    if (!has(piece))
        return nullptr;
    // The piece's own margins are in kit pixels and become units here: 6 on each side at scale 2
    // keeps 12 free.
    const Sides padding = content < 0 ? times(margins(piece, rotated), scale) : Sides(content);
    return std::make_shared<kit_picture>(piece, scale, rotated, padding);
}

bool kit_style::draw(Canvas& canvas, const Rect& area, std::string_view piece, const Colour& tint) {
    const auto& [picture, sides] = piece_of(piece);
    if (!picture)
        return false;
    double scale = pixel(canvas);
    // Where opposite margins wouldn't fit, the kit pixels are made smaller. At one window pixel a
    // unit, margins of 8 and 8 need 32 units at the usual scale; a narrower area is drawn at scale
    // 1.
    if (area.width < (sides.left + sides.right) * scale || area.height < (sides.top + sides.bottom) * scale)
        scale = pixel(canvas, 1);
    canvas.nine(picture, area, {.margins = sides, .scale = scale, .tiled_across = true, .tiled_down = true},
                {.tint = tint, .hard = true});
    return true;
}

bool kit_style::draw_fill(Canvas& canvas, const Rect& area, std::string_view piece) {
    constexpr double LEAST_HEIGHT = 10;
    const Picture& picture = piece_of(piece).picture;
    if (!picture || area.height < LEAST_HEIGHT)
        return false;
    const double scale = pixel(canvas);
    // The rim is taken off on both sides: with a scale of 2, an area of 40 by 12 leaves a fill of
    // 32 by 4.
    const Size rim = TRACK_RIM * scale;
    const Rect fill{area.place() + rim, area.size() - rim * 2};
    // A fill narrower than one unit draws nothing but still counts as done, so an almost empty
    // meter doesn't send the caller to its own look.
    if (fill.width >= 1)
        canvas.nine(picture, fill, {.scale = scale, .tiled_across = true}, {.hard = true});
    return true;
}

std::string_view kit_style::fill_piece(const Colour& colour) {
    // The first test that holds decides, so their order matters. A grey, with equal parts, fails
    // this one and is taken by the blue test.
    if (colour.r > 1.5f * colour.g && colour.r > 1.5f * colour.b)
        return "progress_fill_health";
    if (colour.b >= colour.r && colour.b >= colour.g)
        return "progress_fill_thirst";
    if (colour.g > 1.05f * colour.r && colour.g > colour.b)
        return "progress_fill_xp";
    // What gets this far is neither clearly red, blue nor green. Dark colours leave here; the rest
    // are split by their green, so with red at 0.8 a green above 0.6 gives amber.
    if (colour.luminance() < 0.38f)
        return "progress_fill_hunger";
    return colour.g > 0.75f * colour.r ? "progress_fill_amber" : "progress_fill_stamina";
}
