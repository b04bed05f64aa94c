#include "Systems/Retro/Figures/retro_actor.h"

#include "Data/Models/game_data.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/model.h"
#include "Platform/Space/space_view.h"
#include "Systems/Retro/Figures/pvp_fx.h"
#include "Systems/Retro/Place/retro_place.h"

namespace {

// The physics' and the animation's beat.
constexpr double TICK = 1.0 / 60;
constexpr double WALK_FPS = 7, STANDING_FPS = 2;
// Seconds that the pictures of a fall, a wound and a blow are seen.
constexpr double FALL = 0.14, PAIN = 0.22, BLOW = 0.35;

// Taller ones have large shadows and fall heavily.
constexpr double GIANT = 3.5;

// Far wider than high.
bool is_pack(const Rect& cell) {
    return cell.width > 3 * cell.height;
}

// A dark spot, one metre wide: what stands in it stands on the ground, which is seen through it. It grows lighter
// outwards, in few steps, as everything here is drawn. Those of a giant or a fallen beast have no larger pixels.
const Mesh& shadow(const Rect& cell, double height) {
    constexpr double DARKEST = 0.62, STEPS = 4;
    const auto draw = [](double dense, int width, int depth) {
        Image pixels(width, depth);
        for (int y = 0; y < depth; y++)
            for (int x = 0; x < width; x++) {
                const double away = Point{(2 * x + 1.0) / width - 1, (2 * y + 1.0) / depth - 1}.length();
                const double dark = std::ceil(STEPS * std::clamp((1 - away) / (1 - dense), 0.0, 1.0)) / STEPS;
                pixels.set(x, y, {12, 13, 12, static_cast<uint8_t>(std::lround(255 * DARKEST * dark))});
            }
        const Finish spot({.picture = Picture(pixels), .cover = Cover::blended, .lit = false});
        return shapes::plane({1, 1}).with(spot);
    };
    static const Mesh one = draw(0.55, 24, 24), beast = draw(0.55, 60, 60), many = draw(0, 72, 18),
                      wide = draw(0.55, 96, 96);
    return is_pack(cell) ? many : height > GIANT ? wide : cell.width > cell.height ? beast : one;
}

// Figures are drawn darker than walls: by day as the light is, at night half as bright again.
Colour in_the_dark(const Colour& light) {
    const float more = 1.5f - 0.5f * std::clamp(std::max({light.r, light.g, light.b}), 0.0f, 1.0f);
    return light * Colour{more, more, more};
}

}

Rect RetroSheet::cell(int row, int column) const {
    const auto nearest = [](const Value& all, int index) {
        return all[std::min(index, static_cast<int>(all.size()) - 1)];
    };
    const Value rect = nearest(nearest(form["frames"], row), column);
    return {rect[0].real(), rect[1].real(), rect[2].real(), rect[3].real()};
}

int64_t RetroSheet::drawn_way(int row, int column) const {
    return form.has("frame_facing") ? form["frame_facing"][row][column].whole()
                                    : form["facing"][std::min(column, 4)].whole();
}

const Value& RetroActor::sheets() {
    static const Value all = [] {
        Value figures = game_data::parsed("retro_sprites.json")["sheets"];
        figures.merge(game_data::parsed("retro_effects.json")["sheets"]);
        return figures;
    }();
    return all;
}

bool RetroActor::has_sprite(std::string_view key) {
    return sheets().has(key) || sheets().has(std::string(key) + "_walk");
}

RetroSheet RetroActor::sheet(std::string_view key) {
    const Value& form = sheets()[key];
    if (form.is_null())
        return {};
    return {Picture::load(form["texture"].text()), form,
            form.has("lights") ? Picture::load(form["lights"].text()) : Picture()};
}

void RetroActor::assemble() {
    join_group(hostile ? "retro_enemies" : "retro_people");
    if (!_look.walk) {
        _walk = sheet(sprite_key + "_walk");
        if (!_walk)
            _walk = sheet(sprite_key);
        _action = sheet(sprite_key + "_action");
        _measure();
    }
    _shadow = add<Model>(shadow(_walk ? _walk.cell(0, 0) : Rect(), height), Point3{0, 0.03, 0});
    body = add<Sprite>();
    body->set_visible(!bodiless);
    _shadow->set_visible(!bodiless);
    set_updating(true);
    set_stepping(true);
}

void RetroActor::enter() {
    _stand_solid(state != State::DEAD);
}

void RetroActor::leave() {
    _stand_solid(false);
}

Solids* RetroActor::solids() const {
    auto* its_place = above<RetroPlace>();
    return its_place ? &its_place->solids : nullptr;
}

void RetroActor::_stand_solid(bool solid) {
    Solids* all = untouchable ? nullptr : solids();
    if (!all || solid == (_solid != Solids::NONE))
        return;
    if (solid) {
        const double radius = std::clamp(height * 0.22, 0.3, height >= 4 ? 3.5 : 1.6);
        _solid = all->add_cylinder(place.ground(), radius, visual_lift, visual_lift + height, {}, Solids::FIGURES);
    } else {
        all->remove(std::exchange(_solid, Solids::NONE));
    }
}

void RetroActor::set_look(Look look) {
    _look = std::move(look);
    sprite_key = _look.key;
    _walk = _look.walk;
    _action = {};
    _measure();
}

void RetroActor::_measure() {
    if (_walk)
        _pixel = height / std::max(1.0, _walk.cell(0, 0).height);
}

// What is seen -------------------------------------------------------------------------------------------------------

void RetroActor::update(double) {
    const SpaceView* seen_in = view();
    const Camera* camera = seen_in ? seen_in->camera() : nullptr;
    if (bodiless || !camera || !_walk)
        return;
    const Point way = (camera->world_place() - world_place()).ground().direction();
    _show_shadow(way);
    display(way, facing.dot(camera->right().ground()) >= 0);
}

void RetroActor::display(Point to_camera, bool looks_right) {
    const double angle = std::abs(std::atan2(facing.cross(to_camera), facing.dot(to_camera))) * 180 / M_PI;
    if (_show_action(angle > 50, to_camera, looks_right))
        return;
    const int view = std::clamp(static_cast<int>(std::lround(angle / 45)), 0, 4);
    show_cell(_walk, _walk_row(), view, to_camera, looks_right);
}

bool RetroActor::_show_action(bool sideways, Point to_camera, bool looks_right) {
    if (state != State::DEAD && state != State::ATTACK && state != State::HURT)
        return false;
    if (!_action && _look.action)
        _action = std::exchange(_look.action, nullptr)();
    if (!_action)
        return false;
    if (state != State::DEAD) {
        show_cell(_action, 0, (state == State::HURT ? 2 : 0) + (sideways ? 1 : 0), to_camera, looks_right);
        return true;
    }
    show_cell(_action, _fall == 0 ? 0 : 1, _fall == 0 ? 4 : _fall - 1, to_camera, looks_right);
    // Of what lies there only the nearest end would touch the ground, and all else hang in the air.
    if (height > GIANT)
        body->place.y -= 0.045 * height * _fall;
    return true;
}

int RetroActor::_walk_row() const {
    const bool moving = _velocity.length() > 0.2;
    const auto beat = static_cast<int64_t>(_beat);
    if (_walk.rows() < 3)
        return moving ? static_cast<int>(beat % 2) : 0;
    if (_look.walk || sprite_key.starts_with("wear/") || sprite_key.starts_with("wearset/"))
        return moving ? 1 + static_cast<int>(beat % 2) : 0;
    if (moving)
        return 2;
    return !hostile && beat % 4 == 0 ? 1 : 0;
}

void RetroActor::show_cell(const RetroSheet& sheet, int row, int column, Point to_camera, bool looks_right) {
    Rect cell = sheet.cell(row, column);
    const double whole = cell.height;
    cell.height = std::round(whole * (1 - hide_below));
    body->picture = sheet.picture.part(cell);
    body->pixel = _pixel;
    body->place = {0, whole * _pixel * (1 + hide_below) / 2 + visual_lift, 0};
    const bool rolled = std::abs(visual_roll) > 0.001;
    body->facing = rolled ? Facing::fixed : Facing::upright;
    body->turn = rolled ? Point3{0, turn_to_face(to_camera), visual_roll} : Point3{};
    const int64_t drawn = sheet.drawn_way(row, column);
    body->mirrored = drawn != 0 && (drawn > 0) != looks_right;
    body->tint = in_the_dark(tint);
    body->cover = see_through ? Cover::blended : Cover::cut;
    _show_glow(sheet, cell);
    _show_lights(sheet, cell);
}

// As long as the figure is wide, beasts longer than people. A pack is a row that always turns to the camera, and so
// does whoever lies.
void RetroActor::_show_shadow(Point to_camera) {
    const Rect cell = _walk.cell(0, 0);
    const bool lies = state == State::DEAD, is_row = is_pack(cell);
    const double length = std::max(0.42, cell.width / cell.height - 0.6) * height;
    const double width = breadth > 0 ? breadth : 0.42 * height;
    _shadow->set_visible(hide_below == 0 && !see_through);
    _shadow->turn = {0, turn_to_face(is_row || lies ? to_camera : facing), 0};
    // Of a pack those behind stand higher in the picture.
    _shadow->place = raised(is_row ? -to_camera * (0.35 * height) : Point(), 0.03);
    _shadow->scale = is_row ? Point3{0.8 * cell.width * _pixel, 1, height}
                     : lies ? Point3{std::max(length, height), 1, width}
                            : Point3{width, 1, length};
}

void RetroActor::set_pvp(const std::optional<SetGlow>& glow) {
    if (glow == _set_glow || !body)
        return;
    _set_glow = glow;
    for (Thing* old :
         {static_cast<Thing*>(std::exchange(_glow, nullptr)), static_cast<Thing*>(std::exchange(_aura, nullptr))})
        if (old)
            old->free_later();
    if (!glow)
        return;
    _glow = add<Sprite>();
    _glow->set_name("PvpGlow");
    _glow->cover = Cover::blended;
    _glow->finish = Finish({.shader = "pvp_aura"});
    _glow->finish.set("glow_source", glow->drawn);
    _glow->finish.set("glow_target", glow->accent);
    if (glow->full)
        _aura = add(pvp_fx::aura(glow->accent, height));
}

void RetroActor::lay_over_body(Sprite& upper, double nearer) const {
    upper.pixel = body->pixel;
    upper.facing = body->facing;
    upper.turn = body->turn;
    upper.mirrored = body->mirrored;
    const SpaceView* seen_in = view();
    const Camera* camera = seen_in ? seen_in->camera() : nullptr;
    const Point3 way = camera ? (camera->world_place() - world_place()).direction() : Point3{};
    upper.place = body->place + way * nearer;
}

void RetroActor::_show_glow(const RetroSheet& sheet, const Rect& cell) {
    if (!_glow)
        return;
    // Khaki, leather and skin have nearly the hue of some accents: sheets that know theirs say where they are.
    _glow->picture = sheet.accents ? sheet.accents.part(cell) : body->picture;
    lay_over_body(*_glow, 0.002);
}

// Eyes stay bright when the night takes all else.
void RetroActor::_show_lights(const RetroSheet& sheet, const Rect& cell) {
    if (!sheet.lights) {
        if (_lights)
            _lights->set_visible(false);
        return;
    }
    if (!_lights)
        _lights = add<Sprite>();
    _lights->set_visible(body->visible());
    _lights->picture = sheet.lights.part(cell);
    lay_over_body(*_lights, 0.03);
}

// What it does -------------------------------------------------------------------------------------------------------

void RetroActor::step() {
    _in_state += TICK;
    if (state == State::DEAD) {
        if (_fall < 3 && _in_state > FALL * (_fall + 1))
            _fall++;
        return;
    }
    live(TICK);
}

void RetroActor::live(double seconds) {
    stride(seconds * (_velocity.length() > 0.2 ? WALK_FPS : STANDING_FPS));
}

void RetroActor::walk_to(Point next, double seconds) {
    if (_solid != Solids::NONE)
        solids()->move(_solid, next);
    _velocity = (next - place.ground()) / seconds;
    place = raised(next);
}

void RetroActor::take_state(State next) {
    state = next;
    _in_state = 0;
}

void RetroActor::drive(const Moment& moment) {
    puppet = true;
    const Point way = moment.at - place.ground();
    place = raised(moment.at);
    if (_solid != Solids::NONE)
        solids()->move(_solid, moment.at);
    if (moment.heading.length() > 0.1)
        facing = moment.heading.direction();
    if (moment.dead) {
        _velocity = {};
        if (state != State::DEAD)
            die(state == State::IDLE && _in_state < 0.05);
        return;
    }
    if (state == State::DEAD) {
        take_state(State::IDLE);
        _stand_solid(true);
    }
    _velocity = moment.moving ? way / TICK : Point{};
    if (moment.pained)
        take_state(State::HURT);
    else if (state == State::HURT && _in_state < PAIN)
        return;
    else if (moment.attacking && state != State::ATTACK)
        take_state(State::ATTACK);
    else if (!moment.attacking && (state == State::ATTACK || state == State::HURT) && _in_state > BLOW)
        take_state(State::IDLE);
}

void RetroActor::die(bool instant) {
    take_state(State::DEAD);
    _fall = instant ? 3 : 0;
    _velocity = {};
    defer([this] { _stand_solid(state != State::DEAD); });
}
