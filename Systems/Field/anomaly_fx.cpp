/*
 * Builds the particle picture of an anomaly around the player. configure() takes the kind, the
 * closeness and the shard from a profile, and update() then keeps a window centred on the player
 * filled with motes and throws in arcs or rings by kind. scene() hands out a copy for drawing.
 * Outside an anomaly update() does nothing and scene() gives nothing, so configure() has to come
 * first.
 */
#include "Systems/Field/anomaly_fx.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/points.h"
#include "Platform/Core/number.h"
#include "Systems/Field/field_sounds.h"

namespace {

constexpr Size WINDOW{2048, 1152};
// What has drifted so far out of the window is replaced.
constexpr double BEYOND = 120;
constexpr double MOTES = 48;
// So many too many are borne, so that a short step aside doesn't thin the air.
constexpr size_t SPARE = 8;
constexpr double GONE_RATE = 1.4;
constexpr double RING_LIFE = 2.2;

struct Drift {
    std::string_view kind;
    Point least, most;
};
// Units per second, with y growing downwards: forest motes rise by 8 to 22, shore motes go right
// by 10 to 26.
constexpr Drift DRIFTS[] = {{"forest", {-8, -22}, {8, -8}},
                            {"field", {-14, -6}, {14, 6}},
                            {"road", {-3, -3}, {3, 3}},
                            {"shore", {10, -3}, {26, 3}}};

template <class Kind>
void grow_older(std::vector<Kind>& ones, double seconds) {
    for (Kind& one : ones)
        one.age += seconds;
    std::erase_if(ones, [](const Kind& one) { return one.age >= one.life; });
}

}

void anomaly_fx::configure(const Value& profile) {
    _inside = anomaly_model::inside(profile);
    if (!_inside) {
        _scene.shard.reset();
        _scene.capturing = false;
        return;
    }
    const Value own = anomaly_model::state(profile);
    // Motes got their velocity from the old kind, so a change of kind starts with clear air. The
    // same kind again leaves everything in flight.
    if (std::string kind = anomaly_model::kind_of(profile); kind != _scene.kind) {
        _scene.kind = std::move(kind);
        _motes.clear();
        _scene.arcs.clear();
        _scene.rings.clear();
    }
    _closeness = own["closeness"].real();
    const Value& shard = own["shard"];
    // Has to be asked before the reset below: only the step from no shard to a shard is heard, not
    // every profile that still has one.
    if (!_scene.shard && !shard.empty())
        field_sounds::play("anomaly_reveal", -6);
    _scene.shard.reset();
    if (!shard.empty()) {
        _scene.shard = {shard["item_id"].text(), to_point(shard["point"])};
        const auto known =
            std::ranges::find(anomaly_model::SHARD_COLORS, shard["color"].view(), &anomaly_model::Tint::id);
        // An unknown colour leaves the last one in place.
        if (known != anomaly_model::SHARD_COLORS.end())
            _scene.shard_color = known->colour;
    }
    _scene.capturing = own["capture"].is_record();
}

void anomaly_fx::result(std::string_view kind, Point at) {
    _scene.gone = 1;
    _scene.captured = kind == "captured";
    _scene.gone_at = at;
}

void anomaly_fx::update(double seconds, Point player) {
    if (!_inside)
        return;
    _window = {player - WINDOW / 2, WINDOW};
    _scene.time += seconds;
    _scene.gone = std::max(0.0, _scene.gone - GONE_RATE * seconds);
    // 26 motes at closeness 0 and 69 at closeness 1. Wanting 26, up to 34 are kept; the 35th cuts
    // them back to 26.
    const auto wanted = static_cast<size_t>(MOTES * (0.55 + 0.9 * _closeness));
    while (_motes.size() < wanted)
        _motes.push_back(_mote(true));
    if (_motes.size() > wanted + SPARE)
        _motes.resize(wanted);
    _drift(seconds);
    _spark(seconds);
}

// With anywhere the mote is scattered over the whole window, to fill it at once. Otherwise it
// enters from outside: 23 units below the bottom, or 40 left of it on a shore. Both lie within
// BEYOND, or _drift() would replace it in the next frame.
anomaly_fx::Mote anomaly_fx::_mote(bool anywhere) {
    const auto* drift = std::ranges::find(DRIFTS, _scene.kind, &Drift::kind);
    Mote made;
    made.point = {_random.real(_window.x, _window.right()),
                  anywhere ? _random.real(_window.y, _window.bottom()) : _window.y + 1.02 * _window.height};
    if (!anywhere && _scene.kind == "shore")
        made.point = {_window.x - 40, _random.real(_window.y, _window.bottom())};
    made.velocity = drift == std::end(DRIFTS) ? Point{0, -10}
                                              : Point{_random.real(drift->least.x, drift->most.x),
                                                      _random.real(drift->least.y, drift->most.y)};
    made.life = _random.real(4, 9);
    made.size = _random.real(0.6, 1.4);
    made.seed = _random.real(0, TAU);
    return made;
}

void anomaly_fx::_drift(double seconds) {
    const Rect near = _window.grown(BEYOND);
    for (Mote& mote : _motes) {
        mote.age += seconds;
        // The forest sway adds to the velocity and so bends the path; the road's lift is set
        // afresh and leaves the point alone.
        if (_scene.kind == "forest")
            mote.velocity.x += 6 * std::sin(1.3 * _scene.time + mote.seed) * seconds;
        else if (_scene.kind == "road")
            mote.lift = 10 * std::sin(1.7 * _scene.time + mote.seed);
        mote.point += mote.velocity * seconds;
        if (mote.age > mote.life || !near.holds(mote.point))
            mote = _mote(false);
    }
}

// Lightning over fields, rings in the asphalt.
void anomaly_fx::_spark(double seconds) {
    grow_older(_scene.arcs, seconds);
    grow_older(_scene.rings, seconds);
    const auto anywhere = [this] {
        return Point{_random.real(_window.x, _window.right()), _random.real(_window.y, _window.bottom())};
    };
    // The chance grows with the length of the frame, so the rate doesn't hang on the frame rate:
    // 0.8 arcs a second far away, 3.2 at closeness 1.
    if (_scene.kind == "field" && _random.chance(seconds * (0.8 + 2.4 * _closeness)))
        _scene.arcs.push_back({anywhere(), _random.real(60, 190), 0, _random.real(0.12, 0.32)});
    if (_scene.kind == "road" && _random.chance(seconds * (0.5 + 1.5 * _closeness)))
        _scene.rings.push_back({anywhere(), 0, RING_LIFE});
}

std::optional<AnomalyScene> anomaly_fx::scene() const {
    if (!_inside)
        return std::nullopt;
    AnomalyScene seen = _scene;
    // The motes go into the copy alone; added to _scene they would pile up with every call.
    for (const Mote& mote : _motes) {
        // Fades in over 0.8 s and out over the last 1.2 s: at age 0.4 it is 0.5. A life lasts at
        // least 4 s, so the two don't overlap.
        const double fade = std::clamp(mote.age / 0.8, 0.0, 1.0) * std::clamp((mote.life - mote.age) / 1.2, 0.0, 1.0);
        seen.motes.push_back({mote.point, mote.seed, mote.size, mote.lift, fade});
    }
    return seen;
}
