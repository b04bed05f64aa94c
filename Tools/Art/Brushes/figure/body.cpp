#include "Tools/Art/Brushes/figure/body.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "Tools/Art/model.h"

namespace {

constexpr float HIP = -2, SHOULDER = 9.4f, HEAD = 14.6f;
// From the middle to each shoulder.
constexpr float SIDE = 3.9f;
constexpr float THIGH = 7.4f, SHIN = 7.4f, UPPER_ARM = 5.4f, FORE_ARM = 5;

struct Coat {
    std::string_view kind;
    // Where its lower edge hangs.
    float hem;
    // Thicker than a shirt.
    float thick;
};
constexpr Coat COATS[] = {
    {"jacket", -3, 0.3f},      {"quilted", -4, 0.8f},      {"greatcoat", -11, 0.7f}, {"gown", -9, 0.2f},
    {"stethoscope", -8, 0.2f}, {"striped", -2, 0},         {"apron", -2, 0.1f},      {"suit", -4, 0.2f},
    {"sweater", -2.5f, 0.3f},  {"leather_coat", -8, 0.4f}, {"overall", -2, 0.2f},    {"armour", -3, 0.2f},
};

class Body {
public:
    Body(const Value& looks, const body::Pose& pose) : _looks(looks), _pose(pose) {
        const Value& worn = looks["coat"];
        const auto* known = std::ranges::find(COATS, worn[0].view(), &Coat::kind);
        _coat = known == std::end(COATS) ? COATS[0] : *known;
        _cloth = worn[1].text("khaki");
        _second = worn[2].text(_cloth);
        _skin = looks["skin"].text("skin");
        const bool alike = _coat.kind == "overall" || _coat.kind == "suit" || _coat.kind == "armour";
        _trousers = looks["trousers"].text(alike ? _cloth : "grey_cloth");
        _fat = static_cast<float>(looks["fat"].real());
        _woman = looks["woman"].boolean();
    }

    Value built() {
        const auto stride = static_cast<float>(_pose.stride), sink = static_cast<float>(_pose.sink);
        _drop = -5 * sink - 2.5f * std::abs(std::sin(stride)) * 0.5f;
        _leg(1.55f, stride + 0.5f * sink, 0.9f * sink + (stride < 0 ? 0.5f : 0.05f));
        _leg(-1.55f, -stride + 0.5f * sink, 0.9f * sink + (stride > 0 ? 0.5f : 0.05f));
        _torso();
        _arms();
        _head();
        if (_looks["pack"].is_text())
            _box(_looks["pack"].text(), {-3.7f - _fat, 5.4f, 0}, {1.8f, 4, 2.7f}, 1.2f);
        return std::move(_parts);
    }

private:
    void _add(std::initializer_list<Value> part, const Value& more = {}) {
        Value whole = Value::list(part);
        if (!more.is_null())
            whole.add(more);
        _parts.add(std::move(whole));
    }
    Spot3 _placed(Spot3 at) const {
        // A back that gives way bends forward above the hip.
        const float above = std::max(0.0f, at.y - HIP), bend = 0.35f * static_cast<float>(_pose.sink);
        return {at.x + above * bend, at.y + _drop - above * bend * 0.3f, at.z};
    }
    void _ball(std::string_view of, Spot3 at, Spot3 radii, const Value& more = {}) {
        const Spot3 p = _placed(at);
        _add({"ball", of, p.x, p.y, p.z, radii.x, radii.y, radii.z}, more);
    }
    void _box(std::string_view of, Spot3 at, Spot3 half, float round, const Value& more = {}) {
        const Spot3 p = _placed(at);
        _add({"box", of, p.x, p.y, p.z, half.x, half.y, half.z, round}, more);
    }
    void _rod(std::string_view of, Spot3 from, Spot3 to, float thick, float thick_far, const Value& more = {}) {
        const Spot3 a = _placed(from), b = _placed(to);
        _add({"rod", of, a.x, a.y, a.z, b.x, b.y, b.z, thick, thick_far}, more);
    }
    static Value _painted() { return Value::record({{"does", "paints"}}); }

    // `ahead`: of the thigh, `bent`: of the knee; both in radians.
    void _leg(float side, float ahead, float bent) {
        const Spot3 hip{0, HIP, side};
        const Spot3 knee = hip + Spot3{std::sin(ahead), -std::cos(ahead), side * 0.04f} * THIGH;
        const Spot3 ankle = knee + Spot3{std::sin(ahead - bent), -std::cos(ahead - bent), 0} * SHIN;
        const std::string boots = _looks["boots"].text("black_leather");
        _rod(_trousers, hip, knee, 2.1f + _fat * 0.4f, 1.7f);
        _rod(_trousers, knee, ankle, 1.7f, 1.4f);
        _rod(boots, knee + (ankle - knee) * 0.45f, ankle, 1.7f, 1.6f);
        _box(boots, ankle + Spot3{1.1f, -0.7f, 0}, {2.5f, 0.95f, 1.35f}, 0.8f);
    }

    void _torso() {
        const float wide = (_woman ? 2.7f : 3.2f) + _coat.thick * 0.8f + _fat * 0.7f;
        const float deep = 1.9f + _coat.thick * 0.8f + _fat;
        _box(_cloth, {0, 5.9f, 0}, {deep, 4, wide}, 1.7f);
        _box(_cloth, {0.2f, 0.6f, 0}, {deep + std::max(0.0f, _fat) * 0.6f, 3.2f, wide * 0.92f}, 1.5f);
        _rod(_cloth, {0, SHOULDER - 0.6f, -2.4f}, {0, SHOULDER - 0.6f, 2.4f}, 1.8f, 1.8f);
        if (_coat.hem < -3)
            _box(_cloth, {0.1f, (_coat.hem + 2) / 2, 0}, {deep + 0.3f, (2 - _coat.hem) / 2, wide + 0.1f}, 1.1f,
                 Value::record({{"melts", 2}}));
        const float front = deep + 0.2f;
        if (_coat.kind == "armour") {
            _box(_second, {0, 5, 0}, {deep + 0.7f, 4.2f, wide + 0.2f}, 1.4f);
            for (const float z : {-1.8f, 0.0f, 1.8f})
                _box(_cloth, {front + 0.8f, 2.6f, z}, {0.7f, 1.2f, 0.7f}, 0.3f);
        } else if (_coat.kind == "apron") {
            _box(_second, {front, 0.5f, 0}, {0.5f, 6.5f, wide * 0.72f}, 0.3f);
        } else if (_coat.kind == "striped") {
            for (const float y : {-0.5f, 2.0f, 4.5f, 7.0f})
                _box(_second, {0, y, 0}, {deep + 0.6f, 0.5f, wide + 0.6f}, 0.1f, _painted());
        } else if (_second != _cloth) {
            // What is worn beneath shows at the neck.
            _box(_second, {front, 7.4f, 0}, {1.4f, 2.4f, 0.9f}, 0.2f, _painted());
        }
        if (_coat.hem > -8)
            _box("leather", {0, std::max(-1.6f, _coat.hem + 1), 0}, {deep + 0.8f, 0.5f, wide + 0.8f}, 0.1f, _painted());
    }

    void _arm(float side, Spot3 elbow, Spot3 hand) {
        const Spot3 shoulder{0, SHOULDER - 0.3f, side * SIDE};
        _rod(_cloth, shoulder, elbow, 1.6f + _coat.thick * 0.5f, 1.35f + _coat.thick * 0.4f);
        _rod(_cloth, elbow, elbow + (hand - elbow) * 0.85f, 1.35f + _coat.thick * 0.4f, 1.15f);
        _ball(_looks["gloves"].text(_skin), hand, {1.2f, 1.2f, 1.05f});
    }
    void _swing(float side, float ahead) {
        const Spot3 shoulder{0, SHOULDER - 0.3f, side * SIDE};
        const Spot3 elbow = shoulder + Spot3{std::sin(ahead), -std::cos(ahead), side * 0.16f} * UPPER_ARM;
        const float bend = ahead + 0.35f;
        _arm(side, elbow, elbow + Spot3{std::sin(bend), -std::cos(bend), 0} * FORE_ARM);
    }

    void _arms() {
        const std::string holds = _looks["holds"].text();
        const auto aim = static_cast<float>(_pose.aim), raise = static_cast<float>(_pose.raise);
        const auto stride = static_cast<float>(_pose.stride);
        if (holds == "rifle") {
            // Before the belly at rest, at the shoulder when it is used.
            const Spot3 butt = Spot3{1.5f, 2.4f, 2.6f} * (1 - aim) + Spot3{1.5f, 8.8f, 2.4f} * aim;
            const Spot3 muzzle = Spot3{10.5f, 6, -5.5f} * (1 - aim) + Spot3{16.5f, 9.4f, 1.2f} * aim;
            const auto at = [&](float share) { return butt + (muzzle - butt) * share; };
            _rod("dark_wood", at(0), at(0.3f), 1.05f, 0.8f);
            _rod("gunmetal", at(0.28f), at(0.62f), 0.95f, 0.8f);
            _rod("gunmetal", at(0.6f), at(1), 0.5f, 0.45f);
            _rod("gunmetal", at(0.42f), at(0.48f) - Spot3{0, 3, 0}, 0.7f, 0.7f);
            _arm(1, (Spot3{0, SHOULDER, SIDE} + at(0.3f)) * 0.5f + Spot3{-1.5f, -2.6f, 1.6f}, at(0.3f));
            _arm(-1, (Spot3{0, SHOULDER, -SIDE} + at(0.66f)) * 0.5f + Spot3{0, -2, -1.2f}, at(0.66f));
            return;
        }
        const float forward = 1.45f * aim;
        _swing(-1, -stride * 0.8f + forward);
        if (raise > 0)
            _arm(1, {3, 5.4f, 5.6f}, Spot3{5.4f, 4, 3} * (1 - raise) + Spot3{4.2f, 11.6f, 2.4f} * raise);
        else
            _swing(1, stride * 0.8f + forward);
    }

    void _head() {
        const std::string hair = _looks["hair"].text("brown_hair"), cut = _looks["cut"].text("crew");
        _rod(_skin, {0.1f, 10, 0}, {0.4f, 13, 0}, 1.5f, 1.5f);
        _ball(_skin, {0.5f, HEAD, 0}, {2.75f, 3.3f, 2.45f});
        // The face: brows in their own shade, eyes, a nose.
        _ball(_skin, {3.3f, HEAD - 0.3f, 0}, {0.8f, 0.9f, 0.55f});
        for (const float side : {-1.0f, 1.0f})
            _ball("black_plastic", {2.9f, HEAD + 0.5f, side * 1.15f}, {0.75f, 0.5f, 0.5f}, _painted());
        if (cut != "bald") {
            _ball(hair, {-0.5f, HEAD + 0.9f, 0}, {2.7f, 3, 2.7f});
            if (cut == "long" || cut == "bob" || cut == "braid")
                _ball(hair, {-1.5f, HEAD - 1.8f, 0}, {1.7f, 3.4f, 2.7f});
            if (cut == "bun")
                _ball(hair, {-3, HEAD + 2, 0}, {1.4f, 1.4f, 1.4f});
            if (cut == "tousled")
                _ball(hair, {0.6f, HEAD + 2.7f, 0.5f}, {2.2f, 1.3f, 2.2f});
        }
        const std::string beard = _looks["beard"].text();
        if (beard == "full" || beard == "long")
            _ball(hair, {1.6f, HEAD - 2.4f, 0}, {1.9f, beard == "long" ? 3.2f : 1.9f, 2.1f});
        else if (beard == "moustache" || beard == "walrus")
            _ball(hair, {3, HEAD - 1.3f, 0}, {0.8f, 0.6f, 1.4f});
        else if (!beard.empty())
            _ball(hair, {2.3f, HEAD - 2.5f, 0}, {1.2f, 0.9f, 1.4f}, _painted());
        for (const Value& extra : _looks["extras"].items())
            _extra(extra);
        _hat();
    }

    void _extra(const Value& extra) {
        const std::string kind = extra[0].text(), of = extra[1].text("steel"), second = extra[2].text(of);
        if (kind == "gauze")
            _ball(of, {1.9f, HEAD - 1.5f, 0}, {1.8f, 1.6f, 2.2f});
        else if (kind == "glasses" || kind == "goggles" || kind == "loupe")
            _box(second, {2.9f, HEAD + 0.5f, 0}, {0.6f, kind == "goggles" ? 0.9f : 0.6f, 2}, 0.3f);
        else if (kind == "headphones")
            for (const float side : {-2.7f, 2.7f})
                _ball(second, {0, HEAD, side}, {1, 1.3f, 0.6f});
    }

    void _hat() {
        const Value& worn = _looks["hat"];
        const std::string kind = worn[0].text(), of = worn[1].text("felt"), second = worn[2].text(of);
        if (kind.empty())
            return;
        const float top = HEAD + 2.2f;
        if (kind == "hood") {
            _ball(of, {-0.5f, HEAD + 0.4f, 0}, {3.1f, 3.8f, 3.2f});
            _ball(_skin, {2.6f, HEAD - 0.4f, 0}, {1, 2.2f, 1.7f});
            _box("black_plastic", {3.3f, HEAD + 0.5f, 0}, {0.5f, 0.4f, 1.5f}, 0.1f, _painted());
            return;
        }
        if (kind == "kerchief") {
            _ball(of, {-0.4f, HEAD + 0.7f, 0}, {2.9f, 3.2f, 2.9f});
            _ball(of, {-1.8f, HEAD - 2.4f, 0}, {1.6f, 2, 2});
            return;
        }
        const bool is_hard = kind == "helmet" || kind == "hard_hat";
        _ball(of, {0.1f, top, 0}, {3.1f, is_hard ? 2.4f : 2, 2.95f});
        if (kind == "ushanka") {
            _box(second, {0.2f, top - 0.4f, 0}, {3.3f, 0.9f, 3.1f}, 0.7f);
            for (const float side : {-2.7f, 2.7f})
                _ball(second, {-0.2f, HEAD - 0.4f, side}, {1.5f, 2.2f, 0.7f});
        } else if (kind == "fedora" || kind == "sailor_cap" || kind == "hard_hat") {
            _box(kind == "sailor_cap" ? second : of, {0.2f, top - 0.7f, 0}, {4.2f, 0.35f, 4}, 0.3f);
        } else if (kind == "flat_cap" || kind == "peaked_cap") {
            _box(second, {3.4f, top - 0.5f, 0}, {1.4f, 0.35f, 1.9f}, 0.3f);
        } else if (kind == "toque") {
            _ball(of, {-0.2f, top + 2.2f, 0}, {3, 2.4f, 3});
        } else if (kind == "knit_cap") {
            _box(second, {0.1f, top - 0.9f, 0}, {3.1f, 0.7f, 2.95f}, 0.6f);
        }
    }

    const Value& _looks;
    const body::Pose _pose;
    Coat _coat = COATS[0];
    std::string _cloth, _second, _skin, _trousers;
    float _fat = 0, _drop = 0;
    bool _woman = false;
    Value _parts = Value::list();
};

}

Value body::parts(const Value& looks, const Pose& pose) {
    return Body(looks, pose).built();
}
