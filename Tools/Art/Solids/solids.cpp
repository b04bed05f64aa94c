/*
 * Builds solid shapes as triangles in shared lists. Each shape reckons its points in the space of
 * the current stand; _corner carries them out of it and adds one entry each to `at`, `facing` and
 * `own`, and _triangle joins corner numbers with the current stuff. So stuff and stand have to be
 * chosen before a shape is laid. A tube gets its facing afterwards from its triangles, through
 * _smooth, while the other shapes here give it with each corner. bend and carve rework what was
 * laid since a given count.
 */
#include "Tools/Art/Solids/solids.h"

#include <array>

#include "Tools/Art/Solids/prints.h"
#include "Tools/Art/palette.h"

namespace {

constexpr float PI = 3.14159265f;

// A smooth way through all rings.
Ring through(std::span<const Ring> rings, float place) {
    const auto last = static_cast<int>(rings.size()) - 1;
    // Stopping at last - 1 lets the last place be reached with a full share: of five rings, place
    // 4 gives index 3 and share 1. Past either end, the end ring serves as its own neighbour.
    const int index = std::clamp(static_cast<int>(place), 0, std::max(0, last - 1));
    const float share = place - static_cast<float>(index);
    const auto ring = [&](int i) -> const Ring& { return rings[static_cast<size_t>(std::clamp(i, 0, last))]; };
    const Ring &a = ring(index - 1), &b = ring(index), &c = ring(index + 1), &d = ring(index + 2);
    // Catmull-Rom weights, which add up to 1. At share 0 only q counts and at 1 only r, so the
    // curve goes through the rings themselves.
    const auto curve = [share](auto p, auto q, auto r, auto s) {
        const float t = share, tt = t * t, ttt = tt * t;
        return p * (-0.5f * t + tt - 0.5f * ttt) + q * (1 - 2.5f * tt + 1.5f * ttt) +
               r * (0.5f * t + 2 * tt - 1.5f * ttt) + s * (-0.5f * tt + 0.5f * ttt);
    };
    // A depth of 0 means as deep as wide. It is settled before the curve is reckoned, or a round
    // ring beside a flat one would be drawn towards 0.
    const auto deep = [](const Ring& own) { return own.deep > 0 ? own.deep : own.wide; };
    // The curve can swing below the rings it joins, so the radii are held at 0.02 or more.
    return {curve(a.at, b.at, c.at, d.at), std::max(0.02f, curve(a.wide, b.wide, c.wide, d.wide)),
            std::max(0.02f, curve(deep(a), deep(b), deep(c), deep(d)))};
}

// Sums the cross products of neighbouring corners, which is twice the area. It is positive for a
// counter-clockwise outline, and board goes by that sign.
float area(const std::vector<Point>& outline) {
    double twice = 0;
    for (size_t i = 0; i < outline.size(); i++)
        twice += outline[i].cross(outline[(i + 1) % outline.size()]);
    return static_cast<float>(twice / 2);
}

// The triangles of a polygon that runs counter-clockwise, ear by ear.
std::vector<std::array<uint32_t, 3>> ears(const std::vector<Point>& outline) {
    // Numbers of the corners not yet cut off. A square 0 1 2 3 first loses corner 0 as the
    // triangle 3 0 1, and 1 2 3 remain as the last one.
    std::vector<uint32_t> left(outline.size());
    for (size_t i = 0; i < left.size(); i++)
        left[i] = static_cast<uint32_t>(i);
    std::vector<std::array<uint32_t, 3>> found;
    const auto turns = [&](uint32_t a, uint32_t b, uint32_t c) {
        return (outline[b] - outline[a]).cross(outline[c] - outline[a]);
    };
    // Counts corners refused in a row. An outline that crosses itself may have no ear left; after
    // a full round without one the loop ends, and what was found until then is returned.
    size_t tried = 0;
    for (size_t i = 0; left.size() > 3 && tried <= left.size(); i++, tried++) {
        const size_t count = left.size(), own = i % count;
        const uint32_t a = left[(own + count - 1) % count], b = left[own], c = left[(own + 1) % count];
        if (turns(a, b, c) <= 0)
            continue;
        // A corner on the rim of the triangle spoils the ear too. a, b and c are left out by
        // number, so another corner at the same place still counts.
        const bool is_free = std::ranges::none_of(left, [&](uint32_t p) {
            return p != a && p != b && p != c && turns(a, b, p) >= 0 && turns(b, c, p) >= 0 && turns(c, a, p) >= 0;
        });
        if (!is_free)
            continue;
        found.push_back({a, b, c});
        left.erase(left.begin() + static_cast<ptrdiff_t>(own));
        tried = 0;
    }
    if (left.size() == 3)
        found.push_back({left[0], left[1], left[2]});
    return found;
}

}

// Stuff ---------------------------------------------------------------------------------------------------------------

Stuff Solids::stuff(std::string_view material) const {
    // A hex colour needs no row in the table and keeps the defaults of Stuff for the rest.
    if (material.starts_with('#'))
        return {.colour = Colour::from_hex(material)};
    const Value& row = _materials.json("Tools/Art/Palette/materials.json")[material];
    if (row.is_null())
        throw Fault("there is no material \"" + std::string(material) + "\"");
    return {.colour = Colour::from_hex(row["colour"].text()),
            .shine = static_cast<float>(row["shine"].real(0.3)),
            .grain = static_cast<float>(row["grain"].real()),
            .print = prints::usual(material)};
}

Solids& Solids::of(std::string_view material) {
    // Asking for a name again goes back to its first entry, so switching between materials doesn't
    // lengthen `stuffs`. An unknown name throws in stuff(), before `_stuff` or the lists change.
    const auto known = std::ranges::find(_named, material, &std::pair<std::string, uint16_t>::first);
    if (known != _named.end()) {
        _stuff = known->second;
        return *this;
    }
    of(stuff(material));
    _named.emplace_back(material, _stuff);
    return *this;
}

Solids& Solids::of(Stuff stuff) {
    // Taken before the push, so it is the place of the new entry. It has to fit 16 bits.
    _stuff = static_cast<uint16_t>(stuffs.size());
    stuffs.push_back(std::move(stuff));
    return *this;
}

Solids& Solids::stand(const Stand& stand) {
    // Counts for corners laid from now on, since _corner applies it at once; those already laid
    // stay where they are.
    _stand = stand;
    return *this;
}

// Corners -------------------------------------------------------------------------------------------------------------

uint32_t Solids::_corner(Spot3 place, Spot3 faces, Spot3 print) {
    at.push_back(_stand.outward(place));
    // A direction must be turned but not moved, so the stand's place is taken off again.
    facing.push_back(_stand.outward(faces) - _stand.place);
    // The three lists grow together, because one corner number serves for all of them. The print
    // is kept free of the stand, so a pattern doesn't slide when the thing stands elsewhere.
    own.push_back(print);
    return static_cast<uint32_t>(at.size() - 1);
}

void Solids::_triangle(uint32_t a, uint32_t b, uint32_t c) {
    triangles.push_back({{a, b, c}, _stuff});
}

// Corners face as the triangles around them do.
void Solids::_smooth(size_t first_corner, size_t first_triangle) {
    for (size_t i = first_corner; i < facing.size(); i++)
        facing[i] = {};
    for (size_t i = first_triangle; i < triangles.size(); i++) {
        const auto& [a, b, c] = triangles[i].corners;
        // The cross product is as long as twice the triangle's area and isn't shortened, so large
        // triangles weigh more than slivers. Its sign follows the order of the corners: wound the
        // other way round, the surface would face inward.
        const Spot3 way = cross(at[b] - at[a], at[c] - at[a]);
        for (const uint32_t corner : {a, b, c})
            if (corner >= first_corner)
                facing[corner] = facing[corner] + way;
    }
    for (size_t i = first_corner; i < facing.size(); i++)
        facing[i] = unit(facing[i]);
}

// `since` is a count of corners, and `moved` gets places that have already left the stand. It is
// asked three times for each corner, so the same place has to give the same answer.
void Solids::bend(size_t since, const std::function<Spot3(Spot3)>& moved) {
    for (size_t i = since; i < at.size(); i++) {
        // Two short ways along the surface tell how it faces afterwards.
        const Spot3 side = unit(cross(facing[i], std::abs(facing[i].y) < 0.9f ? Spot3{0, 1, 0} : Spot3{1, 0, 0}));
        // side, other and facing stand square on each other, and side crossed with other gives
        // facing, so a move that changes nothing keeps the facing. The axis used for side changes
        // near y, where the product would shrink to nothing.
        const Spot3 other = cross(facing[i], side), here = moved(at[i]);
        facing[i] = unit(cross(moved(at[i] + side * 0.05f) - here, moved(at[i] + other * 0.05f) - here));
        at[i] = here;
    }
}

void Solids::put(const Solids& others) {
    const auto first = static_cast<uint32_t>(at.size());
    const auto first_stuff = static_cast<uint16_t>(stuffs.size());
    // These places have already left the stand of `others`; _corner sets this one's on top.
    for (size_t i = 0; i < others.at.size(); i++)
        _corner(others.at[i], others.facing[i], others.own[i]);
    for (const Triangle& each : others.triangles) {
        const auto& [a, b, c] = each.corners;
        // Pushed directly, since _triangle would give it the current stuff. Numbers shift by what
        // was here before: with 2 stuffs here, stuff 1 of the others becomes 3.
        triangles.push_back({{first + a, first + b, first + c}, static_cast<uint16_t>(first_stuff + each.stuff)});
    }
    stuffs.insert(stuffs.end(), others.stuffs.begin(), others.stuffs.end());
}

// `since` counts triangles here, not corners as in bend. The corners stay even if nothing uses
// them any more, because taking them out would shift the numbers in other triangles.
void Solids::carve(size_t since, const std::function<bool(Spot3)>& is_away) {
    const auto first = triangles.begin() + static_cast<ptrdiff_t>(since);
    triangles.erase(std::remove_if(first, triangles.end(),
                                   [&](const Triangle& each) {
                                       const auto& [a, b, c] = each.corners;
                                       // The middle is brought back into the stand, so that
                                       // `is_away` reckons as the shapes do. The stand has to be
                                       // the one they were laid in.
                                       return is_away(_stand.inward((at[a] + at[b] + at[c]) * (1 / 3.0f)));
                                   }),
                    triangles.end());
}

// Solids --------------------------------------------------------------------------------------------------------------

void Solids::ball(Spot3 middle, Spot3 radii, int fine) {
    const size_t first = at.size();
    const int rows = std::max(3, fine / 2), around = fine;
    for (int row = 0; row <= rows; row++)
        for (int i = 0; i < around; i++) {
            const float up = PI * static_cast<float>(row) / static_cast<float>(rows),
                        turn = 2 * PI * static_cast<float>(i) / static_cast<float>(around);
            const Spot3 way = {std::sin(up) * std::sin(turn), std::cos(up), std::sin(up) * std::cos(turn)};
            const Spot3 out = {way.x * radii.x, way.y * radii.y, way.z * radii.z};
            // On a stretched ball the surface doesn't face straight away from the middle. With
            // radii 2, 1, 1 the way (0.71, 0.71, 0) faces (0.45, 0.89, 0). No radius may be 0.
            _corner(middle + out, unit({way.x / radii.x, way.y / radii.y, way.z / radii.z}));
        }
    const auto corner = [&](int row, int i) {
        return static_cast<uint32_t>(first) + static_cast<uint32_t>(row * around + i % around);
    };
    for (int row = 0; row < rows; row++)
        for (int i = 0; i < around; i++) {
            // Beside a pole, one of the two triangles would have two corners at the same spot and
            // is left out: 6 rows of 12 give 120 triangles, not 144.
            if (row > 0)
                _triangle(corner(row, i), corner(row + 1, i), corner(row, i + 1));
            if (row < rows - 1)
                _triangle(corner(row, i + 1), corner(row + 1, i), corner(row + 1, i + 1));
        }
}

void Solids::box(Spot3 middle, Spot3 half, float bevel) {
    // Leaves each flat side a tenth of its width or more, however large a bevel is asked for.
    bevel = std::min({bevel, half.x * 0.9f, half.y * 0.9f, half.z * 0.9f});
    // Each of the eight corners has one point for each of the three sides that meet there.
    const auto first = static_cast<uint32_t>(at.size());
    for (int i = 0; i < 8; i++) {
        // The bits of i choose the end on x, y and z: 5 is right, low and in front.
        const Spot3 out = {i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f};
        const Spot3 in = {half.x - bevel, half.y - bevel, half.z - bevel};
        // Prints lie flat on each side.
        const Spot3 side = middle + Spot3{out.x * half.x, out.y * in.y, out.z * in.z},
                    top = middle + Spot3{out.x * in.x, out.y * half.y, out.z * in.z},
                    front = middle + Spot3{out.x * in.x, out.y * in.y, out.z * half.z};
        // point() counts on this order: x side, y side, z side. The first two numbers of each
        // print run across the side, and the third is the same all over it.
        _corner(side, {out.x, 0, 0}, {side.z, side.y, side.x});
        _corner(top, {0, out.y, 0}, {top.x, top.z, top.y});
        _corner(front, {0, 0, out.z}, front);
    }
    const auto point = [first](int corner, int side) { return first + static_cast<uint32_t>(corner * 3 + side); };
    const auto quad = [this](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        _triangle(a, b, c);
        _triangle(a, c, d);
    };
    constexpr int BITS[] = {1, 2, 4};
    for (int side = 0; side < 3; side++) {
        // Steps along the two other axes. For side 0 they are 2 and 4, so its quads are 0 2 6 4
        // and 1 3 7 5.
        const int a = BITS[(side + 1) % 3], b = BITS[(side + 2) % 3];
        for (const int end : {0, BITS[side]})
            quad(point(end, side), point(end | a, side), point(end | a | b, side), point(end | b, side));
        // Without a bevel the three points of a corner coincide, and edges and corners would be
        // triangles without area.
        if (bevel <= 0)
            continue;
        // The edges that run along this side's axis.
        for (const int edge : {0, a, b, a | b})
            quad(point(edge, (side + 1) % 3), point(edge | BITS[side], (side + 1) % 3),
                 point(edge | BITS[side], (side + 2) % 3), point(edge, (side + 2) % 3));
    }
    if (bevel > 0)
        for (int i = 0; i < 8; i++)
            _triangle(point(i, 0), point(i, 1), point(i, 2));
}

void Solids::rod(Spot3 from, Spot3 to, float thick, float thick_far, int around) {
    if (thick_far < 0)
        thick_far = thick;
    const float way = length(to - from);
    const double near = thick, far = thick_far;
    // Both ends are cut back by a fifth of the radius. A rod 72 long and 2 thick gets (0, 1.6),
    // (0.4, 2), (71.6, 2), (72, 1.6).
    const Point outline[] = {{0, near * 0.8}, {near * 0.2, near}, {way - far * 0.2, far}, {way, far * 0.8}};
    turned(from, unit(to - from), outline, around);
}

void Solids::tube(std::span<const Ring> rings, const Folds& folds, int around, float step) {
    float way = 0;
    for (size_t i = 1; i < rings.size(); i++)
        way += length(rings[i].at - rings[i - 1].at);
    // Two rings are the least, since places are divided by this and by count - 1.
    const auto last = static_cast<float>(rings.size() - 1);
    // Three rings in a line, 10 cm apart, with step 2 give 11 rows, and row 5 lies at place 1, on
    // the middle ring.
    const int count = std::max(static_cast<int>(rings.size()), static_cast<int>(way / step) + 1);
    const size_t first = at.size(), first_triangle = triangles.size();
    Spot3 side = {1, 0, 0};
    for (int row = 0; row < count; row++) {
        const float place = last * static_cast<float>(row) / static_cast<float>(count - 1);
        const Ring own = through(rings, place);
        const Spot3 ahead =
            unit(through(rings, std::min(last, place + 0.1f)).at - through(rings, std::max(0.0f, place - 0.1f)).at);
        // The side of the row before is carried on, and only its part along the way is taken out,
        // so the tube doesn't twist as it bends. Where hardly anything is left of it, a new side
        // is chosen.
        side = side - ahead * side.dot(ahead);
        if (length(side) < 0.2f)
            side = cross(ahead, {0, 0, 1});
        side = unit(side);
        const Spot3 front = cross(side, ahead);
        for (int i = 0; i < around; i++) {
            const float turn = 2 * PI * static_cast<float>(i) / static_cast<float>(around);
            const float x = std::sin(turn), z = std::cos(turn);
            Spot3 spot = own.at + side * (x * own.wide) + front * (z * own.deep);
            if (folds.high > 0) {
                // Folds along the tube come from noise that changes little from ring to ring;
                // folds across it from noise stretched in x and z.
                const Spot3 on = folds.along ? Spot3{x * own.wide, place * 0.3f * folds.apart, z * own.deep}
                                             : Spot3{spot.x * 0.35f, spot.y, spot.z * 0.35f};
                const float fold =
                    ridges(on * (1 / folds.apart), 7) * 0.7f + ridges(on * (2.1f / folds.apart), 9) * 0.3f;
                // The radius stays as it was at 0.62. With high 0.1, a ridge of 1 gives 1.076 of
                // it and a valley of 0 gives 0.876.
                spot = own.at + (spot - own.at) * (1 + folds.high * 2 * (fold - 0.62f));
            }
            if (folds.torn > 0 && row == count - 1)
                spot = spot + ahead * (folds.torn * (cloud({x * 4, z * 4, 0}, 3) * 2 - 1));
            // The facing is left empty for _smooth. The print unrolls the tube in centimetres,
            // around and along.
            _corner(spot, {}, {turn * (own.wide + own.deep) / 2, way * place / last, 0});
        }
    }
    const auto corner = [&](int row, int i) {
        return static_cast<uint32_t>(first) + static_cast<uint32_t>(row * around + i % around);
    };
    // Which way round depends on how the rings were laid.
    const Spot3 out = at[corner(0, 0)] - _stand.outward(through(rings, 0).at);
    // _smooth goes by the winding, so the first triangle is tried against the way from the middle
    // to its corner. The answer counts for the whole tube.
    const Spot3 tried = cross(at[corner(1, 0)] - at[corner(0, 0)], at[corner(0, 1)] - at[corner(0, 0)]);
    const bool is_turned = tried.dot(out) < 0;
    const auto put = [&](uint32_t a, uint32_t b, uint32_t c) { is_turned ? _triangle(a, c, b) : _triangle(a, b, c); };
    for (int row = 0; row + 1 < count; row++)
        for (int i = 0; i < around; i++) {
            put(corner(row, i), corner(row + 1, i), corner(row, i + 1));
            put(corner(row, i + 1), corner(row + 1, i), corner(row + 1, i + 1));
        }
    // Has to come before the ends are closed, or the domes would pull at the facing of the rims
    // and the two middles would lose theirs.
    _smooth(first, first_triangle);
    // Ends are closed by a shallow dome.
    for (const int row : {0, count - 1}) {
        const Ring end = through(rings, row == 0 ? 0 : last);
        // A tenth of a ring inward, so that `ahead` points out of the tube at both ends.
        const Spot3 before = through(rings, row == 0 ? std::min(last, 0.1f) : last - 0.1f).at;
        const Spot3 ahead = unit(end.at - before);
        const uint32_t middle = _corner(end.at + ahead * (0.25f * end.wide), ahead);
        for (int i = 0; i < around; i++)
            row == 0 ? put(middle, corner(0, i), corner(0, i + 1)) : put(middle, corner(row, i + 1), corner(row, i));
    }
}

void Solids::turned(Spot3 from, Spot3 way, std::span<const Point> outline, int around) {
    // `way` has to have the length 1, or the outline would be stretched along it.
    const Spot3 side = unit(cross(way, std::abs(way.y) < 0.9f ? Spot3{0, 1, 0} : Spot3{1, 0, 0}));
    const Spot3 other = cross(side, way);
    const auto leans = [&](size_t segment) {
        // A quarter turn of the step gives the facing: (1, 0) faces (0, 1), outward. A stretch
        // that runs back faces the axis, as the inside of a ring does.
        const Point step = outline[segment + 1] - outline[segment];
        return Point{-step.y, step.x}.direction();
    };
    // (how far along it faces, how far outward)
    const auto ring = [&](Point point, Point faces) {
        const auto first = static_cast<uint32_t>(at.size());
        for (int i = 0; i < around; i++) {
            const float turn = 2 * PI * static_cast<float>(i) / static_cast<float>(around);
            const Spot3 out = side * std::cos(turn) + other * std::sin(turn);
            const Spot3 spot = from + way * static_cast<float>(point.x) + out * static_cast<float>(point.y);
            _corner(spot, unit(way * static_cast<float>(faces.x) + out * static_cast<float>(faces.y)),
                    {turn * static_cast<float>(point.y), static_cast<float>(point.x), 0});
        }
        return first;
    };
    const auto step = static_cast<uint32_t>(around);
    for (size_t i = 0; i + 1 < outline.size(); i++) {
        const Point own = leans(i);
        // Round where it hardly bends, an edge elsewhere.
        const auto joined = [&](size_t neighbour) {
            const Point next = leans(neighbour);
            // 0.75 is a bend of about 41°. The 45° slopes at the ends of an even rod reach 0.71
            // and so keep their edge.
            return own.dot(next) > 0.75 ? (own + next).direction() : own;
        };
        // Each stretch lays two rings of its own, so that corners at one spot can face two ways at
        // an edge.
        const uint32_t near = ring(outline[i], i > 0 ? joined(i - 1) : own);
        const uint32_t far = ring(outline[i + 1], i + 2 < outline.size() ? joined(i + 1) : own);
        for (uint32_t a = 0; a < step; a++) {
            const uint32_t b = (a + 1) % step;
            _triangle(near + a, near + b, far + a);
            _triangle(far + a, near + b, far + b);
        }
    }
    for (const size_t end : {size_t{0}, outline.size() - 1}) {
        // An end on the axis has no hole to close, and an outline that returns to its start has no
        // end.
        if (outline[end].y <= 0 || outline.front() == outline.back())
            continue;
        const Point out = {end == 0 ? -1.0 : 1.0, 0};
        // Laid anew, because the rim already there faces as the side does and would make the cap
        // look round.
        const uint32_t rim = ring(outline[end], out);
        const uint32_t middle =
            _corner(from + way * static_cast<float>(outline[end].x), way * static_cast<float>(out.x));
        for (uint32_t a = 0; a < step; a++)
            _triangle(middle, rim + a, rim + (a + 1) % step);
    }
}

void Solids::board(std::vector<Point> outline, float thick, float bevel) {
    // ears and the outward ways below both count on counter-clockwise.
    if (area(outline) < 0)
        std::ranges::reverse(outline);
    const size_t count = outline.size();
    std::vector<Point> ways(count), inner(count);
    for (size_t i = 0; i < count; i++) {
        const Point before = (outline[i] - outline[(i + count - 1) % count]).direction();
        const Point after = (outline[(i + 1) % count] - outline[i]).direction();
        const Point out = {before.y + after.y, -before.x - after.x};
        // Where the outline turns straight back the two normals cancel out, and that of the edge
        // before is taken.
        ways[i] = out.length() < 0.1 ? Point{before.y, -before.x} : out.direction();
        // At a square corner this is 0.71, and 0.2 / 0.71 = 0.28 along the diagonal lies 0.2 from
        // both edges. The 0.5 keeps spikes from moving by more than twice the bevel.
        const double sharp = std::max(0.5, std::abs(ways[i].dot({before.y, -before.x})));
        inner[i] = outline[i] - ways[i] * (bevel / sharp);
    }
    const auto spot = [](Point point, float z) {
        return Spot3{static_cast<float>(point.x), static_cast<float>(point.y), z};
    };
    const auto triangles_of = ears(inner);
    for (const float side : {1.0f, -1.0f}) {
        const auto first = static_cast<uint32_t>(at.size());
        for (const Point point : inner)
            _corner(spot(point, side * thick), {0, 0, side});
        for (const auto& [a, b, c] : triangles_of)
            _triangle(first + a, first + b, first + c);
    }
    for (size_t i = 0; i < count; i++) {
        const size_t next = (i + 1) % count;
        const Point edge = (outline[next] - outline[i]).direction(), out = {edge.y, -edge.x};
        // Sides that go on in a curve look round.
        const auto faces = [&](size_t corner) { return spot(ways[corner].dot(out) > 0.92 ? ways[corner] : out, 0); };
        // An octagon's corners reach 0.924, just over the limit, and look round; a square's 0.71
        // leaves an edge.
        const Spot3 near = faces(i), far = faces(next);
        const float flat = thick - bevel;
        // Four rows from front to back: thick 1 and bevel 0.2 put them at z 1, 0.8, -0.8 and -1.
        // Each edge has its own corners, so that neighbours can face differently.
        const std::array<std::array<uint32_t, 2>, 4> rows = {{
            {_corner(spot(inner[i], thick), {0, 0, 1}), _corner(spot(inner[next], thick), {0, 0, 1})},
            {_corner(spot(outline[i], flat), near), _corner(spot(outline[next], flat), far)},
            {_corner(spot(outline[i], -flat), near), _corner(spot(outline[next], -flat), far)},
            {_corner(spot(inner[i], -thick), {0, 0, -1}), _corner(spot(inner[next], -thick), {0, 0, -1})},
        }};
        for (size_t row = 0; row < 3; row++) {
            _triangle(rows[row][0], rows[row + 1][0], rows[row][1]);
            _triangle(rows[row][1], rows[row + 1][0], rows[row + 1][1]);
        }
    }
}

void Solids::strip(std::span<const Spot3> points, float wide, Spot3 facing_way, float narrow) {
    uint32_t left = 0, right = 0;
    for (size_t i = 0; i < points.size(); i++) {
        // The last point goes on as the step before it, so a strip needs two points; an empty one
        // lays nothing. No step may run along `facing_way`, or it has no side.
        const Spot3 ahead = i + 1 < points.size() ? points[i + 1] - points[i] : points[i] - points[i - 1];
        const Spot3 side = unit(cross(ahead, facing_way));
        const float share = static_cast<float>(i) / static_cast<float>(points.size() - 1);
        // Squaring keeps it wide for long: with narrow 0.2 it still has 0.8 of its width halfway,
        // and 0.2 at the end.
        const float half = wide * (1 + (narrow - 1) * share * share);
        // Its edges look away a little, so that it seems round.
        const uint32_t a = _corner(points[i] - side * half, unit(facing_way - side * 0.6f));
        const uint32_t b = _corner(points[i] + side * half, unit(facing_way + side * 0.6f));
        // left and right still hold the corners of the point before, which the first point doesn't
        // have.
        if (i > 0) {
            _triangle(left, right, a);
            _triangle(a, right, b);
        }
        left = a;
        right = b;
    }
}

void Solids::sheet(Spot3 a, Spot3 b, Spot3 c, Spot3 d) {
    // Reckoned from a, b and c alone and given to all four, so d should lie in their plane.
    const Spot3 faces = unit(cross(b - a, c - a));
    // Prints are measured along the edges from a, so a pattern keeps its size in centimetres on a
    // sheet with square corners.
    const float wide = length(b - a), high = length(d - a);
    const uint32_t first = _corner(a, faces, {0, 0, 0});
    _corner(b, faces, {wide, 0, 0});
    _corner(c, faces, {wide, high, 0});
    _corner(d, faces, {0, high, 0});
    _triangle(first, first + 1, first + 2);
    _triangle(first, first + 2, first + 3);
}
