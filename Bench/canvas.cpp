// A full page of 300 cells with texts and pictures: drawn anew, and replayed from a recording. "Time" is what the page
// itself costs, "whole" that and the drawing on the card, in milliseconds.
#include "Platform/Canvas/canvas.h"

#include <benchmark/benchmark.h>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Device/window.h"
#include "Tests/Platform/Picture/fonts.h"

namespace {

struct Page {
    Font font = any_font();
    Picture plate{Image(24, 24, {90, 100, 110, 255})};
    Picture icon{Image(48, 48, {200, 180, 90, 255})};

    void draw(Canvas& canvas) const {
        for (int i = 0; i < 300; i++) {
            const Canvas::Scope scope(canvas);
            canvas.shift({i % 20 * 80.0, i / 20 * 60.0});
            canvas.clip({0, 0, 78, 58});
            canvas.nine(plate, {0, 0, 78, 58}, {.margins = 6});
            canvas.text(font, 15, {4, 20}, worded("Ящик номер %d", i),
                        {.colour = rgb(0xffffff), .shadow_offset = {1, 1}, .shadow = {0, 0, 0, 0.7f}});
            if (i % 3 == 0)
                canvas.box({4, 30, 60, 20},
                           {.fill = rgb(0x304050), .border = rgb(0x8090a0), .border_width = 1, .radius = 4});
            canvas.picture(icon, {50, 30, 20, 20});
        }
    }
};

void page(benchmark::State& state) {
    system_services::start(0, nullptr);
    const bool replayed = state.range(0);
    const auto window = Window::unseen({1600, 900});
    const Page page;
    Canvas canvas;
    Recording recording;
    double whole = 0;
    for ([[maybe_unused]] const auto& _ : state) {
        const double start = Clock::now();
        canvas.begin(*window);
        if (replayed && !canvas.fits(recording))
            canvas.record(recording, [&] { page.draw(canvas); });
        if (replayed)
            canvas.replay(recording);
        else
            page.draw(canvas);
        state.SetIterationTime(Clock::now() - start);
        canvas.finish();
        // Reading back waits for the card, as showing the frame would.
        benchmark::DoNotOptimize(canvas.image(*window));
        whole += Clock::now() - start;
    }
    state.counters["whole"] = benchmark::Counter(whole * 1000, benchmark::Counter::kAvgIterations);
    state.counters["calls"] = canvas.calls();
}

}

BENCHMARK(page)->ArgName("replayed")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseManualTime();
