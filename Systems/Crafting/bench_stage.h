// bench_stage.h
// The bench as a picture that works: its disc turns, the tool raises sparks, and what the server decided is revealed on
// the piece. The stars beneath count a stone's facets, or the steps by which a thing was improved.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"
#include "Systems/Crafting/bench_particles.h"

class large_picture;

class bench_stage : public Control {
public:
    // `places`: of disc, piece and contact in the picture, and the `effect`, as the bench's definition has them.
    bench_stage(const std::string& backdrop, const std::string& disc, const Value& places);

    // Only while nothing goes on.
    void set_piece(const Picture& piece, int64_t stars);
    void start_work();
    // What came of it. The dust flies to a place in the window. A success without a product picture keeps the piece.
    void reveal(bool ok, const Picture& product, int64_t stars, int64_t dust, Point target);
    // The reveal begins, and is over.
    Signal<> revealed;
    Signal<> finished;
    // At once, without a word.
    void stop();
    bool idle() const { return _phase == Phase::idle; }

protected:
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    enum class Phase { idle, work, pending, reveal };

    bool _works() const { return _phase == Phase::work || _phase == Phase::pending; }
    void _enter(Phase phase);
    void _begin_reveal();
    void _end_reveal();
    void _turn(double seconds);

    // What the backdrop covers, and places on it.
    Rect _picture_area() const;
    Point _place(Point share) const;
    double _side() const;
    Rect _piece_area() const;

    void _draw_disc(Canvas& canvas);
    void _draw_piece(Canvas& canvas);
    void _draw_crack(Canvas& canvas, const Rect& piece) const;
    void _draw_stars(Canvas& canvas) const;
    void _draw_contact(Canvas& canvas) const;

    large_picture* _backdrop;
    large_picture* _disc;
    bool _ready = false;
    Point _disc_at;
    double _disc_radius;
    double _squash;
    Point _piece_at;
    double _piece_size;
    Point _contact_at;
    std::string _effect;

    Phase _phase = Phase::idle;
    double _clock = 0;
    // Of the disc: its angle, and radians a second.
    double _spin = 0;
    double _speed = 0;
    Picture _piece;
    Picture _product;
    int64_t _stars = 0;
    int64_t _won_stars = 0;
    int64_t _dust = 0;
    bool _ok = false;
    Point _target;
    bench_particles _particles;
    Random _random = Random::free();
};
