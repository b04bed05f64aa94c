// A frame of the field at night, with 16 enemies, 10 people and 4 lamps, without its picture; and what a profile costs
// that moves all enemies. Then thirty people come into sight at once, in clothes that nobody has seen yet.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "Bench/worked.h"
#include "Data/Models/game_data.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/view.h"
#include "Systems/Field/visibility.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/UI/ui_theme.h"

namespace {

// In the middle of a night.
constexpr double MIDNIGHT = 5400 * 1000.0 + 4500;

// Ids depend on `i` alone, so from one profile to the next the same enemies move. With shift 5 the
// third one (i = 2) stands at x = 1200 + 120 + 5 = 1325.
Value enemy(int i, double shift) {
    return Value::record({{"enemy_id", worded("wild_dog_%d", 101 + i)},
                          {"point", Value::list({1200 + 60 * i + shift, 1700})},
                          {"health", 30},
                          {"max_health", 30},
                          {"mode", "chase"},
                          {"direction", 2},
                          {"moving", true},
                          {"contact_radius", 40},
                          {"attack_seq", 0}});
}

// People stand 70 apart on one line. An index below 4 brings a flashlight, which makes the four
// lamps of the night; whoever wants people without lamps passes 4 or more.
RemotePlayer person(int i) {
    RemotePlayer one;
    one.model = RemotePlayer::new_model();
    one.name = "Прохожий";
    one.point = {1300.0 + 70 * i, 1400};
    if (i < 4)
        one.vision = Value::record({{"flashlight", Value::record({{"range_m", 17}, {"cone_degrees", 50}})}});
    return one;
}

// Holds the clock as long as it lives, so time goes on by Clock::move. The tree owns the page;
// `page` merely points into it.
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
        // `next` reads `profile`, which must hold the starter's by now. Fixture and page then
        // begin with the same value.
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

    // Puts a new list in place of the old enemies and a time 0.1 later than that of `profile`. For
    // time to go on from call to call, the caller has to store the result back into `profile`.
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
        // Turns round at every 200th frame: 199 steps of 2 lead to +398, the next 200 back to -2,
        // then up to +398 again. So nobody wanders off, however many frames are run.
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
        // The shift grows by 5 in each pass, so the enemies never stay where they were. Building
        // the profile is within the time too, but no frame is run.
        field.profile = field.next(shift += 5);
        field.page->update_profile(field.profile);
    }
}

// Takes for each slot the item at `number` modulo the count of those that fit: of 7 hats, number 9
// gives the one at index 2. Every slot needs at least one item, or the modulo divides by zero.
Value any_clothes(size_t number) {
    Value worn = Value::record();
    for (const char* slot : {"head", "face", "chest", "armor", "legs", "feet", "hands", "backpack"}) {
        std::vector<std::string> all;
        for (const Value& item : game_data::parsed("items.json")["items"].items())
            if (item["slots"].contains(slot))
                all.push_back(item["id"].text());
        worn.set(slot, all[number % all.size()]);
    }
    return worn;
}

void thirty_come(benchmark::State& state) {
    Field field;
    field.page->canvas->remote_players.clear();
    field.page->retro->set_switched_off(false);
    // Gives the most work of one frame. The sleep comes after the reading and is no part of it; it
    // leaves other threads time between frames.
    const auto longest_of = [&field](int frames) {
        double longest = 0;
        for (int i = 0; i < frames; i++) {
            const double start = worked();
            Clock::move(1.0 / 60);
            field.tree.frame();
            WindowSurface::current()->image();
            longest = std::max(longest, worked() - start);
            std::this_thread::sleep_for(std::chrono::milliseconds(8));
        }
        return longest;
    };
    for ([[maybe_unused]] const auto& _ : state) {
        longest_of(30);
        state.counters["alone"] = longest_of(60);
        for (size_t i = 0; i < 30; i++) {
            // Indices run from 4 to 13, so nobody carries a lamp, and three people share each
            // place: the first, the 11th and the 21st stand at x = 1580.
            field.page->canvas->remote_players.push_back(person(static_cast<int>(i % 10) + 4));
            field.page->canvas->remote_players.back().equipment = state.range(0) ? any_clothes(i) : Value();
        }
        // Somebody without an actor counts as not dressed, so the wait below also covers those who
        // have not appeared yet.
        const auto is_dressed = [&field](const RemotePlayer& one) {
            const RetroActor* actor = field.page->retro->person_actor(one.model);
            return actor && actor->sprite_key.starts_with("gear/");
        };
        // The game's clock is held and moves by whole frames; the time that really passes, sleeps
        // included, must come from another one.
        const auto start = std::chrono::steady_clock::now();
        double longest = 0;
        while (!std::ranges::all_of(field.page->canvas->remote_players, is_dressed))
            longest = std::max(longest, longest_of(1));
        state.counters["dressed_after"] =
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
        state.counters["they_come"] = std::max(longest, longest_of(30));
    }
}

// The whole field in a large window, finished: he stands, or shoots. `work` is what all threads do for a frame, those
// that draw without a graphics card too.
void drawn(benchmark::State& state) {
    Field field;
    field.page->canvas->remote_players.clear();
    field.page->retro->set_switched_off(false);
    WindowSurface& surface = *WindowSurface::current();
    Canvas canvas;
    // The shot comes before the tree's frame, so that this frame already has to deal with it.
    // glFinish waits until the card is done.
    const auto frame = [&](bool shoots) {
        Clock::move(1.0 / 60);
        if (shoots)
            field.page->canvas->fire();
        field.tree.frame();
        canvas.begin(surface.window());
        surface.paint(canvas);
        canvas.finish();
        glFinish();
    };
    for (int i = 0; i < 30; i++)
        frame(state.range(0));
    // Both are read after 30 frames of warming up and divided below by the number of frames since.
    const double before = worked(CLOCK_PROCESS_CPUTIME_ID), own = worked();
    for ([[maybe_unused]] const auto& _ : state)
        frame(state.range(0));
    const auto frames = static_cast<double>(state.iterations());
    state.counters["work"] = (worked(CLOCK_PROCESS_CPUTIME_ID) - before) / frames;
    state.counters["main_thread"] = (worked() - own) / frames;
}

BENCHMARK(drawn)->ArgName("shoots")->Arg(0)->Arg(1)->Iterations(200)->Unit(benchmark::kMillisecond);
// One pass only, as those who come are not taken away again.
BENCHMARK(thirty_come)->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(frame_at_night)->Unit(benchmark::kMicrosecond);
BENCHMARK(profile_that_moves_all)->Unit(benchmark::kMicrosecond);

}
