// So many players at once on one game server, each with a session like the real one:
//
//     build/bench/crowd --clients=200 --seconds=60 --kills=2
//     build/bench/crowd --fights=1 --kills=2 --groups=5
//     build/bench/crowd --duels=1 --clients=200
//     build/bench/crowd --pest=1 --clients=50 --seconds=80
//
// Starts a server of its own on this machine and ends with it. Prints how long answers took, how much work each cost
// the server, and every answer that was wrong or lost; `--kills` kills the server so many times on the way and starts
// it again. `--pest` lets one more player do all that could slow others down, one thing after the other, and tells
// beside which of them the others waited how long. The players are spread over several processes: one couldn't keep up
// with a quick server.
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <new>
#include <thread>
#include <utility>

#include "Bench/Crowd/pest.h"
#include "Bench/Crowd/player.h"
#include "Platform/Core/json.h"
#include "Platform/Files/user_files.h"
#include "Platform/Scene/tree.h"
#include "Tests/game_process.h"

namespace {

// Whole groups and pairs.
constexpr int MOST_IN_ONE = 20;

// What they are at.
struct Plan {
    Player::Pastime pastime = Player::Pastime::strolls;
    // So many hunt together, or two fight each other.
    int groups = 1;
};

// What all processes see.
struct Common {
    std::atomic<int> in = 0;
    // 0 until all are in.
    std::atomic<double> begins = 0;
    std::atomic<double> ends = 0;
    // While a killed server starts again, nobody answers.
    std::atomic<double> troubled_until = 0;
    // What the pest does, by its place among all that he can do; -1 without one.
    std::atomic<int> plague = -1;
};

int number(int count, char** arguments, std::string_view name, int otherwise) {
    for (int i = 1; i < count; i++)
        if (const std::string_view argument = arguments[i]; argument.starts_with(name))
            return std::atoi(arguments[i] + name.size());
    return otherwise;
}

void rest() {
    std::this_thread::sleep_for(std::chrono::microseconds(500));
}

// One process of the crowd: so many players from that number on. What they have seen goes into the file.
void play(const std::string& address, int first, int clients, Plan plan, Common& common, const std::string& file) {
    user_files::set_folder(file + "-files");
    Score score;
    {
        Tree tree;
        std::vector<Player*> players;
        int in = 0;
        const auto frame = [&] {
            score.troubled_until = common.troubled_until;
            score.beside = common.plague < 0 ? "" : Pest::WAYS[static_cast<size_t>(common.plague)];
            tree.frame();
            rest();
        };
        while (common.begins == 0) {
            const auto ready = static_cast<int>(std::ranges::count_if(players, &Player::ready));
            common.in += ready - std::exchange(in, ready);
            // One after the other: passwords are slow on purpose.
            if (const auto present = static_cast<int>(players.size()); present < clients && present == in)
                players.push_back(tree.root().add<Player>(
                    address, first + present, plan.pastime, score,
                    present % plan.groups ? players[static_cast<size_t>(present - present % plan.groups)] : nullptr));
            frame();
        }
        score.times.clear();
        // One after the other, as people come.
        constexpr double APART = 0.01;
        for (size_t begun = 0; Clock::now() < common.ends; frame())
            while (begun < players.size() && Clock::now() > common.begins + (first + static_cast<int>(begun)) * APART)
                players[begun++]->begin();
    }
    user_files::write(file, json::write(score.to_value()));
}

// One more process, until all is over.
void plague(const std::string& address, const Common& common) {
    Pest pest(address);
    while (common.ends == 0 || Clock::now() < common.ends) {
        if (common.plague > 0)
            pest.go_on(static_cast<size_t>(common.plague));
        rest();
    }
}

void print(Score& score) {
    for (auto& [name, times] : score.times) {
        std::ranges::sort(times);
        const auto at = [&](double share) {
            return 1000 * times[static_cast<size_t>(share * static_cast<double>(times.size() - 1))];
        };
        std::printf("%-10s %7zu answers   median %6.2f ms   99%% %7.2f ms   worst %7.2f ms\n", name.c_str(),
                    times.size(), at(0.5), at(0.99), at(1));
    }
    for (const auto& [what, times] : score.faults)
        std::printf("%d times: %s\n", times, what.c_str());
}

}

int main(int count, char** arguments) {
    const int clients = number(count, arguments, "--clients=", 200),
              seconds = std::min(600, number(count, arguments, "--seconds=", 60)),
              kills = number(count, arguments, "--kills=", 0);
    Plan plan = {.groups = std::max(1, number(count, arguments, "--groups=", 1))};
    if (number(count, arguments, "--fights=", 0) != 0)
        plan.pastime = Player::Pastime::hunts;
    if (number(count, arguments, "--duels=", 0) != 0)
        plan = {Player::Pastime::duels, 2};
    // Each connection takes a few.
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);

    const std::string folder = user_files::place("crowd-" + random_hex(4));
    user_files::make_folder(folder);
    // More than the worlds let in, too: that is how their seats are found.
    std::vector<std::string> how = {"--data=" + folder + "/server", "--without-codes", "--testing",
                                    "--seats=" + std::to_string(clients)};
    auto server = std::make_unique<GameProcess>(how);
    const std::string address = server->address;
    how.push_back("--port=" + address.substr(address.rfind(':') + 1));
    void* const shared = mmap(nullptr, sizeof(Common), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Common& common = *new (shared) Common;
    // The clock of all begins now.
    const double patience = Clock::now() + 60 + clients;
    std::vector<std::string> seen;
    std::vector<pid_t> crowd;
    for (int first = 0; first < clients; first += MOST_IN_ONE) {
        seen.push_back(folder + "/players-" + std::to_string(first));
        crowd.push_back(fork());
        if (crowd.back() == 0) {
            play(address, first, std::min(MOST_IN_ONE, clients - first), plan, common, seen.back());
            // The server is its parent's.
            _exit(0);
        }
    }
    const bool has_pest = number(count, arguments, "--pest=", 0) != 0;
    while (common.in < clients && Clock::now() < patience)
        rest();
    if (has_pest) {
        crowd.push_back(fork());
        if (crowd.back() == 0) {
            plague(address, common);
            _exit(0);
        }
        // Meanwhile he gets in.
        std::this_thread::sleep_for(std::chrono::seconds(5));
    }
    std::printf("%d clients are in.\n", common.in.load());
    std::fflush(stdout);
    const double start = Clock::now();
    double worked = -server->worked();
    common.ends = start + seconds;
    common.begins = start;
    for (int killed = 0; Clock::now() < common.ends; rest()) {
        if (has_pest)
            common.plague = std::min(static_cast<int>(Pest::WAYS.size()) - 1,
                                     static_cast<int>((Clock::now() - start) / seconds * Pest::WAYS.size()));
        if (killed < kills && Clock::now() > start + seconds * (killed + 1.0) / (kills + 1)) {
            worked += server->worked();
            common.troubled_until = Clock::now() + 10;
            // Each of them has heard of it by then.
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            server->kill();
            server = std::make_unique<GameProcess>(how);
            killed++;
        }
    }
    worked += server->worked();

    for (const pid_t part : crowd)
        waitpid(part, nullptr, 0);
    Score score;
    for (const std::string& file : seen)
        score.add(json::read(user_files::read(file).value_or("")).value_or(Value()));
    print(score);
    size_t answers = 0;
    for (const auto& [name, times] : score.times)
        answers += times.size();
    std::printf("%zu answers, %s, %.2f ms of the server's work for each\n", answers,
                score.faults.empty() ? "no error" : "with errors", 1000 * worked / std::max<double>(1, answers));
    if (plan.pastime == Player::Pastime::hunts)
        std::printf("%d steps were taken in peace\n", score.peaceful);
    if (plan.pastime == Player::Pastime::duels)
        std::printf("%d duels were won\n", score.won / 2);
    server.reset();
    user_files::remove_tree(folder);
    return score.faults.empty() ? 0 : 1;
}
