#include "Systems/Audio/game_audio.h"

#include "Platform/Interface/button.h"
#include "Platform/Sound/bus.h"
#include "Systems/Audio/field_acoustics.h"
#include "Systems/Audio/soundscape.h"
#include "Systems/Settings/runtime_settings.h"
#include "Tests/Data/Models/changed.h"
#include "Tests/Systems/Audio/sounding.h"

namespace {

class audio_service : public Sounding {};

TEST_F(audio_service, muted_music_comes_back_as_loud_as_it_was) {
    EXPECT_EQ(game_audio::current(), audio);
    std::vector<double> told;
    audio->volume_changed.connect(audio, [&told](const std::string&, double value) { told.push_back(value); });
    audio->set_volume("Music", 70);
    EXPECT_NEAR(Bus::find("Music")->level(), -3.1, 0.01);
    audio->toggle_music();
    EXPECT_TRUE(audio->music_muted());
    EXPECT_TRUE(Bus::find("Music")->muted());
    audio->toggle_music();
    audio->set_volume("No such bus", 10);
    EXPECT_EQ(told, (std::vector<double>{70, 0, 70}));
    EXPECT_EQ(runtime_settings::setting("music_volume"), 70);
    // The next start finds it again.
    audio->free_later();
    pass();
    EXPECT_EQ(root().add<game_audio>()->volume("Music"), 70);
}

TEST_F(audio_service, a_click_for_each_press_but_none_for_a_burst) {
    auto* button = root().add<Button>("Дальше");
    Held<Button> blow = make<Button>("Удар");
    blow->set_name("HitEnemy");
    Button* silent = root().add(std::move(blow));
    for (const double pause : {0.0, 0.05, 0.08, 0.02, 0.08}) {
        pass_seconds(pause);
        silent->click();
        button->click();
    }
    EXPECT_EQ(told(), "click click click");
}

TEST_F(audio_service, nothing_is_heard_while_the_program_pauses) {
    auto* fire = root().add<Player>(audio->stream("camp_fire"), "SFX");
    fire->set_loops(true);
    fire->play();
    for (const auto& [notice, heard_then] : {std::pair(Notice::paused, false), {Notice::resumed, true}}) {
        tree->noticed.emit(notice);
        pass_seconds(0.5);
        heard.clear();
        pass_seconds(0.5);
        EXPECT_EQ(std::ranges::any_of(heard, [](float sample) { return sample != 0; }), heard_then);
    }
}

// Whoever shoots, and what is heard of it: the key without its number, or nothing.
TEST_F(audio_service, shots_sound_by_weapon_place_and_distance) {
    struct Case {
        const char* weapon;
        Value place;
        Point offset;
        const char* heard;
    };
    const Case cases[] = {
        {R"({"item_id": "pm"})", "open", {}, "weapon67_pistol_"},
        {R"({"item_id": "pm"})", true, {1200, 0}, "weapon67_pistol_far_"},
        {R"({"item_id": "pm"})", true, {1400, 0}, ""},
        {R"({"item_id": "pm"})", "nowhere", {1400, 0}, "weapon67_pistol_far_"},
        {R"({"item_id": "kuznechik_custom", "family": "rifle"})", "open", {}, "weapon67_suppressed_"},
        {R"({"family": "automatic", "energy": true})", "open", {0, 2300}, ""},
        {R"({"family": "automatic", "energy": true})", "open", {0, 2100}, "weapon67_energy_far_"},
        {R"({"family": "melee"})", "open", {}, ""},
    };
    for (const Case& c : cases) {
        audio->field_shot(*json::read(c.weapon), c.place, c.offset);
        EXPECT_EQ(told(), c.heard) << c.weapon << " at " << c.offset.x << " " << c.offset.y;
    }
    audio->field_explosion("explosion", "open", {2000, 0});
    audio->field_explosion("toxic", "open", {});
    audio->field_explosion("explosion", "open", {3500, 0});
    EXPECT_EQ(told(), "explosion102_far_ toxic");
    EXPECT_NEAR(field_acoustics::gain("open", 950, false), -24.82, 0.01);
    EXPECT_NEAR(field_acoustics::explosion_gain("open", 2000), -25.40, 0.01);
}

// One profile after the other, and what is heard of the difference.
TEST_F(audio_service, profiles_are_heard_by_what_has_changed) {
    Value profile = *json::read(R"({"level": 3, "health": 80, "inventory": [], "equipment": {"head": null},
        "travel": {"map_id": "razdolye", "updated_at": 1000, "cordon": {"room": "yard"}},
        "campaign": {"quests": {"first": {}}}, "adventure": {"quest_state": "available", "encounter": null}})");
    audio->reset();
    audio->observe(profile);
    EXPECT_EQ(told(), "");
    struct Case {
        std::vector<Change> changes;
        const char* heard;
    };
    const std::string_view FIGHT = R"({"id": "e1", "phase": "player", "site": "razdolye/field", "event_seq": 5,
        "enemy_health": 30, "enemy_spec": {"id": "wild_dog"}, "damage_events": []})";
    const Case cases[] = {
        {{{"equipment.head", R"({"instance_id": "helmet"})"}}, "gear67_head"},
        {{{"equipment.head", "null"}, {"level", "4"}}, "gear67_head level_up"},
        {{{"health", "70"}}, "player_hurt_"},
        {{{"campaign.quests.second", "{}"}, {"adventure.quest_state", R"("active")"}}, "quest quest"},
        {{{"adventure.encounter", FIGHT}, {"adventure.encounter.phase", R"("warning")"}}, "notice"},
        // After a gap only the last blow.
        {{{"adventure.encounter.event_seq", "8"},
          {"adventure.encounter.damage_events",
           R"([{"seq": 7, "target": "player", "damage": 3}, {"seq": 8, "target": "enemy", "damage": 0,
               "critical": true}])"}},
         "critical_crunch"},
        // The same blows once more.
        {{{"health", "60"}}, ""},
        // In the field one has heard the shot already.
        {{{"adventure.encounter.event_seq", "9"},
          {"adventure.encounter.field", "{}"},
          {"adventure.encounter.damage_events", R"([{"seq": 9, "target": "player", "damage": 3}])"}},
         "player_hurt_"},
        {{{"adventure.encounter.event_seq", "10"},
          {"adventure.encounter.enemy_spec", R"({"id": "wild_boar"})"},
          {"adventure.encounter.damage_events", R"([{"seq": 10, "target": "enemy", "damage": 3}])"}},
         "flesh_ bear_hurt_"},
        // Whoever was hit last has fallen, wherever the list tells of it.
        {{{"adventure.encounter.phase", R"("loot")"},
          {"adventure.encounter.enemy_spec",
           R"({"id": "wild_dog", "targets": [{"id": "dog"}, {"id": "drone", "material": "metal"}]})"},
          {"adventure.encounter.damage_events",
           R"([{"seq": 9, "target": "enemy", "target_id": "drone", "damage": 3},
               {"seq": 7, "target": "enemy", "target_id": "dog", "damage": 3}])"}},
         "machine_death"},
        // Of the blow that kills nobody tells.
        {{{"adventure.encounter", R"({"id": "e2", "phase": "defeat"})"}, {"health", "0"}}, "player_hurt_"},
    };
    for (const Case& c : cases) {
        pass_seconds(0.5);
        for (const Change& change : c.changes)
            profile = changed(profile, change);
        audio->observe(profile);
        EXPECT_EQ(told(), c.heard) << c.changes.front().path;
    }
}

TEST_F(audio_service, every_place_has_its_sound) {
    struct Case {
        const char* travel;
        const char* place;
        const char* surface;
    };
    const Case cases[] = {
        {R"({"map_id": "razdolye", "cordon": {"room": "yard"}})", "village", "grass"},
        {R"({"map_id": "razdolye", "cordon": {"room": "hotel_floor_2"}})", "underground", "concrete"},
        {R"({"map_id": "yurga"})", "ruins", "concrete"},
        {R"({"map_id": "topi"})", "swamp", "wet"},
        {R"({"map_id": "energograd_garages"})", "industrial", "concrete"},
        {R"({"map_id": "zone_razdolye__topi"})", "forest", "forest"},
        {R"({"map_id": "never_heard_of"})", "ruins", "concrete"},
        {R"({})", "", "concrete"},
    };
    for (const Case& c : cases) {
        const Value profile = Value::record({{"travel", *json::read(c.travel)}});
        EXPECT_EQ(soundscape::place(profile), c.place) << c.travel;
        EXPECT_EQ(soundscape::surface(profile), c.surface) << c.travel;
    }
}

}
