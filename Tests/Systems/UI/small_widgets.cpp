/*
 * Tries small parts of the interface one at a time, each in a tree with the field theme. The
 * greeting is scrolled into view and timed until it removes itself, dimming is switched on and off
 * twice over, and the item details are rebuilt for several items in the same column.
 */
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/inactive_visual.h"
#include "Systems/UI/npc_greeting.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

class small_widgets : public Screened {
protected:
    small_widgets() { root().set_theme(FieldTheme::create()); }
};

// It stands at the end of a list, and the player has yet to scroll there.
TEST_F(small_widgets, a_greeting_waits_until_it_is_read) {
    auto* page = root().add<Column>();
    page->put({0, 0, 400, 300});
    auto* list = concept_layout::scroll(*page);
    auto* column = list->add<Column>();
    column->add(FieldTheme::spacer(500));
    // The greeting goes away by itself at the end, so a weak reference is needed to ask whether it
    // still exists.
    Weak<npc_greeting> greeting = column->add<npc_greeting>("beken");
    int expired = 0;
    greeting->expired.connect(page, [&] { expired++; });
    const auto wait = [this](double seconds) {
        // Fifty frames to the second, each of 0.02 seconds.
        for (int frame = 0; frame < seconds * 50; frame++)
            pass(0.02);
    };
    wait(4);
    EXPECT_EQ(greeting->opacity(), 0);
    // Half of the words are seen.
    list->set_offset({0, list->most_offset().y - 40});
    wait(4);
    EXPECT_EQ(greeting->opacity(), 0);
    list->to_end();
    wait(1);
    // Its time starts when it is wholly in view, not when it is made: full after one second,
    // fading at 2.9 and gone by 3.2.
    EXPECT_EQ(greeting->opacity(), 1);
    wait(1.9);
    EXPECT_GT(greeting->opacity(), 0);
    EXPECT_LT(greeting->opacity(), 1);
    wait(0.3);
    EXPECT_EQ(expired, 1);
    EXPECT_FALSE(greeting);
}

TEST_F(small_widgets, dimming_is_undone_whole) {
    auto* slot = root().add<Button>("Карта");
    const Colour own{0.9f, 0.8f, 0.7f, 0.6f};
    slot->set_tint(own);
    // The second call must not take the dimmed tint for the button's own, or the colour couldn't
    // be restored.
    for (int time = 0; time < 2; time++)
        inactive_visual::dim(*slot, true);
    EXPECT_FLOAT_EQ(slot->tint().r, 0.9f * 0.38f);
    EXPECT_FLOAT_EQ(slot->tint().a, 0.6f);
    EXPECT_EQ(slot->saturation(), 0);
    for (int time = 0; time < 2; time++)
        inactive_visual::dim(*slot, false);
    EXPECT_EQ(slot->tint(), own);
    EXPECT_EQ(slot->saturation(), 1);
}

TEST_F(small_widgets, details_follow_the_item) {
    auto* parent = root().add<Column>();
    const auto lines = [parent](const Value& item) {
        // Replaces what the column held, so each text describes the last item alone.
        concept_layout::item_details(*parent, item);
        std::string all;
        for (Node* child : parent->children())
            if (auto* label = dynamic_cast<Label*>(child))
                all += label->text() + "\n";
        return all;
    };
    // The condition is cut off, not rounded: 63.7 reads 63%.
    const std::string rifle = lines(Value::record({{"definition_id", "assault_rifle"}, {"condition", 63.7}}));
    EXPECT_NE(rifle.find("Состояние: 63%\n"), std::string::npos) << rifle;
    EXPECT_EQ(rifle.find("Вода"), std::string::npos) << rifle;
    const std::string flask = lines(Value::record({{"definition_id", "canteen_clean"}, {"servings", 2}}));
    EXPECT_NE(flask.find("Вода: 2 / 5 порций\n"), std::string::npos) << flask;
    EXPECT_NE(flask.find("солдатская фляга ×1\n"), std::string::npos) << flask;
    EXPECT_EQ(lines(Value()), "Выберите предмет\n");
}

}
