#include "Data/Models/game_data.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Networking/social_service.h"
#include "Tests/Systems/Networking/played_session.h"
#include "Tests/Systems/Networking/told_server.h"
#include "Tests/read_json.h"

using session = PlayedSession;
using Told = std::vector<std::string>;

namespace {

class crowded_world : public PlayedSession {
protected:
    crowded_world() : PlayedSession(1) {}
};

}

TEST_F(session, leads_from_registration_into_a_world_and_back_again) {
    auth->register_account("volk@example.org", "Волк_07", LocalGame::PASSWORD, true, true);
    answered();
    auth->remember_login = true;
    log_in(" Волк_07 ");
    EXPECT_TRUE(auth->request_servers("oparino"));
    EXPECT_FALSE(auth->request_servers()) << "one request at a time";
    answered();
    EXPECT_EQ(told(), Told({"login_succeeded", "server_entered"}));
    const std::string id = auth->profile()["id"].text();

    // The next start of the program.
    const std::string address = auth->base_url();
    auth->free_later();
    frame();
    auth = tree.root().add<auth_service>();
    EXPECT_EQ(auth->base_url(), address);
    EXPECT_TRUE(auth->restore_session());
    answered();
    EXPECT_EQ(auth->profile()["id"].text(), id);

    const std::string token = auth->token();
    auth->logout();
    EXPECT_FALSE(auth->restore_session());
    EXPECT_TRUE(until([&] { return game.ask("/v1/me?lobby=1", {}, token).status == 401; }));

    // On somebody else's machine.
    auth->remember_login = false;
    log_in("Волк_07");
    EXPECT_FALSE(auth->token().empty());
    EXPECT_EQ(auth->saved_session_token(), "");
}

TEST_F(session, says_why_it_lets_nobody_in) {
    game.enlist("Ходок");
    struct Case {
        const char* trouble;
        const char* message;
    };
    const Case cases[] = {
        {R"({"on":"/v1/auth/login","status":401})", "Неверный логин или пароль."},
        {R"({"on":"/v1/auth/login","status":403,"error":"player_blocked","message":"За дело."})", "За дело."},
        {R"({"on":"/v1/auth/login","status":500})", "Сервер временно не может выполнить вход."},
        {R"({"on":"/v1/me","status":401})", "Сессия истекла. Войдите снова."},
        {R"({"on":"/v1/me","status":409,"error":"server_full"})", "Сервер временно не может выполнить вход."},
        {R"({"on":"/v1/me","status":503,"error":"maintenance"})", "Сервер остановлен.\nТехнические работы."},
        {R"({"on":"/v1/me","status":429})", "Слишком много попыток. Подождите минуту и повторите вход."},
    };
    std::string message;
    auth->login_failed.connect(&tree.root(), [&](const request_failure& failure) { message = failure.message; });
    for (const Case& c : cases) {
        Value trouble = read_json(c.trouble);
        trouble.set("do", "refuse");
        troubles(Value::list({trouble}));
        log_in("Ходок");
        EXPECT_EQ(message, c.message) << c.trouble;
        EXPECT_TRUE(auth->token().empty() && auth->profile().empty() && !auth->seat_lost) << c.trouble;
    }
}

// Older servers know no quick refresh.
TEST_F(session, asks_for_the_world_as_the_server_likes_it) {
    play("Ходок");
    for (int i = 0; i < 2; i++) {
        troubles(read_json(R"([{"on":"/v1/me","do":"refuse","status":404,"times":1}])"));
        auth->refresh_world();
        answered();
    }
    EXPECT_EQ(told(), Told({"profile_updated 0", "world_action_failed 0 "}));
}

TEST_F(session, tells_who_asked_how_it_ended) {
    play("Ходок");
    struct Case {
        const char* trouble;
        // Empty for the inventory.
        const char* action;
        Told told;
        // What the field screen reads.
        const char* failure;
    };
    const Case cases[] = {
        {"{}", "no_such_thing", {"world_action_failed 7 not_available"}, ""},
        {"{}", "cordon_sync", {"profile_updated 7"}, ""},
        {"{}", "", {"inventory_action_failed 7 item_not_owned"}, ""},
        {R"({"do":"lose"})", "camp_enter", {"world_action_failed 7 transport"}, "transport"},
        {R"({"do":"lose"})", "cordon_sync", {"world_action_failed 7 transport"}, "transport"},
        {R"({"do":"refuse","status":500})", "cordon_sync", {"world_action_failed 7 transport"}, "transport"},
        {R"({"do":"refuse","status":503,"error":"maintenance"})", "", {"inventory_action_failed 7 maintenance"}, ""},
        {R"({"do":"refuse","status":429,"error":"slow_down"})",
         "cordon_sync",
         {"world_action_failed 7 slow_down"},
         "slow_down"},
        {R"({"do":"refuse","status":426,"error":"client_outdated"})",
         "",
         {"inventory_action_failed 7 client_outdated", "client_outdated"},
         ""},
        {R"({"do":"refuse","status":409,"error":"busy"})", "", {"inventory_action_failed 7 busy"}, ""},
        {R"({"do":"repeat"})", "cordon_sync", {"profile_updated 7"}, ""},
    };
    for (const Case& c : cases) {
        Value trouble = read_json(c.trouble);
        trouble.set("times", 1);
        troubles(trouble.has("do") ? Value::list({trouble}) : Value::list());
        if (*c.action)
            auth->travel_action(c.action, {}, 7);
        else
            auth->inventory_action("use", "nobody's", "", 7);
        answered();
        EXPECT_EQ(told(), c.told) << c.trouble << c.action;
        if (*c.action) {
            EXPECT_EQ(auth_service::last_world_failure, c.failure) << c.trouble << c.action;
        }
        EXPECT_FALSE(auth->profile().empty());
    }
}

TEST_F(session, ends_when_the_login_has_expired_and_leaves_when_the_seat_is_lost) {
    play("Ходок");
    auth->set_world_polling(true);
    troubles(read_json(R"([{"on":"camp_enter","do":"refuse","status":409,"error":"server_full"}])"));
    auth->travel_action("camp_enter", {}, 3);
    answered();
    EXPECT_EQ(told(), Told({"login_succeeded"}));
    EXPECT_TRUE(auth->seat_lost);
    EXPECT_EQ(auth->social->token(), "");
    pass(3);
    EXPECT_EQ(told(), Told()) << "nobody asks for the world in the lobby";
    EXPECT_TRUE(auth->request_servers("oparino"));
    answered();

    troubles(read_json(R"([{"on":"camp_enter","do":"refuse","status":401,"error":"unauthorized"}])"));
    auth->travel_action("camp_enter", {}, 4);
    answered();
    EXPECT_EQ(told(), Told({"server_entered", "session_ended", "world_action_failed 4 unauthorized"}));
    EXPECT_TRUE(auth->profile().empty());
}

// Whoever plays next on the same device finds nothing of the last account, whatever was still on its way.
TEST_F(session, nothing_of_an_account_survives_it) {
    play("Первый");
    EXPECT_TRUE(auth->request_account());
    answered();
    auth->refresh_world();
    answered();
    auth->gangs->window_open = true;
    auth->gangs->refresh();
    EXPECT_TRUE(until([&] { return !auth->gangs->snapshot().empty() && !auth->social->snapshot().empty(); }));

    troubles(read_json(R"([{"do":"delay","seconds":0.3}])"));
    auth->travel_action("cordon_sync", {}, 5);
    auth->gangs->act("gang_decline");
    auth->social->act("search", "", "кто");
    frame();
    auth->logout();
    EXPECT_TRUE(auth->account_data().is_null());
    EXPECT_EQ(auth->game_ping_ms(), -1);
    EXPECT_TRUE(auth->gangs->snapshot().empty() && auth->gangs->command().is_null());
    EXPECT_TRUE(auth->social->snapshot().empty() && auth->social->command().is_null());
    told();

    troubles(Value::list());
    play("Второй");
    const std::string second = auth->profile()["id"].text();
    const uint64_t begun = tree.frames();
    EXPECT_TRUE(until([&] { return tree.frames() > begun + 1000 && !auth->social->snapshot().empty(); }));
    EXPECT_EQ(auth->profile()["id"].text(), second);
    EXPECT_EQ(auth->social->snapshot()["self"]["id"].text(), second);
    EXPECT_EQ(told(), Told());
}

TEST_F(session, bears_a_pause_in_the_middle_of_a_command) {
    play("Ходок");
    troubles(read_json(R"([{"on":"camp_enter","do":"silence"}])"));
    auth->travel_action("camp_enter", {}, 6);
    frame();
    auth->suspend_offline();
    EXPECT_EQ(told(), Told({"world_action_failed 6 transport"}));
    pass(60);
    EXPECT_FALSE(auth->busy());
    auth->resume_offline();
    auth->resume_offline();
    answered();
    EXPECT_EQ(told(), Told({"resumed", "profile_updated 0"}));

    // In the lobby the browser asks again, and nobody else.
    auth->logout();
    log_in("Ходок");
    told();
    EXPECT_TRUE(auth->request_servers());
    auth->suspend_offline();
    auth->resume_offline();
    EXPECT_FALSE(auth->busy());
    EXPECT_EQ(told(), Told({"servers_failed 0 transport", "resumed"}));
}

// A refresh of the field is short; a command that comes meanwhile waits for it.
TEST_F(session, holds_one_command_behind_a_refresh) {
    play("Ходок");
    auth->refresh_world();
    answered();
    told();

    const auto refresh_in = [&](const char* trouble) {
        troubles(Value::list({read_json(trouble)}));
        auth->refresh_world();
        EXPECT_TRUE(until([&] { return auth->prepare_user_action(true) && auth->busy(); })) << "by the stream";
        auth->travel_action("cordon_sync", {}, 1);
        auth->travel_action("cordon_sync", {}, 2);
        EXPECT_TRUE(auth_service::field_waiting());
    };
    refresh_in(R"({"on":"/v1/me","do":"delay","seconds":0.2,"times":1})");
    EXPECT_TRUE(until([&] { return !auth_service::field_waiting(); }));
    EXPECT_EQ(told(), Told({"world_action_failed 1 not_sent", "profile_updated 0", "profile_updated 2"}));

    refresh_in(R"({"on":"/v1/me","do":"lose","times":1})");
    EXPECT_TRUE(until([&] { return !auth_service::field_waiting(); }));
    EXPECT_EQ(told(), Told({"world_action_failed 1 not_sent", "world_action_failed 2 not_sent"}));
    EXPECT_EQ(auth->game_losses(), 1);

    // Who logs out hears nothing more of what was dropped on the way.
    pass(1.1);
    auth->refresh_world();
    answered();
    told();
    refresh_in(R"({"on":"/v1/me","do":"delay","seconds":0.2,"times":1})");
    auth->request_account();
    auth->logout();
    frame();
    EXPECT_EQ(told(), Told({"world_action_failed 1 not_sent", "session_ended"}));
}

// Unchanged sections keep their storage, and what another channel brought isn't undone by a late answer.
TEST_F(session, keeps_one_profile_whatever_brings_it) {
    play("Ходок");
    auth->refresh_world();
    answered();
    const Value before = auth->profile();
    auth->travel_action("cordon_sync", Value::record({{"aim", 1.5}}));
    answered();
    EXPECT_TRUE(same(before["equipment"], auth->profile()["equipment"]));
    EXPECT_FALSE(same(before["travel"], auth->profile()["travel"]));
    told();

    troubles(read_json(R"([{"on":"cordon_sync","do":"delay","seconds":0.2,"times":1}])"));
    auth->travel_action("cordon_sync", Value::record({{"aim", 2.5}}), 8);
    Value brought = auth->profile();
    brought.set("rubles", 77);
    brought.set({"travel", "updated_at"}, brought["travel"]["updated_at"].real() + 0.001);
    auth->accept_profile(brought);
    EXPECT_EQ(auth->profile()["rubles"].whole(), 77);
    Value foreign = brought;
    foreign.set("id", "somebody");
    auth->accept_profile(foreign);
    auth->accept_profile(before);
    answered();
    EXPECT_EQ(told(), Told({"profile_updated 0", "profile_updated 8", "profile_updated 0"}));
    EXPECT_EQ(auth->profile()["rubles"].whole(), before["rubles"].whole());
    EXPECT_EQ(auth->profile()["travel"]["cordon"]["aim"].real(), 2.5);
}

TEST_F(crowded_world, lets_the_player_in_when_somebody_leaves) {
    const std::string other = game.play("Первый");
    game.enlist("Второй");
    log_in("Второй");
    Value queue;
    auth->server_queued.connect(&tree.root(), [&](const Value& state) { queue = state; });
    auth->request_servers("oparino");
    answered();
    EXPECT_EQ(queue["position"].whole(), 1);
    game.ask("/v1/presence", Value::record({{"mode", "closed"}}), other);
    auth->request_servers("oparino");
    answered();
    EXPECT_EQ(told(), Told({"login_succeeded", "server_queued", "server_entered"}));
}

// Neither a hundred questions a second nor an hour without a word.
TEST(session_in_a_queue, asks_after_a_sensible_time) {
    const UserFolder folder;
    ToldServer peer;
    Tree tree;
    auth_service* auth = tree.root().add<auth_service>();
    ASSERT_TRUE(auth->configure_server(peer.address()));
    std::vector<double> waits;
    auth->server_queued.connect(&tree.root(), [&](const Value& queue) { waits.push_back(queue["poll_after"].real()); });
    const Value profile = starter_profile::make("p1", "Ходок", 1700000000);
    peer.answers = {ToldServer::say(R"({"access_token":"token"})"),
                    ToldServer::say(json::write(Value::record({{"profile", profile}})))};
    for (const char* wait : {"0", "2.5", "100000"})
        peer.answers.push_back(ToldServer::say(
            R"({"queue":{"position":1,"total":1,"online":1,"capacity":1,"poll_after":)" + std::string(wait) + "}}"));
    auth->login("Ходок", "12345678");
    for (size_t i = 0; i <= 3; i++) {
        ASSERT_TRUE(peer.until([&] { return !auth->busy(); }));
        EXPECT_EQ(waits.size(), i);
        auth->request_servers("oparino");
    }
    EXPECT_EQ(waits, std::vector<double>({1, 2.5, 60}));
}

// A friend's server is off, and the player types another address.
TEST(session_at_a_silent_server, ends_with_another_address) {
    const UserFolder folder;
    ToldServer peer;
    Tree tree;
    auth_service* auth = tree.root().add<auth_service>();
    ASSERT_TRUE(auth->configure_server(peer.address()));
    auth->login("Ходок", "12345678");
    EXPECT_FALSE(auth->configure_server(peer.address())) << "he goes on waiting";
    EXPECT_TRUE(auth->busy());
    EXPECT_TRUE(auth->configure_server("http://127.0.0.1:18080"));
    EXPECT_FALSE(auth->busy());
}

// Nobody gets as far as the world with them, and still they must go.
TEST(session_with_senseless_definitions, is_let_in_at_the_third_start) {
    const UserFolder folder;
    const std::string items = R"({"items":[]})", archive = user_files::place("pack.zip");
    ASSERT_TRUE(write_archive(archive, {{"items.json", items}}));
    const Value channel = Value::record({{"version", game_data::bundled()["version"].whole() + 1},
                                         {"client", game_data::client()},
                                         {"size", user_files::size(archive)},
                                         {"title", "Новости"},
                                         {"sha256", sha256_of_file(archive)},
                                         {"files", Value::record({{"items.json", sha256(items)}})}});
    const Value profile = starter_profile::make("p1", "Ходок", 1700000000);
    ASSERT_EQ(game_data::install(archive, channel), game_data::Installed::success);
    std::vector<bool> let_in;
    for (int start = 0; start < 3; start++) {
        game_data::restart();
        ToldServer peer;
        Tree tree;
        auth_service* auth = tree.root().add<auth_service>();
        ASSERT_TRUE(auth->configure_server(peer.address()));
        // The shell has shown the login.
        game_data::doubt(false);
        auth->login_succeeded.connect(&tree.root(), [&](const Value&) { let_in.push_back(true); });
        auth->login_failed.connect(&tree.root(), [&](const request_failure&) { let_in.push_back(false); });
        peer.answers = {ToldServer::say(R"({"access_token":"token"})"),
                        ToldServer::say(json::write(Value::record({{"profile", profile}})))};
        auth->login("Ходок", "12345678");
        ASSERT_TRUE(peer.until([&] { return !auth->busy(); }));
    }
    user_files::remove_tree("content");
    game_data::restart();
    EXPECT_EQ(let_in, std::vector<bool>({false, false, true}));
}

// A world with newer definitions than this client's: the profile can't be shown, but tells what to fetch.
TEST(live_profile, tells_of_new_content_even_when_it_is_refused) {
    const Value sound = starter_profile::make("p1", "Ходок", 1700000000);
    live_profile live;
    ASSERT_TRUE(live.take(sound));
    Value newer = sound;
    newer.set("content_version", 9);
    newer.set("content_client", 1);
    newer.set({"inventory", 0, "definition_id"}, "not_invented_yet");
    EXPECT_EQ(live.take_answer(Value::record({{"profile", newer}}), live.edition()), live_profile::Taken::unsound);
    EXPECT_EQ(live.value(), sound);
    EXPECT_EQ(live.announced_content()["content_version"].whole(), 9);
    EXPECT_TRUE(live.was_refused());
}
