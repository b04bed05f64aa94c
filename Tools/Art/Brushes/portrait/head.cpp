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

Light portrait_light() {
    Light light;
    light.from = {-0.54f, 0.62f, 0.57f};
    light.direct = 1.06f;
    light.colour = {1.06f, 1, 0.91f};
    light.above = 0.24f;
    light.around = 0.2f;
    light.shadow = 0.8f;
    light.corners = 7;
    return light;
}

Bust::Bust(Solids& solids, const Value& row, Materials& materials)
    : _solids(solids), _row(row), _materials(materials), _woman(row["woman"].boolean()), _wide(_woman ? 0.93f : 1) {
    _head = Stand().turned(1.35f * _number("turn", 16), _number("nod"), _number("tilt"));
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

void Bust::build_head() {
    _skull();
    if (!_has("gas_mask")) {
        _eyes();
        _brows();
        _beard();
    }
    _hair();
}

void Bust::build() {
    _coat();
    build_covered_head();
    _held();
}

void Bust::build_covered_head() {
    build_head();
    if (!_row["hat"][0].view().empty()) {
        Stand place = _head.moved({0, -7.3f, -0.3f});
        for (Spot3& axis : place.axes)
            axis = axis * 1.07f;
        _solids.stand(place);
        add_hat(_solids, _row["hat"], 7.5f * _wide, 0.7f);
    }
    _extras();
}

void Bust::_skull() {
    const float fat = _number("fat"), jaw = _woman ? -0.5f : 0.3f + 0.8f * _number("jaw"), w = _wide;
    const float nose = _number("nose", 1) * (_woman ? 0.82f : 1), thin = std::max(0.0f, -fat);
    Model clay(_materials);
    clay.of("skin");
    const auto melts = [](Solid& solid, float by) -> Solid& {
        solid.melts = by;
        return solid;
    };
    clay.ball({0, 3.6f, -1.2f}, {7.3f * w, 8.2f, 9.3f});
    melts(clay.ball({0, 4.3f, 3.1f}, {6.1f * w, 5.2f, 5.2f}), 2);
    // Cheekbones, cheeks, and what hangs below them.
    melts(twin(clay.ball({4.4f * w, -2.8f, 3.8f}, {2.2f, 1.8f + 0.3f * fat, 2.5f})), 2.6f);
    melts(clay.ball({0, -4.2f, 3.5f}, {4.5f * w + 0.6f * fat, 5.2f, 4.7f}), 2);
    melts(twin(clay.ball({4.1f * w, -5.4f, 1.8f}, {2.2f + 0.7f * fat, 3.6f, 3.2f + 0.4f * fat})), 2.4f);
    if (thin > 0)
        melts(cut(twin(clay.ball({5.4f * w, -5.8f, 5.6f}, {1.5f, 2.2f, 1.3f + 0.5f * thin}))), 2);
    // One jaw from ear to ear.
    melts(twin(clay.rod({(5.4f + 0.5f * jaw) * w + 0.5f * fat, -5.4f, -0.4f}, {1.2f + 0.6f * jaw, -9.9f, 4.6f},
                        1.6f + 0.4f * fat, 1.5f + 0.25f * jaw)),
          2);
    melts(clay.ball({0, -10, 5.7f}, {(2.3f + 0.6f * jaw) * w, 1.6f + 0.2f * jaw, 1.9f}), 1.4f);
    if (fat > 0.3f)
        melts(clay.ball({0, -12.4f, 1.8f}, {4.4f + fat, 1.6f + 0.8f * fat, 3.2f + fat}), 1);
    if (!_woman)
        melts(twin(clay.rod({1, 2, 7.3f}, {4.9f * w, 2.1f, 5.6f}, 0.95f + 0.2f * _number("angry"), 0.8f)), 1.3f);
    melts(cut(twin(clay.ball({3.2f * w, 0.2f, 8.8f}, {2.2f, 1.1f, 1.7f}))), 1.1f);
    // Without it dark rings would lie below the eyes.
    melts(twin(clay.ball({3.4f * w, -1.9f, 5.8f}, {2.2f, 1.2f, 1.4f})), 1.8f);
    // The nose, from bridge to wings.
    const float tip = 9.8f + 0.9f * (nose - 1), hook = _number("hooked");
    melts(clay.rod({0, 1.4f, 7.5f}, {0, -1.2f, 8.7f + 0.8f * hook}, 0.62f * nose, 0.8f * nose), 0.9f);
    melts(clay.rod({0, -1.2f, 8.7f + 0.8f * hook}, {0, -3.2f, tip}, 0.8f * nose, 1 * nose), 0.8f);
    melts(twin(clay.ball({1.2f * nose, -3.7f, 8.7f}, {0.8f * nose, 0.72f, 1})), 0.5f);
    melts(cut(twin(clay.ball({0.75f * nose, -4.4f, 9.1f}, {0.42f, 0.4f, 0.6f}))), 0.2f);
    // What the lips lie on.
    melts(clay.ball({0, -6.6f, 5.6f}, {3.2f, 2.3f, 2.6f}), 1.6f);
    melts(twin(clay.ball({7.35f * w, -0.8f, -1}, {0.8f, 3, 1.8f})), 0.4f);
    melts(cut(twin(clay.ball({8.2f * w, -0.4f, -0.4f}, {0.6f, 2, 1}))), 0.4f);
    const float neck = (_woman ? 4.5f : 6) + 0.9f * fat + (_woman ? 0 : 0.5f * _number("jaw"));
    melts(clay.rod({0, -7.6f, -2}, {0, -20, -4}, neck, neck + 0.8f), 2.2f);

    _solids.stand(_head);
    _first_skin = _solids.triangles.size();
    const size_t first_stuff = _solids.stuffs.size(), first_corner = _solids.at.size();
    _solids.melted(clay, _number("fine", 0.24));
    _last_skin = _solids.triangles.size();
    _solids.bend(first_corner, [this](Spot3 at) { return _head.outward(_pressed(_head.inward(at))); });
    const Stuff skin = _skin();
    for (size_t i = first_stuff; i < _solids.stuffs.size(); i++)
        _solids.stuffs[i] = skin;
}

// Where a place of the plain head lies in this one: lips stand out, the lines of a life are pressed in.
Spot3 Bust::_pressed(Spot3 at) const {
    const float age = _number("age"), angry = _number("angry"), tired = _number("tired"),
                smile = std::max(0.0f, _number("smile"));
    const Spot3 own = {std::abs(at.x) / _wide, at.y, at.z};
    if (at.z > 2) {
        float deep = (0.1f + 0.24f * age + 0.14f * smile) * near_line(own, {1.9f, -3.9f, 0}, {3.5f, -6.9f, 0}, 0.55f);
        deep += 0.2f * age * near_line(own, {3.3f, -7.4f, 0}, {3.5f, -9.4f, 0}, 0.5f);
        deep += (0.02f + 0.2f * std::max(0.6f * tired, 0.8f * age)) *
                near_line(own, {1.9f, -1.6f, 0}, {4.3f, -1.9f, 0}, 0.45f);
        deep += 0.28f * angry * near_line(own, {0.55f, 1.2f, 0}, {0.75f, 3.2f, 0}, 0.42f);
        if (age > 0.25f) {
            for (const float y : {4.3f, 5.6f, 6.9f})
                deep += 0.16f * age * near_line(own, {0, y, 0}, {3.9f, y + 0.35f, 0}, 0.4f);
            for (const float end : {0.9f, 0.0f, -0.9f})
                deep += 0.16f * age * near_line(own, {5, 0.3f * end, 0}, {6.4f, end, 0}, 0.3f);
        }
        at.z += _mouth().high(own) - deep;
    }
    if (_woman && at.y < 0) {
        at.x *= 1 - 0.09f * soft_step(-4, -9, at.y);
        at.y *= 0.93f;
    }
    return at;
}

Bust::Mouth Bust::_mouth() const {
    const float smile = _number("smile");
    return {.wide = (2.35f + 0.45f * std::max(0.0f, smile)) * _wide,
            .full = _woman ? 1.15f : 0.75f - 0.2f * _number("age"),
            .rises = 0.6f * smile,
            .open = smile > 0.7f ? 0.42f : 0};
}

float Bust::Mouth::line(float x) const {
    return -6.85f + rises * x * x;
}

float Bust::Mouth::above(float x) const {
    return line(x) + (open + 0.62f * full * (1 - 0.3f * std::exp(-x * x * 30))) * (1 - x * x);
}

float Bust::Mouth::below(float x) const {
    return line(x) - (open + 0.8f * full) * (1 - x * x);
}

// How far lips stand out, and how deep the line between them is.
float Bust::Mouth::high(Spot3 at) const {
    const float x = at.x / wide;
    if (x > 1.25f || at.y > above(0) + 0.8f || at.y < below(0) - 0.8f)
        return 0;
    const float edge = std::max(0.0f, 1 - x * x), line_at = line(std::min(x, 1.0f));
    const float half = at.y > line_at ? above(std::min(x, 1.0f)) - line_at : line_at - below(std::min(x, 1.0f));
    const float share = (at.y - line_at) / std::max(half, 0.1f);
    const float round = std::max(0.0f, 1 - share * share) * edge;
    const float between_lips = std::max(0.0f, 1 - std::abs(at.y - line_at) / 0.22f) * (x < 1.15f ? 1.0f : 0);
    return 0.42f * full * round - 0.3f * between_lips;
}

Colour Bust::_skin_colour() const {
    return _solids.stuff(_row["skin"].text("skin")).colour.mixed(rgb(0xe8b088), 0.38f);
}

Stuff Bust::_skin() const {
    const Colour skin = _skin_colour();
    const Colour red =
        _row.has("red_nose") ? Colour::from_hex(_row["red_nose"].text()) : skin.mixed(rgb(0xb8543c), 0.3f);
    const Colour lips = skin.mixed(_woman ? rgb(0xb04a40) : rgb(0x9a5040), _woman ? 0.62f : 0.42f);
    const Colour hair = _solids.stuff(_row["hair"].text("brown_hair")).colour.darkened(0.12f);
    const bool has_hair = !_row["cut"].view().starts_with("bald") && _row["hat"].is_null(),
               is_scarred = _row["scar"].boolean(), has_gap = _row["gap"].boolean(),
               has_gold = _row["gold_tooth"].boolean();
    const Print face = [=, w = _wide, high = _forehead(), mouth = _mouth()](Spot3 at, Touch& touch) {
        touch.colour = has_hair && _grows_hair(at, w, high) ? hair : skin;
        if (at.z < -3)
            return;
        const Spot3 own = {std::abs(at.x) / w, at.y, at.z};
        // Blood shows on nose, cheeks and ears.
        const float rosy = std::max({1 - length(own - Spot3{0, -3, 10}) / 3.2f,
                                     0.85f - length(own - Spot3{4.6f, -3, 6.4f}) / 3.4f, own.x > 7.2f ? 0.4f : 0});
        if (rosy > 0.12f)
            touch.colour = skin.mixed(red, rosy > 0.45f ? 0.75f : 0.4f);
        if (at.z < 3)
            return;
        if (is_scarred && near_line(at, {3.4f, 4.4f, 0}, {5, -4.6f, 0}, 0.3f) > 0.2f)
            touch.colour = skin.mixed(rgb(0xe8b8a0), 0.7f);
        const float x = at.x / mouth.wide;
        if (std::abs(x) > 1 || at.y > mouth.above(x) || at.y < mouth.below(x))
            return;
        touch.colour = lips;
        const float open = mouth.open * (1 - x * x), line = mouth.line(x);
        if (std::abs(at.y - line) > std::max(open, 0.14f))
            return;
        touch.colour = open > 0.12f && at.y > line - 0.2f ? rgb(0xe9dfc8) : rgb(0x4c2822);
        if (open > 0.12f && has_gap && std::abs(at.x - 0.5f) < 0.4f)
            touch.colour = rgb(0x3a1c18);
        if (open > 0.12f && has_gold && std::abs(at.x + 0.9f) < 0.45f)
            touch.colour = rgb(0xe0b040);
    };
    return {.colour = skin, .shine = 0.12f, .print = face, .tender = 0.4f};
}
