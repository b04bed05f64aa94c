// A flashlight in the hands of somebody who plays: the key, the light, the battery.
#include "Data/Models/vision_model.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/vision_control.h"
#include "Tests/Systems/Field/played_field.h"

namespace {

class lamps : public PlayedField {};

}

TEST_F(lamps, shine_until_their_battery_is_empty_and_again_with_a_new_one) {
    begin("Светлячок");
    arrange({{Value::list({"level"}), 12}}, Value::record({{"flashlight", 1}, {"battery", 2}}));
    wear("flashlight", "device_1");
    const auto shines = [this] { return vision_model::active(page->profile, "flashlight"); };
    play_on(0.3);
    tap("device");
    ASSERT_TRUE(play_until(shines));
    // Its button hears with the next frame that it may be pressed again.
    play_on(0.1);
    picture("lamp");
    tap("device");
    ASSERT_TRUE(play_until([&] { return !shines(); }));
    const int64_t revision = page->profile["vision"]["revision"].whole();
    auto* control = page->find<vision_control>("VisionControls");
    control->action_requested.emit("cordon_battery", Value::record({{"kind", "flashlight"}, {"revision", revision}}));
    EXPECT_TRUE(play_until([&] { return page->profile["vision"]["revision"].whole() > revision; }));
    EXPECT_EQ(page->profile["vision"]["event"].text(), "battery");
}

TEST_F(lamps, and_goggles_are_chosen_between_by_holding_the_key) {
    begin("Филин");
    arrange({{Value::list({"level"}), 12}}, Value::record({{"flashlight", 1}, {"nvg_cat", 1}}));
    wear("flashlight", "device_1");
    wear("nvg_cat", "night_vision");
    play_on(0.3);
    hold_on("DeviceToggle", "device", true);
    play_on(vision_control::HOLD_SECONDS + 0.1);
    hold_on("DeviceToggle", "device", false);
    press("ПНВ");
    play_on(0.3);
    tap("device");
    EXPECT_TRUE(play_until([this] { return vision_model::active(page->profile, "nvg"); }));
    EXPECT_FALSE(vision_model::active(page->profile, "flashlight"));
}
