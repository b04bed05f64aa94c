/*
 * Plays one piece of bench work as a timed scene over a backdrop with a spinning disc. The phase
 * runs from idle to work, through pending if the result comes early, to reveal and back to idle;
 * the clock counts seconds within it. Each update advances clock, disc and particles and asks for
 * a redraw, and draw derives the picture from that state. Places are shares of the backdrop
 * picture, so they stay on its details at any size. The signals revealed and finished mark the
 * start and end of the reveal.
 */
#include "Systems/Crafting/bench_stage.h"

#include <algorithm>
#include <cmath>

#include "Platform/Core/number.h"
#include "Systems/UI/large_picture.h"

namespace {

// The least time of a work, and that of its reveal.
constexpr double WORK = 1.6, REVEAL = 1.5;
// In radians a second, so a little over four turns.
constexpr double FULL_SPEED = 26;
// From here on the tool bites.
constexpr double BITES = 8;
// When the product takes the place of the piece.
constexpr double APPEARS = 0.35;
constexpr int STARS = 10;

Point pair(const Value& list, Point otherwise) {
    return {list[0].real(otherwise.x), list[1].real(otherwise.y)};
}

// Fades are computed from a clock that may run past their end; the clamp turns such values into 0
// or 1.
float alpha(double value) {
    return static_cast<float>(std::clamp(value, 0.0, 1.0));
}

}

// A place missing from the record falls back to the number given here. The third entry of disc and
// piece is a size, as a share of the picture's height.
bench_stage::bench_stage(const std::string& backdrop, const std::string& disc, const Value& places)
    : _backdrop(add<large_picture>(backdrop)),
      _disc(add<large_picture>(disc)),
      _disc_at(pair(places["disc"], {0.66, 0.56})),
      _disc_radius(places["disc"][2].real(0.15)),
      _squash(places["squash"].real(0.42)),
      _piece_at(pair(places["piece"], {0.36, 0.55})),
      _piece_size(places["piece"][2].real(0.2)),
      _contact_at(pair(places["contact"], {0.64, 0.5})),
      _effect(places["effect"].text("sparks")) {
    set_pointer(Pointer::ignores);
    // They only bring the pictures.
    _backdrop->set_visible(false);
    // Hidden, because draw paints both itself, in its own order and with the disc squashed and
    // turned.
    _disc->set_visible(false);
    set_updating(true);
}

// Phases -------------------------------------------------------------------------------------------------------------

void bench_stage::_enter(Phase phase) {
    _phase = phase;
    _clock = 0;
    redraw();
}

// Ignored while a work or reveal is under way, so the piece can't change in the middle of it.
void bench_stage::set_piece(const Picture& piece, int64_t stars) {
    if (!idle())
        return;
    _piece = piece;
    _stars = stars;
    redraw();
}

void bench_stage::start_work() {
    _particles.clear();
    _enter(Phase::work);
}

// Emits no signal. The disc runs down and particles in flight finish, as update goes on until both
// are done.
void bench_stage::stop() {
    _enter(Phase::idle);
}

// Can be called at any moment of the work. A result after 0.5 seconds waits until 1.6; a later one
// shows at once. From idle, the clock is set to the full work time, so the reveal starts without a
// wait.
void bench_stage::reveal(bool ok, const Picture& product, int64_t stars, int64_t dust, Point target) {
    if (idle()) {
        start_work();
        _clock = WORK;
    }
    _ok = ok;
    _product = product;
    _dust = dust;
    _target = target;
    _won_stars = stars;
    // Set directly and not through _enter, which would put the clock back to 0 and make the work
    // last longer.
    if (_clock < WORK)
        _phase = Phase::pending;
    else
        _begin_reveal();
}

void bench_stage::_begin_reveal() {
    _enter(Phase::reveal);
    const Point middle = _place(_piece_at);
    _particles.burst(middle, _ok);
    // Only success brings dust and new stars; after a failure the old stars stay.
    if (_ok) {
        _particles.gain(middle, _dust);
        _stars = _won_stars;
    }
    // Emitted last, when phase, particles and stars are already those of the reveal.
    revealed.emit();
}

// The product becomes the piece only after success and if there is a picture of it. The phase is
// idle before finished goes out, so a listener may set the next piece or start again.
void bench_stage::_end_reveal() {
    _enter(Phase::idle);
    if (_ok && _product)
        _piece = _product;
    finished.emit();
}

void bench_stage::update(double seconds) {
    // Checked before the early return, so that an idle stage is painted anew once both pictures
    // are there.
    if (const bool ready = _backdrop->shown() && _disc->shown(); ready != _ready) {
        _ready = ready;
        redraw();
    }
    // Idle alone is not enough to rest: the disc may still be slowing down and particles may still
    // fly.
    if (idle() && _speed <= 0.01 && _particles.empty())
        return;
    _clock += seconds;
    _turn(seconds);
    if (_works() && _speed > BITES)
        _particles.work(_effect, _place(_contact_at), _speed, seconds);
    if (_phase == Phase::pending && _clock >= WORK)
        _begin_reveal();
    else if (_phase == Phase::reveal && _clock >= REVEAL)
        _end_reveal();
    // The target is in window coordinates and is converted in each frame, so the dust still finds
    // it if the stage moves.
    _particles.move(seconds, to_window().undone()(_target));
    redraw();
}

void bench_stage::_turn(double seconds) {
    // During the reveal the wanted speed falls evenly to zero within 0.8 seconds.
    const double wanted = _works()                  ? FULL_SPEED
                          : _phase == Phase::reveal ? FULL_SPEED * std::max(0.0, 1 - _clock / 0.8)
                                                    : 0;
    // Closes a share of the gap in each frame, faster when speeding up than when slowing down.
    // From rest the disc passes the biting speed after about 0.15 seconds. The cap at 1 stops a
    // long frame from overshooting.
    _speed += (wanted - _speed) * std::min(1.0, seconds * (wanted > _speed ? 2.5 : 1.6));
    _spin = std::fmod(_spin + _speed * seconds, TAU);
}

// Places -------------------------------------------------------------------------------------------------------------

Rect bench_stage::_picture_area() const {
    const Size whole = _backdrop->shown().size();
    if (whole.x <= 0 || whole.y <= 0)
        return inside();
    // The larger ratio makes the picture cover the stage, with the excess cut off evenly. A
    // picture of 800 by 400 on a stage of 400 by 300 is scaled by 0.75 to 600 by 300 and starts at
    // x = -100.
    const Size covers = whole * std::max(size().x / whole.x, size().y / whole.y);
    return {(size() - covers) / 2, covers};
}

Point bench_stage::_place(Point share) const {
    const Rect area = _picture_area();
    return {area.x + area.width * share.x, area.y + area.height * share.y};
}

double bench_stage::_side() const {
    return _picture_area().height * _piece_size;
}

Rect bench_stage::_piece_area() const {
    const double side = _side();
    return {_place(_piece_at) - Point{side / 2, side / 2}, {side, side}};
}

// Drawing ------------------------------------------------------------------------------------------------------------

void bench_stage::draw(Canvas& canvas) {
    const Canvas::Scope scope(canvas);
    // The backdrop may be larger than the stage, and particles may fly beyond it.
    canvas.clip(inside());
    if (_backdrop->shown())
        canvas.picture(_backdrop->shown(), _picture_area(), {.hard = true});
    else
        canvas.rect(inside(), rgb(0x141713));
    _draw_disc(canvas);
    _draw_piece(canvas);
    _draw_stars(canvas);
    if (_works() && _speed > BITES)
        _draw_contact(canvas);
    _particles.draw(canvas);
    if (_phase == Phase::reveal && _clock < 0.35) {
        const float light = alpha(1 - _clock / 0.35);
        canvas.rect(inside(), _ok ? rgb(0xfff4d6, 0.5f * light) : rgb(0xc22a1a, 0.35f * light));
    }
}

void bench_stage::_draw_disc(Canvas& canvas) {
    if (!_disc->shown())
        return;
    const double radius = _picture_area().height * _disc_radius;
    const Canvas::Scope scope(canvas);
    // The order matters: the squash is set before the turn, so the disc spins in its own plane and
    // is then flattened. The other way round, the flattened ellipse itself would tumble.
    canvas.shift(_place(_disc_at));
    canvas.scale(1, _squash);
    if (_speed > 4)
        canvas.ring({}, 0.8 * radius, rgb(0xfff2dc, alpha(std::min(0.3, _speed / 70))), 3);
    canvas.turn(_spin);
    canvas.picture(_disc->shown(), {-radius, -radius, 2 * radius, 2 * radius}, {.tint = {1, 1, 1, 0.9f}, .hard = true});
}

void bench_stage::_draw_piece(Canvas& canvas) {
    Rect area = _piece_area();
    const Point middle = _place(_piece_at);
    const bool revealed = _phase == Phase::reveal, failed = revealed && !_ok;
    if (_works()) {
        // The shaking grows with the disc's speed, up to 1.5 either way from speed 20 on. The glow
        // uses the unshaken middle and stays still.
        const double shake = 1.5 * std::min(1.0, _speed / 20);
        area.x += _random.real(-shake, shake);
        area.y += _random.real(-shake, shake);
    } else if (failed && _clock < 0.5) {
        // A failed piece swings by up to 8 to each side, dying out over half a second.
        area.x += std::sin(70 * _clock) * 8 * (1 - _clock / 0.5);
    }
    // Pulses between 0.1 and 0.6 during the work; after a success it fades from 1 and is gone
    // after 1.2 seconds.
    const double glow = _works() ? 0.35 + 0.25 * std::sin(9 * _clock) : revealed && _ok ? 1 - _clock / 1.2 : 0;
    for (int ring = 0; glow > 0 && ring < 4; ring++)
        canvas.disc(middle, area.width * (0.42 + 0.1 * ring), rgb(0xc8f0c0, alpha(glow * 0.12 / (ring + 1))));
    // By then the opening flash, which also lasts 0.35 seconds, has faded. Without a product
    // picture the old piece stays.
    const bool shows_product = revealed && _ok && _product && _clock >= APPEARS;
    if (const Picture& piece = shows_product ? _product : _piece)
        canvas.picture(piece, area, {.hard = true});
    if (failed)
        _draw_crack(canvas, area);
}

void bench_stage::_draw_crack(Canvas& canvas, const Rect& piece) const {
    // Offsets from the piece's centre in shares of its width. The caller passes the shaken area,
    // so the crack moves with the piece.
    constexpr Point WAY[] = {{-0.05, -0.42}, {0.06, -0.12}, {-0.04, 0.05}, {0.08, 0.38}};
    Point way[std::size(WAY)];
    for (size_t i = 0; i < std::size(WAY); i++)
        way[i] = piece.center() + WAY[i] * piece.width;
    const float seen = alpha(_clock / 0.25);
    canvas.lines(way, rgb(0x1a0f0a, seen), 4);
    canvas.lines(way, rgb(0xff7a3c, 0.8f * seen), 1.6);
}

void bench_stage::_draw_stars(Canvas& canvas) const {
    if (_stars <= 0)
        return;
    const Rect piece = _piece_area();
    const double star = std::clamp(piece.width / 13, 5.0, 11.0);
    // Ten stars at a pitch of 2.2 span 19.8, plus one radius at each end 21.8; a width of 22.8
    // leaves half a star radius at each side.
    const Rect plate = {piece.center().x - 11.4 * star, piece.bottom() + 0.3 * star, 22.8 * star, 2.6 * star};
    canvas.rect(plate, rgb(0x14110c, 0.72f));
    canvas.outline(plate, rgb(0x9a7a3e), 1.5);
    int64_t lit = _stars;
    // They light up one after the other.
    if (_phase == Phase::reveal && _ok)
        lit = std::min(lit, std::clamp<int64_t>(cut((_clock - 0.45) / 0.08), 0, STARS));
    for (int i = 0; i < STARS; i++) {
        const Point middle = {plate.center().x + (i - (STARS - 1) / 2.0) * 2.2 * star, plate.center().y};
        Point corners[10];
        for (int corner = 0; corner < 10; corner++) {
            // Starts at the top; odd corners lie at 0.45 of the radius, which makes five points.
            const double angle = corner * PI / 5 - PI / 2;
            corners[corner] = middle + Point{std::cos(angle), std::sin(angle)} * star * (corner % 2 ? 0.45 : 1.0);
        }
        canvas.polygon(corners, i < lit ? rgb(0xffd66b) : rgb(0x2a2620, 0.85f));
        canvas.lines(corners, rgb(0x14110c), 1.5, true);
    }
}

// The names must match those in bench_particles::work. A glint has no drawing here and shows only
// its particles.
void bench_stage::_draw_contact(Canvas& canvas) const {
    const Point at = _place(_contact_at);
    const double pulse = 0.5 + 0.5 * std::sin(31 * _clock);
    if (_effect == "sparks") {
        for (int ring = 0; ring < 3; ring++)
            canvas.disc(at, (6 + 7 * ring) * (1 + 0.3 * pulse), rgb(0xffb45a, alpha(0.22 / (ring + 1))));
    } else if (_effect == "thread") {
        const Point needle = at + Point{0, std::sin(38 * _clock) * 7}, eye = needle - Point{0, 26};
        canvas.line(eye, needle, rgb(0xd6dcde), 2.5);
        canvas.line(eye, eye + Point{14, -14}, rgb(0xf3ecd8), 1);
    } else if (_effect == "smoke") {
        canvas.disc(at, 4 + 2 * pulse, rgb(0xff8a3c, 0.55f));
    } else if (_effect == "steam") {
        for (int ring = 0; ring < 2; ring++)
            canvas.disc(at + Point{0, 10}, (18 + 12 * ring) * (1 + 0.15 * pulse),
                        rgb(0xff9a4a, alpha(0.12 / (ring + 1))));
    }
}
