// A newcomer's first errand, by hand: from the person in his shop to the reward.
#include "Data/Models/campaign_model.h"
#include "Platform/Interface/range.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"

namespace {

constexpr const char* NAME = "Волк_07";
constexpr const char* QUEST = "winter_near";

class first_quest : public testing::TestWithParam<Gamer::Form> {};

}

TEST_P(first_quest, is_taken_from_its_giver_followed_and_rewarded) {
    game_settings settings;
    settings.codes = false;
    Gamer player(GetParam(), settings);
    player.enter_world(NAME);
    const auto arrange = [&](const char* wish, const Value& what) {
        ASSERT_FALSE(player.game.server->arrange(Value::record({{"player", NAME}, {wish, what}})).has("error"));
    };
    const auto place = [](const char* key, const Value& value) {
        return Value::list({Value::list({"travel", "cordon", key}), value});
    };
    arrange("set", Value::list({place("room", "shop"), place("point", Value::list({340, 239}))}));
    ASSERT_TRUE(player.until([&] {
        return player.session().profile()["travel"]["cordon"]["room"].text() == "shop" &&
               !player.device().field_loading();
    }));
    ASSERT_TRUE(player.until([&] { return player.sees("InteractionHint") || player.sees("Interact"); }));
    player.look("shop");
    player.tap("interact");
    player.press("Service_quests");
    player.look("offer");
    player.press("Принять задание");
    ASSERT_TRUE(player.until([&] { return campaign_model::active(player.session().profile(), QUEST); }));
    EXPECT_FALSE(player.see("CampaignAction")->enabled());
    player.look("taken");

    arrange("give", Value::record({{"branches", 6}}));
    ASSERT_TRUE(player.until([&] { return player.see("CampaignAction")->enabled(); }));
    const int64_t before = player.session().profile()["rubles"].whole();
    player.press("CampaignAction");
    ASSERT_TRUE(player.until([&] { return campaign_model::done(player.session().profile(), QUEST); }));
    EXPECT_EQ(player.session().profile()["rubles"].whole(), before + campaign_model::quest(QUEST)["rubles"].whole());
    player.wait(1);
    // He has a last word, and names who else waits; the same person has more to do.
    EXPECT_TRUE(player.sees("QuestReply"));
    EXPECT_TRUE(player.sees("Рюкзак Бекена"));
    player.look("rewarded");
    player.press("Answer_go");
    ASSERT_TRUE(player.until([&] { return campaign_model::active(player.session().profile(), "beken_rucksack"); }));
    // What he says to it stays until the player leaves.
    player.wait(1);
    EXPECT_TRUE(player.sees("QuestReply"));
    player.look("answered");
    player.press("WindowClose");
    ASSERT_TRUE(player.until([&] { return player.sees("QuestTracker"); }));
    EXPECT_EQ(player.see("QuestTracker")->find<Progress>("")->value(), 0) << "he has only just taken it";
    // Once the notices are gone.
    player.wait(8);
    player.look("followed");

    // His journal, trust and achievements know of it, too.
    struct Page {
        const char* tab;
        const char* part;
        const char* told;
    };
    const Page pages[] = {{"quests", "ВЫПОЛНЕННЫЕ", "Сухие ветки · 6 / 6"},
                          {"reputation", nullptr, "2 / 10 · Знакомое лицо"},
                          {"achievements", "Люди и дела", "Обещал — сделал"}};
    for (const Page& page : pages) {
        player.device().select_tab(page.tab);
        if (page.part)
            player.press(page.part);
        player.wait(0.5);
        EXPECT_TRUE(player.sees(page.told)) << page.tab;
        player.look(page.tab);
    }
}

INSTANTIATE_TEST_SUITE_P(, first_quest, testing::Values(Gamer::DESKTOP, Gamer::PHONE),
                         [](const auto& form) { return std::string(form.param.name); });
