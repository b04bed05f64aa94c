// From the foresters' key to a home: the way there, a workbench, a stove, a dresser, a picture, a dog on its bed.
#include "Data/Models/shelter_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/json.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Landscape/openers.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"

namespace {

constexpr const char* NAME = "Новосёл";

class moving_in : public testing::TestWithParam<Gamer::Form> {
protected:
    moving_in() : player(GetParam(), Gamer::open_world()) { player.enter_world(NAME); }

    Value profile() { return player.session().profile(); }
    void arrange(const char* wishes) {
        Value all = *json::read(wishes);
        all.set("player", NAME);
        ASSERT_FALSE(player.game.server->arrange(all).has("error"));
        player.wait(2);
    }
    // Walks up to a spot of the room and uses it.
    void use(const char* slot) {
        const Value& at = shelter_model::slot(slot)["point"];
        Value set = Value::list({Value::list({Value::list({"travel", "cordon", "point"}), at})});
        player.game.server->arrange(Value::record({{"player", NAME}, {"set", set}}));
        player.device().select_tab("map");
        ASSERT_TRUE(player.until([&] {
            return player.device().field_active() && !player.device().field_loading() && !player.device().world_busy();
        }));
        player.device().doors().open_shelter_place(*player.device().page(), slot);
    }
    // What lies in the bag is put up there, as the plate over the field counts.
    void put_up(const char* slot) {
        use(slot);
        EXPECT_TRUE(player.until([&] { return !shelter_model::placed(profile(), slot).empty(); })) << slot;
    }

    Gamer player;
};

}

TEST_P(moving_in, takes_one_evening) {
    arrange(R"({"set":[[["level"],30],[["rubles"],60000],
        [["campaign","quests","foresters_house"],{"stage":0,"accepted_at":1,"done":true}],
        [["pets"],{"owned":["zhuchka"],"active":"","revision":1}]],
        "give":{"shelter_workbench":1,"metal_plate":8,"bricks":4,"boards":8,"nails":8,"cloth":10,"leather":2,"painting_cat":1}})");
    ASSERT_TRUE(player.until([&] { return player.device().field_active() && !player.device().field_loading(); }));
    const std::string stood = profile()["travel"]["map_id"].text();
    player.device().select_tab("shelter");
    player.look_everywhere("house");
    player.press("ShelterWay");
    player.look("question");
    player.press("ОТПРАВИТЬСЯ");
    player.wait(1);
    ASSERT_TRUE(player.until([&] { return shelter_model::inside(profile()); }));
    ASSERT_TRUE(player.until([&] { return !player.device().field_loading(); }));

    put_up("workbench");
    use("workbench");
    player.look_everywhere("workbench");
    player.press("ShelterTab_furniture");
    player.look_everywhere("furniture");
    for (const char* piece : {"shelter_stove_1", "shelter_dresser_1", "shelter_pet_bed"}) {
        player.press(std::string("Work_") + piece);
        EXPECT_TRUE(player.until([&] { return workshop_model::count(profile(), piece) == 1; })) << piece;
    }
    for (const char* slot : {"stove", "dresser", "pet_bed"})
        put_up(slot);

    use("painting");
    player.look_everywhere("painting");
    player.press("Card_«Кот завхоза»");
    EXPECT_TRUE(player.until([&] { return profile()["shelter"]["painting"].is_record(); }));
    use("pet_bed");
    player.press("Card_Жучка");
    EXPECT_TRUE(player.until([&] { return profile()["shelter"]["pet"] == "zhuchka"; }));
    player.look("pet");
    use("dresser");
    player.look("dresser");
    player.press("ЗАКРЫТЬ");
    ASSERT_TRUE(player.until([&] { return player.device().field_active() && !player.device().field_loading(); }));
    player.wait(1);
    player.look("home");

    use("door");
    ASSERT_TRUE(player.until([&] { return profile()["travel"]["map_id"] == stood; }));
}

INSTANTIATE_TEST_SUITE_P(, moving_in, testing::Values(Gamer::DESKTOP, Gamer::PHONE),
                         [](const auto& form) { return std::string(form.param.name); });
