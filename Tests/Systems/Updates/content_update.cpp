/*
 * Plays the update of the game's definitions against a server in the same process that gives
 * prepared answers. The window asks for the channel, which names a version and its digests, then
 * fetches the pack, installs it and makes the game quit, so that the next start reads the new
 * data. The other tests cover refusals, failures and a change of server, the last two with a whole
 * player. Installed definitions outlast a window, so each start is imitated by
 * game_data::restart().
 */
#include "Systems/Updates/content_update.h"

#include <gtest/gtest.h>

#include "Data/Models/game_data.h"
#include "Platform/Device/system_services.h"
#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/surface.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/Systems/Networking/told_server.h"
#include "Tests/user_folder.h"

namespace {

constexpr const char* NEWS = R"({"releases": [{"version": "7.0", "title": "Чайник вскипел", "changes": []}]})";

// Makes a real pack with one file and the channel that describes it truthfully. A test spoils one
// or the other, or the server's answers, to get its failure.
class content_updates : public testing::Test {
protected:
    content_updates() {
        game_data::restart();
        write_archive("made.zip", {{"changelog.json", NEWS}});
        pack = user_files::read("made.zip").value();
        channel = Value::record({{"version", 1000},
                                 {"client", game_data::client()},
                                 {"size", pack.size()},
                                 {"title", "Новый чайник"},
                                 {"sha256", sha256(pack)},
                                 {"files", Value::record({{"changelog.json", sha256(NEWS)}})}});
    }
    ~content_updates() override {
        // An installed pack would otherwise still be in force for the next test.
        user_files::remove_tree(game_data::STORE);
        game_data::restart();
    }

    void begin(bool required) {
        game_data::set_origin(server.address());
        window = tree.root().add<content_update>(server.address(), required);
        // The test is passed as an argument and not captured: a coroutine goes on after this
        // lambda is gone, and captures would go with it. The result stays empty until the window
        // has finished, which the tests wait for.
        tree.root().run(
            [](content_updates* test) -> Task<> {
                test->result = co_await test->window->run() ? "updated" : "as before";
            },
            this);
    }
    Button* button(const char* caption) {
        auto* found = window->find<Button>(caption);
        // A hidden button counts as none, since the player couldn't press it either.
        return found && found->visible_in_tree() ? found : nullptr;
    }

    // Comes first, so that the files made in the constructor land here and it is removed last.
    UserFolder folder;
    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    ToldServer server;
    std::string pack;
    Value channel;
    content_update* window = nullptr;
    std::string result;
};

}

TEST_F(content_updates, a_newer_pack_is_put_in_place_and_the_game_starts_again) {
    // The answers are used up in order, one for each request.
    server.answers = {ToldServer::say(json::write(channel)), ToldServer::say(pack)};
    begin(false);
    ASSERT_TRUE(server.until([this] { return user_files::exists("content/active.json"); }));
    EXPECT_TRUE(window->visible());
    EXPECT_FALSE(system_services::quitting());
    // The new data is in place before the window closes. It stays for about a second more, and
    // only then does the game quit.
    server.pass(1.1);
    EXPECT_EQ(result, "updated");
    EXPECT_TRUE(system_services::quitting());
    EXPECT_FALSE(user_files::exists("content/pack.zip"));
    // The pack is asked for by its digest, so the address changes whenever the content does.
    EXPECT_EQ(server.heard[1].path, "/content/" + sha256(pack) + ".zip");
    game_data::restart();
    EXPECT_EQ(game_data::version(), 1000);
    EXPECT_EQ(game_data::text("Data/Definitions/changelog.json"), NEWS);
}

TEST_F(content_updates, nothing_is_shown_when_nothing_can_be_had) {
    Value old = channel;
    // The same version as the one in use is not newer, even if the rest of the channel differs.
    old.set("version", game_data::version());
    struct Case {
        const char* what;
        std::function<void(const HttpReply&)> answer;
        bool required;
    };
    const Case cases[] = {
        {"nothing newer", ToldServer::say(json::write(old)), false},
        {"nothing newer, though the server asked for it", ToldServer::say(json::write(old)), true},
        {"nothing published", ToldServer::say("{}", 404), false},
        {"no sense", ToldServer::say("<html>"), false},
        {"no server", ToldServer::cut, false},
    };
    for (const Case& c : cases) {
        result.clear();
        server.answers = {c.answer};
        begin(c.required);
        ASSERT_TRUE(server.until([this] { return !result.empty(); })) << c.what;
        EXPECT_EQ(result, "as before") << c.what;
        EXPECT_FALSE(window->visible()) << c.what;
    }
}

// A server that is gone keeps him waiting, and he types another one's address.
TEST_F(content_updates, come_from_no_server_that_was_left) {
    server.answers = {ToldServer::say(json::write(channel)), ToldServer::say(pack)};
    begin(false);
    // The origin changes while the answers are still on their way. The pack belongs to the server
    // that was left, so it must not be installed.
    game_data::set_origin("http://192.168.0.7:8080");
    ASSERT_TRUE(server.until([this] { return !result.empty(); }));
    EXPECT_EQ(result, "as before");
}

TEST_F(content_updates, the_player_is_asked_after_a_failure) {
    // The channel promises what the pack doesn't hold.
    server.answers = {ToldServer::say(json::write(channel)), ToldServer::say("no archive"), ToldServer::cut};
    begin(false);
    ASSERT_TRUE(server.until([this] { return button("ПОВТОРИТЬ"); }));
    ASSERT_TRUE(button("ПОЗЖЕ"));
    button("ПОЗЖЕ")->click();
    ASSERT_TRUE(server.until([this] { return !result.empty(); }));
    EXPECT_EQ(result, "as before");
    EXPECT_FALSE(user_files::exists("content/active.json"));

    begin(true);
    ASSERT_TRUE(server.until([this] { return button("ПОВТОРИТЬ"); }));
    // A required update can't be put off, so trying again is all that is offered. That starts over
    // from the channel, which is why both answers are given anew.
    EXPECT_FALSE(button("ПОЗЖЕ"));
    server.answers = {ToldServer::say(json::write(channel)), ToldServer::say(pack)};
    button("ПОВТОРИТЬ")->click();
    EXPECT_TRUE(server.until([] { return user_files::exists("content/active.json"); }));
}

TEST_F(content_updates, sizes_are_written_with_a_comma) {
    EXPECT_EQ(content_update::size_text(0), "0,0 МБ");
    // 1572864 bytes are 1.5 × 1024 × 1024.
    EXPECT_EQ(content_update::size_text(1572864), "1,5 МБ");
}

// What can't even be read is gone at the next start, and the player is told so.
TEST(faulty_definitions, hold_nobody_up_twice) {
    const std::string nothing = "{}";
    for (const Gamer::Form& form : {Gamer::DESKTOP, Gamer::PHONE}) {
        Gamer player(form, Gamer::open_world());
        write_archive("made.zip", {{"items.json", nothing}});
        const Value channel = Value::record({{"version", 1000},
                                             {"client", game_data::client()},
                                             {"size", user_files::size("made.zip")},
                                             {"title", "Ничего"},
                                             {"sha256", sha256_of_file("made.zip")},
                                             {"files", Value::record({{"items.json", sha256(nothing)}})}});
        // The digests match, so the pack is accepted; that items.json holds nothing usable shows
        // only when the game starts.
        ASSERT_EQ(game_data::install("made.zip", channel), game_data::Installed::success);
        // The first start meets the faulty file and asks for another, and the second one reaches
        // the usual login.
        for (const char* button : {"ПЕРЕЗАПУСТИТЬ", "ВОЙТИ В ИГРУ"}) {
            game_data::restart();
            player.start_again();
            EXPECT_TRUE(player.until([&] { return player.sees(button); })) << button;
            player.look("start");
        }
    }
}

// He types a friend's address, who has published definitions of his own.
TEST(another_server, brings_its_definitions) {
    LocalGame friends(Gamer::open_world());
    // The folder's name is the version that the player is expected to have later.
    user_files::write(friends.folder + "/published/7/changelog.json", NEWS);
    friends.start_again();
    friends.enlist("Гость");
    Gamer player(Gamer::DESKTOP, Gamer::open_world());
    // Both servers live in this one thread, so the friend's has to be served while the player
    // waits.
    player.watch = [&] { friends.server->poll(); };
    const auto go_to = [&](const std::string& address) {
        player.press("ServerSettings");
        player.type("ServerAddress", address);
        player.press("Применить");
    };
    // Kept from before the change, to find the way back at the end.
    const std::string home = player.game.server->address();
    player.press("ВОЙТИ В ИГРУ");
    go_to(friends.server->address());
    player.type("Username", "Гость");
    player.type("Password", LocalGame::PASSWORD);
    player.press("LoginButton");
    player.press("RulesAgreement");
    player.press("ПРИНЯТЬ И ПРОДОЛЖИТЬ");
    player.press("ВОЙТИ В МИР");
    // Entering with other definitions than the server's makes the game quit first; the two calls
    // below stand for the player's opening it again.
    ASSERT_TRUE(player.until(system_services::quitting));
    game_data::restart();
    player.start_again();
    player.press("ВОЙТИ В ИГРУ");
    EXPECT_EQ(game_data::version(), 7);
    EXPECT_EQ(player.session().base_url(), friends.server->address());

    // They are no good for anybody else's server.
    go_to(home);
    EXPECT_TRUE(player.until(system_services::quitting));
    game_data::restart();
    // Back home the friend's version 7 is dropped, and the definitions that came with the game
    // apply again.
    EXPECT_EQ(game_data::version(), game_data::bundled()["version"].whole());
}
