// Thirty characters play the world as it is defined, by the real rules and with plain habits, up to level 35:
//
//     build/bench/evening               the medians of all, beside the goals
//     build/bench/evening --diary=3     also each task, purchase and death of the third
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Bench/Evening/habits.h"
#include "Bench/Evening/wanderer.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/reputation_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

namespace {

constexpr int CHARACTERS = 30;
constexpr int64_t GOAL = 35;

using Characters = std::vector<Memories>;

double median(const Characters& characters, const std::function<double(const Memories&)>& of) {
    std::vector<double> values;
    for (const Memories& memories : characters)
        values.push_back(of(memories));
    std::ranges::sort(values);
    return values[values.size() / 2];
}

double longest_pause(const Memories& memories, double until) {
    double last = 0, longest = 0;
    for (const double at : memories.tasks)
        if (at <= until) {
            longest = std::max(longest, at - last);
            last = at;
        }
    return std::max(longest, until - last);
}

std::string idle_levels(const Characters& characters) {
    std::string found;
    for (int64_t level = 1; level < GOAL; level++) {
        const auto is_idle = [&](const Memories& its) { return !its.busy_levels.contains(level); };
        if (2 * std::ranges::count_if(characters, is_idle) > CHARACTERS)
            found += " " + std::to_string(level);
    }
    return found.empty() ? "none" : found;
}

// Whether the last words of a task name somebody who has one for him soon, in any case of the name.
bool names_next(const Value& quest) {
    std::string words;
    for (const Value& stage : quest["stages"].items())
        for (const Value& line : stage["farewell"].items())
            words += text::lower(line["text"].view());
    return std::ranges::any_of(campaign_model::data()["quests"].items(), [&](const Value& next) {
        constexpr int64_t SOON = 3;
        const int64_t later = next["level"].whole() - quest["level"].whole();
        if (next["id"] == quest["id"] || later < 0 || later > SOON)
            return false;
        if (next["npc"] == quest["npc"])
            return true;
        const std::string name = text::lower(campaign_model::data()["npcs"][next["npc"].view()]["name"].view());
        return std::ranges::any_of(text::split(name, " "), [&](std::string_view word) {
            const size_t letters = text::length(word);
            return letters > 3 && words.find(text::first(word, std::max<size_t>(3, letters - 2))) != std::string::npos;
        });
    });
}

// Rubles for the shards of somebody who leaves out no anomaly of his sector.
double shards_of_an_hour(int64_t level) {
    const Value& rules = game_data::parsed("anomalies.json");
    int64_t tier = 1;
    for (const Value& row : rules["tiers"].items())
        if (row[0].whole() <= level)
            tier = row[1].whole();
    double rubles = 0;
    for (const Entry& kind : rules["shards"].entries()) {
        const std::string shard = worded("shard_%s_%d", kind.value[0].text(), tier);
        double price = 0;
        for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items())
            price = std::max(price, merchant_model::quoted_price(merchant["id"].view(), shard, 0));
        rubles += price * rules["hunt"]["shards"].real() * rules["slots_per_kind"].real();
    }
    return rubles * 3600 / rules["cycle_seconds"].real();
}

void print(const Characters& characters) {
    const auto after = [&](int hour, auto field) {
        return median(characters, [&](const Memories& its) {
            return hour <= int(its.hours.size()) ? double(its.hours[size_t(hour - 1)].*field) : 0;
        });
    };
    const auto level = [&](int64_t wanted) {
        return median(characters, [&](const Memories& its) {
            return its.levels.contains(wanted) ? its.levels.at(wanted) / 3600 : habits::GIVES_UP / 3600;
        });
    };
    using Moment = Memories::Moment;
    std::printf("%-52s %4.0f, %.0f, %.0f   (6, 10, 15)\n", "tasks finished after 1, 2 and 3 hours",
                after(1, &Moment::tasks), after(2, &Moment::tasks), after(3, &Moment::tasks));
    std::printf("%-52s %4.0f min    (30)\n", "longest time without one",
                median(characters, [](const Memories& its) { return longest_pause(its, 3 * 3600) / 60; }));
    std::printf("%-52s %4.0f, %.0f, %.0f   (6, 9, 11)\n", "level after 1, 2 and 3 hours", after(1, &Moment::level),
                after(2, &Moment::level), after(3, &Moment::level));
    std::printf("%-52s %4.0f %%      (33)\n", "part of the income of 3 hours that goes for cartridges",
                100 * median(characters, [](const Memories& its) { return its.cartridges_share; }));
    std::printf("%-52s %4.0f ₽\n", "left after 3 hours", after(3, &Moment::rubles));
    std::printf("%-52s %4.0f min    (15)\n", "spent waiting for wounds to heal, in 3 hours",
                median(characters, [](const Memories& its) { return its.waited_early / 60; }));
    std::printf("%-52s %4.0f        (1 at most)\n", "deaths in 3 hours", median(characters, [](const Memories& its) {
                    return double(std::ranges::count_if(its.deaths, [](double at) { return at < 3 * 3600; }));
                }));
    std::printf("%-52s %4.1f h; %.1f h   (7; 25 to 30)\n", "level 20; level 35", level(20), level(GOAL));
    for (const auto& [boss, task] : {std::pair("izbushka_1376", "turn_to_me"), std::pair("kolos_773", "harvest_plan"),
                                     std::pair("uley_hypernet", "lights_out")}) {
        const auto of = [&](auto field) {
            return median(characters, [&](const Memories& its) {
                return its.bosses.contains(boss) ? double(its.bosses.at(boss).*field) : 0;
            });
        };
        std::printf(
            "%-52s level %.0f, %.1f min, %.0f ₽ of %lld\n",
            (std::string(campaign_model::boss_name(boss)) + ": level, time, cartridges of the task's pay").c_str(),
            of(&Memories::Boss::level), of(&Memories::Boss::seconds) / 60, of(&Memories::Boss::cartridges),
            static_cast<long long>(campaign_model::quest(task)["rubles"].whole()));
    }
    for (size_t i = 0; i < 3; i++) {
        const auto hourly = [&](auto way) {
            return median(characters, [&](const Memories& its) { return (its.stretches[i].*way).hourly(); });
        };
        std::printf("%-52s %4.0f; %.0f; %.0f ₽   (none ten times the next)\n",
                    worded("an hour of tasks; anomalies; hunting, from level %d", std::max<size_t>(1, 10 * i)).c_str(),
                    hourly(&Memories::Stretch::tasks), shards_of_an_hour(int64_t(10 * i + 5)),
                    hourly(&Memories::Stretch::hunting));
    }
    // Tasks earn their points with whoever gives them, each ruble of trade its share with the merchant.
    const Value& trust = reputation_model::rules();
    std::printf("%-52s %4.0f; %.0f\n", "trust by tasks; by trade, of all people together",
                median(characters,
                       [&](const Memories& its) { return double(its.tasks.size()) * trust["quest_points"].real(); }),
                median(characters, [&](const Memories& its) {
                    double moved = its.spent.at("all") - its.earned.at("tasks");
                    for (const auto& [what, amount] : its.earned)
                        moved += amount;
                    return moved / trust["rubles_per_trade_point"].real();
                }));
    std::printf("%-52s %4.0f %%; %.0f %%   (30 to 80)\n", "what an evening wears off a coat; repairs, of all income",
                median(characters,
                       [](const Memories& its) {
                           // Whoever has given up on the way wore it until then.
                           const double hours =
                               (its.levels.contains(GOAL) ? its.levels.at(GOAL) : habits::GIVES_UP) / 3600;
                           return its.coat_worn / hours * 3;
                       }),
                median(characters, [](const Memories& its) {
                    double income = 1;
                    for (const auto& [what, amount] : its.earned)
                        income += amount;
                    return 100 * (its.spent.contains("repairs") ? its.spent.at("repairs") : 0) / income;
                }));
    std::printf("%-52s %4.0f        (0)\n", "things that wore to pieces",
                median(characters, [](const Memories& its) { return double(its.ruined); }));
    std::printf("%-52s %s        (none)\n", "levels at which nobody wants anything of most",
                idle_levels(characters).c_str());
    const Value& quests = campaign_model::data()["quests"];
    std::printf("%-52s %4ld of %zu (all but the last)\n", "tasks whose last words name who waits next",
                std::ranges::count_if(quests.items(), names_next), quests.size());
    std::printf("%-52s %4.0f\n", "tasks in all",
                median(characters, [](const Memories& its) { return double(its.tasks.size()); }));
}

}

int main(int count, char** arguments) {
    game_data::leave_packs_alone();
    int diary = 0;
    for (int i = 1; i < count; i++)
        if (std::strncmp(arguments[i], "--diary=", 8) == 0)
            diary = std::atoi(arguments[i] + 8);
    Characters characters;
    for (int i = 1; i <= CHARACTERS; i++) {
        Wanderer wanderer(static_cast<uint64_t>(i));
        wanderer.play(GOAL);
        characters.push_back(wanderer.memories());
    }
    if (diary >= 1 && diary <= CHARACTERS)
        for (const std::string& line : characters[size_t(diary - 1)].diary)
            std::printf("%s\n", line.c_str());
    print(characters);
    return 0;
}
