/*
 * Shows what the player holds, or the handlebars or wheel of what he rides, over the field. Events
 * such as a shot or a throw only set timers; update() ages these, then rebuilds the list of
 * pictures with their places, and draw() paints that list in order. What is pushed first therefore
 * lies behind what follows. Held pictures get sleeves and accents painted in once and are then
 * kept until the jacket changes.
 */
#include "Systems/Retro/Hands/retro_weapon_view.h"

#include "Data/Models/arena_model.h"
#include "Data/Models/combat_presentation.h"
#include "Platform/Canvas/canvas.h"
#include "Platform/Core/number.h"
#include "Systems/Retro/Figures/pvp_fx.h"
#include "Systems/Retro/Hands/retro_sleeves.h"
#include "Systems/Retro/Hands/retro_weapon_poses.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/UI/pixel_art.h"

namespace {

// Shares of the screen: a weapon's height, where its muzzle lies beside the middle, and its sights.
constexpr double TALL = 0.6, SIGHTS_TALL = 0.62, SIGHTS_TOP = 0.504;
constexpr Point SIGHT_OFFSET{0.05, 0.075};
// The share of a blade's picture that stays below the screen, and how far it leans at most.
constexpr double MELEE_SINK = 0.16, MAX_LEAN = M_PI / 4;
// Of a steering wheel: its width, and how much of its height is seen.
constexpr double WHEEL_SPAN = 0.6, WHEEL_SHOWN = 0.9;
constexpr double FLASH = 0.07;

struct Wheel {
    std::string_view seat;
    double x;
};
constexpr Wheel WHEELS[] = {{"car", 0.46}, {"truck", 0.46}, {"armor", 0.46}, {"buggy", 0.46}, {"tractor", 0.5}};

double wheel_x(std::string_view seat) {
    for (const Wheel& wheel : WHEELS)
        if (wheel.seat == seat)
            return wheel.x;
    // Seats that the table doesn't name have their wheel further left.
    return 0.31;
}

// Pictures placed on fractions of a pixel would shimmer as they move.
Point whole(Point at) {
    return {std::round(at.x), std::round(at.y)};
}

// Reads from right to left: the pivot goes to the origin, the picture is scaled and turned there,
// then put back with the offset. Only the final place is rounded.
Transform about(Point pivot, Point offset, double angle, double scale = 1) {
    return Transform::shift(whole(pivot + offset)) * Transform::turn(angle) * Transform::scale(scale, scale) *
           Transform::shift(-pivot);
}

}

// An "ak" is measured and held until set_weapon brings another item.
void RetroWeaponView::assemble() {
    fill_parent();
    set_pointer(Pointer::ignores);
    _gun = RetroAssets::sprite("ak");
    _flash = RetroAssets::sprite("flash");
    _shape = retro_weapon_art::measure(_gun.image(), Kind::firearm);
    set_updating(true);
}

// The interval is taken in every call, but the same item changes nothing else, so a repeated call
// doesn't cut off a blow that is under way.
void RetroWeaponView::set_weapon(std::string_view item, std::string_view family, double interval) {
    _interval = interval;
    if (item == _item)
        return;
    _item = item;
    _kind = retro_weapon_art::kind_of(family);
    _swing = -1;
    _impact = 0;
    _style = _kind == Kind::melee ? combat_presentation::melee_view(item)["style"].text("blunt") : "";
    const std::string sprite = retro_weapon_art::sprite_for(item, family);
    _gun = sprite.empty() ? Picture() : RetroActor::sheet(sprite).picture;
    // Without a picture the old shape stays, but _place leaves before it would use it.
    if (_gun)
        _shape = retro_weapon_art::measure(_gun.image(), _kind);
    const std::string sights = _kind == Kind::firearm ? retro_weapon_art::ads_for(item, family) : "";
    _ads = sights.empty() ? Picture() : Picture::load(sights);
    _glow();
}

// Runs after each change of item. The accent is read even for items outside a set, as the muzzle
// flash is tinted with it; the sparks belong to sets alone, and the old ones go before new ones
// come.
void RetroWeaponView::_glow() {
    _in_set = arena_model::set_of(_item).is_record();
    _accent = arena_model::accent(_item);
    _bursts = static_cast<bool>(pvp_fx::burst(_item, 0));
    if (_sparks)
        std::exchange(_sparks, nullptr)->free_later();
    if (!_in_set)
        return;
    _drawn_accent = pvp_fx::drawn_accent(_item);
    _sparks = add(pvp_fx::sparks(_accent, 14));
    _sparks->set_name("PvpWeaponSparks");
}

void RetroWeaponView::set_jacket(std::string_view item) {
    if (item == _jacket)
        return;
    _jacket = item;
    const auto cloth = [](std::string_view name) { return "Data/Art/Retro/sleeves/" + std::string(name) + ".png"; };
    std::string path = cloth(item.empty() ? "ragged_chest" : item);
    // Falls back to the ragged cloth, and without that to an empty image, with which the arms stay
    // as drawn.
    if (!Picture::exists(path))
        path = cloth("ragged_chest");
    _cloth = Picture::exists(path) ? Image::load(path) : Image();
    // The kept pictures have the old cloth painted in.
    _dressed.clear();
}

// What happens --------------------------------------------------------------------------------------------------------

void RetroWeaponView::on_fired() {
    if (_kind == Kind::melee) {
        _swing = 0;
        // The blow ends before the next may fall: an interval of 1 second gives 0.7. The bounds
        // keep it visible for fast weapons and brisk for slow ones.
        _swing_time = std::clamp(_interval * 0.7, 0.25, 0.85);
        _swing_side = -_swing_side;
        return;
    }
    _kick = 1;
    _flash_time = FLASH;
}

void RetroWeaponView::on_impact() {
    if (_kind == Kind::melee)
        _impact = 1;
}

void RetroWeaponView::on_thrown() {
    _throw = 0;
}

// The timers come first, so that the places belong to this frame and an ended flash isn't placed
// again.
void RetroWeaponView::update(double seconds) {
    _age(seconds);
    _place();
    redraw();
}

void RetroWeaponView::_age(double seconds) {
    _time += seconds;
    _kick = toward(_kick, 0, 14 * seconds);
    _impact = toward(_impact, 0, 16 * seconds);
    _flash_time -= seconds;
    // -1 means that no blow is under way. The share grows inside the condition, and a finished one
    // returns to rest; the throw below works the same way.
    if (_swing >= 0 && (_swing += seconds / _swing_time) >= 1)
        _swing = -1;
    if (_throw >= 0 && (_throw += seconds / retro_weapon_poses::THROW_TIME) >= 1)
        _throw = -1;
}

// Where it lies -------------------------------------------------------------------------------------------------------

double RetroWeaponView::_drawn_height() const {
    return size().y * TALL;
}

void RetroWeaponView::_place() {
    // Emptied before the checks, so that a hidden view or a scope leaves no picture of the last
    // frame. The sparks stop likewise until _place_weapon lets them flow.
    _shown.clear();
    if (_sparks)
        _sparks->flowing = false;
    // The ride is asked before the weapon and the scope: when it has placed its own pictures
    // nothing else follows, and it needs no weapon.
    if (!player.visible || size().y <= 0 || _place_ride() || !_gun || player.scoped)
        return;
    const double aim = player.aim_blend, height = _drawn_height();
    // Half of the full speed already gives the full sway, and full aim takes away 80 % of it.
    const double walk = std::min(1.0, 2 * player.speed_ratio) * (1 - 0.8 * aim),
                 phase = player.bob.value_or(_time * 5.5);
    // Sideways runs at half the phase of the bobbing, so the weapon dips once to the left and once
    // to the right.
    const Point sway = Point{std::sin(phase / 2) * 6, (1 - std::abs(std::sin(phase))) * 5} * walk;
    double dip = 0, tilt = 0;
    if (player.reloading > 0) {
        // Counts from 2 down to 0. At 1 left, done is 0.5 and the weapon is fully lowered, by 80 %
        // of its height; it sinks in the first 14 % and returns in the last 18 %.
        const double done = 1 - player.reloading / 2;
        const double low = std::min(smoothstep(0, 0.14, done), 1 - smoothstep(0.82, 1, done));
        dip = low * height * 0.8;
        tilt = low * 0.22;
    }
    if (player.drawing > 0)
        dip += smoothstep(0, 1, player.drawing) * height * 0.95;
    // Two pictures share the aiming: up to half the weapon sinks out of view, beyond it the sights
    // rise. Reloading and drawing show the weapon itself, however far one aims.
    const bool sighted = _ads && player.reloading <= 0 && player.drawing <= 0;
    if (sighted && aim > 0.5)
        return _place_sights(sway);
    if (sighted && aim > 0)
        dip += smoothstep(0, 0.5, aim) * height * 0.9;
    _place_weapon(sway, dip, tilt);
}

// False when one is on foot, or nobody drew what he holds there.
bool RetroWeaponView::_place_ride() {
    const std::string& seat = player.riding_sheet;
    if (seat.empty())
        return false;
    const std::string key = "weapon/fpv_" + seat, wheel = key + "_steer";
    const std::string handles = RetroActor::sheets().has(wheel) ? wheel : key;
    // The sheet is loaded and measured only when it changes. If there is none for this seat the
    // names stay different, and the check below sends the caller back to the weapon.
    if (handles != _handles && RetroActor::sheets().has(handles)) {
        _handles = handles;
        _handle_sheet = RetroActor::sheet(handles);
        _handle_span = retro_weapon_art::span(_handle_sheet);
    }
    if (handles != _handles || !_handle_sheet)
        return false;
    // With five rows, a steering of 1 takes row 0, none takes row 2 and -1 takes row 4. Other
    // sheets have no steering and show their first row.
    const int row = _handle_sheet.rows() == 5
                        ? std::clamp(static_cast<int>(std::lround((1 - player.steering_ratio) * 2)), 0, 4)
                        : 0;
    const Rect cell = _handle_sheet.cell(row, 0);
    const double shaken = std::min(1.0, 2 * player.speed_ratio);
    const Point shake = Point{std::sin(9 * _time), std::abs(std::cos(9 * _time)) * 1.5} * shaken;
    const Size screen = size();
    Rect to;
    if (const Picture cab = RetroActor::sheet(key + "_cab").picture) {
        // Its edges stay off the screen while it rocks.
        _shown.push_back({.picture = cab, .to = {whole(shake - screen * 0.01), whole(screen * 1.02)}});
        // Scaled by width alone; a tenth of the wheel's height hangs below the screen.
        const Size drawn = whole(cell.size() * (screen.x * WHEEL_SPAN / cell.width));
        to = {whole(Point{screen.x * wheel_x(seat) - drawn.x / 2, screen.y - drawn.y * WHEEL_SHOWN} + shake), drawn};
    } else {
        const double reach = screen.x * 1.08 / cell.width;
        // Enlarges the bars until the drawn part alone reaches past both edges. On a screen 640
        // wide, with a cell of 320 drawn from 0.1 to 0.9, reach is 2.16, but the drawn part needs
        // 665.6 / 256 = 2.6.
        const double scale = std::max(reach, screen.x * 1.04 / ((_handle_span.to - _handle_span.from) * cell.width));
        const Size drawn = whole(cell.size() * scale);
        const double middle = (_handle_span.from + _handle_span.to) / 2 * drawn.x;
        // The height uses reach, not scale, so the widening doesn't lift the bars further into the
        // view.
        to = {whole(Point{screen.x / 2 - middle, screen.y - cell.height * reach * 0.8} + shake * 2), drawn};
    }
    _shown.push_back({.picture = _handle_sheet.picture.part(cell), .to = to, .held = true});
    return true;
}

void RetroWeaponView::_place_sights(Point sway) {
    const Size screen = size();
    // At an aim of 0.5 the sights lie 45 % of the screen lower, at 0.75 half of that, and at 1 in
    // their place just below the middle.
    const double rise = smoothstep(0.5, 1, player.aim_blend), scale = screen.y * SIGHTS_TALL / _ads.size().y;
    const Size drawn = whole(_ads.size() * scale);
    const double top = screen.y * SIGHTS_TOP + (1 - rise) * screen.y * 0.45;
    const Point place = whole(Point{screen.x / 2 - drawn.x / 2, top} + sway * 0.35 + Point{_kick * 1.5, _kick * 5});
    _muzzle_screen = place + Point{drawn.x / 2, 0};
    // Pushed before the sights, which therefore cover its lower part.
    if (_flash_time > 0) {
        const Size flash = _flash.size() * (scale * 0.55);
        _add_flash(_muzzle_screen + Point{0, flash.y * 0.08}, flash, false);
    }
    _shown.push_back({.picture = _ads, .to = {place, drawn}, .held = true});
}

void RetroWeaponView::_place_weapon(Point sway, double dip, double tilt) {
    const Size screen = size();
    const double aim = player.aim_blend, scale = _drawn_height() / _gun.size().y * (1 + 0.06 * aim);
    const Size drawn = _gun.size() * scale;
    const Point muzzle{_shape.muzzle.x * drawn.x, _shape.muzzle.y * drawn.y};
    Point rest{screen.x * 0.62 - drawn.x / 2, screen.y - drawn.y};
    if (_kind == Kind::melee)
        rest.y += drawn.y * MELEE_SINK;
    if (_kind == Kind::firearm) {
        // Places the muzzle, not the picture: on a screen of 640 by 360 it lies at (352, 207),
        // wherever it is in the picture.
        rest = screen / 2 + whole({screen.x * SIGHT_OFFSET.x, screen.y * SIGHT_OFFSET.y}) - muzzle;
        // The end of a stock is never seen.
        if (rest.y + _shape.stock * drawn.y < screen.y)
            rest.x = std::max(rest.x, screen.x + std::max(8.0, screen.y * 0.012) - drawn.x);
        // Aiming draws the muzzle towards the middle, 1.2 % of the height below it.
        const Point aimed = screen / 2 + Point{0, screen.y * 0.012} - muzzle;
        rest += (aimed - rest) * smoothstep(0, 1, aim);
    }
    // The kick pushes down by 11 pixels from the hip and by 5 in full aim, so that aimed shots
    // disturb the view less.
    const Point moved =
        _kind == Kind::melee ? Point{_impact * 2, _impact * 3} : Point{_kick * 3, _kick * (11 - 6 * aim) + dip};
    const Point origin = whole(rest + sway + moved);
    _muzzle_screen = origin + muzzle;
    // A lowered weapon shows no flash. It goes into the list before the weapon and so lies behind
    // the barrel.
    if (_flash_time > 0 && dip == 0 && _kind == Kind::firearm)
        _add_flash(origin + Point{_shape.bore.x * drawn.x, _shape.bore.y * drawn.y}, _flash.size() * scale, true);

    Rect to{origin, whole(drawn)};
    if (_sparks) {
        _sparks->put({to.place() + Point{to.width * 0.14, to.height * 0.2}, {to.width * 0.56, to.height * 0.24}});
        _sparks->flowing = _kind == Kind::firearm && aim < 0.5;
    }
    Transform turned;
    const Point below{to.x + to.width / 2, to.bottom()};
    // At most one of these turns applies; with none of them the picture stays upright where it was
    // put.
    if (_kind == Kind::melee) {
        _place_blow(to, turned);
    } else if (tilt != 0) {
        turned = about(below, {}, tilt);
    } else if (_throw >= 0 && _kind == Kind::grenade) {
        const WeaponPose pose = retro_weapon_poses::thrown(_throw);
        if (!pose.seen)
            return;
        turned = about(below, {pose.offset.x * screen.x, pose.offset.y * screen.y}, pose.angle);
    }
    _shown.push_back({.picture = _gun, .to = to, .moved = turned, .held = true});
}

void RetroWeaponView::_place_blow(Rect& to, Transform& moved) const {
    const WeaponPose pose = retro_weapon_poses::swing(_style, _swing, _swing_side);
    // Limits the blade's own lean and the blow together to 45 degrees either way: a lean of 0.3
    // allows turns from about -1.09 to 0.49. The bounds always include 0, so a blade that leans
    // further by itself isn't turned while it rests.
    const double angle =
        std::clamp(pose.angle, std::min(0.0, -MAX_LEAN - _shape.lean), std::max(0.0, MAX_LEAN - _shape.lean));
    const Point wrist{to.x + to.width * (_shape.cut_from + _shape.cut_to) / 2, to.bottom()};
    moved = about(wrist, pose.offset * to.height, angle, pose.scale);
    // The wrist, where the picture ends, stays below the screen.
    const double highest = std::min(moved({to.x + to.width * _shape.cut_from, to.bottom()}).y,
                                    moved({to.x + to.width * _shape.cut_to, to.bottom()}).y);
    // y grows downward, so the smaller of the two is the higher end of the cut. On a screen 360
    // high, an end at 350.4 moves the whole picture down by 11, to 361.4.
    if (highest < size().y + 1)
        moved = Transform::shift({0, std::ceil(size().y + 1 - highest)}) * moved;
}

// As bright as ever, however dark it is.
void RetroWeaponView::_add_flash(Point tip, Size size, bool bursts) {
    const Colour dim = tint();
    // Divides by the view's own tint, which is multiplied in again when drawing: 0.25 is countered
    // by 4. The floor of 0.05 limits this to 20 and avoids a division by zero.
    const Colour bright =
        Colour{1 / std::max(dim.r, 0.05f), 1 / std::max(dim.g, 0.05f), 1 / std::max(dim.b, 0.05f)} * _accent;
    Picture picture = _flash;
    if (bursts && _bursts) {
        // Steps through pictures 0, 1 and 2 as the flash runs out. The callers come here only
        // while time is left, so 3 isn't reached.
        picture = pvp_fx::burst(_item, static_cast<int>((FLASH - _flash_time) / FLASH * 3));
        size = size * 1.2;
    }
    if (picture)
        _shown.push_back({.picture = picture, .to = {whole(tip - size / 2), whole(size)}, .tint = bright});
}

// Drawing -------------------------------------------------------------------------------------------------------------

// The same part of the picture with sleeves of the jacket's cloth. A picture beside the weapon's own marks them.
Picture RetroWeaponView::_in_sleeves(const Picture& picture) {
    // The accent is part of the key because the same picture may be held in several colours.
    const std::string key = picture.path() + (_in_set ? _accent.hex() : "");
    auto known = _dressed.find(key);
    if (known == _dressed.end()) {
        Image weapon = picture.whole().image();
        std::string arms = picture.path();
        // Turns "ak.png" into "ak_sleeve.png"; the minimum keeps a path shorter than the ending
        // from wrapping below zero.
        arms.resize(arms.size() - std::min(arms.size(), std::string_view(".png").size()));
        arms += "_sleeve.png";
        if (Picture::exists(arms))
            retro_sleeves::dress(weapon, Image::load(arms), _cloth);
        // Comes after the cloth, so sleeves of the accent's hue change with it.
        if (_in_set)
            retro_sleeves::set_accent(weapon, _drawn_accent, _accent);
        known = _dressed.emplace(key, Picture(std::move(weapon))).first;
    }
    // The whole sheet was dressed, so each of its cells is cut from the same kept picture.
    return picture.is_part() ? known->second.part(picture.area()) : known->second;
}

void RetroWeaponView::_draw_held(Canvas& canvas, const Shown& shown) {
    static const Material even("retro_held");
    // Restores the canvas at the end, so that material and turn don't reach the next picture.
    const Canvas::Scope scope(canvas);
    canvas.set_material(even);
    canvas.apply(shown.moved);
    canvas.picture(_in_sleeves(shown.picture), shown.to, {.tint = shown.tint});
}

void RetroWeaponView::draw(Canvas& canvas) {
    for (const Shown& shown : _shown) {
        if (shown.held) {
            _draw_held(canvas, shown);
            continue;
        }
        const Canvas::Scope scope(canvas);
        canvas.set_material(even_pixels());
        canvas.picture(shown.picture, shown.to, {.tint = shown.tint});
    }
}
