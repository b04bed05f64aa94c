// The 3D view of a village street, in milliseconds a finished frame. "median" is what counts, and "best" (a tenth of
// the frames took less) where the machine has other work; the others say where the time goes: picking what is seen,
// handing it to the graphics card, and waiting for the picture.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <algorithm>

#include "Bench/street.h"
#include "Platform/Core/clock.h"
#include "Platform/Device/system_services.h"
#include "Platform/Scene/tree.h"

namespace {

// What that share of all is less than.
double at(double share, std::vector<double> all) {
    std::sort(all.begin(), all.end());
    return all[static_cast<size_t>(share * static_cast<double>(all.size()))];
}

void street_frame(benchmark::State& state) {
    system_services::start(0, nullptr);
    const Size pixels{static_cast<double>(state.range(0)), static_cast<double>(state.range(1))};
    Tree tree(make<WindowSurface>(Window::unseen(pixels)));
    auto* view = WindowSurface::current()->add<SpaceView>();
    view->set_covers_window(true);
    street::build(*view);
    tree.frame();
    // Shaders are compiled when they are first used.
    for (int i = 0; i < 5; i++)
        view->render();
    std::vector<double> frames, picking, handing, waiting;
    for ([[maybe_unused]] const auto& _ : state) {
        const double start = Clock::now();
        view->render();
        const double handed = Clock::now();
        glFinish();
        const double end = Clock::now();
        state.SetIterationTime(end - start);
        frames.push_back((end - start) * 1000);
        picking.push_back(view->cost().picking);
        handing.push_back(view->cost().drawing);
        waiting.push_back((end - handed) * 1000);
    }
    state.counters["best"] = at(0.1, frames);
    state.counters["median"] = at(0.5, frames);
    state.counters["picking"] = at(0.5, picking);
    state.counters["handing"] = at(0.5, handing);
    state.counters["waiting"] = at(0.5, waiting);
    state.counters["triangles"] = view->cost().triangles;
    state.counters["calls"] = view->cost().calls;
}

}

BENCHMARK(street_frame)
    ->ArgNames({"width", "height"})
    ->Args({480, 270})
    ->Args({640, 360})
    ->Args({960, 540})
    ->Iterations(300)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime();
