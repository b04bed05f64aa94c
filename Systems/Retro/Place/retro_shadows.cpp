/*
 * Flattens what was built or grown into one picture of the ground and gives it to the place as its
 * mask. `paint` sets the scale and the picture, lays the roads, then runs meshes and trees through
 * `_fill`, walls and paths through `_spread`, and scorches and lawns through `_burn` and `_sow`.
 * These helpers share `_picture` and `_pixels`, so both must be set before one is called. Shadow
 * goes into green, dirt into blue, paths into red and grass into alpha; a scorch takes green and
 * blue.
 */
#include "Systems/Retro/Place/retro_shadows.h"

#include "Platform/Scene/work.h"
#include "Systems/Retro/Place/retro_ground.h"

namespace {

// Where the shadow of a point one metre high falls.
constexpr Point FALL{0.73, -1.05};
// Lower things lie on the ground; what is higher throws its shadow out of sight.
constexpr double LOWEST = 0.25, HIGHEST = 30;
// Pixels in a metre, pixels along the longer side, and the metres beyond which one pixel a metre
// must do. A place 100 m long gets 8, one of 240 m gets 1800 / 240 = 7.5.
constexpr double FINEST = 8, WIDEST = 1800, LAND = 300;
constexpr uint8_t FULL = 255, THIN = 150, LEAVES = 170;
// Metres within which a shadow ends: the ground dots what is neither light nor dark.
constexpr double SOFT = 0.3;
// Bare soil, but no road.
constexpr uint8_t TRODDEN = 120;

Point fallen(Point3 at) {
    // A post of 2 m ends its shadow 1.46 along x and -2.1 along y; a mast of 40 m throws no
    // farther than one of 30.
    return at.ground() + FALL * std::min(at.y, HIGHEST);
}

// Along a row or a column, whose pixels lie so far apart: each becomes the mean of so many neighbours to both sides.
void soften(Pixel* line, int count, int apart, int reach) {
    // The sums are taken before the first write, or means already stored would flow into their
    // neighbours.
    std::vector<int> sums(static_cast<size_t>(count) + 1);
    for (int i = 0; i < count; i++)
        sums[static_cast<size_t>(i) + 1] = sums[static_cast<size_t>(i)] + line[i * apart].g;
    for (int i = 0; i < count; i++) {
        // At the ends the window shrinks and the divisor with it: with a reach of 2 the first
        // pixel is the mean of three.
        const int from = std::max(0, i - reach), to = std::min(count, i + reach + 1);
        line[i * apart].g =
            static_cast<uint8_t>((sums[static_cast<size_t>(to)] - sums[static_cast<size_t>(from)]) / (to - from));
    }
}

std::vector<Image> finished(Image mask, int reach) {
    for (int y = 0; reach > 0 && y < mask.height(); y++)
        soften(mask.pixels() + y * mask.width(), mask.width(), 1, reach);
    // Columns work on what the rows left. At one pixel a metre the reach rounds to 0 and neither
    // pass runs.
    for (int x = 0; reach > 0 && x < mask.width(); x++)
        soften(mask.pixels() + x, mask.height(), mask.width(), reach);
    return with_smaller(std::move(mask));
}

}

// The lists are walked by reference across the waits, so whatever throws a shadow must be added
// before this starts: growing a list could move it under its loop.
Task<> RetroShadows::paint() {
    constexpr int AT_ONCE = 200;
    const Size size = _place.m(_place.room["size"]).ground();
    if (!_place.ground->has_mask())
        co_return;
    // Whole lands would need too large a picture: there only the roads count.
    const double longest = std::max(size.x, size.y);
    _pixels = longest > LAND ? 1 : std::min(FINEST, WIDEST / longest);
    _picture = Image(static_cast<int>(size.x * _pixels), static_cast<int>(size.y * _pixels));
    co_await _kit.slice();
    int count = 0;
    for (int row = 0; row < _picture.height(); row++) {
        if (row % 32 == 0)
            co_await _kit.slice();
        _place.ground->lay_roads(_picture, row);
    }
    for (const Mesh& mesh : _meshes)
        for (const Mesh::Part& part : mesh.parts()) {
            const uint8_t dark = part.finish.look().cover == Cover::cut ? THIN : FULL;
            for (size_t i = 0; i + 2 < part.triangles.size(); i += 3) {
                if (count++ % AT_ONCE == 0)
                    co_await _kit.slice();
                _fill(part.triangles[i].place(), part.triangles[i + 1].place(), part.triangles[i + 2].place(), dark);
            }
        }
    for (const Point3 tree : _blots) {
        if (count++ % 20 == 0)
            co_await _kit.slice();
        // A crown as four triangles.
        const Point3 middle = tree + Point3{0, -tree.y * 0.4, 0};
        // A tree of 10 m has its crown 4 m wide at 6 m, pointed at 10 m and closed at 2 m.
        const double half = tree.y * 0.2;
        const Point3 left = middle - Point3{half, 0, 0}, right = middle + Point3{half, 0, 0},
                     foot{tree.x, tree.y * 0.2, tree.z};
        _fill(left, tree, right, LEAVES);
        _fill(left, right, foot, LEAVES);
    }
    for (const RetroKit::Verge& verge : _kit.verges) {
        if (count++ % 20 == 0)
            co_await _kit.slice();
        _spread(verge.from, verge.to, verge.both ? 0.3 : 0.6, &Pixel::b, FULL);
    }
    for (const auto& [from, to] : _paths) {
        co_await _kit.slice();
        _spread(from, to, 1.1, &Pixel::r, TRODDEN);
    }
    for (const Rect& scorch : _scorches) {
        co_await _kit.slice();
        _burn(scorch);
    }
    for (const Rect& lawn : _lawns) {
        co_await _kit.slice();
        _sow(lawn);
    }
    co_await _kit.slice();
    // The picture is moved out and `_picture` left empty, so drawing has to be over by now. At 8
    // pixels a metre the reach is 2.4, rounded to 2.
    _place.ground->set_mask(
        Picture(co_await work(finished, std::exchange(_picture, {}), static_cast<int>(std::lround(SOFT * _pixels)))));
    _meshes.clear();
    _paths.clear();
}

void RetroShadows::_burn(const Rect& scorch) {
    const Point middle = scorch.center() * _pixels, half = scorch.size() * (_pixels / 2);
    for (int y = std::max(0, static_cast<int>(middle.y - half.y));
         y < std::min<double>(_picture.height(), middle.y + half.y); y++)
        for (int x = std::max(0, static_cast<int>(middle.x - half.x));
             x < std::min<double>(_picture.width(), middle.x + half.x); x++) {
            const Point away{(x + 0.5 - middle.x) / half.x, (y + 0.5 - middle.y) / half.y};
            // A ragged edge: tongues of fire ran out to all sides.
            const double reach = 0.84 + 0.16 * std::sin(5 * std::atan2(away.y, away.x) + middle.x);
            // The edge wavers between 0.68 and 1 of the ellipse. Heat is full up to about 0.41 of
            // the way there; at half the way it is 0.85, stored as 216.
            const double heat = std::clamp(1.7 * (1 - away.length() / reach), 0.0, 1.0);
            _darken(x, y, &Pixel::b, static_cast<uint8_t>(heat * FULL));
            _darken(x, y, &Pixel::g, static_cast<uint8_t>(heat * FULL));
        }
}

void RetroShadows::_sow(const Rect& lawn) {
    // Written outright, since grass is the lower alpha and `_darken` would keep the higher one.
    constexpr uint8_t SOWN = 127;
    const int left = std::max(0, static_cast<int>(lawn.x * _pixels)),
              right = std::min(_picture.width(), static_cast<int>(lawn.right() * _pixels)),
              bottom = std::min(_picture.height(), static_cast<int>(lawn.bottom() * _pixels));
    for (int y = std::max(0, static_cast<int>(lawn.y * _pixels)); y < bottom; y++)
        for (int x = left; x < right; x++)
            _picture.pixels()[y * _picture.width() + x].a = SOWN;
}

// The stronger value stays, so overlapping shadows do not add up: 150 on 255 leaves 255. Nothing
// is checked here; callers clip x and y to the picture.
void RetroShadows::_darken(int x, int y, uint8_t Pixel::*channel, uint8_t least) {
    Pixel& pixel = _picture.pixels()[y * _picture.width() + x];
    pixel.*channel = std::max(pixel.*channel, least);
}

void RetroShadows::_fill(Point3 a, Point3 b, Point3 c, uint8_t dark) {
    if (std::max({a.y, b.y, c.y}) < LOWEST)
        return;
    std::array<Point, 3> at = {fallen(a) * _pixels, fallen(b) * _pixels, fallen(c) * _pixels};
    std::ranges::sort(at, {}, &Point::y);
    const int last = std::min(_picture.height() - 1, static_cast<int>(at[2].y));
    for (int y = std::max(0, static_cast<int>(std::ceil(at[0].y - 0.5))); y <= last; y++) {
        const double down = y + 0.5;
        // A level edge has no height to divide by. The clamp keeps a row just past a corner from
        // running on beyond it.
        const auto cross = [down](Point from, Point to) {
            return from.y == to.y ? from.x
                                  : from.x + (to.x - from.x) * std::clamp((down - from.y) / (to.y - from.y), 0.0, 1.0);
        };
        // One side is the long edge from first to last corner; the other changes edges at the
        // middle corner.
        const double far = cross(at[0], at[2]), near = down < at[1].y ? cross(at[0], at[1]) : cross(at[1], at[2]);
        const int end = std::min(_picture.width() - 1, static_cast<int>(std::max(far, near)));
        // What is thinner than a pixel shades only a part of it.
        const auto shade = static_cast<uint8_t>(dark * std::min(1.0, 2 * std::abs(far - near)));
        // A strip a quarter of a pixel wide gets half its shade, 127 of 255; from half a pixel on
        // it is full.
        for (int x = std::max(0, static_cast<int>(std::min(far, near) + 0.5)); x <= end; x++)
            _darken(x, y, &Pixel::g, shade);
    }
}

void RetroShadows::_spread(Point from, Point to, double reach, uint8_t Pixel::*channel, double most) {
    const Rect area = Rect(from, {}).with({to, {}}).grown(reach);
    const int right = std::min(_picture.width() - 1, static_cast<int>(area.right() * _pixels)),
              bottom = std::min(_picture.height() - 1, static_cast<int>(area.bottom() * _pixels));
    for (int y = std::max(0, static_cast<int>(area.y * _pixels)); y <= bottom; y++)
        for (int x = std::max(0, static_cast<int>(area.x * _pixels)); x <= right; x++) {
            // Measured in metres from the middle of the pixel. A path fades from 120 on its line
            // to 60 at 0.55 m and ends at 1.1 m.
            const double away = polygon::distance(Point{x + 0.5, y + 0.5} / _pixels, from, to);
            if (away >= reach)
                continue;
            _darken(x, y, channel, static_cast<uint8_t>((1 - away / reach) * most));
        }
}
