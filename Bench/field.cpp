// A frame of the field at night, with 16 enemies, 10 people and 4 lamps, without its picture; and what a profile costs
// that moves all enemies.
#include <benchmark/benchmark.h>

#include "Data/Models/starter_profile.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/view.h"
#include "Systems/Field/visibility.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/UI/ui_theme.h"

namespace {

// In the middle of a night.
constexpr double MIDNIGHT = 5400 * 1000.0 + 4500;

Value enemy(int i, double shift) {
    return Value::record({{"enemy_id", format("wild_dog_%d", 101 + i)},
                          {"point", Value::list({1200 + 60 * i + shift, 1700})},
                          {"health", 30},
                          {"max_health", 30},
                          {"mode", "chase"},
                          {"direction", 2},
                          {"moving", true},
                          {"contact_radius", 40},
                          {"attack_seq", 0}});
}

RemotePlayer person(int i) {
    RemotePlayer one;
    one.model = RemotePlayer::new_model();
    one.name = "Прохожий";
    one.point = {1300.0 + 70 * i, 1400};
    if (i < 4)
        one.vision = Value::record({{"flashlight", Value::record({{"range_m", 17}, {"cone_degrees", 50}})}});
    return one;
}

struct Field {
    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    Value profile = starter_profile::make("p1", "Ходок", MIDNIGHT);
    view* page;
    std::vector<RemotePlayer> people;

    Field() {
        Clock::hold();
        static_cast<WindowSurface&>(tree.root()).set_theme(FieldTheme::create());
        for (int i = 0; i < 10; i++)
            people.push_back(person(i));
        auto made = make<view>();
        made->profile = profile = next(0);
        page = tree.root().add(std::move(made));
        page->fill_parent();
        while (page->loading()) {
            Clock::move(1.0 / 60);
            tree.frame();
        }
        page->retro->set_switched_off(true);
        page->canvas->remote_players = people;
    }
    ~Field() { Clock::let_go(); }

    Value next(double shift) {
        Value newer = profile;
        Value enemies = Value::list();
        for (int i = 0; i < 16; i++)
            enemies.add(enemy(i, shift));
        newer.set({"travel", "cordon", "population"}, enemies);
        newer.set({"travel", "updated_at"}, profile["travel"]["updated_at"].real() + 0.1);
        return newer;
    }
    // He walks, and so do all others: every lamp looks for its walls anew.
    void move() {
        Clock::move(1.0 / 60);
        if (++moved % 200 == 0)
            way = -way;
        page->canvas->point.x += way;
        for (RemotePlayer& one : page->canvas->remote_players)
            one.point.x += way;
    }

    int moved = 0;
    double way = 2;
};

void frame_at_night(benchmark::State& state) {
    Field field;
    for (auto _ : state) {
        field.move();
        field.tree.frame();
    }
    state.counters["lights"] = static_cast<double>(field.page->canvas->night_overlay->active_lights.size());
}

void profile_that_moves_all(benchmark::State& state) {
    Field field;
    double shift = 0;
    for (auto _ : state) {
        field.profile = field.next(shift += 5);
        field.page->update_profile(field.profile);
    }
}

BENCHMARK(frame_at_night)->Unit(benchmark::kMicrosecond);
BENCHMARK(profile_that_moves_all)->Unit(benchmark::kMicrosecond);

}
