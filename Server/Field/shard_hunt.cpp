// The player's search for shards in an anomaly, not the enemies' hunt for him: that is hunt.cpp.
//
// The profile's `anomaly` is what the character knows. Where the shard really lies stands in `run.secrets`, as does how
// many an anomaly still holds, so that coming back doesn't fill it.
#include "Server/Field/shard_hunt.h"

#include <algorithm>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Server/Field/encounters.h"
#include "Server/Field/timing_bar.h"
#include "Server/Field/ways.h"
#include "Server/Inventory/backpack.h"
#include "Server/Inventory/consuming.h"
#include "Server/Progress/deeds.h"
#include "Server/Travel/whereabouts.h"
#include "Server/areas.h"

namespace {

constexpr const char* SECRET = "anomaly";
// Longer silences of the client do no harm.
constexpr double SILENCE = 5;
// From so far on nothing of the shard is felt.
constexpr double FELT = 1200;
// Whoever lets go of a shard so far away loses it.
constexpr double HELD = 200;
// What is left of the whispering in somebody who wakes up.
constexpr double AWAKE = 55;

const Value& rules() {
    return anomaly_model::rules()["hunt"];
}

const Value& own(const field_moment& moment) {
    return moment.profile["anomaly"];
}

void set(field_moment& moment, std::string_view key, Value value) {
    moment.profile.set({"anomaly", key}, std::move(value));
}

Value& secret(field_moment& moment) {
    return moment.run.secrets;
}

const Value& hunt(const field_moment& moment) {
    return moment.run.secrets[SECRET];
}

void keep(field_moment& moment, std::string_view key, Value value) {
    secret(moment).set({SECRET, key}, std::move(value));
}

const Value& of_tier(const field_moment& moment, std::string_view rule) {
    return rules()[rule][std::to_string(hunt(moment)["tier"].whole(1))];
}

int64_t tier_of(int64_t level) {
    int64_t tier = 1;
    for (const Value& row : anomaly_model::rules()["tiers"].items())
        if (level >= row[0].whole())
            tier = row[1].whole();
    return tier;
}

// An outcome that the client tells once.
void tell(field_moment& moment, std::string_view kind, const Value& more = Value::record()) {
    Value result = Value::record({{"seq", own(moment)["result"]["seq"].whole() + 1}, {"kind", kind}});
    result.merge(more);
    set(moment, "result", result);
    keep(moment, "told", result["seq"]);
}

void forget_shard(field_moment& moment) {
    moment.profile.remove({"anomaly", "shard"});
    moment.profile.remove({"anomaly", "capture"});
}

// A wood hides what hangs above it, and the shard's own light: so it lies in a glade.
bool in_a_glade(Point spot, const Value& room) {
    constexpr double GLADE = 220;
    for (const Value& piece : room["retro_build"].items())
        for (size_t i = 0; i + 1 < piece["trees"].size(); i += 2)
            if (spot.distance({piece["trees"][i].real(), piece["trees"][i + 1].real()}) < GLADE)
                return false;
    return true;
}

// It lies somewhere else from now on: free, and not before his feet.
void hide_shard(field_moment& moment) {
    forget_shard(moment);
    const int64_t number = hunt(moment)["number"].whole() + 1;
    keep(moment, "number", number);
    Random chance = moment.chance("shard", number);
    const std::string room = own(moment)["room"].text(), kind = anomaly_model::kind_of(moment.profile);
    const Value& place = geometry::room_data(room, "world");
    const Rect bounds = to_rect(place["bounds"]).grown(-120);
    const Point here = geometry::position(moment.profile);
    Point best = bounds.center();
    for (int tries = 0, glades = 0; tries < 500 && glades < 12; tries++) {
        const double x = chance.real(bounds.x, bounds.right());
        const Point wanted{x, chance.real(bounds.y, bounds.bottom())};
        if (!in_a_glade(wanted, place))
            continue;
        glades++;
        const Point spot = ways::spot(wanted, room, "world");
        if (spot.distance(here) > best.distance(here))
            best = spot;
        if (best.distance(here) > rules()["least_way"].real())
            break;
    }
    const Value& colours = anomaly_model::rules()["shards"][kind];
    const std::string colour =
        colours[chance.whole(0, std::max<int64_t>(1, static_cast<int64_t>(colours.size())) - 1)].text("emerald");
    keep(moment, "point", to_value(best));
    keep(moment, "color", colour);
    keep(moment, "item_id", worded("shard_%s_%d", colour, hunt(moment)["tier"].whole(1)));
}

void begin(field_moment& moment) {
    const Value before = hunt(moment);
    const Value open = rows::find(anomaly_model::active(moment.now), "id", own(moment)["id"]);
    // What is left in each that is still open: whoever goes from one to the other finds neither full again.
    Value known = Value::record();
    for (const Value& each : anomaly_model::active(moment.now).items())
        if (const std::string id = each["id"].text(); before["known"].has(id))
            known.set(id, before["known"][id]);
    if (before.has("id"))
        known.set(before["id"].view(), before["left"]);
    const std::string_view id = own(moment)["id"].view();
    secret(moment).set(SECRET, Value::record({{"id", own(moment)["id"]},
                                              {"inside", true},
                                              {"at", moment.now},
                                              {"number", before["number"].whole()},
                                              {"left", known.has(id) ? known[id] : rules()["shards"]},
                                              {"known", known},
                                              {"told", before["told"].whole()},
                                              {"events", before["events"].whole()},
                                              {"tier", tier_of(open["level"].whole(1))}}));
    // The numbers of what was told go on, whoever wrote the record.
    if (own(moment)["result"]["seq"].whole() < before["told"].whole())
        set(moment, "result", Value::record({{"seq", before["told"]}, {"kind", ""}}));
    if (own(moment)["event"]["seq"].whole() < before["events"].whole())
        set(moment, "event", Value::record({{"seq", before["events"]}}));
    if (!own(moment).has("expires_at"))
        set(moment, "expires_at", open["expires_at"].real(moment.now));
    moment.profile.remove({"anomaly", "scan"});
    hide_shard(moment);
}

double distance(const field_moment& moment) {
    return geometry::position(moment.profile).distance(to_point(hunt(moment)["point"]));
}

bool has_shard(const field_moment& moment) {
    return hunt(moment)["left"].whole() > 0;
}

// --- What it does to people

// The share that gets through.
double felt(const field_moment& moment, std::string_view kind) {
    constexpr double HALF = 50;
    return HALF / (HALF + survival_model::resistance(moment.profile, kind, moment.now));
}

void expose(field_moment& moment) {
    // From here on the whispering has words.
    constexpr double RAVING = 80;
    const double seconds = std::clamp(moment.now - hunt(moment)["at"].real(), 0.0, SILENCE);
    const double near = has_shard(moment) ? std::clamp(1 - distance(moment) / FELT, 0.0, 1.0) : 0;
    const double dose = of_tier(moment, "dose").real() * mix(0.5, 1.5, near) * felt(moment, "radiation");
    keep(moment, "at", moment.now);
    set(moment, "closeness", std::round(near * 50) / 50);
    set(moment, "dose", std::round(dose * 100) / 100);
    const double gained = hunt(moment)["gained"].real() + dose * seconds;
    keep(moment, "gained", gained - std::floor(gained));
    if (gained >= 1)
        moment.profile.set("radiation", std::min<int64_t>(100, moment.profile["radiation"].whole() + cut(gained)));
    const double before = moment.profile["needs"]["psyche"].real();
    const double psyche = before + of_tier(moment, "psyche").real() * seconds * felt(moment, "psychological");
    moment.profile.set({"needs", "psyche"}, std::min(100.0, psyche));
    if (before < RAVING && psyche >= RAVING) {
        Value needs = moment.profile["needs"];
        add_effect(needs, "delirium", moment.now);
        moment.profile.set("needs", needs);
    }
}

void lead_out(field_moment& moment) {
    forget_shard(moment);
    moment.profile.remove({"anomaly", "scan"});
    set(moment, "inside", false);
    keep(moment, "inside", false);
}

// A road of the same sector where somebody of his level may be.
std::string somewhere(field_moment& moment, Random& chance) {
    const std::string sector(text::split(own(moment)["id"].view(), ":")[0]);
    std::vector<std::string> roads;
    for (const Entry& map : travel_model::definitions()["maps"].entries())
        if (map.value["zone_sector"].view() == sector &&
            !travel_model::too_dangerous(moment.profile, map.value["level"].whole(1)))
            roads.emplace_back(map.name());
    return roads.empty() ? std::string(geometry::HOME)
                         : roads[static_cast<size_t>(chance.whole(0, static_cast<int64_t>(roads.size()) - 1))];
}

// The whispering has won. Where he has gone meanwhile he doesn't know either.
void lose_mind(field_moment& moment) {
    const int64_t number = own(moment)["event"]["seq"].whole() + 1;
    set(moment, "event", Value::record({{"seq", number}}));
    keep(moment, "events", number);
    moment.profile.set({"needs", "psyche"}, AWAKE);
    Random chance = moment.chance("madness", number);
    const std::string map = somewhere(moment, chance);
    lead_out(moment);
    const Rect bounds = to_rect(geometry::room_data("yard", map)["bounds"]);
    const Point spot{chance.real(bounds.x, bounds.right()), chance.real(bounds.y, bounds.bottom())};
    whereabouts::put(moment.profile, map, "yard", whereabouts::free_point(spot, "yard", map), moment.now);
}

// --- The detector

void scan(field_moment& moment) {
    const Value detector = anomaly_model::detector(moment.profile), last = own(moment)["scan"];
    const double due = last["next_at"].real();
    if (detector.empty() || moment.now < due)
        return;
    const double period = std::max(0.5, detector["scan_seconds"].real(8));
    // The beam turns evenly, however seldom he asks.
    const double at = due > 0 && moment.now < due + period ? due : moment.now;
    const int64_t number = last["seq"].whole() + 1;
    Value found = Value::record({{"slot", "device_1"}, {"seq", number}, {"at", at}, {"next_at", at + period}});
    if (has_shard(moment)) {
        Random chance = moment.chance("scan", hunt(moment)["number"].whole() * 10000 + number);
        const double error = detector["error"].real();
        const Point off = Point{1, 0}.turned(chance.real(0, TAU)) * (error * std::sqrt(chance.real()));
        const Point seen = to_point(hunt(moment)["point"]) + off;
        found.merge(Value::record({{"center", to_value(Point{std::round(seen.x), std::round(seen.y)})},
                                   {"radius", error},
                                   {"mode", detector["mode"]}}));
    } else {
        found.set("empty", true);
    }
    set(moment, "scan", found);
}

void reveal(field_moment& moment) {
    if (!has_shard(moment) || own(moment).has("shard") || distance(moment) > rules()["reveal_radius"].real())
        return;
    set(moment, "shard",
        Value::record({{"point", hunt(moment)["point"]},
                       {"color", hunt(moment)["color"]},
                       {"item_id", hunt(moment)["item_id"]}}));
}

// --- The capture

// The client gives the idle time and the window for a press; how long one may wait depends on the shard.
Value bar_rules(const field_moment& moment) {
    return Value::record({{"idle_seconds", of_tier(moment, "seconds")}, {"press_window", rules()["press_window"]}});
}

void begin_step(field_moment& moment, int64_t step) {
    Random chance = moment.chance("capture", hunt(moment)["number"].whole() * 100 + step);
    set(moment, "capture",
        timing_bar::begin(step, of_tier(moment, "steps").whole(1),
                          {of_tier(moment, "width").real(), of_tier(moment, "speed").real()}, moment.now, chance));
}

void escape(field_moment& moment, const char* reason) {
    tell(moment, "escaped", Value::record({{"item_id", hunt(moment)["item_id"]}, {"reason", reason}}));
    hide_shard(moment);
}

void catch_shard(field_moment& moment) {
    const std::string item = hunt(moment)["item_id"].text();
    const int64_t xp = of_tier(moment, "xp").whole();
    backpack::deliver(moment.profile, item, 1);
    deeds::report(moment.profile, {deed::Kind::captured, item}, moment.now);
    deeds::report(moment.profile, {deed::Kind::received, item}, moment.now);
    deeds::earn_experience(moment.profile, xp);
    tell(moment, "captured", Value::record({{"item_id", item}, {"xp", xp}}));
    keep(moment, "left", hunt(moment)["left"].whole() - 1);
    if (has_shard(moment))
        hide_shard(moment);
    else
        forget_shard(moment);
}

void watch_capture(field_moment& moment) {
    const Value& bar = own(moment)["capture"];
    if (bar.is_null())
        return;
    if (timing_bar::is_over(bar, moment.now, bar_rules(moment)))
        escape(moment, "timeout");
    else if (distance(moment) > HELD)
        escape(moment, "distance");
}

// --- The commands

Refusal cordon_capture(turn& now) {
    const Value& shard = own(now.field)["shard"];
    if (!anomaly_model::inside(now.profile) || shard.is_null() ||
        distance(now.field) > geometry::reach(geometry::LATE_STEP))
        return "shard_hidden";
    if (own(now.field)["capture"].is_null())
        begin_step(now.field, 1);
    return nullptr;
}

Refusal cordon_press(turn& now) {
    field_moment& moment = now.field;
    const Value bar = own(moment)["capture"];
    if (!anomaly_model::inside(now.profile) || bar.is_null())
        return "capture_inactive";
    const timing_bar::Press press = timing_bar::judge(bar, now.payload, now.now, bar_rules(moment));
    const int64_t step = bar["step"].whole();
    if (press == timing_bar::Press::missed) {
        escape(moment, "missed");
    } else if (press == timing_bar::Press::hit && step >= bar["steps"].whole()) {
        catch_shard(moment);
    } else if (press == timing_bar::Press::hit) {
        tell(moment, "step");
        begin_step(moment, step + 1);
    }
    field::go_on(moment);
    return nullptr;
}

}

void shard_hunt::go_on(field_moment& moment) {
    if (!anomaly_model::inside(moment.profile)) {
        if (hunt(moment)["inside"].boolean())
            lead_out(moment);
        return;
    }
    if (!hunt(moment)["inside"].boolean() || hunt(moment)["id"] != own(moment)["id"])
        begin(moment);
    if (moment.profile["adventure"]["encounter"]["phase"].view() == "defeat")
        return;
    expose(moment);
    if (moment.profile["health"].whole() <= 0)
        return encounters::defeat(moment);
    if (moment.profile["needs"]["psyche"].real() >= 100)
        return lose_mind(moment);
    watch_capture(moment);
    reveal(moment);
    scan(moment);
}

Commands anomaly_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"cordon_capture", cordon_capture, {"shard_hidden"}},
        {"cordon_press", cordon_press, {"capture_inactive"}, peace, true},
    };
    return TABLE;
}
