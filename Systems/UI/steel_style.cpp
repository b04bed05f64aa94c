#include "Systems/UI/steel_style.h"

#include <numbers>
#include <vector>

#include "Systems/UI/beta_art.h"
#include "Systems/UI/illustrated_frame.h"
#include "Systems/UI/kit_style.h"

namespace {

constexpr double RADIUS = 7;
// From the side of a plate to its inner line.
constexpr double EDGE = 4;

Colour worn(const Colour& colour) {
    return chrome_palette::color(colour);
}

Box edge(const Colour& border, double width, double radius) {
    return {.fill = rgb(0, 0), .border = border, .border_width = width, .radius = radius};
}

Picture metal(const steel_look& look) {
    return Picture::load(look.header_surface ? "Data/Art/UI/Atmosphere/header.png"
                                             : "Data/Art/UI/Atmosphere/panel.png");
}

// What the colours of a look say about it.
bool is_selected(const steel_look& look) {
    return look.fill.r > 0.22f && look.fill.g > 0.2f;
}
bool is_red(const steel_look& look) {
    return look.fill.r > 1.55f * look.fill.g;
}
bool is_green(const steel_look& look) {
    return look.fill.g > 1.9f * look.fill.r;
}
bool is_dull(const steel_look& look) {
    return look.border.r < 0.32f;
}

// Out of the kit ------------------------------------------------------------------------------------------------------

void draw_kit_slot(Canvas& canvas, const Rect& area, const steel_look& look) {
    const Colour& shade = look.kit_shade;
    const bool selected = is_selected(look);
    canvas.rect(area, rgb(0, 0.9f * shade.a));
    const Rect inside = area.grown(-1);
    if (inside.empty())
        return;
    canvas.rect(inside, rgb(selected ? 0x3a3426 : look.slot_occupied ? 0x262c2c : 0x1e2423) * shade);
    const double rim = selected ? 2 : 1;
    canvas.outline(inside, selected ? rgb(0xc79b50) : rgb(0x50524a) * shade, rim);
    const Rect ground = inside.grown(-rim);
    if (ground.empty())
        return;
    canvas.rect({ground.place(), {ground.width, 1}}, rgb(0xffffff, 0.05f));
    if (selected)
        canvas.rect(ground, {0.85f, 0.5f, 0.15f, 0.07f});
}

// Plates and rows have rivets only where nothing lies on them.
bool has_room_for_rivets(const Rect& area, const Sides& content) {
    constexpr double HEIGHT = 150, RIVETS = 20;
    return area.height >= HEIGHT && std::min({content.left, content.top, content.right, content.bottom}) >= RIVETS;
}

bool is_row_with_rivets(const Sides& content) {
    constexpr double RIVETS = 14;
    return std::min(content.left, content.right) >= RIVETS;
}

std::string_view kit_piece_for(const steel_look& look, const Rect& area, const Sides& content) {
    constexpr double LOW_FIELD = 40;
    if (!look.kit_piece.empty())
        return look.kit_piece;
    if (look.inset)
        return area.height <= LOW_FIELD ? "progress_track" : "panel_inset";
    if (look.header_surface)
        return is_row_with_rivets(content) || !kit_style::has("panel_row") ? "panel_header" : "panel_row";
    if (look.button)
        return is_selected(look) ? "button_selected" : is_dull(look) ? "button_disabled" : "button_normal";
    return has_room_for_rivets(area, content) || !kit_style::has("panel_plain") ? "panel_window" : "panel_plain";
}

bool draw_kit_meter(Canvas& canvas, const Rect& area, const steel_look& look) {
    if (look.kit_piece != "progress_track")
        return kit_style::draw_fill(canvas, area, kit_style::fill_piece(look.fill));
    const Sides sides = kit_style::margins(look.kit_piece);
    return area.width >= sides.left + sides.right && area.height >= sides.top + sides.bottom &&
           kit_style::draw(canvas, area, look.kit_piece, look.kit_shade);
}

// False where the kit lacks the piece.
bool draw_kit(Canvas& canvas, const Rect& area, const steel_look& look, const Sides& content) {
    if (look.meter)
        return draw_kit_meter(canvas, area, look);
    if (look.slot_surface && look.kit_piece.empty()) {
        draw_kit_slot(canvas, area, look);
        return true;
    }
    const std::string_view piece = kit_piece_for(look, area, content);
    Colour shade = look.kit_shade;
    const bool window = piece == "panel_window" || piece == "panel_plain";
    if ((window || look.button) && is_red(look))
        shade = shade * Colour{1, 0.72f, 0.66f};
    else if ((window || look.button) && is_green(look))
        shade = shade * Colour{0.8f, 1, 0.78f};
    if (!kit_style::draw(canvas, area, piece, shade))
        return false;
    if (window && look.edge.a > 0)
        canvas.outline(area.grown(-EDGE), worn(look.edge), 2);
    if (window && is_selected(look))
        kit_style::draw(canvas, area.grown(-4), "selection_frame");
    else if (piece == "list_row_selected" || piece == "slot_selected")
        kit_style::draw(canvas, area, "selection_frame");
    return true;
}

// Brushed metal -------------------------------------------------------------------------------------------------------

void draw_slot(Canvas& canvas, const Rect& area, const steel_look& look) {
    const Picture slot = Picture::load("Data/Art/UI/Atmosphere/slot.png");
    if (look.slot_occupied) {
        const Picture plate = metal(look);
        const Size size = plate.size();
        canvas.picture(plate.part({size * 0.25, size * 0.5}), area,
                       {.tint = worn({0.68f, 0.68f, 0.66f}), .saturation = chrome_palette::SATURATION});
        illustrated_frame::draw(canvas, area, slot, 40, 3, false);
    } else {
        canvas.picture(slot, area, {.saturation = chrome_palette::SATURATION});
    }
    if (is_selected(look)) {
        Box glow = edge(worn(rgb(0xc39452)), 2, 3);
        glow.fill = worn({0.7f, 0.36f, 0.08f, 0.065f});
        canvas.box(area.grown(-1), glow);
    }
}

void draw_field(Canvas& canvas, const Rect& area, const steel_look& look) {
    Box box = edge(worn(look.border), look.meter ? 0 : 1, 2);
    box.fill = worn(look.fill);
    canvas.box(look.meter && area.width > 4 && area.height > 4 ? area.grown(-2) : area, box);
    if (look.meter && area.height >= 8 && area.width > 8)
        canvas.rect({area.x + 3, area.y + 3, area.width - 6, 1}, worn(look.fill).lightened(0.28f).with_alpha(0.7f));
}

// The middle of the metal on a plate with round corners; 64 pixels of it stay outside.
void draw_plate(Canvas& canvas, const Rect& area, const Picture& picture, const Look& look) {
    constexpr int STEPS = 8;
    constexpr double KEPT = 128;
    const Rect inside = area.grown(-2);
    const double radius = std::min(6.0, std::min(inside.width, inside.height) / 2);
    const Size size = picture.size(), whole = area.size();
    const double scale = std::min({1.0, (size.x - KEPT) / whole.x, (size.y - KEPT) / whole.y});
    if (inside.empty() || scale <= 0)
        return;
    const Point centers[] = {{inside.x + radius, inside.y + radius},
                             {inside.right() - radius, inside.y + radius},
                             {inside.right() - radius, inside.bottom() - radius},
                             {inside.x + radius, inside.bottom() - radius}};
    const Point origin = (size - whole * scale) / 2;
    std::vector<Point> points, places;
    for (int corner = 0; corner < 4; corner++)
        for (int step = 0; step <= STEPS; step++) {
            const double angle = std::numbers::pi * (1 + corner / 2.0 + step / (2.0 * STEPS));
            points.push_back(centers[corner] + Point{radius, 0}.turned(angle));
            places.push_back((points.back() - area.place()) * scale + origin);
        }
    canvas.polygon(points, picture, places, look);
}

void draw_metal(Canvas& canvas, const Rect& area, const steel_look& look) {
    const bool selected = is_selected(look);
    Colour tint = look.button ? Colour{0.76f, 0.76f, 0.74f} : Colour{0.88f, 0.9f, 0.93f};
    if (is_red(look))
        tint = {1, 0.57f, 0.43f};
    else if (is_green(look))
        tint = {0.74f, 1, 0.71f};
    if (is_dull(look))
        tint = tint * Colour{0.65f, 0.68f, 0.65f};

    Box ground{.fill = worn(rgb(0x141413)), .radius = RADIUS};
    ground.shadow = rgb(0, 0.52f);
    ground.shadow_size = look.button ? 7 : 10;
    ground.shadow_offset = {0, 3};
    canvas.box(area, ground);
    if (look.button) {
        if (selected) {
            Box halo = edge(rgb(0, 0), 0, 6);
            halo.shadow = worn({0.96f, 0.52f, 0.15f, 0.27f});
            halo.shadow_size = 7;
            canvas.box(area, halo);
        }
        illustrated_frame::draw(canvas, area, beta_art::button(selected), 110, look.flat_edges ? 9 : 11, true,
                                selected ? Colour{0.84f, 0.81f, 0.75f} : tint);
        return;
    }
    const Picture picture = metal(look);
    draw_plate(canvas, area, picture, {.tint = worn(tint), .saturation = chrome_palette::SATURATION});
    illustrated_frame::draw(canvas, area, picture, 64, look.flat_edges ? 7 : 10, false, tint);
    for (int ring = 0; selected && ring < 4; ring++) {
        const Rect inside = area.grown(-3 - 2 * ring);
        if (inside.empty())
            break;
        Box glow = edge(worn({1, 0.66f, 0.24f, 0.32f - 0.065f * static_cast<float>(ring)}), 2, 5);
        glow.fill = worn({0.85f, 0.46f, 0.12f, 0.025f});
        canvas.box(inside, glow);
    }
}

}

void steel_style::set_look(const steel_look& look) {
    if (look == _look)
        return;
    _look = look;
    redraw();
}

void steel_style::draw(Canvas& canvas, const Rect& area) {
    if (area.empty())
        return;
    const bool hollow = _look.fill.a <= 0;
    if (!hollow && kit_style::available() && draw_kit(canvas, area, _look, margins()))
        return;
    if (_look.slot_surface)
        draw_slot(canvas, area, _look);
    else if (_look.meter || _look.inset)
        draw_field(canvas, area, _look);
    else if (hollow)
        canvas.box(area, edge(worn(_look.border), 1, RADIUS));
    else
        draw_metal(canvas, area, _look);
}
