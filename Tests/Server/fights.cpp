// Fights between the field's enemies and players of simple habits: what a newcomer must be able to do, and what not.
#include <gtest/gtest.h>

#include <algorithm>

#include "Data/Models/player_profile.h"
#include "Platform/Core/json.h"
#include "Server/Frame/commands.h"
#include "Tests/Server/fighting_player.h"

namespace {

using enum fighting_player::Habit;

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

// What was kept of a fight and read again goes on as if nothing had been.
TEST(fights, go_on_from_the_store_alike) {
    fighting_player one(3, 7, "sks", {"marauders_2"});
    one.fight(moves, 4);
    fighting_player other = one;
    other.run = field_run::from_value(json::read(json::write(one.run.to_value())).value_or(Value()));
    for (fighting_player* player : {&one, &other})
        player->fight(moves, 6);
    EXPECT_EQ(json::write(one.profile), json::write(other.profile));
    EXPECT_EQ(json::write(one.run.to_value()), json::write(other.run.to_value()));
}
