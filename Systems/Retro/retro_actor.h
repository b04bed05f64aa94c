// retro_actor.h
// A living thing drawn as a flat picture that always turns to the camera: five drawn views, some of them mirrored, show
// it from eight sides. A puppet is moved by the field; an enemy that isn't one lives by itself, for the preview.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/random.h"
#include "Platform/Space/solids.h"
#include "Platform/Space/sprite.h"

// What a sheet of pictures holds; its cells stand in rows, one column for each view.
struct RetroSheet {
    Picture picture = {};
    // `frames`, `facing`, `frame_facing` of the manifest.
    Value form = {};

    bool exists() const { return picture.exists(); }
    int rows() const { return static_cast<int>(form["frames"].size()); }
    // The nearest one where there is none.
    Rect cell(int row, int column) const;
    // Which way the cell is drawn to look: right above 0, left below, neither at 0.
    int64_t drawn_way(int row, int column) const;
};

class RetroActor : public Thing {
public:
    enum class State { IDLE, CHASE, ATTACK, HURT, DEAD };

    // All sheets by key, and whether one of that key can walk or stand.
    static const Value& sheets();
    static bool has_sprite(std::string_view key);
    static RetroSheet sheet(std::string_view key);

    // --- To be set before it enters the tree.
    std::string actor_id;
    std::string sprite_key;
    double height = 1.8;
    bool hostile = true;
    int64_t hp = 60;
    bool puppet = false;
    // Never shown: the place draws its body by other means.
    bool bodiless = false;
    // Whom it bumps into and whom it hears; null for a puppet in a test.
    Solids* solids = nullptr;

    // --- At any time.
    State state = State::IDLE;
    // Where it looks, on the ground, length 1.
    Point facing{0, -1};
    Colour tint;
    // Metres that the picture floats above the ground.
    double visual_lift = 0;
    // The part of the picture that is cut off below: riders in their seats.
    double hide_below = 0;
    // About the way that one looks at it.
    double visual_roll = 0;
    // Fights from afar.
    bool ranged = false;

    // Clothes that were put together for this figure: `key`, and sheets for walking and for acting.
    struct Look {
        std::string key = {};
        RetroSheet walk = {};
        // Made when it is first needed.
        std::function<RetroSheet()> action = {};
    };
    void set_look(Look look);

    // A puppet's next moment. Without a heading it keeps looking where it did.
    struct Moment {
        Point at = {};
        Point heading = {};
        bool moving = false, attacking = false, pained = false, dead = false;
    };
    void drive(const Moment& moment);

    // For those that live by themselves.
    void hurt(int64_t damage, Point3 from);
    void alert();
    void die(bool instant = false);

    Point velocity() const { return _velocity; }

protected:
    ~RetroActor() override;
    void assemble() override;
    void update(double seconds) override;
    void step() override;
    // Every frame.
    virtual void display();
    // One cell of a sheet, mirrored where it is drawn the other way.
    void show_cell(const RetroSheet& sheet, int row, int column, bool looks_right);

    Sprite* body = nullptr;

private:
    void _take_sheets(RetroSheet walk, RetroSheet action);
    void _live(double seconds);
    void _set_state(State next);
    void _alarm();

    Look _look;
    RetroSheet _walk, _action;
    Solids::Id _solid = Solids::NONE;
    // Metres in a pixel of its pictures.
    double _pixel = 0.01;
    Point _velocity;
    double _beat = 0;
    double _in_state = 0;
    double _until_thought = 0, _until_turn = 0, _until_strike = 0;
    int _fall = 0;
    Random _random = Random::free();
};
