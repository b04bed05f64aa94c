// Fights between the field's enemies and players of simple habits: what a newcomer must be able to do, and what not.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "Data/Models/campaign_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/geometry.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/profile_patch.h"
#include "Data/Models/rows.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Server/Field/ways.h"
#include "Server/Field/weapons.h"
#include "Server/Frame/commands.h"
#include "Server/Inventory/backpack.h"
#include "Server/Travel/whereabouts.h"
#include "Tests/Server/fighting_player.h"
#include "Tests/local_game.h"
#include "Tests/read_json.h"

namespace {

using enum fighting_player::Habit;

// In percent.
int won(int level, std::string_view weapon, const std::vector<std::string_view>& enemies,
        fighting_player::Habit habit) {
    constexpr int FIGHTS = 30;
    int victories = 0;
    for (int i = 0; i < FIGHTS; i++) {
        fighting_player player(i, level, weapon, enemies);
        player.fight(habit);
        victories += player.has_won();
    }
    return 100 * victories / FIGHTS;
}
}

// No hit is heavy, but whoever stays put gets the next at once.
TEST(fights, are_won_by_those_who_move) {
    struct Case {
        const char* what;
        int level;
        const char* weapon;
        std::vector<std::string_view> enemies;
    };
    const Case cases[] = {
        {"two dogs", 3, "", {"wild_dog", "wild_dog"}},
        {"a boar", 4, "nagant", {"wild_boar"}},
        {"two rifles and their dog", 7, "sks", {"marauders_2"}},
        {"a band of four", 13, "aks74u", {"marauders_3"}},
    };
    for (const Case& c : cases) {
        EXPECT_GE(won(c.level, c.weapon, c.enemies, moves), 75) << c.what;
        EXPECT_LE(won(c.level, c.weapon, c.enemies, stands), 25) << c.what;
    }
}

// Whoever has just arrived has time to find out what bites him, and what to do about it.
TEST(fights, leave_newcomers_time_to_learn) {
    const auto seconds_bitten = [](int level, std::string_view enemy) {
        fighting_player player(1, level, "", {enemy});
        double first = 0;
        for (int i = 0; i < 300 && player.profile["health"].whole() > 0; i++) {
            player.fight(waits, 0.1);
            if (first == 0 && player.health() < 1)
                first = player.now;
        }
        return player.now - first;
    };
    for (const std::string_view enemy : {"wild_dog", "rat_swarm"}) {
        EXPECT_GT(seconds_bitten(1, enemy), 4.5) << enemy;
        EXPECT_LT(seconds_bitten(3, enemy), 5.5) << enemy;
    }
    EXPECT_GE(won(1, "", {"wild_dog", "wild_dog"}, moves), 75);
}

// The client refuses what its own check doesn't pass: each moment of a fight must pass it.
TEST(fights, are_told_so_that_every_client_takes_them) {
    for (const std::string_view kind : {"wild_dog", "rat_swarm", "wild_boar", "marauders", "bog_crawler", "fpv_drone",
                                        "izbushka_1376", "harvester"}) {
        fighting_player player(7, 12, "sks", {kind, "wild_dog"});
        for (int i = 0; i < 60 && player.profile["health"].whole() > 0; i++) {
            player.fight(moves, 0.3);
            ASSERT_EQ(player_profile::fault(player.profile, Value(), Value()), "") << kind << " " << i;
        }
    }
}

// Nine answers a second: each holds only what is new.
TEST(fights, are_told_in_few_words) {
    constexpr size_t MOST = 3000;
    fighting_player player(4, 12, "sks", {"marauders_2", "marauders_2", "wild_dog", "wild_dog"});
    ASSERT_EQ(player.run.enemies.size(), 8u);
    player.fight(moves, 0.1);
    std::vector<size_t> sizes;
    for (int i = 0; i < 200; i++) {
        const Value before = player.profile;
        player.profile.set("health", player.profile["stats"]["health"]);
        for (enemy& one : player.run.enemies)
            one.health = one.spec["health"].whole();
        player.fight(moves, 0.1);
        sizes.push_back(json::write(profile_patch::difference(before, player.profile, "revision")).size());
    }
    std::ranges::sort(sizes);
    EXPECT_LT(sizes[sizes.size() * 9 / 10], MOST);
}

// What is as high as a house can be seen and hit wherever it walks.
TEST(fights, never_hide_a_boss_that_follows_him) {
    for (const std::string_view kind : {"kolos_773", "uley_hypernet"}) {
        fighting_player player(6, 34, "", {kind});
        for (int i = 0; i < 300; i++) {
            player.profile.set("health", player.profile["stats"]["health"]);
            player.fight(moves, 0.1);
            ASSERT_TRUE(player.run.enemies.back().is_there()) << kind << " " << i;
        }
    }
}

// Whoever searches a box hears once a second what goes on: he has to see the fight before it hurts.
TEST(fights, hurt_nobody_who_has_not_been_told_of_them) {
    for (int number = 0; number < 12; number++) {
        fighting_player player(number, 4, "nagant", "burned_ozerki", "yard", number % 5);
        player.profile.set("health", player.profile["stats"]["health"]);
        double told = 0;
        for (int second = 0; second < 20 && player.health() == 1; second++) {
            player.now += 1;
            field_moment moment{player.profile, player.run, player.now};
            field::go_on(moment);
            field::show(moment);
            const bool is_told = player.profile["adventure"]["encounter"]["phase"].view() == "field";
            told = is_told && told == 0 ? player.now : told;
        }
        EXPECT_LT(player.health(), 1) << number;
        EXPECT_GE(player.now, told + 2) << number;
    }
}

// Between two dogs there is always a way out.
TEST(fights, never_wedge_anybody) {
    fighting_player player(3, 3, "", {"wild_dog", "wild_dog", "wild_dog"});
    for (enemy& one : player.run.enemies)
        one.spec.set("health", one.health = 100000);
    int stuck = 0;
    for (int i = 0; i < 600; i++) {
        player.profile.set("health", player.profile["stats"]["health"]);
        const Point before = geometry::position(player.profile);
        player.fight(moves, 0.1);
        stuck = geometry::position(player.profile).distance(before) < 1 ? stuck + 1 : 0;
        ASSERT_LT(stuck, 10) << i;
    }
}

// Whom it fights has to see it.
TEST(fights, never_put_a_boss_into_whom_it_leaps_at) {
    fighting_player player(5, 34, "", {"kolos_773"});
    const enemy& boss = player.run.enemies.back();
    for (int i = 0; i < 40; i++) {
        player.profile.set("health", player.profile["stats"]["health"]);
        player.fight(stands, 0.5);
        EXPECT_GT(boss.point.distance(geometry::position(player.profile)), boss.its->contact * 0.9) << i;
    }
    EXPECT_GT(boss.attacks, 0);
}

// No client takes a fight in which somebody stands in a tree.
TEST(fights, let_everybody_land_beside_the_trees) {
    Random chance(1);
    const Value& size = geometry::room_data("yard", "topi")["size"];
    for (int i = 0; i < 3000; i++) {
        const Point wanted{chance.real(0, size[0].real()), chance.real(0, size[1].real())};
        const Point spot = ways::spot(wanted, "yard", "topi");
        ASSERT_TRUE(geometry::clear(spot, "yard", "topi")) << spot.x << " " << spot.y;
    }
}

// Whatever stands in a room, and however dark it is, finds its way to him.
TEST(fights, reach_everybody_in_rooms_and_at_night) {
    const double night = world_clock::rules()["day_seconds"].real() + 60;
    for (const auto& [map, scene] : geometry::scenes()["maps"].entries())
        for (const auto& [room, data] : scene["rooms"].entries()) {
            // Nobody follows him through a village.
            if (data["patrols"].empty() || data["safe_zone"].boolean())
                continue;
            fighting_player player(1, "", map.view(), room.view(), night);
            // Nobody runs so far after him as from the end of a long road to its middle.
            constexpr double FOLLOWS = 1500;
            const Point middle = geometry::position(player.profile), home = player.run.enemies.front().home;
            if (middle.distance(home) > FOLLOWS) {
                const Point nearer = home + (middle - home).direction() * FOLLOWS;
                whereabouts::move(player.profile, whereabouts::free_point(nearer, room.view(), map.view()));
                player.run.way.restart(player.now, geometry::position(player.profile));
            }
            for (int i = 0; i < 80 && player.health() == 1; i++) {
                player.fight(waits, 0.5);
                ASSERT_EQ(player_profile::fault(player.profile, {}, {}), "") << map.view() << " " << room.view();
            }
            EXPECT_LT(player.health(), 1) << map.view() << " " << room.view();
        }
}

// Nor does a dog turn back for ever where it loses sight of him behind a corner.
TEST(fights, reach_whoever_stands_behind_a_corner) {
    struct Case {
        const char* where;
        Point him, dog;
    };
    const Case cases[] = {
        {"the shed", {1432, 2495}, {1812, 2495}},
        {"a tree", {964, 2572}, {700, 2572}},
    };
    constexpr int64_t WOOD = 2;
    for (const Case& c : cases) {
        fighting_player player(1, 3, "", "razdolye", "yard", WOOD);
        player.stand(c.him);
        player.run.act();
        for (enemy& one : player.run.enemies)
            if (one.band == WOOD) {
                one.point = c.dog;
                one.notice = 1;
                one.feel(enemy::Mood::hunting, player.now, 0.5);
            }
        for (int i = 0; i < 200 && player.health() == 1; i++)
            player.fight(waits, 0.1);
        EXPECT_LT(player.health(), 1) << c.where;
    }
}

// Where one arrives nobody sees him, and whoever is hunted in a village is safe at its doors, wells and people.
TEST(fights, begin_neither_at_a_gate_nor_in_a_village) {
    constexpr std::string_view GATES[] = {"zone_exit", "guide", "ferry"};
    for (const auto& [map, scene] : geometry::scenes()["maps"].entries()) {
        const Value& yard = scene["rooms"]["yard"];
        if (yard["patrols"].empty())
            continue;
        const bool is_village = yard["safe_zone"].boolean();
        Value places = Value::record({{"spawn", yard["spawn"]}});
        for (const Value& object : yard["objects"].items())
            if (is_village ? object["kind"].view() != "search" : std::ranges::count(GATES, object["kind"].view()) > 0)
                places.set(object["id"].view(), object["point"]);
        fighting_player player(1, "", map.view(), "yard", 0);
        for (const auto& [name, point] : places.entries()) {
            player.stand(whereabouts::free_point(to_point(point), "yard", map.view()));
            for (enemy& one : player.run.enemies)
                if (is_village)
                    one.feel(enemy::Mood::hunting, player.now);
            player.fight(waits, 40);
            EXPECT_EQ(player.health(), 1) << map.view() << " " << name.view();
        }
    }
}

// The errands of the first evening, each at the level from which it is given. Nobody has to win on the way: he only has
// to get there.
TEST(fights, stop_few_newcomers_on_their_way) {
    struct Way {
        const char* what;
        int level;
        std::vector<std::string_view> by;
    };
    const Way ways[] = {
        {"branches", 1, {"heap_west"}},
        {"the rucksack", 1, {"locker_red"}},
        {"the class register", 3, {"exit_w", "exit_w", "door_school", "teacher_desk"}},
        {"the third post", 3, {"exit_e", "exit_e", "door_post", "mityay"}},
    };
    constexpr int NEWCOMERS = 20;
    for (const Way& way : ways) {
        int arrived = 0;
        for (int i = 0; i < NEWCOMERS; i++) {
            // By day and by night.
            fighting_player player(way.level, "", geometry::HOME, "yard", i * 97);
            player.stand(to_point(geometry::room_data("yard")["spawn"]));
            arrived += std::ranges::all_of(way.by, [&](std::string_view object) { return player.go(object); });
        }
        EXPECT_GE(arrived, NEWCOMERS * 9 / 10) << way.what;
    }
}

// On the first road one dog at a time comes, not a pack: also with the first pistol, and without dodging.
TEST(fights, stop_few_on_the_first_road) {
    constexpr int TRAVELLERS = 20;
    int arrived = 0;
    for (int i = 0; i < TRAVELLERS; i++) {
        fighting_player player(3, "", geometry::HOME, "yard", i * 97);
        player.stand(to_point(geometry::room_data("yard")["spawn"]));
        arrived += player.go("exit_w") && player.go_fighting("exit_w", strafes, 3);
    }
    EXPECT_GE(arrived, TRAVELLERS * 9 / 10);
}

// The last of a band runs when it is wounded, but not where somebody has to beat them all.
TEST(fights, for_a_quest_are_not_left_by_the_last) {
    struct Case {
        const char* map;
        int band;
        bool stays;
    };
    // On the road, at its barrier, and at a tower.
    for (const auto& [map, band, stays] :
         {Case{"zone_oparino__yurga", 0, false}, Case{"zone_oparino__yurga", 2, true}, Case{"topi", 3, true}}) {
        fighting_player one(1, 8, "toz", map, "yard", band);
        enemy* last = nullptr;
        for (enemy& each : one.run.enemies) {
            if (each.band != band || last) {
                each.feel(enemy::Mood::dead, one.now);
                continue;
            }
            last = &each;
            last->health = 1;
        }
        ASSERT_TRUE(last);
        bool ran = false;
        for (int i = 0; i < 30 && last->alive(); i++) {
            one.fight(waits, 0.1);
            ran |= last->mood == enemy::Mood::fleeing;
        }
        EXPECT_EQ(ran, !stays) << map << band;
    }
    // What lies in wait around that tower doesn't come for its shots.
    fighting_player one(1, 8, "toz", "topi", "yard", 3);
    one.run.noise = 1400;
    one.fight(waits, 0.3);
    for (const enemy& each : one.run.enemies)
        EXPECT_FALSE(each.its->way == habit::Way::lurk && each.mood != enemy::Mood::calm) << each.id;
}

// Whoever is surprised can still run, and nobody runs after him for ever.
TEST(fights, begin_with_a_warning) {
    for (const std::string_view kind : {"marauders", "wild_boar", "marauders_3", "gang_raider"}) {
        fighting_player player(3, 3, "", {kind, kind, kind});
        while (player.health() == 1)
            player.fight(waits, 0.1);
        player.fight(waits, 1);
        EXPECT_GT(player.health(), 0.6) << kind;
        for (int i = 0; i < 200; i++) {
            player.fight(waits, 0.1);
            // He hears each shot by itself.
            std::vector<double> shots;
            for (const enemy& one : player.run.enemies)
                if (one.mood == enemy::Mood::aiming && one.its->way == habit::Way::shoot)
                    shots.push_back(one.windup_end);
            std::ranges::sort(shots);
            for (size_t shot = 1; shot < shots.size(); shot++)
                ASSERT_GT(shots[shot] - shots[shot - 1], 0.3) << kind;
        }
        EXPECT_EQ(player.health(), 0) << kind;
    }

    // The first bite leaves him time to go.
    fighting_player player(3, 5, "", {"wild_dog"});
    std::vector<double> bites;
    for (double before = 1; bites.size() < 2; before = player.health()) {
        player.fight(waits, 0.1);
        if (player.health() < before)
            bites.push_back(player.now);
    }
    EXPECT_GT(bites[1] - bites[0], 0.8);

    for (const bool shoots : {true, false}) {
        fighting_player one(3, 5, "", {"wild_dog"});
        one.run.enemies.front().home = geometry::position(one.profile) + Point{1700, 0};
        one.profile.set({"travel", "cordon", "shot_at"}, shoots ? one.now : 0.0);
        one.fight(waits, 0.2);
        EXPECT_EQ(one.run.enemies.front().hunts(), shoots);
    }

    // Whoever has his gun in use bears more at first.
    const auto worst = [&](double shot_at) {
        Value profile = player.profile;
        profile.set({"travel", "cordon", "shot_at"}, shot_at);
        return wounds().soften(100000, profile, player.now, 3);
    };
    EXPECT_GT(worst(player.now - 2), worst(0));
}

// The Hive rises again twice.
TEST(fights, with_a_boss_of_many_shapes_end_with_the_last) {
    fighting_player player(5, 34, "rpk", "uley", "core_hall", 0);
    std::vector<std::string> shapes;
    for (int i = 0; i < 60 && shapes.size() < 3; i++) {
        enemy& present = player.run.enemies.back();
        if (present.alive() && present.mood != enemy::Mood::coming) {
            if (shapes.empty() || shapes.back() != present.group)
                shapes.push_back(present.group);
            // The last one stays, so that somebody is there to flee from.
            if (shapes.size() < 3)
                present.health = 1;
        }
        player.profile.set("health", player.profile["stats"]["health"]);
        player.fight(fighting_player::Habit::moves, 4);
        ASSERT_EQ(player_profile::fault(player.profile, Value(), Value()), "") << shapes.back();
        // Nobody is told yet when it will be back, or led out.
        EXPECT_FALSE(player.profile["travel"]["cordon"].has("boss_timer")) << shapes.back();
        EXPECT_FALSE(player.profile["travel"].has("boss_departure")) << shapes.back();
    }
    EXPECT_EQ(shapes, (std::vector<std::string>{"uley_hypernet", "armada", "uley_core"}));

    // Whoever flees finds the last one there again, and not an empty lair. Whoever had killed some of them before he
    // came to others finds the next.
    const std::string map = player.run.map, room = player.run.room;
    const auto returns_to = [&](const std::vector<std::string>& killed) {
        for (const std::string& one : killed)
            player.run.paid.set(one + "_101", player.now + 1000);
        player.run.enter("razdolye", "hospital", player.now);
        player.run.enter(map, room, player.now);
        std::string found;
        for (const enemy& one : player.run.enemies)
            if (one.alive() && one.health == one.spec["health"].whole())
                found += one.group;
        return found;
    };
    EXPECT_EQ(returns_to({}), "uley_core");
    // It hangs in its pedestal, and alone also when the first of them could be back.
    EXPECT_EQ(player.run.enemies.back().home, (Point{1700, 652}));
    std::erase_if(player.run.enemies, [](const enemy& one) { return !one.alive(); });
    player.run.settle(player.now + 4000);
    EXPECT_EQ(player.run.enemies.size(), 1u);
    player.run.back = Value::record();
    player.run.enemies.clear();
    EXPECT_EQ(returns_to({"uley_hypernet"}), "armada");
    EXPECT_EQ(returns_to(shapes), "");
}

// What he had killed before he came to others pays him nothing again. What somebody wants of him is done all the same.
TEST(fights, count_for_quests_also_where_they_pay_nothing) {
    fighting_player one(1, 30, "rpk", "zone_oparino__yurga", "yard", 2);
    one.profile.set({"campaign", "story", "barrier"}, "angry");
    one.profile.set({"campaign", "quests", "barrier"}, Value::record({{"stage", 1}, {"accepted_at", 1}}));
    for (const enemy& each : one.run.enemies)
        one.run.paid.set(each.id, one.now + 1000);
    const Value before = one.profile["xp"];
    ASSERT_FALSE(campaign_model::requirements_met(one.profile, "barrier"));
    one.fight(moves);
    EXPECT_TRUE(campaign_model::requirements_met(one.profile, "barrier"));
    EXPECT_EQ(one.profile["xp"], before);
}

// What was kept of a fight and read again goes on as if nothing had been.
TEST(fights, go_on_from_the_store_alike) {
    fighting_player one(3, 7, "sks", {"marauders_2"});
    one.fight(moves, 4);
    one.run.paid.set("wild_dog_101", one.now + 1000);
    fighting_player other = one, old = one;
    other.run = field_run::from_text(one.run.to_text());
    EXPECT_EQ(other.run.paid, one.run.paid);
    // Older worlds tell of some of his kills alone: none of the others pays him again.
    Value before = one.run.to_value();
    before.remove("lacks_paid");
    before.set("back", Value::record({{"wild_dog_102", one.now + 1000}}));
    EXPECT_EQ(field_run::from_value(before).paid.size(), 2u);
    // Older worlds hold JSON alone, and some of it in other pieces.
    Value older = one.run.to_value();
    older.set("hurt",
              Value::list({older["hurt_first_at"], older["hurt_last_at"], older["hurt_taken"], older["hurt_by"]}));
    for (const char* key : {"hurt_first_at", "hurt_last_at", "hurt_taken", "hurt_by"})
        older.remove(key);
    old.run = field_run::from_text(json::write(older));
    for (fighting_player* player : {&one, &other, &old})
        player->fight(moves, 6);
    for (const fighting_player* player : {&other, &old}) {
        EXPECT_EQ(json::write(one.profile), json::write(player->profile));
        EXPECT_EQ(json::write(one.run.to_value()), json::write(player->run.to_value()));
    }
    // What has been damaged there is forgotten.
    std::string damaged = one.run.to_text();
    damaged[damaged.size() / 2] ^= 64;
    EXPECT_TRUE(field_run::from_text(damaged).enemies.empty());
}

// Chance comes from character, room and moment alone.
TEST(fights, end_alike_when_they_are_played_again) {
    LocalGame one;
    const std::string token = one.play("Двойник");
    one.server->arrange(read_json(R"({"player": "Двойник", "set": [[["travel", "cordon", "point"], [1500, 2440]]]})"));
    one.server.reset();
    game_settings settings;
    settings.codes = false;
    settings.data = one.folder + "-again";
    std::filesystem::copy(one.folder, settings.data, std::filesystem::copy_options::recursive);
    {
        LocalGame again(settings);
        one.start_again();
        bool was_hunted = false;
        int64_t cartridges = 0;
        for (int i = 0; i < 140; i++) {
            Clock::move(0.11);
            const Value steps = Value::list({Value::list({i / 9 % 8, 0.11, false})});
            const Value payload = Value::record({{"seq", i + 1},
                                                 {"steps", steps},
                                                 {"fire", i % 40 > 5},
                                                 {"aim", i * 0.7},
                                                 {"running", false},
                                                 {"view", "3d"}});
            Value ends[2];
            int place = 0;
            for (LocalGame* game : {&one, &again}) {
                if (i % 40 == 0)
                    game->command(token, "travel", "cordon_reload");
                const Value profile = game->command(token, "travel", "cordon_move", payload).body["profile"];
                const Value stack = rows::find(profile["inventory"], "definition_id", "ammo_pistol");
                ends[place++] = Value::list({profile["travel"]["cordon"]["point"], profile["health"], stack["quantity"],
                                             profile["adventure"]["encounter"]["field"]["bodies"]});
                was_hunted |= profile["adventure"]["encounter"]["phase"].view() == "field";
                cartridges = stack["quantity"].whole();
            }
            ASSERT_EQ(json::write(ends[0]), json::write(ends[1])) << i;
        }
        EXPECT_TRUE(was_hunted);
        EXPECT_LT(cartridges, 36);
    }
    std::filesystem::remove_all(settings.data);
}

TEST(fights, no_blade_reaches_through_a_fence) {
    fighting_player player(5, "crowbar", "kemerovo", "yard", 0);
    const Point before_fence{1972, 2560}, behind{2036, 2560}, beside{1972, 2500};
    whereabouts::put(player.profile, "kemerovo", "yard", before_fence, player.now);
    player.run.enemies = fighting_player(1, 5, "crowbar", {"wild_dog"}).run.enemies;
    enemy& one = player.run.enemies.front();
    const auto blow = [&](Point at) {
        player.now += 5;
        player.run.way.restart(player.now, before_fence);
        one.point = at;
        const int64_t health = one.health;
        field_moment moment{player.profile, player.run, player.now};
        weapons::refresh(moment);
        moment.set("aim", (at - before_fence).angle());
        weapons::pull(moment, {false}, player.profile);
        weapons::pull(moment, {true}, player.profile);
        return one.health < health;
    };
    EXPECT_FALSE(blow(behind));
    EXPECT_TRUE(blow(beside));
}

// The core of the Hive is hit wherever somebody sees it from, and lies where he gets to it.
TEST(fights, reach_the_heart_of_the_hive) {
    const Value& hall = geometry::room_data("core_hall", "uley");
    const geometry::Walls& walls = geometry::walls("core_hall", "uley");
    const Point heart = to_point(hall["patrols"][0]["rises"]["uley_core"]);
    fighting_player player(36, "sks", "uley", "core_hall", 0);
    player.run.enemies = fighting_player(1, 36, "sks", {"uley_core"}).run.enemies;
    enemy& core = player.run.enemies.front();
    const Value fresh = player.profile;
    const double range = field_loadout::weapon_definition("sks")["range"].real();
    int places = 0;
    for (double y = 330; y < 2100; y += 30)
        for (double x = 210; x < 3200; x += 30) {
            const Point from{x, y}, way = heart - from;
            const double free = geometry::ray_length(from, way.direction(), way.length(), walls);
            const bool sees = free > way.length() - core.hit_radius;
            if (!geometry::clear(from, walls) || !sees || way.length() > range)
                continue;
            places++;
            player.now += 5;
            player.run.way.restart(player.now, from);
            player.profile = fresh;
            player.profile.set({"travel", "cordon", "point"}, to_value(from));
            player.run.loaded = Value::record();
            core.point = heart;
            core.health = core.spec["health"].whole();
            field_moment moment{player.profile, player.run, player.now};
            weapons::refresh(moment);
            moment.set("aim", way.angle());
            weapons::pull(moment, {false}, player.profile);
            weapons::pull(moment, {true}, player.profile);
            ASSERT_LT(core.health, core.spec["health"].whole()) << x << " " << y;
        }
    EXPECT_GT(places, 500);
    field_moment moment{player.profile, player.run, player.now};
    field::show(moment);
    EXPECT_EQ(player.profile["adventure"]["encounter"]["phase"].text(), "field");
    // No client would take a fight against somebody in a wall.
    EXPECT_EQ(player_profile::fault(player.profile, Value(), Value()), "");
    field::fall(moment, core);
    EXPECT_TRUE(geometry::clear(core.point, walls));
    EXPECT_LT(core.point.distance(heart), 400);
}

// Behind a house to which only a gap leads that is hardly wider than a man.
TEST(fights, leave_bodies_where_somebody_who_walks_can_search_them) {
    constexpr std::string_view MAP = "zone_razdolye__topi", ROOM = "yard";
    constexpr Point YARD = {736, 1850}, STREET = {736, 2000};
    struct Case {
        const char* name;
        Point dog, killer;
        bool stays;
    };
    const Case cases[] = {{"shot over the fence", YARD, STREET, false},
                          {"shot in the yard", YARD, YARD - Point{100, 0}, true},
                          {"shot from the yard", STREET, YARD, true},
                          {"shot on the street", STREET, STREET + Point{300, 0}, true}};
    for (const Case& c : cases) {
        fighting_player player(12, "sks", MAP, ROOM, 0);
        player.stand(c.killer);
        player.run.enemies = fighting_player(1, 12, "sks", {"wild_dog"}).run.enemies;
        enemy& dog = player.run.enemies.front();
        dog.point = c.dog;
        field_moment moment{player.profile, player.run, player.now};
        field::fall(moment, dog);
        EXPECT_EQ(dog.point == c.dog, c.stays) << c.name;
        EXPECT_TRUE(c.stays || ways::route(c.killer, dog.point, ROOM, MAP).back() == dog.point) << c.name;
    }
}

// Great bosses are wide: whoever stands right before one still misses it with his back to it.
TEST(fights, ask_who_shoots_to_look_at_a_great_boss) {
    constexpr Point HERE = {1700, 1400}, BOSS = {1700, 1340};
    for (const bool looks : {true, false}) {
        fighting_player player(36, "sks", "uley", "core_hall", 0);
        player.run.enemies = fighting_player(1, 36, "sks", {"uley_hypernet"}).run.enemies;
        enemy& boss = player.run.enemies.front();
        boss.point = BOSS;
        player.run.way.restart(player.now, HERE);
        player.profile.set({"travel", "cordon", "point"}, to_value(HERE));
        field_moment moment{player.profile, player.run, player.now};
        weapons::refresh(moment);
        moment.set("aim", looks ? (BOSS - HERE).angle() : (HERE - BOSS).angle());
        weapons::pull(moment, {false}, player.profile);
        weapons::pull(moment, {true}, player.profile);
        EXPECT_EQ(boss.health < boss.spec["health"].whole(), looks);
    }
}

// Each later command would be refused if it stayed there.
TEST(fights, take_a_broken_weapon_out_of_the_hands) {
    fighting_player player(2, 7, "sks", {"wild_boar"});
    Value gun = backpack::find(player.profile, "gun");
    gun.set("condition", 0.5);
    backpack::replace(player.profile, gun);
    player.fight(moves, 20);
    EXPECT_EQ(backpack::find(player.profile, "gun")["condition"].real(), 0);
    EXPECT_TRUE(player.profile["equipment"]["primary_weapon"].is_null());
    EXPECT_EQ(player_profile::fault(player.profile, Value(), Value()), "");
}

// Out by the door while the boss is far off; once it is dead by the way that opens then, and not before.
TEST(fights, in_a_lair_have_two_ways_out) {
    constexpr const char *AT_THE_DOOR =
                             R"([["travel", "cordon"], {"room": "core_hall", "point": [1700, 2020], "seq": 0}])",
                         *WAY_OUT =
                             R"([["travel", "boss_departure"], {"departed": false, "encounter": "uley_core_101:1",
        "site": "uley/core", "boss": "uley_core", "map_id": "uley", "room": "core_hall", "deadline": 4000000000}])";
    LocalGame game;
    const std::string token = game.play("Беглец");
    const auto arrange = [&](const std::string& changes) {
        const Value arranged = game.server->arrange(read_json(R"({"player": "Беглец", "set": [)" + changes + "]}"));
        EXPECT_FALSE(arranged.has("error")) << json::write(arranged);
    };
    const auto ask = [&](const char* action, const Value& payload = Value::record()) {
        const Value body = game.command(token, "travel", action, payload).body;
        return body.has("error") ? body["error"].text() : body["profile"]["travel"]["cordon"]["room"].text();
    };
    arrange(std::string(R"([["location"], "uley"], [["travel", "map_id"], "uley"], )") + AT_THE_DOOR);
    Value encounter;
    for (int seq = 1; seq < 400 && encounter.is_null(); seq++) {
        Clock::move(0.11);
        const Value move = Value::record({{"seq", seq},
                                          {"steps", Value::list({Value::list({0, 0.01, false})})},
                                          {"fire", true},
                                          {"aim", -1.57},
                                          {"running", false},
                                          {"view", "3d"}});
        encounter = game.command(token, "travel", "cordon_move", move).body["profile"]["adventure"]["encounter"];
    }
    EXPECT_EQ(encounter["phase"].text(), "field");
    EXPECT_EQ(ask("leave"), "cordon_exit_required");
    EXPECT_EQ(ask("cordon_retreat", Value::record({{"object", "door_out"}})), "core_lobby");

    arrange(std::string(AT_THE_DOOR) + ", " + WAY_OUT);
    EXPECT_EQ(ask("leave"), "yard");
    EXPECT_EQ(ask("leave"), "cordon_exit_required");

    // Whoever went by the door isn't led out when he comes back.
    arrange(std::string(AT_THE_DOOR) + ", " + WAY_OUT);
    EXPECT_EQ(ask("cordon_interact", Value::record({{"object", "door_out"}})), "core_lobby");
    arrange(AT_THE_DOOR);
    EXPECT_EQ(ask("leave"), "cordon_exit_required");
}
