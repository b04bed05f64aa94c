// Somebody goes from one person of the sector to the next and takes what each offers, on a good line and on a bad one.
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Landscape/openers.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/standing.h"

namespace {

constexpr const char* NAME = "Гость";

class visits : public testing::TestWithParam<Gamer::Form> {
protected:
    visits() : player(GetParam(), Gamer::open_world()) { player.enter_world(NAME); }

    Value profile() { return player.session().profile(); }
    Value carried(const char* kind) { return rows::find(profile()["inventory"], "definition_id", kind); }
    // Stands before him with these things and the rest of the profile so.
    void visit(const char* npc, const char* give = "{}", const char* set = "[]") {
        Value changes = standing_before(npc);
        const Value more = json::read(set).value();
        for (const Value& one : more.items())
            changes.add(one);
        ASSERT_FALSE(
            player.game.server
                ->arrange(Value::record({{"player", NAME}, {"set", changes}, {"give", json::read(give).value()}}))
                .has("error"));
        const Value place = changes[1][1]["room"];
        ASSERT_TRUE(player.until([&] { return profile()["travel"]["cordon"]["room"] == place; })) << npc;
        player.until([&] { return !player.device().field_loading() && !player.device().world_busy(); });
        player.device().doors().open_npc(npc);
        ASSERT_TRUE(player.until([&] { return player.sees("LandscapeResident"); })) << npc;
    }
    void answer_badly(const char* action, const char* how, const char* error = "") {
        const Value rule = Value::record({{"on", action}, {"do", how}, {"times", 1}, {"error", error}});
        player.game.server->arrange(Value::record({{"faults", Value::list({rule})}}));
    }

    Gamer player;
};

}

TEST_P(visits, end_as_they_were_promised) {
    visit("beken", R"({"crowbar":1})", R"([[["rubles"],1000]])");
    player.look_everywhere("beken");
    player.press("Service_dialogue");
    player.look("rumours");
    player.press("Вернуться");
    player.press("Service_trade");
    player.look_everywhere("goods");
    player.press("TradeRow_ammo_pistol");
    const int64_t cartridges = carried("ammo_pistol")["quantity"].whole();
    player.press("TradeAction");
    ASSERT_TRUE(player.until([&] { return profile()["rubles"].whole() == 950; }));
    EXPECT_EQ(carried("ammo_pistol")["quantity"].whole(), cartridges + 20);
    player.press("Продать предметы");
    player.press("TradeRow_" + carried("crowbar")["instance_id"].text());
    player.look("sale");
    player.press("TradeAction");
    ASSERT_TRUE(player.until([&] { return profile()["rubles"].whole() > 950; }));
    // The second press of a double one sells nothing else.
    EXPECT_FALSE(player.see("TradeAction")->enabled());
    player.wait(1.5);
    EXPECT_TRUE(player.see("TradeAction")->enabled());
    player.press("Задания");
    ASSERT_TRUE(player.until([&] { return player.sees("MerchantQuestTabs"); }));
    player.press("Купить");
    ASSERT_TRUE(player.until([&] { return player.sees("TradeAction"); }));
    EXPECT_FALSE(player.sees("MerchantQuestTabs"));

    visit("serega_shmilts", R"({"stew":3})", R"([[["rubles"],1000]])");
    player.press("Service_bank");
    player.press("1 ур. · 10 ячеек\n500 ₽");
    player.press("КУПИТЬ · 500 ₽");
    ASSERT_TRUE(player.until([&] { return profile()["bank"]["level"].whole() == 1; }));
    EXPECT_EQ(profile()["rubles"], 500);
    player.press("Банка тушёнки");
    player.look("deposit");
    player.press("ПОЛОЖИТЬ");
    ASSERT_TRUE(player.until([&] { return profile()["bank"]["items"].size() == 1; }));
    player.look_everywhere("bank");
    if (player.form.name == Gamer::DESKTOP.name) {
        player.resize({640, 1200});
        EXPECT_FALSE(player.sees("Коробок спичек"));
        player.look("bank-narrow");
        player.press("РЮКЗАК");
        EXPECT_TRUE(player.sees("Коробок спичек"));
        player.look("bank-narrow-bag");
        player.resize(player.form.window);
    }
    player.press("ЗАКРЫТЬ");

    visit("volchok", R"({"crowbar":1})", R"([[["rubles"],1000]])");
    player.press("Service_repair");
    player.look_everywhere("repair");
    player.press("ЗАКРЫТЬ");
}

TEST_P(visits, cost_nothing_twice_when_answers_are_lost) {
    visit("matvey_brandy", "{}", R"([[["level"],40],[["dust"],100],[["zps"],500]])");
    player.press("Service_casino");
    player.look_everywhere("casino");
    answer_badly("casino_spin", "lose");
    player.press("CasinoSpin");
    ASSERT_TRUE(player.until([&] { return player.sees("ПРОВЕРИТЬ СТАВКУ") || profile()["casino"]["revision"] == 1; }));
    if (player.sees("ПРОВЕРИТЬ СТАВКУ"))
        player.press("CasinoSpin");
    ASSERT_TRUE(player.until([&] { return profile()["casino"]["revision"] == 1; }));
    EXPECT_EQ(profile()["dust"].whole(), 90 + profile()["casino"]["last"]["win"].whole());
    player.wait(1);
    player.look("cascade");
    player.press("ЗАКРЫТЬ");

    // The page is left before anybody knows what came of the purchase.
    player.device().select_tab("black_market");
    player.look_everywhere("market");
    player.press("Offer_paint_can");
    player.look("offer");
    answer_badly("black_market_buy", "lose");
    player.press("КУПИТЬ · 40 ЗПС");
    player.device().select_tab("character");
    player.until([&] { return !player.device().world_busy(); });
    player.device().select_tab("black_market");
    player.wait(1);
    if (!player.sees("Сделка состоялась. Покупка ваша.")) {
        player.press("Offer_paint_can");
        player.press("ПРОВЕРИТЬ ПОКУПКУ");
    }
    EXPECT_TRUE(player.until([&] { return player.sees("Сделка состоялась. Покупка ваша."); }));
    player.wait(2);
    player.look("bought");
    EXPECT_EQ(profile()["zps"].whole(), 460);
    EXPECT_EQ(carried("paint_can")["quantity"].whole(1), 1);
}

// Refused, lost on the way back, and with the server gone: he reads what became of it, and pays once.
TEST_P(visits, tell_what_became_of_a_deal) {
    visit("beken", R"({"crowbar":1})", R"([[["rubles"],60]])");
    player.press("Service_trade");
    player.press("TradeRow_ammo_pistol");
    const int64_t cartridges = carried("ammo_pistol")["quantity"].whole();
    // Somebody was quicker: the page still thinks that he can pay.
    answer_badly("buy", "refuse", "insufficient_funds");
    player.press("TradeAction");
    ASSERT_TRUE(player.until([&] { return player.sees("Недостаточно рублей."); }));
    player.wait(3);
    player.look("refused");
    EXPECT_TRUE(player.sees("Недостаточно рублей."));
    EXPECT_EQ(profile()["rubles"].whole(), 60);

    answer_badly("buy", "drop");
    player.press("TradeAction");
    ASSERT_TRUE(player.until([&] { return player.sees("Сделка не состоялась. Повторите попытку."); }));
    answer_badly("buy", "lose");
    player.press("TradeAction");
    ASSERT_TRUE(player.until([&] { return player.sees("Сделка состоялась."); }));
    player.look("settled");
    player.wait(2);
    EXPECT_TRUE(player.sees("Сделка состоялась."));
    EXPECT_EQ(profile()["rubles"].whole(), 10);
    EXPECT_EQ(carried("ammo_pistol")["quantity"].whole(), cartridges + 20);

    player.press("Продать предметы");
    player.press("TradeRow_" + carried("crowbar")["instance_id"].text());
    answer_badly("sell", "silence");
    player.press("TradeAction");
    const auto written = [&] { return player.game.server->arrange(Value::record({{"player", NAME}}))["profile"]; };
    ASSERT_TRUE(player.until([&] { return written()["rubles"].whole() > 10; }));
    player.game.server.reset();
    EXPECT_TRUE(player.until([&] { return player.sees("Ответ не получен. Проверяем, состоялась ли сделка…"); }));
    player.game.start_again();
    EXPECT_TRUE(player.until([&] { return player.sees("Сделка состоялась."); }));
    EXPECT_TRUE(carried("crowbar").is_null());
}

TEST_P(visits, find_an_open_purchase_again_after_the_server_was_killed) {
    constexpr const char* HINT =
        "Сервер недоступен. Проверьте подключение и повторите попытку. Откройте тот же товар, "
        "чтобы проверить покупку.";
    ASSERT_TRUE(player.until([&] { return !player.device().field_loading() && !player.device().world_busy(); }));
    player.device().select_tab("black_market");
    player.press("Offer_paint_can");
    // It is carried out, and nobody hears of it.
    answer_badly("black_market_buy", "silence");
    player.press("КУПИТЬ · 40 ЗПС");
    const auto written = [&] { return player.game.server->arrange(Value::record({{"player", NAME}}))["profile"]; };
    ASSERT_TRUE(player.until([&] { return written()["zps"].whole() == 1460; }));
    player.game.server.reset();
    EXPECT_TRUE(player.until([&] { return player.sees(HINT); }));
    // Until the lost connection covers all else.
    player.wait(1);
    EXPECT_TRUE(player.sees(HINT));
    player.press("Offer_paint_can");
    player.press("ПРОВЕРИТЬ ПОКУПКУ");
    player.wait(1);
    EXPECT_TRUE(player.sees(HINT));
    player.look("unsettled");
    player.game.start_again();
    EXPECT_TRUE(player.until([&] { return player.sees("Сделка состоялась. Покупка ваша."); }));
    EXPECT_EQ(profile()["zps"].whole(), 1460);
    EXPECT_EQ(carried("paint_can")["quantity"].whole(1), 1);
}

INSTANTIATE_TEST_SUITE_P(, visits, testing::Values(Gamer::DESKTOP, Gamer::PHONE),
                         [](const auto& form) { return std::string(form.param.name); });
