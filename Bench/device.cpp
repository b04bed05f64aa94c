// A profile of the field, in which only the character has moved, on its way through the device: on the home screen and
// on a page; beside it, one in which something was earned.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "Bench/worked.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/json.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Platform/Scene/work.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Networking/social_service.h"
#include "Systems/UI/read_ahead.h"
#include "Systems/UI/ui_theme.h"
#include "Tests/Data/Models/whole_profile.h"

namespace {

struct Device {
    Tree tree{make<WindowSurface>(Window::unseen({1600, 900}))};
    landscape_screen* screen;
    Value profile;
    // How long it took to come up, in milliseconds.
    double coming = 0;

    // With a channel to other people, if there is one.
    explicit Device(const char* page, bool online = false, Value whose = whole_profile()) : profile(std::move(whose)) {
        tree.root().add<Control>();
        static_cast<WindowSurface&>(tree.root()).set_theme(FieldTheme::create());
        profile.set({"adventure", "encounter"}, Value());
        auto made = make<landscape_screen>();
        made->profile = profile;
        made->initial_tab = page;
        if (online)
            made->social_service = tree.root().add<social_service>();
        const double before = worked();
        screen = tree.root().add(std::move(made));
        screen->fill_parent();
        tree.frame();
        coming = worked() - before;
        for (int frame = 0; frame < 2; frame++)
            tree.frame();
    }
};

void moved(benchmark::State& state, const char* page) {
    Device device(page);
    double x = 400;
    int layouts = 0;
    device.tree.layout.connect(device.screen, [&layouts] { layouts++; });
    for (auto _ : state) {
        state.PauseTiming();
        device.profile.set({"travel", "cordon", "point"}, Value::list({x += 0.25, 900}));
        state.ResumeTiming();
        device.screen->update_profile(device.profile);
    }
    device.tree.frame();
    state.counters["layouts"] = layouts;
}

// A look-up of the social channel in which people have only walked, with all that it costs without a page about them
// ("statistics") and with one.
void walked(benchmark::State& state, const char* page) {
    Device device(page, true);
    Value players = Value::list(), lines = Value::list();
    for (int i = 0; i < 24; i++)
        players.add(Value::record({{"id", std::to_string(i)},
                                   {"name", "Сосед " + std::to_string(i)},
                                   {"level", i},
                                   {"online", true},
                                   {"map_id", "razdolye"},
                                   {"equipment", device.profile["equipment"]}}));
    for (int i = 0; i < 100; i++)
        lines.add(Value::record({{"name", "Сосед"}, {"text", "Кто на заставу?"}, {"at", i}}));
    const Value members = Value::list({players[0], players[1], players[2], players[3], players[4]});
    Value answer = Value::record({{"social", Value::record({{"self", players[0]},
                                                            {"friends", players},
                                                            {"group", Value::record({{"leader", "0"}})},
                                                            {"chat", lines}})}});
    double x = 400;
    int layouts = 0;
    const auto walk = [&] {
        for (size_t i = 0; i < players.size(); i++)
            players.set({i, "field", "point"}, Value::list({x += 0.25, 900}));
        answer.set({"social", "players"}, players);
        answer.set({"social", "group", "members"}, members);
        answer.set({"social", "server_time"}, x);
    };
    walk();
    device.screen->social_service->pretend(answer);
    device.tree.frame();
    device.tree.layout.connect(device.screen, [&layouts] { layouts++; });
    for (auto _ : state) {
        state.PauseTiming();
        walk();
        state.ResumeTiming();
        device.screen->social_service->pretend(answer);
    }
    device.tree.frame();
    state.counters["layouts"] = layouts;
}

// The market's list, which comes every few seconds and brings nothing new.
void market_told_again(benchmark::State& state) {
    Device device("auction", true);
    Value lots = Value::list();
    for (int i = 0; i < 30; i++)
        lots.add(Value::record({{"id", std::to_string(i)},
                                {"item", device.profile["inventory"][i % 3]},
                                {"seller", "2"},
                                {"name", "Сосед"},
                                {"price", 100},
                                {"unit_price", 100},
                                {"expires", 1e9}}));
    const std::string market = json::write(Value::record({{"offset", 0},
                                                          {"category", ""},
                                                          {"mine", false},
                                                          {"listings", lots},
                                                          {"more", true},
                                                          {"balance", 500},
                                                          {"inventory", device.profile["inventory"]},
                                                          {"self", "1"},
                                                          {"server_time", 1e8}}));
    const auto answer = [&market] {
        return Value::record({{"action", "auction_list"}, {"market", *json::read(market)}});
    };
    device.screen->social_service->response.emit(answer());
    device.tree.frame();
    int layouts = 0;
    device.tree.layout.connect(device.screen, [&layouts] { layouts++; });
    for (auto _ : state) {
        state.PauseTiming();
        const Value again = answer();
        state.ResumeTiming();
        device.screen->social_service->response.emit(again);
    }
    device.tree.frame();
    state.counters["layouts"] = layouts;
}

// From the press to the first picture.
void opened(benchmark::State& state, const char* page) {
    Device device("device");
    for (auto _ : state) {
        device.screen->select_tab(page);
        device.tree.frame();
        state.PauseTiming();
        device.screen->select_tab("device");
        device.tree.frame();
        state.ResumeTiming();
    }
}

// Until nothing is read beside the frames any more.
void rest(Tree& tree) {
    for (int quiet = 0; quiet < 5; quiet = Labour::any() ? 0 : quiet + 1) {
        tree.frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(4));
    }
}

// Somebody enters the world, and opens pages that he has never seen: the longest frame of each, drawn.
void opened_first(benchmark::State& state) {
    {
        Tree worlds(make<WindowSurface>(Window::unseen({1600, 900})));
        worlds.root().run(read_ahead::device);
        rest(worlds);
    }
    Device device("map", false, starter_profile::make("p1", "Ходок", 5400));
    state.counters["enter"] = device.coming;
    while (device.screen->field_loading())
        rest(device.tree);
    Canvas canvas;
    const auto longest = [&](const char* page) {
        double most = 0;
        for (int frame = 0; frame < 8; frame++) {
            const double before = worked();
            if (frame == 0)
                device.screen->select_tab(page);
            device.tree.frame();
            canvas.begin(WindowSurface::current()->window());
            WindowSurface::current()->paint(canvas);
            canvas.finish();
            most = std::max(most, worked() - before);
        }
        return most;
    };
    longest("statistics");
    for ([[maybe_unused]] const auto& _ : state)
        for (const char* page : {"device", "character", "black_market", "achievements", "talents", "battle_pass",
                                 "navigator", "quests", "phone", "encyclopedia", "craft", "stats", "reputation"})
            state.counters[page] = longest(page);
}

void earned(benchmark::State& state) {
    Device device("device");
    int64_t rubles = 1000;
    for (auto _ : state) {
        state.PauseTiming();
        device.profile.set("rubles", ++rubles);
        state.ResumeTiming();
        device.screen->update_profile(device.profile);
    }
}

// A list of 500 rows that is shown again, with the same one chosen.
void rows_shown_again(benchmark::State& state) {
    Device device("device");
    auto* column = device.tree.root().add<Column>();
    for (int row = 0; row < 500; row++)
        column->add<Button>("Бинт");
    const auto show = [column] {
        int row = 0;
        for (Node* button : column->children())
            FieldTheme::list_row(static_cast<Button&>(*button), row++ == 7, 5);
    };
    show();
    for (auto _ : state)
        show();
}

}

BENCHMARK(rows_shown_again)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, home_screen, "device")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, character, "character")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, quests, "quests")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, talents, "talents")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, stats, "stats")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, reputation, "reputation")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, achievements, "achievements")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, encyclopedia, "encyclopedia")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(moved, battle_pass, "battle_pass")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(walked, statistics, "statistics")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(walked, character, "character")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(walked, phone, "phone")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(walked, chat, "chat")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(walked, mail, "mail")->Unit(benchmark::kMicrosecond);
BENCHMARK(market_told_again)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(opened, character, "character")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(opened, quests, "quests")->Unit(benchmark::kMillisecond);
BENCHMARK(opened_first)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(earned)->Unit(benchmark::kMicrosecond);
