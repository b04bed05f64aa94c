// How the eye goes with the body: it follows its steps, nods with its stride, sits in its seats and jumps with its
// shots.
#include "Platform/Core/number.h"
#include "Platform/Space/camera.h"
#include "Systems/Field/canvas.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

// Seconds in which most of the way is done.
constexpr double EYE_EASE = 0.06, HEADING_EASE = 0.15;
// Field units: a farther jump isn't walked.
constexpr double SNAP = 48;
// Metres a second, and strides.
constexpr double WALK = 5.6, STRIDE_PACE = 2.4;

// After a blast: radians, and seconds.
constexpr double TREMOR = 0.03, TREMBLES = 0.9;

struct Seat {
    std::string_view seat;
    // Metres above the ground, and to the left of the vehicle's middle.
    double height;
    double left;
};
constexpr Seat SEATS[] = {
    {"car", 1.2, 0.36}, {"truck", 1.95, 0.5}, {"armor", 1.75, 0.55}, {"buggy", 1.2, 0.34}, {"tractor", 1.85, 0}};

Seat seat_of(std::string_view seat) {
    const auto known = std::ranges::find(SEATS, seat, &Seat::seat);
    return known == std::end(SEATS) ? Seat{seat, RetroField::EYE, 0} : *known;
}

}

// The driver sits on the left.
Point RetroField::_seat_offset() const {
    const std::string seat = _seat();
    return seat.empty() ? Point() : Point{std::sin(drive.heading), -std::cos(drive.heading)} * seat_of(seat).left;
}

void RetroField::_move_eye(double seconds) {
    const Point point = canvas->point + canvas->visual_offset;
    const double metres = _place->mpp, moved = point.distance(_last_point.value_or(point));
    if (moved < SNAP) {
        const double share = std::min(1.0, moved * metres / std::max(seconds, 0.001) / WALK);
        _speed_ratio += (share - _speed_ratio) * approach(6, seconds);
    }
    _last_point = point;
    _bob += std::clamp(canvas->stride - std::exchange(_last_stride, canvas->stride), 0.0, STRIDE_PACE * seconds);

    const double turned = std::abs(_yaw_left) < 0.0005 ? _yaw_left : _yaw_left * approach(1 / HEADING_EASE, seconds);
    yaw += turned;
    _yaw_left -= turned;
    _hit_flash = std::max(0.0, _hit_flash - seconds);
    _recoil = _recoil * (1 - approach(9, seconds));

    const std::string seat = _seat();
    if (!seat.empty() || !_eye || _eye->distance(point) > SNAP)
        _eye = point;
    else
        _eye = *_eye + (point - *_eye) * approach(1 / EYE_EASE, seconds);
    const double nod = (std::abs(std::sin(_bob * TAU)) - 0.6) * 0.06 * _speed_ratio * (1 - 0.7 * _aim_blend) * _shake;
    _camera->place = raised(*_eye * metres + _seat_offset(), (seat.empty() ? EYE : seat_of(seat).height) + nod);
    _tremor = std::max(0.0, _tremor - seconds / TREMBLES);
    const double tremble = TREMOR * _shake * _tremor * _tremor, phase = 60 * _tremor;
    _camera->turn = {pitch + _recoil.y + tremble * std::sin(phase), yaw + _recoil.x + tremble * std::sin(1.7 * phase),
                     0};
}
