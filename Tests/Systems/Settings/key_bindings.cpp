/*
 * Checks how key bindings are read from the settings file, exchanged, saved and named. Codes above
 * zero are keys, those below zero mouse buttons, and 0 is no binding.
 */
#include "Systems/Settings/key_bindings.h"

#include <gtest/gtest.h>

#include "Platform/Device/keys.h"
#include "Platform/Files/ini.h"
#include "Systems/Settings/runtime_settings.h"
#include "Tests/user_folder.h"

TEST(key_bindings, a_stored_set_counts_only_as_a_whole) {
    const UserFolder folder;
    const Value first = key_bindings::read();
    EXPECT_EQ(first.size(), 19u);
    struct Case {
        const char* what;
        Value stored;
        const char* action;
        int64_t code;
    };
    // A set that breaks a rule falls back to the defaults as a whole. Tab alone for "run" clashes
    // with "character", which still has it by default, so "run" is Shift again; if both are
    // exchanged, the set holds. An unknown action doesn't spoil the rest.
    const Case cases[] = {
        {"one other key", Value::record({{"run", keys::CONTROL}}), "run", keys::CONTROL},
        {"two exchanged", Value::record({{"run", keys::TAB}, {"character", keys::SHIFT}}), "run", keys::TAB},
        {"takes another one's first key", Value::record({{"run", keys::TAB}}), "run", keys::SHIFT},
        {"twice the same", Value::record({{"run", 'X'}, {"aim", 'X'}}), "run", keys::SHIFT},
        {"Escape", Value::record({{"run", keys::ESCAPE}}), "run", keys::SHIFT},
        {"the wheel", Value::record({{"run", -4}}), "run", keys::SHIFT},
        {"nothing", Value::record({{"run", 0}}), "run", keys::SHIFT},
        {"a text", Value::record({{"run", "X"}}), "run", keys::SHIFT},
        {"an unknown action beside", Value::record({{"dance", 'X'}, {"run", 'X'}}), "run", 'X'},
        {"no set at all", "W", "run", keys::SHIFT},
    };
    for (const Case& c : cases) {
        Ini settings = Ini::open(runtime_settings::SETTINGS_FILE);
        settings.set("keyboard", "bindings", c.stored);
        settings.save();
        // The file was written past runtime_settings, which has to forget what it holds before the
        // new set is read.
        runtime_settings::forget();
        EXPECT_EQ(key_bindings::read()[c.action], c.code) << c.what;
    }
}

TEST(key_bindings, who_had_the_key_gets_the_old_one) {
    const UserFolder folder;
    Value bindings = key_bindings::read();
    // The right button belonged to "aim", which gets the left one in return. Escape is refused, so
    // "fire" keeps the right button.
    key_bindings::assign(bindings, "fire", -RIGHT_BUTTON);
    key_bindings::assign(bindings, "fire", keys::ESCAPE);
    key_bindings::assign(bindings, "dance", 'X');
    EXPECT_EQ(bindings["fire"], -RIGHT_BUTTON);
    EXPECT_EQ(bindings["aim"], -LEFT_BUTTON);
    EXPECT_TRUE(key_bindings::save(bindings));
    EXPECT_EQ(key_bindings::read(), bindings);
}

TEST(key_bindings, events_have_codes_and_codes_have_captions) {
    Event key{.kind = Event::Kind::key_down};
    key.key = 'W';
    key.symbol = 0x426;
    EXPECT_EQ(key_bindings::event_code(key), 'W');
    // Without a key the symbol serves as the code; with both, the key wins.
    key.key = 0;
    EXPECT_EQ(key_bindings::event_code(key), 0x426);
    EXPECT_EQ(key_bindings::event_code({.kind = Event::Kind::press, .button = EXTRA_BUTTON_2}), -9);
    // A finger gives 0, the code that a stored set may not contain.
    EXPECT_EQ(key_bindings::event_code({.kind = Event::Kind::press, .finger = 0}), 0);
    EXPECT_EQ(key_bindings::caption(-9), "Мышь 5");
    EXPECT_EQ(key_bindings::caption(-6), "Мышь 6");
    EXPECT_EQ(key_bindings::caption('W'), "W");
}
