#include "Tools/Art/Brushes/portrait/bust.h"

#include "Tools/Art/Solids/hats.h"
#include "Tools/Art/Solids/prints.h"

namespace {

// How near a place is to a line, 1 on it.
float near_line(Spot3 at, Spot3 from, Spot3 to, float wide) {
    const float x = to.x - from.x, y = to.y - from.y;
    const float share = std::clamp(((at.x - from.x) * x + (at.y - from.y) * y) / (x * x + y * y), 0.0f, 1.0f);
    const float dx = at.x - from.x - x * share, dy = at.y - from.y - y * share;
    return std::max(0.0f, 1 - std::sqrt(dx * dx + dy * dy) / wide);
}

}

Bust::Bust(Solids& solids, const Value& row, Materials& materials)
    : _solids(solids), _row(row), _materials(materials), _woman(row["woman"].boolean()), _wide(_woman ? 0.93f : 1) {
    _head = Stand().turned(_number("turn", 16), _number("nod"), _number("tilt"));
}

bool Bust::_has(std::string_view extra) const {
    return !_extra(extra).is_null();
}

const Value& Bust::_extra(std::string_view name) const {
    static const Value none;
    for (const Value& own : _row["extras"].items())
        if (own[0].view() == name)
            return own;
    return none;
}

void Bust::build() {
    _coat();
    _skull();
    const std::string_view hat = _row["hat"][0].view();
    if (!_has("gas_mask")) {
        _eyes();
        _brows();
        _beard();
    }
    _hair();
    if (!hat.empty()) {
        Stand place = _head.moved({0, -7.3f, -0.3f});
        for (Spot3& axis : place.axes)
            axis = axis * 1.07f;
        _solids.stand(place);
        add_hat(_solids, _row["hat"], 7.5f * _wide, 0.7f);
    }
    _extras();
}

void Bust::_skull() {
    const float fat = _number("fat"), age = _number("age"), jaw = _woman ? -0.9f : 0.35f + 0.8f * _number("jaw");
    const float nose = _number("nose", 1) * (_woman ? 0.84f : 1), smile = _number("smile"), w = _wide;
    Model clay(_materials);
    clay.of("skin");
    const auto melts = [](Solid& solid, float by) -> Solid& {
        solid.melts = by;
        return solid;
    };
    clay.ball({0, 3.6f, -1.2f}, {7.4f * w, 8.2f, 9.3f});
    melts(clay.ball({0, 4.4f, 3.2f}, {6.2f * w, 5.4f, 5.3f}), 2);
    melts(twin(clay.ball({4.1f * w, -2.2f, 3.6f}, {2.3f + 0.4f * fat, 1.8f + 0.3f * fat, 2.7f})), 3);
    melts(twin(clay.ball({3.6f * w, -5.2f, 1.9f}, {2.7f + 0.5f * fat, 3.8f, 3.6f})), 2.6f);
    melts(clay.ball({0, -4.2f, 3.4f}, {4.6f * w + 0.5f * fat, 5.4f, 4.8f}), 2);
    // Jaw and chin; a double one for those who eat well.
    melts(twin(clay.rod({(5.7f + 0.35f * jaw) * w + 0.5f * fat, -4.4f, -0.6f}, {2.2f + 0.35f * jaw, -9.7f, 4.9f},
                        1.9f + 0.4f * fat, 1.6f + 0.2f * jaw)),
          2.2f);
    melts(clay.ball({0, -9.9f, 5.9f}, {2 + 0.4f * jaw, 1.7f + 0.15f * jaw, 2}), 1.5f);
    if (fat > 0.3f)
        melts(clay.ball({0, -11.2f, 2.6f}, {4 + fat, 2 + fat, 3.4f}), 2);
    if (!_woman)
        melts(twin(clay.rod({1.2f, 1.9f, 7.5f}, {4.9f * w, 2, 5.7f}, 1 + 0.2f * _number("angry"), 0.9f)), 1.3f);
    melts(cut(twin(clay.ball({3.15f * w, 0.1f, 8.7f}, {2.1f, 1.35f, 1.75f}))), 1.2f);
    // The nose, from bridge to wings.
    const float tip = 9.7f + 0.8f * (nose - 1), hook = _number("hooked");
    melts(clay.rod({0, 1.4f, 7.6f}, {0, -1.2f, 8.7f + 0.8f * hook}, 0.7f * nose, 0.85f * nose), 1);
    melts(clay.rod({0, -1.2f, 8.7f + 0.8f * hook}, {0, -3.3f, tip}, 0.85f * nose, 1.05f * nose), 0.8f);
    melts(twin(clay.ball({1.15f * nose, -3.8f, 8.7f}, {0.85f * nose, 0.75f, 1})), 0.6f);
    // Mouth and lips; corners go up with a smile.
    melts(clay.ball({0, -6.5f, 5.7f}, {3.3f, 2.5f, 2.7f}), 1.8f);
    const float full = _woman ? 1.2f : 0.8f - 0.15f * age;
    melts(twin(clay.rod({0.3f, -6.3f, 8.15f}, {2.1f * w, -6.7f, 7.5f}, 0.45f * full, 0.2f)), 0.4f);
    melts(twin(clay.rod({0, -7.35f, 8.05f}, {1.8f * w, -7, 7.5f}, 0.55f * full, 0.2f)), 0.4f);
    melts(twin(clay.ball({7.35f * w, -0.8f, -1}, {0.8f, 3, 1.8f})), 0.4f);
    melts(cut(twin(clay.ball({8.2f * w, -0.4f, -0.4f}, {0.6f, 2, 1}))), 0.4f);
    melts(clay.rod({0, -8, -2}, {0, -21, -4}, (_woman ? 4.7f : 5.7f) + 0.6f * fat, (_woman ? 5.2f : 6.4f) + 0.6f * fat),
          2.4f);

    _solids.stand(_head);
    _first_skin = _solids.triangles.size();
    const size_t first_stuff = _solids.stuffs.size();
    _solids.melted(clay, 0.34f);
    _last_skin = _solids.triangles.size();

    const Colour skin = _solids.stuff(_row["skin"].text("skin")).colour.mixed(rgb(0xe8b088), 0.38f);
    const Colour red =
        _row.has("red_nose") ? Colour::from_hex(_row["red_nose"].text()) : skin.mixed(rgb(0xb8543c), 0.3f);
    const bool is_scarred = _row["scar"].boolean(), has_gap = _row["gap"].boolean(),
               has_gold = _row["gold_tooth"].boolean();
    const float angry = _number("angry"), tired = _number("tired");
    const Print face = [=](Spot3 at, Touch& touch) {
        touch.colour = skin;
        if (at.z < -3)
            return;
        at.x = std::abs(at.x) / w;
        // Blood shows on nose, cheeks and ears.
        const float rosy = std::max({1 - length(at - Spot3{0, -3, 10}) / 3.2f,
                                     0.9f - length(at - Spot3{4.6f, -3, 6.4f}) / 3.4f, at.x > 7.2f ? 0.4f : 0});
        if (rosy > 0.12f)
            touch.colour = skin.mixed(red, rosy > 0.45f ? 0.75f : 0.4f);
        // Lines of a life: beside nose and mouth, over the forehead, at the eyes.
        float lines = 0.16f * (0.3f + age) * near_line(at, {1.9f, -3.7f, 0}, {3.3f + 0.4f * smile, -6.6f, 0}, 0.34f);
        lines += 0.24f * angry * near_line(at, {0.6f, 1.4f, 0}, {0.75f, 3, 0}, 0.3f);
        lines += 0.2f * std::max(tired, age * 0.7f) * near_line(at, {2, -1.7f, 0}, {4.2f, -1.5f, 0}, 0.36f);
        if (age > 0.25f) {
            for (const float y : {4.4f, 5.6f, 6.8f})
                lines += 0.17f * age * near_line(at, {0, y, 0}, {3.6f, y + 0.3f, 0}, 0.26f);
            lines += 0.2f * age *
                     (near_line(at, {5, 0, 0}, {6.3f, 0.7f, 0}, 0.2f) +
                      near_line(at, {5, -0.5f, 0}, {6.3f, -0.9f, 0}, 0.2f));
        }
        touch.light -= lines;
    };
    const Colour lips = skin.mixed(_woman ? rgb(0xb04a40) : rgb(0x9a5040), _woman ? 0.62f : 0.42f);
    const Colour hair = _solids.stuff(_row["hair"].text("brown_hair")).colour.darkened(0.3f);
    const bool has_hair = !_row["cut"].view().starts_with("bald") && _row["hat"].is_null();
    const Print whole = [=, high = _forehead()](Spot3 at, Touch& touch) {
        face(at, touch);
        if (has_hair && _grows_hair(at, w, high))
            touch.colour = hair;
        if (at.z < 3)
            return;
        if (is_scarred && near_line(at, {3.4f, 3.4f, 0}, {5, -4.6f, 0}, 0.3f) > 0.2f)
            touch.colour = skin.mixed(rgb(0xe8b8a0), 0.7f);
        // Lips, the line between them, and what a smile shows.
        const float wide = (2.35f + 0.35f * smile) * w, x = at.x / wide, curve = 1 - x * x;
        const float line = -6.85f + (0.6f * smile + 0.05f) * x * x, open = smile > 0.7f ? 0.42f * curve : 0;
        if (curve < 0 || at.y > line + open + 0.62f * full * curve * (1 - 0.25f * std::exp(-x * x * 30)) ||
            at.y < line - open - 0.78f * full * curve)
            return;
        touch.colour = lips;
        if (std::abs(at.y - line) > std::max(open, 0.16f))
            return;
        touch.colour = open > 0.12f && at.y > line - 0.2f ? rgb(0xe9dfc8) : rgb(0x4c2822);
        if (open > 0.12f && has_gap && std::abs(at.x - 0.5f) < 0.4f)
            touch.colour = rgb(0x3a1c18);
        if (open > 0.12f && has_gold && std::abs(at.x + 0.9f) < 0.45f)
            touch.colour = rgb(0xe0b040);
    };
    for (size_t i = first_stuff; i < _solids.stuffs.size(); i++)
        _solids.stuffs[i] = {.colour = skin, .shine = 0.12f, .print = whole, .tender = 0.4f};
}

void Bust::_eyes() {
    _solids.stand(_head);
    const Colour skin = _solids.stuff(_row["skin"].text("skin")).colour.mixed(rgb(0xe8b088), 0.38f);
    const Colour iris = Colour::from_hex(_row["eyes"].text("#5f7f86"));
    const float tired = _number("tired"), angry = _number("angry"), smile = std::max(0.0f, _number("smile")),
                look = _number("look");
    const float turn = _number("turn", 16) / 45;
    for (const float side : {1.0f, -1.0f}) {
        const Spot3 middle = {side * 3.15f * _wide, 0, 6.55f};
        const bool is_woman = _woman;
        const Print eye = [=](Spot3 at, Touch& touch) {
            const float x = (at.x - middle.x) / 1.45f * side, y = at.y - middle.y + 0.1f * x, curve = 1 - x * x;
            const float large = is_woman ? 1.12f : 1;
            const float upper = (0.52f - 0.15f * tired - 0.12f * angry * (x < 0 ? 1.0f : 0)) * curve * large,
                        lower = -(0.4f - 0.14f * smile) * curve * large;
            touch.colour = skin;
            if (at.z < middle.z || curve < 0)
                return;
            if (y > upper || y < lower) {
                // Lashes above, a soft fold over them.
                if (y > upper && y < upper + (is_woman ? 0.3f : 0.2f))
                    touch.colour = rgb(0x2a1a14);
                else if (y > upper + 0.5f && y < upper + 0.7f)
                    touch.light -= 0.2f;
                else if (y < lower && y > lower - 0.16f)
                    touch.light -= 0.16f;
                return;
            }
            // Eyes look past the viewer a little less than the head does.
            const float ix = at.x - middle.x + 0.55f * turn - 0.5f * look, iy = at.y - middle.y - 0.02f,
                        away = std::sqrt(ix * ix + iy * iy);
            touch.colour = away < 0.3f ? rgb(0x14100e) : away < 0.68f ? iris : rgb(0xd8cebc);
            if (away > 0.56f && away < 0.72f)
                touch.colour = iris.darkened(0.45f);
            if (ix > -0.42f && ix < -0.1f && iy > 0.08f && iy < 0.38f)
                touch.colour = rgb(0xfdfbf2);
            // The upper lid's shadow.
            touch.light += y > upper - 0.2f ? -0.16f : 0.1f;
        };
        _solids.of(Stuff{.colour = skin, .print = eye, .tender = 0.4f});
        _solids.ball(middle, {1.62f, 1.5f, 1.5f}, 28);
    }
}

void Bust::_mask() {
    _solids.of(Stuff{.colour = rgb(0x565c52), .shine = 0.3f, .print = prints::worn()});
    const float w = 7.4f * _wide;
    const Ring face[] = {{{0, 8, 1}, w - 1.6f, 8.4f},
                         {{0, 3, 1.4f}, w + 0.4f, 9.2f},
                         {{0, -3, 1.8f}, w - 0.2f, 8.8f},
                         {{0, -9, 3}, w - 2.2f, 7},
                         {{0, -12, 3}, w - 4, 5}};
    _solids.tube(face, {}, 36, 0.7f);
    for (const float side : {1.0f, -1.0f}) {
        const Spot3 middle = {side * 3.5f, 0.2f, 9.6f}, way = unit({side * 0.28f, 0, 1});
        _solids.of(Stuff{.colour = rgb(0x8f9488), .shine = 0.6f});
        _solids.turned(middle, way, std::vector<Point>{{0, 3.1}, {1.2, 3.1}, {1.4, 2.6}, {0.6, 2.5}, {0.6, 0}}, 28);
        _solids.of(Stuff{.colour = Colour::from_hex(_extra("gas_mask")[1].text("#b8642c")), .shine = 1.2f});
        _solids.turned(middle + way * 0.62f, way, std::vector<Point>{{0, 2.5}, {0.3, 1.8}, {0.45, 0}}, 24);
    }
    _solids.of(Stuff{.colour = rgb(0x6f7a52), .shine = 0.3f, .print = prints::worn()});
    _solids.turned({1.4f, -6, 9.2f}, unit({0.35f, -0.45f, 1}),
                   std::vector<Point>{{0, 2.6}, {2, 2.8}, {2, 4}, {7, 4.1}, {7.4, 3.6}, {7.4, 0}}, 28);
    _solids.of(Stuff{.colour = rgb(0x9aa09a), .shine = 0.6f});
    _solids.turned({-3, -6.4f, 8.2f}, unit({-0.4f, -0.3f, 1}), std::vector<Point>{{0, 1.7}, {1.3, 1.5}, {1.5, 0}}, 18);
}

void Bust::_extras() {
    _solids.stand(_head);
    const auto of = [this](const Value& extra, int index, std::string_view otherwise) {
        Stuff own = _solids.stuff(extra[index].text(otherwise));
        _solids.of(own);
    };
    const auto ring = [this](Spot3 middle, float across, float high, float thick) {
        std::vector<Ring> rings;
        for (int i = 0; i <= 20; i++) {
            const float turn = 6.2832f * static_cast<float>(i) / 20;
            rings.push_back({middle + Spot3{across * std::cos(turn), high * std::sin(turn),
                                            -0.25f * std::abs(middle.x + across * std::cos(turn) - middle.x)},
                             thick});
        }
        _solids.tube(rings, {}, 8, 0.3f);
    };
    for (const Value& extra : _row["extras"].items()) {
        const std::string_view kind = extra[0].view();
        if (kind == "gas_mask") {
            _mask();
        } else if (kind == "glasses" || kind == "goggles") {
            const bool is_thick = kind == "goggles";
            for (const float side : {1.0f, -1.0f}) {
                const Spot3 middle = {side * 3.3f, -0.3f, 9.3f};
                const std::string_view glass = extra[2].view();
                if (is_thick || glass == "dark_glass" || glass == "rubber" || glass == "ember") {
                    Stuff own = _solids.stuff(glass.empty() ? "dark_glass" : glass);
                    own.shine = 1;
                    _solids.of(own);
                    _solids.ball(middle - Spot3{0, 0, 0.3f}, {2.3f, 2, 0.5f}, 20);
                }
                of(extra, 1, "steel");
                ring(middle, 2.45f, 2.15f, is_thick ? 0.55f : 0.22f);
                const Ring arm[] = {{middle + Spot3{side * 2.4f, 0.5f, -0.8f}, 0.22f},
                                    {{side * 7.7f * _wide, 0.9f, 2}, 0.22f},
                                    {{side * 7.9f * _wide, 1, -1}, 0.22f}};
                _solids.tube(arm, {}, 6, 0.7f);
            }
            const Ring bridge[] = {{{0.9f, 0, 9.3f}, 0.22f}, {{0, 0.5f, 9.5f}, 0.22f}, {{-0.9f, 0, 9.3f}, 0.22f}};
            _solids.tube(bridge, {}, 6, 0.4f);
        } else if (kind == "eyepatch") {
            of(extra, 1, "black_leather");
            _solids.ball({3.2f * _wide, 0, 7.6f}, {2.2f, 2, 1.2f}, 20);
            const float w = 7.75f * _wide;
            const Ring strap[] = {{{3.2f, 1.5f, 8.4f}, 0.36f},
                                  {{-1, 4.2f, 8.9f}, 0.36f},
                                  {{-5, 6.4f, 5.6f}, 0.36f},
                                  {{-w + 0.6f, 7, 0}, 0.36f}};
            _solids.tube(strap, {}, 8, 0.6f);
            const Ring back[] = {
                {{4.4f, 0.4f, 7.6f}, 0.36f}, {{w - 0.6f, 1, 3.4f}, 0.36f}, {{w + 0.2f, 1.6f, -1}, 0.36f}};
            _solids.tube(back, {}, 8, 0.6f);
        } else if (kind == "gauze") {
            Stuff own = _solids.stuff(extra[1].text("grey_cloth"));
            own.print = prints::worn();
            _solids.of(own);
            const float w = 6.9f * _wide, nose = _number("nose", 1) - 1 + 0.5f * _number("hooked");
            const Ring cloth[] = {{{0, -1.7f, 1.4f}, w + 0.4f, 9.1f + nose},
                                  {{0, -4, 2}, w + 0.1f, 9.2f + nose},
                                  {{0, -7.4f, 2.2f}, w - 0.9f, 7.4f},
                                  {{0, -11, 2.4f}, w - 2.4f, 5.6f},
                                  {{0, -12.8f, 1.6f}, w - 3.6f, 3.6f}};
            _solids.tube(cloth, {.high = 0.07f, .apart = 3}, 36, 0.6f);
        } else if (kind == "headphones") {
            of(extra, 1, "steel");
            const float w = 7.7f * _wide;
            const Ring band[] = {{{w + 0.6f, 1, -1}, 0.5f},
                                 {{w * 0.85f, 9, -1}, 0.5f},
                                 {{0, 13.2f, -1}, 0.5f},
                                 {{-w * 0.85f, 9, -1}, 0.5f},
                                 {{-w - 0.6f, 1, -1}, 0.5f}};
            _solids.tube(band, {}, 8, 0.8f);
            of(extra, 2, "rubber");
            for (const float side : {1.0f, -1.0f})
                _solids.ball({side * (w + 0.9f), -0.6f, -0.8f}, {1.4f, 3.3f, 2.8f}, 18);
        } else if (kind == "earrings") {
            of(extra, 1, "gold");
            for (const float side : {1.0f, -1.0f})
                _solids.ball({side * 7.6f * _wide, -4.8f, -0.6f}, {0.6f, 1, 0.6f}, 10);
        } else if (kind == "cigarette") {
            of(extra, 1, "white_cloth");
            _solids.rod({1.5f, -6.9f, 8.2f}, {3.6f, -7.8f, 13.4f}, 0.4f, 0.4f, 10);
            _solids.of(Stuff{.colour = rgb(0xff9a4a), .glows = 1.1f});
            _solids.rod({3.6f, -7.8f, 13.4f}, {3.75f, -7.86f, 13.9f}, 0.42f, 0.36f, 10);
        } else if (kind == "loupe") {
            of(extra, 1, "brass");
            _solids.turned({3.2f, 0, 8.6f}, {0, 0, 1},
                           std::vector<Point>{{0, 2.3}, {3, 2}, {3.2, 1.5}, {1, 1.4}, {1, 0}}, 22);
            const float w = 7.75f * _wide;
            const Ring strap[] = {{{1.2f, 1.4f, 9}, 0.36f}, {{-4.4f, 3.6f, 7.2f}, 0.36f}, {{-w, 3.4f, -0.5f}, 0.36f}};
            _solids.tube(strap, {}, 8, 0.6f);
            of(extra, 2, "blue_light");
            _solids.ball({3.2f, 0, 9.8f}, {1.4f, 1.4f, 0.3f}, 14);
        } else if (kind == "pencil") {
            of(extra, 1, "yellow_paint");
            _solids.rod({-7.9f * _wide, 1.6f, -3}, {-8.5f * _wide, 2.6f, 7}, 0.45f, 0.45f, 8);
            _solids.of("pale_wood");
            _solids.rod({-8.5f * _wide, 2.6f, 7}, {-8.6f * _wide, 2.8f, 8.4f}, 0.42f, 0.1f, 8);
        }
    }
}
