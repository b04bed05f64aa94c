#include <gtest/gtest.h>

#include "Platform/Files/packaged.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Tests/user_folder.h"

namespace {

// A package with few pictures in it.
class retro_assets : public testing::Test {
protected:
    retro_assets() {
        for (const char* name : {"plaster", "plaster_winter", "brick", "roof"})
            user_files::write(RetroAssets::texture_path(name), Image(2, 2, {255, 255, 255, 255}).png());
        user_files::write("Data/Audio/Soundscape/camp_fire.ogg", "sound");
        packaged::set_root(user_files::folder());
        RetroAssets::set_season("autumn");
    }
    ~retro_assets() override {
        RetroAssets::set_season("autumn");
        packaged::set_root({});
    }

    static std::string shown(const Finish& finish) { return finish.look().picture.path(); }

    UserFolder folder;
};

constexpr Colour GREY{0.5f, 0.5f, 0.5f};

}

TEST_F(retro_assets, equal_requests_give_the_very_same_finish) {
    EXPECT_EQ(RetroAssets::surface("plaster"), RetroAssets::surface("plaster"));
    EXPECT_NE(RetroAssets::surface("plaster"), RetroAssets::surface("plaster", GREY));
    const std::string path = RetroAssets::texture_path("brick");
    EXPECT_NE(RetroAssets::billboard(path), RetroAssets::billboard(path));
    EXPECT_TRUE(RetroAssets::surface("roof").mark(RetroAssets::ROOF).boolean());
}

TEST_F(retro_assets, winter_comes_where_there_is_a_picture_of_it) {
    const Finish autumn = RetroAssets::surface("plaster");
    RetroAssets::set_season("winter");
    EXPECT_EQ(shown(RetroAssets::surface("plaster")), RetroAssets::texture_path("plaster_winter"));
    EXPECT_NE(RetroAssets::surface("plaster"), autumn);
    EXPECT_EQ(shown(RetroAssets::surface("plaster_winter")), RetroAssets::texture_path("plaster_winter"));
    EXPECT_EQ(shown(RetroAssets::surface("brick")), RetroAssets::texture_path("brick"));
    EXPECT_EQ(shown(RetroAssets::cutout(RetroAssets::texture_path("plaster"))),
              RetroAssets::texture_path("plaster_winter"));
}

TEST_F(retro_assets, a_missing_file_leaves_a_plain_colour) {
    const Colour red{0.8f, 0.2f, 0.2f};
    EXPECT_EQ(RetroAssets::surface("lost", GREY, red).look().tint, red * GREY);
    EXPECT_EQ(RetroAssets::cutout("Data/lost.png", red, GREY).look().tint, red);
    EXPECT_FALSE(RetroAssets::sprite("lost"));
    EXPECT_TRUE(RetroAssets::model("lost").empty());
    EXPECT_EQ(RetroAssets::sound("lost.ogg"), "");
    EXPECT_EQ(RetroAssets::sound("camp_fire.ogg"), "Data/Audio/Soundscape/camp_fire.ogg");
}

TEST_F(retro_assets, what_only_old_places_used_is_forgotten) {
    RetroAssets::begin_place("a");
    const Finish of_a = RetroAssets::surface("plaster");
    RetroAssets::begin_place("b");
    const Finish of_b = RetroAssets::surface("brick");
    for (const char* place : {"c", "a"})
        RetroAssets::begin_place(place);
    EXPECT_EQ(RetroAssets::surface("plaster"), of_a);
    RetroAssets::begin_place("d");
    EXPECT_EQ(RetroAssets::surface("plaster"), of_a);
    EXPECT_NE(RetroAssets::surface("brick"), of_b);
}
