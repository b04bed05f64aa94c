// What the world map shows on its ground: places, camps, anomalies, the player.
#include <algorithm>
#include <cmath>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/area_progress.h"
#include "Data/Models/death_marker.h"
#include "Data/Models/points.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/workshop_model.h"
#include "Data/Models/world_clock.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Scene/tree.h"
#include "Systems/Map/death_cross.h"
#include "Systems/Map/map_canvas.h"
#include "Systems/Map/map_captions.h"
#include "Systems/Map/sector_borders.h"
#include "Systems/Networking/social_service.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Enlarges the marks of the companions and the player alike.
constexpr double MARKS = 1.3;
// From here on the names tell more than the dots, and anomalies have captions.
constexpr double NAMED = 2, CAPTIONED = 3.2;

const Picture& glow() {
    static const Picture picture = Picture::load("Data/Art/UI/Masks/radial_glow");
    return picture;
}

Rect around(Point center, double side) {
    return {center.x - side / 2, center.y - side / 2, side, side};
}

Colour faded(const Colour& colour, double opacity) {
    return colour.with_alpha(static_cast<float>(opacity));
}

double seconds() {
    // Real time, for flicker and pulse only; what depends on the world's hour uses _time.
    return static_cast<double>(Clock::milliseconds()) / 1000;
}

Colour kind_colour(std::string_view kind) {
    const auto* known = std::ranges::find(anomaly_model::KIND_COLORS, kind, &anomaly_model::Tint::id);
    // A kind that is not in the table is drawn in gold.
    return known == anomaly_model::KIND_COLORS.end() ? FieldTheme::GOLD : known->colour;
}

}

// The order is the stacking: the player's ring lies over companions, and those over anomalies. The
// sector names are drawn at the end of _draw_anomalies, so they cover the anomalies but not the
// people.
void map_canvas::_draw_markers(Canvas& canvas) {
    _draw_regions(canvas);
    _draw_anomalies(canvas);
    _draw_companions(canvas);
    _draw_player(canvas);
    _draw_cross(canvas);
    _draw_scale(canvas);
}

bool map_canvas::_region_visible(const Value& region) const {
    // These are left out first, so neither a discovery, a quest marker nor the debug switch can
    // bring them back.
    if (region["retired"].boolean() || region["retro_zone"].boolean() || region.has("parent") ||
        region["building_kind"].view() == "forage")
        return false;
    // Any one of the three is enough: a quest marker shows a place that the player has not
    // discovered yet.
    return travel_model::definitions()["debug_reveal_all"].boolean() ||
           profile["travel"]["discovered_regions"].contains(region["id"]) ||
           std::ranges::any_of(_quest_markers.items(),
                               [&](const Value& marker) { return marker["id"] == region["id"]; });
}

void map_canvas::_draw_regions(Canvas& canvas) {
    // The dots fade as the zoom grows from its minimum to NAMED. With a minimum of 1, a zoom of
    // 1.5 is halfway and leaves them at half strength; from 2 on they are gone.
    const double dots = 1 - smoothstep(minimum_zoom(), NAMED, _view.zoom), night = world_clock::darkness(_time);
    // The margin is wider than the largest dot's radius of 7, so a dot slides over the edge
    // instead of popping up.
    const Rect seen = Rect({}, _view.size).grown(8);
    for (const Value& region : travel_model::map_definition("world")["regions"].items()) {
        if (!_region_visible(region))
            continue;
        const Point center = map_to_screen(to_point(region["center"]));
        const std::string picture = region["object_texture"].text();
        // The size is given in map units, 0.2 by 0.2 if there is none, so the picture grows with
        // the zoom while the dots keep their size.
        const Size side = to_point(region["object_size"], {0.2, 0.2}) * _view.extent;
        if (Picture::exists(picture) && seen.overlaps({center - side / 2, side})) {
            // Only a place with an automatic encounter can be beaten. It then turns grey and half
            // transparent, and the night no longer tints it.
            const bool beaten =
                region["auto_encounter"].boolean() &&
                area_progress::state(profile, "world/" + region["id"].text())["enemy_defeated"].boolean();
            const Colour light = Colour(1, 1, 1, 1).mixed(rgb(0x657080), static_cast<float>(0.7 * night));
            canvas.picture(Picture::load(picture), {center - side / 2, side},
                           {.tint = beaten ? Colour{0.48f, 0.48f, 0.48f, 0.72f} : light});
        }
        if (dots <= 0 || !seen.holds(center))
            continue;
        canvas.disc(center, 7, {0.95f, 0.42f, 0.12f, static_cast<float>(0.18 * dots)});
        canvas.disc(center, 4.8, faded(rgb(0x271a11), dots));
        canvas.disc(center, 3.7, {1, 0.58f, 0.22f, static_cast<float>(0.95 * dots)});
    }
}

void map_canvas::draw_camps(Canvas& canvas) const {
    constexpr double SIDE = 30;
    constexpr Colour COLD = rgb(0x8d979b), BURNING = rgb(0xff8a2a), ASH{1.1f, 1.2f, 1.3f}, FLAME{2.2f, 1.5f, 0.7f};
    static const Picture sign = Picture::load("Data/Art/Retro/ui/hud/fire_camp.png");
    const double now = seconds();
    for (const Value& camp : profile["workshop"]["camps"].items()) {
        const Point center = map_to_screen(to_point(camp["position"]));
        const bool burns = camp["phase"].view() == "burning";
        if (burns) {
            // Three waves of unrelated speeds hide the repetition. Their heights add up to 0.1, so
            // the flicker stays between 0.8 and 1.
            const double flicker =
                0.9 + 0.045 * std::sin(7.3 * now) + 0.03 * std::sin(13.7 * now) + 0.025 * std::sin(3.1 * now);
            canvas.picture(glow(), around(center, 3.4 * SIDE),
                           {.tint = {1, 0.51f, 0.17f, static_cast<float>(0.55 * flicker)}});
        }
        canvas.disc(center + Point{0, 2}, SIDE / 2 + 3, rgb(0, 0.55f));
        // This disc has a radius of 16 and the dark one over it 13.5, which leaves a coloured rim
        // 2.5 wide.
        canvas.disc(center, SIDE / 2 + 1, burns ? BURNING : COLD);
        canvas.disc(center, SIDE / 2 - 1.5, rgb(0x1c1712));
        canvas.picture(sign, around(center, SIDE - 6), {.tint = burns ? FLAME : ASH});
    }
}

void map_canvas::_draw_anomalies(Canvas& canvas) {
    // An anomaly whose centre lies a little outside can still reach into view with its glow.
    const Rect seen = Rect({}, _view.size).grown(80);
    // Room is given in this order: instruments, sector names, then the anomalies as they are
    // listed. Each caption that gets written joins the list, so an earlier anomaly wins over a
    // later one.
    std::vector<Rect> taken = instruments();
    for (const Rect& name : sector_borders::captions(_view))
        taken.push_back(name);
    for (const Value& anomaly : anomaly_model::active(_time).items())
        if (seen.holds(map_to_screen(to_point(anomaly["position"]))))
            _draw_anomaly(canvas, anomaly, taken);
    // Over their signs: on a small map there is no room beside them.
    sector_borders::draw_names(canvas, _view);
}

void map_canvas::_draw_anomaly(Canvas& canvas, const Value& anomaly, std::vector<Rect>& taken) {
    const Value& rules = anomaly_model::rules();
    const Colour colour = kind_colour(anomaly["kind"].view());
    const Point center = map_to_screen(to_point(anomaly["position"]));
    // The id yields a fixed phase from 0 to 6.27, nearly a full circle. Anomalies thus rarely
    // pulse in step, and each keeps its rhythm from frame to frame.
    const double phase = static_cast<double>(text_hash(anomaly["id"].text()) % 628) / 100;
    const double pulse = 0.5 + 0.5 * std::sin(2.2 * seconds() + phase);
    // The circle shows the entry radius at the map's scale, but never shrinks below 10, so it can
    // still be found on a small map.
    const double reach = rules["entry_radius"].real() * _view.extent, radius = std::max(reach, 10.0);
    canvas.picture(glow(), around(center, std::max(5 * reach, 58.0) * (1 + 0.14 * pulse)),
                   {.tint = faded(colour, 0.2 + 0.14 * pulse)});
    canvas.disc(center, radius, faded(colour, 0.1));
    canvas.ring(center, radius, faded(colour, 0.9), 1.6);
    // The outer ring grows to 1.7 times the radius and fades as it does so, vanishing at the
    // height of the pulse.
    canvas.ring(center, radius * (1 + 0.7 * pulse), faded(colour, 0.55 * (1 - pulse)), 1.3);
    // Follows the circle only between 20 and 34: a radius of 10 would give 14 and is raised to 20,
    // a radius of 20 gives 28.
    const double icon = std::clamp(1.4 * radius, 20.0, 34.0);
    canvas.picture(Picture::load("Data/Art/Anomaly/Shards/shard_emerald_3.png"), around(center, icon),
                   {.tint = Colour(1, 1, 1, 1).mixed(colour, 0.35f)});
    // The tiny addition accepts a zoom that rounding has left a hair below the limit.
    if (_view.zoom + 0.000001 < CAPTIONED)
        return;
    const auto write = [&](const std::string& text, Point place, int points, const Colour& ink) {
        const Rect area = map_captions::area(text, place, points);
        // A caption is written whole or not at all: it must lie inside the canvas, must not be
        // hidden by the sectors and must not touch a taken area. One that is dropped reserves no
        // room.
        if (!inside().holds(area) || sector_borders::hidden_by(_view, area) > 0 ||
            std::ranges::any_of(taken, [&](const Rect& own) { return own.overlaps(area); }))
            return;
        taken.push_back(area);
        map_captions::draw(canvas, text, place, points, ink);
    };
    // Held at zero, so an anomaly that has just run out does not count below it.
    const double left = std::max(0.0, anomaly["expires_at"].real() - _time), above = std::max(radius, icon / 2);
    const bool ends = left <= rules["warning_seconds"].real();
    write("Аномалия · " + rules["kinds"][anomaly["kind"].view()]["short"].text(), center - Point{0, above + 16}, 12,
          colour);
    write(worded("ур. %d · %s", anomaly["level"].whole(), map_captions::duration(left)), center + Point{0, above + 17},
          10, ends ? rgb(0xff8f5a) : FieldTheme::MUTED);
}

// The other members of the player's group.
void map_canvas::_draw_companions(Canvas& canvas) {
    // Without the service the snapshot is empty, and the loop finds no members.
    const auto* social = tree().first<social_service>(social_service::GROUP);
    const Value snapshot = social ? social->snapshot() : Value();
    for (const Value& member : snapshot["group"]["members"].items()) {
        const std::string map = member["map_id"].text("world");
        const Value& field = member["field"];
        const bool outdoors = field["room"].view() == "yard" && field["point"].size() == 2;
        // The player has a mark of his own, and a member in the world without a full pair of
        // coordinates has no place to be drawn.
        if (member["id"] == snapshot["self"]["id"] || (map == "world" && member["world_position"].size() != 2))
            continue;
        // A member on another map is shown where that map lies in the world. The exact field point
        // is passed on only from the yard; elsewhere the map alone decides the place.
        const Point place =
            map == "world"
                ? to_point(member["world_position"])
                : world_roads::world_point(map, outdoors ? std::optional(to_point(field["point"])) : std::nullopt);
        const Point center = map_to_screen(place);
        canvas.disc(center + Point{0, 2}, 10 * MARKS, rgb(0, 0.5f));
        canvas.disc(center, 7 * MARKS, rgb(0x8fe07f));
        canvas.ring(center, 9.5 * MARKS, rgb(0x2c6b2a), 2);
        map_captions::draw(canvas, member["name"].text(), center - Point{0, 16 * MARKS}, 24, rgb(0xbdf2b0));
    }
}

void map_canvas::_draw_player(Canvas& canvas) {
    // A profile without a health value counts as alive; at zero the ring disappears.
    if (profile["health"].real(1) <= 0)
        return;
    const Point center = map_to_screen(player_point());
    const bool premium = premium_model::active(profile, _time);
    canvas.disc(center + Point{0, 2}, 14.56 * MARKS, rgb(0, 0.55f));
    canvas.ring(center, 12.88 * MARKS, premium ? rgb(0xffc95b) : rgb(0xd0bd88), premium ? 3.2 : 2);
}

void map_canvas::_draw_cross(Canvas& canvas) {
    const Value& marker = profile["adventure"]["death_marker"];
    if (marker["position"].size() == 2 && death_marker::visible_at(marker, _time, "world", ""))
        death_cross::paint(canvas, map_to_screen(to_point(marker["position"])), 84);
}

void map_canvas::_draw_scale(Canvas& canvas) {
    constexpr double LENGTH = 65;
    constexpr Colour INK = rgb(0xede6cc);
    // The extent is screen units per map unit, so LENGTH / extent is the bar's length on the map,
    // and the width turns it into kilometres. A width of 10 km at an extent of 1300 gives 10 * 65
    // / 1300 = 0.5, written as 500 metres.
    const double distance = travel_model::map_definition("world")["width_km"].real(1) * LENGTH / _view.extent;
    // Beside the letters of the rows.
    const Point from{46, _view.size.y - 99}, to = from + Point{LENGTH, 0};
    canvas.line(from, to, INK, 2);
    for (const Point end : {from, to})
        canvas.line(end - Point{0, 3}, end + Point{0, 3}, INK);
    // Metres are cut off, not rounded, so 0.9996 km reads 999 and a full thousand appears only as
    // kilometres.
    map_captions::draw(
        canvas, distance >= 1 ? worded("%.1f км", distance) : worded("%d м", static_cast<int64_t>(distance * 1000)),
        from + Point{LENGTH / 2, -7}, 10, INK);
}
