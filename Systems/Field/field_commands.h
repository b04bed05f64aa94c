// field_commands.h
// Everything that the player does in the field becomes a command here, one at a time: what waits, what goes first, how
// walking is sent in windows, and how a bad line is borne without losing or doubling a step.
#pragma once
#include <array>
#include <limits>
#include <optional>
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Scene/signal.h"
#include "Systems/Networking/request_failure.h"

class field_steps;
class view;

class field_commands {
public:
    field_commands(::view& screen, field_steps& steps) : _screen(screen), _steps(steps) {}

    // One of each may wait. In this order they are sent, all before the steps.
    enum Wish {
        SHELTER,
        RADIO,
        THROW,
        DEVICE,
        CODE,
        FERRY,
        GUIDE,
        PRESS,
        FISHING,
        CROSS,
        MEDICINE,
        RELOAD,
        RIDE,
        WEAPON,
        WISHES
    };
    void ask(Wish wish, std::string action, Value payload = Value::record());
    bool waits(Wish wish) const { return _wishes[wish].has_value(); }
    void drop(std::initializer_list<Wish> wishes);
    // What the player wants to use, by its id.
    std::string target;

    // The character at this moment.
    struct Moment {
        double seconds = 0;
        bool moving = false;
        bool riding = false;
        bool running = false;
        // The trigger is pulled.
        bool fire = false;
        bool in_fight = false;
        // Something moves by itself: the server is asked for news.
        bool lively = false;
        int facing = 0;
        double aim = 0;
        bool first_person = false;
        bool down_the_sight = false;
    };
    // Sends what is due, at most one command.
    void send(const Moment& now);
    // At once, ahead of all others.
    void send_now(const std::string& action, const Value& payload = Value::record());

    bool busy() const;
    // All that may hold something up, for the log.
    std::string state() const;
    bool under_way(std::string_view action) const { return _number != NONE && _action == action; }
    // After a refusal, until the next profile.
    bool halted() const { return _halted; }
    bool first_failure() const { return _failures == 1; }
    void recover(double seconds, bool running);
    // The server was last told that the trigger is pulled.
    bool fire_told() const { return _fire_told; }
    // The last command went out while the trigger was free.
    bool sent_without_fire() const { return !_last["fire"].boolean() && !_last["held"].boolean(); }

    // An older profile than the stored one changes nothing.
    static bool is_stale(const Value& newer, const Value& stored);
    // Settles which steps it counts. `elsewhere`: another room or map.
    void take(const Value& profile, bool elsewhere);
    // The host's word on a request; `refusal` is null for success.
    enum class End {
        not_ours,
        done,
        // It was answered without its steps: they are gone.
        steps_dropped,
        // The server doesn't know first person. The command goes again without it.
        no_eyes,
        // Nothing came of it, though the next one may do.
        in_vain,
        halted,
    };
    End ended(int number, const request_failure* refusal);

    // The page is parked, or the program paused.
    void rest(bool parked);
    void wake();

private:
    static constexpr int NONE = -1;
    struct Request {
        std::string action;
        Value payload;
        double asked_at = 0;
    };

    void _forget_old_wishes();

    using Way = Signal<std::string, Value>;
    void _send(const std::string& action, Value payload);
    void _send(const std::string& action, Value payload, Way& by);
    bool _send_wish();
    bool _send_steps(const Moment& now);
    bool _send_trigger(const Moment& now);
    void _send_news(const Moment& now);
    Value _stance(const Moment& now) const;
    void _add_view(Value& payload, const Moment& now) const;
    bool _moves_under_way() const { return _sent_seq >= 0; }
    End _fail_softly(request_failure::Kind kind);
    void _halt();
    double _back_off() const;

    ::view& _screen;
    field_steps& _steps;
    std::array<std::optional<Request>, WISHES> _wishes;

    // The one under way; its number is 0 until the host has told it.
    int _number = NONE;
    std::string _action;
    Value _last;
    // The number that the steps under way have, and the last one that the server counted.
    int64_t _sent_seq = -1;
    int64_t _seq = 0;
    int64_t _throws = 0;
    bool _running = false;

    double _since_sent = 1;
    double _until_fire = 0;
    double _since_news = 0;
    double _sent_aim = std::numeric_limits<double>::infinity();
    bool _fire_told = false;

    // The answer to some steps was lost: whether they were counted is asked first.
    bool _unsure = false;
    bool _halted = false;
    double _wait = 0;
    int _failures = 0;
};
