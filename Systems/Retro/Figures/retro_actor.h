// retro_actor.h
// A living thing drawn as a flat picture that always turns to the camera: five drawn views, some of them mirrored, show
// it from eight sides. It does nothing by itself: the field moves it. What an enemy does is decided by the server.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "Platform/Space/solids.h"
#include "Platform/Space/sprite.h"

class Model;
class Particles;

// Pictures of one figure in rows of cells, one column for each view.
struct RetroSheet {
    Picture picture = {};
    // Its row of the manifest: `frames`, `facing`, `frame_facing`.
    Value form = {};
    // The same cells with what shines by itself: eyes, lamps, embers. Few have it.
    Picture lights = {};
    // And with what of an arena's set takes its colour, all else black. Clothes that were put together may have it.
    Picture accents = {};

    explicit operator bool() const { return picture.exists(); }
    int rows() const { return static_cast<int>(form["frames"].size()); }
    // The last one where there is none.
    Rect cell(int row, int column) const;
    // Which way the cell was drawn to look: right above 0, left below, neither at 0.
    int64_t drawn_way(int row, int column) const;
};

class RetroActor : public Thing {
public:
    enum class State { IDLE, CHASE, ATTACK, HURT, DEAD };

    // The manifest of all sheets by key, and whether it knows how to draw a figure of that key.
    static const Value& sheets();
    static bool has_sprite(std::string_view key);
    // Empty for an unknown key.
    static RetroSheet sheet(std::string_view key);

    // --- To be set before it enters a place.
    std::string actor_id;
    std::string sprite_key;
    double height = 1.8;
    // The share of it up to the head's top: beasts leave room above them.
    double crown = 1;
    bool hostile = true;
    // The field moves it; all others stand where they are.
    bool puppet = false;
    // Never shown: the place draws its body by other means.
    bool bodiless = false;
    // Nobody bumps into it, and no shot meets it.
    bool untouchable = false;
    // How wide it stands on the ground, in metres; 0 for what is as narrow as a person.
    double breadth = 0;
    // Drawn by the alpha of its tint: ghosts.
    bool see_through = false;

    // --- At any time.
    State state = State::IDLE;
    // Where it looks, on the ground, length 1.
    Point facing{0, -1};
    Colour tint;
    // Metres that the picture floats above the ground.
    double visual_lift = 0;
    // The share of the picture that is cut off below: riders in their seats.
    double hide_below = 0;
    // About the way that one looks at it.
    double visual_roll = 0;

    // Clothes that were put together for one person. What acting looks like is made when it is first needed.
    struct Look {
        std::string key = {};
        RetroSheet walk = {};
        std::function<RetroSheet()> action = {};
    };
    void set_look(Look look);
    // The colours of a gear set of the arena that it wears, and the one that its accents were drawn in. Whole sets have
    // motes around them.
    struct SetGlow {
        Colour accent = {};
        Colour drawn = {};
        bool full = false;

        bool operator==(const SetGlow&) const = default;
    };
    void set_pvp(const std::optional<SetGlow>& glow);

    // A puppet's next moment, once a frame. Without a heading it keeps looking where it did.
    struct Moment {
        Point at = {};
        Point heading = {};
        bool moving = false;
        bool attacking = false;
        bool pained = false;
        bool dead = false;
    };
    void drive(const Moment& moment);
    // Metres a second.
    Point velocity() const { return _velocity; }
    // Its body among the solids of its place; none while it is dead.
    Solids::Id solid() const { return _solid; }

    void die(bool instant = false);

protected:
    void assemble() override;
    void enter() override;
    void leave() override;
    void update(double seconds) override;
    void step() override;

    // Every frame: picks what is seen of it from where the camera stands.
    virtual void display(Point to_camera, bool looks_right);
    // One cell of a sheet, mirrored where it was drawn the other way.
    void show_cell(const RetroSheet& sheet, int row, int column, Point to_camera, bool looks_right);

    // The next step of its life, 60 a second, as long as it has one.
    virtual void live(double seconds);
    void take_state(State next);
    double in_state() const { return _in_state; }
    // Where it stands from now on, having come there on foot.
    void walk_to(Point next, double seconds);
    // Shows so many more pictures of walking.
    void stride(double pictures) { _beat += pictures; }
    // None outside of a place.
    Solids* solids() const;

    Sprite* body = nullptr;

    // As large as the body and a hair nearer to the camera.
    void lay_over_body(Sprite& upper, double nearer) const;

private:
    void _measure();
    bool _show_action(bool sideways, Point to_camera, bool looks_right);
    int _walk_row() const;
    void _stand_solid(bool solid);

    void _show_glow(const RetroSheet& sheet, const Rect& cell);
    void _show_lights(const RetroSheet& sheet, const Rect& cell);
    void _show_shadow(Point to_camera);

    Look _look;
    std::optional<SetGlow> _set_glow;
    Sprite* _glow = nullptr;
    Sprite* _lights = nullptr;
    Model* _shadow = nullptr;
    Particles* _aura = nullptr;
    RetroSheet _walk, _action;
    Solids::Id _solid = Solids::NONE;
    // Metres in a pixel of its pictures.
    double _pixel = 0.01;
    Point _velocity;
    // Counts the pictures of walking.
    double _beat = 0;
    double _in_state = 0;
    int _fall = 0;
};
