// People whom the server plays, and what players ask of each other.
#include <gtest/gtest.h>

#include "Data/Models/player_profile.h"
#include "Platform/Files/user_files.h"
#include "Server/Social/bots.h"

TEST(people, everybody_is_a_sound_character_wherever_he_is) {
    game_settings settings;
    settings.data = user_files::place("people");
    user_files::make_folder(settings.data);
    game all(settings);
    ASSERT_TRUE(all.kept.open(settings.data + "/world.sqlite"));
    bots::settle(all, "oparino");
    std::map<std::string, std::set<std::string>> seen;
    for (int hour = 0; hour < 24; hour++) {
        for (const char* map :
             {"razdolye", "oparino", "burned_ozerki", "yurga", "kemerovo", "avrorsk", "energograd_garages",
              "zone_oparino__yurga", "zone_yurga__kemerovo", "zone_avrorsk__uley"})
            for (character* who : bots::on(all, "oparino", map)) {
                EXPECT_EQ(player_profile::fault(who->profile), "") << who->id << " on " << map;
                EXPECT_EQ(who->profile["travel"]["map_id"].text(), map);
                seen[who->id].insert(map);
            }
        all.skip(3600);
    }
    EXPECT_EQ(seen.size(), 26u);
    user_files::remove_tree(settings.data);
}
