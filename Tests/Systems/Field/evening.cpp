// An evening in Раздолье: dogs, what they carried, a ride, a grenade, a death, the hospital.
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/label.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Field/canvas.h"
#include "Systems/Retro/View/retro_field.h"
#include "Tests/Systems/Field/plan.h"
#include "Tests/Systems/Field/played_field.h"

namespace {

class evening : public PlayedField, public testing::WithParamInterface<bool> {
protected:
    evening() : PlayedField(GetParam()) {}
};

}

TEST_P(evening, in_the_village_is_lived_through) {
    begin("Вечерний");
    plan seen;
    watch = [&] { seen.note(*page); };
    // Hardy enough for any dogs.
    arrange({{Value::list({"level"}), 12}, {Value::list({"base_stats", "health"}), 900}},
            Value::record({{"ammo_pistol", 200}, {"rgd", 2}, {"vehicle_pchelka", 1}, {"militia_vest", 1}}));
    wear("militia_vest", "armor");
    wear("rgd", "grenade");
    wear("vehicle_pchelka", "transport");
    tap("secondary_weapon");
    picture("street");
    ASSERT_TRUE(play_until([&] { return page->canvas->weapon["family"].view() == "starter"; }));

    // By bicycle to the edge of the wood.
    walk_to({1700, 1600});
    tap("ride");
    ASSERT_TRUE(play_until([&] { return field()["riding"].boolean(); }));
    const Point start = page->canvas->point;
    go(page->retro->forward2d(), 3);
    picture("ride");
    steer({});
    play_on(2);
    EXPECT_GT(page->canvas->point.distance(start), 200);
    tap("ride");
    ASSERT_TRUE(play_until([&] { return !field()["riding"].boolean(); }));

    // Whoever lives there is hunted until one has something on it. He hears that he hits, and that it falls.
    auto* audio = game_audio::current();
    std::string heard;
    audio->sound_played.connect(page, [&heard](const std::string& key) { heard += key + " "; });
    auth->profile_updated.connect(audio, [audio](const Value& profile, int) { audio->observe(profile); });
    ASSERT_TRUE(hunt());
    EXPECT_NE(heard.find("dog_hurt_"), std::string::npos) << heard;
    EXPECT_NE(heard.find("animal_death"), std::string::npos) << heard;
    seen.save("dogs");
    const size_t owned = page->profile["inventory"].size();
    ASSERT_TRUE(search_the_fallen());
    EXPECT_TRUE(page->find<Control>("FieldLoot"));
    EXPECT_FALSE(WindowSurface::current()->window().has_captured_mouse());
    picture("loot");
    press(page->canvas->encounter["loot"].empty() ? "ЗАКРЫТЬ" : "ЗАБРАТЬ ВСЁ");
    ASSERT_TRUE(play_until([&] { return phase().empty(); }));
    // Clicked twice, it fires no shot. Fingers shoot with a pad of their own.
    const int64_t shots = field()["shot_id"].whole();
    fire(true);
    play_on(0.1);
    fire(false);
    play_on(0.5);
    EXPECT_TRUE(!GetParam() || field()["shot_id"].whole() == shots);
    EXPECT_GE(page->profile["inventory"].size(), owned);

    // A grenade goes where he looks.
    tap("grenade");
    play_on(2.5);
    fire(true);
    play_on(0.5);
    EXPECT_FALSE(page->canvas->throw_preview.empty());
    picture("throw");
    fire(false);
    ASSERT_TRUE(play_until([&] { return !page->canvas->projectiles.empty(); }));
    EXPECT_EQ(page->profile["equipment"]["grenade"]["quantity"].whole(1), 1);

    // Whoever stands still among dogs is told not to, and wakes up in the hospital. Those he has killed are back by
    // then.
    ASSERT_FALSE(game.server->arrange(Value::record({{"skip", 1000}})).is_null());
    arrange({{Value::list({"level"}), 3},
             {Value::list({"base_stats", "health"}), 100},
             {Value::list({"health"}), 90},
             {Value::list({"medicine_slot"}), ""}});
    const auto* note = page->find<Label>("FieldNote");
    bool is_told = false, is_answered = false;
    for (int i = 0; i < 40 && phase() != "defeat"; i++) {
        if (const EnemyRow* enemy = nearest_enemy(); enemy && phase().empty())
            walk_to(enemy->point);
        for (int beat = 0; beat < 20; beat++) {
            play_on(0.1);
            if (is_told && !is_answered) {
                tap("medicine");
                play_on(0.2);
                is_answered = text::holds(note->text(), "Выберите лекарство");
            }
            is_told |= note->visible() && text::holds(note->text(), "Не стойте");
        }
    }
    ASSERT_EQ(phase(), "defeat");
    EXPECT_TRUE(is_told);
    EXPECT_TRUE(is_answered);
    play_on(0.3);
    picture("death");
    press("ВОЗРОДИТЬСЯ");
    ASSERT_TRUE(play_until([&] { return page->canvas->room == "hospital"; }));
    EXPECT_GT(page->profile["health"].whole(), 2);
    ASSERT_TRUE(settled());
}

INSTANTIATE_TEST_SUITE_P(with, evening, testing::Bool(),
                         [](const auto& form) { return form.param ? "keys" : "fingers"; });
