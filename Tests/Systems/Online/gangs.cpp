// A player is called into a gang and comes to lead it, while the server now and then refuses.
#include "Platform/Device/keys.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/UI/event_toasts.h"
#include "Tests/Server/online_player.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/read_json.h"

namespace {

struct Member {
    Member() : anna(Gamer::DESKTOP, Gamer::open_world()) {
        anna.enter_world("Анна");
        anna.until([&] { return !anna.device().field_loading(); });
        anna.press_key(keys::TAB);
    }
    void arrange(const char* wishes) {
        Value all = read_json(wishes);
        all.set("player", "Анна");
        anna.game.server->arrange(all);
    }
    void open(std::string_view tab) {
        anna.press("Duvivuv · приложения");
        anna.press("gang");
        anna.press(tab);
    }
    Value gang() { return anna.game.ask("/v1/gang?vault=1&after=0", {}, anna.session().token()).body["gang"]; }
    std::string caption(std::string_view button) { return dynamic_cast<Button*>(anna.see(button))->text(); }
    // Once the server has answered.
    void save(std::string_view button) {
        anna.press(button);
        EXPECT_TRUE(anna.until([&] { return anna.session().gangs->command().is_null(); }));
    }

    Gamer anna;
};

}

TEST(gangs, call_and_tell_how_it_ended) {
    Member player;
    const OnlinePlayer boris(player.anna.game, "Борислав");
    boris.arrange(R"({"gang": "den", "rank": "boss"})");
    player.anna.game.ask("/v1/gang/action",
                         Value::record({{"action", "gang_invite"},
                                        {"payload", Value::record({{"name", "Анна"}})},
                                        {"request_id", random_hex(16)}}),
                         boris.token);
    ASSERT_TRUE(player.anna.until([&] { return player.anna.sees("Приглашение в банду"); }));
    // In the field the mouse turns the eyes.
    player.anna.press_key(keys::F1);
    EXPECT_TRUE(player.anna.until([&] {
        return read_texts(*player.anna.device().notifications).find("Вы теперь в банде «Кооператив Берлога».") !=
               std::string::npos;
    }));
    EXPECT_EQ(player.gang()["rank"], "recruit");
    player.open("GangTab_members");
    const std::string row = "GangMember_" + player.anna.session().profile()["id"].text();
    ASSERT_TRUE(player.anna.until([&] { return player.anna.sees(row); }));
    EXPECT_NE(read_texts(*player.anna.see(row)).find("\nв сети"), std::string::npos);
    player.anna.press("GangPlace");
    EXPECT_TRUE(player.anna.until([&] { return player.anna.session().profile()["travel"]["map_id"] == "gang_hq"; }));
}

TEST(gangs, lose_no_change_that_was_refused_and_none_of_the_rest) {
    Member player;
    Gamer& anna = player.anna;
    player.arrange(R"({"gang": "den", "rank": "boss",
        "faults": [{"on": "gang_rights", "do": "refuse", "status": 409, "error": "trade_active", "times": 1}]})");
    const Value before = player.gang();
    player.open("GangTab_rights");
    anna.press("Right_tax_fighter");
    player.save("GangRightsSave");
    EXPECT_TRUE(anna.sees("Сначала завершите обмен."));
    EXPECT_EQ(player.caption("Right_tax_fighter"), "ДА");
    EXPECT_EQ(player.gang()["rights"], before["rights"]);
    anna.press("Right_tax_recruit");
    player.save("GangRightsSave");
    anna.press("Right_tax_deputy");
    const bool had = before["rights"]["deputy"].contains("tax");
    player.save("GangRightsSave");
    Value wanted = before["rights"];
    wanted.add(Path{"fighter"}, "tax");
    wanted.add(Path{"recruit"}, "tax");
    const Value after = player.gang();
    EXPECT_EQ(after["rights"]["fighter"], wanted["fighter"]);
    EXPECT_EQ(after["rights"]["recruit"], wanted["recruit"]);
    EXPECT_EQ(after["rights"]["deputy"].contains("tax"), !had);
    EXPECT_EQ(after["rights"]["officer"], before["rights"]["officer"]);
    EXPECT_EQ(after["limits"], before["limits"]);

    anna.press("GangTab_tax");
    anna.press("GangTaxPeriod_3");
    anna.type("GangTax_fighter", "120");
    player.save("GangTaxSave");
    anna.type("GangTax_recruit", "9999999");
    player.save("GangTaxSave");
    const Value tax = player.gang()["tax"];
    EXPECT_EQ(tax["period"], 3);
    EXPECT_EQ(tax["amounts"]["fighter"], 120);
    EXPECT_EQ(tax["amounts"]["recruit"], 100000);
}
