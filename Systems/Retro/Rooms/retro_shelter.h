// retro_shelter.h
// The player's own house, seen from within: a room that his shelter's level makes a ruin or a home, and in it the
// furniture that he placed. It reads the live profile by itself and shows what has changed.
//
// Its own places are metres from the north-west corner of the floor; `at` gives them in the place.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Scene/task.h"
#include "Platform/Space/model.h"
#include "Systems/Retro/Place/retro_mesh_batch.h"

class RetroKit;
class RetroPlace;

class retro_shelter : public Thing {
public:
    static constexpr double HEIGHT = 3;

    static bool applies(std::string_view map, std::string_view room);
    // The whole place, in place of an ordinary room.
    static Task<> build_place(RetroKit& kit);

    explicit retro_shelter(RetroPlace& place);
    void build(const Value& profile);
    // Darkness outside, 0 to 1.
    void set_lighting(double darkness);
    Point3 at(Point3 local) const { return _origin + local; }

    // The slot that is looked at, from an eye along a way of length 1; empty for none.
    std::string target(Point3 eye, Point3 look) const;
    // Lights its frame, and shows the piece that could be placed there.
    void set_aim(std::string_view slot, std::string_view piece = {});
    // Sparks at a slot, or all over the room.
    void celebrate(std::string_view slot);

protected:
    void update(double seconds) override;

private:
    struct Opening;
    // A place on a wall: its middle, its size, and the way out of the wall.
    struct WallSpot {
        Point3 middle = {};
        Size size = {};
        Point3 normal = {};
    };
    // Where a flat picture stands and how it is turned.
    struct Stand {
        Point3 place = {};
        double yaw = 0;
        double pitch = 0;
    };

    // retro_shelter.cpp
    void _rebuild();
    void _build_shell();
    void _build_views();
    void _build_window();
    void _build_rays();
    void _build_lamps();
    void _dress();
    void _build_motes();
    void _apply_light();
    // The same in the light of the room; `turns` for what shows its front to the viewer.
    Finish _in_light(const Finish& plain, bool turns = false);
    Model* _flat(Thing* parent, Size size, const Stand& stand, const Finish& finish) const;
    void _add_view(const Opening& opening);
    void _add_ray(Point3 from, Size size, const Colour& tint, double power);
    void _add_glow(Thing* parent, Point3 place, double side, const Colour& tint, double power) const;
    static Stand _facing(Point3 place, Point3 normal);

    // retro_shelter_furniture.cpp
    void _build_pieces();
    void _place_piece(const Value& slot, const std::string& piece);
    Model* _add_model(const std::string& name, const Value& slot);
    void _add_shadow(const Value& slot);
    void _hang_carpet(const Value& slot, std::string_view piece);
    void _hang_painting();
    void _lay_pet(const Value& slot);
    void _light_fire(const Value& slot, std::string_view stove);
    void _flicker(double seconds);
    void _build_marks();
    std::vector<Point3> _outline(const Value& slot) const;
    WallSpot _wall_spot(const Value& slot, double push) const;
    Box3 _volume(const Value& slot) const;

    // retro_shelter_changes.cpp
    Value _live_profile() const;
    void _take(const Value& profile);
    void _show_changes(const Value& profile);
    // Where something new stands; empty when nothing does.
    std::string _news(const Value& shelter) const;

    RetroPlace& _place;
    Point3 _origin;
    Value _profile;
    int64_t _level = 1;
    double _darkness = 0;

    // Both are replaced whole with every change.
    Thing* _house = nullptr;
    Thing* _pieces = nullptr;
    Finish _kit;
    // All that takes the light of the room.
    std::vector<Finish> _lit;
    std::vector<Finish> _views;
    struct Ray {
        Finish finish;
        double power;
    };
    std::vector<Ray> _rays;

    double _fire_power = 0, _fire_clock = 0;

    struct Mark {
        std::string slot;
        Finish finish;
    };
    std::vector<Mark> _marks;
    std::string _aim, _ghost_piece;
    Model* _ghost = nullptr;

    // Of the shelter's record, as it was shown last.
    Value _shown;
    double _since_look = 0;
};
