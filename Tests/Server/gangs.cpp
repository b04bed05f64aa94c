// Gangs: who belongs to them and what he may do there.
#include <gtest/gtest.h>

#include "Data/Models/gang_model.h"
#include "Data/Models/rows.h"
#include "Tests/Server/online_player.h"
#include "Tests/read_json.h"

namespace {

class Member : public OnlinePlayer {
public:
    Member(LocalGame& game, std::string_view name) : OnlinePlayer(game, name), _game(game) {}

    Value gang(std::string_view more = "vault=1&after=0") const {
        return _game.ask("/v1/gang?" + std::string(more), {}, token).body;
    }
    Value order(std::string_view action, std::string_view payload = "{}",
                const std::string& request = random_hex(16)) const {
        const Value command =
            Value::record({{"action", action}, {"payload", read_json(payload)}, {"request_id", request}});
        return _game.ask("/v1/gang/action", command, token).body;
    }
    std::string forbidden(std::string_view action, std::string_view payload = "{}") const {
        return order(action, payload)["error"].text();
    }

private:
    LocalGame& _game;
};

// Before the registrar of the capital, with all that it takes.
constexpr const char* FOUNDER = R"({"set": [[["level"], 100], [["rubles"], 1500000],
    [["travel", "map_id"], "avrorsk"], [["location"], "avrorsk"], [["travel", "cordon", "room"], "town_hall"],
    [["travel", "cordon", "point"], [447, 290]]]})";

}

TEST(gangs, one_is_founded_and_calls_others) {
    LocalGame game;
    const Member anna(game, "Анна"), boris(game, "Борислав");
    const auto found = [&](const char* name, int emblem = 3) {
        return anna.order("gang_register",
                          json::write(Value::record(
                              {{"npc", "registrar_avrorsk"}, {"name", name}, {"color", 2}, {"emblem", emblem}})));
    };
    EXPECT_EQ(found("Ночной дозор")["error"].text(), "gang_registrar_far");
    anna.arrange(FOUNDER);
    for (const char* name : {"", "Мы", "Дозор!", "Ночной  дозор", " Дозор", "Двадцать пять букв и ещёх"})
        EXPECT_EQ(found(name)["error"].text(), "gang_name_invalid") << name;
    EXPECT_EQ(found("вторая СМЕНА")["error"].text(), "gang_name_taken");
    EXPECT_EQ(found("Ночной дозор", 16)["error"].text(), "invalid_payload");
    const Value made = found("Ночной дозор");
    EXPECT_EQ(made["gang"]["rank"].text(), "boss");
    EXPECT_EQ(made["profile"]["rubles"].whole(), 500000);
    EXPECT_EQ(made["profile"]["gang"]["name"].text(), "Ночной дозор");
    EXPECT_EQ(found("Ещё один")["error"].text(), "gang_already_member");

    EXPECT_EQ(anna.forbidden("gang_invite", R"({"name": "Никто"})"), "player_not_found");
    EXPECT_EQ(anna.forbidden("gang_invite", R"({"name": "анна"})"), "self_action");
    EXPECT_EQ(anna.forbidden("gang_invite", R"({"name": "борислав"})"), "");
    const Value call = boris.gang()["invites"][0];
    EXPECT_EQ(call["by"].text(), "Анна");
    EXPECT_EQ(boris.look()["events"][0]["target"], call["id"]);
    const std::string answer = json::write(Value::record({{"gang", call["id"]}}));
    EXPECT_EQ(boris.order("gang_accept", answer)["gang"]["rank"].text(), "recruit");
    EXPECT_EQ(anna.forbidden("gang_leave"), "gang_boss_must_transfer");
    game.start_again();
    EXPECT_EQ(boris.gang()["gang"]["members"].size(), 2u);
    EXPECT_EQ(boris.forbidden("gang_leave"), "");
    EXPECT_TRUE(boris.gang()["gang"].is_null());
    EXPECT_EQ(boris.forbidden("gang_accept", answer), "gang_invite_expired");
    EXPECT_EQ(anna.forbidden("gang_disband"), "");
    EXPECT_FALSE(game.ask("/v1/me", {}, anna.token).body["profile"].has("gang"));
}
