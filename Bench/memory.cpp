// An evening through all places, twice, and what the game holds in memory after each round. The second may add nothing.
// Megabytes, and the longest frame of the second round in milliseconds: `programs` is what the graphics driver compiled
// for the frames, `game` all the rest; `free` lies unused.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <thread>

#include "Bench/worked.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Platform/Device/system_services.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/renderer.h"
#include "Systems/Field/canvas.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Walks through the maps while reading the memory of the process, to see what stays behind. `Walk`
// pairs a canvas, which holds map, room and point, with the field that shows them: `go` changes
// the place, waits until it is loaded and looks all round, and `round` does so for one place after
// another. The benchmark takes the memory after one round as its base, measures growth and the
// longest frame in the second, and finally lets the shaders go to split the sum.
constexpr double MEGABYTE = 1 << 20;

// The second number in statm is the count of resident pages. At 4096 bytes each, 256 of them make
// one megabyte.
double resident() {
    std::ifstream status("/proc/self/statm");
    double all = 0, own = 0;
    status >> all >> own;
    return own * 4096 / MEGABYTE;
}

struct Walk {
    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    ::canvas* state = nullptr;
    RetroField* field = nullptr;
    Canvas canvas;
    double longest = 0;

    Walk() {
        static_cast<WindowSurface&>(tree.root()).set_theme(FieldTheme::create());
        state = tree.root().add<::canvas>();
        auto made = make<RetroField>();
        made->canvas = state;
        field = tree.root().add(std::move(made));
    }

    void frame() {
        const double before = worked();
        tree.frame();
        canvas.begin(WindowSurface::current()->window());
        WindowSurface::current()->paint(canvas);
        canvas.finish();
        longest = std::max(longest, worked() - before);
    }

    void go(const std::string& map, const std::string& room) {
        state->map_id = map;
        state->room = room;
        state->point = to_point(geometry::room_data(room, map)["spawn"]);
        // One frame is run before the first question, so that the field can take in the new place.
        for (frame(); field->loading(); frame())
            std::this_thread::sleep_for(std::chrono::milliseconds(4));
        // 24 steps of 15 degrees make a full turn, so that what stands on any side comes into view
        // once.
        for (int i = 0; i < 24; i++) {
            field->yaw += M_PI / 12;
            frame();
        }
        tell(worded("%s %s: %.0f MB, %.0f free", map, room, resident(),
                    static_cast<double>(mallinfo2().fordblks) / MEGABYTE));
    }

    // Each yard, and the first room of those that have some.
    void round() {
        for (const auto& [map, scene] : geometry::scenes()["maps"].entries()) {
            int rooms = 0;
            for (const auto& [room, data] : scene["rooms"].entries())
                if (rooms++ < 2)
                    go(map.text(), room.text());
        }
    }
};

void evening(benchmark::State& state) {
    system_services::start(0, nullptr);
    Walk walk;
    for ([[maybe_unused]] const auto& _ : state) {
        walk.round();
        const double first = resident();
        // In the first round much is loaded for the first time; its frames are not to count here.
        walk.longest = 0;
        walk.round();
        state.counters["longest_frame"] = walk.longest;
        state.counters["first_round"] = first;
        state.counters["second_adds"] = resident() - first;
    }
    state.counters["free"] = static_cast<double>(mallinfo2().fordblks) / MEGABYTE;
    // The order matters: read, forget the shaders, give free heap back to the system, read again.
    // Without the trim, freed memory could stay with the process. If 900 MB become 650, `game` is
    // 650 and `programs` 250.
    const double before = resident();
    space_parts::forget_shaders(0);
    malloc_trim(0);
    state.counters["game"] = resident();
    state.counters["programs"] = before - resident();
}

}

// In a second pass the first round would find things already loaded and be no base any more.
BENCHMARK(evening)->Iterations(1)->Unit(benchmark::kSecond);
