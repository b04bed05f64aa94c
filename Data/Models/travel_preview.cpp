// Journeys between two answers of the server: how fast, how far, until when.
//
// Times of day are coarse numbers, so everything here counts seconds from the start of what it foresees.
#include <limits>
#include <vector>

#include "Data/Models/adventure_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/points.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/talent_model.h"
#include "Data/Models/terrain_model.h"
#include "Data/Models/transport_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/workshop_model.h"

namespace {

using travel_model::EPSILON;

// Stands for a journey that can't be finished and for a need that never runs down.
constexpr double INFINITE = std::numeric_limits<double>::infinity();
constexpr double DAY = 86400;

// The finest step that times around this one can surely tell apart. Rules are asked that much later, so that a change
// which falls on a moment counts as done.
double tick(double time) {
    // At a time of 1.7e9 seconds this gives about 1.5e-6. Below about 1.1e9 the floor of 1e-6
    // takes over.
    return std::max(1e-6, 4 * time * std::numeric_limits<double>::epsilon());
}

const Value& movement() {
    return travel_model::definitions()["movement"];
}

bool in_world(const Value& profile) {
    return profile["travel"]["map_id"].view() == "world";
}

// The profile keeps whole points and the fraction apart. They are joined here and split again by
// _keep_stamina.
double stamina_of(const Value& profile) {
    return std::max(0.0, profile["stamina"].real() + profile["travel"]["stamina_remainder"].real());
}

// A part of the way and what its ground does to the speed.
struct Stretch {
    double kilometres = 0;
    double speed = 1;
};

// Only the world map has ground that matters; elsewhere the way is one stretch at speed 1.
std::vector<Stretch> stretches(const Value& profile, Point target) {
    const double length = travel_model::distance_km(profile, target);
    if (!in_world(profile))
        return {{length, 1}};
    std::vector<Stretch> found;
    double last = 0;
    for (const auto& [end, terrain] :
         terrain_model::movement_segments(to_point(profile["travel"]["position"]), target)) {
        // The segments end at fractions of the way. Ends of 0.25 and 1 on 8 km become stretches of
        // 2 and 6 km.
        found.push_back({(end - last) * length, terrain_model::speed(terrain)});
        last = end;
    }
    return found;
}

// Seconds per kilometre, the ground aside.
double pace(const Value& profile, std::string_view mode, double time) {
    // Driving and going on foot take their speed from different rules. The ground is left out
    // because callers divide by the stretch's own speed.
    const double speed = mode == "drive"
                             ? inventory_capacity::speed(profile, time) * premium_model::speed(profile, time)
                             : survival_model::speed_multiplier(profile, time);
    return travel_model::movement_seconds(mode, profile["travel"]["map_id"].view(), profile) / speed;
}

// How long the pace surely holds, in seconds since `start`.
double next_change(const Value& profile, double start, double now, double until) {
    // Asking a tick later keeps an expiry that falls on `now` from being found again. The result
    // is also at least that tick ahead, unless `until` comes first, so the loops that step by it
    // can't stand still.
    const double later = now + tick(start);
    const double change = survival_model::next_expiry(profile, start + later, start + until) - start;
    return std::min(until, std::max(change, later));
}

// On the way to one target.
struct Leg {
    double start = 0;
    // Seconds since then.
    double now = 0;
    // Stamina and fuel are filled in by whoever makes the leg and used up by go, which never
    // refills them.
    double stamina = 0;
    double fuel = 0;
    double covered = 0;
    bool arrived = false;

    // Goes in steps over which pace and costs stay the same, and adds to `covered`. It returns
    // early, with `arrived` untouched, when time, stamina or fuel runs out. `until` counts from
    // `start`, like `now`.
    void go(const Value& profile, Point target, std::string_view mode, double until) {
        const double liters = mode == "drive" ? transport_model::rules(profile)["liters_per_km"].real() : 0;
        for (const Stretch& stretch : stretches(profile, target)) {
            double left = stretch.kilometres;
            while (left > EPSILON) {
                if (now >= until - EPSILON)
                    return;
                const double moment = start + now + tick(start);
                const double rate = pace(profile, mode, moment) / stretch.speed;
                const double cost = travel_model::stamina_cost(profile, mode, moment);
                // A step ends at the next change or at the end of the stretch. At 100 seconds per
                // kilometre with 250 seconds to the change, 2.5 of 4 km are done; stamina 5 at a
                // cost of 4 per kilometre then cuts that to 1.25 km.
                double step = rate > 0 ? std::min(left, (next_change(profile, start, now, until) - now) / rate) : left;
                if (cost > 0)
                    step = std::min(step, stamina / cost);
                if (liters > 0)
                    step = std::min(step, fuel / liters);
                // With stamina or fuel already empty the step is 0, and the loop would never end.
                if (!(step > 0))
                    return;
                covered += step;
                left -= step;
                now += step * rate;
                stamina = std::max(0.0, stamina - step * cost);
                fuel = std::max(0.0, fuel - step * liters);
                // This leaves only the inner loop. If the stretch was finished with the last of
                // the stamina, the check below lets the way go on, so arriving with nothing left
                // still counts as arriving.
                if ((cost > 0 && stamina <= EPSILON) || (liters > 0 && fuel <= EPSILON))
                    break;
            }
            if (left > EPSILON)
                return;
        }
        arrived = true;
    }
};

// Carries a copy of the profile along its journey.
class Preview {
public:
    // `until` comes in as a time of day and is kept as seconds since the record's time, as the leg
    // counts them.
    Preview(const Value& source, double until)
        : _profile(source),
          _start(source["travel"]["updated_at"].real()),
          _until(until - _start),
          _maximum(source["stats"]["stamina"].real()),
          _leg{_start, 0, stamina_of(source), transport_model::fuel(source)} {}

    // Each turn of the loop either rests or moves up to the next event, until the journey is gone,
    // the time is used up or a step reports that nothing more can happen.
    Value result() {
        while (_journey().is_record() && _leg.now < _until - EPSILON) {
            // Needs and health have to be brought up to the moment first, because the choice below
            // and the check for resting read them from the profile.
            survival_model::advance(_profile, _time());
            if (_profile["health"].real(1) <= 0)
                _stop("rest_unavailable");
            else if (_resting() ? !_rest() : !_move())
                break;
        }
        _keep_stamina();
        return _profile;
    }

private:
    const Value& _journey() const { return _profile["travel"]["journey"]; }
    // A copy, so that _move can hold on to it while it changes the journey.
    std::string _mode() const { return _journey()["mode"].text(); }
    double _time() const { return _start + _leg.now; }
    // Asked a tick late, so that an effect which ends right now no longer makes the way free.
    double _cost() const { return travel_model::stamina_cost(_profile, _mode(), _time() + tick(_start)); }
    // A goal above the maximum could never be reached, and the rest would not end.
    double _goal() const { return std::min(_maximum, _journey()["rest_goal"].real()); }

    // Removing the journey ends the loop in result. The reason stays behind, and arrival_seconds
    // takes it as a sign that the route can't be finished.
    void _stop(const char* reason) {
        _profile.set({"travel", "journey"}, nullptr);
        _profile.set({"travel", "route_stop"}, reason);
    }

    // Splits 41.7 into 41 and 0.7; 41.99999999 counts as 42 with nothing over. This runs once
    // after the loop, so until then the current stamina is in the leg and not in the profile.
    void _keep_stamina() {
        const double whole = std::floor(_leg.stamina + EPSILON);
        _profile.set("stamina", static_cast<int64_t>(whole));
        _profile.set({"travel", "stamina_remainder"}, std::max(0.0, _leg.stamina - whole));
    }

    // Only a route has rests.
    bool _resting() {
        if (!_journey().has("route_id") || !(_journey()["rest_goal"].real() > 0))
            return false;
        // While moving costs nothing there is no reason to wait for stamina, and the goal is
        // dropped below.
        if (_leg.stamina < _goal() - EPSILON && _cost() > 0)
            return true;
        _profile.set({"travel", "journey", "rest_goal"}, 0);
        return false;
    }

    // Both answer whether there is anything left to foresee.
    bool _rest() {
        if (!travel_model::route_can_rest(_profile, _time())) {
            _stop("rest_unavailable");
            return false;
        }
        const double from = _leg.now, missing = _goal() - _leg.stamina;
        // Counts from _time(), so _leg.now must not change before the gain is settled.
        const auto gained = [&](double end) { return travel_model::regeneration(_profile, _time(), _start + end); };
        double end = travel_model::route_rest_boundary(_profile, _time(), _start + _until) - _start;
        // At least a tick of progress, but never beyond what was asked for.
        end = std::min(_until, std::max(end, from + tick(_start)));
        double gain = gained(end);
        if (gain >= missing) {
            // Camps and premium make the gain uneven over time, so the moment of the goal is found
            // by halving. 35 halvings narrow a whole day to about 2.5e-6 seconds. `end` stays on
            // the side where the goal is reached, which is why the gain can be set to exactly what
            // was missing.
            double early = from;
            for (int i = 0; i < 35; i++) {
                const double middle = (early + end) / 2;
                (gained(middle) >= missing ? end : early) = middle;
            }
            gain = missing;
        }
        _leg.stamina = std::min(_maximum, _leg.stamina + gain);
        _leg.now = end;
        _profile.set({"travel", "updated_at"}, _time());
        return true;
    }

    // Takes one leg to the current target, then settles what ended it: arrival, empty stamina,
    // empty fuel or the time.
    bool _move() {
        const std::string mode = _mode();
        const double cost = _cost(), before = _leg.now;
        const Point from = to_point(_profile["travel"]["position"]), target = to_point(_journey()["target"]);
        const double length = travel_model::distance_km(_profile, target);
        // The leg is used again for each target, and go only adds to the distance and never clears
        // the arrival.
        _leg.covered = 0;
        _leg.arrived = false;
        _leg.go(_profile, target, mode, _until);
        _profile.set({"travel", "updated_at"}, _time());
        // Short of the target, the position is the covered share of the straight line: 3 of 12 km
        // put it a quarter of the way along.
        if (_leg.arrived)
            _turn(target);
        else if (length > 0)
            _profile.set({"travel", "position"},
                         to_value(from + (target - from) * std::min(1.0, _leg.covered / length)));

        if (_journey().is_null())
            return false;
        // Looked at after _turn, so a waypoint reached with the last stamina leaves only the rest
        // of the route to be counted.
        if (cost > 0 && _leg.stamina <= EPSILON) {
            if (!_journey().has("route_id") || !travel_model::route_can_rest(_profile, _time())) {
                _stop("rest_unavailable");
                return false;
            }
            // Rests for what the remaining way costs, as far as the maximum allows. With 6 km left
            // at 4 per kilometre the goal is 24, or 20 if that is the maximum.
            const double needed = travel_model::route_distance(_profile["travel"]) * cost;
            _profile.set({"travel", "journey", "rest_goal"}, std::min(_maximum, needed));
            // If the goal isn't above the present stamina, resting would gain nothing and the loop
            // would go round in place.
            return _goal() > _leg.stamina + EPSILON;
        }
        if (mode == "drive" && _leg.fuel <= EPSILON && transport_model::needs_fuel(transport_model::rules(_profile))) {
            _stop("fuel_empty");
            return false;
        }
        // A leg of no length takes no time but still uses up a waypoint, so arriving counts as
        // progress too. With neither, the next turn would be the same again.
        return _leg.arrived || _leg.now > before;
    }

    // At a target: on to the next waypoint, or the end.
    void _turn(Point target) {
        _profile.set({"travel", "position"}, to_value(target));
        // A copy, because the waypoint is removed from the list before it is set as the target.
        const Value next = _journey()["waypoints"][0];
        if (next.is_null()) {
            _profile.set({"travel", "journey"}, nullptr);
            return;
        }
        _profile.remove({"travel", "journey", "waypoints", 0});
        _profile.set({"travel", "journey", "target"}, next);
    }

    // The order of these members matters: `_until` and `_leg` are initialized from `_start`.
    Value _profile;
    double _start = 0;
    double _until = 0;
    double _maximum = 0;
    Leg _leg;
};

// Steps from change to change like Leg::go, but asks nothing of stamina or fuel.
double duration(const Value& profile, const std::vector<Stretch>& way, std::string_view mode, double start) {
    double now = 0;
    for (const Stretch& stretch : way) {
        double left = stretch.kilometres;
        while (left > EPSILON) {
            const double rate = pace(profile, mode, start + now + tick(start)) / stretch.speed;
            if (!(rate > 0))
                break;
            // Ground with speed 0 makes the rate infinite, and the way is never finished.
            if (!std::isfinite(rate))
                return INFINITE;
            // With 2 km left at 100 seconds per kilometre and a change after 50 seconds, half a
            // kilometre is done and 1.5 km go on at the new rate.
            const double end = next_change(profile, start, now, now + left * rate);
            left -= (end - now) / rate;
            now = end;
        }
    }
    return now;
}

// Such a journey has its end written in `ends_at`; pace and stamina play no part in it.
bool is_jump(const Value& journey) {
    return journey["mode"].view() == "boost" || journey["mode"].view() == "test";
}

// When a need has fallen so far that nobody rests any more. A good meal holds it for a while.
double hungry_at(const Value& profile, const std::string& need, std::string_view meal, double after) {
    const Value& needs = profile["needs"];
    double held = after;
    for (const Value& effect : needs["effects"].items())
        if (effect["id"].view() == meal)
            held = std::max(held, effect["expires_at"].real());
    // A saving stretches the time per point: 100 seconds with a saving of 0.2 become 125.
    double seconds = survival_model::definitions()[need + "_seconds_per_point"].real() /
                     (1 - talent_model::bonus(profile, need + "_saving"));
    if (premium_model::active(profile, after))
        seconds /= premium_model::rules()["needs_multiplier"].real(1);
    // A need of 70 has 20 points to go, which at 125 seconds each is 2500 seconds after the meal
    // wears off. The 50 must match route_can_rest.
    return seconds > 0 ? held + std::max(0.0, needs[need].real(100) - 50) * seconds : INFINITE;
}

// The longest time that one burning camp nearby warms the character; camps don't add up.
double warmed(const Value& profile, double start, double end) {
    const Point position = to_point(profile["travel"]["position"]);
    const double radius = workshop_model::data()["camp"]["radius"].real();
    double longest = 0;
    for (const Value& camp : profile["workshop"]["camps"].items())
        if (camp["phase"].view() == "burning" && position.distance(to_point(camp["position"])) <= radius)
            longest = std::max(
                longest, std::min(end, camp["burn_end"].real()) - std::max(start, camp["ignite_end"].real(start)));
    return longest;
}

}

Value travel_model::motion_preview(const Value& profile, double until) {
    const Value& travel = profile["travel"];
    // A jump is drawn between its ends by whoever shows it.
    if (!travel["journey"].is_record() || is_jump(travel["journey"]) || until <= travel["updated_at"].real() + EPSILON)
        return profile;
    return Preview(profile, until).result();
}

// One leg to one target, without rests or waypoints. The profile isn't changed, and a time before
// the record's gives 0.
double travel_model::visual_distance(const Value& profile, Point target, std::string_view mode, double until) {
    const double start = profile["travel"]["updated_at"].real();
    Leg leg{start, 0, stamina_of(profile), transport_model::fuel(profile)};
    leg.go(profile, target, mode, until - start);
    return leg.covered;
}

double travel_model::arrival_seconds(const Value& profile) {
    const Value& travel = profile["travel"];
    const Value& journey = travel["journey"];
    const double start = travel["updated_at"].real();
    if (!journey.is_record())
        return 0;
    if (is_jump(journey))
        return std::max(0.0, journey["ends_at"].real() - start);
    if (!journey.has("route_id"))
        return duration_to(profile, to_point(journey["target"]), journey["mode"].view());
    Value fresh = profile;
    // A stop left from an earlier journey would otherwise be taken for a failure of this one.
    fresh.remove({"travel", "route_stop"});
    const Value end = motion_preview(fresh, start + DAY)["travel"];
    if (!end["journey"].is_null() || end.has("route_stop"))
        return INFINITE;
    // The preview moves `updated_at` along with the journey, so on arrival it holds the moment of
    // arrival.
    return std::max(0.0, end["updated_at"].real() - start);
}

double travel_model::duration_to(const Value& profile, Point target, std::string_view mode) {
    return duration_to(profile, target, mode, profile["travel"]["updated_at"].real());
}

double travel_model::duration_to(const Value& profile, Point target, std::string_view mode, double start) {
    return duration(profile, stretches(profile, target), mode, start);
}

double travel_model::duration_for_distance(const Value& profile, double kilometres, std::string_view mode,
                                           double start) {
    return duration(profile, {{kilometres, 1}}, mode, start);
}

double travel_model::movement_seconds(std::string_view mode, std::string_view map, const Value& profile) {
    if (mode == "drive") {
        // Driving is measured by the run: 120 seconds per kilometre with a multiplier of 4 make
        // 30.
        const double faster = transport_model::rules(profile)["speed_multiplier"].real(1);
        return movement_seconds("run", map, profile) / faster;
    }
    // A map's own movement record replaces the general one as a whole.
    const Value& own = map_definition(map)["movement"];
    return (own.is_record() ? own : movement())[std::string(mode) + "_seconds_per_km"].real();
}

double travel_model::stamina_cost(const Value& profile, std::string_view mode, double time) {
    if (mode == "drive" || !in_world(profile) || survival_model::has_effect(profile, "energized", time))
        return 0;
    const double running = movement()["stamina_per_km"].real();
    // Walking costs a quarter of running: 8 per kilometre become 2, and 1.8 with a saving of 0.1.
    return mode == "walk" ? running * 0.25 * (1 - talent_model::bonus(profile, "walk_saving")) : running;
}

double travel_model::running_cost(const Value& profile, double time) {
    if (survival_model::has_effect(profile, "energized", time))
        return 0;
    return geometry::rules()["run_stamina_per_second"].real() * (1 - talent_model::bonus(profile, "walk_saving"));
}

double travel_model::regeneration(const Value& profile, double start, double end) {
    const double split = premium_model::boundary(profile, start, end);
    // Premium is judged by the start of a span, so a span that crosses its boundary is counted in
    // two parts. The strict comparison makes both parts shorter, which ends the recursion.
    if (split > start && split < end)
        return regeneration(profile, start, split) + regeneration(profile, split, end);
    if (end <= start || inventory_capacity::overloaded(profile, start))
        return 0;
    // On the world map a second counts half, and a second beside a camp counts 2. Of 100 seconds
    // with 40 warm ones, 50 + 60 = 110 are credited.
    const double rested = in_world(profile) ? (end - start) * 0.5 + warmed(profile, start, end) * 1.5
                                            : (end - start) * movement()["regeneration_in_places"].real(1);
    const double premium =
        premium_model::active(profile, start) ? premium_model::rules()["regeneration_multiplier"].real(1) : 1;
    return movement()["regeneration_per_second"].real() * rested * (1 + talent_model::bonus(profile, "regeneration")) *
           premium;
}

double travel_model::route_distance(const Value& travel) {
    const Value& journey = travel["journey"];
    if (!journey.is_record())
        return 0;
    Point last = to_point(journey["target"]);
    double length = to_point(travel["position"]).distance(last);
    for (const Value& waypoint : journey["waypoints"].items()) {
        length += last.distance(to_point(waypoint));
        last = to_point(waypoint);
    }
    // Points are in parts of the map's width: 0.15 on a map 100 km wide is 15 km.
    return length * map_definition(travel["map_id"].view())["width_km"].real();
}

bool travel_model::route_can_rest(const Value& profile, double time) {
    const Value& needs = profile["needs"];
    return needs["hunger"].real(100) > 50 + EPSILON && needs["thirst"].real(100) > 50 + EPSILON &&
           !inventory_capacity::overloaded(profile, time);
}

double travel_model::route_rest_boundary(const Value& profile, double after, double until) {
    // Whatever comes first of an effect ending, a respawn, and hunger or thirst reaching the limit
    // for resting.
    const double boundary = std::min(
        {survival_model::next_expiry(profile, after, until), adventure_model::next_respawn(profile, after, until),
         hungry_at(profile, "hunger", "satiated", after), hungry_at(profile, "thirst", "hydrated", after)});
    return std::max(after + tick(after), boundary);
}
