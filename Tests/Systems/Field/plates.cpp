// The small things that lie over the field, each by itself.
#include "Data/Models/item_catalog.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Interface/button.h"
#include "Systems/Field/awareness_indicator.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/effects_bar.h"
#include "Systems/Field/field_weapon.h"
#include "Systems/Field/minimap.h"
#include "Systems/Field/quick_bar.h"
#include "Systems/Field/shelter_hud.h"
#include "Systems/Field/vision_control.h"
#include "Systems/UI/survival_hud.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

constexpr double NOW = 1000;

class plates : public Screened {
protected:
    plates() { profile = starter_profile::make("p", "Ходок", NOW); }

    void wear(const char* slot, const char* item, double charge = -1) {
        Value worn = item_catalog::make_instance(item, slot);
        if (charge >= 0)
            worn.set("charge_seconds", charge);
        profile.set({"equipment", slot}, worn);
    }
    void wait(double seconds) {
        for (double passed = 0; passed < seconds - 1e-6; passed += 0.05)
            pass(0.05);
    }

    UserFolder folder;
    Value profile;
};

}

TEST_F(plates, effects_tell_the_time_that_is_left) {
    struct Case {
        double seconds;
        const char* text;
    };
    for (const Case& c : {Case{0.4, "1 с"}, {58.5, "59 с"}, {59.2, "1:00"}, {65.2, "1:06"}, {600, "10:00"}})
        EXPECT_EQ(effects_bar::time_left(c.seconds), c.text);
}

TEST_F(plates, the_map_knows_trades_and_who_is_after_somebody) {
    struct Case {
        const char* title;
        const char* icon;
    };
    for (const Case& c : {Case{"БАРМЕН Толя", "barman"},
                          {"Пивной бар", "barman"},
                          {"Доктор", "medic"},
                          {"Прохожий", "resident"},
                          {"Мастер с барахолки", "mechanic"}})
        EXPECT_EQ(minimap::trade("nobody", c.title), c.icon) << c.title;
    EXPECT_FALSE(minimap::hostile(read_json(R"({"mode": "patrol", "awareness": "calm"})")));
    EXPECT_TRUE(minimap::hostile(read_json(R"({"mode": "chase"})")));
    EXPECT_TRUE(minimap::hostile(read_json(R"({"awareness": "suspicious"})")));
}

TEST_F(plates, the_sign_over_an_enemy_tells_whom_he_is_after) {
    struct Case {
        const char* body;
        const char* sign;
    };
    for (const Case& c : {Case{R"({"health": 30, "mode": "patrol", "awareness": "idle"})", "idle"},
                          {R"({"health": 30, "mode": "patrol", "awareness": "suspicious"})", "suspicious"},
                          {R"({"health": 30, "mode": "chase", "awareness": "suspicious"})", "aggressive"},
                          {R"({"health": 30, "mode": "return", "awareness": "suspicious"})", "idle"},
                          {R"({"health": 0, "mode": "chase"})", "idle"}})
        EXPECT_EQ(awareness_indicator::state(read_json(c.body)), c.sign) << c.body;
}

TEST_F(plates, a_weapon_tells_what_is_left_in_it) {
    auto* scene = root().add<canvas>();
    field_weapon weapon(*scene);
    struct Case {
        const char* more;
        const char* text;
    };
    for (const Case& c : {Case{R"({"rounds": 7, "ammo": 60})", "7 / 30 · всего 60"},
                          {R"({"rounds": 7, "ammo": 0})", "НЕТ ПАТРОНОВ"},
                          {R"({"rounds": 7, "ammo": 60, "reload_end": 1001.5})", "Перезарядка · 1.5 с"}}) {
        Value field = read_json(R"({"weapon": {"item_id": "assault_rifle", "family": "automatic", "capacity": 30}})");
        for (const Entry& entry : read_json(c.more).entries())
            field.set({"weapon", entry.name()}, entry.value);
        weapon.take(field, NOW, true);
        EXPECT_EQ(weapon.state_text(NOW), c.text);
    }
}

TEST_F(plates, the_map_is_turned_so_that_he_looks_up) {
    auto* scene = root().add<canvas>();
    scene->point = {1664, 1472};
    auto* map = root().add<minimap>(*scene);
    map->put({0, 0, 300, 300});
    // To the east of him.
    map->forward = {1, 0};
    const auto seen = [&](const char* bodies) {
        scene->population = read_json(bodies);
        scene->prepare_enemy();
        pass(0.1);
        return root().image();
    };
    const Image without = seen("[]"), with = seen(R"([{"enemy_id": "wild_dog_1", "point": [1864, 1472], "health": 30,
                                                       "mode": "chase"}])");
    int above = 0, elsewhere = 0;
    for (int y = 0; y < 300; y++)
        for (int x = 0; x < 300; x++)
            if (with.at(x, y) != without.at(x, y))
                (y < 140 && std::abs(x - 150) < 30 ? above : elsewhere)++;
    EXPECT_GT(above, 20);
    EXPECT_EQ(elsewhere, 0);
}

TEST_F(plates, tell_hunger_from_thirst) {
    auto* vitals = root().add<survival_hud>();
    vitals->put({{}, survival_hud::DESIGN});
    profile.set({"needs", "hunger"}, 10);
    profile.set({"needs", "thirst"}, 100);
    vitals->update_profile(profile);
    pass(0.1);
    const Image seen = root().image();
    // The numbers stand beside their signs, one in each quarter: red for little, green for enough.
    const auto is_red = [&](int quarter) {
        const int left = static_cast<int>(survival_hud::DESIGN.x * quarter / 4);
        int red = 0, green = 0;
        for (int y = 0; y < survival_hud::DESIGN.y; y++)
            for (int x = left + 30; x < left + survival_hud::DESIGN.x / 4 - 2; x++) {
                const Pixel pixel = seen.at(x, y);
                red += pixel.r > pixel.g + 60;
                green += pixel.g > pixel.r + 60;
            }
        return red > green;
    };
    EXPECT_TRUE(is_red(2));
    EXPECT_FALSE(is_red(3));
}

TEST_F(plates, a_short_press_switches_the_lamp_and_a_long_one_offers_a_choice) {
    wear("device_1", "flashlight", 900);
    auto* lamps = root().add<vision_control>();
    lamps->put({100, 100, 240, 60});
    std::vector<Value> asked;
    lamps->action_requested.connect(lamps, [&](const std::string& action, const Value& payload) {
        asked.push_back(Value::record({{"action", action}, {"payload", payload}}));
    });
    lamps->set_visible(true);
    lamps->update_profile(profile);
    pass();
    const Point place = lamps->find<Button>("DeviceToggle")->window_area().center();
    const auto press = [&](double seconds, Point slid = {}) {
        event(Event::Kind::press, place, 1);
        wait(seconds);
        if (slid != Point())
            event(Event::Kind::move, place + slid, 1);
        event(Event::Kind::release, place + slid, 1);
        pass();
    };
    press(0.3);
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0],
              read_json(R"({"action": "cordon_device", "payload": {"kind": "flashlight", "enabled": true}})"));
    press(0.1, {13, 0});
    EXPECT_FALSE(lamps->menu_open());
    press(0.5);
    EXPECT_TRUE(lamps->menu_open());
    lamps->close_menu();
    pass();
    EXPECT_EQ(asked.size(), 1u);
    // Without a charge there is only the battery to be changed.
    wear("device_1", "flashlight", 0);
    lamps->update_profile(profile);
    press(0.1);
    EXPECT_TRUE(lamps->menu_open());
    EXPECT_EQ(asked.size(), 1u);
}

TEST_F(plates, the_quick_bar_counts_down_and_never_back) {
    auto* bar = root().add<quick_bar>();
    bar->put({0, 0, 596, 112});
    profile.set({"needs", "medicine_ready_at"}, NOW + 3);
    bar->update_profile(profile);
    pass();
    const auto* medicine = bar->find<Button>("medicine");
    EXPECT_EQ(medicine->area(), (Rect{484, 0, 112, 112}));
    EXPECT_FALSE(medicine->enabled());
    EXPECT_FALSE(bar->find<Button>("grenade")->enabled());
    wait(2);
    bar->update_profile(profile);
    wait(1.1);
    EXPECT_TRUE(medicine->enabled());
}

TEST_F(plates, the_way_into_the_shelter_is_asked_for_until_it_opens) {
    auto* plate = root().add<shelter_hud>();
    plate->fill_parent();
    int asked = 0, cancelled = 0;
    plate->travel.connect(plate, [&](const std::string& action) { (action == "shelter_enter" ? asked : cancelled)++; });
    profile.set({"shelter", "depart_at"}, NOW + 10);
    plate->update_profile(profile);
    wait(9.5);
    EXPECT_EQ(asked, 0);
    wait(4);
    EXPECT_EQ(asked, 2);
    plate->find<Button>("ShelterCancel")->click();
    plate->update_profile(profile);
    wait(5);
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(cancelled, 1);
    EXPECT_FALSE(plate->visible());
}
