#include <map>
#include <set>

#include "Platform/Core/random.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Networking/social_service.h"
#include "Tests/Systems/Networking/played_session.h"
#include "Tests/read_json.h"

namespace {

// A session in bad weather: commands, pauses, troubles and changes of account in no order at all. `--gtest_random_seed`
// brings another storm.
class storm : public PlayedSession {
public:
    storm() : random(static_cast<uint64_t>(testing::UnitTest::GetInstance()->random_seed())) {
        auth->profile_updated.connect(&tree.root(), [this](const Value& profile, int request) {
            double& latest = seen[profile["id"].text()];
            EXPECT_GE(profile["travel"]["updated_at"].real(), latest);
            latest = profile["travel"]["updated_at"].real();
            end(request);
        });
        for (auto* failed : {&auth->world_action_failed, &auth->inventory_action_failed})
            failed->connect(&tree.root(), [this](const request_failure& failure) {
                EXPECT_NE(failure.message, "Сервер вернул некорректные данные персонажа.");
                end(failure.request);
            });
    }

    int begin() {
        open.insert(++last);
        return last;
    }
    void end(int request) { EXPECT_TRUE(request == 0 || open.erase(request)) << request; }

    void look_around() {
        if (auth->prepare_user_action(true))
            auth->travel_action("cordon_sync", Value::record({{"aim", random.real(0, 6)}}), begin());
    }
    void look_around_while_the_world_is_asked_for() {
        auth->refresh_world();
        for (int i = random.whole(0, 20); i > 0; i--)
            frame();
        look_around();
        Value brought = auth->profile();
        brought.set({"travel", "updated_at"}, brought["travel"]["updated_at"].real() + random.real(-1e-4, 1e-4));
        auth->accept_profile(brought);
        look_around();
    }
    void put_the_knife_away() {
        if (auth->prepare_user_action())
            auth->inventory_action("unequip", "", "melee", begin());
    }
    void ask_others() {
        auth->request_account();
        auth->gangs->act("gang_decline");
        auth->social->act("search", "", "кто");
    }
    void meet_trouble() {
        constexpr const char* KINDS[] = {"drop", "lose", "repeat", "hide", "refuse", "silence"};
        constexpr const char* PLACES[] = {"/v1/me", "cordon_sync", "unequip", "/v1/gang", ""};
        troubles(Value::list({Value::record({{"do", KINDS[random.whole(0, 5)]},
                                             {"on", PLACES[random.whole(0, 4)]},
                                             {"times", random.whole(1, 3)},
                                             {"status", 500}}),
                              SLOW}));
    }
    void pause() {
        auth->suspend_offline();
        pass(random.real(0, 3));
        auth->resume_offline();
    }
    void wait() { pass(random.real(0, 9)); }
    void start_the_server_again() { game.start_again(); }
    void change_account() {
        auth->logout();
        open.clear();
        frame();
        troubles(Value::list({SLOW}));
        play(random.chance(0.5) ? "Первый" : "Второй");
        auth->set_world_polling(true);
    }

    // Long enough for others to come in between.
    const Value SLOW = read_json(R"({"do":"delay","seconds":0.03})");
    Random random;
    std::set<int> open;
    int last = 0;
    std::map<std::string, double> seen;
};

}

TEST_F(storm, every_request_ends_once_and_time_never_goes_back) {
    struct Event {
        int often;
        void (storm::*happen)();
    };
    const Event events[] = {
        {6, &storm::look_around},
        {8, &storm::look_around_while_the_world_is_asked_for},
        {4, &storm::put_the_knife_away},
        {2, &storm::ask_others},
        {3, &storm::meet_trouble},
        {2, &storm::pause},
        {2, &storm::wait},
        {1, &storm::start_the_server_again},
        {1, &storm::change_account},
    };
    std::vector<void (storm::*)()> weather;
    for (const Event& event : events)
        weather.insert(weather.end(), static_cast<size_t>(event.often), event.happen);

    change_account();
    for (int i = 0; i < 80 && !HasFailure(); i++) {
        (this->*weather[static_cast<size_t>(random.whole(0, std::ssize(weather) - 1))])();
        for (int frames = random.chance(0.6) ? random.whole(0, 3) : random.whole(0, 80); frames > 0; frames--)
            frame();
    }

    troubles(Value::list());
    EXPECT_TRUE(until([this] {
        Clock::move(0.01);
        return open.empty() && auth->gangs->command().is_null() && auth->social->retry_command().is_null();
    }));
    auth->set_world_polling(false);
    answered();
    auth->refresh_world();
    answered();
    const Value there = game.server->arrange(Value::record({{"player", auth->profile()["display_name"]}}))["profile"];
    EXPECT_EQ(there["travel"]["cordon"]["aim"], auth->profile()["travel"]["cordon"]["aim"]);
}
