// retro_field.h
// The field seen through one's own eyes: a 3D place in hard pixels, with everybody in it, the weapon in hand, and what
// is written over it. It only shows what the field's scene state holds, and tells the field screen where one looks.
//
//     auto view = make<RetroField>();
//     view->canvas = scene_state;
//     screen->add(std::move(view));
//
// While it isn't `active` (no place, or one that is being built) the field is played without it.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Data/Models/vehicle_motion.h"
#include "Platform/Core/space.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/task.h"
#include "Systems/Retro/View/retro_activities.h"

class RetroActor;
class RetroLoadingScreen;
class RetroPlace;
class RetroVehicle;
class RetroWeaponView;
class Camera;
class SpaceView;
class Thing;
class SpotLight;
class canvas;
class retro_aim;
class retro_air;
class retro_creatures;
class retro_marks;
class retro_ordnance;
class retro_people;
class retro_rifts;
class retro_search_ring;
class retro_status;
class retro_tint;

class RetroField : public Control, public HearsFirst {
public:
    // Metres above the ground, on foot.
    static constexpr double EYE = 1.6;
    // The left part of the view, whose touches steer the steps.
    static constexpr double MOVE_SHARE = 0.42;

    RetroField();

    // Whether a room can be seen this way at all; and the scenes with the arenas among the maps, as places want them.
    static bool covers(std::string_view map, std::string_view room);
    static Value scenes();

    // --- To be set before it enters the tree.
    ::canvas* canvas = nullptr;

    // --- Where one looks. Radians; ahead is (-sin yaw, -cos yaw) in the field. Up is positive.
    double yaw = 0;
    double pitch = 0;
    Point forward2d() const;
    // The way in the field that a stick means: right is x, back is y.
    Point world_move(Point stick) const;
    // Turns the view by a movement of the mouse or of a finger, in units.
    void look(Point way, bool by_touch = true);
    // Turns smoothly: for a vehicle's heading that the server corrected.
    void ease_yaw(double difference);

    // --- What the field screen tells in every frame.
    // The aim is held, and a firearm in hand.
    bool aiming = false;
    // How much of taking out a weapon is left, 1 to 0.
    double drawing = 0;
    // Of the vehicle that he rides.
    vehicle_motion::Drive drive;
    // Off while a window covers the field: no look, no steps, no crosshair.
    void set_hears_input(bool hears);
    // While he captures a shard, and while he fishes.
    std::optional<AnomalyScene> anomaly;
    std::optional<FishingScene> fishing;

    // --- What it tells.
    // The picture shows a place.
    bool active() const;
    // A place is being built, or its card still covers the view.
    bool loading() const;
    // The last picture, at which it stops until it is shown again; empty while it isn't active.
    Picture snapshot();
    bool crosshair_shown() const;
    // For the line of notes: a text, how many seconds it stays at least, and whether it is only about this place.
    Signal<std::string, double, bool> noted;

    // --- Fingers that steer the steps: the field screen's stick takes them over.
    Signal<int, Point> move_touch;
    struct Finger {
        int finger = 0;
        // In the window.
        Point place = {};
    };
    std::optional<Finger> waiting_move_finger() const;
    void forget_move_finger(int finger);

    // --- What happened to the player.
    void confirm_hit();
    void concuss(double seconds);
    // A grenade leaves the hand; the scene state's preview of its flight.
    void throw_released(const Value& preview);
    // Where his shots and grenades begin, and where one that was aimed at a point of the ground ends. Metres.
    Point3 muzzle_point() const;
    Point3 aim_point(Point ground) const;

    // --- What can be used, as the field's interactions list it; null for nothing.
    bool shelter_active() const;
    Value shelter_object(const Value& profile);
    Value rift_object() const;
    // Opens one there, whatever the world's anomalies say.
    void open_rift(std::string_view kind, Point at);
    // A soft light on what is within reach; none for null.
    void highlight(const Value& object);

    // --- For its own pieces.
    SpaceView& space() const { return *_view; }
    // Null while there is none.
    RetroPlace* place() const { return _place; }
    const SpotLight& torch() const { return *_torch; }
    // What people say stands there, over their heads.
    Control& bubbles() const;
    const retro_search_ring& search_ring() const { return *_search_ring; }
    // By the id of its body or of its kind, and by the identity of his row; null for who isn't seen.
    const RetroActor* enemy_actor(std::string_view id) const;
    const RetroActor* person_actor(uint64_t model) const;
    void for_figures(const std::function<void(RetroActor& figure)>& function) const;
    void add_threat(Point source);
    // The heart of the laboratory, where there is one.
    void show_core(bool alive, bool bursts);
    void light_hands(const Colour& tint);
    // As bright as that, and as far and wide as the lamp shines (`range_m`, `cone_degrees`).
    void light_torch(double energy, const Value& lamp);
    void tint_night_vision(bool on);
    void tint_flash(double strength);

    bool hear_first(const Event& event) override;
    void refresh_preferences();

protected:
    ~RetroField() override;
    void assemble() override;
    void update(double seconds) override;
    void visibility_changed() override;
    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    void release(const Touch& touch) override { _forget_finger(touch.finger); }
    void cancel(const Touch& touch) override { _forget_finger(touch.finger); }

private:
    // retro_field.cpp
    void _forget_finger(int finger);
    bool _other_view_plays() const;
    void _show_place(double seconds);
    void _feed_weapon();
    void _fire(std::string_view family);
    Task<> _mark_swing(std::string style, double delay);
    bool _creature_before_eyes() const;
    void _update_aim(double seconds);
    void _update_glare(double seconds);
    const Value& _transport() const;
    std::string _seat() const;

    // retro_field_eye.cpp
    void _move_eye(double seconds);
    Point _seat_offset() const;

    // retro_field_place.cpp
    std::string _wanted_place() const;
    void _open_card();
    void _leave_place();
    Task<> _build_place();
    Thing* _rehearse();
    void _add_layers();
    void _park_vehicle();
    void _turn_to_arrive();

    SpaceView* _view = nullptr;
    Camera* _camera = nullptr;
    SpotLight* _torch = nullptr;
    retro_tint *_flash_tint = nullptr, *_night_tint = nullptr;
    RetroWeaponView* _weapon = nullptr;
    retro_search_ring* _search_ring = nullptr;
    retro_aim* _aim = nullptr;
    Control* _glare = nullptr;
    retro_status* _status = nullptr;
    retro_air* _air = nullptr;
    RetroLoadingScreen* _card = nullptr;

    RetroPlace* _place = nullptr;
    std::string _place_key;
    // The map in which one arrived last.
    std::string _arrived;
    bool _building = false;
    retro_marks* _marks = nullptr;
    retro_ordnance* _ordnance = nullptr;
    RetroVehicle* _parked = nullptr;
    const std::unique_ptr<retro_creatures> _creatures;
    const std::unique_ptr<retro_people> _people;
    const std::unique_ptr<retro_rifts> _rifts;
    std::string _highlighted;
    Weak<Node> _highlight;
    double _until_bags = 0;

    bool _hears_input = true;
    std::vector<int> _look_fingers;
    std::vector<Finger> _move_fingers;
    bool _drags_mouse = false, _right_button = false;

    // Radians still to turn; the eye and the player's point of the last frame, in field units.
    double _yaw_left = 0;
    std::optional<Point> _eye, _last_point;
    double _speed_ratio = 0;
    // Counted in strides.
    double _bob = 0, _last_stride = 0;
    // Up and to the side, radians.
    Point _recoil;
    // What is left of a blast's trembling, from 1 on, and how much of it and of his stride the player wants to see.
    double _tremor = 0, _shake = 1;
    double _hit_flash = 0, _shot_age = 1;
    double _aim_blend = 0;
    double _dazzle = 0;
};
