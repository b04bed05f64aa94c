// Texts grow with the player's setting, each as far as its own room allows.
#include "Systems/UI/text_scale.h"

#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/user_folder.h"

namespace {

// Sets the three percentages as the settings page would and compares line heights, which show the
// size a label really uses. The scale is installed after the theme.
class text_size : public Screened {
protected:
    text_size() {
        root().set_theme(FieldTheme::create());
        text_scale::install();
    }
    // Puts the sizes back for the tests that follow. The folder is a member and outlives this
    // body, so the settings are still saved there.
    ~text_size() override { set(100, 100, 100); }

    void set(int general, int description, int quest) {
        runtime_settings::save_setting("text_scale", general);
        runtime_settings::save_setting("description_text_scale", description);
        runtime_settings::save_setting("quest_text_scale", quest);
        // Saving alone doesn't reach the texts; this makes the new values count.
        text_scale::refresh_preferences();
    }
    static double line(double size) { return FieldTheme::tier_font(static_cast<int>(size)).line_height(size); }

    UserFolder folder;
};

TEST_F(text_size, grows_by_a_tier_where_there_is_room) {
    struct Case {
        const char* what;
        int points;
        Rect room;
        int general;
        int quest;
        const char* category;
        double size;
    };
    // Sixteen points are drawn at 24, and the next tier is 30. Any percentage above 100 asks for
    // that one tier, so 101 does as much as 130. The label stays at 24 if 30 would be too wide or
    // too high for its room, and the quest percentage counts only under a page marked "quest".
    const Case cases[] = {
        {"nothing is set", 16, {0, 0, 400, 0}, 100, 100, "", 24},
        {"one tier up", 16, {0, 0, 400, 0}, 101, 100, "", 30},
        {"the largest stays", 60, {0, 0, 900, 0}, 130, 100, "", 60},
        {"too narrow", 16, {0, 0, 130, 0}, 130, 100, "", 24},
        {"too low", 16, {0, 0, 400, 32}, 130, 100, "", 24},
        {"a quest", 16, {0, 0, 400, 0}, 100, 150, "quest", 30},
        {"no quest", 16, {0, 0, 400, 0}, 100, 150, "description", 24},
    };
    for (const Case& c : cases) {
        auto* page = root().add<Control>();
        page->fill_parent();
        page->set_mark(text_scale::CATEGORY, c.category);
        auto* label = page->add(FieldTheme::label("Старая застава", c.points));
        label->put(c.room);
        set(c.general, 100, c.quest);
        pass();
        EXPECT_DOUBLE_EQ(label->line_height(), line(c.size)) << c.what;
        // The page goes before the next case adds its own.
        page->free_later();
    }
}

// What a page sets itself is exact, and grows by the percentage.
TEST_F(text_size, an_exact_size_is_multiplied) {
    auto* label = root().add(FieldTheme::label("Волк"));
    label->put({0, 0, 400, 0});
    label->override("font_size", 20.0);
    const Font& font = FieldTheme::CAPTION_FONT;
    pass();
    EXPECT_DOUBLE_EQ(label->line_height(), font.line_height(20));
    set(130, 100, 100);
    pass();
    // 20 × 1.3 = 26, which is no tier. From 45 the product would be 58.5, but the expected size is
    // 60, the tier above 45.
    EXPECT_DOUBLE_EQ(label->line_height(), font.line_height(26));
    label->override("font_size", 45.0);
    pass();
    EXPECT_DOUBLE_EQ(label->line_height(), font.line_height(60));
}

TEST_F(text_size, no_button_grows_out_of_its_row) {
    auto* row = root().add<Row>();
    row->put({0, 0, 300, 0});
    // The buttons share 300 units equally, and the longer caption is the one that could push the
    // row wider.
    for (const char* caption : {"Выйти", "Остаться у костра"})
        row->add<Button>(caption)->set_stretch(1);
    pass();
    const double width = row->size().x;
    set(130, 100, 100);
    pass();
    EXPECT_EQ(row->size().x, width);
}

TEST_F(text_size, settings_are_kept_within_bounds) {
    set(200, 149, 20);
    // 200 comes down to 130 and 20 goes up to 100, while 149 stays, since descriptions may grow
    // further than the general text.
    EXPECT_EQ(text_scale::values(),
              Value::record({{"text_scale", 130}, {"description_text_scale", 149}, {"quest_text_scale", 100}}));
}

TEST_F(text_size, captions_are_fitted_by_tiers) {
    struct Case {
        const char* text;
        double width;
        bool words;
        int most;
        double size;
    };
    // The largest tier that fits is taken, and 24 stays even where it is too wide, as in 60 units.
    // Where words may wrap, the longest word decides instead of the whole caption.
    for (const Case& c : {Case{"Карта", 300, false, 45, 45},
                          {"Репутация", 135, false, 45, 30},
                          {"Энциклопедия", 60, false, 45, 24},
                          {"Боевой пропуск", 105, true, 45, 30}}) {
        auto* caption = root().add(FieldTheme::label(c.text));
        caption->put({0, 0, c.width, 0});
        FieldTheme::fit_caption(*caption, c.most, 9, c.words);
        pass();
        EXPECT_DOUBLE_EQ(caption->line_height(), line(c.size)) << c.text;
        EXPECT_EQ(caption->size().x, c.width) << c.text;
    }
}

}
