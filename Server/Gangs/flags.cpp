#include "Server/Gangs/flags.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "Data/Models/gang_model.h"
#include "Server/Gangs/gang_record.h"

namespace {

constexpr double FULL = 100, NEVER = std::numeric_limits<double>::infinity();
// Each further man adds half of the first, up to five of them.
constexpr double MORE = 0.5, MOST_SPEED = 3;
// Walls make it a third longer.
constexpr double WALLED = 0.75;

const Value& rules() {
    return gang_model::rules()["capture"];
}

// The hours of the night in which nobody takes what belongs to others.
bool is_quiet(double now) {
    const Value& hours = rules()["quiet_hours_msk"];
    const auto hour = static_cast<int64_t>(std::floor(gang_record::seconds_of_day(now) / gang_record::HOUR));
    return hour >= hours[0].whole() && hour < hours[1].whole();
}

// When the night begins or ends next.
double next_turn_of_night(double now) {
    const double today = now - gang_record::seconds_of_day(now);
    double next = NEVER;
    for (const Value& hour : rules()["quiet_hours_msk"].items()) {
        const double turn = today + hour.real() * gang_record::HOUR;
        next = std::min(next, turn > now ? turn : turn + gang_record::DAY);
    }
    return next;
}

struct Motion {
    // Whose people are at it; empty while the flag recovers or stands still.
    std::string attacker;
    bool contested = false;
    // Per cent a second.
    double hold = 0;
    double attack = 0;
};

Motion recovering(const Value& flag) {
    Motion motion;
    if (flag["attack"].real() > 0)
        motion.attack = -FULL / rules()["attack_seconds"].real();
    else if (flag["hold"].real() < FULL)
        motion.hold = FULL / rules()["hold_seconds"].real();
    return motion;
}

Motion motion_of(const Value& flag, double now) {
    const std::string_view owner = flag["owner"].view();
    std::map<std::string_view, int> sides;
    bool are_guards_fighting = false;
    for (const Entry& one : flag["there"].entries()) {
        const std::string_view gang = one.value["gang"].view();
        if (one.value["until"].real() <= now || gang.empty())
            continue;
        if (one.value["kept_off"].boolean())
            are_guards_fighting = true;
        else
            sides[gang]++;
    }
    const bool is_defended = !owner.empty() && sides.erase(owner) > 0;
    // Until they have won or lost, all stays as it was.
    if (sides.empty() && !is_defended && are_guards_fighting)
        return {.attacker = {}, .contested = true};
    if (sides.empty() || (!owner.empty() && (flag["shield_until"].real() > now || is_quiet(now))))
        return recovering(flag);
    Motion motion;
    motion.contested = is_defended || sides.size() > 1;
    if (motion.contested)
        return motion;
    const auto& [gang, people] = *sides.begin();
    const double speed =
        std::min(MOST_SPEED, 1 + MORE * (people - 1)) * (flag["fortified_until"].real() > now ? WALLED : 1);
    motion.attacker = gang;
    const bool is_others = flag["attack"].real() > 0 && flag["attacker"].view() != gang;
    if (!owner.empty() && flag["hold"].real() > 0 && !is_others)
        motion.hold = -speed * FULL / rules()["hold_seconds"].real();
    else
        motion.attack = (is_others ? -speed : speed) * FULL / rules()["attack_seconds"].real();
    return motion;
}

// When a number that moves so fast comes to its end.
double end_of(double number, double rate, double now) {
    if (rate == 0)
        return NEVER;
    return now + (rate > 0 ? FULL - number : -number) / rate;
}

}

Value flags::at(const Value& flag, double now) {
    const Motion motion = motion_of(flag, flag["at"].real());
    const double passed = now - flag["at"].real();
    const auto moved = [&](const char* key, double rate) {
        // What all but reached its end in the moment that was worked out for it is there.
        constexpr double NEARLY = 1e-4;
        const double number = std::clamp(flag[key].real() + rate * passed, 0.0, FULL);
        return number < NEARLY ? 0 : number > FULL - NEARLY ? FULL : number;
    };
    Value then = flag;
    then.set("hold", moved("hold", motion.hold));
    then.set("attack", moved("attack", motion.attack));
    if (!motion.attacker.empty() && then["attack"].real() > 0 && motion.attack > 0)
        then.set("attacker", motion.attacker);
    then.set("at", now);
    return then;
}

std::string_view flags::state(const Value& flag, double now) {
    const bool is_held = !flag["owner"].view().empty();
    if (is_held && flag["shield_until"].real() > now)
        return "shield";
    if (is_held && is_quiet(now))
        return "quiet";
    const Motion motion = motion_of(flag, now);
    if (motion.contested)
        return "contested";
    if (!motion.attacker.empty())
        return "attack";
    return is_held ? "held" : "free";
}

std::string flags::attacker(const Value& flag, double now) {
    return motion_of(flag, now).attacker;
}

double flags::next_change(const Value& flag, double now) {
    const Motion motion = motion_of(flag, now);
    double next =
        std::min(end_of(flag["hold"].real(), motion.hold, now), end_of(flag["attack"].real(), motion.attack, now));
    bool is_anybody_there = false;
    const auto consider = [&](double moment) {
        if (moment > now)
            next = std::min(next, moment);
    };
    for (const Entry& one : flag["there"].entries()) {
        is_anybody_there |= one.value["until"].real() > now;
        consider(one.value["until"].real());
    }
    if (!is_anybody_there)
        return next;
    consider(flag["shield_until"].real());
    consider(flag["fortified_until"].real());
    return std::min(next, next_turn_of_night(now));
}

Value flags::held_by(std::string_view gang, double now) {
    return Value::record({{"owner", gang},
                          {"hold", FULL},
                          {"attack", 0.0},
                          {"attacker", ""},
                          {"at", now},
                          {"there", Value::record()},
                          {"shield_until", 0.0},
                          {"fortified_until", 0.0},
                          {"alarmed", false}});
}

std::string flags::winner(const Value& flag) {
    return flag["attack"].real() >= FULL ? flag["attacker"].text() : std::string();
}

void flags::hand_over(Value& flag, std::string_view gang, double now) {
    const Value there = flag["there"];
    flag = held_by(gang, now);
    flag.set("there", there);
    flag.set("shield_until", now + rules()["shield_seconds"].real());
}

void flags::forget(Value& flag, std::string_view gang) {
    if (flag["attacker"].view() == gang) {
        flag.set("attack", 0.0);
        flag.set("attacker", "");
    }
    for (const Entry& one : flag["there"].entries())
        if (one.value["gang"].view() == gang)
            flag.remove({"there", one.name()});
}
