// The world map at 1100 × 800: its bare sector pictures, the whole map with pulsing marks left alone, and dragged.
// Milliseconds for a frame, drawing on the card included.
#include <benchmark/benchmark.h>

#include "Data/Models/starter_profile.h"
#include "Platform/Core/clock.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Systems/Map/navigator_canvas.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Rect PLACE{100, 50, 1100, 800};

struct Shown {
    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    WindowSurface& root = static_cast<WindowSurface&>(tree.root());
    Canvas canvas;

    NavigatorCanvas* open_map() {
        root.set_theme(FieldTheme::create());
        auto map = make<NavigatorCanvas>();
        map->profile = NavigatorCanvas::shown_profile(starter_profile::make("1", "Землемер", 5400.0 * 314814 + 3400));
        NavigatorCanvas* shown = root.add(std::move(map));
        shown->put(PLACE);
        // Until it has appeared and its pictures are read.
        for (int frame = 0; frame < 60 || tree.first<Node>(large_picture::READING); frame++)
            tree.frame();
        return shown;
    }
    void post(Event::Kind kind, Point place) {
        Event event;
        event.kind = kind;
        event.place = place;
        root.window().post(event);
    }
    template <class Draw>
    void measure(benchmark::State& state, Draw draw) {
        const auto frame = [&] {
            canvas.begin(root.window());
            draw();
            canvas.finish();
            // Reading back waits for the card, as showing the frame would.
            benchmark::DoNotOptimize(canvas.image(root.window()));
        };
        // Pictures go to the card with their first drawing.
        frame();
        for ([[maybe_unused]] const auto& _ : state)
            frame();
    }
};

void bare(benchmark::State& state) {
    Shown shown;
    const Picture sector = Picture::load("Data/Art/World/siberia.png");
    shown.measure(state, [&] {
        const Canvas::Scope scope(shown.canvas);
        shown.canvas.clip(PLACE);
        for (const Point corner : {Point{-300, -500}, {700, -500}, {-300, 500}, {700, 500}})
            shown.canvas.picture(sector, {corner, {1000, 1000}}, {.replaces = true});
    });
}
BENCHMARK(bare)->Unit(benchmark::kMillisecond)->UseRealTime();

void left_alone(benchmark::State& state) {
    Shown shown;
    shown.open_map();
    shown.measure(state, [&] { shown.root.paint(shown.canvas); });
}
BENCHMARK(left_alone)->Unit(benchmark::kMillisecond)->UseRealTime();

void dragged(benchmark::State& state) {
    Shown shown;
    NavigatorCanvas* map = shown.open_map();
    map->set_zoom(3);
    double way = 0;
    shown.post(Event::Kind::press, PLACE.center());
    shown.measure(state, [&] {
        way += 5;
        shown.post(Event::Kind::move, PLACE.center() + Point{std::sin(way / 50) * 200, 0});
        shown.tree.frame();
        shown.root.paint(shown.canvas);
    });
}
BENCHMARK(dragged)->Unit(benchmark::kMillisecond)->UseRealTime();

}
