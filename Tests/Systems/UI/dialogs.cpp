#include "Platform/Device/keys.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/npc_portrait_preview.h"
#include "Systems/UI/quantity_dialog.h"
#include "Systems/UI/safe_layout.h"
#include "Tests/Platform/Interface/screen.h"

namespace {

class dialogs : public Screened {
protected:
    dialogs() { root().set_theme(FieldTheme::create()); }
    void press_escape() {
        Event event;
        event.kind = Event::Kind::key_down;
        event.key = keys::ESCAPE;
        root().window().post(event);
        pass();
    }
    void click(const Control& control) { Screened::click(control.window_area().center()); }
};

TEST_F(dialogs, a_dialog_is_asked_again_and_again) {
    auto* dialog = root().add<detail_dialog>();
    int confirmed = 0;
    dialog->confirmed.connect(dialog, [&] { confirmed++; });
    dialog->body->add<Label>("Вещь пропадёт.");
    for (int time = 1; time <= 2; time++) {
        dialog->popup("Разбор");
        pass();
        click(*dialog->ok);
        EXPECT_EQ(confirmed, time);
        EXPECT_FALSE(dialog->visible());
        EXPECT_EQ(dialog->body->children().size(), 1u);
    }
    dialog->popup("Разбор");
    pass();
    click(*dialog->cancel);
    EXPECT_FALSE(dialog->visible());
    dialog->popup("Разбор");
    pass();
    press_escape();
    EXPECT_FALSE(dialog->visible());
    EXPECT_FALSE(dialog->closing());
    EXPECT_EQ(confirmed, 2);
}

TEST_F(dialogs, a_hidden_dialog_leaves_the_keyboard_alone) {
    auto* field = root().add<TextField>("Имя");
    field->take_focus();
    auto* dialog = root().add<detail_dialog>();
    EXPECT_TRUE(field->has_focus());
    dialog->popup("Разбор");
    EXPECT_FALSE(field->has_focus());
}

TEST_F(dialogs, a_dialog_stays_in_the_safe_area) {
    auto* dialog = root().add<detail_dialog>();
    const auto area = [&](Size window, Size wanted) {
        root().window().resize(window);
        dialog->popup("Карта", wanted.y, wanted.x);
        pass();
        return dialog->panel->window_area();
    };
    const Rect on_desktop = area({1600, 900}, {620, 470});
    EXPECT_EQ(on_desktop.size(), Size(620, 470));
    EXPECT_EQ(on_desktop.center(), safe_layout::rect().center());
    EXPECT_EQ(dialog->ok->size(), Size(250, 76));

    const Rect on_phone = area({1280, 590}, {620, 1000});
    const Rect room = safe_layout::rect().grown(-12);
    EXPECT_NEAR(on_phone.width, 620 * 1.4, 1e-6);
    EXPECT_NEAR(on_phone.height, room.height, 1e-6);

    // Back on the desk, and narrow: the buttons share the width.
    EXPECT_EQ(area({1600, 900}, {360, 360}).size(), Size(360, 360));
    EXPECT_LT(dialog->ok->size().y, 76);
}

TEST_F(dialogs, a_quantity_stays_in_its_bounds) {
    auto made = make<quantity_dialog>();
    made->item = Value::record({{"definition_id", "ammo_rifle"}, {"quantity", 3}});
    made->unit_price = 150;
    auto* dialog = root().add(std::move(made));
    std::vector<int64_t> changes;
    int64_t bought = 0;
    dialog->picker->amount_changed.connect(dialog, [&](int64_t amount) { changes.push_back(amount); });
    dialog->confirmed.connect(dialog, [&](int64_t amount) { bought = amount; });
    pass();
    const auto* slider = dialog->find<Slider>("QuantitySlider");
    const Rect track = slider->window_area();
    // Minus at 1, then the far end of the slider, then plus at the end, then minus.
    const Point minus{track.x - 40, track.center().y}, plus{track.right() + 40, track.center().y};
    for (const Point place : {minus, Point{track.right() - 2, track.center().y}, plus, minus})
        Screened::click(place);
    EXPECT_EQ(changes, (std::vector<int64_t>{3, 2}));
    EXPECT_EQ(slider->value(), 2);
    click(*dialog->find<Button>("ConfirmQuantity"));
    EXPECT_EQ(bought, 2);
    EXPECT_EQ(root().children().size(), 0u);
}

TEST_F(dialogs, a_portrait_opens_one_preview) {
    auto* portrait = root().add<Art>(Picture(Image(64, 64)).part({8, 8, 16, 16}));
    portrait->put({0, 0, 100, 100});
    npc_portrait_preview::attach(*portrait, "Бекен");
    pass();
    auto* button = portrait->child<Button>("InspectNpcPortrait");
    button->click();
    button->click();
    pass();
    ASSERT_EQ(tree->group(npc_portrait_preview::GROUP).size(), 1u);
    EXPECT_EQ(portrait->find<Art>("FullNpcPortrait")->shown().size(), Size(64, 64));
    press_escape();
    EXPECT_EQ(tree->group(npc_portrait_preview::GROUP).size(), 0u);
}

}
