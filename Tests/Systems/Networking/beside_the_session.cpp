#include <atomic>
#include <mutex>
#include <thread>

#include "Data/Models/campaign_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Network/http_server.h"
#include "Systems/Networking/background_journey.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Networking/npc_introductions.h"
#include "Systems/Networking/presence_worker.h"
#include "Systems/Settings/runtime_settings.h"
#include "Tests/Systems/Networking/played_session.h"
#include "Tests/own_phone.h"
#include "Tests/patience.h"

// What the session owns beside its one request.
using beside_the_session = PlayedSession;
using Told = std::vector<std::string>;

TEST_F(beside_the_session, a_lost_gang_action_is_answered_in_the_end) {
    play("Ходок");
    Told said;
    auth->gangs->failed.connect(&tree.root(),
                                [&](const request_failure& failure) { said.push_back(failure.reason()); });
    auth->gangs->updated.connect(&tree.root(), [&] { said.push_back("updated"); });
    pass(10);
    EXPECT_TRUE(auth->gangs->snapshot().empty()) << "nobody looks";

    troubles(Value::list({Value::record({{"on", "gang_decline"}, {"do", "lose"}, {"times", 1}})}));
    auth->gangs->act("gang_decline", Value::record({{"gang", "g1"}}));
    EXPECT_TRUE(until([&] { return !said.empty(); }));
    const Value lost = auth->gangs->command();
    pass(2.6);
    EXPECT_EQ(auth->gangs->command()["request_id"], lost["request_id"]);
    EXPECT_TRUE(until([&] { return auth->gangs->command().is_null(); }));
    auth->gangs->act("gang_found", Value::record({{"name", "Волки"}}));
    EXPECT_TRUE(until([&] { return auth->gangs->command().is_null(); }));
    EXPECT_EQ(said, Told({"transport", "updated", "gang_not_member"}));
}

TEST_F(beside_the_session, meetings_are_reported_until_the_server_knows) {
    play("Ходок");
    const auto knows = [&](const char* npc) { return auth->profile()["reputation"]["npcs"][npc]["met"].boolean(); };
    const std::string npc = "beken";
    ASSERT_FALSE(knows("beken"));
    troubles(Value::list({Value::record({{"on", "npc_meet"}, {"do", "drop"}, {"times", 2}})}));
    auth->introductions->meet("nobody");
    auth->introductions->meet(npc);
    auth->introductions->meet(npc);
    auth->set_world_polling(true);
    EXPECT_TRUE(until([&] {
        Clock::move(0.05);
        return knows("beken");
    }));
}

TEST_F(beside_the_session, a_journey_is_handed_to_the_phone_once) {
    OwnPhone own;
    play("Ходок");
    background_journey* watch = tree.first<background_journey>(background_journey::GROUP);
    const auto travel = [](const char* to) {
        Value profile;
        profile.set({"travel", "map_id"}, "world");
        if (*to)
            profile.set({"travel", "journey"}, Value::record({{"to", to}}));
        return profile;
    };
    const auto handed = [&] {
        Told asked;
        for (const std::string& one : std::exchange(own.asked, {}))
            asked.push_back(one.substr(0, one.find(' ')));
        return asked;
    };
    handed();
    watch->observe(travel("north"));
    EXPECT_EQ(handed(), Told({"stop_watching"})) << "notifications are off";
    runtime_settings::save_setting("notifications", true);
    watch->preferences_changed();
    handed();
    watch->observe(travel("north"));
    watch->observe(travel("north"));
    watch->observe(travel("south"));
    EXPECT_EQ(handed(), Told({"watch_journey"}));
    pass(10.1);
    watch->observe(travel("south"));
    EXPECT_EQ(handed(), Told({"watch_journey"}));
    auth->suspend_offline();
    EXPECT_TRUE(watch->watching());
    auth->resume_offline();
    watch->observe(travel(""));
    EXPECT_EQ(handed(), Told({"stop_watching"}));
    auth->logout();
    auth->free_later();
    frame();
}

// On real time: it has a thread of its own.
TEST(presence_worker, says_goodbye_unless_told_otherwise) {
    std::mutex door;
    Told heard;
    HttpServer server([&](const HttpCall& call, const HttpReply& reply) {
        const std::lock_guard lock(door);
        heard.push_back((*json::read(call.body))["mode"].text());
        reply.send(200, "{}");
    });
    server.listen("127.0.0.1", 0);
    std::thread serving([&] { server.run(); });
    const auto said = [&] {
        const std::lock_guard lock(door);
        return heard;
    };
    const auto wait_for = [&](size_t count) {
        for (const Patience patience(30); said().size() < count && !patience.over();)
            Patience::rest(0.01);
    };
    const std::string address = "http://127.0.0.1:" + std::to_string(server.port());
    {
        presence_worker worker;
        worker.stop();
        worker.start(address, "first");
        wait_for(1);
        worker.start(address, "second");
        wait_for(3);
        worker.stop(false);
        EXPECT_FALSE(worker.active());
        worker.start(address, "third");
        wait_for(4);
    }
    EXPECT_EQ(said(), Told({"heartbeat", "closed", "heartbeat", "heartbeat", "closed"}));
    server.stop();
    serving.join();
}
