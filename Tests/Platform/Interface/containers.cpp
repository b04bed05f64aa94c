// Grids, scroll areas and lists that keep their rows.
#include <set>

#include "Platform/Interface/art.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/series.h"
#include "Platform/Interface/shown_list.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

class containers : public Screened {
protected:
    Control* block(Control& parent, double width, double height) {
        auto* made = parent.add<Control>();
        made->set_least(width, height);
        return made;
    }
};

TEST_F(containers, a_grid_chooses_its_columns) {
    auto* grid = root().add<Grid>();
    grid->put({0, 0, 500, 0});
    // Three columns need 3 * 150 + 2 * 12 = 474 of the 500, four would need 636. The five blocks
    // make rows of 12 and 14, each as high as its highest block, with a gap of 12 between them.
    grid->set_column_width(150);
    for (int i = 0; i < 5; i++)
        block(*grid, 20, 10 + i);
    pass();
    EXPECT_EQ(grid->columns(), 3);
    EXPECT_EQ(grid->size().y, 12 + 12 + 14);
    // Two columns need 150 + 12 + 150 = 312, so 311 is one too few and the grid falls back to a
    // single column with four gaps.
    grid->put({0, 0, 311, 0});
    pass();
    EXPECT_EQ(grid->columns(), 1);
    EXPECT_EQ(grid->size().y, 10 + 11 + 12 + 13 + 14 + 4 * 12);
}

TEST_F(containers, a_long_list_draws_what_is_seen) {
    auto* scroll = root().add<Scroll>();
    scroll->put({0, 0, 200, 100});
    auto* column = scroll->add<Column>();
    column->set_gap(0);
    std::set<int> drawn;
    std::vector<Drawing*> signs;
    for (int i = 0; i < 100; i++) {
        signs.push_back(column->add<Margin>()->add<Drawing>([&drawn, i](Canvas&, Size) { drawn.insert(i); }));
        signs.back()->set_least(50, 40);
    }
    const auto seen = [&](int row) {
        // The set is emptied before the picture is taken, because the drawing functions note their
        // rows while the picture is being made.
        drawn.clear();
        pass();
        root().image();
        return drawn.contains(row);
    };
    EXPECT_TRUE(seen(0));
    EXPECT_FALSE(seen(50));
    // About three rows of 40 fit into the height of 100. The bound leaves a little to spare but
    // fails if the whole list is drawn.
    EXPECT_LT(drawn.size(), 6u);

    // What stands out of its row is drawn wherever the row is.
    signs[50]->set_shift({0, -50 * 40});
    EXPECT_TRUE(seen(50));
    signs[60]->put({0, -60 * 40, 10, 10});
    EXPECT_TRUE(seen(60));
}

TEST_F(containers, scrolling_keeps_to_the_content) {
    auto* scroll = root().add<Scroll>();
    scroll->put({0, 0, 200, 100});
    auto* column = scroll->add<Column>();
    column->set_gap(0);
    std::vector<Control*> rows;
    for (int i = 0; i < 10; i++)
        rows.push_back(block(*column, 50, 40));
    int told = 0;
    scroll->scrolled.connect(scroll, [&told] { told++; });
    // Nothing is laid out yet, so the wish has to wait until the heights are known: 10 * 40 - 100
    // = 300. It is reported once, not once for each step of the layout.
    scroll->to_end();
    pass();
    EXPECT_EQ(scroll->offset().y, 300);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(column->size().x, 188);
    EXPECT_EQ(rows[9]->window_area().bottom(), 100);
    // Aligning to the lower end matters only while the content is shorter than the view. With 400
    // in 100 the last row must stay where it was.
    column->set_fill(Fill::whole, Fill::end);
    pass();
    EXPECT_EQ(rows[9]->window_area().bottom(), 100);

    // Scrolls no further than needed. Row 2 lies at 80 to 120, above the view, so its top sets the
    // offset to 80. Row 6 lies at 240 to 280, below the view, so its bottom sets it to 280 - 100 =
    // 180.
    scroll->show(rows[2]);
    pass();
    EXPECT_EQ(scroll->offset().y, 80);
    scroll->show(rows[6]);
    pass();
    EXPECT_EQ(scroll->offset().y, 180);

    // The list is built anew in one frame: it stays where it was.
    column->clear();
    for (int i = 0; i < 8; i++)
        block(*column, 50, 40);
    pass();
    EXPECT_EQ(scroll->offset().y, 180);
    // Taking the first child six times works because a freed child leaves the list at once. The
    // two rows left are 80 high, less than the view, so the offset goes back to 0.
    for (int i = 0; i < 6; i++)
        column->children()[0]->free_later();
    pass();
    EXPECT_EQ(scroll->offset().y, 0);

    Event wheel;
    wheel.kind = Event::Kind::wheel;
    wheel.place = {20, 20};
    wheel.notches = {0, -1};
    // The panel lies under the wheel's place and must let it through to the scroll area. Six rows
    // make 240, so there are 140 to scroll, and one notch moves by 60.
    column->insert(0, make<Panel>())->set_least(50, 40);
    for (int i = 0; i < 3; i++)
        block(*column, 50, 40);
    pass();
    root().window().post(wheel);
    pass();
    EXPECT_EQ(scroll->offset().y, 60);
}

TEST_F(containers, rows_stay_while_their_records_do) {
    auto* rows = root().add<ShownList>();
    // Each letter becomes a record that is its own key, so "abcc" holds the same key twice.
    const auto show = [rows](const char* text) {
        Value list = Value::list();
        for (const char* c = text; *c; c++)
            list.add(std::string(1, *c));
        rows->show(
            list, [](const Value& item) { return item.text(); }, [](const Value&) { return make<Label>(); },
            [](Label& label, const Value& item) { label.set_text(item.text()); });
    };
    const auto shown = [rows] {
        std::string text;
        for (Node* row : rows->children())
            text += static_cast<Label*>(row)->text();
        return text;
    };
    show("abcc");
    Control* c = rows->row("c");
    EXPECT_EQ(shown(), "abcc");
    // One "c" goes, one moves to the front, and "d" is new between the old rows. The row found by
    // its key before must be the one that is kept, not a new one with the same text.
    show("cdab");
    EXPECT_EQ(shown(), "cdab");
    EXPECT_EQ(rows->row("c"), c);
    show("");
    EXPECT_EQ(shown(), "");
}

}
