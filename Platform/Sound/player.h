// player.h
// A node that plays one sound at a time:
//
//     auto* rain = add<Player>(Sound::load("Data/Audio/Soundscape/amb_rain.ogg"), "Ambience");
//     rain->set_loops(true);
//     rain->play();
//
// It pauses while its node doesn't run, and falls silent with it. "placed_player.h" is the same at a place of a 3D
// world.
#pragma once
#include <memory>
#include <string>

#include "Platform/Scene/node.h"
#include "Platform/Sound/sound.h"

namespace sound_parts {
class Voice;
}

// What all players have in common. Changes glide, so that they may come at any time.
class Playing {
public:
    Playing(const Playing&) = delete;
    Playing& operator=(const Playing&) = delete;

    // Takes effect with the next `play`.
    const Sound& sound() const { return _sound; }
    void set_sound(Sound sound) { _sound = std::move(sound); }
    // One that there isn't means the master bus.
    const std::string& bus() const { return _bus; }
    void set_bus(std::string bus);
    // In decibels.
    double level() const { return _level; }
    void set_level(double level);
    // How fast it plays, and so how high it sounds.
    double pitch() const { return _pitch; }
    void set_pitch(double pitch);
    // Its end fades into its beginning, which shortens each round by 50 ms.
    bool loops() const { return _loops; }
    void set_loops(bool loops);
    // From that second on; what lies beyond the end counts from the beginning again. Cuts off what still plays.
    void play(double from = 0);
    void stop();
    // Stands still where it is; a paused one still counts as playing, and begins paused.
    bool paused() const { return _paused; }
    void set_paused(bool paused);
    bool playing() const { return _voice != nullptr; }
    // The second that is heard; 0 when nothing plays.
    double position() const;
    // At its natural end, never after `stop`.
    Signal<> finished;

protected:
    explicit Playing(Node* node) : _node(node) {}
    ~Playing();

    struct Heard {
        double level = 0;
        // From -1, all at the left, to 1.
        double side = 0;
    };
    // What the listener gets of it at this moment; the level is a factor.
    virtual Heard heard() const = 0;

private:
    friend class SoundStage;
    struct Gains {
        float left = 0;
        float right = 0;
        bool operator==(const Gains&) const = default;
    };
    Gains _gains() const;
    void _tell_bus();
    // Once a frame, while it plays.
    void _tend();

    Node* _node;
    Sound _sound;
    std::string _bus = "Master";
    double _level = 0;
    double _pitch = 1;
    bool _loops = false;
    bool _paused = false;
    // What the mixer was told last.
    bool _stands = false;
    Gains _told;
    std::shared_ptr<sound_parts::Voice> _voice;
};

class Player : public Node, public Playing {
public:
    Player() : Playing(this) {}
    explicit Player(Sound sound, std::string bus = "Master");

    // From -1, all at the left, to 1, all at the right.
    double side() const { return _side; }
    void set_side(double side) { _side = side; }

private:
    Heard heard() const override { return {1, _side}; }
    double _side = 0;
};
