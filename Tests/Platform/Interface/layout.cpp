// Where controls stand, and how the layout settles.
#include <functional>
#include <optional>

#include "Platform/Interface/button.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/scaled.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/series.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

class layout : public Screened {};

// A control that needs a fixed size and counts how often it was placed anew.
class Block : public Control {
public:
    Block(double width, double height) { set_least(width, height); }
    int arranged = 0;

private:
    void arrange() override { arranged++; }
};

TEST_F(layout, shares_rooms_by_ratios_and_needs) {
    struct Case {
        double room;
        std::vector<double> needs, ratios, sizes;
    };
    // A ratio of 0 gets just its need; the rest is shared, as in 100 - 10 = 90 split 1 : 3 into
    // 22.5 and 67.5. An equal half of 50 is below the need of 60, so that part takes 60 and leaves
    // 40. Where the room is too small for the needs, they are kept and stand out.
    for (const Case& c : {Case{100, {10, 10}, {0, 1}, {10, 90}},
                          {100, {10, 10, 10}, {1, 3, 0}, {22.5, 67.5, 10}},
                          {100, {60, 10}, {1, 1}, {60, 40}},
                          {50, {60, 10}, {1, 1}, {60, 10}}})
        EXPECT_EQ(share_out(c.room, c.needs, c.ratios), c.sizes);
}

TEST_F(layout, wrapped_text_makes_its_row_higher) {
    auto* column = root().add<Column>();
    column->put({10, 20, 400, 0});
    auto* row = column->add<Row>();
    row->add<Block>(100, 10);
    auto* label = row->add<Label>("Путник, стой! Дальше только болото, туман и те, кто не послушал.");
    label->set_wrapped(true);
    label->set_stretch(1);
    auto* below = column->add<Block>(50, 10);
    pass();
    // The block of 100 and the gap of 12 come first, which leaves 400 - 112 = 288 for the label.
    // Its height can only be known after this width is, and the row and all below it depend on
    // that height.
    EXPECT_EQ(label->area().x, 112);
    EXPECT_EQ(label->size().x, 288);
    EXPECT_GT(label->line_count(), 1);
    EXPECT_EQ(below->area().y, label->size().y + 12);
    // An area counts from the parent, a window area from the window, so the column's own 20 is
    // added here.
    EXPECT_EQ(below->window_area().y, 20 + label->size().y + 12);
}

TEST_F(layout, what_was_asked_between_two_changes_is_forgotten) {
    auto* column = root().add<Column>();
    column->put({0, 0, 400, 0});
    auto* inner = column->add<Column>();
    auto* block = inner->add<Block>(50, 10);
    pass();
    block->set_least(50, 90);
    // Asking between two frames makes the layout work out 90 early. If that answer were kept, the
    // change to 20 would go unnoticed and the column would stay too high.
    EXPECT_EQ(inner->height_needed(400), 90);
    block->set_least(50, 20);
    pass();
    EXPECT_EQ(inner->size().y, 20);
}

TEST_F(layout, a_bubble_is_as_wide_as_its_words_or_as_the_room) {
    auto* column = root().add<Column>();
    column->put({0, 0, 400, 0});
    const auto bubble = [column](const char* text) {
        auto* panel = column->add<Panel>();
        // Aligned to the end, the panel takes the width of its words instead of the whole column
        // and stands at the right edge. Words wider than the 400 are held to it and wrap.
        panel->set_fill(Fill::end, Fill::whole);
        panel->add<Label>(text)->set_wrapped(true);
        return panel;
    };
    Panel* small = bubble("Иду.");
    Panel* large = bubble("Иду, но сперва зайду к Механику за фильтрами, без них в туман не сунуться.");
    pass();
    EXPECT_LT(small->size().x, 100);
    EXPECT_EQ(small->area().right(), 400);
    EXPECT_EQ(large->size().x, 400);
    EXPECT_GT(large->size().y, 1.5 * small->size().y);
}

TEST_F(layout, one_changed_caption_moves_only_what_it_must) {
    auto* column = root().add<Column>();
    column->fill_parent();
    auto* upper = column->add<Row>();
    auto* label = upper->add<Label>("раз");
    auto* beside = upper->add<Block>(10, 10);
    auto* far = column->add<Row>()->add<Block>(10, 10);
    int resized = 0;
    // The signal counts changes of size, so the first layout already makes it 1.
    label->resized.connect(column, [&resized] { resized++; });
    pass();
    EXPECT_EQ(resized, 1);
    // Taken after the first layout, so that only what the new caption causes is counted.
    const int before = far->arranged, near = beside->arranged;
    const double place = beside->area().x;
    label->set_text("раз, два, три");
    pass();
    EXPECT_EQ(resized, 2);
    EXPECT_GT(beside->area().x, place);
    // The neighbour was moved, but its size is the same, so its inside needn't be arranged again.
    // The block in the other row wasn't touched at all.
    EXPECT_EQ(beside->arranged, near);
    EXPECT_EQ(far->arranged, before);
    // A frame without a change must not report the size again.
    pass();
    EXPECT_EQ(resized, 2);
}

// Takes the largest letters with which its text stands on one line.
class FittedLabel : public Label {
public:
    using Label::Label;

private:
    void fit(double width) override {
        // Goes from large to small and stops at the first size that fits. If none does, the last
        // one tried, 24, stays set. The start is always 60, so a label that has shrunk can grow
        // again.
        for (const double size : {60.0, 45.0, 30.0, 24.0}) {
            override("font_size", size);
            if (font().width(text(), size) <= width)
                break;
        }
    }
};

TEST_F(layout, letters_are_chosen_for_the_room) {
    auto* label = root().add<FittedLabel>("Выброс");
    label->set_most_lines(1);
    const auto height = [&](double width) {
        label->put({0, 0, width, 0});
        pass();
        return label->size().y;
    };
    // At 400 the word fits with letters of 60. At 60 not even the smallest fit and 24 is taken, so
    // the heights are as 60 to 24, or 2.5.
    const double tall = height(400), low = height(60);
    EXPECT_NEAR(tall / low, 60.0 / 24, 0.1);
    // The room is wide again and the letters must be too: the small size from before may not be
    // where the search begins.
    EXPECT_EQ(height(400), tall);
    label->set_text("Выброс через двадцать минут");
    // The room hasn't changed, only the words. A new text has to start the choice of letters as
    // well.
    pass();
    EXPECT_LT(label->size().y, tall);
}

TEST_F(layout, a_quiet_frame_changes_nothing) {
    auto* column = root().add<Column>();
    column->put({0, 0, 300, 300});
    column->add<Button>("Дальше");
    auto* block = column->add<Block>(10, 10);
    // The pointer rests on the button, so its look under the pointer is part of what has to come
    // to rest.
    event(Event::Kind::move, {50, 20});
    for (int i = 0; i < 3; i++)
        pass();
    // Counted after three frames in which the layout and the button settle. From here on a further
    // change would mean that the page is redrawn for nothing.
    const uint64_t changes = picture_changes();
    const int arranged = block->arranged;
    for (int i = 0; i < 5; i++)
        pass();
    EXPECT_EQ(picture_changes(), changes);
    EXPECT_EQ(block->arranged, arranged);
}

TEST_F(layout, anchors_hidden_parts_and_scales) {
    auto* page = root().add<Panel>();
    page->put({100, 100, 200, 200});
    auto* badge = page->add<Block>(20, 20);
    // The first four are shares of the parent, the others distances from there. With the page from
    // 100 to 300 this gives 300 - 25 = 275 to 300 - 5 = 295 across and 105 to 125 down, tied to
    // the upper right corner.
    badge->anchor({{1, 0, 1, 0}, {-25, 5, -5, 25}});
    auto* scaled = page->add<Scaled>(2);
    auto* inner = scaled->add<Block>(30, 30);
    pass();
    EXPECT_EQ(badge->window_area(), (Rect{275, 105, 20, 20}));
    // The panel keeps 12 on each side, so 176 of its 200 are left. At a scale of 2 the block sees
    // half of that, 88, yet covers the full 176 in the window.
    EXPECT_EQ(inner->size(), (Size{88, 88}));
    EXPECT_EQ(inner->window_area(), (Rect{112, 112, 176, 176}));

    // Without a size of its own the page shrinks to its content: 2 * 30 + 2 * 12 = 84. Once the
    // scaled part is hidden too, just the 24 of the edges remain.
    page->put({100, 100, 0, 0});
    badge->set_visible(false);
    pass();
    EXPECT_EQ(page->size(), (Size{84, 84}));
    scaled->set_visible(false);
    pass();
    EXPECT_EQ(page->size(), (Size{24, 24}));
}

class input : public Screened {};

TEST_F(input, a_press_has_one_end) {
    auto* button = root().add<Button>("Дальше");
    button->put({100, 100, 200, 60});
    int pressed = 0, up = 0;
    button->pressed.connect(button, [&] { pressed++; });
    button->went_up.connect(button, [&] { up++; });
    pass();

    click({150, 120});
    EXPECT_EQ(pressed, 1);
    event(Event::Kind::press, {150, 120});
    event(Event::Kind::move, {500, 500});
    event(Event::Kind::release, {500, 500});
    pass();
    // Let go outside, the button goes up without having been pressed. Going up and being pressed
    // are therefore counted apart.
    EXPECT_EQ(std::pair(pressed, up), std::pair(1, 2));

    event(Event::Kind::press, {150, 120}, 3);
    pass();
    EXPECT_TRUE(button->down());
    // Disabling a held button ends its press at once. The release that comes later finds nothing
    // to end, so it adds neither a press nor a second going up.
    button->set_enabled(false);
    pass();
    EXPECT_FALSE(button->down());
    event(Event::Kind::release, {150, 120}, 3);
    pass();
    EXPECT_EQ(std::pair(pressed, up), std::pair(1, 3));
}

TEST_F(input, another_mouse_button_ends_no_press) {
    auto* button = root().add<Button>("Взять");
    button->put({0, 0, 100, 40});
    int pressed = 0;
    button->pressed.connect(button, [&pressed] { pressed++; });
    // Hides the fixture's method of the same name, which can't say which mouse button is meant.
    const auto event = [this](Event::Kind kind, int mouse_button) {
        root().window().post({.kind = kind, .button = mouse_button, .place = {10, 10}});
        pass();
    };
    pass();
    event(Event::Kind::press, LEFT_BUTTON);
    event(Event::Kind::press, RIGHT_BUTTON);
    // The left button still holds the press, so letting go of the right one neither ends nor
    // completes it.
    event(Event::Kind::release, RIGHT_BUTTON);
    EXPECT_EQ(pressed, 0);
    EXPECT_TRUE(button->down());
    event(Event::Kind::release, LEFT_BUTTON);
    EXPECT_EQ(pressed, 1);
}

TEST_F(input, the_highest_layer_answers) {
    std::string heard;
    const auto button = [&](Control& parent, const std::string& name) {
        auto* made = parent.add<Button>(name);
        made->put({0, 0, 300, 100});
        made->pressed.connect(made, [&heard, name] { heard += name; });
        return made;
    };
    button(root(), "a");
    // The number decides, not the order of adding: the layer of 10 comes later but lies under the
    // one of 90. The clicks therefore reach "b", then "c" once the dialog is hidden, then "a".
    auto* dialog = root().add<Layer>(90);
    button(*dialog, "b");
    auto* low = root().add<Layer>(10);
    button(*low, "c");
    pass();
    click({50, 50});
    dialog->set_visible(false);
    // Rests for a second so that the next click at the same place isn't taken for a double click
    // on what has just appeared.
    pass(1);
    click({50, 50});
    low->clear();
    pass(1);
    // What is left of the layer lets all pass.
    click({50, 50});
    EXPECT_EQ(heard, "bca");
}

TEST_F(input, who_clicks_twice_presses_nothing_that_has_just_come) {
    int bought = 0;
    auto* offer = root().add<Button>("Купить");
    offer->pressed.connect(offer, [&bought] { bought++; });
    offer->add<Label>("Бинт")->fill_parent();
    // Added last and put at the same place, the question covers the offer until its own click
    // hides it.
    auto* question = root().add<Button>("Закрыть");
    question->pressed.connect(question, [question] { question->set_visible(false); });
    for (Button* button : {offer, question})
        button->put({100, 100, 200, 60});
    pass();
    click({150, 120});
    // A hand isn't quite still, so a second click two pixels away still belongs to the first. It
    // would hit the offer, which has only now come to light.
    click({152, 121});
    // With a slow thumb.
    for (int i = 0; i < 5; i++) {
        event(Event::Kind::press, {150, 120});
        event(Event::Kind::move, {160, 130});
        // Each round takes 0.6 seconds, five of them three seconds. The offer must stay shut as
        // long as the clicks follow each other, not just for a fixed time after the first.
        pass(0.3);
        event(Event::Kind::release, {150, 120});
        pass(0.3);
    }
    EXPECT_EQ(bought, 0) << "he hasn't seen it yet";
    // After a second of rest the offer counts as seen, and from then on quick clicks on it count
    // one by one.
    pass(1);
    click({150, 120});
    click({150, 120});
    EXPECT_EQ(bought, 2) << "whoever goes on clicking means it";

    // In a list the next row moves up.
    auto* rows = root().add<Scroll>()->add<Column>();
    // The chain above returned the column, so the scroll area around it is looked up to give it a
    // place.
    rows->above<Scroll>()->put({400, 100, 200, 300});
    for (int i = 0; i < 3; i++) {
        auto* row = rows->add<Button>("Взять");
        row->pressed.connect(row, [row] { row->free_later(); });
    }
    pass();
    // Each click frees a row and the next one with the same words slides under the pointer. All
    // three count, because what has come there offers the same as before.
    for (int i = 0; i < 3; i++)
        click({450, 110});
    EXPECT_TRUE(rows->children().empty());

    // What says something else is another thing, also in the same list.
    for (const char* answer : {"Кто ты?", "Стрелять"}) {
        auto* row = rows->add<Button>(answer);
        row->pressed.connect(row, [row] { row->free_later(); });
    }
    pass(1);
    // The first click takes the question and brings "Стрелять" under the pointer. The other two
    // are held off, which leaves one row.
    for (int i = 0; i < 3; i++)
        click({450, 110});
    EXPECT_EQ(rows->children().size(), 1u);

    // A page may build itself anew with each click.
    int more = 0;
    const std::function<void()> build = [&] {
        auto* step = root().add<Button>("+");
        step->set_name("More");
        // The new button has the same name, caption and place as the one just clicked, so it
        // passes for the same button and quick clicks on it go on counting.
        step->put({700, 100, 60, 60});
        // The button is captured by value, since the variable is gone when the click comes. It is
        // freed later, not at once, because its own signal is still being handed out.
        step->pressed.connect(step, [&, step] {
            more++;
            step->free_later();
            build();
        });
    };
    build();
    pass();
    for (int i = 0; i < 3; i++)
        click({730, 130});
    EXPECT_EQ(more, 3);
}

TEST_F(input, who_holds_a_second_press_or_moves_means_it) {
    // The slider lies under the button at the same place and comes to light when that hides
    // itself.
    auto* range = root().add<Slider>();
    auto* window = root().add<Button>("Забрать всё");
    window->pressed.connect(window, [window] { window->set_visible(false); });
    for (Control* control : {static_cast<Control*>(range), static_cast<Control*>(window)})
        control->put({100, 100, 400, 60});
    pass();
    // Leaves a second press open on the slider: the click hides the button, the press follows with
    // no release. Each part below then shows another way this press can go on.
    const auto press_again = [&] {
        // Posted events wait for a frame, so this one first deals with the release left over from
        // the part before.
        pass();
        window->set_visible(true);
        pass(1);
        click({300, 120});
        event(Event::Kind::press, {300, 120});
        pass();
        EXPECT_FALSE(root().holder(MOUSE)) << "he may only have clicked twice";
    };
    press_again();
    // Moving 50 aside can't be part of a double click, so the slider takes hold of the press after
    // all.
    event(Event::Kind::move, {350, 120});
    pass();
    EXPECT_EQ(root().holder(MOUSE), range);
    event(Event::Kind::release, {350, 120});

    press_again();
    // Holding still for 0.3 seconds is enough to show that the press is meant.
    pass(0.3);
    EXPECT_EQ(root().holder(MOUSE), range);
    event(Event::Kind::release, {300, 120});

    press_again();
    // Let go before that time, the press is dropped. The wait that follows must not bring it back,
    // or the slider would be held by nobody's hand.
    event(Event::Kind::release, {300, 120});
    pass(0.3);
    EXPECT_FALSE(root().holder(MOUSE));
}

TEST_F(layout, a_layer_is_laid_out_whoever_owns_it) {
    // A bare node has no size and takes no part in the layout, so the layer below it has to be
    // found and laid out on its own account.
    auto* service = root().add<Node>();
    pass();
    auto* layer = service->add<Layer>(30);
    auto* label = layer->add<Label>("раз");
    label->put({10, 10, 0, 0});
    pass();
    const double width = label->size().x;
    EXPECT_GT(width, 0);
    layer->set_visible(false);
    // The text changes while the layer is hidden. Once it is shown again, the label must have the
    // width of the new words and not the one measured before.
    label->set_text("раз, два, три");
    pass();
    layer->set_visible(true);
    pass();
    EXPECT_GT(label->size().x, width);
}

TEST_F(input, a_button_may_free_its_own_page) {
    auto* page = root().add<Panel>();
    page->put({0, 0, 500, 500});
    auto* button = page->add<Button>("Прочь");
    // The handler frees the page while the button inside it is still telling of its press. Freeing
    // it later lets that signal finish first, and the page is gone by the end of the same frame.
    button->pressed.connect(page, [page] { page->free_later(); });
    pass();
    click({100, 100});
    EXPECT_TRUE(root().children().empty());
}

TEST_F(layout, draws_a_page) {
    auto* panel = root().add<Panel>();
    panel->put({100, 100, 600, 0});
    auto* column = panel->add<Column>();
    column->add<Label>("Привет из Зоны № 5")->set_align(Align::center);
    auto* row = column->add<Row>();
    for (const char* text : {"Принять", "Отказаться", "Позже"})
        row->add<Button>(text)->set_stretch(1);
    row->add<Button>("Нельзя")->set_enabled(false);
    pass();
    const Image image = root().image();
    ASSERT_EQ(image.width(), 1600);
    // Outside the panel the picture stays plain black. The second place lies 10 inside its corner
    // and must show that something was drawn.
    EXPECT_EQ(image.at(50, 50), (Pixel{0, 0, 0, 255}));
    EXPECT_NE(image.at(110, 110), (Pixel{0, 0, 0, 255}));
}

}
