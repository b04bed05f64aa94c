/*
 * Makes signs out of two things: boards and posts, which go into the mesh batch, and letters,
 * which `label` adds to the place as a `Sign` of their own just before the board. The plate and
 * sign builders work out a size from the text, or keep a fixed one, then lay their surfaces in
 * small steps outwards. `wrap_words`, `fitting` and `pointer_line` build nothing; they give
 * callers the line breaks, scale and wording. Scales are metres for one unit of a text measured at
 * `LETTERS`.
 */
#include "Systems/Retro/Place/retro_signs.h"

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Space/sign.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Rooms/retro_furniture.h"

namespace {

constexpr double LETTERS = 64;
// Letters are kept in the pixels they were drawn in, two for each of the font's.
constexpr double DRAWN = 30;
constexpr Colour PALE{0.97f, 0.97f, 0.97f};

// To the right of someone who reads the sign: for a sign facing {0, 1} it is {1, 0}. Boards
// therefore run from minus to plus along it.
Point right_of(Point facing) {
    return {facing.y, -facing.x};
}

Finish post() {
    return RetroAssets::surface("sign_post", RetroAssets::WHITE, {0.45f, 0.45f, 0.45f});
}
Finish white() {
    return RetroAssets::surface("sign_white", RetroAssets::WHITE, {0.92f, 0.92f, 0.9f});
}

// The scale with which a text fills so much room.
double filling(std::string_view text, double width, double height) {
    const Font& font = RetroKit::sign_font();
    // Starts at 1 so that an empty text does not divide by zero.
    double widest = 1;
    const auto lines = text::split(text, "\n");
    for (const std::string_view line : lines)
        widest = std::max(widest, font.width(line, LETTERS));
    return std::min(width / widest, height / (static_cast<double>(lines.size()) * font.line_height(LETTERS)));
}

}

// The limits outrank the room: a text that would need 0.002 still gets 0.004 and runs past its
// width.
double RetroSigns::fitting(std::string_view text, double width, double height) {
    return std::clamp(filling(text, width, height), 0.004, 0.012);
}

void RetroSigns::board(RetroMeshBatch& batch, const Finish& finish, Point left, Point right, double low, double high) {
    const Size size = finish.look().picture ? finish.look().picture.size() : Size{1, 1};
    // The picture fills the height once and keeps its proportions along the wall: 256 by 64 pixels
    // on a board 0.5 m high repeat every 2 m.
    batch.wall(finish, left, right, low, high, {(high - low) * size.x / std::max(size.y, 1.0), high - low});
}

// Breaks between words only, so a word longer than the limit keeps a line to itself, and empty
// paragraphs drop out. With a limit of 4, "a bb cc" becomes "a bb" and "cc".
std::string RetroSigns::wrap_words(std::string_view text, size_t limit) {
    std::vector<std::string> lines;
    for (const std::string_view paragraph : text::split(text, "\n")) {
        std::string line;
        // A number stays with its sign.
        const std::string joined = text::replace(paragraph, "№ ", "№\u00a0");
        for (const std::string_view word : text::split(joined, " ")) {
            if (word.empty())
                continue;
            if (!line.empty() && text::length(line) + 1 + text::length(word) > limit)
                lines.push_back(std::exchange(line, {}));
            line += (line.empty() ? "" : " ") + std::string(word);
        }
        if (!line.empty())
            lines.push_back(line);
    }
    return text::replace(text::join(lines, "\n"), "\u00a0", " ");
}

// Letters show from one side only; a sign read from both needs two labels, as in `stop_sign`.
void RetroSigns::label(Point3 at, Point facing, std::string_view text, const Colour& colour, double scale, bool lit) {
    auto* sign = _place.add<Sign>(std::string(text),
                                  SignLook{.font = RetroKit::sign_font(),
                                           .size = DRAWN,
                                           .pixel = scale * LETTERS / DRAWN,
                                           .colour = colour,
                                           .outline = 0,
                                           .lit = lit,
                                           .both_sides = false,
                                           .shader = "retro_sign"},
                                  at);
    sign->turn.y = turn_to_face(facing);
}

void RetroSigns::road_plate(RetroMeshBatch& batch, Point at, Point facing, std::string_view text, double low) {
    constexpr double SCALE = 0.0034;
    size_t longest = 1;
    const auto lines = text::split(text, "\n");
    for (const std::string_view line : lines)
        longest = std::max(longest, text::length(line));
    // The width is estimated from the longest line at about 0.135 m a letter: seven letters give a
    // half of 0.61 and one post, eight give 0.68 and two.
    const double half = std::clamp(static_cast<double>(longest) * LETTERS * 0.62 * SCALE / 2 + 0.14, 0.42, 1.05);
    const double top = low + static_cast<double>(lines.size()) * LETTERS * 1.08 * SCALE + 0.18;
    // Front, blue field and letters stand 4, 5 and 7 cm out, since surfaces in one plane would
    // flicker through each other.
    const Point t = right_of(facing), front = at + facing * 0.04, back = at - facing * 0.01;
    const auto add_post = [&](Point middle) {
        batch.box(Rect(middle, {}).grown(0.045), 0, top + 0.06, RetroMeshBatch::sides(post(), {1, 1}));
    };
    if (half < 0.66) {
        add_post(at - facing * 0.03);
    } else {
        add_post(at - facing * 0.03 - t * (half - 0.14));
        add_post(at - facing * 0.03 + t * (half - 0.14));
    }
    board(batch, white(), front - t * half, front + t * half, low, top);
    retro_facade::snow_cap(batch, front - t * half, front + t * half, top);
    const Finish blue = RetroAssets::surface("sign_blue", RetroAssets::WHITE, {0.1f, 0.27f, 0.62f});
    const Point inner = t * (half - 0.04), before = front + facing * 0.01;
    board(batch, blue, before - inner, before + inner, low + 0.04, top - 0.04);
    // The ends are swapped, so this wall looks backwards.
    batch.wall(post(), back + t * half, back - t * half, low, top, {1, 1});
    // Letters fill their plate, to be read from afar.
    label(raised(front + facing * 0.03, (low + top) / 2), facing, text, PALE,
          std::clamp(filling(text, 2 * half - 0.2, top - low - 0.12), SCALE, 1.5 * SCALE));
}

void RetroSigns::stop_sign(RetroMeshBatch& batch, const Value& item) {
    const Point c = _place.m(item["point"]).ground();
    const Value& way = item["facing"];
    // Without two numbers for its facing the sign looks along {0, 1}.
    const Point n = (way.size() >= 2 ? Point{way[0].real(), way[1].real()} : Point{0, 1}).direction();
    batch.box(Rect(c, {}).grown(0.04), 0, 2.72, RetroMeshBatch::sides(post(), {1, 1}));
    for (const Point facing : {n, -n}) {
        const Point t = right_of(facing), on = c + facing * 0.05;
        batch.wall(RetroAssets::color(rgb(0xe3b929)), on - t * 0.3, on + t * 0.3, 2.12, 2.7, {1, 1});
        board(batch, white(), on - t * 0.36, on + t * 0.36, 1.86, 2.06);
        label(raised(on + facing * 0.02, 2.41), facing, "А", {0.08f, 0.07f, 0.06f}, 0.0075);
        label(raised(on + facing * 0.02, 1.96), facing, "ОСТАНОВКА", {0.1f, 0.12f, 0.2f}, 0.0017);
    }
}

void RetroSigns::shop_sign(RetroMeshBatch& batch, const DoorFace& face, double low, std::string_view title, bool red) {
    const std::string text = text::upper(title);
    // The wall has the last word, even below 1.6 m: eight letters ask for 3.42 m, but a span of 3
    // m leaves 2.6.
    const double width =
        std::min(std::clamp(static_cast<double>(text::length(text)) * 0.34 + 0.7, 1.6, 10.0), face.span - 0.4);
    const Point on = face.c + face.n * 0.06, half = face.t * (width / 2);
    const Finish board_finish = red ? RetroAssets::surface("sign_board_red", RetroAssets::WHITE, {0.32f, 0.12f, 0.1f})
                                    : RetroAssets::surface("sign_board", RetroAssets::WHITE, {0.12f, 0.2f, 0.32f});
    board(batch, board_finish, on - half, on + half, low, low + 0.75);
    retro_facade::snow_cap(batch, on - half, on + half, low + 0.75);
    // Long titles on short walls keep within their board.
    label(raised(on + face.n * 0.02, low + 0.39), face.n, text, {0.95f, 0.92f, 0.8f},
          std::min(0.013, (width - 0.2) / std::max(1.0, RetroKit::sign_font().width(text, LETTERS))));
}

void RetroSigns::room_sign(RetroMeshBatch& batch, Point at, Point n, double low, std::string_view title, bool red) {
    constexpr double HIGH = 0.5, SCALE = 0.0066;
    // Here the board follows the measured title, with 16 cm to spare at both ends, and the scale
    // stays fixed. Nothing holds it to the wall, so titles should be short.
    const double half = RetroKit::sign_font().width(title, LETTERS) * SCALE / 2 + 0.16;
    const Point on = at + n * 0.05, along = right_of(n) * half;
    const Finish paint = retro_furniture::fabric("paint", RetroAssets::color({0.9f, 0.9f, 0.9f}),
                                                 red ? Colour{0.68f, 0.2f, 0.16f} : Colour{0.16f, 0.38f, 0.5f});
    batch.wall(paint, on - along, on + along, low, low + HIGH, {1, 1});
    label(raised(on + n * 0.02, low + HIGH / 2), n, title, {0.93f, 0.9f, 0.78f}, SCALE, false);
}

std::string RetroSigns::pointer_line(const Value& item, Point at, const DoorFace& face) const {
    if (item["pointer"].size() < 2)
        return {};
    // `at` must be in the map's pixels like the pointer itself; metres come only with the factor
    // below, by default 32 pixels to one.
    const Point way = Point{item["pointer"][0].real(), item["pointer"][1].real()} - at;
    const double metres = way.length() * _place.scenes["meters_per_pixel"].real(0.03125);
    const Point looking = -face.n, right{-looking.y, looking.x};
    // Ahead means within about 44 degrees of the reader's view into the wall. What lies farther
    // round, even behind, goes to the side it is on.
    const char* arrow = way.direction().dot(looking) > 0.72 ? "↑" : way.dot(right) > 0 ? "→" : "←";
    // Rounded to tens, but never 0: 1500 pixels are 46.9 m and read 50, while 100 pixels are 3.1 m
    // and read 10.
    return worded("%s %d М", arrow, std::max<int64_t>(10, std::llround(metres / 10) * 10));
}
