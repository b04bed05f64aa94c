#include "Platform/Device/window.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <future>
#include <thread>

#include "Platform/Device/graphics_beside.h"
#include "Platform/Device/keys.h"
#include "Platform/Device/phone.h"
#include "Platform/Device/system_services.h"

TEST(stretch, lays_the_canvas_into_any_window) {
    struct Case {
        const char* name;
        Stretch stretch;
        Size window;
        Fit fit;
    };
    const Case cases[] = {
        {"its own size", {}, {1600, 900}, {{1600, 900}, 1, {}}},
        {"wider: the canvas grows", {}, {2000, 900}, {{2000, 900}, 1, {}}},
        {"taller: the canvas grows", {}, {800, 900}, {{1600, 1800}, 0.5, {}}},
        {"wider, shape kept", {.expand = false}, {2000, 900}, {{1600, 900}, 1, {200, 0}}},
        {"whole multiples leave room", {.whole = true}, {3500, 2000}, {{1750, 1000}, 2, {}}},
        {"whole multiples never shrink", {.whole = true}, {1000, 500}, {{1000, 500}, 1, {}}},
        {"enlarged", {.enlarged = 1.25}, {1600, 900}, {{1280, 720}, 1.25, {}}},
        {"no window yet", {}, {0, 0}, {{1600, 1600}, 1.0 / 1600, {}}},
    };
    for (const Case& c : cases) {
        const Fit got = fit(c.stretch, c.window);
        EXPECT_EQ(got.size, c.fit.size) << c.name;
        EXPECT_DOUBLE_EQ(got.pixel, c.fit.pixel) << c.name;
        EXPECT_EQ(got.start, c.fit.start) << c.name;
    }
}

TEST(window, ends_every_press_exactly_once) {
    const auto window = Window::unseen({1600, 900});
    using Kind = Event::Kind;
    for (const Event& event :
         {Event{.kind = Kind::press, .finger = 0, .place = {10, 20}}, Event{.kind = Kind::press, .finger = 1},
          Event{.kind = Kind::press, .button = RIGHT_BUTTON}, Event{.kind = Kind::release, .finger = 1},
          Event{.kind = Kind::focus_lost},
          // Comes late, after the press was cancelled.
          Event{.kind = Kind::release, .finger = 0}})
        window->post(event);
    std::vector<std::pair<Kind, int>> got;
    for (const Event& event : window->take_events())
        got.emplace_back(event.kind, event.finger);
    const std::vector<std::pair<Kind, int>> expected = {
        {Kind::press, 0},  {Kind::press, 1},      {Kind::press, MOUSE},     {Kind::release, 1},
        {Kind::cancel, 0}, {Kind::cancel, MOUSE}, {Kind::focus_lost, MOUSE}};
    EXPECT_EQ(got, expected);
    EXPECT_FALSE(window->has_focus());
    EXPECT_TRUE(window->take_events().empty());
}

TEST(window, tells_of_a_new_size_only_when_the_canvas_changes) {
    const auto window = Window::unseen({1600, 900});
    window->resize({1600, 900});
    window->set_stretch({});
    EXPECT_TRUE(window->take_events().empty());
    window->resize({3200, 1800});
    EXPECT_EQ(window->take_events().size(), 1u);
    EXPECT_EQ(window->size(), Size(1600, 900));
    EXPECT_EQ(window->pixel(), 2);
}

namespace {

void send_key(SDL_Scancode place, SDL_Keycode sign, int modifiers = 0) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {place, sign, static_cast<uint16_t>(modifiers), 0};
    SDL_PushEvent(&event);
}

void send_finger(uint32_t type, SDL_FingerID finger, float x, float y) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = finger;
    event.tfinger.x = x;
    event.tfinger.y = y;
    SDL_PushEvent(&event);
}

void send_way(int x) {
    SDL_Event event{};
    event.type = SDL_MOUSEMOTION;
    event.motion.xrel = x;
    SDL_PushEvent(&event);
}

// In a process of its own: the system's events belong to whoever opened a window first.
void take_what_the_system_sends() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const auto window = Window::open("", {800, 450});
    if (!window)
        std::exit(2);
    window->take_events();
    send_key(SDL_SCANCODE_W, 0x446);  // "ц" on a Russian keyboard
    send_key(SDL_SCANCODE_RSHIFT, SDLK_RSHIFT, KMOD_RSHIFT);
    send_key(SDL_SCANCODE_TAB, SDLK_TAB);
    send_finger(SDL_FINGERDOWN, 77, 0.5f, 0.5f);
    send_finger(SDL_FINGERDOWN, 12, 0, 0);
    send_finger(SDL_FINGERUP, 77, 0.25f, 1);
    send_finger(SDL_FINGERDOWN, 78, 0, 0);
    const std::vector<Event> got = window->take_events();
    ASSERT_EQ(got.size(), 7u);
    EXPECT_EQ(got[0].key, 'W');
    EXPECT_EQ(got[0].symbol, 0x426);
    EXPECT_EQ(got[1].key, keys::SHIFT);
    EXPECT_TRUE(got[1].shift);
    EXPECT_EQ(got[2].key, keys::TAB);
    EXPECT_EQ(got[2].symbol, keys::TAB);
    EXPECT_EQ(got[3].place, Point(800, 450));
    EXPECT_EQ(got[3].finger, 0);
    EXPECT_EQ(got[4].finger, 1);
    EXPECT_EQ(got[5].place, Point(400, 900));
    EXPECT_EQ(got[5].finger, 0);
    // A finger's number is free again once it is lifted.
    EXPECT_EQ(got[6].finger, 0);

    // In units, as long as it points at something; a captured one turns equally far in every window.
    for (const bool captured : {false, true}) {
        window->capture_mouse(captured);
        window->take_events();
        send_way(10);
        EXPECT_EQ(window->take_events().back().way, Point(captured ? 10 : 20, 0));
    }
}

}

TEST(window, translates_what_the_system_sends) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto in_process = [] {
        take_what_the_system_sends();
        std::exit(testing::Test::HasFailure() ? 1 : 0);
    };
    EXPECT_EXIT(in_process(), testing::ExitedWithCode(0), "");
}

TEST(system_services, reads_arguments) {
    char name[] = "game", server[] = "--server=http://127.0.0.1:8080", flag[] = "--pc-controls",
         odd[] = "--serverless=1";
    char* arguments[] = {name, odd, server, flag};
    system_services::start(4, arguments);
    EXPECT_EQ(system_services::argument("server"), "http://127.0.0.1:8080");
    EXPECT_TRUE(system_services::has_argument("pc-controls"));
    EXPECT_FALSE(system_services::has_argument("pc"));
    EXPECT_EQ(system_services::arguments().size(), 3u);
}

TEST(phone, is_pretended_as_long_as_the_arguments_say_so) {
    char name[] = "game", flag[] = "--phone";
    char* arguments[] = {name, flag};
    system_services::start(2, arguments);
    EXPECT_TRUE(phone());
    system_services::start(1, arguments);
    EXPECT_FALSE(phone());
}

TEST(keys, have_names_for_captions) {
    EXPECT_EQ(keys::name('W'), "W");
    EXPECT_EQ(keys::name(keys::SPACE), "Пробел");
    EXPECT_EQ(keys::name(keys::F11), "F11");
    EXPECT_NE(keys::name(keys::OTHER | SDL_SCANCODE_NONUSBACKSLASH), "");
    EXPECT_EQ(keys::name(0), "");
}

TEST(graphics_beside, is_left_before_the_last_window_is_gone) {
    auto window = Window::unseen({100, 100});
    std::promise<void> begun;
    std::atomic<bool> left = false;
    std::thread beside([&] {
        const GraphicsBeside::Turn turn;
        begun.set_value();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        left = true;
    });
    begun.get_future().wait();
    window.reset();
    EXPECT_TRUE(left);
    beside.join();
}
