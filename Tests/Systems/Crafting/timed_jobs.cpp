// What every page with a timed job is made of.
#include "Platform/Core/json.h"
#include "Platform/Device/keys.h"
#include "Systems/Crafting/hold_craft_button.h"
#include "Systems/Crafting/job_progress.h"
#include "Systems/Crafting/running_job.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

Value job(double start, double end, const char* phase = "working") {
    return Value::record({{"id", "craft_1"}, {"start", start}, {"end", end}, {"phase", phase}});
}

class held_buttons : public Screened {
protected:
    held_buttons() {
        button = root().add<hold_craft_button>("Удерживайте");
        button->put({100, 100, 200, 60});
        button->hold_started.connect(button, [this] { told += "("; });
        button->hold_ended.connect(button, [this] { told += ")"; });
        pass();
    }
    void finger(Event::Kind kind, Point place, int number = 1) {
        event(kind, place, number);
        pass();
    }

    hold_craft_button* button;
    std::string told;
};

constexpr Point ON{150, 130}, OFF{150, 300};
using Kind = Event::Kind;

}

TEST(job_progress, never_goes_back_and_catches_up_calmly) {
    Clock::hold();
    job_progress eye;
    EXPECT_EQ(eye.sample({}, 100), 0);
    EXPECT_EQ(eye.sample(job(90, 110), 100), 0.5);
    // The server's clock was ten seconds ahead of the page's, then behind.
    Clock::move(1);
    EXPECT_DOUBLE_EQ(eye.sample(job(90, 110), 110), 0.5 + 1.25 / 20);
    Clock::move(1);
    EXPECT_DOUBLE_EQ(eye.sample(job(90, 110), 92), 0.5 + 1.25 / 20);
    EXPECT_EQ(eye.sample(job(90, 110, "ready"), 92), 1);
    // Begun anew, and one that takes no time.
    EXPECT_EQ(eye.sample(job(100, 120), 105), 0.25);
    EXPECT_EQ(eye.sample(job(104, 104), 104.5), 0.5);
}

// The button that begins a job gives it up, too: not with the second of two clicks.
TEST(running_job, is_not_given_up_by_whoever_clicks_twice) {
    const auto begun_at = [](double start) {
        running_job one;
        one.follow(*json::read(R"({"travel": {"updated_at": 100}})"), job(start, 110));
        return one.just_begun();
    };
    EXPECT_TRUE(begun_at(99.8));
    EXPECT_FALSE(begun_at(99));
}

TEST_F(held_buttons, end_with_whatever_held_them) {
    finger(Kind::press, ON);
    finger(Kind::press, ON, 2);
    finger(Kind::release, ON, 1);
    EXPECT_EQ(told, "(") << "the second finger holds it now";
    finger(Kind::release, ON, 2);
    EXPECT_EQ(told, "()");
    finger(Kind::press, ON);
    finger(Kind::move, OFF);
    EXPECT_EQ(told, "()()") << "it slid off";
    finger(Kind::release, OFF);
    event(Kind::press, ON);
    event(Kind::focus_lost, {});
    pass();
    EXPECT_EQ(told, "()()()");
}

// A page switches its buttons off while it asks the server; the finger is still there.
TEST_F(held_buttons, go_on_while_they_are_switched_off) {
    finger(Kind::press, ON);
    button->set_enabled(false);
    pass(1);
    EXPECT_EQ(told, "(");
    finger(Kind::release, ON);
    EXPECT_EQ(told, "()");
    finger(Kind::press, ON);
    EXPECT_EQ(told, "()");
}

TEST_F(held_buttons, are_held_with_keys_too) {
    button->set_focusable(true);
    button->take_focus();
    const auto key = [this](Kind kind, bool repeated) {
        Event event;
        event.kind = kind;
        event.key = keys::SPACE;
        event.repeated = repeated;
        root().window().post(event);
        pass();
    };
    key(Kind::key_down, false);
    key(Kind::key_down, true);
    EXPECT_EQ(told, "(");
    key(Kind::key_up, false);
    EXPECT_EQ(told, "()");
}
