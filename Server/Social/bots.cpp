/*
 * Keeps the people of the definitions going in every world by bringing them up to date when
 * somebody looks at a map. settle creates the missing ones as characters, on picks those whose day
 * puts them on the map, and live moves, dresses and lights whoever is out of date. Two times on
 * the character tie this together: `used_at` tells how much has to be made up, and `stays_until`,
 * which heed pushes on, holds him where he is. on passes over whoever is out with bot_body.
 */
#include "Server/Social/bots.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Data/Models/character_stats.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Data/Models/vision_model.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/json.h"
#include "Platform/Core/number.h"
#include "Platform/Files/packaged.h"
#include "Server/Field/ways.h"
#include "Server/Gangs/bot_gangs.h"
#include "Server/Gangs/gangs.h"
#include "Server/Social/bot_body.h"
#include "Server/Social/followers.h"
#include "Server/Social/robbers.h"
#include "Server/Social/strolls.h"
#include "Server/Travel/whereabouts.h"

namespace {

constexpr std::string_view MARK = "bot_";
// Seconds for which all who look see the same.
constexpr double MOMENT = 0.1;

// Read once, at the first call, and kept until the program ends. If the text can't be parsed, an
// empty Value takes its place.
const Value& definitions() {
    static const Value all = json::read(packaged::text("Data/Server/people.json")).value_or(Value());
    return all;
}

const Value& people() {
    return definitions()["people"];
}

// Worlds last longer than fashions: what is gone, or worn elsewhere by now, he goes without.
bool is_worn(const Entry& piece) {
    return item_catalog::fits(piece.value.view(), piece.name());
}

// What he wears, and nothing else.
void dress(Value& profile, const Value& person) {
    Value carried = Value::list();
    for (const Entry& slot : profile["equipment"].entries())
        profile.set({"equipment", slot.name()}, {});
    for (const Entry& piece : person["wears"].entries()) {
        if (!is_worn(piece))
            continue;
        const Value item = item_catalog::make_instance(piece.value.view(), "own_" + piece.value.text());
        carried.add(item);
        profile.set({"equipment", piece.name()}, item);
    }
    profile.set("inventory", carried);
    profile.set("medicine_slot", "");
    character_stats::refresh(profile);
}

// A piece that doesn't fit counts as worn. dress leaves such pieces off, so without this he would
// be dressed anew each time live runs.
bool is_dressed(const Value& profile, const Value& person) {
    const auto worn = person["wears"].entries();
    return std::all_of(worn.begin(), worn.end(), [&profile](const Entry& piece) {
        return profile["equipment"][piece.name()]["definition_id"] == piece.value || !is_worn(piece);
    });
}

void make(game& all, std::string_view world, const Value& person) {
    const std::string name = all.people.free_name(world, person["name"].view());
    const auto become = [&](Value& profile) {
        dress(profile, person);
        profile.set("level", person["level"]);
        profile.set("rubles", person["level"].whole() * 120);
        whereabouts::put(profile, strolls::map(person, all.now()), strolls::room(person, all.now()), all.now());
    };
    all.people.make(0, world, name, all.now(), 0, bots::id_in(world, person["id"].view()), become);
}

// How far he comes on the way there.
Point on_the_way(Point from, Point to, double length, std::string_view room, std::string_view map) {
    // Goes corner by corner until the length is used up: with 100 to go and a corner after 60, he
    // ends 40 along the next stretch. A part of no length ends the loop, which would otherwise
    // never get on.
    while (length > 1 && from != to) {
        const Point next = ways::next(from, to, room, map), part = next - from;
        if (part.length() <= 0)
            break;
        from = part.length() <= length ? next : from + part.direction() * length;
        length -= part.length();
    }
    return from;
}

// He goes his own way. Back to it from wherever he was, he runs.
void walk(character& who, const Value& person, std::string_view map, double now) {
    constexpr double RUNS = 270, RIDES = 320, SEEN_LATELY = 2;
    constexpr double NEAR = 110;
    Value field = strolls::field(person, now);
    Point goal = to_point(field["point"]);
    const Point here = to_point(who.profile["travel"]["cordon"]["point"], goal);
    // live sets `used_at` to 0 after a change of map. That makes this span huge and `stands`
    // false, so he appears right where his day has him.
    const double gone = now - who.used_at;
    // Somebody wants something of him.
    const bool stands = now < who.stays_until && who.used_at > 0;
    if (stands)
        goal = here;
    // He is put straight on his scheduled point unless somebody holds him, or he was seen within
    // two seconds and the point is too far for that time. After 0.1 seconds 142 are allowed; from
    // 500 away he runs 27 instead, and again at each later look until the gap has closed.
    if (stands || (gone < SEEN_LATELY && here.distance(goal) > RIDES * gone + NEAR)) {
        const Point next = on_the_way(here, goal, RUNS * gone, field["room"].view(), map);
        // These go with the scheduled point, and he isn't there yet.
        for (const char* own : {"drive", "shot_id", "shot_at", "shot_kind", "shot_traces"})
            field.remove(own);
        field.set("riding", false);
        // Whoever stands still has no direction of his own, so the last aim is kept. That is how
        // he goes on facing the player to whom heed turned him.
        field.set("aim", next == here ? who.profile["travel"]["cordon"]["aim"].real() : (next - here).angle());
        goal = next;
    }
    field.set("point", to_value(Point{std::round(goal.x), std::round(goal.y)}));
    who.profile.set({"travel", "cordon"}, field);
    whereabouts::move(who.profile, goal);
}

// He lives without a client: neither hunger nor steps are anybody's work.
void live(game& all, character& who, const Value& person, double now) {
    Value& profile = who.profile;
    const std::string_view map = strolls::map(person, now);
    if (profile["travel"]["map_id"].view() != map) {
        whereabouts::put(profile, map, strolls::room(person, now), now);
        who.used_at = 0;
    }
    walk(who, person, map, now);
    if (!is_dressed(profile, person))
        dress(profile, person);
    if (person["pvp"].boolean() && !profile.has("pvp"))
        profile.set("pvp", Value::record({{"enabled", true}, {"since", now}}));
    gangs::mark(all, who.id, profile);
    profile.set({"travel", "updated_at"}, now);
    profile.set({"needs", "updated_at"}, now);
    // While he is held the lamp stays dark, so that this doesn't undo what heed has done.
    bots::light(profile, now >= who.stays_until && strolls::carries_light(person, now), now);
    // Comes last, because walk measures the time gone by from the old value.
    who.used_at = now;
}

}

std::string bots::id_in(std::string_view world, std::string_view person) {
    return std::string(MARK) + std::string(world) + "_" + std::string(person);
}

std::vector<std::string> bots::everybody(std::string_view world) {
    std::vector<std::string> all;
    for (const Value& person : people().items())
        all.push_back(id_in(world, person["id"].view()));
    return all;
}

// The hash of his id picks the line, so the same person gives the same answer on the same map.
std::string bots::direction(const character& who) {
    const Value& ways = definitions()["directions"][who.profile["travel"]["map_id"].view()];
    return ways.empty() ? "" : ways[text_hash(who.id) % ways.size()].text();
}

const Value& bots::occasions() {
    return definitions()["occasions"];
}

void bots::light(Value& profile, bool shines, double now) {
    const Value lamp = vision_model::equipped(profile, "flashlight");
    profile.set("vision", Value::record({{"nvg", ""},
                                         {"flashlight", shines ? lamp["instance_id"].text() : ""},
                                         {"at", now},
                                         {"lease_until", 0},
                                         {"revision", 0}}));
}

const Value& bots::shouts() {
    return definitions()["shouts"];
}

const Value& bots::talks() {
    return definitions()["talks"];
}

bool bots::is_one(std::string_view character) {
    return character.starts_with(MARK);
}

Value bots::person(std::string_view character) {
    // The world ends at the first underscore after the mark, so its name must have none, while a
    // person's id may: bot_3_old_man gives old_man.
    return rows::find(people(), "id", is_one(character) ? character.substr(character.find('_', MARK.size()) + 1) : "");
}

void bots::settle(game& all, std::string_view world) {
    bot_gangs::settle(all, world);
    const Value here = all.kept.rows("SELECT id FROM characters WHERE account IS NULL AND world = ?", {world});
    if (here.size() >= people().size())
        return;
    // Makes only those who are missing, so it can be called repeatedly: with 10 of 12 there, two
    // are added.
    for (const Value& person : people().items())
        if (rows::find(here, "id", bots::id_in(world, person["id"].view())).is_null())
            make(all, world, person);
}

void bots::settle(game& all) {
    for (const Value& row : all.kept.rows("SELECT DISTINCT world FROM characters").items())
        settle(all, row["world"].view());
}

std::vector<std::string> bots::robbers(std::string_view world) {
    std::vector<std::string> all;
    for (const Value& person : people().items())
        if (person["pvp"].boolean())
            all.push_back(id_in(world, person["id"].view()));
    return all;
}

void bots::go_on(game& all, const character& who) {
    followers::go_on(all, who);
    robbers::go_on(all, who);
}

void bots::heed(game& all, const character& player) {
    // As far as one speaks without shouting; how far beside him one may look, in radians; seconds until he goes on.
    constexpr double CLOSE = 170, BESIDE = 0.5, STAYS = 4;
    // Whoever is nearer walks on: he would stand in front of everything else.
    constexpr double IN_THE_WAY = 60;
    // As far as a lamp dazzles.
    constexpr double DAZZLES = 560;
    const Value& here = player.profile["travel"]["cordon"];
    // on may light his lamp again by way of live, so putting it out has to come after that.
    for (character* bot : on(all, player.world, player.profile["travel"]["map_id"].view())) {
        const Value& there = bot->profile["travel"]["cordon"];
        const Point way = to_point(there["point"]) - to_point(here["point"]);
        // The minus turns the way round: this asks whether the bot looks towards the player, the
        // check further down whether the player looks towards the bot.
        if (way.length() < DAZZLES && std::abs(wrapped((-way).angle() - there["aim"].real())) < BESIDE)
            light(bot->profile, false, all.now());
        if (there["room"] != here["room"] || there["riding"].boolean() || way.length() > CLOSE ||
            std::abs(wrapped(way.angle() - here["aim"].real())) > BESIDE ||
            (way.length() < IN_THE_WAY && all.now() >= bot->stays_until))
            continue;
        // Being looked at again prolongs the stay, and a longer one that he already has isn't cut
        // short. The next live finds the new time, and walk keeps him here.
        bot->stays_until = std::max(bot->stays_until, all.now() + STAYS);
        bot->profile.set({"travel", "cordon", "aim"}, (-way).angle());
    }
}

std::vector<character*> bots::on(game& all, std::string_view world, std::string_view map) {
    std::vector<character*> found;
    const double now = all.now();
    for (const Value& person : people().items()) {
        // His day decides and not his profile, which may still name the map where he was last
        // seen; live then moves him over.
        if (strolls::map(person, now) != map)
            continue;
        character* who = all.people.by_id(bots::id_in(world, person["id"].view()));
        if (!who || bot_body::is_out(*who, now))
            continue;
        if (who->used_at + MOMENT <= now)
            live(all, *who, person, now);
        found.push_back(who);
    }
    return found;
}
