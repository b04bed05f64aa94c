// Fields for typing: keys, mouse, clipboard, input methods.
#include "Platform/Device/clipboard.h"
#include "Platform/Device/keys.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/number_field.h"
#include "Platform/Interface/series.h"
#include "Platform/Interface/text_area.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

class typing : public Screened {
protected:
    // Goes straight to the root, so the text is there without a frame in between.
    void type(std::string text) {
        Event event;
        event.kind = Event::Kind::text;
        event.text = std::move(text);
        root().hand_out(event);
    }
    // "c" for Control, "s" for Shift before the key.
    void press(int key, std::string_view with = "") {
        Event event;
        event.kind = Event::Kind::key_down;
        // The key and its symbol are set alike, which suits the capital letters used for shortcuts
        // as well as the named keys.
        event.key = event.symbol = key;
        event.control = with.find('c') != with.npos;
        event.shift = with.find('s') != with.npos;
        root().hand_out(event);
    }
};

TEST_F(typing, edits_like_any_field) {
    auto* field = root().add<TextField>("Имя");
    field->put({100, 100, 300, 50});
    field->set_most(20);
    std::string told;
    field->changed.connect(field, [&told](const std::string& text) { told = text; });
    pass();
    // No field has the focus yet, so the text goes nowhere.
    type("никто");
    EXPECT_EQ(field->text(), "");

    click({120, 120});
    EXPECT_TRUE(root().window().takes_text());
    type("Волк из деревни");
    EXPECT_EQ(told, "Волк из деревни");
    // Takes away the word "деревни". The step left by a word then puts the caret before "из",
    // where "той " goes in.
    press(keys::BACKSPACE, "c");
    press(keys::LEFT, "c");
    type("той ");
    EXPECT_EQ(told, "Волк той из ");
    press(keys::HOME);
    // Selects "Волк " with its space. Cutting it leaves "той из " and puts five letters into the
    // clipboard for the pastes below.
    press(keys::RIGHT, "cs");
    press('X', "c");
    EXPECT_EQ(told, "той из ");
    press(keys::END);
    // Seven letters stand there and each paste brings five: 7 + 5 + 5 = 17. Of the third, three
    // still go in before the limit of 20.
    press('V', "c");
    press('V', "c");
    press('V', "c");
    // Only as much as fits.
    EXPECT_EQ(told, "той из Волк Волк Вол");
    // What is selected makes room.
    press('A', "c");
    type("Лис");
    EXPECT_EQ(told, "Лис");
    press('A', "c");
    press(keys::DELETE);
    EXPECT_EQ(told, "");

    field->set_read_only(true);
    type("а");
    EXPECT_EQ(field->text(), "");
    // The field still has the focus when it is freed, so the window has to stop taking text
    // without being told by the field's user.
    field->free_later();
    pass();
    pass();
    EXPECT_FALSE(root().window().takes_text());
}

TEST_F(typing, an_input_method_works_at_the_caret) {
    auto* field = root().add<TextField>();
    field->put({100, 100, 300, 50});
    field->set_text("аб");
    pass();
    field->take_focus();
    field->set_caret(1);
    Event event;
    // Text still being composed is not part of the field's text and isn't reported by it. What is
    // typed at last goes in at the caret, between the two letters.
    event.kind = Event::Kind::composition;
    event.text = "xyz";
    root().hand_out(event);
    EXPECT_EQ(field->text(), "аб");
    type("щ");
    EXPECT_EQ(field->text(), "ащб");
}

TEST_F(typing, a_hidden_password_is_never_copied) {
    // Something known is put there first, so that a copy which must not happen would show.
    clipboard::set_text("прежнее");
    auto* field = root().add<TextField>();
    field->set_secret(true);
    field->set_text("тайна");
    field->take_focus();
    field->select_all();
    press('C', "c");
    // Cutting would need a copy, so it does nothing at all: the password isn't deleted either.
    press('X', "c");
    EXPECT_EQ(clipboard::text(), "прежнее");
    EXPECT_EQ(field->text(), "тайна");
}

TEST_F(typing, tab_goes_through_the_fields) {
    auto* column = root().add<Column>();
    auto* first = column->add<TextField>();
    auto* off = column->add<TextField>();
    off->set_enabled(false);
    auto* last = column->add<TextField>();
    pass();
    first->take_focus();
    // The disabled field in the middle is passed over. From the last one Tab goes round to the
    // first, and with Shift it goes round the other way.
    press(keys::TAB);
    EXPECT_TRUE(last->has_focus());
    press(keys::TAB);
    EXPECT_TRUE(first->has_focus());
    press(keys::TAB, "s");
    EXPECT_TRUE(last->has_focus());
    // Beside all fields.
    click({1500, 800});
    EXPECT_FALSE(last->has_focus());
}

TEST_F(typing, an_area_keeps_the_caret_in_view) {
    auto* area = root().add<TextArea>();
    // Three rows are shown while ten long lines are typed, each of which wraps, so the area has to
    // scroll.
    area->set_rows(3);
    area->put({100, 100, 300, 0});
    pass();
    click({150, 120});
    for (int i = 0; i < 10; i++) {
        type("Длинная строка, которая не влезает в одну.");
        press(keys::ENTER);
        pass();
    }
    // The caret is in the last, empty line, so the view must have followed it down to the end,
    // give or take a pixel.
    EXPECT_NEAR(area->scroll().offset().y, area->scroll().most_offset().y, 1);
    EXPECT_GT(area->scroll().offset().y, 0);
    press(keys::HOME, "c");
    pass();
    EXPECT_EQ(area->scroll().offset().y, 0);
    // Goes to the end of the line as it is shown. Down and Up from there must come back to the
    // same place, whatever the length of the line between.
    press(keys::END);
    const int end = area->caret();
    EXPECT_GT(end, 5);
    press(keys::DOWN);
    press(keys::UP);
    EXPECT_EQ(area->caret(), end);
}

TEST_F(typing, a_number_stays_between_its_ends) {
    auto* field = root().add<NumberField>(1, 30);
    field->put({100, 100, 300, 50});
    int64_t told = 0;
    field->value_changed.connect(field, [&told](int64_t value) { told = value; });
    pass();
    field->take_focus();
    struct Case {
        const char* typed;
        int64_t value;
    };
    // Twenty digits are more than 64 bits can hold, so they end at 30 instead of turning into some
    // other number. The minus isn't taken, as the range has nothing below zero, which leaves 4.
    // Zero and an empty field become the lower end, 1.
    for (const Case& c : {Case{"12", 12}, {"99999999999999999999", 30}, {"-4", 4}, {"0", 1}, {"", 1}}) {
        field->select_all();
        press(keys::DELETE);
        type(c.typed);
        // The typed text may be out of range or empty until this point; here the value is brought
        // into range and the text is written anew from it.
        field->commit();
        EXPECT_EQ(field->value(), c.value) << c.typed;
        EXPECT_EQ(field->text(), std::to_string(c.value));
    }
    // The last case left the value at 1, so two steps of 7 lead to 8 and 15.
    field->set_step(7);
    press(keys::UP);
    press(keys::UP);
    EXPECT_EQ(told, 15);
    // A new range applies at once: 15 is below it and becomes 20.
    field->set_range(20, 25);
    EXPECT_EQ(field->value(), 20);
    // A finger can't aim between two digits.
    field->release_focus();
    // The touch selects the whole number, so "23" replaces the "20" instead of going in beside its
    // digits. It is asked for as typed, since nothing has been committed yet.
    for (const Event::Kind kind : {Event::Kind::press, Event::Kind::release})
        event(kind, {120, 120}, 1);
    pass();
    type("23");
    EXPECT_EQ(field->typed(), 23);
}

TEST_F(typing, a_number_is_stepped_by_fingers) {
    auto* field = root().add<NumberField>(1, 99);
    field->put({100, 100, 300, 50});
    pass();
    std::vector<Point> signs;
    // The field's two buttons are found by their type. The first is taken as less and the second
    // as more, so their order matters here.
    for (Node* child : field->children())
        if (auto* button = dynamic_cast<Button*>(child))
            signs.push_back(button->window_area().center());
    ASSERT_EQ(signs.size(), 2U);
    const Point less = signs[0], more = signs[1];
    const auto hold = [this](double seconds) {
        // Time goes in small frames, because a held button has to get its turns as it would in a
        // running game; one long frame would be a single turn.
        for (double gone = 0; gone < seconds; gone += 0.02)
            pass(0.02);
    };
    struct Case {
        const char* what;
        double held;
        bool is_dragged;
        int64_t steps;
    };
    // Up to 0.48 seconds a press is one step. Held for 0.7 it has begun to repeat and makes three.
    for (const Case& c : {Case{"a tap", 0.1, false, 1},
                          {"a slow one", 0.48, false, 1},
                          {"held", 0.7, false, 3},
                          {"it drags a list", 0.1, true, 0}}) {
        field->set_value(50);
        event(Event::Kind::press, more, 1);
        hold(c.held);
        // Taking the finger from the button, as a list does when it is dragged, ends the press
        // without a step.
        if (c.is_dragged)
            root().hand_over(1, nullptr);
        event(Event::Kind::release, more, 1);
        // Another second goes by to show that the steps stop with the release.
        hold(1);
        EXPECT_EQ(field->value(), 50 + c.steps) << c.what;
    }
    // One holds "−" while another taps "+": when both are gone, it rests.
    field->set_value(50);
    event(Event::Kind::press, less, 1);
    hold(0.7);
    event(Event::Kind::press, more, 2);
    hold(0.1);
    event(Event::Kind::release, less, 1);
    event(Event::Kind::release, more, 2);
    pass();
    // The "−" had time to repeat and the "+" added little, so the number is below 50. How far
    // below doesn't matter, only that it stays there once both fingers are gone.
    const int64_t left = field->value();
    EXPECT_LT(left, 50);
    hold(1);
    EXPECT_EQ(field->value(), left);
}

TEST_F(typing, ends_with_a_tap_beside_everything) {
    auto* field = root().add<TextField>("Сообщение");
    field->put({100, 100, 300, 50});
    auto* send = root().add<Button>("Отправить");
    send->put({420, 100, 200, 50});
    // A disabled button is still something under the finger. A tap on it must not count as one
    // beside everything, which would end the typing.
    send->set_enabled(false);
    pass();
    const auto tap = [this](Point place) {
        event(Event::Kind::press, place, 1);
        event(Event::Kind::release, place, 1);
        pass();
    };
    tap({120, 120});
    tap({450, 120});
    EXPECT_TRUE(root().types_text()) << "only not yet";
    // The press alone decides nothing, as it may yet become a drag. The typing ends with the
    // release at the same place.
    event(Event::Kind::press, {800, 600}, 1);
    pass();
    EXPECT_TRUE(root().types_text()) << "he may want to scroll";
    event(Event::Kind::release, {800, 600}, 1);
    pass();
    EXPECT_FALSE(root().types_text());
}

}
