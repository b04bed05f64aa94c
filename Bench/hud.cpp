// What lies over the field in a fight, without the world beneath: a frame in which numbers, bars and the minimap move,
// and the minimap of the longest road.
#include <benchmark/benchmark.h>

#include "Data/Models/geometry.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/field_hud.h"
#include "Systems/Field/minimap_picture.h"
#include "Systems/Field/view.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Times the painting of the controls while a fight changes their values, and the painting of a
// minimap from a room's data. The fixture loads a field page, lets its hints pass, hides the
// world's picture and adds a witness to the controls. Each pass then collects one painting within
// the time; the card's part, the new profile and the next frame come while the timing is paused.
// The witness tells whether the changes had the controls laid out again.
constexpr double NOON = 5400 * 1000.0 + 1000;

// Placed anew whenever the controls are.
class Witness : public Control {
public:
    int placed = 0;

protected:
    void arrange() override { placed++; }
};

struct Fight {
    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    WindowSurface& root = static_cast<WindowSurface&>(tree.root());
    Canvas canvas;
    Value profile = starter_profile::make("p1", "Боец", NOON);
    view* page;
    Witness* witness;

    Fight() {
        Clock::hold();
        control_layout::reserve_corner(control_layout::MENU_CORNER);
        root.set_theme(FieldTheme::create());
        Value enemies = Value::list();
        for (int i = 0; i < 6; i++)
            enemies.add(Value::record({{"enemy_id", worded("wild_dog_%d", 101 + i)},
                                       {"point", Value::list({1200 + 60 * i, 1700})},
                                       {"health", 30},
                                       {"max_health", 30},
                                       {"mode", "chase"},
                                       {"contact_radius", 40}}));
        profile.set({"travel", "cordon", "population"}, enemies);
        for (const char* id : {"adrenaline", "pain", "hot_meal"})
            profile.add({"needs", "effects"}, Value::record({{"id", id}, {"expires_at", NOON + 9000}}));
        auto made = make<view>();
        made->profile = profile;
        page = root.add(std::move(made));
        page->fill_parent();
        while (page->loading())
            pass();
        // Its first hints are read and gone.
        for (int i = 0; i < 900; i++)
            pass();
        page->retro->set_visible(false);
        witness = page->find<field_hud>("FieldControls")->add<Witness>();
        pass();
        // The frame before may have placed the newly added witness; from here on counts what the
        // fight causes.
        witness->placed = 0;
    }
    ~Fight() { Clock::let_go(); }

    void pass() {
        Clock::move(1.0 / 60);
        tree.frame();
    }
};

void frame_of_a_fight(benchmark::State& state) {
    Fight fight;
    double health = 100;
    for (auto _ : state) {
        fight.page->canvas->point.x += 1;
        // Goes from 100 down to 1 and then back to 100: the bar moves in each pass and never
        // reaches 0.
        health = health < 2 ? 100 : health - 1;
        Clock::move(1.0 / 60);
        fight.canvas.begin(fight.root.window());
        fight.root.paint(fight.canvas);
        state.PauseTiming();
        // The driver's part.
        fight.canvas.finish();
        // Prepares what the next pass paints, so the cost of a new profile is not in the result.
        fight.profile.set("health", static_cast<int64_t>(health));
        fight.page->update_profile(fight.profile);
        fight.pass();
        state.ResumeTiming();
    }
    // A sum over the whole run, not per frame: 0 means that numbers and bars changed without a new
    // layout.
    state.counters["laid out"] = fight.witness->placed;
}

void minimap_of(benchmark::State& state, const char* map) {
    // Fetched before the loop, so that reading the map's data stays outside the time.
    const Value& room = geometry::room_data("yard", map);
    for (auto _ : state)
        benchmark::DoNotOptimize(minimap_picture::paint(room, map));
}

BENCHMARK(frame_of_a_fight)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(minimap_of, the_longest_road, "zone_burned_ozerki__razdolye")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(minimap_of, the_widest_land, "predator_lands")->Unit(benchmark::kMicrosecond);

}
