// crowd.cpp
// So many players at once on one game server, each with a session like the real one:
//
//     build/bench/crowd --clients=200 --seconds=60 --kills=2
//     build/bench/crowd --fights=1 --kills=2
//
// Starts a server of its own on this machine and ends with it. Prints how long answers took, and every answer that was
// wrong or lost; `--kills` kills the server so many times on the way and starts it again.
#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <thread>

#include "Bench/Crowd/player.h"
#include "Platform/Files/user_files.h"
#include "Platform/Scene/tree.h"
#include "Tests/game_process.h"

namespace {

int number(int count, char** arguments, std::string_view name, int otherwise) {
    for (int i = 1; i < count; i++)
        if (const std::string_view argument = arguments[i]; argument.starts_with(name))
            return std::atoi(arguments[i] + name.size());
    return otherwise;
}

void print(Score& score) {
    size_t answers = 0;
    for (auto& [name, times] : score.times) {
        std::ranges::sort(times);
        const auto at = [&](double share) {
            return 1000 * times[static_cast<size_t>(share * static_cast<double>(times.size() - 1))];
        };
        std::printf("%-10s %7zu answers   median %6.2f ms   99%% %7.2f ms   worst %7.2f ms\n", name.c_str(),
                    times.size(), at(0.5), at(0.99), at(1));
        answers += times.size();
    }
    for (const auto& [what, times] : score.faults)
        std::printf("%d times: %s\n", times, what.c_str());
    std::printf("%zu answers, %s\n", answers, score.faults.empty() ? "no error" : "with errors");
}

}

int main(int count, char** arguments) {
    const int clients = number(count, arguments, "--clients=", 200),
              seconds = std::min(600, number(count, arguments, "--seconds=", 60)),
              kills = number(count, arguments, "--kills=", 0);
    const bool fights = number(count, arguments, "--fights=", 0) != 0;
    // Each connection takes a few.
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);

    const std::string folder = user_files::place("crowd-" + random_hex(4));
    user_files::set_folder(folder);
    std::vector<std::string> how = {"--data=" + folder + "/server", "--without-codes", "--testing"};
    auto server = std::make_unique<GameProcess>(how);
    const std::string address = server->address;
    how.push_back("--port=" + address.substr(address.rfind(':') + 1));
    Score score;
    Tree tree;
    std::vector<Player*> players;
    const auto frame = [&] {
        tree.frame();
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    };
    // A few at a time: passwords are slow on purpose.
    const double patience = Clock::now() + 60 + clients;
    int in = 0;
    while (in < clients && Clock::now() < patience) {
        in = static_cast<int>(std::ranges::count_if(players, &Player::ready));
        if (const int present = static_cast<int>(players.size()); present < clients && present < in + 4)
            players.push_back(tree.root().add<Player>(address, present, fights, score));
        frame();
    }
    std::printf("%d clients are in.\n", in);
    std::fflush(stdout);
    score.times.clear();
    for (Player* player : players)
        player->begin();

    const double start = Clock::now();
    for (int killed = 0; Clock::now() < start + seconds;) {
        frame();
        if (killed < kills && Clock::now() > start + seconds * (killed + 1.0) / (kills + 1)) {
            server->kill();
            score.troubled_until = Clock::now() + 10;
            server = std::make_unique<GameProcess>(how);
            killed++;
        }
    }
    print(score);
    if (fights)
        std::printf("%d steps were taken in peace\n", score.peaceful);
    server.reset();
    user_files::remove_tree(folder);
    return score.faults.empty() ? 0 : 1;
}
