// The server's list of lots, with as many on sale as in a busy world.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "Data/Models/item_catalog.h"
#include "Platform/Core/random.h"
#include "Server/Social/bots.h"
#include "Server/Social/market.h"
#include "Server/Social/social.h"

namespace {

// Times one request for the list of lots in a world that was filled beforehand. The fixture opens
// a database in a folder of its own, makes the person who asks, settles the bots, puts the lots on
// sale in their names and commits. `listed` then sends the same wish through `social::perform`
// again and again.
constexpr int LOTS = 1000;
constexpr const char* WORLD = "w1";

struct Market {
    // Random, so that two runs don't share a database. It stands before `all`, which is made from
    // it.
    const std::string folder = std::filesystem::temp_directory_path() / ("market_" + random_hex(8));
    game all{{.data = folder}};
    character* who;

    Market() {
        std::filesystem::create_directories(folder);
        all.kept.open(folder + "/world.sqlite");
        who = all.people.make(0, WORLD, "Анна", all.now(), 0);
        bots::settle(all, WORLD);
        const std::vector<std::string> people = bots::everybody(WORLD);
        // Sellers take turns. Every 20th lot is a "sks", 50 of the 1000, and prices go from 100 to
        // 1099.
        for (int i = 0; i < LOTS; i++)
            market::list(all, people[i % people.size()], WORLD,
                         item_catalog::make_instance(i % 20 ? "fish_pike" : "sks", random_hex(8)), 100 + i,
                         all.now() + 1e6, 0);
        all.kept.commit();
    }
    ~Market() { std::filesystem::remove_all(folder); }
};

void listed(benchmark::State& state, const char* wish) {
    Market market;
    for (auto _ : state)
        if (social::perform(market.all, *market.who, "auction_list", "", wish))
            state.SkipWithError("nothing is listed");
}

}

BENCHMARK_CAPTURE(listed, all, R"({"category": "", "mine": false, "offset": 0})")->Unit(benchmark::kMicrosecond);
// Of 1000 lots, ten lie from offset 990 on.
BENCHMARK_CAPTURE(listed, last_page, R"({"category": "", "mine": false, "offset": 990})")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(listed, weapons, R"({"category": "weapons", "mine": false, "offset": 0})")
    ->Unit(benchmark::kMicrosecond);
