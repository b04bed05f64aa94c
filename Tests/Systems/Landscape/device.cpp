// The device without a server: pages, requests and fights as the shell drives them.
#include "Platform/Device/keys.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/drop_down.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/range.h"
#include "Systems/Crafting/landscape_professions.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Landscape/openers.h"
#include "Systems/Landscape/rename_dialog.h"
#include "Systems/Landscape/retro_device.h"
#include "Systems/Landscape/vovezev_os.h"
#include "Systems/Settings/landscape_menu.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/Trading/landscape_merchant.h"
#include "Systems/UI/event_toasts.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Data/Models/whole_profile.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/Systems/eyes.h"
#include "Tests/Systems/read_texts.h"
#include "Tests/patience.h"
#include "Tests/user_folder.h"

namespace {

constexpr const char* PAGES[] = {
    "map",        "device",      "character",    "navigator",  "quests",       "talents",      "stats",
    "reputation", "battle_pass", "black_market", "statistics", "encyclopedia", "achievements", "craft",
    "camp",       "well",        "shelter",      "gang",       "arena",        "finder",       "mail",
    "auction",    "chat",        "phone",        "profile",    "settings"};

int count(const Node& node) {
    int all = 1;
    for (Node* child : node.children())
        all += count(*child);
    return all;
}

// Keeps the test's page, and what it was told.
class listening_page : public landscape_professions {
public:
    void set_busy(bool busy) override {
        landscape_professions::set_busy(busy);
        heard += busy ? "busy " : "free ";
    }
    void update_profile(const Value& newer) override {
        landscape_professions::update_profile(newer);
        heard += "profile ";
    }
    void request_ended(const std::string& action, int, const request_failure* refusal) override {
        heard += action + (refusal ? " refused " : " done ");
    }
    std::string heard;
};

class listening_field : public field_page {
public:
    void request_ended(const std::string& action, int, const request_failure* refusal) override {
        heard += action + (refusal ? " refused " : " done ");
    }
    void update_profile(const Value&) override { heard += "profile "; }
    void suspend() override {}
    void resume(const Value&) override { heard += "resumed "; }
    bool cancel_action() override { return false; }
    bool loading() const override { return false; }
    Picture snapshot() override { return {}; }
    std::string heard;
};

class device : public Screened {
protected:
    device() {
        root().set_theme(FieldTheme::create());
        calm = whole_profile();
        calm.set({"adventure", "encounter"}, Value());
        fought = whole_profile();
    }

    // Letters and window are as before, whatever was set here.
    ~device() override {
        user_files::remove(runtime_settings::SETTINGS_FILE);
        runtime_settings::forget();
        text_scale::refresh_preferences();
    }

    void open(const Value& profile) {
        auto made = make<landscape_screen>();
        made->initial_tab = "map";
        made->profile = profile;
        screen = root().add(std::move(made));
        screen->fill_parent();
        const auto note = [this](const std::string& action, const Value&, int number) {
            asked.emplace_back(action, number);
        };
        screen->travel_requested.connect(screen, note);
        screen->adventure_requested.connect(screen, note);
        screen->workshop_requested.connect(screen, note);
        screen->rename_requested.connect(
            screen, [this](const std::string&, int number) { asked.emplace_back("rename", number); });
        settle();
    }
    void settle() {
        for (int frame = 0; frame < 3; frame++)
            pass();
        for (const Patience patience(60); screen->field_loading(); pass()) {
            ASSERT_FALSE(patience.over());
            Patience::rest(0.0005);
        }
    }
    void select(const char* page) {
        screen->select_tab(page);
        settle();
    }
    void press_key(int key) {
        Event event;
        event.kind = Event::Kind::key_down;
        event.key = key;
        root().window().post(event);
        pass();
    }

    UserFolder folder;
    Value calm, fought;
    landscape_screen* screen = nullptr;
    std::vector<std::pair<std::string, int>> asked;
};

// From the device and from the settings, by the buttons that a player presses.
TEST_F(device, lets_whoever_wants_to_leave_the_game) {
    char program[] = "game";
    char* arguments[] = {program};
    struct Case {
        const char *page, *button, *answer;
    };
    for (const Case& c : {Case{"device", "OsQuit", "Выйти"}, Case{"settings", "QuitButton", "Закрыть"}}) {
        system_services::start(1, arguments);
        open(calm);
        select(c.page);
        screen->find<Button>(c.button)->click();
        pass();
        Button* answer = find_button(*screen, c.answer);
        ASSERT_TRUE(answer) << c.page;
        EXPECT_FALSE(system_services::quitting());
        answer->click();
        EXPECT_TRUE(system_services::quitting()) << c.page;
        screen->free_later();
        pass();
    }
    system_services::start(1, arguments);
}

TEST_F(device, has_a_picture_and_a_page_for_every_app) {
    open(calm);
    select("device");
    std::vector<std::string> apps;
    for (const Node* tile : screen->find<Grid>("MenuGrid")->children())
        apps.push_back(tile->name());
    for (const std::string& app : apps) {
        EXPECT_TRUE(VovezevOS::icon(app)) << app;
        select(app.c_str());
        EXPECT_TRUE(screen->page()) << app;
    }
    calm.set("level", 20);
    calm.set("talents", *json::read(R"({"brawler": 3})"));
    screen->update_profile(calm);
    select("talents");
    EXPECT_NE(read_texts(*screen->page()).find("Очки талантов: 17  ·  Вложено: 3"), std::string::npos);
}

TEST_F(device, leads_from_every_page_to_every_other_and_back_into_the_same_field) {
    open(calm);
    const Weak<field_page> field = screen->live_field();
    ASSERT_TRUE(field);
    int nodes = 0;
    for (int round = 0; round < 2; round++) {
        for (const char* from : PAGES)
            for (const char* to : PAGES) {
                screen->select_tab(from);
                pass();
                screen->select_tab(to);
                pass();
                ASSERT_TRUE(screen->page()) << from << " " << to;
            }
        select("map");
        EXPECT_EQ(screen->live_field(), field.get());
        // Nothing stays behind.
        if (round == 1) {
            EXPECT_EQ(count(root()), nodes);
        }
        nodes = count(root());
    }
}

TEST_F(device, rests_while_nothing_happens) {
    open(calm);
    struct Case {
        const char* page;
        // In five seconds: the clock, on the home screen its emblem, and the fire behind the character.
        int64_t drawn;
    };
    for (const Case& c : {Case{"statistics", 6}, {"character", 37}, {"settings", 6}, {"profile", 6}, {"device", 46}}) {
        select(c.page);
        pass(2);
        for (int frame = 0; frame < 60; frame++)
            pass();
        const int64_t before = root().drawn();
        for (int frame = 0; frame < 300; frame++)
            pass();
        EXPECT_LE(root().drawn() - before, c.drawn) << c.page;
    }
}

TEST_F(device, goes_back_the_way_one_came) {
    open(calm);
    // The device's own button, also out of the settings, which the same id once meant.
    select("settings");
    select("menu");
    EXPECT_EQ(screen->active_tab(), "device");
    // A press on nothing beside the device.
    click({4, 450});
    EXPECT_EQ(screen->active_tab(), "menu");
    screen->handle_back();
    EXPECT_EQ(screen->active_tab(), "map");

    select("gang");
    select("black_market");
    const auto press_back = [this] {
        screen->find<Button>("VovezevBack")->click();
        settle();
    };
    press_back();
    EXPECT_EQ(screen->active_tab(), "gang");
    press_back();
    EXPECT_EQ(screen->active_tab(), "map");

    // From the apps back to a page that was closed meanwhile.
    select("black_market");
    select("menu");
    calm.set({"feature_access", "black_market"}, false);
    screen->update_profile(calm);
    select("menu");
    EXPECT_EQ(screen->active_tab(), "map");
}

TEST_F(device, is_interrupted_by_a_fight_on_every_page) {
    open(calm);
    const Weak<field_page> field = screen->live_field();
    for (const char* page : PAGES) {
        select(page);
        screen->update_profile(fought);
        settle();
        EXPECT_EQ(screen->active_tab(), "combat") << page;
        EXPECT_EQ(screen->live_field(), field.get()) << page;

        // Only his own things are open to him now, and the fight is one press away.
        select("quests");
        EXPECT_EQ(screen->active_tab(), "combat") << page;
        select("character");
        EXPECT_EQ(screen->active_tab(), "character") << page;
        Button* back = screen->find<Button>("PreparationButton");
        ASSERT_TRUE(back->visible_in_tree());
        back->click();
        settle();
        EXPECT_EQ(screen->active_tab(), "combat") << page;

        screen->update_profile(calm);
        settle();
        EXPECT_EQ(screen->active_tab(), "map") << page;
        EXPECT_EQ(screen->live_field(), field.get()) << page;
    }
    Value dead = fought;
    dead.set("health", 0);
    screen->update_profile(dead);
    select("character");
    EXPECT_EQ(screen->active_tab(), "combat");
}

TEST_F(device, tells_a_page_once_how_each_of_its_requests_ended) {
    struct Case {
        const char* meanwhile;
        bool refused;
        const char* heard;
        const char* toast;
    };
    const Case cases[] = {{"", false, "busy free profile craft_start done ", ""},
                          {"", true, "busy free craft_start refused ", ""},
                          {"left", false, "", ""},
                          {"left", true, "", "Материалов не хватает."}};
    open(calm);
    for (const Case& c : cases) {
        auto made = make<listening_page>();
        const Weak<listening_page> page = made.get();
        screen->mount(std::move(made), "craft", "craft");
        pass();
        screen->world_action(*page, "craft_start", Value::record());
        const int number = page->asked;
        ASSERT_EQ(asked.back(), std::pair(std::string("craft_start"), number));
        if (*c.meanwhile)
            select("statistics");
        if (c.refused)
            screen->show_world_error({"Материалов не хватает.", request_failure::Kind::refused, number});
        else
            screen->update_profile(calm, number);
        // The same answer again means nobody.
        if (page) {
            EXPECT_EQ(page->heard, c.heard);
        }
        pass();
        EXPECT_NE(read_texts(*screen->notifications).find(c.toast), std::string::npos) << c.meanwhile;
        pass(7);
    }
}

TEST_F(device, keeps_its_way_back_clear_of_notices) {
    open(calm);
    screen->notifications->push("Приглашение", "Сеня Компас предлагает дружбу. Ответить можно и в терминале.", "!");
    pass(1);
    const auto* notice = static_cast<Control*>(screen->notifications->children()[0]);
    const double usual = notice->window_area().x;
    select("statistics");
    EXPECT_GE(notice->window_area().x, screen->find<Button>("VovezevBack")->window_area().right());
    select("map");
    EXPECT_EQ(notice->window_area().x, usual);
}

TEST_F(device, pins_a_merchants_tabs_below_his_tasks_alone) {
    open(calm);
    Control* pinned = nullptr;
    screen->footer_requested.connect(screen, [&pinned](Control* footer) { pinned = footer; });
    screen->doors().open_merchant("beken");
    dynamic_cast<landscape_merchant&>(*screen->page()).quests_requested.emit();
    ASSERT_TRUE(pinned);
    dynamic_cast<Button&>(*pinned->children()[0]).click();
    EXPECT_TRUE(dynamic_cast<landscape_merchant*>(screen->page()));
    EXPECT_FALSE(pinned);
}

TEST_F(device, tells_a_parked_field_how_its_requests_ended) {
    open(calm);
    auto made = make<listening_field>();
    listening_field& field = *made;
    screen->mount(std::move(made), "map", "map");
    pass();
    screen->adventure_action(field, "search", Value::record());
    const int number = field.asked;
    select("quests");
    screen->update_profile(calm, number);
    EXPECT_EQ(field.heard, "search done ");
    select("map");
    EXPECT_EQ(screen->page(), &field);
    EXPECT_EQ(field.heard, "search done resumed ");
}

TEST_F(device, ends_what_cannot_be_taken_or_is_never_answered) {
    open(calm);
    auto made = make<listening_page>();
    listening_page& page = *made;
    screen->mount(std::move(made), "craft", "craft");
    pass();
    screen->workshop_action(page, "first", Value::record());
    screen->workshop_action(page, "second", Value::record());
    EXPECT_EQ(asked.size(), 1u);
    EXPECT_EQ(page.heard, "busy busy second refused ");
    pass(21);
    pass();
    EXPECT_EQ(page.heard, "busy busy second refused free first refused ");
}

// The world is asked once a second: that keeps no lost request alive.
TEST(page_requests, are_given_up_one_by_one) {
    Clock::hold();
    page_requests requests;
    const int first = requests.begin(nullptr, "first", page_requests::Kind::workshop);
    Clock::move(15);
    const int second = requests.begin(nullptr, "second", page_requests::Kind::workshop);
    Clock::move(6);
    EXPECT_TRUE(requests.lost(false).empty());
    EXPECT_EQ(requests.lost(true), std::vector{first});
    Clock::move(15);
    EXPECT_EQ(requests.lost(true), (std::vector{first, second}));
}

TEST_F(device, shows_at_home_what_is_open_and_where_he_is) {
    open(calm);
    select("menu");
    const auto* market = screen->find<Button>("black_market");
    const auto* status = screen->find<soft_label>("OsStatus");
    EXPECT_TRUE(market->enabled());
    Value moved = calm;
    moved.set({"feature_access", "black_market"}, false);
    moved.set({"travel", "map_id"}, "oparino");
    screen->update_profile(moved);
    EXPECT_FALSE(market->enabled());
    EXPECT_TRUE(status->text().ends_with("Опарино")) << status->text();
    screen->update_profile(calm);
    EXPECT_TRUE(market->enabled());
}

TEST_F(device, asks_for_a_new_name_until_its_own_request_has_ended) {
    open(calm);
    select("character");
    screen->inventory_action(*screen->page(), "rename", "", "");
    pass();
    const Weak<rename_dialog> dialog = screen->child<rename_dialog>("RenameDialog");
    ASSERT_TRUE(dialog);
    dialog->ok->click();
    ASSERT_EQ(asked.back().first, "rename");
    const int number = asked.back().second;
    screen->update_profile(calm);
    pass();
    ASSERT_TRUE(dialog) << "closed by somebody else's answer";
    screen->show_rename_error({"Имя занято.", request_failure::Kind::refused, number});
    EXPECT_TRUE(dialog->ok->enabled());
    dialog->ok->click();
    screen->update_profile(calm, asked.back().second);
    pass();
    EXPECT_FALSE(dialog);
}

TEST_F(device, keeps_all_settings) {
    open(calm);
    select("settings");
    // Everything is changed once: toggles, lists, sliders.
    std::map<std::string, double> chosen;
    const std::function<void(Node&)> change = [&](Node& node) {
        if (auto* slider = dynamic_cast<Slider*>(&node)) {
            slider->set_value(slider->value() == slider->least_value() ? slider->most_value() : slider->least_value());
            slider->changed.emit(slider->value());
            chosen[slider->name()] = slider->value();
        } else if (auto* list = dynamic_cast<DropDown*>(&node)) {
            list->select((list->selected() + 1) % list->count());
            list->changed.emit(list->selected());
            chosen[list->name()] = list->selected();
        } else if (auto* box = dynamic_cast<CheckBox*>(&node); box && box->enabled()) {
            box->click();
            chosen[box->name()] = box->on();
        }
        for (Node* child : node.children())
            change(*child);
    };
    change(*screen->page());
    EXPECT_GT(chosen.size(), 20u);
    dynamic_cast<landscape_menu*>(screen->page())->show_page("sound");
    pass();
    std::map<std::string, std::string> captions;
    std::string last;
    eyes::each_seen(*screen->page(), [&](Control& control) {
        if (const auto* label = dynamic_cast<const Label*>(&control))
            last = label->text();
        if (dynamic_cast<const Slider*>(&control))
            captions[control.name()] = last;
    });
    EXPECT_EQ(captions["music_volume"], "Музыка");
    EXPECT_EQ(captions["ambience_volume"], "Окружение");
    screen->free_later();
    pass();

    open(calm);
    select("settings");
    for (const auto& [name, value] : chosen) {
        const Node* control = screen->page()->find<Node>(name);
        ASSERT_TRUE(control) << name;
        if (const auto* slider = dynamic_cast<const Slider*>(control))
            EXPECT_DOUBLE_EQ(slider->value(), value) << name;
        else if (const auto* list = dynamic_cast<const DropDown*>(control))
            EXPECT_EQ(list->selected(), value) << name;
        else
            EXPECT_EQ(static_cast<const CheckBox*>(control)->on(), value != 0) << name;
    }
    EXPECT_TRUE(screen->page()->find<Control>("Page_sound")->visible());
}

TEST(retro_device, fits_every_window) {
    struct Case {
        Size free;
        bool phone;
        Size casing;
        Point place;
        double scale;
    };
    const Case cases[] = {{{1920, 1080}, false, {1600, 850}, {160, 115}, 1},
                          {{1280, 720}, false, {1600, 850}, {12, 26.375}, 0.785},
                          {{1600, 900}, true, {1125, 625}, {12.0, 12.0}, 1.4},
                          {{1600, 720}, true, {1403, 620}, {12.3, 12}, 1.1226},
                          {{2400, 1080}, true, {1600, 754}, {80, 12}, 1.4}};
    for (const Case& c : cases) {
        const RetroDevice::Layout layout = RetroDevice::layout(c.free, true, c.phone);
        EXPECT_EQ(layout.casing.y, c.casing.y) << c.free.x;
        EXPECT_NEAR(layout.casing.x, c.casing.x, 1) << c.free.x;
        EXPECT_NEAR(layout.scale, c.scale, 0.01) << c.free.x;
        EXPECT_NEAR(layout.place.y, c.place.y, 1) << c.free.x;
    }
}

}
