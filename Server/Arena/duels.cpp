#include "Server/Arena/duels.h"

#include <algorithm>
#include <utility>

#include "Data/Models/character_stats.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/random.h"
#include "Server/Arena/arena.h"
#include "Server/Arena/hall.h"
#include "Server/Arena/strangers.h"
#include "Server/Field/hunt.h"
#include "Server/Field/news.h"
#include "Server/Frame/commands.h"
#include "Server/Frame/passing_time.h"
#include "Server/Gangs/under_flags.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/bots.h"
#include "Server/Social/invitations.h"
#include "Server/Social/social.h"
#include "Server/Social/trades.h"
#include "Server/Travel/whereabouts.h"

using duels::Duel;
using duels::Fighter;
using duels::Phase;

namespace {

constexpr std::string_view MAP = "world", ROOM = "duel";
// Whoever fights has it in his state: if the server ends meanwhile, he is told what became of the fight.
constexpr std::string_view AREA = "duel";
constexpr double INTRO = 3, FINISHED = 4;
// Until the place is shown to both, at most; and from then on.
constexpr double LOADING = 15, COUNTDOWN = 3;
// Whoever is silent for so long has left.
constexpr double SILENCE = 15;
// From then on those whom the server plays hold their fire.
constexpr double AWAY = 1.5;
// Nobody is asked for a fight from farther away.
constexpr double REACH = 400;
constexpr double BEAT = 0.1;
// The longest piece of time that is made up for.
constexpr double LONGEST = 3;
constexpr int64_t MAGAZINES = 3, GRENADES = 2;

constexpr std::string_view GUNS[] = {"primary_weapon", "secondary_weapon"};
constexpr const char* NAMES[] = {"intro", "prepare", "field", "finished", "finished"};

// What the field sends in a fight. What has to do with the rest of the world is no business of the pit.
constexpr std::string_view COMMANDS[] = {"cordon_move",   "cordon_sync",  "cordon_fire",  "cordon_reload",
                                         "cordon_weapon", "cordon_throw", "cordon_device"};

int place_of(const Duel& fight, std::string_view character) {
    return fight.fighters[0].who.id == character ? 0 : fight.fighters[1].who.id == character ? 1 : -1;
}

// --- As they come there

// Worn things, whole; three magazines for each gun, whatever he carries elsewhere.
Value packed(const Value& profile) {
    Value carried = Value::list(), worn = Value::record();
    for (const Entry& slot : profile["equipment"].entries()) {
        Value item = slot.value;
        if (item.has("condition"))
            item.set("condition", 100.0);
        if (slot.name() == "grenade" && item.is_record())
            item.set("quantity", std::min(GRENADES, item["quantity"].whole(1)));
        worn.set(slot.name(), item);
        const bool is_new = item.is_record() && std::ranges::none_of(carried.items(), [&](const Value& one) {
                                return one["instance_id"] == item["instance_id"];
                            });
        if (is_new)
            carried.add(item);
    }
    Value made = Value::record({{"inventory", carried}, {"equipment", worn}});
    for (const std::string_view slot : GUNS) {
        const std::string_view kind = worn[slot]["definition_id"].view(),
                               ammo = item_catalog::peek(kind)["ammo"].view();
        if (!ammo.empty())
            backpack::add(made, ammo, MAGAZINES * field_loadout::weapon_definition(kind)["capacity"].whole());
    }
    return made;
}

void make_ready(Value& profile, double now) {
    profile.merge(packed(profile));
    profile.set("medicine_slot", "");
    profile.set("needs", survival_model::initial_state(now));
    profile.set({"adventure", "encounter"}, {});
    if (profile["pets"].is_record())
        profile.set({"pets", "active"}, "");
    if (profile["anomaly"]["inside"].boolean())
        profile.set({"anomaly", "inside"}, false);
    character_stats::refresh(profile);
    profile.set("health", profile["stats"]["health"]);
    profile.set("stamina", profile["stats"]["stamina"]);
    // The field asks and sends as often as in any fight.
    profile.set("pvp", Value::record({{"enabled", true}, {"since", now}, {"combat_until", now + 3600}}));
}

Point middle() {
    const Value& bounds = geometry::room_data(ROOM, MAP)["bounds"];
    return to_point(bounds) + Point{bounds[2].real(), bounds[3].real()} / 2;
}

// Both look at the middle.
void stand(Fighter& fighter, size_t place, std::string_view duel, double now) {
    Value& profile = fighter.who.profile;
    const Value& room = geometry::room_data(ROOM, MAP);
    const Point start = to_point(room["spawns"][place]);
    const std::string slot = profile["travel"]["cordon"]["weapon_slot"].text();
    profile.set("duel_id", duel);
    profile.set({"travel", "map_id"}, MAP);
    profile.set({"travel", "journey"}, {});
    profile.set({"travel", "updated_at"}, now);
    profile.set(
        {"travel", "cordon"},
        Value::record({{"room", ROOM}, {"point", to_value(start)}, {"seq", 0}, {"running", false}, {"at", now}}));
    if (profile["equipment"][slot].is_record() && slot != "grenade")
        profile.set({"travel", "cordon", "weapon_slot"}, slot);
    whereabouts::face(profile, middle() - start);
    fighter.who.run = {};
    fighter.who.sees = {};
    fighter.who.walked_until = 0;
    fighter.heard_at = now;
}

// --- What they do to each other

void note(Duel& fight, const Fighter& by, const Fighter& whom, int64_t damage) {
    if (damage <= 0)
        return;
    fight.effects.add(Value::record({{"seq", static_cast<int64_t>(fight.effects.size()) + 1},
                                     {"actor", by.who.id},
                                     {"target", whom.who.id},
                                     {"damage", damage},
                                     {"blocked", false}}));
}

// What the other one has done reaches him at once.
void feel(Duel& fight, Fighter& him, const Fighter& by, double now) {
    if (him.who.run.news.empty())
        return;
    const int64_t before = him.who.profile["health"].whole();
    field_moment moment{him.who.profile, him.who.run, now};
    news::take(moment);
    note(fight, by, him, before - him.who.profile["health"].whole());
}

// Something changes him and, through him, the other one.
template <class Function>
void happen(Duel& fight, size_t place, double now, Function function) {
    Fighter &own = fight.fighters[place], &foe = fight.fighters[1 - place];
    const int64_t before = own.who.profile["health"].whole();
    function(own, foe);
    // His own grenade knows no friend.
    note(fight, own, own, before - own.who.profile["health"].whole());
    feel(fight, foe, own, now);
    fight.revision++;
}

// Grenades go off, whether their owners are asked for or not.
void bring_up(game& all, Duel& fight, size_t place, double now) {
    happen(fight, place, now, [&](Fighter& own, Fighter& foe) {
        company others(all, own.who, foe.who);
        field_moment moment{own.who.profile, own.who.run, now, {}, &others};
        field::go_on(moment);
        field::show(moment);
        others.deliver();
    });
}

// A moment of one whom the server plays.
void live(game& all, Duel& fight, size_t place, double now) {
    happen(fight, place, now, [&](Fighter& own, Fighter& foe) {
        pass_breath(own.who.profile, now);
        // Whoever has just lost his line isn't finished off meanwhile.
        const bool is_there = foe.mind || now < foe.heard_at + AWAY;
        own.mind->live(all, own.who, foe.who, fight.phase == Phase::field && is_there, now, BEAT);
    });
}

// Beat by beat, so that neither is ahead of the other.
void live(game& all, Duel& fight, double now) {
    const auto stand = [&fight] {
        return std::ranges::all_of(fight.fighters,
                                   [](const Fighter& one) { return one.who.profile["health"].whole() > 0; });
    };
    fight.lived_until = std::max(fight.lived_until, now - LONGEST);
    for (; fight.lived_until + BEAT <= now && stand(); fight.lived_until += BEAT) {
        const size_t first = static_cast<size_t>(fight.lived_until / BEAT) % 2;
        for (const size_t place : {first, 1 - first})
            if (fight.fighters[place].mind && stand())
                live(all, fight, place, fight.lived_until + BEAT);
    }
}

// --- How a fight goes on

void enter(Duel& fight, Phase phase, double from, double lasts) {
    fight.phase = phase;
    fight.until = from + lasts;
    fight.revision++;
}

void finish(game& all, Duel& fight, int winner, const char* reason, double now) {
    fight.winner = winner;
    fight.reason = reason;
    enter(fight, Phase::finished, now, FINISHED);
    arena::settle(all, fight);
}

void judge(game& all, Duel& fight, double now) {
    const auto stands = [&](size_t place) { return fight.fighters[place].who.profile["health"].whole() > 0; };
    const auto is_there = [&](size_t place) {
        const Fighter& fighter = fight.fighters[place];
        return fighter.mind || now < fighter.heard_at + SILENCE;
    };
    if (!stands(0) || !stands(1))
        finish(all, fight, stands(0) ? 0 : stands(1) ? 1 : -1, "", now);
    else if (!is_there(0) || !is_there(1))
        finish(all, fight, is_there(0) ? 0 : is_there(1) ? 1 : -1, "left", now);
    else if (now >= fight.until)
        finish(all, fight, -1, "time_limit", now);
}

void go_on(game& all, Duel& fight, double now) {
    if (fight.phase == Phase::intro && now >= fight.until)
        enter(fight, Phase::prepare, fight.until, LOADING);
    if (fight.phase == Phase::prepare && !fight.counts_down &&
        std::ranges::all_of(fight.fighters, [](const Fighter& one) { return one.is_ready || one.mind; })) {
        fight.counts_down = true;
        enter(fight, Phase::prepare, std::min(now, fight.until - COUNTDOWN), COUNTDOWN);
    }
    if (fight.phase == Phase::prepare && now >= fight.until) {
        fight.began_at = fight.until;
        enter(fight, Phase::field, fight.until, duels::FIGHT_SECONDS);
    }
    if (fight.phase == Phase::prepare || fight.phase == Phase::field) {
        // Whoever sends his steps has his time pass with them.
        constexpr double LATELY = 0.5;
        live(all, fight, now);
        for (const size_t place : {0, 1})
            if (!fight.fighters[place].mind && now > fight.fighters[place].who.run.heard_at + LATELY)
                bring_up(all, fight, place, now);
    }
    if (fight.phase == Phase::field)
        judge(all, fight, now);
    if (fight.phase == Phase::finished && now >= fight.until)
        fight.phase = Phase::over;
}

// His own field begins where it stood.
void wake(game& all, const Fighter& fighter, double now) {
    character* who = fighter.mind ? nullptr : all.people.by_id(fighter.who.id);
    if (!who)
        return;
    all.people.put_state(*who, AREA, {});
    who->run.heard_at = who->run.arrived_at = now;
    who->run.step = who->run.lived = static_cast<int64_t>(now / hunt::STEP);
}

// --- Actions

// What keeps somebody from a fight; null when nothing does. A text about another player.
const char* obstacle(game& all, const character& who) {
    if (duels::fights(all, who.id))
        return "player_in_duel";
    if (trades::active(all, who.id))
        return "player_trading";
    // Nobody is saved from robbers by a friend's challenge.
    if (pvp_model::fights(who.profile, all.now()))
        return "player_in_fight";
    return invitations::occupation(who.profile);
}

const char* request(social_turn& now) {
    if (duels::fights(now.all, now.who.id))
        return "duel_active";
    const character* other = now.all.people.by_id(now.target);
    if (other && !social::are_near(now.who.profile, other->profile, REACH))
        return "duel_too_far";
    return invitations::ask(now.all, now.who, now.target, "duel");
}

const char* accept(social_turn& now) {
    const Value invitation = invitations::find(now.all, now.who, "duel", now.target);
    const character* asking = now.all.people.by_id(invitation["asking"].view());
    if (!asking || !social::is_present(now.all, *asking))
        return "invite_expired";
    if (duels::fights(now.all, now.who.id))
        return "duel_active";
    for (const character* one : {static_cast<const character*>(&now.who), asking})
        if (const char* busy = obstacle(now.all, *one))
            return busy;
    if (!social::are_near(now.who.profile, asking->profile, 2 * REACH))
        return "duel_too_far";
    invitations::take(now.all, now.who, "duel", now.target);
    const double time = now.all.now();
    Fighter one = duels::guest(*asking, time), other = duels::guest(now.who, time);
    if (other.mind)
        other.mind->skill = arena::skill_against(*asking);
    duels::begin(now.all, std::move(one), std::move(other), "");
    return nullptr;
}

const char* decline(social_turn& now) {
    return invitations::decline(now.all, now.who, "duel", now.target);
}

// The duel that he means, if it is his; up to the present.
Duel* meant(social_turn& now) {
    Duel* fight = duels::of(now.all, now.who.id);
    if (!fight || fight->id != now.target)
        return nullptr;
    go_on(now.all, *fight, now.all.now());
    return fight;
}

const char* run(game& all, Duel& fight, size_t place, std::string_view action, Value payload) {
    const double time = all.now();
    const char* refused = nullptr;
    // Before the fight one walks and looks, and that is all.
    if (fight.phase != Phase::field) {
        if (action == "cordon_fire" || action == "cordon_throw")
            return nullptr;
        payload.set("fire", false);
    }
    happen(fight, place, time, [&](Fighter& own, Fighter& foe) {
        Value profile = own.who.profile;
        pass_breath(profile, time);
        const Value seen = own.who.profile;
        turn now{std::move(profile),
                 std::move(payload),
                 time,
                 all,
                 own.who,
                 seen,
                 own.who.run,
                 company(all, own.who, foe.who)};
        refused = carry_out(action, now);
        if (refused)
            return;
        own.who.profile = std::move(now.profile);
        own.who.run = std::move(now.run);
        now.others.deliver();
    });
    return refused;
}

const char* input(social_turn& now) {
    Duel* fight = meant(now);
    if (!fight)
        return "duel_missing";
    const auto place = static_cast<size_t>(place_of(*fight, now.who.id));
    Fighter& own = fight->fighters[place];
    own.heard_at = now.all.now();
    if (now.request == own.request)
        return own.outcome;
    const Value told = now.told();
    const std::string action = told["action"].text();
    if (std::ranges::count(COMMANDS, std::string_view(action)) == 0 || !told["payload"].is_record())
        return "invalid_payload";
    own.request = now.request;
    own.outcome = nullptr;
    const bool goes_on = fight->phase == Phase::prepare || fight->phase == Phase::field;
    if (!goes_on)
        return nullptr;
    own.is_ready = true;
    own.outcome = run(now.all, *fight, place, action, told["payload"]);
    go_on(now.all, *fight, now.all.now());
    return own.outcome;
}

const char* surrender(social_turn& now) {
    Duel* fight = meant(now);
    if (!fight)
        return "duel_missing";
    if (fight->phase != Phase::finished && fight->phase != Phase::over)
        finish(now.all, *fight, 1 - place_of(*fight, now.who.id), "surrender", now.all.now());
    return nullptr;
}

}

// Public ------------------------------------------------------------------------------------------------------------

arena_hall& arena_hall::of(game& all) {
    if (!all.hall)
        all.hall = std::make_shared<arena_hall>();
    return *all.hall;
}

Duel* duels::of(game& all, std::string_view character) {
    if (all.hall)
        for (const auto& fight : all.hall->fights)
            if (place_of(*fight, character) >= 0)
                return fight.get();
    return nullptr;
}

bool duels::active(game& all, std::string_view character) {
    return of(all, character) != nullptr;
}

bool duels::fights(game& all, std::string_view character) {
    const Duel* fight = of(all, character);
    return fight && fight->phase < Phase::finished;
}

Fighter duels::guest(const character& who, double now) {
    Fighter fighter;
    fighter.who = who;
    if (bots::is_one(who.id)) {
        Value& profile = fighter.who.profile;
        const auto has_gun = [&profile] {
            return std::ranges::any_of(GUNS,
                                       [&](std::string_view slot) { return profile["equipment"][slot].is_record(); });
        };
        // It is no fun to shoot at somebody with a ladle: the house lends him a gun.
        for (const std::string_view slot : GUNS)
            if (const auto gun = strangers::lent(who.id, slot, profile["level"].whole(1)); !gun.empty() && !has_gun())
                profile.set({"equipment", slot}, item_catalog::make_instance(gun, "lent_" + std::string(gun)));
        // Each in a way of his own.
        constexpr std::array WAYS = {sparring::Way::shoots, sparring::Way::waits};
        fighter.mind = sparring{};
        fighter.mind->way = has_gun() ? WAYS[text_hash(who.id) % WAYS.size()] : sparring::Way::rushes;
    }
    make_ready(fighter.who.profile, now);
    return fighter;
}

void duels::begin(game& all, Fighter one, Fighter other, std::string_view mode) {
    const double now = all.now();
    // Who wants another one at once doesn't look at how the last one ended. A stranger may fight several at a time.
    const auto was_in = [&all](const Duel& last, const Fighter& fighter) {
        return place_of(last, fighter.who.id) >= 0 && all.people.by_id(fighter.who.id);
    };
    std::erase_if(arena_hall::of(all).fights, [&](const auto& last) {
        if (!was_in(*last, one) && !was_in(*last, other))
            return false;
        for (const Fighter& fighter : last->fighters)
            wake(all, fighter, now);
        return true;
    });
    auto fight = std::make_unique<Duel>();
    fight->id = random_hex(8);
    fight->mode = mode;
    fight->fighters = {std::move(one), std::move(other)};
    enter(*fight, Phase::intro, now, INTRO);
    for (const size_t place : {0, 1})
        stand(fight->fighters[place], place, fight->id, now);
    for (const size_t place : {0, 1}) {
        bring_up(all, *fight, place, now);
        // Whoever comes from the other side comes by the middle.
        if (auto& mind = fight->fighters[place].mind) {
            mind->believed = middle();
        } else if (character* who = all.people.by_id(fight->fighters[place].who.id)) {
            all.people.put_state(*who, AREA, fight->id);
            // Whom nobody can meet there neither takes a flag nor holds it.
            under_flags::leave(all, *who);
        }
    }
    arena_hall::of(all).fights.push_back(std::move(fight));
}

void duels::settle(game& all) {
    for (const Value& row : all.kept
                                .rows("SELECT id, json_extract(state, '$.duel') AS duel FROM characters "
                                      "WHERE duel IS NOT NULL")
                                .items()) {
        social::notify(all, row["id"].view(), "duel_result",
                       "Бой прервался вместе со связью. Победителя нет, и никому этот бой не засчитан.",
                       row["duel"].view());
        all.people.put_state(*all.people.by_id(row["id"].view()), AREA, {});
    }
}

void duels::go_on(game& all) {
    if (!all.hall)
        return;
    const double now = all.now();
    for (const auto& fight : all.hall->fights)
        ::go_on(all, *fight, now);
    std::erase_if(all.hall->fights, [&](const auto& fight) {
        if (fight->phase != Phase::over)
            return false;
        for (const Fighter& fighter : fight->fighters)
            wake(all, fighter, now);
        return true;
    });
}

Value duels::shown(game& all, const character& who) {
    Duel* fight = of(all, who.id);
    if (!fight)
        return {};
    const double now = all.now();
    const auto place = static_cast<size_t>(place_of(*fight, who.id));
    Fighter &own = fight->fighters[place], &foe = fight->fighters[1 - place];
    own.heard_at = now;
    Value shown = Value::record({{"id", fight->id},
                                 {"phase", NAMES[static_cast<int>(fight->phase)]},
                                 {"revision", fight->revision},
                                 {"self", who.id},
                                 {"players", Value::list({fight->fighters[0].who.id, fight->fighters[1].who.id})},
                                 {"effects", fight->effects},
                                 {"winner", fight->winner < 0 ? "" : fight->fighters[fight->winner].who.id},
                                 {"server_time", now}});
    Value members = Value::list(), cards = Value::list();
    for (Fighter& fighter : fight->fighters) {
        const Value look = social::look(fighter.who);
        members.add(look);
        cards.add(fighter.card);
        shown.set({"actors", fighter.who.id}, Value::record({{"name", look["name"]},
                                                             {"health", look["health"]},
                                                             {"max_health", look["max_health"]},
                                                             {"field", look["field"]},
                                                             {"equipment", look["equipment"]}}));
        shown.set({"health", fighter.who.id}, look["health"]);
    }
    Value clock = Value::record({{"prepare_until", fight->until}, {"fight_seconds", FIGHT_SECONDS}});
    if (fight->phase == Phase::prepare && !fight->counts_down)
        clock.set("waits", true);
    if (fight->phase == Phase::field)
        clock.set("fight_until", fight->until);
    if (!fight->mode.empty())
        clock.merge(Value::record({{"mode", fight->mode}, {"cards", cards}}));
    shown.set(fight->mode.empty() ? "clock" : "arena", clock);
    own.who.sees.note(social::look(foe.who), now);
    Value profile = own.who.profile;
    profile.set("duel_members", members);
    shown.set("profile", profile);
    return shown;
}

SocialCommands duel_actions() {
    using enum SocialCommand::Repeated;
    static const SocialCommand TABLE[] = {
        {"duel_request",
         request,
         {"duel_active", "duel_too_far", "too_many_invites", "player_busy", "player_not_found", "player_offline",
          "player_dead", "player_travelling", "player_searching", "player_in_fight", "player_at_well",
          "player_crafting", "player_trading", "player_in_duel"}},
        {"duel_accept",
         accept,
         {"invite_expired", "duel_active", "duel_too_far", "player_dead", "player_travelling", "player_searching",
          "player_in_fight", "player_at_well", "player_crafting", "player_trading", "player_in_duel"}},
        {"duel_decline", decline, {}},
        // Hundreds in a fight: each fighter's last one is remembered by himself.
        {"duel_input",
         input,
         {"duel_missing", "invalid_payload", "cordon_resync", "slow_down", "item_not_equipped", "weapon_switching",
          "not_available"},
         asks_anew},
        {"duel_surrender", surrender, {"duel_missing"}},
    };
    return TABLE;
}
