/*
 * These tests check the weather, the sky that is planned from it and the particles that fall.
 * Weather and discharges are asked for by plain numbers of seconds, so a moment can be tested
 * without waiting for it. The weather of a place and time, together with darkness and a sector's
 * palette, gives a plan: two named skies and a blend between them. A discharge overrides that
 * plan, and the precipitation turns its particles on and off by the kind and strength of the
 * weather.
 */
#include "Systems/Retro/Place/retro_skies.h"

#include <gtest/gtest.h>

#include <set>

#include "Data/Models/game_data.h"
#include "Data/Models/world_clock.h"
#include "Platform/Scene/tree.h"
#include "Systems/Landscape/vovezev_os.h"
#include "Systems/Retro/Place/retro_precipitation.h"
#include "Tests/read_json.h"

TEST(retro_weather, grows_and_fades_within_its_period) {
    struct Case {
        double time, strength;
    };
    // A period lasts 1200 s: strength is 0 at both ends and 1 in the middle, also before time
    // zero. The last case is 60 s into the eighth period.
    for (const auto& [time, strength] : {Case{0, 0}, {600, 1}, {1200, 0}, {-600, 1}, {1200 * 7 + 60, 0.219}})
        EXPECT_NEAR(RetroWeather::state(time, "razdolye").strength, strength, 0.001) << time;
    // Both times lie in the period from -1200 to 0, and the kind must not change within one.
    EXPECT_EQ(RetroWeather::state(-0.5, "razdolye").kind, RetroWeather::state(-600, "razdolye").kind);
}

TEST(retro_weather, follows_the_sector_and_its_season) {
    // "moved" stands in a region of aurora, but its own zone_sector goes first, so it has no
    // winter. "north" has one though its sector names no season, and a place that nobody lists
    // belongs to siberia.
    game_data::replace("world.json", read_json(R"({"maps": {
        "world": {"sectors": [{"id": "soyuz"}, {"id": "aurora", "season": "winter"}, {"id": "siberia"}],
                  "regions": [{"location_id": "north", "sector": "soyuz"}, {"location_id": "east", "sector": "aurora"},
                              {"location_id": "moved", "sector": "aurora"}]},
        "moved": {"zone_sector": "siberia"}}})"));
    EXPECT_EQ(RetroWeather::sector("nowhere"), "siberia");
    EXPECT_TRUE(RetroWeather::winter("north"));
    EXPECT_TRUE(RetroWeather::winter("east"));
    EXPECT_FALSE(RetroWeather::winter("moved"));
    std::set<std::string> cold, warm;
    // One sample from each of 200 periods is enough to meet each kind that a season has, so the
    // sets below can be compared exactly.
    for (int period = 0; period < 200; period++) {
        cold.insert(RetroWeather::state(period * 1200, "north").kind);
        warm.insert(RetroWeather::state(period * 1200, "moved").kind);
    }
    EXPECT_EQ(cold, (std::set<std::string>{"clear", "fog", "overcast", "snow"}));
    EXPECT_EQ(warm, (std::set<std::string>{"clear", "fog", "overcast", "rain"}));
    for (const auto& kinds : {cold, warm})
        for (const std::string& kind : kinds)
            EXPECT_FALSE(VovezevOS::weather_word(kind).empty()) << kind;
    // Puts the real world.json back, which later tests in the same run read.
    game_data::restore();
}

TEST(retro_skies, hang_by_time_of_day_and_weather) {
    const SectorPalette& palette = RetroWeather::palette("razdolye");
    const double day = world_clock::rules()["day_seconds"].real(), cycle = world_clock::rules()["cycle_seconds"].real();
    struct Case {
        const char* what;
        double darkness;
        WeatherState weather;
        const char* from;
        const char* to;
        double blend;
    };
    // Far from a discharge and from a change of the weather.
    const double now = cycle * 8 + 100;
    // Without a time, darkness alone sets the blend, from 0 at 0.4 to 1 at 0.7, so 0.55 gives 0.5.
    // With a time, darkness has no say: noon has 1 here and is still fair. When the weather has
    // just changed, the sky goes from the old kind to the new one: 10 s after the fog the blend is
    // 0.25. If both kinds have the same sky, the hour decides as usual.
    const Case cases[] = {
        {"a clear day, without a clock", 0.4, {}, "fair", "night", 0},
        {"a clear night", 0.7, {}, "fair", "night", 1},
        {"half a foggy night", 0.55, {.kind = "fog"}, "overcast", "blacknight", 0.5},
        {"dawn", 0, {.now = now}, "dawn", "fair", 0},
        {"noon", 1, {.now = now + 1500}, "fair", "sunset", 0},
        {"nightfall", 0, {.now = cycle * 8 + day}, "sunset", "night", 0.5},
        {"rain has no sunset", 0, {.kind = "rain", .now = cycle * 8 + day - 300}, "storm", "gloom", 1},
        {"the fog lifts", 0, {.now = cycle * 8 + 2410, .before = "fog"}, "overcast", "fair", 0.25},
        {"it was clear before, too", 0, {.now = cycle * 8 + 2410, .before = "clear"}, "fair", "sunset", 0},
    };
    for (const Case& c : cases) {
        const SkyPlan plan = RetroSkies::plan(c.darkness, c.weather, palette);
        EXPECT_EQ(plan.from, c.from) << c.what;
        EXPECT_EQ(plan.to, c.to) << c.what;
        EXPECT_NEAR(plan.blend, c.blend, 1e-9) << c.what;
    }
}

TEST(retro_skies, a_discharge_comes_with_every_wave) {
    const double wave = RetroSkies::wave_seconds();
    // A wave must be longer than 70 s, or the calm checked at 70 would already belong to the next
    // one.
    ASSERT_GT(wave, 70);
    // Time zero is the start of a wave too, but no discharge comes with it.
    EXPECT_EQ(RetroSkies::discharge(0).strength, 0);
    EXPECT_EQ(RetroSkies::discharge(wave * 3 + 70).strength, 0);
    EXPECT_EQ(RetroSkies::discharge(wave * 3 + 20).strength, 1);
    EXPECT_NEAR(RetroSkies::discharge(wave * 3).flash, 0.9, 1e-9);
    int strikes = 0;
    // Walks through the first 70 s of a wave in steps of 0.1 s; strikes keep to a part of it and
    // never reach full strength.
    for (int i = 0; i < 700; i++) {
        const DischargeState state = RetroSkies::discharge(wave * 3 + i / 10.0);
        if (!state.strike)
            continue;
        strikes++;
        EXPECT_TRUE(state.t >= 1 && state.t < 48.35 && state.strike->strength < 1) << state.t;
    }
    EXPECT_GT(strikes, 10);
    // The sky turns into it, whatever hung there.
    const SkyPlan plan = RetroSkies::plan(0, {.now = wave * 3 + 1.25}, RetroWeather::palette("razdolye"));
    EXPECT_EQ(plan.to, "vovoz");
    // The turn is quick: 1.25 s after the wave begins the sky is already halfway there.
    EXPECT_NEAR(plan.blend, 0.5, 1e-9);
}

TEST(retro_precipitation, falls_as_the_weather_says) {
    Tree tree;
    auto* falling = tree.root().add<RetroPrecipitation>(nullptr);
    struct Case {
        WeatherState weather;
        // Rain, snow, splashes.
        std::string flowing;
    };
    // Rain brings splashes, snow doesn't, and rain of 0.1 is too weak to fall at all while 0.2 is
    // enough. One object goes through all the cases, so each must also stop what the one before it
    // started.
    const Case cases[] = {{{.kind = "rain", .strength = 0.2}, "x.x"},
                          {{.kind = "rain", .strength = 0.1}, "..."},
                          {{.kind = "snow", .strength = 1}, ".x."},
                          {{.kind = "fog", .strength = 1}, "..."}};
    for (const auto& [weather, wanted] : cases) {
        falling->set(weather, 1);
        std::string flowing;
        for (const Node* child : falling->children())
            flowing += dynamic_cast<const Particles&>(*child).flowing ? 'x' : '.';
        EXPECT_EQ(flowing, wanted) << weather.kind << weather.strength;
    }
}
