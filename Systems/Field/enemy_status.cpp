/*
 * Works out where an enemy's plate or a boss's panel goes and paints it. shown_body picks the body
 * to show, layout turns it into a Plate with finished texts and rectangles, and paint draws that
 * Plate, taking only the share of health from the body again. Filled cells are what marks a Plate
 * as a boss's panel, for area as well as for paint. An ordinary plate is pushed inside the screen,
 * while a panel tries a list of places and stays invisible if none is free.
 */
#include "Systems/Field/enemy_status.h"

#include "Data/Models/geometry.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/visibility.h"
#include "Systems/UI/kit_style.h"

namespace {

using enemy_status::Around;
using enemy_status::Plate;

struct Damage {
    std::string_view kind, label;
};
// The order is that of the quarters in the icon sheet, row by row, and the number of entries is
// what layout compares with the body's damage table. Change them together.
constexpr Damage KINDS[] = {{"physical", "Физ."}, {"energy", "Энерг."}, {"chemical", "Хим."}, {"radiation", "Рад."}};
constexpr std::string_view LEGEND = "✓ урон   × блок";
constexpr char ICONS[] = "Data/Art/Icons/boss_damage70.png";
constexpr Colour TITLE = rgb(0xe8d6b0), OUTLINE = rgb(0, 0.9f);
// What a plate keeps free at the edges of the screen.
constexpr double EDGE = 6;

double wide(std::string_view text, int points) {
    return FieldTheme::text_width(FieldTheme::tier_font(points), text, points);
}

std::string shortened(std::string_view title, int points, double width) {
    return FieldTheme::tier_font(points).shortened(title, FieldTheme::font_size(points), width);
}

// The upper limit is raised to the lower one, because std::clamp needs them in order. On a screen
// too narrow for the plate the lower limit wins.
double inside(double value, double from, double to) {
    return std::clamp(value, from, std::max(from, to));
}

// Builds the plate from the bottom up. With 24 points k is 1 and the height 20 + 5 + 48 + 6 = 79.
// For an anchor at y 300 the bottom is 286, the bar begins at 266, the health text stands at 261,
// the name at 235 and the awareness mark at 199.
void lay_out_plate(Plate& plate, Point anchor, Size bounds) {
    const double k = plate.points / 24.0;
    plate.title = shortened(plate.title, plate.points, 260 * k);
    const Size badge{wide(plate.level_number, plate.points) + 30 * k, 28 * k};
    const Size bar{std::max(120 * k, wide(plate.hp, plate.points) + 16 * k), 20 * k};
    // Title, gap and badge are centred as one piece, so the title alone sits left of the middle.
    const double title = wide(plate.title, plate.points), named = title + 6 * k + badge.x;
    const double width = std::max(bar.x, named), height = bar.y + 5 * k + 2 * plate.points + 6 * k;
    // Near the top of the screen the plate stops at the edge and may cover the figure; unlike the
    // panel it doesn't look for another place.
    const double bottom = inside(anchor.y - 14 * k, EDGE + height, bounds.y - EDGE);
    const double middle = inside(anchor.x, width / 2 + EDGE, bounds.x - width / 2 - EDGE);
    plate.bar = {{middle - bar.x / 2, bottom - bar.y}, bar};
    plate.hp_at = {middle - wide(plate.hp, plate.points) / 2, plate.bar.y - 5 * k};
    plate.name_at = {middle - named / 2, plate.hp_at.y - plate.points - 2 * k};
    plate.badge = {{plate.name_at.x + title + 6 * k, plate.name_at.y - plate.points * 0.35 - badge.y / 2}, badge};
    plate.awareness = {middle, plate.name_at.y - plate.points - 12};
    plate.visible = true;
}

// Over the head, beside the figure, at the edges, and beside or below whatever is in the way.
std::vector<Point> candidates(Size panel, Size bounds, const Around& around) {
    const Point anchor = around.anchor;
    const double right = bounds.x - panel.x - EDGE;
    const double x = inside(anchor.x - panel.x / 2, EDGE, right), y = anchor.y - panel.y;
    const double level = inside(y, EDGE, bounds.y - panel.y - EDGE);
    // The height is left unlimited here, so that a head too near the top makes this place fail and
    // the next ones get their turn.
    std::vector<Point> all = {{x, y}};
    const Rect& figure = around.occupied;
    if (!figure.empty())
        all.insert(all.end(),
                   {{figure.right() + 10, level}, {figure.x - panel.x - 10, level}, {x, figure.bottom() + 10}});
    else
        all.push_back({x, std::max(EDGE, y)});
    all.push_back({EDGE, level});
    all.push_back({std::max(EDGE, right), level});
    for (const Rect& taken : around.reserved)
        for (const double beside : {taken.right() + 4, taken.x - panel.x - 4})
            if (beside >= EDGE && beside <= right)
                all.push_back({beside, level});
    // A copy, because the loop below adds to the list it would otherwise be walking through. Every
    // place found so far is also tried just below each reserved area.
    const std::vector<Point> made = all;
    for (const Rect& taken : around.reserved)
        for (const Point at : made)
            all.push_back({at.x, taken.bottom() + 4});
    return all;
}

// Returns false and leaves the plate invisible if no place is free; the awareness mark then stays
// at the anchor. The compact form ignores the player's scaling and drops the line with the legend.
bool lay_out_panel(Plate& plate, const Value& body, Size bounds, const Around& around, bool compact) {
    plate.small = compact ? FieldTheme::font_size(11) : FieldTheme::scaled_size(11);
    plate.icon = compact ? 26 : FieldTheme::scaled_size(26);
    const double bar = std::max(94.0, wide(plate.hp, plate.points) + 16);
    const double total = bar + 8 + wide(plate.level, plate.points);
    // The second label stands for all four when the width of a cell is measured, so a longer one
    // elsewhere in KINDS would need a change here.
    const double cell = std::max(plate.icon + 14, wide(KINDS[1].label, plate.small) + 12);
    const Size panel{std::max(total + 16, 4 * cell + 12),
                     2.0 * plate.points + plate.icon + (compact ? plate.small + 24 : 2 * plate.small + 26)};
    const Rect screen = Rect{{}, bounds}.grown(-EDGE);
    const auto fits = [&](Point at) {
        const Rect area{at, panel};
        // The margins of 6 and 3 are smaller than the distances of 10 and 4 that candidates keeps,
        // so a place made beside an obstacle isn't refused because of that same obstacle.
        return screen.holds(area) && (around.occupied.empty() || !area.overlaps(around.occupied.grown(6))) &&
               std::ranges::none_of(around.reserved, [&](const Rect& one) { return area.overlaps(one.grown(3)); });
    };
    const std::vector<Point> places = candidates(panel, bounds, around);
    const auto place = std::ranges::find_if(places, fits);
    if (place == places.end())
        return false;
    plate.panel = {*place, panel};
    // The bar takes whatever the level text and its gap of 8 leave. With a bar of 94, a level 40
    // wide and a panel of 172 it grows to 172 - 16 - 48 = 108.
    plate.bar = {plate.panel.x + 8, plate.panel.y + plate.points + 8, panel.x - 16 - (total - bar), plate.points + 6.0};
    plate.awareness = {plate.panel.center().x, plate.panel.y - 12};
    plate.legend = !compact;
    const double width = (panel.x - 12) / 4;
    for (size_t i = 0; i < std::size(KINDS); i++)
        plate.cells.push_back({.kind = KINDS[i].kind,
                               .label = KINDS[i].label,
                               .passes = body["boss_damage"][KINDS[i].kind].real() > 0,
                               .rect = {plate.panel.x + 6 + static_cast<double>(i) * width, plate.bar.bottom() + 5,
                                        width, plate.icon + plate.small + 3}});
    plate.visible = true;
    return true;
}

void write(Canvas& canvas, Point at, std::string_view text, int points, const Colour& colour, double outline = 3) {
    FieldTheme::draw_outlined(canvas, FieldTheme::tier_font(points), at, text, points, colour, outline, OUTLINE);
}

void paint_bar(Canvas& canvas, const Rect& bar, double share) {
    // The kit's picture is tried first; a plain rectangle stands in if it could not be drawn. The
    // fill and the badge do the same.
    if (!kit_style::draw(canvas, bar, "progress_track"))
        canvas.rect(bar.grown(2), rgb(0, 0.85f));
    const Rect filled{bar.x, bar.y, bar.width * share, bar.height};
    if (share > 0 && !kit_style::draw_fill(canvas, filled, "progress_fill_health"))
        canvas.rect(filled, rgb(0x9a382c));
}

void paint_plate(Canvas& canvas, const Plate& plate, const Colour& level_tint) {
    write(canvas, plate.hp_at, plate.hp, plate.points, FieldTheme::TEXT);
    write(canvas, plate.name_at, plate.title, plate.points, TITLE);
    if (!kit_style::draw(canvas, plate.badge, "badge_level"))
        canvas.rect(plate.badge, {0.05f, 0.05f, 0.05f, 0.85f});
    write(canvas, {plate.badge.center().x - wide(plate.level_number, plate.points) / 2, plate.name_at.y},
          plate.level_number, plate.points, level_tint, 2);
}

void paint_cell(Canvas& canvas, const Plate& plate, const enemy_status::Cell& cell, size_t number) {
    const Rect icon{cell.rect.center().x - plate.icon / 2, cell.rect.y, plate.icon, plate.icon};
    if (Picture::exists(ICONS)) {
        const Picture sheet = Picture::load(ICONS);
        // The sheet holds two by two icons: number 1 is the upper right quarter, number 2 the
        // lower left.
        const Size half = sheet.size() / 2;
        canvas.picture(sheet.part({{number % 2 == 1 ? half.x : 0, number > 1 ? half.y : 0}, half}), icon);
    }
    const Point mark{icon.right() - 1, icon.bottom() - 4};
    canvas.disc(mark, 7, {0.02f, 0.03f, 0.03f, 0.95f});
    if (cell.passes) {
        const Point tick[] = {mark + Point{-3.5, 0}, mark + Point{-1, 3}, mark + Point{3.5, -3}};
        canvas.lines(tick, rgb(0x9cda83), 2);
    } else {
        canvas.line(mark - Point{3, 3}, mark + Point{3, 3}, rgb(0xff8071), 2);
        canvas.line(mark + Point{-3, 3}, mark + Point{3, -3}, rgb(0xff8071), 2);
    }
    write(canvas, {cell.rect.center().x - wide(cell.label, plate.small) / 2, icon.bottom() + plate.small + 1},
          cell.label, plate.small, FieldTheme::TEXT);
}

void paint_panel(Canvas& canvas, const Plate& plate) {
    canvas.rect(plate.panel, {0.025f, 0.035f, 0.035f, 0.91f});
    canvas.outline(plate.panel, FieldTheme::GOLD.with_alpha(0.45f));
}

void paint_panel_texts(Canvas& canvas, const Plate& plate, const Colour& level_tint) {
    const double baseline = plate.bar.y + plate.points + 1;
    write(canvas, {plate.bar.center().x - wide(plate.hp, plate.points) / 2, baseline}, plate.hp, plate.points,
          FieldTheme::TEXT);
    write(canvas, {plate.bar.right() + 8, baseline}, plate.level, plate.points, level_tint);
    write(canvas, {plate.bar.x, plate.bar.y - 7}, shortened(plate.title, plate.points, plate.panel.width - 16),
          plate.points, TITLE);
    for (size_t i = 0; i < plate.cells.size(); i++)
        paint_cell(canvas, plate, plate.cells[i], i);
    if (plate.legend)
        write(canvas, {plate.panel.center().x - wide(LEGEND, plate.small) / 2, plate.panel.bottom() - 5}, LEGEND,
              plate.small, FieldTheme::MUTED);
}

// In the dark of cellars one sees only who is lit.
bool revealed(const canvas& host, const EnemyRow& enemy) {
    return !geometry::room_data(host.room, host.map_id)["underground"].boolean() ||
           host.night_overlay->can_see(enemy.point);
}

}

Rect enemy_status::Plate::area() const {
    if (!visible)
        return {};
    if (!cells.empty())
        return panel;
    // The bar and the line with the name share their middle but either may be wider, so the outer
    // edges of both count.
    const double left = std::min(bar.x, name_at.x), right = std::max(bar.right(), badge.right());
    return {left, awareness.y, right - left, bar.bottom() - awareness.y};
}

Value enemy_status::shown_body(const ::canvas& host, const EnemyRow& enemy) {
    const double health = host.body_health(enemy.body);
    if (!enemy.visible || health <= 0 || !revealed(host, enemy))
        return {};
    // Works on its own Value, so that filling in a missing health doesn't write to the enemy's
    // row.
    Value body = enemy.body;
    if (!body.has("health"))
        body.set("health", health);
    return body;
}

Plate enemy_status::layout(const Value& body, Size bounds, const Around& around, bool compact) {
    Plate plate;
    // Set before anything can fail, so the mark has a place even without a plate.
    plate.awareness = around.anchor;
    // With 6 kept free on either side, 12 or less leaves no room at all.
    if (bounds.x <= 12 || bounds.y <= 12)
        return plate;
    // Rounded up so that the living never show 0: 0.2 becomes 1.
    const auto health = static_cast<int64_t>(std::ceil(std::max(0.0, body["health"].real())));
    plate.hp = worded("%d/%d", health, std::max<int64_t>(1, body["max_health"].whole()));
    const int64_t level = std::max<int64_t>(1, body["level"].whole());
    plate.level = worded("Ур. %d", level);
    plate.level_number = std::to_string(level);
    plate.title = body["name"].text() + (body["preparing"].boolean() ? " · подготовка" : "");
    plate.points = compact ? FieldTheme::font_size(14) : FieldTheme::scaled_size(14);
    if (body["boss_damage"].size() != std::size(KINDS))
        lay_out_plate(plate, around.anchor, bounds);
    else if (!lay_out_panel(plate, body, bounds, around, compact) && !compact)
        return layout(body, bounds, around, true);
    return plate;
}

void enemy_status::paint(Canvas& canvas, const Plate& plate, const Value& body, const Colour& level_tint) {
    if (!plate.visible)
        return;
    // The order matters: the panel's ground goes under the bar and the texts go over both.
    const bool is_panel = !plate.cells.empty();
    if (is_panel)
        paint_panel(canvas, plate);
    paint_bar(canvas, plate.bar,
              std::clamp(body["health"].real() / std::max(1.0, body["max_health"].real()), 0.0, 1.0));
    if (is_panel)
        paint_panel_texts(canvas, plate, level_tint);
    else
        paint_plate(canvas, plate, level_tint);
}
