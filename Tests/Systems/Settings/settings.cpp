// Keys, window and frames a second, as the player sets them.
#include "Platform/Device/keys.h"
#include "Platform/Files/ini.h"
#include "Platform/Interface/popup.h"
#include "Platform/Interface/text_field.h"
#include "Systems/Field/control_layout.h"
#include "Systems/Settings/desktop_window.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/frame_pacing.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/Settings/key_editor.h"
#include "Systems/Settings/late_settings.h"
#include "Tests/Platform/Interface/screen.h"
#include "Tests/user_folder.h"

namespace {

class settings : public Screened {
protected:
    settings() { root().set_theme(FieldTheme::create()); }

    // Posting only queues the event; the pass afterwards lets the window deal with it.
    void press_key(int key) {
        root().window().post({.kind = Event::Kind::key_down, .key = key, .symbol = key});
        pass();
    }

    UserFolder folder;
};

TEST_F(settings, keys_change_places_when_they_are_bound_twice) {
    auto* editor = root().add<key_editor>();
    pass();
    // The buttons are found by the name of their action, and the next key goes to the one clicked
    // last.
    const auto bind = [&](const char* action, int key) {
        editor->find<Button>(action)->click();
        press_key(key);
    };
    bind("run", keys::TAB);
    // Escape ends the choice, and only then the dialog.
    bind("map", keys::ESCAPE);
    EXPECT_FALSE(editor->closing());
    editor->find<Button>("fire")->click();
    // Long enough that the following click no longer belongs to a double one, so the left button
    // is accepted for "fire".
    pass(0.5);
    click({4, 4});
    // The second click of a double one is none of his keys.
    editor->find<Button>("aim")->click();
    click({4, 4});
    // The wheel can't be bound either: the choice stays open until Q ends it.
    root().window().post({.kind = Event::Kind::wheel, .notches = {0, 1}});
    press_key('Q');
    EXPECT_EQ(key_bindings::read(), key_bindings::defaults()) << "nothing is stored before it is saved";

    struct Hud : Control, control_layout::Listener {
        void apply_control_layout() override {}
        // Reads the bindings while it is being told, so they must be stored before the listeners
        // hear of it.
        void apply_key_bindings() override { run = key_bindings::read()["run"].whole(); }
        int64_t run = 0;
    };
    auto* hud = root().add<Hud>();
    hud->join_group(control_layout::LISTENERS);
    editor->ok->click();
    EXPECT_EQ(hud->run, keys::TAB) << "the field hears of it at once";
    const Value bound = key_bindings::read();
    EXPECT_EQ(bound["run"].whole(), keys::TAB);
    // "character" had Tab and gets the old key of "run" for it.
    EXPECT_EQ(bound["character"].whole(), keys::SHIFT);
    EXPECT_EQ(bound["map"].whole(), 'M');
    EXPECT_EQ(bound["fire"].whole(), -LEFT_BUTTON);
    EXPECT_EQ(bound["aim"].whole(), 'Q');
}

TEST_F(settings, f11_is_remembered_and_a_damaged_file_forgives) {
    desktop_window::install();
    // Installed twice on purpose: if both listened, one F11 would switch twice and fullscreen
    // would stay on.
    desktop_window::install();
    EXPECT_TRUE(runtime_settings::fullscreen());
    press_key(keys::F11);
    EXPECT_FALSE(runtime_settings::fullscreen());

    // Neither the broken section nor the value can be read, so fullscreen is on by default, and
    // F11 must still be able to store the opposite.
    user_files::write(runtime_settings::SETTINGS_FILE, "[game\nfullscreen = maybe\n\x01\x02");
    runtime_settings::forget();
    EXPECT_TRUE(runtime_settings::fullscreen());
    press_key(keys::F11);
    EXPECT_FALSE(runtime_settings::fullscreen());
}

TEST_F(settings, whoever_writes_goes_on_after_a_question) {
    desktop_window::install();
    root().add<TextField>("")->take_focus();
    // The popup takes the focus from the text field and has to give it back once dismissed.
    auto* question = root().add<Popup>(1);
    pass(0.1);
    EXPECT_FALSE(root().types_text());
    question->dismiss();
    pass(0.1);
    EXPECT_TRUE(root().types_text()) << "else the next letter presses a key of the game";
}

TEST_F(settings, a_slider_holds_at_once_and_is_written_when_it_rests) {
    auto* late = root().add<late_settings>();
    const auto written = [] { return Ini::open(runtime_settings::SETTINGS_FILE).get("game", "camera_shake"); };
    // Each change starts the wait anew: after three of them, 0.3 s apart, nothing is written yet,
    // though read() knows the value at once. A further 0.3 s of rest brings 0.7 into the file.
    for (const double shake : {0.5, 0.6, 0.7}) {
        late->change("camera_shake", shake);
        pass(0.3);
        EXPECT_EQ(runtime_settings::read()["camera_shake"], shake);
        EXPECT_TRUE(written().is_null());
    }
    pass(0.3);
    EXPECT_EQ(written(), 0.7);
    // Freed before the wait is over, it must still write the last value.
    late->change("camera_shake", 0.1);
    late->free_later();
    pass();
    EXPECT_EQ(written(), 0.1);
}

TEST(frame_pacing, leaves_the_pace_to_a_phone_screen_of_the_same_rate) {
    struct Case {
        int limit;
        bool vsync;
        bool phone;
        double screen;
        int cap;
    };
    // A cap of 0 leaves the pace to the screen. That takes a phone, vsync and a screen rate that
    // about equals the limit: 59.1 passes for 60. Else the limit itself is the cap, as with 30 on
    // a screen of 60.
    const Case cases[] = {{60, true, true, 60, 0},     {60, true, true, 59.1, 0}, {30, true, true, 60, 30},
                          {100, true, true, 120, 100}, {60, false, true, 60, 60}, {60, true, false, 60, 60}};
    for (const Case& c : cases)
        EXPECT_EQ(frame_pacing::cap(c.limit, c.vsync, c.phone, c.screen), c.cap) << c.limit << " " << c.screen;
}

}
