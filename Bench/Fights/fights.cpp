// How fights end for players of simple habits, in every place where enemies live, and what the ways cost to whatever
// tasks want searched:
//
//     build/bench/fights [uley]     won, seconds, and the health that winners have left; everywhere, or in some place;
//                                   and how long whoever stands there lives after the first wound
//     build/bench/fights --ways     how many of twenty die between the gate and each container, and back
//     build/bench/fights --roads    how many of forty die on each road, at its level and a little later; or on some
#include <algorithm>
#include <array>
#include <cstdio>
#include <numeric>
#include <set>
#include <string>
#include <vector>

#include "Data/Models/area_progress.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Server/Travel/whereabouts.h"
#include "Tests/Server/fighting_player.h"

namespace {

constexpr int TRIES = 40, WAYS = 20;
using enum fighting_player::Habit;

// The best gun on sale that he may hold.
std::string gun_for(int64_t level) {
    std::string best;
    double most = 0;
    for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items())
        for (const Value& offer : merchant["offers"].items()) {
            const std::string_view id = offer["definition_id"].view();
            const Value& item = item_catalog::peek(id);
            const Value rule = field_loadout::weapon_definition(id);
            if (!offer["can_buy"].boolean() || rule["capacity"].whole() < 6 || item["ammo"] == "ammo_cell" ||
                item["required_level"].whole(1) > level)
                continue;
            const Value& hit = item["damage"][0];
            const double each = (hit["min"].real() + hit["max"].real()) / 2 / rule["interval"].real(1);
            if (each > most) {
                most = each;
                best = id;
            }
        }
    return best;
}

double median(std::vector<double> values) {
    std::ranges::sort(values);
    return values.empty() ? 0 : values[values.size() / 2];
}

struct Outcome {
    int won = 0, fought = 0;
    // How long each fight took, what each winner had left, and how long each loser lived after the first wound.
    std::vector<double> seconds, left, lived;
};

void add(Outcome& sum, fighting_player& one, fighting_player::Habit habit) {
    const double start = one.now;
    one.fight(habit, 240);
    sum.fought++;
    sum.won += one.has_won();
    sum.seconds.push_back(one.now - start);
    if (one.has_won())
        sum.left.push_back(100 * one.health());
    else if (one.health() <= 0)
        sum.lived.push_back(one.now - one.hurt_at);
}

double mean(const std::vector<double>& values) {
    return values.empty() ? 0 : std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
}

void tell(const Outcome& sum) {
    std::printf("  %3d%% %4.1f s %4.0f%%", 100 * sum.won / std::max(1, sum.fought), median(sum.seconds),
                mean(sum.left));
}

// Each kind that lives in a yard, met by somebody of its level.
void fight_everywhere(std::string_view only) {
    std::printf("%-34s %-14s %5s  %-12s  %-24s %-17s %-17s %-17s\n", "place", "enemy", "level", "gun",
                "stands, and lives", "wakes up", "strafes", "sidesteps, too");
    for (const auto& [map, scene] : geometry::scenes()["maps"].entries()) {
        if (!only.empty() && map.view().find(only) == std::string_view::npos)
            continue;
        const Value& yard = scene["rooms"]["yard"];
        std::set<std::string> met;
        for (size_t band = 0; band < yard["patrols"].size(); band++) {
            const std::string enemy = yard["patrols"][band]["enemy"].text();
            if (!met.insert(enemy).second)
                continue;
            const int level = static_cast<int>(game_data::parsed("world.json")["maps"][map.view()]["level"].whole(1));
            const std::string gun = gun_for(level);
            std::printf("%-34s %-14s %5d  %-12s", std::string(map.view()).c_str(), enemy.c_str(), level, gun.c_str());
            for (const auto habit : {stands, wakes, strafes, knows}) {
                Outcome sum;
                for (int i = 0; i < TRIES; i++) {
                    fighting_player one(i, level, gun, map.view(), "yard", static_cast<int64_t>(band));
                    add(sum, one, habit);
                }
                tell(sum);
                if (habit == stands)
                    std::printf(" %4.1f s", median(sum.lived));
            }
            std::puts("");
            std::fflush(stdout);
        }
    }
}

struct Door {
    std::string id, from;
};
// Those from the yard to a room.
std::vector<Door> doors_to(std::string_view map, std::string_view room) {
    std::vector<std::pair<std::string, std::vector<Door>>> known = {{"yard", {}}};
    for (size_t i = 0; i < known.size(); i++) {
        const auto [here, doors] = known[i];
        if (here == room)
            return doors;
        for (const Value& object : geometry::objects(here, map).items()) {
            const std::string to = object["to"].text();
            if (object["kind"].view() != "door" ||
                std::ranges::count(known, to, [](const auto& one) { return one.first; }))
                continue;
            std::vector<Door> longer = doors;
            longer.push_back({object["id"].text(), here});
            known.emplace_back(to, longer);
        }
    }
    return {};
}

// Whoever is bitten lets go, and begins anew when he has won.
bool search(fighting_player& one) {
    double left = area_progress::search_seconds(one.profile);
    while (left > 0 && one.profile["health"].whole() > 0) {
        const double before = one.health();
        one.fight(waits, 0.1);
        left -= 0.1;
        if (one.health() < before) {
            one.fight(knows, 60);
            left = area_progress::search_seconds(one.profile);
        }
    }
    return one.profile["health"].whole() > 0;
}

// From the middle of the yard to what a task hides, and back to the gate.
enum class End { home, dead, stuck };
End way_to(int number, int level, std::string_view map, const Value& site) {
    fighting_player one(number, level, gun_for(level), map, "yard", 0);
    const Value& yard = geometry::room_data("yard", map);
    one.stand(to_point(yard["spawn"]));
    const auto ended = [&] { return one.profile["health"].whole() > 0 ? End::stuck : End::dead; };
    const std::vector<Door> doors = doors_to(map, site["room"].view());
    for (const Door& door : doors)
        if (!one.go(door.id))
            return ended();
    if (!one.go(site["object"].view()) || !search(one))
        return ended();
    std::string room = site["room"].text();
    for (size_t i = doors.size(); i-- > 0; room = doors[i].from)
        for (const Value& back : geometry::objects(room, map).items())
            if ((back["to"] == doors[i].from || back["kind"] == "exit") && !one.go(back["id"].view()))
                return ended();
    const Value& gate = rows::find(yard["objects"], "kind", "zone_exit");
    return gate.is_null() || one.go(gate["id"].view()) ? End::home : ended();
}

void walk_everywhere() {
    for (const Value& quest : campaign_model::data()["quests"].items())
        for (const Value& stage : quest["stages"].items())
            for (const auto& [place, things] : stage["search_plan"].entries()) {
                const std::string map = place.text().substr(0, place.text().find('/'));
                const Value& site = geometry::container_sites(map)[place.view()];
                int dead = 0, stuck = 0;
                for (int i = 0; i < WAYS; i++) {
                    const End end = way_to(i, static_cast<int>(quest["level"].whole()), map, site);
                    dead += end == End::dead;
                    stuck += end == End::stuck;
                }
                std::printf("%2d  %-16s %-34s %2d of %d die, %2d get stuck\n", static_cast<int>(quest["level"].whole()),
                            quest["id"].text().c_str(), place.text().c_str(), dead, WAYS, stuck);
                std::fflush(stdout);
            }
}

// Both ways, for people who run through, shooting, and for those who stop and fight whoever hunts them.
void travel_everywhere(std::string_view only) {
    constexpr int BANDAGES = 3;
    for (const auto& [map, scene] : geometry::scenes()["maps"].entries()) {
        if (!map.view().starts_with("zone_") || map.view().find(only) == std::string_view::npos)
            continue;
        const int own = static_cast<int>(game_data::parsed("world.json")["maps"][map.view()]["level"].whole(1));
        for (const auto& [level, gun] : std::vector<std::pair<int, std::string>>{
                 {std::max(own, 3), ""}, {own, gun_for(own)}, {own + 2, gun_for(own + 2)}}) {
            if (gun.empty() && level > 5)
                continue;
            std::printf("%-34s %5d  %-14s", map.text().c_str(), level, gun.empty() ? "starter" : gun.c_str());
            for (const auto& [from, to] : {std::pair("exit_w", "exit_e"), std::pair("exit_e", "exit_w")}) {
                std::array<int, 3> dead = {};
                int stuck = 0;
                for (int i = 0; i < TRIES; i++) {
                    const auto is_dead = [&](auto go) {
                        fighting_player one(i, level, gun, map.view(), "yard", 0);
                        const Value& yard = scene["rooms"]["yard"];
                        const Point gate = to_point(rows::find(yard["objects"], "id", from)["point"]);
                        one.stand(whereabouts::free_point(gate + (to_point(yard["size"]) / 2 - gate).direction() * 90,
                                                          "yard", map.view()));
                        const bool arrives = go(one);
                        stuck += !arrives && one.profile["health"].whole() > 0;
                        return one.profile["health"].whole() <= 0;
                    };
                    dead[0] += is_dead([&](fighting_player& one) { return one.go(to); });
                    dead[1] += is_dead([&](fighting_player& one) { return one.go_fighting(to, strafes, BANDAGES); });
                    dead[2] += is_dead([&](fighting_player& one) { return one.go_fighting(to, knows, BANDAGES); });
                }
                std::printf("   to %-8s runs %2d, strafes %2d, sidesteps %2d", to, dead[0], dead[1], dead[2]);
                if (stuck)
                    std::printf("(%d stuck)", stuck);
            }
            std::puts("");
            std::fflush(stdout);
        }
    }
}

}

int main(int count, char** arguments) {
    const std::string_view wish = count > 1 ? arguments[1] : "";
    if (wish == "--ways")
        walk_everywhere();
    else if (wish == "--roads")
        travel_everywhere(count > 2 ? arguments[2] : "");
    else
        fight_everywhere(wish);
}
