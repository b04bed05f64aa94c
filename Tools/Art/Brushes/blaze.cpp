// What burns, bursts and crackles: frames side by side, in few tones and without outlines, white-hot in the middle.
//   of       "fire", "blast", "smoke", "plume", "arc", "flash" or "burst"
//   size     [width, height] of a frame;  frames  how many (1);  seed  another of the same kind
//   colours  from the coolest to the hottest
#include <cmath>
#include <vector>

#include "Platform/Core/number.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/noise.h"
#include "Tools/Art/pencil.h"

namespace {

// What a painter gets for one frame: an image of its own, so it draws from x 0 on and never sees
// the neighbours, and the place in the motion. Fire, blast and burst move by `share`, arc by
// `number`; smoke, plume and flash use neither, so their frames are all alike. paint_blaze fills
// the fields by position, so their order matters.
struct Frame {
    Image& picture;
    int width, height;
    // Of the whole motion, 0 to 1.
    double share;
    int number;
    uint32_t seed;
    const Value& colours;

    // The hotter, the nearer to the last colour; nothing below 0.
    void heat(int x, int y, double heat) const {
        if (heat <= 0)
            return;
        const auto count = static_cast<int>(colours.size());
        // With 4 colours a heat of 0.6 gives 2.4 and so the third; 1 and more would fall behind
        // the list and are held at the last.
        const int tone = std::clamp(static_cast<int>(heat * count), 0, count - 1);
        picture.set(x, y, pixel(Colour::from_hex(colours[tone].text())));
    }
};

// `more` shifts the seed, so that a coarse and a fine pattern at the same place have nothing to do
// with each other.
double soft(const Frame& frame, double x, double y, double wide, double high, uint32_t more = 0) {
    return Patches{.width = wide, .height = high, .across = 64, .down = 6, .seed = frame.seed + more}.at(x, y);
}

// Five tongues, of which the hottest wins. What moves in them climbs and comes again with the first frame.
void paint_fire(const Frame& f) {
    struct Tongue {
        double at, wide, high, sway;
    };
    constexpr Tongue TONGUES[] = {{0, 0.5, 1, 0.1},
                                  {-0.42, 0.3, 0.68, 0.14},
                                  {0.44, 0.28, 0.74, -0.12},
                                  {-0.16, 0.3, 0.9, -0.16},
                                  {0.22, 0.34, 0.86, 0.15}};
    // The pattern is 6 patches high, and the climb over the whole motion is just as much: at a
    // height of 60, patches of 10 and a climb of 60. The fine one has patches half as high and
    // passes twice. Another factor here must still be whole periods of both, or the loop jumps.
    const double patch = f.height / 6.0, climb = f.share * patch * 6;
    for (int y = 0; y < f.height; y++)
        for (int x = 0; x < f.width; x++) {
            const double up = 1 - (y + 0.5) / f.height, across = (x + 0.5) / f.width * 2 - 1;
            const double lick = soft(f, x, y + climb, f.width / 7.0, patch),
                         fine = soft(f, x, y + climb, 4, patch / 2, 7);
            double hottest = -1;
            for (const Tongue& tongue : TONGUES) {
                const double high = tongue.high * (0.72 + 0.4 * lick), rise = up / high;
                // Above the tip there is nothing. This also keeps the root and the division by
                // `wide` below sound.
                if (rise >= 1)
                    continue;
                // The sway is a full sine over `share`, so it closes with the loop; multiplied by
                // `rise`, it leaves the foot where it is. The first term draws the tips toward the
                // middle.
                const double lean =
                    tongue.at * (1 - 0.6 * rise) + tongue.sway * std::sin(TAU * (f.share + rise)) * rise;
                const double wide = tongue.wide * std::sqrt(1 - rise) * std::min(1.0, 0.55 + 2.2 * rise);
                // On its axis a tongue has 1.25 at the foot and falls toward 0.4 at the tip; at
                // `wide` from the axis it is 0, and beyond that negative, which heat() leaves
                // empty.
                hottest = std::max(hottest, (1 - std::abs(across - lean) / wide) * (1.25 - 0.85 * rise));
            }
            // The fine pattern takes away at most 0.13 at the ground but 0.55 at the top, so
            // flames fray upward and stay whole below.
            f.heat(x, y, hottest - 0.42 * (1 - fine) * (0.3 + up));
        }
}

// Rises from the ground, which lies at half its height: rays and clods of earth, a ball of fire that rolls upward and
// goes out as lit smoke that tears, and dust that runs along the ground.
void paint_blast(const Frame& f) {
    // SMOKE is how many of the coolest colours are kept for smoke and earth; fire takes those
    // above.
    constexpr int BALLS = 11, DUST = 9, RAYS = 19, SMOKE = 3;
    struct Ball {
        Point at;
        double radius, hot;
    };
    struct Ray {
        Point way;
        double from, to, wide;
    };
    // Depends on the piece and the quality asked for, not on the frame: so each ball and ray keeps
    // its character through the whole motion. Each quality needs a number of its own.
    const auto chance = [&f](int i, int what) { return speck(i, what, f.seed); };
    // Fast at first, then slower: half the way is done after a quarter of the time.
    const double grown = std::sqrt(f.share);
    std::vector<Ball> balls = {{{0, 0.16 + 0.6 * f.share}, 0.3 + 0.2 * f.share, 1.1}};
    for (int i = 0; i < BALLS; i++) {
        const double far = 0.4 + 0.6 * chance(i, 1), large = 0.15 + 0.16 * chance(i, 2);
        const Point way = Point{1, 0}.turned(PI * (i + 0.2 + 0.6 * chance(i, 3)) / BALLS);
        balls.push_back({{way.x * (0.16 + 0.42 * grown) * far, 0.1 + way.y * (0.2 + 0.85 * grown) * far},
                         large * (0.75 + 0.7 * f.share),
                         1 - 0.3 * far});
    }
    // A heat of -1 can't be made up by depth and pattern, so dust is drawn in smoke's colours from
    // the first frame on.
    for (int i = 0; i < DUST; i++) {
        const double across = (i + chance(i, 4)) / DUST * 2 - 1;
        balls.push_back({{across * (0.3 + 0.55 * grown), 0.03 + 0.07 * chance(i, 5)},
                         (0.1 + 0.13 * chance(i, 6)) * (0.7 + 0.8 * grown),
                         -1});
    }
    std::vector<Ray> rays;
    for (int i = 0; i < RAYS; i++) {
        const double far = (0.45 + 1.1 * chance(i, 7)) * (0.55 + 0.7 * grown);
        // The inner end runs after the outer one until, from a share of about 0.41 on, only the
        // last tenth of the ray is left.
        rays.push_back({Point{1, 0}.turned(PI * (0.06 + 0.88 * (i + chance(i, 8)) / RAYS)),
                        far * std::min(0.9, 2.2 * f.share), far, 0.035 + 0.05 * chance(i, 9)});
    }
    const auto tones = static_cast<double>(f.colours.size());
    for (int y = 0; y < f.height; y++)
        for (int x = 0; x < f.width; x++) {
            const double half = f.width / 2.0;
            // Both axes are measured in half widths, so balls stay round in a frame that isn't
            // square; y points up, with 0 at the ground.
            const Point at{(x + 0.5) / half - 1, (f.height / 2.0 - y - 0.5) / half};
            const double lumps = soft(f, x, y + f.share * 20, 9, 9), fine = soft(f, x, y + f.share * 20, 4, 4, 3);
            // Between it and the ground one sees here and there.
            if (at.y < 0.13 * soft(f, x, 0, 4, 5, 9) - 0.03)
                continue;
            double deep = 0, hot = 0, lit = 0;
            for (const Ball& ball : balls) {
                const Point off = (at - ball.at) / (ball.radius * (0.82 + 0.4 * lumps));
                const double its = 1 - off.length();
                // Only the ball in which the point lies deepest counts, and it alone gives heat
                // and light. As `deep` begins at 0, balls that don't reach the point drop out here
                // too.
                if (its <= deep)
                    continue;
                deep = its;
                hot = ball.hot;
                lit = 0.5 + 0.5 * (0.9 * off.y - 0.4 * off.x);
            }
            // It tears from its edge.
            const bool is_torn = f.share > 0.45 && fine * (0.35 + deep) < (f.share - 0.45) * 1.1;
            if (deep > 0 && !is_torn) {
                const double heat = hot + 0.6 * deep + 0.4 * (fine - 0.5) - 1.7 * f.share;
                // With 8 colours, a heat above 3/8 burns. Anything cooler is shaded by `lit`,
                // squeezed into the first three colours; its lower bound keeps it above 0, or
                // heat() would leave holes in the smoke.
                f.heat(x, y,
                       heat * tones > SMOKE ? heat : std::clamp(lit + 0.7 * (fine - 0.5), 0.02, 0.98) * SMOKE / tones);
                continue;
            }
            for (const Ray& ray : rays) {
                const double along = at.dot(ray.way), rest = 1 - along / ray.to;
                if (along < ray.from || rest < 0 ||
                    std::abs(at.cross(ray.way)) > ray.wide * (0.25 + rest) * (0.6 + 0.8 * fine))
                    continue;
                // First they glow, then they are earth.
                f.heat(x, y, f.share < 0.2 ? 0.5 + 0.5 * rest : (0.2 + 0.6 * fine) * SMOKE / tones);
                break;
            }
        }
}

// Light where it is thick: to be tinted.
void paint_smoke(const Frame& f) {
    for (int y = 0; y < f.height; y++)
        for (int x = 0; x < f.width; x++) {
            const Point from{(x + 0.5) / f.width * 2 - 1, (y + 0.5) / f.height * 2 - 1};
            const double lumps = soft(f, x, y, f.width / 5.0, f.width / 5.0), fine = soft(f, x, y, 5, 5, 5);
            // From a thickness of 0.3 on no speck can remove a pixel; at 0.15 about half of them
            // go.
            const double thick = 1 - from.length() / (0.66 + 0.4 * lumps);
            // Loose at its edge.
            if (thick <= 0 || thick * 3 < speck(x, y, f.seed) * 0.9)
                continue;
            const double lit = 0.5 - 0.35 * (from.x * 0.5 + from.y * 0.8) + 0.5 * (fine - 0.5);
            f.heat(x, y, std::clamp(lit, 0.01, 0.99));
        }
}

// A length of a rising column, to be tinted. Several of them over each other are one: so it begins and ends as air.
void paint_plume(const Frame& f) {
    constexpr int STEPS = 6;
    for (int y = 0; y < f.height; y++)
        for (int x = 0; x < f.width; x++) {
            const double up = 1 - (y + 0.5) / f.height, across = (x + 0.5) / f.width * 2 - 1;
            const double lumps = soft(f, x, y, f.width / 4.0, f.width / 3.0), fine = soft(f, x, y, 6, 6, 5);
            // Taken at x 0 for the whole row, so the column bends as one instead of being torn
            // sideways.
            const double bend = 0.7 * (soft(f, 0, y, 8, f.width / 1.5, 9) - 0.5);
            const double side = (across - bend) / (0.3 + 0.35 * up + 0.25 * (lumps - 0.5));
            const double ends = std::min(1.0, 3 * up) * std::min(1.0, 2 * (1 - up));
            const double thick = (1 - side * side) * ends * (0.35 + 0.9 * lumps);
            // The speck decides between two steps: a thickness of 0.4 makes 2.4, which becomes 3
            // in about four of ten pixels and 2 in the others.
            const double step = std::floor(thick * STEPS + speck(x, y, f.seed)) / STEPS;
            if (step <= 0)
                continue;
            f.heat(x, y, std::clamp(0.5 - 0.35 * side + 0.9 * (fine - 0.5), 0.01, 0.99));
            // heat() has just set the colour, which the clamp above guarantees; only then can its
            // opacity be changed.
            Pixel here = f.picture.at(x, y);
            here.a = static_cast<uint8_t>(255 * std::min(0.85, step));
            f.picture.set(x, y, here);
        }
}

void bolt(const Frame& f, Point from, Point to, double jag, int forks, uint32_t seed) {
    constexpr int PARTS = 7;
    // As long as the way itself, so `jag` is a share of the length: 0.55 throws a joint aside by
    // at most 0.275 of it.
    const Point aside{-(to - from).y, (to - from).x};
    Point last = from;
    for (int i = 1; i <= PARTS; i++) {
        const double share = static_cast<double>(i) / PARTS;
        // The last joint isn't moved, so the bolt ends exactly at `to`.
        const double off = i == PARTS ? 0 : (speck(i, static_cast<int>(seed), f.seed) - 0.5) * jag;
        const Point next = from + (to - from) * share + aside * off;
        pencil::line(f.picture, last, next, forks > 0 ? 2 : 1,
                     pixel(Colour::from_hex(f.colours[forks > 0 ? 2 : 1].text())));
        // Forks leave within 1.2 radians to either side, 0.42 as long. Each has one fork less to
        // give, which ends the recursion; the last ones are thin and in the second colour.
        if (forks > 0 && speck(i, static_cast<int>(seed) + 9, f.seed) > 0.45)
            bolt(f, next, next + (to - from).turned(speck(i, 3, f.seed + seed) * 2.4 - 1.2) * 0.42, 0.5, forks - 1,
                 seed * 7 + static_cast<uint32_t>(i));
        last = next;
    }
}

// Threads of light from the middle, other ones in each frame, with a faint shine around them.
void paint_arc(const Frame& f) {
    const Point middle{f.width / 2.0, f.height / 2.0};
    const auto turn = static_cast<double>(f.number) * 1.7;
    for (int i = 0; i < 3; i++)
        bolt(f, middle, middle + Point{f.width * 0.46, 0}.turned(turn + i * TAU / 3 + speck(i, f.number, f.seed)), 0.55,
             2, static_cast<uint32_t>(f.number * 31 + i));
    // Gathered apart, because the loop looks for lit neighbours in the picture: shine drawn there
    // at once would breed more shine.
    Image shine(f.width, f.height);
    for (int y = 0; y < f.height; y++)
        for (int x = 0; x < f.width; x++)
            for (const auto& [dx, dy] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {2, 0}, {-2, 0}, {0, 2}, {0, -2}})
                if (f.picture.at(x, y).a == 0 && f.picture.at(x + dx, y + dy).a > 0 && (x + y) % 2 == 0)
                    shine.set(x, y, pixel(Colour::from_hex(f.colours[0].text())));
    f.picture.blend(shine, 0, 0);
}

// Burning powder that is gone at once: a ragged ball with tongues of all lengths.
void paint_flash(const Frame& f) {
    constexpr int TONGUES = 13;
    for (int y = 0; y < f.height; y++)
        for (int x = 0; x < f.width; x++) {
            const Point from{(x + 0.5) / f.width * 2 - 1, (y + 0.5) / f.height * 2 - 1};
            const double lumps = soft(f, x, y, f.width / 7.0, f.width / 7.0), fine = soft(f, x, y, 3, 3, 5);
            double heat = 1.4 - from.length() / (0.16 + 0.12 * lumps);
            for (int i = 0; i < TONGUES; i++) {
                const Point way = Point{1, 0}.turned(TAU * (i + 0.8 * speck(i, 1, f.seed)) / TONGUES);
                // The power makes most tongues short and few long, between 0.4 and 0.98 of the
                // half frame.
                const double rest = 1 - from.dot(way) / (0.4 + 0.58 * std::pow(speck(i, 2, f.seed), 1.6));
                const double wide = 0.13 + 0.12 * speck(i, 3, f.seed);
                // Below 1 means on the tongue's own side of the middle; without that it would also
                // grow backward.
                if (rest > 0 && rest < 1)
                    heat = std::max(heat, 0.2 + rest - std::abs(from.cross(way)) / (wide * (0.25 + rest)));
            }
            f.heat(x, y, heat - 0.3 * (1 - fine) * std::min(1.0, 2 * from.length()));
        }
}

// Sparks that fly apart: white, to be tinted.
void paint_burst(const Frame& f) {
    const Point middle{f.width / 2.0, f.height / 2.0};
    for (int i = 0; i < 15; i++) {
        const double angle = TAU * (i + speck(i, 1, f.seed)) / 15, fast = 0.55 + 0.45 * speck(i, 2, f.seed);
        // The small addition lets sparks show in the first frame, when `share` is 0. The tail
        // catches up with the head, so they shorten as they fly.
        const double to = f.width * 0.48 * fast * std::sqrt(f.share + 0.08), from = to * (0.2 + 0.75 * f.share);
        const Point way = Point{1, 0}.turned(angle);
        // Slow sparks go out first: one of 0.55 at a share of about 0.58.
        if (fast > f.share * 0.95)
            pencil::line(f.picture, middle + way * from, middle + way * to, f.share < 0.4 ? 2 : 1,
                         pixel(Colour::from_hex(f.colours[i % 3].text())));
    }
    // Gone at a share of about 0.56.
    const double core = f.width * 0.2 * (1 - 1.8 * f.share);
    if (core > 0)
        pencil::oval(f.picture, middle, core, core, pixel(Colour::from_hex(f.colours[2].text())));
}

struct Kind {
    std::string_view name;
    void (*paint)(const Frame&);
};
// A new kind needs its painter above and a row here; paint_blaze finds it by name.
constexpr Kind KINDS[] = {{"fire", paint_fire}, {"blast", paint_blast}, {"smoke", paint_smoke}, {"plume", paint_plume},
                          {"arc", paint_arc},   {"flash", paint_flash}, {"burst", paint_burst}};

Image paint_blaze(const Value& row, Materials&) {
    const auto kind = std::ranges::find(KINDS, row["of"].view(), &Kind::name);
    if (kind == std::end(KINDS))
        throw Fault("nothing burns like that");
    const int width = static_cast<int>(row["size"][0].whole(64)), height = static_cast<int>(row["size"][1].whole(64));
    const int frames = static_cast<int>(row["frames"].whole(1));
    Image all(width * frames, height);
    for (int i = 0; i < frames; i++) {
        Image one(width, height);
        // Of 4 frames the shares are 0, 0.25, 0.5 and 0.75. It never gets to 1, which would show a
        // loop's first frame twice; a single frame shows the beginning.
        kind->paint({one, width, height, static_cast<double>(i) / frames, i, static_cast<uint32_t>(row["seed"].whole()),
                     row["colours"]});
        all.copy(one, i * width, 0);
    }
    return all;
}

const Brush blaze("blaze", paint_blaze);

}
