/*
 * Checks the rules by which the theme turns sizes, colours, states and names into looks. Most
 * tests style a control or make a box and then read the steel_look behind the style, so nothing
 * has to be drawn. Others look up icons and goods by their ids and make sure that a picture
 * exists.
 */
#include "Systems/UI/ui_theme.h"

#include "Data/Models/game_data.h"
#include "Systems/Trading/black_market_art.h"
#include "Systems/UI/kit_style.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

class theme : public Screened {
protected:
    theme() { root().set_theme(FieldTheme::create()); }
    static const steel_look& look(const Control& control, const char* state) {
        // The cast is to a reference, so a state with any other kind of style throws and fails the
        // test.
        return dynamic_cast<const steel_style&>(*control.style(state)).look();
    }
};

TEST_F(theme, sizes_snap_to_tiers) {
    struct Case {
        int points;
        int size;
    };
    // The cases stand on both sides of each border: up to 21 gives 24, from 22 to 36 gives 30,
    // from 37 to 52 gives 45, and 53 gives 60.
    for (const Case& c : {Case{-3, 24}, {21, 24}, {22, 30}, {30, 30}, {36, 30}, {37, 45}, {52, 45}, {53, 60}})
        EXPECT_EQ(FieldTheme::font_size(c.points), c.size) << c.points;
    EXPECT_EQ(FieldTheme::shifted_size(60, 1), 60);
    EXPECT_EQ(FieldTheme::shifted_size(10, -1), 24);
    // The size is snapped before it is shifted: 25 becomes 30, and one tier above that is 45. At
    // either end of the tiers a shift changes nothing.
    EXPECT_EQ(FieldTheme::shifted_size(25, 1), 45);
}

// Without padding a box is a meter or a field, whatever page asks for it.
TEST_F(theme, a_box_knows_what_it_is) {
    const Colour none = rgb(0, 0), fill = FieldTheme::PANEL, border = FieldTheme::BORDER;
    // Null for a style of any other kind, which the checks below count as not steel.
    const auto steel = [](const Style& style) { return dynamic_cast<const steel_style*>(style.get()); };
    // With a fill and no border it is a meter; a border makes it an inset field.
    EXPECT_TRUE(steel(FieldTheme::box(fill, none, 4, 0))->look().meter);
    EXPECT_TRUE(steel(FieldTheme::box(fill, border, 4, 0))->look().inset);
    EXPECT_FALSE(steel(FieldTheme::box(fill, border))->look().inset);
    EXPECT_FALSE(steel(FieldTheme::box(fill, border, 12)));
    // Neither fill nor border leaves nothing to draw, but the padding of 7 must still hold the
    // content off.
    const Style bare = FieldTheme::box(none, none, 4, 7);
    EXPECT_FALSE(steel(bare));
    EXPECT_EQ(bare->margins(), Sides(7));
    EXPECT_EQ(FieldTheme::kit_box("no such piece"), nullptr);
}

TEST_F(theme, a_slot_stays_a_slot) {
    auto* slot = root().add<Button>();
    FieldTheme::slot_button(*slot, true);
    // Selecting usually gives a control a piece of the kit. A slot must keep its own surface
    // instead, in all its states, until plain() takes it away.
    FieldTheme::selection(*slot, true);
    EXPECT_TRUE(look(*slot, "normal").slot_surface);
    EXPECT_TRUE(look(*slot, "disabled").slot_occupied);
    EXPECT_EQ(look(*slot, "normal").kit_piece, "");
    FieldTheme::set_slot_occupied(*slot, false);
    for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled"})
        EXPECT_FALSE(look(*slot, state).slot_occupied) << state;
    FieldTheme::plain(*slot);
    EXPECT_FALSE(look(*slot, "normal").slot_surface);
}

TEST_F(theme, rows_light_up_until_they_are_chosen) {
    auto* row = root().add<Button>("Волк");
    FieldTheme::list_row(*row, false);
    EXPECT_EQ(look(*row, "normal").kit_piece, "list_row_normal");
    EXPECT_EQ(look(*row, "hover").kit_piece, "list_row_hover");
    // A chosen row no longer answers the mouse: hovering shows the selected piece too.
    FieldTheme::selection(*row, true);
    EXPECT_EQ(look(*row, "hover").kit_piece, "list_row_selected");
    EXPECT_FALSE(look(*row, "normal").flat_edges);
    root().set_theme(FieldTheme::inventory_theme());
    // The same call under the inventory theme gives flat edges, so the look depends on the theme
    // at the time of choosing.
    FieldTheme::selection(*row, true);
    EXPECT_TRUE(look(*row, "normal").flat_edges);
}

TEST_F(theme, icons_are_found_by_their_ids) {
    EXPECT_TRUE(FieldTheme::icon("ruble").exists());
    // Two ids may share one picture, but "inventory" and "backpack" must stay apart.
    EXPECT_EQ(FieldTheme::icon("ruble"), FieldTheme::icon("rubles"));
    EXPECT_EQ(FieldTheme::icon("inventory"), FieldTheme::icon("loot"));
    EXPECT_NE(FieldTheme::icon("inventory"), FieldTheme::icon("backpack"));
    EXPECT_TRUE(FieldTheme::icon("edit_name").exists());
    EXPECT_FALSE(FieldTheme::icon("nobody drew this").exists());
}

TEST_F(theme, the_black_market_shows_all_its_goods) {
    // Goes through the game's own data, so an offer added without a picture fails here by name.
    for (const Value& offer : game_data::parsed("black_market.json")["offers"].items())
        EXPECT_TRUE(black_market_art::product(offer["art"].view()).exists()) << offer["art"].text();
}

TEST(kit_style, colours_choose_the_fill_of_a_meter) {
    struct Case {
        Colour colour;
        const char* piece;
    };
    // The caller gives just a colour, and the piece follows from it. Pure red, blue and green need
    // not be the theme's own shades to find theirs.
    for (const Case& c : {Case{{1, 0, 0}, "progress_fill_health"},
                          {{0, 0, 1}, "progress_fill_thirst"},
                          {{0, 1, 0}, "progress_fill_xp"},
                          {rgb(0x6a4a2a), "progress_fill_hunger"},
                          {FieldTheme::GOLD, "progress_fill_amber"},
                          {{0.9f, 0.62f, 0.6f}, "progress_fill_stamina"}})
        EXPECT_EQ(kit_style::fill_piece(c.colour), c.piece);
}

}
