#include <gtest/gtest.h>

#include "Data/Models/game_data.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Files/packaged.h"
#include "Platform/Files/user_files.h"
#include "Tests/local_game.h"
#include "Tests/user_folder.h"

namespace {

const Value ENTRANCE = Value::record({{"server_id", "oparino"}, {"queue", true}});

game_settings with_one_seat() {
    game_settings settings;
    settings.codes = false;
    settings.capacity = 1;
    return settings;
}

Value some_line() {
    return Value::record({{"action", "chat_send"}, {"text", "Кто здесь?"}, {"request_id", random_hex(16)}});
}

}

TEST(worlds, queue_keeps_its_order) {
    LocalGame game(with_one_seat());
    const std::string first = game.play("Первый");
    std::vector<std::string> waiting;
    for (const char* name : {"Второй", "Третий"}) {
        game.enlist(name);
        waiting.push_back(game.log_in(name));
        const Value queue = game.ask("/v1/servers", ENTRANCE, waiting.back()).body["queue"];
        EXPECT_EQ(queue["position"].whole(), static_cast<int64_t>(waiting.size()));
        EXPECT_GT(queue["poll_after"].real(), 0);
    }
    // Without a seat nothing is to be done, and the queue doesn't forget anybody when the server starts again.
    EXPECT_EQ(game.ask("/v1/me?poll=1", {}, waiting[0]).status, 409);
    EXPECT_EQ(game.ask("/v1/social/action", some_line(), waiting[0]).status, 409);
    game.start_again();
    game.ask("/v1/presence", Value::record({{"mode", "closed"}}), first);
    EXPECT_EQ(game.ask("/v1/servers", ENTRANCE, waiting[1]).body["queue"]["position"].whole(), 2);
    EXPECT_TRUE(game.ask("/v1/servers", ENTRANCE, waiting[0]).body["profile"].is_record());
    EXPECT_EQ(game.ask("/v1/servers", Value::record({{"action", "leave_queue"}}), waiting[1]).body["left"], true);
}

TEST(worlds, free_seats_of_the_silent) {
    LocalGame game(with_one_seat());
    const std::string silent = game.play("Молчун");
    game.enlist("Сменщик");
    const std::string next = game.log_in("Сменщик");
    EXPECT_TRUE(game.ask("/v1/servers", ENTRANCE, next).body.has("queue"));
    Clock::move(61);
    game.server->arrange({});
    EXPECT_TRUE(game.ask("/v1/servers", ENTRANCE, next).body.has("profile"));
    const LocalGame::Reply lost = game.ask("/v1/me?poll=1", {}, silent);
    EXPECT_EQ(lost.status, 409);
    EXPECT_EQ(lost.body["error"].text(), "server_full");
}

TEST(worlds, second_login_takes_the_seat_over) {
    LocalGame game;
    const std::string phone = game.play("Двоеборец"), desktop = game.log_in("Двоеборец");
    game.ask("/v1/servers", ENTRANCE, desktop);
    EXPECT_EQ(game.ask("/v1/me", {}, phone).status, 409);
    EXPECT_EQ(game.ask("/v1/social/action", some_line(), phone).status, 409);
    EXPECT_EQ(game.ask("/v1/social/action", some_line(), desktop).status, 200);
    // What the phone says when it ends doesn't concern the other.
    game.ask("/v1/presence", Value::record({{"mode", "closed"}}), phone);
    EXPECT_EQ(game.ask("/v1/me", {}, desktop).status, 200);
}

TEST(worlds, offer_the_newest_definitions) {
    const UserFolder player;
    LocalGame game;
    user_files::write(game.folder + "/published/7/changelog.json", R"({"title":"Новости"})");
    game.start_again();
    const Value channel = game.ask("/content/channel.json").body;
    ASSERT_TRUE(game_data::offered(channel)) << json::write(channel);
    const std::string pack = game.folder + "/content/" + channel["sha256"].text() + ".zip";
    EXPECT_EQ(game_data::install(pack, channel), game_data::Installed::success);
    EXPECT_EQ(game.ask("/content/" + channel["sha256"].text() + ".zip").status, 200);
    EXPECT_EQ(game.ask("/content/../world.sqlite").status, 404);
    // What `publish_patch` leaves there.
    user_files::write(game.folder + "/android/base36/channel.json", R"({"payload":""})");
    EXPECT_TRUE(game.ask("/android/base36/channel.json").body.has("payload"));
    EXPECT_EQ(game.ask("/android/base36/../../world.sqlite").status, 404);

    game.enlist("Отсталый");
    const std::string token = game.log_in("Отсталый");
    const std::string client = "X-Tverdyn-Client: " + std::to_string(game_data::client());
    const auto enter = [&](const char* content) {
        return game.ask("/v1/servers", ENTRANCE, token, {client, content}).body["error"].text();
    };
    EXPECT_EQ(enter("X-Tverdyn-Content: 1;1"), "content_update_required");
    EXPECT_EQ(enter("X-Tverdyn-Content: 7;1"), "");
    // Whoever plays already hears of them.
    game_data::restart();
    game.start_again();
    EXPECT_EQ(game.ask("/v1/me", {}, token).body["profile"]["content_version"].whole(), 7);
    user_files::remove_tree("content");
    game_data::restart();

    // Clients only ever take a higher number, and none takes a file with a comma too many.
    const auto offered = [&](const char* version, const char* news) {
        user_files::write(game.folder + "/published/" + version + "/changelog.json", news);
        game.start_again();
        return game.ask("/content/channel.json").body["version"].whole();
    };
    EXPECT_EQ(offered("8", R"({"title":"Новости",})"), 7);
    EXPECT_EQ(offered("8", R"({"title":"Другие новости"})"), 8);
    EXPECT_EQ(offered("8", R"({"title":"Другие новости"})"), 8);
    EXPECT_EQ(offered("8", R"({"title":"Исправленные новости"})"), 9);
    user_files::remove_tree(game.folder + "/published");
    game.start_again();
    EXPECT_EQ(enter("X-Tverdyn-Content: 9;1"), "content_update_required");
    const Value last = game.ask("/content/channel.json").body;
    EXPECT_EQ(game_data::install(game.folder + "/content/" + last["sha256"].text() + ".zip", last),
              game_data::Installed::success);
    game_data::restart();
    EXPECT_EQ(game_data::version(), 10);
    EXPECT_EQ(game_data::text("Data/Definitions/changelog.json"), packaged::text("Data/Definitions/changelog.json"));
    user_files::remove_tree("content");
    game_data::restart();
}

TEST(worlds, show_all_players_what_stands_in_the_notice) {
    LocalGame game;
    const std::string token = game.play("Читатель");
    const struct {
        const char *written, *read;
    } cases[] = {
        {"\uFEFFВ десять вечера\r\nсервер отдохнёт.\n", "В десять вечера сервер отдохнёт."},
        // As a Russian Windows used to save it.
        {"\xC2 \xE4\xE5\xF1\xFF\xF2\xFC", ""},
        {"Снова здесь", "Снова здесь"},
        {"", ""},
    };
    for (const auto& c : cases) {
        user_files::write(game.folder + "/notice.txt", c.written);
        game.server->arrange(Value::record({{"skip", 10}}));
        EXPECT_EQ(game.ask("/v1/me", {}, token).body["profile"]["server_notice"]["text"].text(), c.read) << c.written;
    }
}

// Whoever runs the server may have published definitions that make no sense.
TEST(worlds, turn_newcomers_away_until_their_first_things_are_sound) {
    Value items = game_data::parsed("items.json");
    for (size_t i = 0; i < items["items"].size(); i++)
        if (items["items"][i]["id"].view() == "canteen_clean")
            items.set({"items", i, "starter_quantity"}, 1000000);
    LocalGame game;
    const std::string other = game.play("Старожил");
    game_data::replace("items.json", items);
    EXPECT_EQ(game.enlist("Новичок").body["error"].text(), "invalid_profile");
    const Value north = Value::record({{"server_id", "north"}, {"queue", true}});
    EXPECT_EQ(game.ask("/v1/servers", north, other).body["error"].text(), "invalid_profile");
    game_data::restore();
    EXPECT_EQ(game.ask("/v1/me", {}, game.play("Новичок")).body["profile"]["display_name"].text(), "Новичок");
    EXPECT_EQ(game.ask("/v1/servers", north, other).body["profile"]["display_name"].text(), "Старожил");
}
