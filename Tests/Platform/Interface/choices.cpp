// Drop-down lists, questions, coloured text, the chat's table and tooltips.
#include "Platform/Device/keys.h"
#include "Platform/Interface/check_box.h"
#include "Platform/Interface/confirm_window.h"
#include "Platform/Interface/drop_down.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/rich_text.h"
#include "Platform/Interface/text_table.h"
#include "Platform/Interface/tooltips.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

class choices : public Screened {
protected:
    // The key goes straight to the root instead of through the window's queue. The frame after it
    // lets a closing popup finish before the test looks.
    void press_escape() {
        Event event;
        event.kind = Event::Kind::key_down;
        event.key = keys::ESCAPE;
        root().hand_out(event);
        pass();
    }
};

TEST_F(choices, a_list_opens_where_there_is_room) {
    struct Case {
        double top;
        bool above;
    };
    // The window is 900 high. A field at 100 ends at 150 and has plenty of room below; one at 800
    // ends at 850, and the 50 left are too few for three entries, so the list goes up.
    for (const Case& c : {Case{100, false}, {800, true}}) {
        auto* down = root().add<DropDown>();
        down->put({100, c.top, 300, 50});
        for (const char* entry : {"Низкое", "Среднее", "Высокое"})
            down->add_entry(entry);
        down->select(1);
        // No entry has the index -1, so it shows that closing the list by Escape or by a click
        // beside it reports no choice.
        int told = -1;
        down->changed.connect(down, [&told](int index) { told = index; });
        pass();
        click({150, c.top + 20});
        EXPECT_TRUE(Popup::any_open());
        press_escape();
        EXPECT_FALSE(Popup::any_open());
        click({150, c.top + 20});
        click({1000, 450});
        EXPECT_FALSE(Popup::any_open());
        EXPECT_EQ(told, -1);

        click({150, c.top + 20});
        // Both clicks land 20 beyond the field's edge, on the entry next to it. Below, that is y =
        // 170 and the first entry, 0; above, it is y = 780 and the last one, 2.
        click({150, c.above ? c.top - 20 : c.top + 50 + 20});
        EXPECT_EQ(told, c.above ? 2 : 0);
        EXPECT_EQ(down->text(), c.above ? "Высокое" : "Низкое");
        EXPECT_FALSE(Popup::any_open());
        down->free_later();
    }
}

TEST_F(choices, a_question_holds_off_the_page) {
    auto* button = root().add<Button>("Под вопросом");
    // The button covers the window, so a click that gets past the question is heard as "page".
    button->fill_parent();
    std::string heard;
    button->pressed.connect(button, [&heard] { heard += "page "; });
    const auto ask = [&] {
        auto* question = button->add<ConfirmWindow>("Выйти?", "Закрыть игру?", "Выйти", "Остаться");
        question->confirmed.connect(button, [&heard] { heard += "yes "; });
        question->dismissed.connect(button, [&heard] { heard += "no "; });
        pass();
    };
    ask();
    click({10, 10});
    press_escape();
    // A second of rest makes the next click at this place a new one. Without it the click could
    // count as the second half of a double click on what has just gone.
    pass(1);
    click({10, 10});
    // The click made while the question stood open left no "page" before the "no".
    EXPECT_EQ(heard, "no page ");
    ask();
    // The left one of two buttons at the lower edge.
    click({700, 500});
    EXPECT_EQ(heard, "no page yes ");
    EXPECT_FALSE(Popup::any_open());
}

TEST_F(choices, marks_colour_text_and_players_cannot_write_them) {
    struct Case {
        std::string marked, visible;
    };
    const std::string rude = "[color=#ff0000]я[[ админ[/color]";
    // Only a well-formed colour mark vanishes, even when it isn't closed. Other brackets, a
    // closing mark without an opening one and a colour given by name stay as text. Escaped text
    // comes out letter for letter, doubled brackets included.
    for (const Case& c : {Case{"[color=#d0ad69]Волк[/color] ранен", "Волк ранен"},
                          {"[Патруль] в пути [/color]", "[Патруль] в пути [/color]"},
                          {"[color=red]нет[/color]", "[color=red]нет[/color]"},
                          {"[color=#d0ad69]не закрыто", "не закрыто"},
                          {RichText::escaped(rude), rude}}) {
        auto text = make<RichText>(c.marked);
        EXPECT_EQ(text->visible_text(), c.visible);
    }
}

TEST_F(choices, the_chat_can_be_copied_and_keeps_its_selection) {
    auto* table = root().add<TextTable>();
    // The height 0 lets the table grow to what its rows need, which is why the height of a row can
    // be taken as a third of it below.
    table->put({100, 100, 600, 0});
    const auto rows = [](std::vector<std::string> texts) {
        std::vector<TextTable::Row> made;
        for (std::string& text : texts)
            made.push_back({{"12:30", Colour()}, {"Волк:", Colour()}, {std::move(text), Colour()}});
        return made;
    };
    table->set_rows(rows({"раз", "два", "три"}));
    pass();
    const double row = table->size().y / 3;
    // 1.5 rows down is the middle of the second line and 2.5 the middle of the third. The drag
    // runs from the left edge to nearly the right one, so both lines are taken with time and name.
    event(Event::Kind::press, {101, 100 + 1.5 * row});
    event(Event::Kind::move, {690, 100 + 2.5 * row});
    event(Event::Kind::release, {690, 100 + 2.5 * row});
    pass();
    EXPECT_EQ(table->selected(), "12:30 Волк: два\n12:30 Волк: три");
    // The oldest line has gone and the rest have moved up by one. The selection has to follow its
    // lines from places 1 and 2 to 0 and 1, not stay on the places.
    table->set_rows(rows({"два", "три", "четыре"}));
    EXPECT_EQ(table->selected(), "12:30 Волк: два\n12:30 Волк: три");
    // None of the selected lines is left, so nothing may stay selected, least of all the new line
    // in the old place.
    table->set_rows(rows({"пять"}));
    EXPECT_EQ(table->selected(), "");
}

TEST_F(choices, hints_come_from_the_nearest_that_has_words) {
    auto* panel = root().add<Panel>();
    panel->put({100, 100, 400, 400});
    panel->set_tooltip("панель");
    auto* inner = panel->add<Control>();
    auto* deep = inner->add<Control>();
    deep->set_tooltip("  ");
    inner->set_tooltip("внутри");
    pass();
    // The innermost control has nothing but spaces, which count as no words, so the search goes on
    // to its parent.
    EXPECT_EQ(tooltip_for(deep, {200, 200}), "внутри");
    inner->set_tooltip("");
    EXPECT_EQ(tooltip_for(deep, {200, 200}), "панель");
    // A control that takes the pointer for itself ends the search. The panel behind it still has
    // words, but they aren't shown.
    deep->set_pointer(Pointer::takes);
    EXPECT_EQ(tooltip_for(deep, {200, 200}), "");
}

TEST_F(choices, a_ticked_box_tells_only_of_the_player) {
    auto* box = root().add<CheckBox>("Показывать подсказки");
    box->put({100, 100, 0, 0});
    std::string heard;
    box->toggled.connect(box, [&heard](bool on) { heard += on ? "on " : "off "; });
    pass();
    // Ticking by code is not reported. It does turn the box on, so the first click is heard as
    // "off".
    box->set_on(true);
    click({110, 110});
    click({110, 110});
    EXPECT_EQ(heard, "off on ");
}

}
