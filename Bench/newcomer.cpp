// Somebody's very first evening: no shader is known yet. How long the card of the first yard and of the first room
// stays, the longest frame meanwhile, and that of the first blast and the first rift. Milliseconds by what this thread
// works, and those that the player waits.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <thread>

#include "Bench/worked.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/clock.h"
#include "Platform/Device/system_services.h"
#include "Platform/Interface/label.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/ordnance_view.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Where drivers without a graphics card keep what they compiled.
struct EmptyStore {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("shaders_" + std::to_string(std::random_device()()));

    // Must be made before the window, as the driver has to find the variable when it sets up its
    // store. The 1 replaces a folder that was set from outside.
    EmptyStore() {
        std::filesystem::create_directories(folder);
        setenv("MESA_SHADER_CACHE_DIR", folder.c_str(), 1);
    }
    ~EmptyStore() { std::filesystem::remove_all(folder); }
};

struct Newcomer {
    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    // Comes from current(), so `tree`, which makes the surface, has to be declared before it.
    WindowSurface& surface = *WindowSurface::current();
    Canvas canvas;
    ::canvas* state = nullptr;
    RetroField* field = nullptr;

    Newcomer() {
        surface.set_theme(FieldTheme::create());
        state = surface.add<::canvas>();
        state->map_id = "razdolye";
        state->room = "yard";
        auto made = make<RetroField>();
        made->canvas = state;
        field = surface.add(std::move(made));
    }
    // The field is off meanwhile, so what a plain label needs is made ready here and not charged
    // to the yard.
    void draw_title() {
        field->set_switched_off(true);
        auto* title = surface.add<Label>("Загрузка…");
        longest(3);
        title->free_later();
        field->set_switched_off(false);
    }
    double frame() {
        const double before = worked();
        tree.frame();
        canvas.begin(surface.window());
        surface.paint(canvas);
        canvas.finish();
        glFinish();
        return worked() - before;
    }
    double longest(int frames) {
        double most = 0;
        for (int i = 0; i < frames; i++)
            most = std::max(most, frame());
        return most;
    }
    void arrive(benchmark::State& state, const std::string& room) {
        this->state->room = room;
        this->state->point = to_point(geometry::room_data(room, "razdolye")["spawn"]);
        const double start = Clock::now(), all = worked(CLOCK_PROCESS_CPUTIME_ID);
        double most = 0, work = 0;
        // At least one frame comes before the question, because the field must first take in the
        // new room; asked earlier, it could still say that nothing is loading.
        do {
            const double its = frame();
            most = std::max(most, its);
            work += its;
            // Counts in `_waits`, which is time that passes, but not in `_frame` or `_work`, as
            // `frame` has already taken its reading.
            std::this_thread::sleep_for(std::chrono::milliseconds(8));
        } while (field->loading());
        // The clock gives seconds, `worked` milliseconds.
        state.counters[room + "_waits"] = (Clock::now() - start) * 1000;
        state.counters[room + "_frame"] = most;
        state.counters[room + "_work"] = work;
        state.counters[room + "_work_of_all"] = worked(CLOCK_PROCESS_CPUTIME_ID) - all;
    }
};

void first_evening(benchmark::State& state) {
    // Declared before the player, so the folder is there before the window and is removed after
    // it.
    const EmptyStore store;
    system_services::start(0, nullptr);
    Newcomer player;
    // He has come here through other screens.
    player.draw_title();
    for ([[maybe_unused]] const auto& _ : state) {
        player.arrive(state, "yard");
        // What still arrives after the loading card gets 30 frames to do so, and is not charged to
        // the blast. The result is dropped.
        player.longest(30);
        const Point ahead = player.state->point + player.field->forward2d() * 200;
        player.state->damage_fx->ordnance->explode_at(ahead, 90, rgb(0xffb050), false, 0);
        state.counters["blast"] = player.longest(10);
        player.field->open_rift("forest", ahead);
        state.counters["rift"] = player.longest(60);
        // Comes last, so its numbers tell what the room needs beyond what yard, blast and rift
        // have already brought.
        player.arrive(state, "shop");
    }
}

}

// Once only: a second pass would find the shaders known.
BENCHMARK(first_evening)->Iterations(1)->Unit(benchmark::kMillisecond);
