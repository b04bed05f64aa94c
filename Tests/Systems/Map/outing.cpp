// Out of the village into an anomaly and back, as a player does it.
#include "Data/Models/anomaly_model.h"
#include "Data/Models/points.h"
#include "Data/Models/world_roads.h"
#include "Platform/Device/keys.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/view.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/auth_service.h"
#include "Tests/Systems/Menu/gamer.h"
#include "Tests/read_json.h"

TEST(outing, leads_through_an_anomaly_and_back) {
    constexpr const char* NAME = "Сталкер";
    Gamer player(Gamer::DESKTOP, Gamer::open_world());
    player.enter_world(NAME);
    const auto field = [&] { return static_cast<view*>(player.see("Field")); };
    const auto arrives = [&](std::string_view room) {
        return player.until(
            [&] { return player.sees("Field") && !player.device().field_loading() && field()->canvas->room == room; });
    };
    ASSERT_TRUE(arrives("yard"));
    const auto arrange = [&](const char* set) {
        return player.game.server->arrange(Value::record({{"player", NAME}, {"set", read_json(set)}}))["profile"];
    };
    player.arrange({{Value::list({"level"}), 5}}, Value::record({{"detector_signal", 1}}));
    player.wear("detector_signal", "device_1");

    // Until one is open near the village.
    const auto open = [&]() -> Value {
        const Value profile = arrange("[]");
        const double now = profile["travel"]["updated_at"].real();
        for (const Value& anomaly : anomaly_model::active(now).items())
            if (world_roads::profile_point(profile).distance(to_point(anomaly["position"])) < 0.14 &&
                anomaly["expires_at"].real() > now + 600)
                return anomaly;
        return {};
    };
    for (int i = 0; i < 40 && open().is_null(); i++)
        player.game.server->arrange(Value::record({{"skip", 300}}));
    // His device hears what time it is.
    player.arrange({});

    player.device().select_tab("navigator");
    ASSERT_TRUE(player.until([&] { return player.sees("EnterAnomaly"); }));
    player.look("navigator");
    player.press("EnterAnomaly");
    // Into whichever is nearest.
    ASSERT_TRUE(player.until([&] { return player.session().profile()["anomaly"]["inside"].boolean(); }));
    ASSERT_TRUE(arrives(player.session().profile()["anomaly"]["room"].text()));
    player.wait(1);
    player.look("anomaly");
    arrange(R"([[["travel", "cordon", "point"], [1152, 1350]]])");
    player.wait(1);
    player.look("gate");
    player.press_key('E');
    ASSERT_TRUE(arrives("yard"));
}
