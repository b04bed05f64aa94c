// canvas.h
// The one record of what the field shows at this moment: where the character stands and aims, enemies and other people
// with smoothed places, shots, blasts, darkness, the running world time.
//
// The field screen writes it from every profile and from its own prediction; the 3D view, the map and the plates read
// it every frame. It draws nothing: what one draws on is the runtime layer's `Canvas`. Places are field units of the
// room (x right, y down), angles radians with 0 along +x.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/number.h"
#include "Platform/Interface/control.h"
#include "Systems/Field/remote_player.h"

class ambient_camps;
class damage_effects;
class visibility;

// An enemy as it is shown, between the server's last two words about it.
struct EnemyRow {
    bool visible = false;
    // The server's latest record of it.
    Value body = {};
    Point point = {};
    // The newest place that the server told.
    Point target = {};
    int64_t attack_seq = 0;
    // Seconds since its last attack, up to 1.
    double attack_age = 1;
    // One of the eight directions while a special move turns it, else -1.
    int spin_facing = -1;

    // The straight way it walks now, by the device's clock; no span means that it eases to its target.
    Point move_from = {};
    double move_at = 0;
    double move_span = 0;
    double sampled_at = 0;
    double warning_started = 0;
};

class canvas : public Control {
public:
    canvas();

    // --- To be set before it enters the tree, and with every profile.
    std::string map_id = "razdolye";
    std::string room = "yard";
    // Whose clock it follows.
    std::string clock_owner;
    // Seconds on the server's clock. Never runs back.
    double world_time = 0;

    // --- The character, as the field screen predicts him. He is drawn at `point` + `visual_offset`.
    Point point{720, 660};
    Point visual_offset;
    // One of the eight directions.
    int facing = 4;
    double aim_angle = PI / 2;
    bool walking = false;
    bool running = false;
    // All that he has walked, in field units.
    double gait_distance = 0;
    // Counted in strides; a footstep sounds at every half.
    double stride = 0;

    // --- His weapon: `item_id`, `family`, `interval`, `rounds`, `capacity` and more.
    Value weapon;
    // Seconds since his last shot, up to 0.3: when it drops, he has fired.
    double shot_age = 1;
    bool reloading = false;
    double reload_fraction = 0;
    // While he aims a throw: `path`, `duration`, `point`.
    Value throw_preview;
    // What he and his enemies threw.
    Value projectiles;

    // --- Who else is there.
    Value encounter;
    // The enemies that roam the room outside of a fight.
    Value population;
    // `id`, `point`, `direction`, `moving`, `attack_at`; and where it is shown, (0, 0) before that is known.
    Value pet;
    Point pet_point;
    std::vector<RemotePlayer> remote_players;
    // By the body's id. `prepare_enemy` brings them up to date.
    std::map<std::string, EnemyRow, std::less<>> enemy_rows;
    std::vector<Value> death_markers;
    // The story, which tells whose lair is beaten.
    Value campaign;

    // --- What it owns, from its entry on.
    damage_effects* damage_fx = nullptr;
    visibility* night_overlay = nullptr;
    // The latest one; null before the first.
    const Value& profile() const;
    ambient_camps* ambient = nullptr;

    // A blast went off near the character: 1 at its centre, 0 far off.
    Signal<double> blast_near;

    // After `map_id` and `room` were written; after `encounter`, `population` and `pet` were.
    void prepare_room();
    void prepare_enemy();
    void set_deaths(const Value& profile);
    // The character fired, as far as this client knows.
    void fire();

    // "map/room", by which all that belongs to a room is told apart.
    std::string place() const { return map_id + "/" + room; }
    // Where a shot from the muzzle of someone who stands at `ground` ends.
    Point trace_shot(Point ground, Point source, double angle, const Value& weapon) const;
    double body_health(const Value& body) const;
    // Whether one who has fallen is still there.
    bool still_lies(const Value& body) const;
    // How large figures of players, and of all others, stand in this room.
    double player_scale() const;
    double actor_scale() const;
    // Someone left: he is shown no more.
    void forget_person(uint64_t model);
    // Rectangles of the screen that plates over enemies must leave free, in its own units.
    std::vector<Rect> status_reserved_rects() const;
    // Whether the room has a lair of that flag and it is beaten.
    bool lair_beaten(std::string_view flag) const;
    // The weapon that an enemy sounds like.
    static std::string_view enemy_voice(std::string_view enemy_id, std::string_view body_key);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _sample(EnemyRow& row, const std::string& id);
    void _announce_attack(const EnemyRow& row, std::string_view id);
    void _announce_windup(EnemyRow& row);
    void _move_enemy(EnemyRow& row, double seconds);
    void _move_pet(double seconds);
    void _step();

    std::string _room_key;
    std::string _rows_key;
    double _stepped_distance = 0;
    int _step_number = 0;
};

// Whoever holds the scene state and has controls over it, which plates must not cover.
class reserves_status {
public:
    virtual ~reserves_status() = default;
    virtual std::vector<Rect> boss_status_reservations() const = 0;
};
