// street.h
// A village street for measuring and looking at the 3D view: some 100,000 triangles in 40 materials, 3,000 plants, 60
// figures, 32 lamps and a sky.
#pragma once
#include <vector>

#include "Platform/Core/random.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/model.h"
#include "Platform/Space/space_view.h"
#include "Platform/Space/sprite.h"

namespace street {

// Noise in one colour, with dark gaps between planks if plank is above 0. The same seed gives the
// same picture.
inline Picture grain(int width, int height, const Colour& colour, uint64_t seed, int plank = 0) {
    Random random(seed);
    Image image(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // Each row is plank pixels high, with joints every four times that, shifted by 37
            // pixels per row. With plank 8 and width 64, the joints are at x 0 and 32 in the first
            // row, at 27 and 59 in the second. The test for plank > 0 comes first because the
            // remainders would otherwise divide by zero.
            const bool gap = plank > 0 && (y % plank == 0 || (x + y / plank * 37) % (plank * 4) == 0);
            const auto shade = static_cast<float>(random.real(0.8, 1.1) * (gap ? 0.55 : 1));
            image.set(x, y, pixel({colour.r * shade, colour.g * shade, colour.b * shade, 1}));
        }
    return Picture(image);
}

inline Picture plant(uint64_t seed, bool tree) {
    Random random(seed);
    const int size = tree ? 128 : 32;
    Image image(size, size);
    // A ragged disc: pixels within 0.7 of the radius are filled for certain, and further out fewer
    // and fewer are.
    const auto blot = [&](double x, double y, double radius, const Colour& colour) {
        for (int py = static_cast<int>(y - radius); py <= y + radius; py++)
            for (int px = static_cast<int>(x - radius); px <= x + radius; px++)
                if (std::hypot(px - x, py - y) < radius * random.real(0.7, 1))
                    image.set(px, py, pixel(colour.darkened(static_cast<float>(random.real(0, 0.4)))));
    };
    if (tree) {
        image.fill({60, 40, 56, 72}, pixel(rgb(0x4a3b2c)));
        // Middles and radii are chosen so that the blots stay inside the 128 pixels: x from 8 to
        // 120, y from 0 to 96.
        for (int i = 0; i < 40; i++)
            blot(random.real(24, 104), random.real(16, 80), random.real(6, 16), rgb(0x5b6b3a));
    } else {
        // Each blade grows from the last row upwards and leans evenly. With foot 10, lean 6 and
        // tall 12, step 6 is at x 13, row 25. The ranges keep x below 32 and the tip inside the
        // picture.
        for (int i = 0; i < 14; i++) {
            const double foot = random.real(6, 26), lean = random.real(-6, 6), tall = random.real(12, 30);
            for (double t = 0; t < tall; t++)
                image.set(static_cast<int>(foot + lean * t / tall), size - 1 - static_cast<int>(t),
                          pixel(rgb(0x6d7a3f).darkened(static_cast<float>(random.real(0, 0.5)))));
        }
    }
    return Picture(image);
}

inline Picture figure(uint64_t seed) {
    Random random(seed);
    Image image(48, 96);
    // Only the coat differs between seeds. It is painted after the legs and so covers them where
    // they overlap.
    const Colour coat{static_cast<float>(random.real(0.2, 0.6)), static_cast<float>(random.real(0.2, 0.5)), 0.3f, 1};
    image.fill({14, 40, 8, 54}, pixel(rgb(0x2a2a30)));
    image.fill({26, 40, 8, 54}, pixel(rgb(0x33333a)));
    image.fill({10, 18, 28, 36}, pixel(coat));
    image.fill({16, 2, 16, 16}, pixel(rgb(0xc9a184)));
    return Picture(image);
}

// Triangles sorted by material, with the faces that houses and fences are made of.
class Builder {
public:
    // The place in the list is the material number that quad() takes. There must be at least one
    // finish, as quad() takes the remainder by their number.
    explicit Builder(std::vector<Finish> finishes) {
        for (const Finish& finish : finishes)
            _parts.push_back({finish, {}});
    }
    // The corners go clockwise as seen from outside, starting at the upper left: a and b are the
    // upper edge, c and d the lower. The normal comes from this order, so swapping corners turns
    // the face round.
    void quad(size_t material, Point3 a, Point3 b, Point3 c, Point3 d, double tile) {
        const Point3 out = (c - a).cross(b - a).direction();
        // tile is the length that one repeat of the picture covers: a wall 8 wide with tile 1.6
        // shows it 5 times. The pattern is anchored at the lower edge, where v is 1, and runs up
        // to 1 - high.
        const double wide = a.distance(b) / tile, high = a.distance(d) / tile;
        const Vertex3 corners[] = {
            {a, out, {0, 1 - high}}, {b, out, {wide, 1 - high}}, {c, out, {wide, 1}}, {d, out, {0, 1}}};
        // Two triangles, a b c and a c d, each with its own copies of the corners.
        for (const int corner : {0, 1, 2, 0, 2, 3})
            _parts[material % _parts.size()].triangles.push_back(corners[corner]);
    }
    // Without a lower side.
    void box(size_t material, Box3 box, double tile, bool top = true) {
        // least must be below most on each axis, or the faces would point inwards. The sides come
        // in the order front (+z), back, left, right.
        const Point3 &l = box.least, &m = box.most;
        quad(material, {l.x, m.y, m.z}, {m.x, m.y, m.z}, {m.x, l.y, m.z}, {l.x, l.y, m.z}, tile);
        quad(material, {m.x, m.y, l.z}, {l.x, m.y, l.z}, {l.x, l.y, l.z}, {m.x, l.y, l.z}, tile);
        quad(material, {l.x, m.y, l.z}, {l.x, m.y, m.z}, {l.x, l.y, m.z}, {l.x, l.y, l.z}, tile);
        quad(material, {m.x, m.y, m.z}, {m.x, m.y, l.z}, {m.x, l.y, l.z}, {m.x, l.y, m.z}, tile);
        if (top)
            quad(material, {l.x, m.y, l.z}, {m.x, m.y, l.z}, {m.x, m.y, m.z}, {l.x, m.y, m.z}, tile);
    }
    Mesh mesh() const { return Mesh(_parts, "street"); }

private:
    std::vector<Mesh::Part> _parts;
};

// A house of planks or bricks with windows in frames, and a fence of pickets around its yard.
inline void add_house(Builder& builder, Random& random, Point3 at, size_t look) {
    // at is the middle of the house on the ground. look picks a set of materials: walls use look
    // itself, and the other parts add 5 to 35 to it, so looks 0 to 4 never share one and need 40
    // finishes.
    const double wide = random.real(7, 10), deep = random.real(6, 8), high = random.real(2.8, 5.6);
    const Box3 body{at - Point3{wide / 2, 0, deep / 2}, at + Point3{wide / 2, high, deep / 2}};
    const Point3 &l = body.least, &m = body.most;
    // No top, since the roof covers it.
    builder.box(look, body, 1.6, false);
    // The ridge is 2.4 above the walls and juts out 0.4 at both ends; the eaves end 0.2 below the
    // wall tops and 0.5 outside.
    const Point3 ridge_a{l.x - 0.4, m.y + 2.4, at.z}, ridge_b{m.x + 0.4, m.y + 2.4, at.z};
    builder.quad(look + 10, ridge_a, ridge_b, {m.x + 0.4, m.y - 0.2, m.z + 0.5}, {l.x - 0.4, m.y - 0.2, m.z + 0.5},
                 1.5);
    // The ridge ends are swapped here, so that this slope faces the back.
    builder.quad(look + 10, ridge_b, ridge_a, {l.x - 0.4, m.y - 0.2, l.z - 0.5}, {m.x + 0.4, m.y - 0.2, l.z - 0.5},
                 1.5);
    for (const double x : {l.x, m.x})
        builder.quad(look, {x, m.y + 2.4, at.z}, {x, m.y + 2.4, at.z}, {x, m.y, m.z}, {x, m.y, l.z}, 1.6);
    // Starts at the wall tops, inside the roof, and comes out 0.8 above the ridge.
    builder.box(look + 5, {{at.x - 0.4, m.y, at.z - 0.4}, {at.x + 0.4, m.y + 3.2, at.z + 0.4}}, 0.8);
    // along is a unit step to the right as seen from outside, and out points away from the wall;
    // with these, quad() gets its corners in the right order on all four walls. A pane is 1 wide
    // and 1.2 high, and 0.03 in front of the wall so that the two don't flicker through each
    // other.
    const auto window = [&](Point3 middle, Point3 along, Point3 out) {
        const Point3 half = along * 0.5, up{0, 0.6, 0}, face = out * 0.03;
        builder.quad(look + 20, middle - half + up + face, middle + half + up + face, middle + half - up + face,
                     middle - half - up + face, 1);
        const auto slat = [&](Point3 from, Point3 to) {
            const Point3 thick{0.05, 0.05, 0.05};
            // take_in() sorts out least and most, which box() needs, because along is negative on
            // two walls. The slat reaches further out than the pane.
            Box3 slat;
            slat.take_in(from - thick);
            slat.take_in(to + thick);
            slat.take_in(to + thick + out * 0.05);
            builder.box(look + 25, slat, 1);
        };
        slat(middle - half + up, middle + half + up);
        slat(middle - half - up, middle + half - up);
        slat(middle - half - up, middle - half + up);
        slat(middle + half - up, middle + half + up);
        slat(middle - up, middle + up);
    };
    // A row of windows fits if its upper edge stays at least 0.1 below the wall top. A house 2.8
    // high gets one row at 1.5, one of 5.6 a second at 4.
    for (double y = 1.5; y < high - 0.7; y += 2.5)
        for (double share : {0.2, 0.5, 0.8}) {
            window({l.x + wide * share, y, m.z}, {1, 0, 0}, {0, 0, 1});
            window({l.x + wide * share, y, l.z}, {-1, 0, 0}, {0, 0, -1});
            window({m.x, y, l.z + deep * share}, {0, 0, -1}, {1, 0, 0});
            window({l.x, y, l.z + deep * share}, {0, 0, 1}, {-1, 0, 0});
        }
    // Pickets stand 0.16 apart, so 87 of them make 13.92, nearly the 14 of a yard's side. Two
    // rails run the whole length.
    const auto fence = [&](Point3 from, Point3 way, int pickets) {
        for (int i = 0; i < pickets; i++) {
            const Point3 foot = from + way * (0.16 * i);
            builder.box(look + 30, {foot - Point3{0.05, 0, 0.015}, foot + Point3{0.05, random.real(1.2, 1.4), 0.015}},
                        1);
        }
        for (const double y : {0.4, 1.0}) {
            Box3 rail;
            rail.take_in(from + Point3{-0.02, y, -0.04});
            rail.take_in(from + way * (0.16 * pickets) + Point3{0.02, y + 0.08, 0.04});
            builder.box(look + 30, rail, 1);
        }
    };
    // The front and the left side of the yard.
    fence(at + Point3{-7, 0, 7}, {1, 0, 0}, 87);
    fence(at + Point3{-7, 0, -7}, {0, 0, 1}, 87);
    for (int i = 0; i < 12; i++) {
        // The front wall is at most 4 from the middle, so the boxes begin at least 0.5 before it.
        const Point3 foot = at + Point3{random.real(-6.5, 6.5), 0, random.real(4.5, 6.5)};
        const double size = random.real(0.3, 0.9);
        builder.box(look + 35, {foot, foot + Point3{size, size, size}}, size);
    }
}

struct Size3 {
    // Rows of four, two on each side of the street.
    int houses = 40;
    int plants = 3000;
    int figures = 60;
    int lamps = 32;
};

// Fills the view; the camera stands in the street and looks along it.
inline void build(SpaceView& view, const Size3& size = {}) {
    // All draws for the layout come from this one generator in a fixed order, so each run gets the
    // same street. One more draw in add_house() would move everything placed after it, and results
    // could no longer be compared with earlier ones.
    Random random(7);
    const Colour base[] = {rgb(0x8a7a66), rgb(0x7d8a8c), rgb(0x9a5f4a), rgb(0x6f7a5c),
                           rgb(0xa39d8f), rgb(0x5e4a3a), rgb(0x4e5a66), rgb(0x7a6a8a)};
    std::vector<Finish> finishes;
    // The seed, size, colour and plank height all follow from i: 9 gives a picture 128 wide in the
    // second colour with planks of 8.
    for (uint64_t i = 0; i < 40; i++)
        finishes.push_back(Finish({.picture = grain(i % 3 == 0 ? 128 : 64, 64, base[i % 8], i, i % 2 ? 8 : 16)}));
    Builder builder(finishes);
    for (int i = 0; i < size.houses; i++) {
        // House 7 stands on the right in the outer row: x 31, z -10.
        const double side = i % 2 ? 1 : -1, row = i / 2 % 2 ? 31 : 14;
        add_house(builder, random, {side * row, 0, -15.0 * (i / 4) + 5}, static_cast<size_t>(i % 5));
    }
    Thing& world = view.world();
    // Only now, when the builder has the triangles of all houses; they go into the world as a
    // single model.
    world.add<Model>(builder.mesh());
    const Finish ground({.picture = grain(128, 128, rgb(0x6b6552), 99)});
    auto* floor = world.add<Model>(shapes::plane({400, 400}, 3).with(ground));
    floor->place = {0, 0, -80};

    for (uint64_t kind = 0; kind < 10; kind++) {
        const bool tree = kind < 4;
        const Finish look({.picture = plant(kind, tree), .cover = Cover::cut, .facing = Facing::upright, .lit = false});
        std::vector<Transform3> places;
        // With 3000 plants, four kinds of tree get 150 each and six kinds of grass 400 each, which
        // is 3000 again. Other numbers may lose a few to rounding.
        const int count = tree ? size.plants / 20 : size.plants * 4 / 30;
        for (int i = 0; i < count; i++) {
            const Point3 at{random.real(-60, 60), 0, random.real(-160, 20)};
            // Keeps grass off the street and trees behind the outer houses. A refused place is
            // drawn again, so the count is still met; for trees about two draws in three are
            // refused.
            if (std::abs(at.x) > (tree ? 40 : 4))
                places.push_back(Transform3::shift(at) *
                                 Transform3::scale(tree ? random.real(6, 11) : random.real(0.4, 0.8)));
            else
                i--;
        }
        // All plants of a kind share one quad. Its origin is the middle of the lower edge, where
        // the stalks start, so plants of any scale stand on the ground.
        auto* copies = world.add<Copies>(shapes::quad({1, 1}, {0.5, 1}).with(look));
        copies->set(std::move(places));
    }
    for (int i = 0; i < size.figures; i++) {
        auto* sprite =
            world.add<Sprite>(figure(static_cast<uint64_t>(i)), Point3{random.real(-5, 5), 0, random.real(-70, 0)});
        sprite->middle = {0.5, 1};
        sprite->set_height(1.8);
    }
    constexpr double ROWS[] = {-22, -5, 5, 22};
    for (int i = 0; i < size.lamps; i++) {
        // Lamps with odd numbers are set 10 further back than their neighbours: lamp 5 is at x -5,
        // z -28. Within a row they are 20 apart, so with a range of 13 their light overlaps.
        auto* lamp = world.add<PointLight>(Point3{ROWS[i % 4], 5, -20.0 * (i / 4) - 10.0 * (i % 2) + 2});
        lamp->colour = {1, 0.8f, 0.5f, 1};
        lamp->energy = 2.4;
        lamp->range = 13;
    }
    auto* sun = world.add<Sun>();
    sun->turn = {-0.66, -0.61, 0};
    sun->energy = 0.6;
    auto around = std::make_shared<Environment>();
    around->sky = Finish({.shader = "plain_sky"});
    around->ambient = {0.5f, 0.55f, 0.6f, 1};
    around->ambient_energy = 0.8;
    around->fog = rgb(0x8c999e);
    around->fog_density = 0.016;
    around->fog_on_sky = 0.12;
    view.set_environment(around);
    // At eye height just before the first houses, which begin around z 5 and go on towards
    // negative z.
    view.set_camera(world.add<Camera>(Point3{1, 1.7, 8}));
}

}
