/*
 * Turns shots, blasts and swings of a blade into flat squares on walls and ground that fade after
 * a while. A call or a signal joined in watch finds the surface with a ray through the place's
 * solids, or takes the ground, and ends in _add with a transform and a cell of a retro_mark_art
 * sheet. Each kind keeps its marks oldest first, timed by a clock that update moves on, and _show
 * writes them to the copies on screen. Before assemble a kind has room for no marks.
 */
#include "Systems/Retro/View/retro_marks.h"

#include "Platform/Core/number.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Retro/Place/retro_ground.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/View/retro_mark_art.h"

namespace {

// Seconds that a mark stays, and of its end in which it fades.
constexpr double LIFE = 90, FADE = 6;
// Metres before the surface.
constexpr double LIFT = 0.04, GROUND_LIFT = 0.015, SCORCH_LIFT = 0.045;
// Metres from the eye.
constexpr double CUT_REACH = 2.1;
// How high the shots of others fly.
constexpr double TRACER_HEIGHT = 1.1;
// Field units that a shot may end before its range and still have met nothing.
constexpr double SPENT = 2;

// A square metre with its front that way, turned about it.
Transform3 facing(Point3 at, Point3 normal, double spin, double side) {
    // Any axis that isn't nearly parallel to the normal will do: on floors the upward one would
    // give a cross product of about zero, so the x axis stands in.
    const Point3 aside = (std::abs(normal.y) < 0.9 ? Point3{0, 1, 0} : Point3{1, 0, 0}).cross(normal).direction();
    const Point3 up = normal.cross(aside);
    const Point3 x = aside * std::cos(spin) + up * std::sin(spin);
    return {x * side, normal.cross(x) * side, normal * side, at};
}

// The grid has to match the columns and rows with which retro_mark_art lays out that sheet.
Copies* squares(Thing& parent, const Picture& sheet, Point grid) {
    Finish finish({.picture = sheet, .cover = Cover::blended, .priority = -1, .shader = "retro_marks"});
    finish.set("grid", grid);
    return parent.add<Copies>(shapes::quad({1, 1}).with(finish));
}

}

// The entries stand in the order of HOLES, SCORCHES and CUTS, which index them; the first number
// is the most marks a kind keeps.
void retro_marks::assemble() {
    _kinds = {{{48, {}, squares(*this, retro_mark_art::holes(), {4, 2})},
               {8, {}, squares(*this, retro_mark_art::scorches(), {2, 2})},
               {32, {}, squares(*this, retro_mark_art::cuts(), {8, 4})}}};
    set_updating(true);
}

// Borrows the meshes that assemble made, so it must come after it.
void retro_marks::rehearse(Thing& stage) const {
    for (const Marks& kind : _kinds)
        stage.add<Copies>(kind.shown->mesh)->set({Transform3()});
}

void retro_marks::watch(damage_effects& effects) {
    effects.shot_stopped.connect(this, &retro_marks::_stopped);
    effects.enemy_fired.connect(this, &retro_marks::enemy_shot);
    effects.scorched.connect(this, &retro_marks::scorch);
}

// What was hit -------------------------------------------------------------------------------------------------------

std::optional<retro_marks::Strike> retro_marks::_strike(Point3 from, Point3 to) const {
    const Point3 way = (to - from).direction();
    // A ray may have to pass several unseen solids; after four of them it counts as having met
    // nothing.
    for (int attempt = 0; attempt < 4; attempt++) {
        const auto hit = _place.solids.ray(from, to);
        if (!hit)
            return {};
        if (hit->tag == "bounds") {
            if (auto edge = _edge(hit->place, way, hit->normal))
                return edge;
        } else if (hit->tag != "hull") {
            return Strike{hit->place, hit->normal, hit->tag, hit->top};
        }
        // Through what only blocks the way.
        from = hit->place + way * 0.01;
    }
    return {};
}

// Unseen walls stand around a place: the mark goes to what is drawn there.
std::optional<retro_marks::Strike> retro_marks::_edge(Point3 at, Point3 way, Point3 normal) const {
    // Outdoors the mark takes the surface and height of a drawn piece within 0.2 metres; with none
    // there, the ray goes on.
    if (_place.outdoor) {
        for (const PerimeterPiece& piece : _place.perimeter)
            if (polygon::distance(at.ground(), piece.from, piece.to) < 0.2)
                return Strike{at, normal, piece.surface, piece.height};
        return {};
    }
    const Rect& shell = _place.inner_shell;
    const Point heading = way.ground().direction();
    double nearest = 1e9;
    Point3 inward;
    // Finds the side of the room that the heading reaches first. Heading (0.6, 0.8) with the right
    // side 0.6 metres off and the bottom 1.2 off gives 1 and 1.5 metres, so the right side wins.
    // Sides that lie behind or run alongside have no part in the heading and drop out, which also
    // avoids a division by zero.
    const auto look = [&](double part, double distance, Point3 back) {
        if (part > 0.001 && distance / part < nearest) {
            nearest = distance / part;
            inward = back;
        }
    };
    look(heading.x, shell.right() - at.x, {-1, 0, 0});
    look(-heading.x, at.x - shell.x, {1, 0, 0});
    look(heading.y, shell.bottom() - at.z, {0, 0, -1});
    look(-heading.y, at.z - shell.y, {0, 0, 1});
    // A strike with an empty surface ends the ray without a mark, whereas an empty optional would
    // let it go on.
    if (nearest < 0 || nearest > 1.5 || at.y >= _place.inner_height - 0.1)
        return Strike{};
    return Strike{at + raised(heading) * nearest, inward, _place.wall_surface, _place.inner_height};
}

std::string_view retro_marks::_glazed(Point3 at, std::string_view surface) const {
    // Windows are boxes of their own, so a hit inside one counts as glass whatever the wall is
    // made of.
    return std::ranges::any_of(_place.windows, [at](const Box3& pane) { return pane.holds(at); }) ? "glass" : surface;
}

// What stays
// -----------------------------------------------------------------------------------------------------------

bool retro_marks::_hole(const Strike& strike) {
    _add(HOLES, facing(strike.at + strike.normal * LIFT, strike.normal, _random.real(0, TAU), _random.real(0.15, 0.2)),
         retro_mark_art::material(_glazed(strike.at, strike.surface)));
    return true;
}

bool retro_marks::_ground_hole(Point at) {
    if (_place.ground->in_water(at))
        return false;
    _add(HOLES, facing(raised(at, GROUND_LIFT), {0, 1, 0}, _random.real(0, TAU), _random.real(0.15, 0.2)),
         retro_mark_art::material(_place.ground->ground_at(at)));
    return true;
}

void retro_marks::_stopped(Point source, Point end, double reach, bool own) {
    double height = TRACER_HEIGHT;
    // For the player's own shots the aimed point gives the height; one at 0.03 metres or less
    // marks the ground straight away, without a look at walls or reach.
    if (own && aim_point) {
        const Point3 at = aim_point(end);
        if (at.y <= 0.03) {
            _ground_hole(at.ground());
            return;
        }
        height = at.y;
    }
    shot(source, end, height, reach);
}

bool retro_marks::shot(Point source, Point end, double height, double reach) {
    const Point way = (end - source).direction();
    if (way == Point())
        return false;
    const Point at = end * _place.mpp;
    // Such a shot flew its whole range: with a reach of 600, an end at 598 or beyond. It can still
    // mark the ground if it was low.
    if (source.distance(end) >= reach - SPENT)
        return height < 0.35 && _ground_hole(at);
    // The second probe finds low things that the first passes over. Both start 0.75 metres before
    // the end and go 1.5 beyond it, as the end need not lie exactly on the drawn surface.
    for (const double probe : {std::clamp(height, 0.1, 7.5), 0.3}) {
        std::optional<Strike> strike = _strike(raised(at - way * 0.75, probe), raised(at + way * 1.5, probe));
        if (!strike)
            continue;
        if (strike->surface.empty())
            return false;
        // Keeps the mark 0.1 metres under the top: a shot at 1.1 against something 0.8 high leaves
        // it at 0.7. The inner max keeps the upper bound from falling below the lower, which clamp
        // doesn't allow.
        strike->at.y = std::clamp(height, 0.15, std::max(0.15, strike->top - 0.1));
        return _hole(*strike);
    }
    return false;
}

bool retro_marks::enemy_shot(Point source, Point target) {
    if (source.distance(target) < 1)
        return false;
    const Point3 goal = raised(target * _place.mpp, TRACER_HEIGHT);
    const std::optional<Strike> strike = _strike(raised(source * _place.mpp, TRACER_HEIGHT), goal);
    // What is hit within 0.3 metres of the goal leaves no mark.
    return strike && !strike->surface.empty() && strike->at.distance(goal) > 0.3 && _hole(*strike);
}

bool retro_marks::scorch(Point at, double radius) {
    const Point metres = at * _place.mpp;
    if (_place.ground->in_water(metres))
        return false;
    // A blast of 4 metres gives 2, then 1.8 to 2.2 by chance; over all sizes it stays between 1.35
    // and 3.3.
    const double side = std::clamp(radius * _place.mpp * 0.5, 1.5, 3.0) * _random.real(0.9, 1.1);
    _add(SCORCHES, facing(raised(metres, SCORCH_LIFT), {0, 1, 0}, _random.real(0, TAU), side),
         static_cast<int>(_random.whole(0, retro_mark_art::SCORCHES - 1)));
    return true;
}

bool retro_marks::swing(Point3 eye, Point3 look, std::string_view style) {
    const auto known = std::ranges::find(retro_mark_art::CUT_STYLES, style);
    if (known == retro_mark_art::CUT_STYLES.end())
        return false;
    const std::optional<Strike> strike = _strike(eye, eye + look.direction() * CUT_REACH);
    if (!strike || strike->surface.empty())
        return false;
    const bool drawn = style == "slash" || style == "chop";
    // Slashes and chops slant by about 29 to 63 degrees to either side; stabs and blunt blows may
    // be turned any way.
    const double spin = drawn ? _random.real(0.5, 1.1) * (_random.chance(0.5) ? 1 : -1) : _random.real(0, TAU);
    const double side = style == "slash" ? _random.real(0.34, 0.46) : _random.real(0.26, 0.34);
    Transform3 where = facing(strike->at + strike->normal * LIFT, strike->normal, spin, side);
    where.origin += where.x.direction() * _random.real(-0.09, 0.09) + where.y.direction() * _random.real(-0.09, 0.09);
    // Eight cells to a row, one for each material: a chop in wood is 1 * 8 + 2 = 10.
    _add(CUTS, where,
         static_cast<int>(known - retro_mark_art::CUT_STYLES.begin()) * 8 +
             retro_mark_art::material(_glazed(strike->at, strike->surface)));
    return true;
}

void retro_marks::_add(int kind, const Transform3& where, int cell) {
    Marks& its = _kinds[static_cast<size_t>(kind)];
    its.marks.push_back({_clock, where, cell});
    // New marks join at the back, so the front is the oldest and goes first.
    while (its.marks.size() > its.most)
        its.marks.pop_front();
    _show(its);
}

void retro_marks::update(double seconds) {
    _clock += seconds;
    for (Marks& kind : _kinds) {
        const size_t before = kind.marks.size();
        while (!kind.marks.empty() && _clock - kind.marks.front().born >= LIFE)
            kind.marks.pop_front();
        // The copies are rewritten only when a mark has gone or the oldest is past 84 seconds and
        // fading. An equal count above zero means that the queue still has a front to ask.
        if (kind.marks.size() != before || (before > 0 && _clock - kind.marks.front().born > LIFE - FADE))
            _show(kind);
    }
}

void retro_marks::_show(Marks& kind) {
    std::vector<Transform3> places;
    std::vector<Copies::Reals> reals;
    for (const Mark& mark : kind.marks) {
        places.push_back(mark.where);
        // Full until an age of 84 seconds, half at 87, gone at 90.
        const double left = std::clamp((LIFE - (_clock - mark.born)) / FADE, 0.0, 1.0);
        // In step with places: entry for entry, the cell and then how much of the mark is left.
        reals.push_back({static_cast<float>(mark.cell), static_cast<float>(left), 0, 0});
    }
    if (kind.shown)
        kind.shown->set(std::move(places), std::move(reals));
}
