/*
 * Listens to players through what the speakers write down: loudness, clicks, place in the sound,
 * ends, damaged files and direction. Each test acts on a player, lets held time pass frame by
 * frame and then measures or asks. The placed test needs a tree with an unseen window, because it
 * hears through the camera of a view.
 */
#include <filesystem>
#include <fstream>
#include <utility>

#include "Platform/Files/packaged.h"
#include "Platform/Interface/surface.h"
#include "Platform/Sound/placed_player.h"
#include "Platform/Space/space_view.h"
#include "Tests/Platform/Sound/heard.h"

namespace {

class players : public Heard {
protected:
    Player* player(const Sound& sound) { return tree->root().add<Player>(sound); }
};

TEST_F(players, neither_stop_nor_pause_nor_seam_nor_jump_of_level_clicks) {
    // 110 Hz for 0.55 s is 60.5 waves, so at the seam the falling tone starts anew rising.
    // Neighbouring samples there differ by 0.0072; left bare, the seam would bend by 0.0144,
    // beyond the 0.01 allowed.
    Player* humming = player(hum(110, 0.55));
    humming->set_loops(true);
    humming->play();
    hear(0.3);
    EXPECT_NEAR(loudness(heard, 0), 0.5 / std::sqrt(2), 0.02);
    struct Case {
        const char* what;
        std::function<void()> act;
        double level;
    };
    // Each case starts from the state the one before it left. 0.354 is 0.5 over the root of 2, and
    // -20 dB makes it a tenth, 0.0354.
    const Case cases[] = {
        {"three rounds", [] {}, 0.354},
        {"softer", [&] { humming->set_level(-20); }, 0.0354},
        {"louder", [&] { humming->set_level(0); }, 0.354},
        {"paused", [&] { humming->set_paused(true); }, 0},
        {"goes on", [&] { humming->set_paused(false); }, 0.354},
        {"switched off above", [&] { tree->root().set_switched_off(true); }, 0},
        {"switched on", [&] { tree->root().set_switched_off(false); }, 0.354},
        {"cut off by itself", [&] { humming->play(0.2); }, 0.354},
        {"stopped", [&] { humming->stop(); }, 0},
    };
    for (const Case& c : cases) {
        c.act();
        // The 1.5 s take in the change itself and, while it plays, at least two seams. The level
        // is measured only afterwards, when it has settled.
        EXPECT_LT(sharpest(hear(1.5)), 0.01) << c.what;
        EXPECT_NEAR(loudness(hear(0.25), 1), c.level, 0.02) << c.what;
    }
}

TEST_F(players, time_goes_on_the_same_with_and_without_a_device) {
    for (const bool device : {true, false}) {
        speakers::record(device ? &heard : nullptr);
        int ends = 0;
        Player *once = player(hum(200, 2)), *round = player(hum(200, 1)), *fast = player(hum(200, 2));
        round->set_loops(true);
        fast->set_pitch(1.25);
        for (Player* one : {once, round, fast}) {
            // The count lives for one turn of the loop, but the players stay in the tree, so all
            // three must be over before the turn ends.
            one->finished.connect(one, [&ends] { ends++; });
            one->play(0.25);
        }
        pass(1);
        // From 0.25, one second leads to 1.25, and at a pitch of 1.25 to 1.5. The looping one is
        // expected at 0.3 and not 0.25, so its rounds are some 0.05 s shorter than the sound.
        EXPECT_NEAR(once->position(), 1.25, 0.03) << device;
        EXPECT_NEAR(round->position(), 0.3, 0.03) << device;
        EXPECT_NEAR(fast->position(), 1.5, 0.03) << device;
        once->set_paused(true);
        pass(1);
        EXPECT_TRUE(once->playing() && round->playing()) << device;
        // It had 0.5 s of sound left, which lasts 0.4 s at its pitch. The paused one still counts
        // as playing and ends only when it has gone on for 0.75 s more.
        EXPECT_FALSE(fast->playing()) << device;
        EXPECT_EQ(ends, 1) << device;
        once->set_paused(false);
        pass(0.8);
        EXPECT_EQ(ends, 2) << device;
        // Stopping is not finishing: no signal comes, and the count stays at 2.
        round->stop();
        pass(0.1);
        EXPECT_EQ(ends, 2) << device;
    }
}

TEST_F(players, a_damaged_sound_is_silent_where_it_is_damaged) {
    using namespace std::string_literals;
    namespace fs = std::filesystem;
    const std::string whole = packaged::text("Data/Audio/SFX/notice.ogg");
    ASSERT_GT(whole.size(), 5000u);
    const fs::path folder = fs::path(testing::TempDir()) / "damaged_sounds";
    fs::create_directories(folder / "Data");
    const auto write = [&folder](const char* name, const std::string& bytes) {
        std::ofstream(folder / "Data" / name, std::ios::binary) << bytes;
    };
    std::string torn = whole;
    std::fill(torn.begin() + 4500, torn.begin() + 4700, 'x');
    // Its first page says one channel, and the library passes over it to the two of the next.
    const std::string wide = packaged::text("Data/Audio/SFX/weapon67_suppressed_0.ogg");
    std::string two_heads = wide.substr(0, 58) + wide;
    // Fails if the sound doesn't have two channels, since the case would then test nothing.
    ASSERT_EQ(std::exchange(two_heads[39], '\1'), '\2');
    write("two_heads.ogg", two_heads);
    write("cut.ogg", whole.substr(0, whole.size() / 2));
    write("torn.ogg", torn);
    write("head_only.ogg", whole.substr(0, 200));
    write("letter.ogg", "Dear player, this is no sound at all, and yet it bears the name of one.");
    // The length is given because the text holds zero bytes, and a plain literal would end at the
    // first.
    write("half.wav", std::string("RIFF\x10\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0", 24));
    // First one frame a second, then 192,000: no memory holds what would come of it.
    const auto format = [](const std::string& rate) {
        return "fmt \x10\0\0\0\1\0\1\0"s + rate + "\0\0\0\0\2\0\x10\0"s;
    };
    write("two_rates.wav", "RIFF\x48\0\x20\0WAVE"s + format("\1\0\0\0"s) + format("\0\xee\2\0"s) + "data\0\0\x20\0"s +
                               std::string(2 << 20, 'x'));
    // From here on Data/ is looked for in the written folder, so the two real sounds had to be
    // read before.
    packaged::set_root(folder);
    for (const char* name : {"cut.ogg", "torn.ogg", "head_only.ogg", "letter.ogg", "two_heads.ogg", "half.wav",
                             "two_rates.wav", "missing.ogg"}) {
        const Sound sound = Sound::load(std::string("Data/") + name);
        Player* one = player(sound);
        one->play();
        pass(2);
        EXPECT_FALSE(one->playing()) << name;
    }
    packaged::set_root("");
    EXPECT_FALSE(Sound::load("Data/missing.ogg"));
}

class placed_players : public Heard {
protected:
    placed_players() {
        tree.reset();
        tree.emplace(make<WindowSurface>(Window::unseen({320, 200})));
    }
};

TEST_F(placed_players, are_heard_by_the_camera_from_where_they_stand) {
    auto* view = tree->root().add<SpaceView>();
    auto* camera = view->world().add<Camera>(Point3{10, 1.6, 0});
    view->set_camera(camera);
    auto* humming = view->world().add<PlacedPlayer>(hum(300, 1));
    humming->unit = 2;
    humming->range = 20;
    humming->set_loops(true);
    humming->play();
    // Places are counted from the camera. The first 0.1 s let the level reach its new value before
    // it is measured.
    const auto at = [&](Point3 place) {
        humming->place = camera->place + place;
        pass(0.1);
        hear(0.2);
        return std::pair(loudness(heard, 0), loudness(heard, 1));
    };
    const auto [near_left, near_right] = at({0, 0, -2});
    EXPECT_NEAR(near_left, 0.354, 0.01);
    EXPECT_NEAR(near_right, near_left, 0.01);
    const auto [far, far_too] = at({0, 0, -8});
    EXPECT_LT(far, near_left / 3);
    // At 8, four times the unit, it is under a third of what it was but not silent; at 21, beyond
    // the range of 20, it is.
    EXPECT_GT(far, 0.02);
    const auto [left, right] = at({6, 0, 0});
    EXPECT_GT(right, left * 2);
    // Turned round, the right is the left.
    camera->turn.y = 3.14159;
    const auto [turned_left, turned_right] = at({6, 0, 0});
    EXPECT_GT(turned_left, turned_right * 2);
    EXPECT_LT(at({0, 0, 21}).first, 1e-4);
}

}
