// A player who wants danger meets others who want it, too: one falls by her hand, and another brings her down.
#include <algorithm>

#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/status_lines.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/social_service.h"
#include "Tests/Server/online_fighter.h"
#include "Tests/Systems/Field/played_field.h"

namespace {

class rivals_in_the_woods : public PlayedField {
protected:
    explicit rivals_in_the_woods(bool keys = true) : PlayedField(keys) {}

    void begin_in_the_woods() {
        begin("Анна");
        const Value gun = Value::record({{"instance_id", "gun"}, {"definition_id", "sks"}, {"condition", 100.0}});
        Value carried = page->profile["inventory"];
        carried.add(gun);
        const Value street =
            Value::record({{"room", "yard"}, {"point", Value::list({250, 800})}, {"seq", 0}, {"direction", 2}});
        arrange({{Value::list({"location"}), "zone_topi__yurga"},
                 {Value::list({"travel", "map_id"}), "zone_topi__yurga"},
                 {Value::list({"travel", "cordon"}), street},
                 {Value::list({"level"}), 8},
                 {Value::list({"inventory"}), carried},
                 {Value::list({"equipment", "primary_weapon"}), gun},
                 {Value::list({"travel", "cordon", "weapon_slot"}), "primary_weapon"},
                 {Value::list({"pvp"}), Value::record({{"enabled", true}, {"since", 1}})}},
                Value::record({{"ammo_rifle", 200}}));
        ASSERT_TRUE(until([&] { return page->canvas->map_id == "zone_topi__yurga" && !device().field_loading(); }));
    }
    int64_t owned(const char* what) { return rows::owned(page->profile["inventory"], what); }
};

}

TEST_F(rivals_in_the_woods, take_what_the_other_had_and_lose_their_own) {
    begin_in_the_woods();
    Fighter vera(game, "Вера", {550, 800}, "zone_topi__yurga");
    vera.arrange(Fighter::WANTS_IT);
    vera.arrange(R"({"give": {"stew": 2}, "set": [[["base_stats", "health"], 150], [["health"], 150]]})");
    int frames = 0;
    const auto shoots = [&](Fighter& one) {
        if (++frames % 10 == 0)
            one.ask("cordon_fire",
                    Value::record({{"held", frames % 20 == 0}, {"aim", (page->canvas->point - one.point()).angle()}}));
        if (frames % 100 == 0) {
            one.look();
            one.ask("cordon_reload");
        }
    };
    const auto is_hurt_by = [&](const Fighter& one) { return page->profile["pvp"]["hurt"]["name"] == Value(one.name); };
    // Her client asks as real ones do.
    const auto stands = [&] {
        if (++frames % 20 == 0)
            vera.sync();
    };
    watch = stands;
    ASSERT_TRUE(until([&] { return !page->canvas->remote_players.empty(); }));
    auth->social->act("inspect", vera.id);
    ASSERT_TRUE(until([&] { return sees("InspectView"); }));
    watch = [&] { shoots(vera); };
    ASSERT_TRUE(until([&] { return is_hurt_by(vera); }));
    watch = stands;
    wait(0.5);
    EXPECT_FALSE(sees("InspectView")) << "it hides who shoots";
    look_at({550, 800});
    wait(1);
    picture("rival");
    fire(true);
    wait(1);
    picture("shooting");
    ASSERT_TRUE(until([&] { return !page->profile["pvp"]["loot"].empty(); }));
    fire(false);
    wait(0.5);
    picture("fallen");
    const int64_t had = owned("stew");
    ASSERT_TRUE(walk_to({550, 800}));
    use("Обыскать крест");
    ASSERT_TRUE(until([&] { return sees("PvpCross"); }));
    picture("cross");
    press("ЗАБРАТЬ ВСЁ");
    ASSERT_TRUE(until([&] { return owned("stew") > had && !sees("PvpCross"); }));
    EXPECT_TRUE(page->profile["pvp"]["loot"].empty());

    Fighter boris(game, "Борислав", {250, 800}, "zone_topi__yurga");
    boris.arrange(Fighter::WANTS_IT);
    watch = [&] { shoots(boris); };
    ASSERT_TRUE(until([&] { return is_hurt_by(boris); }));
    wait(0.5);
    picture("shot_at");
    EXPECT_EQ(std::ranges::count(status_lines(page->profile, *page->canvas, false), "PVP · ПО ВАМ СТРЕЛЯЕТ БОРИСЛАВ"),
              1);
    ASSERT_TRUE(until([&] { return phase() == "defeat"; }));
    watch = [] {};
    wait(6);
    picture("killed");
    EXPECT_TRUE(sees("DeathCountdown"));
    // She gets up by herself as soon as she may.
    wait(60);
    ASSERT_TRUE(until([&] { return phase().empty(); }));
    EXPECT_EQ(page->profile["equipment"]["primary_weapon"]["definition_id"].text(), "sks");
}
