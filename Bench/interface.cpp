// A page of 300 panels, 300 labels and 100 buttons: made, changed and left alone. What is drawn is collected and handed
// to the graphics card, as in a frame of the game.
#include <benchmark/benchmark.h>

#include "Platform/Core/format.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/series.h"
#include "Platform/Interface/standard_theme.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"

namespace {

// Counts how often something was placed anew.
class CountingLabel : public Label {
public:
    using Label::Label;
    // Shared by all labels of this class. A benchmark that reads it sets it to 0 after its page is
    // made, or the first layout would count too.
    static inline int arranged = 0;

private:
    void arrange() override {
        arranged++;
        Label::arrange();
    }
};

// The constructor sets the theme, fills the page and runs one frame, so a benchmark starts with a
// page that is laid out.
struct Page {
    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    WindowSurface& root = static_cast<WindowSurface&>(tree.root());
    Canvas canvas;
    // The label added last, that with i = 398, as 399 is a button. Clearing the root takes it
    // away, and `fill` sets it anew.
    Label* label = nullptr;

    Page() {
        auto theme = standard_theme(Font::load("/usr/share/fonts/truetype/paratype/PTS55F.ttf"));
        theme->set("Panel", "panel", std::make_shared<FlatStyle>(Box{.fill = rgb(0x23252a), .border_width = 1}, 2));
        theme->set("", "font_size", 18.0);
        root.set_theme(theme);
        fill();
        tree.frame();
    }
    void fill() {
        auto* grid = root.add<Grid>(20);
        grid->fill_parent();
        grid->set_gaps(2, 2);
        // The last of every four cells is a button: 3, 7 and so on up to 399 give 100 buttons, the
        // other 300 a panel with a label in it.
        for (int i = 0; i < 400; i++) {
            if (i % 4 == 3)
                grid->add<Button>(worded("Взять %d", i));
            else
                label = grid->add<Panel>()->add<CountingLabel>(worded("Бинт × %d", i));
        }
    }
    // `paint` collects what is to be drawn and `finish` hands it over. Benchmarks that want the
    // collecting alone call the first two steps themselves.
    void draw() {
        canvas.begin(root.window());
        root.paint(canvas);
        canvas.finish();
    }
};

void page_from_nothing(benchmark::State& state) {
    Page page;
    for (auto _ : state) {
        page.root.clear();
        page.fill();
        page.tree.frame();
        page.draw();
    }
    state.counters["draw calls"] = page.canvas.calls();
}

void page_without_drawing(benchmark::State& state) {
    Page page;
    for (auto _ : state) {
        page.root.clear();
        page.fill();
        page.tree.frame();
    }
}

void drawing_alone(benchmark::State& state) {
    Page page;
    for (auto _ : state)
        page.draw();
}

// The same without the graphics card, which on a machine without one is the processor again.
void collecting_alone(benchmark::State& state) {
    Page page;
    for (auto _ : state) {
        page.canvas.begin(page.root.window());
        page.root.paint(page.canvas);
    }
}

void one_caption(benchmark::State& state) {
    Page page;
    CountingLabel::arranged = 0;
    int i = 0;
    for (auto _ : state) {
        // A short and a longer text take turns, so no pass sets the text that is already there:
        // odd passes give the short one, even ones the longer.
        page.label->set_text(++i % 2 ? "Нож" : "Бинт × 12");
        page.tree.frame();
    }
    // Divided by the passes: 1 means that a new caption has one label placed, 300 would mean the
    // whole page.
    state.counters["labels placed"] = benchmark::Counter(CountingLabel::arranged, benchmark::Counter::kAvgIterations);
}

void nothing_changed(benchmark::State& state) {
    Page page;
    CountingLabel::arranged = 0;
    // Taken after the page's first frame, so that building the page does not count as a change.
    const uint64_t changes = picture_changes();
    for (auto _ : state)
        page.tree.frame();
    // A plain sum, not divided by the passes, so that even a single placing among thousands of
    // frames shows.
    state.counters["labels placed"] = CountingLabel::arranged;
    // A frame is drawn only after a change.
    state.counters["changes seen"] = static_cast<double>(picture_changes() - changes);
}

// A list of thousands of rows, of which a dozen are seen.
void long_list(benchmark::State& state) {
    Page page;
    page.root.clear();
    auto* scroll = page.root.add<Scroll>();
    scroll->fill_parent();
    auto* column = scroll->add<Column>();
    for (int i = 0; i < 3000; i++) {
        auto* row = column->add<Panel>()->add<Row>();
        row->add<Label>(worded("Бинт × %d", i))->set_stretch(1);
        row->add<Label>("0.05 кг");
        row->add<Button>("Взять");
    }
    // The rows get their places here, before the list is scrolled. No frame is run in the loop,
    // which times the painting alone.
    page.tree.frame();
    scroll->set_offset({0, 60'000});
    for (auto _ : state) {
        page.canvas.begin(page.root.window());
        page.root.paint(page.canvas);
    }
}

BENCHMARK(page_from_nothing)->Unit(benchmark::kMillisecond);
BENCHMARK(page_without_drawing)->Unit(benchmark::kMillisecond);
BENCHMARK(drawing_alone)->Unit(benchmark::kMillisecond);
BENCHMARK(collecting_alone)->Unit(benchmark::kMillisecond);
BENCHMARK(long_list)->Unit(benchmark::kMillisecond);
BENCHMARK(one_caption)->Unit(benchmark::kMicrosecond);
BENCHMARK(nothing_changed)->Unit(benchmark::kMicrosecond);

}
