// A player fights in the pit, with keys and with fingers, against one whom the server plays.
#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Platform/Device/keys.h"
#include "Server/Field/ways.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/view.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"
#include "Systems/UI/event_toasts.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/Systems/eyes.h"
#include "Tests/read_json.h"

namespace {

Value duel_of(Gamer& player) {
    return player.session().social->snapshot()["duel"];
}

// He looks for the other one, and shoots at him while he steps from side to side.
void fight(Gamer& player) {
    const geometry::Walls& walls = geometry::walls("duel", "world");
    bool was_seen = false;
    for (int frame = 0; duel_of(player)["phase"] == "field"; frame++) {
        const canvas& scene = *player.page->canvas;
        const Point here = scene.point,
                    there = scene.remote_players.empty() ? here : scene.remote_players.front().point;
        const bool sees = here != there && ways::sees(here, there, walls);
        const bool is_empty = player.page->profile["travel"]["cordon"]["weapon"]["rounds"].whole() == 0;
        player.look_at(there);
        player.fire(sees && !is_empty);
        if (is_empty && frame % 30 == 0)
            player.tap("reload");
        const Point ahead = (there - here).direction(), aside{-ahead.y, ahead.x};
        player.go(sees ? aside * (frame / 40 % 2 ? 1 : -1) : ways::next(here, there, "duel", "world") - here, 0.03);
        if (sees && frame > 60 && !std::exchange(was_seen, true))
            player.picture("duel_seen");
    }
    player.fire(false);
    player.steer({});
}

}

class duel : public testing::TestWithParam<Gamer::Form> {};

TEST_P(duel, is_fought_and_the_field_beneath_rests) {
    Gamer player(GetParam(), Gamer::open_world());
    player.enter_world("Боец");
    ASSERT_TRUE(player.until([&] { return !player.device().field_loading(); }));
    const Value gun = read_json(R"({"instance_id": "gun", "definition_id": "aks74u", "condition": 100.0})");
    Value carried = player.session().profile()["inventory"];
    carried.add(gun);
    player.arrange({{read_json(R"(["level"])"), 12},
                    {read_json(R"(["inventory"])"), carried},
                    {read_json(R"(["equipment", "primary_weapon"])"), gun},
                    {read_json(R"(["travel", "cordon", "weapon_slot"])"), "primary_weapon"}});
    const Value before = player.session().profile()["travel"]["cordon"]["point"];
    player.game.server->arrange(read_json(R"({"player": "Боец", "duel": {"way": "shoots", "skill": 0},
        "set": [[["pve_status"], {"real_level": 12, "effective_level": 6, "rewards": "Опыт — как на уровне 6"}]]})"));
    ASSERT_TRUE(player.until([&] { return duel_of(player)["phase"] == "prepare"; }));
    ASSERT_TRUE(player.until([&] { return player.sees("DuelView"); }));
    player.wait(0.1);
    player.picture("duel_card");
    ASSERT_TRUE(player.until([&] { return !player.page->loading(); }));
    player.picture("duel_start");
    ASSERT_TRUE(player.until([&] { return duel_of(player)["phase"] == "field"; }));
    EXPECT_FALSE(player.see("PveStrength")) << "nobody's strength is levelled there";
    const bool on_phone = player.form.name == Gamer::PHONE.name;
    if (!on_phone) {
        player.press_key(keys::ESCAPE);
        EXPECT_TRUE(player.sees("Сдаться?")) << "the field holds the mouse: how else does he reach the button?";
        player.press_key(keys::ESCAPE);
        EXPECT_FALSE(player.sees("Сдаться?"));
    }
    // A phone is on the train: all is late, and now and then an answer gets lost.
    player.in_real_time = on_phone;
    if (on_phone)
        player.troubles(read_json(R"([{"on": "duel_input", "do": "lose", "after": 6, "times": 3},
                                      {"on": "duel_input", "do": "silence", "after": 12, "times": 1},
                                      {"on": "duel_input", "do": "delay", "seconds": 0.15}])"));
    player.device().notifications->push("Барахолка", "Продан рюкзак.", "✓");
    fight(player);
    player.in_real_time = false;
    EXPECT_FALSE(player.sees("Барахолка")) << "it covers who is about to win";
    const Value over = duel_of(player);
    EXPECT_FALSE(rows::find(over["effects"], "actor", over["self"]).is_null()) << "he never hits";
    player.wait(1);
    player.picture("duel_end");
    ASSERT_TRUE(player.until([&] { return duel_of(player).is_null(); }));
    player.press("ДАЛЬШЕ");
    EXPECT_TRUE(player.until([&] { return player.sees("Барахолка"); }));
    EXPECT_EQ(player.session().profile()["travel"]["cordon"]["point"], before);
}

INSTANTIATE_TEST_SUITE_P(, duel, testing::Values(Gamer::DESKTOP, Gamer::PHONE),
                         [](const auto& form) { return std::string(form.param.name); });
