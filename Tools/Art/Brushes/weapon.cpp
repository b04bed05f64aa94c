// What one holds before one's own eyes: firearms at the hip and over their sights, blades, tools, grenades, fists.
//   parts   the weapon, see Solids/parts.h: x toward its muzzle, y up, z to its right, centimetres; the bore runs along
//           y = 0, the grip lies below the origin
//   long    from the grip to the muzzle; away: of the muzzle from the eye; at: [x, y] of the grip on the screen
//   grip    [x, y, z, tilt, radius]: where the right hand holds it, and how far that leans back (degrees)
//   fore    [x, y, z, radius]: where the left hand carries it
//   roll    degrees
//   eye     [behind the grip, above the bore] of a picture over the sights
//   size    of the picture: 180 lines high, 186 over the sights
//   upright the thing is no firearm: it stands in the hand, y along the handle, x to the left
// "weapon sleeve" marks the sleeves of another row, `of`, see Solids/hand.h.
#include "Platform/Core/format.h"
#include "Tools/Art/Solids/hand.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/Solids/parts.h"
#include "Tools/Art/brush.h"

namespace {

constexpr const char* TABLE = "Tools/Art/Recipes/weapons.json";

// The field is 300 lines high; the hip picture shows the lower 180 of them from the muzzle on, and more to the right
// than any screen does.
constexpr float LENS = 640;
// Where on the hip picture the muzzle lies.
constexpr int MUZZLE = 76;
constexpr Finish FINISH = {.tones = 8, .dither = 0.2f, .lines = 1.2f, .outline = true};

float number(const Value& list, int index, double otherwise = 0) {
    return static_cast<float>(list[index].real(otherwise));
}

class Weapon {
public:
    Weapon(const Value& row, Materials& materials) : _row(row), _materials(materials), _solids(materials) {
        if (row["upright"].boolean())
            _upright();
        else if (row.has("eye"))
            _sights();
        else
            _hip();
    }

    Image picture() const {
        const Image seen = _look().picture(FINISH);
        return _cut(seen, seen);
    }

    Image sleeves() const {
        const Look look = _look();
        return _cut(sleeve_marks(look, FINISH, _sleeves), look.picture(FINISH));
    }

private:
    Look _look() const {
        Light light;
        light.from = {-0.45f, 0.75f, 0.48f};
        light.direct = 0.8f;
        light.above = 0.4f;
        light.around = 0.12f;
        light.corners = 9;
        Sight sight = {.eye = {}, .width = _width(), .height = _height() + 4, .middle_x = _middle, .lens = LENS};
        sight.middle_y = fitted(_solids, sight).middle_y + 1;
        return Look(_solids, sight, light, 3);
    }

    // The topmost pixel is the muzzle: the game finds it there.
    Image _cut(const Image& seen, const Image& whole) const {
        return seen.part({0, whole.drawn().y, _width(), _height()});
    }
    int _width() const { return static_cast<int>(_row["size"][0].whole(330)); }
    int _height() const { return static_cast<int>(_row["size"][1].whole(180)); }

    // A place on the screen, so far away.
    static Spot3 _seen(float x, float y, float away) { return {x * away / LENS, -y * away / LENS, -away}; }

    void _build(const Stand& weapon) {
        _solids.stand(weapon);
        build_parts(_solids, _row["parts"], _row["stuffs"]);
    }

    void _hip() {
        _middle = MUZZLE - 27;
        const float away = static_cast<float>(_row["away"].real(140)),
                    length_of = static_cast<float>(_row["long"].real(60));
        const Spot3 muzzle = _seen(27, 30, away);
        // So near that the weapon has its length.
        float near = 5, far = away;
        for (int i = 0; i < 24; i++) {
            const float middle = (near + far) / 2;
            (length(_seen(number(_row["at"], 0), number(_row["at"], 1), middle) - muzzle) > length_of ? near : far) =
                middle;
        }
        const Spot3 grip = _seen(number(_row["at"], 0), number(_row["at"], 1), near);
        const Spot3 ahead = unit(muzzle - grip);
        const float roll = static_cast<float>(_row["roll"].real(9)) * 3.14159f / 180;
        const Spot3 side = unit(cross(ahead, {std::sin(-roll), std::cos(roll), 0}));
        _build({grip, {ahead, cross(side, ahead), side}});
        _hands({34, -34, -8}, {-16, -46, -28});
    }

    void _sights() {
        _middle = static_cast<float>(_width()) / 2;
        const float rise = static_cast<float>(_row["rise"].real(3)) * 3.14159f / 180;
        const Spot3 ahead = {0, std::sin(rise), -std::cos(rise)};
        _build({{0, -number(_row["eye"], 1), -number(_row["eye"], 0)}, {ahead, cross({1, 0, 0}, ahead), {1, 0, 0}}});
        _hands({30, -42, -14}, {-32, -44, -20});
    }

    // What is struck or thrown with.
    void _upright() {
        _middle = static_cast<float>(_width()) / 2;
        const Spot3 hand = _seen(10, 120, static_cast<float>(_row["away"].real(140)));
        const float lean = number(_row["lean"], 0, 8) * 3.14159f / 180,
                    away = number(_row["lean"], 1, 20) * 3.14159f / 180;
        const Spot3 up = unit({-std::sin(lean), std::cos(lean) * std::cos(away), -std::sin(away)});
        const Spot3 back = unit(Spot3{0, 0, 1} - up * up.z);
        _build({hand, {cross(up, back), up, back}});
        Hand own;
        const Spot3 right = cross(up, back);
        own.bar = {hand, {unit(right * 0.94f - back * 0.34f), up, {}}};
        own.bar.axes[2] = cross(own.bar.axes[0], up) * -1;
        own.radius = number(_row["grip"], 4, 1.5);
        own.wrist = {5.5f, -5.5f, -6};
        own.elbow = {26, -38, -10};
        _sleeves.push_back(hold(_solids, own, _materials));
    }

    void _hands(Spot3 right_elbow, Spot3 left_elbow) {
        const Stand weapon = _solids.stand();
        const Value &grip = _row["grip"], &fore = _row["fore"];
        if (grip.is_list()) {
            const float tilt = number(grip, 3, 16) * 3.14159f / 180;
            const Spot3 along = weapon.axes[1] * std::cos(tilt) + weapon.axes[0] * std::sin(tilt);
            const Spot3 right = weapon.axes[2];
            Hand own;
            own.bar = {weapon.outward({number(grip, 0), number(grip, 1), number(grip, 2)}),
                       {right, along, cross(right, along) * -1}};
            own.radius = number(grip, 4, 1.6);
            own.elbow = right_elbow;
            // Round a straight stock one reaches from below.
            if (number(grip, 3) > 30)
                own.wrist = {4.5f, -6, -6};
            own.points = true;
            _sleeves.push_back(hold(_solids, own, _materials));
        }
        if (fore.is_list()) {
            // From below: knuckles at the left, fingertips on the right.
            Hand own;
            own.bar = {weapon.outward({number(fore, 0), number(fore, 1), number(fore, 2)}),
                       {weapon.axes[1] * -1, weapon.axes[0], weapon.axes[2]}};
            own.radius = number(fore, 3, 2.2);
            own.wrist = {5, -6.5f, -5.5f};
            own.thumb = {{{1, -2, -3.6f}, {-1.4f, 0.5f, -3.7f}, {-3.2f, 3, -2.8f}}};
            own.elbow = left_elbow;
            _sleeves.push_back(hold(_solids, own, _materials));
        }
    }

    const Value& _row;
    Materials& _materials;
    Solids _solids;
    std::vector<uint16_t> _sleeves;
    // Where the eye looks, across the picture.
    float _middle = 0;
};

Image paint_weapon(const Value& row, Materials& materials) {
    return Weapon(row, materials).picture();
}

Image paint_sleeve(const Value& row, Materials& materials) {
    for (const Value& table : materials.json(TABLE).items())
        if (const Value& found = table["rows"][row["of"].text()]; table["brush"].view() == "weapon" && !found.is_null())
            return Weapon(found, materials).sleeves();
    throw Fault(worded("there is no weapon \"%s\"", row["of"].text()));
}

const Brush weapon("weapon", paint_weapon);
const Brush sleeve("weapon sleeve", paint_sleeve);

}
