// Shots at somebody who runs to and fro, over lines of any speed.
#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Systems/Field/remote_motion.h"
#include "Tests/Server/online_fighter.h"

namespace {

constexpr double FRAME = 0.02;

struct Shots {
    int64_t fired = 0;
    int64_t hit = 0;
};

// What comes of a minute, when every word takes so many seconds each way.
Shots fight(double delay) {
    LocalGame game;
    // Where no beast comes between them.
    Fighter anna(game, "Анна", {11500, 14900}, "predator_lands"), vera(game, "Вера", {11900, 14900}, "predator_lands");
    for (const Fighter* one : {&anna, &vera})
        one->arrange(Fighter::WANTS_IT);
    vera.arrange(R"({"set": [[["base_stats", "health"], 9000], [["health"], 9000]]})");
    std::multimap<double, std::function<void()>> due;
    const auto later = [&](double seconds, std::function<void()> what) { due.emplace(Clock::now() + seconds, what); };
    remote_motion seen;
    double asks = 0, steps = 0, shoots = Clock::now() + 3;
    int ran = 0;
    const double begin = Clock::now();
    while (Clock::now() < begin + 60) {
        Clock::move(FRAME);
        const double now = Clock::now();
        while (!due.empty() && due.begin()->first <= now)
            due.extract(due.begin()).mapped()();
        seen.advance(FRAME);
        if (now >= steps) {
            steps = now + 0.2;
            // Across her line of fire, and back.
            vera.move(ran++ / 6 % 2 ? 0 : 4, false, 0, 0.2);
        }
        if (now >= asks) {
            // The next question follows the answer.
            asks = now + 2 * delay + 0.3;
            later(delay, [&] {
                const Value field = rows::find(anna.look()["players"], "id", vera.id)["field"];
                later(delay, [&, field] { seen.receive(field); });
            });
        }
        if (now >= shoots) {
            shoots = now + 1.3;
            const double aim = (seen.point() - anna.point()).angle();
            later(delay, [&, aim] {
                if (anna.profile["travel"]["cordon"]["weapon"]["rounds"].whole() < 2)
                    anna.ask("cordon_reload");
                for (const bool held : {true, false})
                    anna.ask("cordon_fire", Value::record({{"held", held}, {"aim", aim}, {"ads", true}}));
            });
        }
    }
    return {anna.profile["travel"]["cordon"]["shot_id"].whole(), anna.profile["pvp"]["hit"]["seq"].whole()};
}

}

TEST(shots_at_people, meet_them_where_they_were_seen) {
    Clock::hold();
    for (const double delay : {0.0, 0.1, 0.3, 1.0}) {
        const Shots shots = fight(delay);
        EXPECT_GT(shots.fired, 20) << delay;
        EXPECT_EQ(shots.hit, shots.fired) << delay;
    }
}
