// Whatever the player does: what lies over the field leaves room for all the rest.
#include "Systems/Field/field_hud.h"

#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/notification_layout.h"
#include "Tests/read_json.h"
#include "Tests/user_folder.h"

namespace {

// So many letters, however wide the column is.
class Text : public Control {
public:
    explicit Text(double letters) : _letters(letters) {}

protected:
    double least_height(double width) override { return 30 * std::ceil(_letters * 11 / std::max(1.0, width)); }

private:
    const double _letters;
};

struct Play {
    Size size;
    bool keys;
};

void play_with(bool keys) {
    std::string program = "test", argument = keys ? "--pc-controls" : "--fingers";
    char* words[] = {program.data(), argument.data()};
    system_services::start(2, words);
}

using Places = std::vector<field_hud::Place>;

Places common(bool keys) {
    Places shown = {field_hud::TITLE,      field_hud::NOTE,    field_hud::QUICKBAR, field_hud::VITALS,
                    field_hud::EXPERIENCE, field_hud::MINIMAP, field_hud::WEAPON,   field_hud::FIRE_MODE};
    if (keys)
        shown.push_back(field_hud::HINT);
    else
        for (const auto place : {field_hud::STICK, field_hud::FIRE, field_hud::RELOAD, field_hud::RUN, field_hud::AIM,
                                 field_hud::INTERACTION, field_hud::RIDE})
            shown.push_back(place);
    return shown;
}

// Buttons are as high as a fingertip where there are no keys.
Held<Control> made_for(field_hud::Place place, bool keys) {
    if (place == field_hud::QUESTS)
        return make<Text>(5 * 60);
    if (place == field_hud::TACKLE)
        return make<Text>(8 * 40);
    auto control = make<Control>();
    if (place == field_hud::TITLE)
        control->set_least(200, 32);
    if (place == field_hud::VISION)
        control->set_least(228, 48);
    if (place == field_hud::DEPARTURE)
        control->set_least(150, 52);
    if (place == field_hud::BITE)
        control->set_least(0, 100);
    if (place == field_hud::NOTE)
        control->set_least(0, 30);
    if (!keys && (place == field_hud::LEAVE || place == field_hud::RUN || place == field_hud::RIDE))
        control->set_least(0, 63);
    if (!keys && place == field_hud::TOWER)
        control->set_least(0, 116);
    return control;
}

}

TEST(field_hud, lays_nothing_over_anything_else) {
    const UserFolder folder;
    control_layout::reserve_corner(control_layout::MENU_CORNER);
    runtime_settings::save_setting("show_ping", true);
    runtime_settings::save_setting("show_fps", true);
    struct Moment {
        const char* name;
        Places shown;
    };
    const Moment moments[] = {
        {"walking", {field_hud::QUESTS}},
        {"in a fight", {field_hud::QUESTS, field_hud::EFFECTS, field_hud::VISION}},
        {"in a lair", {field_hud::QUESTS, field_hud::EFFECTS, field_hud::LEAVE, field_hud::DEPARTURE}},
        {"in an anomaly", {field_hud::QUESTS, field_hud::EFFECTS, field_hud::VISION, field_hud::RADAR}},
        {"capturing", {field_hud::QUESTS, field_hud::VISION, field_hud::RADAR, field_hud::CAPTURE}},
        {"fishing", {field_hud::QUESTS, field_hud::BITE}},
        {"reeling", {field_hud::QUESTS, field_hud::REEL}},
        {"at a tower", {field_hud::QUESTS, field_hud::EFFECTS, field_hud::TOWER}},
    };
    for (const Play& window :
         {Play{{1600, 900}, true}, {{1280, 590}, false}, {{1280, 720}, false}, {{1600, 720}, false}}) {
        play_with(window.keys);
        for (const Moment& moment : moments) {
            Clock::hold();
            Tree tree(make<WindowSurface>(::Window::unseen(window.size)));
            auto* hud = tree.root().add<field_hud>();
            hud->fill_parent();
            std::vector<std::pair<field_hud::Place, Control*>> shown;
            Places places = common(window.keys);
            places.insert(places.end(), moment.shown.begin(), moment.shown.end());
            for (const field_hud::Place place : places)
                shown.push_back({place, hud->hang(place, made_for(place, window.keys))});
            tree.frame();
            const std::string where = worded("%s, %d × %d", moment.name, window.size.x, window.size.y);
            for (size_t i = 0; i < shown.size(); i++) {
                const Rect area = shown[i].second->area();
                EXPECT_FALSE(area.empty()) << where << ": " << shown[i].first;
                EXPECT_TRUE(hud->inside().holds(area)) << where << ": " << shown[i].first;
                for (size_t k = 0; k < i; k++)
                    EXPECT_FALSE(area.overlaps(shown[k].second->area()))
                        << where << ": " << shown[k].first << " and " << shown[i].first;
            }
            Clock::let_go();
        }
    }
    play_with(false);
    control_layout::reserve_corner({});
}

TEST(field_hud, map_and_quests_give_way_to_notices) {
    const UserFolder folder;
    control_layout::reserve_corner(control_layout::MENU_CORNER);
    for (const Play& window : {Play{{1600, 900}, true}, {{1280, 590}, false}, {{1280, 720}, false}}) {
        play_with(window.keys);
        Tree tree(make<WindowSurface>(::Window::unseen(window.size)));
        auto* hud = tree.root().add<field_hud>();
        hud->fill_parent();
        Control* map = nullptr;
        for (const field_hud::Place place : common(window.keys))
            if (Control* made = hud->hang(place, made_for(place, window.keys)); place == field_hud::MINIMAP)
                map = made;
        Control* quests = hud->hang(field_hud::QUESTS, made_for(field_hud::QUESTS, window.keys));
        tree.frame();
        const Rect corner = notification_layout::area();
        // As tall as a toast with two lines.
        const Rect notice{corner.place(), {corner.width, 110}};
        notification_layout::publish_corner(notice.bottom());
        for (const Control* shown : {quests, map}) {
            quests->set_visible(shown == quests);
            tree.frame();
            EXPECT_FALSE(shown->window_area().overlaps(notice)) << window.size.x << " × " << window.size.y;
            EXPECT_TRUE(hud->inside().holds(shown->area())) << window.size.x << " × " << window.size.y;
        }
        notification_layout::publish_corner(-1);
    }
    play_with(false);
    control_layout::reserve_corner({});
}

// Somebody is about to press a button in it.
TEST(field_hud, keeps_the_open_tackle_where_it_is) {
    const UserFolder folder;
    play_with(true);
    Tree tree(make<WindowSurface>(::Window::unseen({1600, 900})));
    auto* hud = tree.root().add<field_hud>();
    hud->fill_parent();
    hud->hang(field_hud::TITLE, made_for(field_hud::TITLE, true));
    Control* tackle = hud->hang(field_hud::TACKLE, made_for(field_hud::TACKLE, true));
    for (const double opened_below : {-1.0, 110.0}) {
        tackle->set_visible(false);
        notification_layout::publish_corner(opened_below);
        tree.frame();
        tackle->set_visible(true);
        tree.frame();
        const Rect opened = tackle->area();
        notification_layout::publish_corner(opened_below < 0 ? 110 : -1);
        tree.frame();
        EXPECT_EQ(tackle->area(), opened) << opened_below;
    }
    notification_layout::publish_corner(-1);
    play_with(false);
}
