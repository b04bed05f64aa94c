// The first world's places: how long the longest slice of building one takes, and a finished frame of it seen all
// round from where one arrives and from every gate. Milliseconds, and the most triangles of any frame.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <ctime>

#include "Data/Models/geometry.h"
#include "Platform/Core/clock.h"
#include "Platform/Device/system_services.h"
#include "Platform/Scene/tree.h"
#include "Platform/Space/space_view.h"
#include "Systems/Retro/retro_gates.h"
#include "Systems/Retro/retro_lighting.h"
#include "Systems/Retro/retro_place.h"

namespace {

constexpr const char* MAPS[] = {"razdolye",       "burned_ozerki",      "oparino", "topi",      "yurga",
                                "kemerovo",       "energograd_garages", "avrorsk", "rot_marsh", "uley",
                                "predator_lands", "zone_razdolye__topi"};

// What this thread has worked: other programs on the machine don't count.
double worked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

double median(std::vector<double> all) {
    std::nth_element(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(all.size() / 2), all.end());
    return all[all.size() / 2];
}

void place(benchmark::State& state) {
    system_services::start(0, nullptr);
    const char* map = MAPS[state.range(0)];
    state.SetLabel(map);
    Tree tree(make<WindowSurface>(Window::unseen({480, 270})));
    auto* view = WindowSurface::current()->add<SpaceView>();
    view->set_covers_window(true);
    view->set_still(true);
    auto* place = view->world().add<RetroPlace>();
    place->setup(geometry::scenes(), map, "yard");

    double longest = 0;
    const double began = worked();
    for (const Running<> build = place->build(); build.running();) {
        const double start = worked();
        tree.frame();
        longest = std::max(longest, worked() - start);
    }
    state.counters["building"] = (worked() - began) * 1000;
    state.counters["longest_slice"] = longest * 1000;

    view->set_environment(place->environment);
    place->lighting->set(state.range(1) ? 1 : 0, {});
    std::vector<Point3> spots = {place->arrival({}).place};
    for (const retro_gates::Gate& gate : retro_gates::gates(map))
        spots.push_back(raised(gate.centre * place->mpp - gate.normal));
    auto* camera = view->world().add<Camera>(spots[0] + Point3{0, 1.6, 0});
    view->set_camera(camera);
    double slowest = 0;
    const double loading = Clock::now();
    for (bool goes_on = true; goes_on;) {
        const double start = worked();
        goes_on = view->prepare();
        glFinish();
        slowest = std::max(slowest, worked() - start);
    }
    state.counters["preparing"] = (Clock::now() - loading) * 1000;
    state.counters["slowest_step"] = slowest * 1000;
    const double first = Clock::now();
    view->render();
    glFinish();
    state.counters["first_frame"] = (Clock::now() - first) * 1000;
    constexpr size_t ROUND = 32;
    std::vector<double> frames;
    int most = 0;
    for ([[maybe_unused]] const auto& _ : state) {
        camera->place = spots[frames.size() / ROUND % spots.size()] + Point3{0, 1.6, 0};
        camera->turn.y += 2 * M_PI / ROUND;
        const double start = Clock::now();
        view->render();
        glFinish();
        state.SetIterationTime(Clock::now() - start);
        frames.push_back((Clock::now() - start) * 1000);
        most = std::max(most, view->cost().triangles);
    }
    state.counters["least"] = *std::min_element(frames.begin(), frames.end());
    state.counters["median"] = median(frames);
    state.counters["worst"] = *std::max_element(frames.begin(), frames.end());
    state.counters["triangles"] = most;
}

}

BENCHMARK(place)
    ->ArgNames({"", "night"})
    ->ArgsProduct({benchmark::CreateDenseRange(0, std::size(MAPS) - 1, 1), {0, 1}})
    ->Iterations(128)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();
