/*
 * Draws effects that last one frame: lines and faint areas go into one sketch, pictures into a
 * pool of sprites that is reused from frame to frame. begin_frame empties the sketch and starts
 * the pool from its first sprite, each picture takes the next one, and end_frame hides the rest,
 * so drawing belongs between the two. The sketch must have been assembled before.
 */
#include "Systems/Retro/Place/retro_effect_batch.h"

#include "Platform/Core/number.h"
#include "Systems/Retro/Figures/retro_actor.h"

namespace {

constexpr int RING_PARTS = 48;
constexpr float AREA_ALPHA = 0.18f;

}

void retro_effect_batch::assemble() {
    _sketch = add<Sketch>();
}

void retro_effect_batch::begin_frame() {
    _sketch->clear();
    _used = 0;
}

void retro_effect_batch::end_frame() {
    for (size_t i = _used; i < _sprites.size(); i++)
        _sprites[i]->set_visible(false);
}

void retro_effect_batch::line(Point3 from, Point3 to, const Colour& colour) {
    _sketch->line(from, to, colour);
}

void retro_effect_batch::polygon(const Polygon& field, const Colour& colour) {
    // Wraps around, so that the last edge of the outline leads back to the first corner.
    const auto corner = [&](size_t i) { return at(field[i % field.size()]); };
    const auto triangles = polygon::triangles(field);
    if (triangles.empty())
        return;
    Colour faint = colour;
    faint.a *= AREA_ALPHA;
    for (const auto& [a, b, c] : triangles)
        _sketch->triangle(corner(static_cast<size_t>(a)), corner(static_cast<size_t>(b)),
                          corner(static_cast<size_t>(c)), faint);
    for (size_t i = 0; i < field.size(); i++)
        line(corner(i), corner(i + 1), colour);
}

void retro_effect_batch::ring(Point field, double radius, const Colour& colour, double inner) {
    const auto circle = [&](double its_radius) {
        // Part 48 is a full turn and closes the circle; each step is 7.5 degrees.
        const auto on_it = [&](int part) { return at(field + Point{its_radius, 0}.turned(part * TAU / RING_PARTS)); };
        for (int part = 0; part < RING_PARTS; part++)
            line(on_it(part), on_it(part + 1), colour);
    };
    circle(radius);
    if (inner >= 0)
        circle(inner);
}

void retro_effect_batch::sprite(const Picture& picture, Point3 place, double width, const Rect& part,
                                const Colour& tint) {
    if (!picture || _used == MOST_SPRITES)
        return;
    // Grows only when all are in use, so the pool gets as big as the fullest frame yet.
    if (_used == _sprites.size()) {
        _sprites.push_back(add<Sprite>());
        _sprites.back()->facing = Facing::fully;
    }
    Sprite* shown = _sprites[_used++];
    shown->picture = part.empty() ? picture : picture.part(part);
    shown->place = place;
    shown->tint = tint;
    shown->cover = tint.a < 1 ? Cover::blended : Cover::cut;
    shown->set_width(width);
    shown->set_visible(true);
}

void retro_effect_batch::effect(std::string_view name, int frame, Point3 place, double width, const Colour& tint) {
    const RetroSheet sheet = RetroActor::sheet("fx/fx_" + std::string(name));
    if (!sheet)
        return;
    // With 4 columns, frame 7 is row 1, column 3. Frames past the end stay in the last row but
    // still change columns.
    const int columns = std::max(1, static_cast<int>(sheet.form["columns"].whole(1)));
    const int row = std::clamp(frame / columns, 0, sheet.rows() - 1);
    sprite(sheet.picture, place, width, sheet.cell(row, (frame % columns + columns) % columns), tint);
}
