// Fingers on lists, from a script of touches.
#include "Systems/UI/mobile_input.h"

#include <cmath>

#include "Platform/Interface/button.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/series.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/own_phone.h"

namespace {

// A list of 400 × 500 with buttons, and in it a smaller one that begins at 200.
class fingers : public Screened {
protected:
    fingers() {
        input = root().add<mobile_input>();
        outer = root().add<Scroll>();
        outer->put({0, 0, 400, 500});
        auto* column = outer->add<Column>();
        column->set_gap(0);
        button = column->add<Button>("Взять");
        button->set_least(0, 200);
        button->pressed.connect(button, [this] { presses++; });
        inner = column->add<Scroll>();
        inner->set_least(0, 200);
        inner->add<Control>()->set_least(0, 250);
        column->add<Control>()->set_least(0, 2000);
        pass();
    }
    void down(Point place) {
        event(Event::Kind::press, place, 1);
        pass();
    }
    void up(Point place) {
        event(Event::Kind::release, place, 1);
        pass();
    }
    // In steps of one frame each.
    void drag(Point from, Point to, int steps = 10) {
        for (int i = 1; i <= steps; i++) {
            event(Event::Kind::move, from + (to - from) * (static_cast<double>(i) / steps), 1);
            pass();
        }
    }
    void swipe(Point from, Point to) {
        down(from);
        drag(from, to);
        up(to);
    }
    double place() const { return outer->offset().y; }

    mobile_input* input;
    Scroll* outer;
    Scroll* inner;
    Button* button;
    int presses = 0;
};

TEST_F(fingers, mean_the_small_button_beside_them) {
    // Seven millimetres are 84 units here.
    root().window().pretend({.size = {1600, 900}, .dots_per_inch = 400});
    auto* small = root().add<Button>();
    small->put({500, 300, 40, 40});
    int small_presses = 0;
    small->pressed.connect(small, [&] { small_presses++; });
    pass();
    struct Case {
        Point way;
        int presses;
    };
    for (const Case& c : {Case{{35, 0}, 1}, Case{{0, -35}, 1}, Case{{50, 0}, 0}}) {
        small_presses = 0;
        const Point place = small->window_area().center() + c.way;
        down(place);
        up(place);
        EXPECT_EQ(small_presses, c.presses) << c.way.x << ", " << c.way.y;
    }
}

TEST_F(fingers, that_tap_on_mean_no_small_button_that_has_just_come) {
    root().window().pretend({.size = {1600, 900}, .dots_per_inch = 400});
    auto* small = root().add<Button>();
    small->put({540, 300, 40, 40});
    int small_presses = 0;
    small->pressed.connect(small, [&] { small_presses++; });
    auto* page = root().add<Button>("Закрыть");
    page->put({450, 250, 200, 150});
    page->pressed.connect(page, [page] { page->set_visible(false); });
    pass();
    for (int i = 0; i < 4; i++) {
        down({520, 320});
        drag({520, 320}, {532, 320});
        up({532, 320});
        pass(0.2);
    }
    EXPECT_FALSE(page->visible());
    EXPECT_EQ(small_presses, 0);
    pass(1);
    down({520, 320});
    up({520, 320});
    EXPECT_EQ(small_presses, 1);
}

TEST_F(fingers, a_drag_moves_the_list_and_presses_nothing) {
    swipe({100, 100}, {104, 94});
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(place(), 0);
    down({100, 150});
    EXPECT_TRUE(button->down());
    drag({100, 150}, {100, 50});
    EXPECT_FALSE(button->down());
    EXPECT_EQ(place(), 100);
    up({100, 50});
    EXPECT_EQ(presses, 1);
}

// Slow and even: every part of a unit counts.
TEST_F(fingers, a_list_stays_under_the_finger) {
    down({100, 150});
    drag({100, 150}, {100, 120}, 100);
    EXPECT_NEAR(place(), 20, 1.5);
}

TEST_F(fingers, what_the_inner_list_cant_take_moves_the_outer_one) {
    down({100, 390});
    drag({100, 390}, {100, 290});
    EXPECT_EQ(inner->offset().y, 50);
    EXPECT_EQ(place(), 50);
}

TEST_F(fingers, a_list_swings_on_until_it_is_stopped) {
    const auto speed = [this] {
        const double before = place();
        pass();
        return (place() - before) * 60;
    };
    swipe({100, 450}, {100, 350});
    const double first = speed();
    EXPECT_GT(first, 400);
    for (int i = 0; i < 30; i++)
        pass();
    EXPECT_NEAR(speed() / first, std::exp(-5.8 * 31 / 60), 0.1);

    // A touch that stops it means nothing else, wherever it lands.
    outer->set_offset({0, 0});
    const double stopped = place();
    down({100, 100});
    up({100, 100});
    EXPECT_EQ(presses, 0);
    EXPECT_EQ(place(), stopped);
    down({100, 100});
    up({100, 100});
    EXPECT_EQ(presses, 1);

    // Also where the swipe has begun, on what was a button.
    swipe({100, 190}, {100, 90});
    down({100, 190});
    up({100, 190});
    EXPECT_EQ(speed(), 0);
}

TEST_F(fingers, nothing_swings_after_a_rest_or_under_a_window) {
    down({100, 450});
    drag({100, 450}, {100, 350});
    pass(0.15);
    up({100, 350});
    pass();
    EXPECT_EQ(place(), 100);

    swipe({100, 450}, {100, 350});
    auto* window = root().add<Layer>(32);
    window->set_pointer(Pointer::takes);
    pass();
    const double covered = place();
    pass();
    EXPECT_EQ(place(), covered);
}

TEST_F(fingers, a_slider_in_a_list_waits_for_what_is_meant) {
    auto* slider = root().add<Scroll>();
    slider->put({500, 0, 400, 300});
    auto* column = slider->add<Column>();
    auto* volume = column->add<Slider>();
    volume->set_least(0, 40);
    column->add<Control>()->set_least(0, 900);
    volume->set_range(0, 100);
    pass();
    down({700, 20});
    EXPECT_EQ(volume->value(), 0);
    drag({700, 20}, {700, -40});
    up({700, -40});
    EXPECT_EQ(volume->value(), 0);
    EXPECT_GT(slider->offset().y, 40);
    input->stop_inertia();
    slider->set_offset({});
    pass();

    down({600, 20});
    drag({600, 20}, {700, 25});
    EXPECT_NEAR(volume->value(), 50, 3);
    EXPECT_EQ(slider->offset().y, 0);
    up({700, 25});
    swipe({600, 20}, {602, 20});
    EXPECT_NEAR(volume->value(), 25, 3);
}

TEST_F(fingers, some_controls_keep_their_finger) {
    button->join_group(mobile_input::HOLDS);
    swipe({100, 150}, {100, 50});
    EXPECT_EQ(place(), 0);
    button->set_enabled(false);
    swipe({100, 150}, {100, 50});
    EXPECT_GT(place(), 90);
}

TEST_F(fingers, a_phones_back_goes_to_the_background) {
    OwnPhone device;
    event(Event::Kind::back, {});
    pass();
    EXPECT_EQ(device.asked, std::vector<std::string>{"to_background"});
}

}
