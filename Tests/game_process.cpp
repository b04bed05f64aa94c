#include "Tests/game_process.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include <utility>

GameProcess::GameProcess(std::vector<std::string> arguments) {
    const bool has_port =
        std::ranges::any_of(arguments, [](const std::string& one) { return one.starts_with("--port="); });
    if (!has_port)
        arguments.push_back("--port=0");
    std::vector<char*> words = {const_cast<char*>(GAME_SERVER)};
    for (std::string& argument : arguments)
        words.push_back(argument.data());
    words.push_back(nullptr);

    int ends[2];
    if (pipe(ends) != 0)
        return;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&actions, ends[0]);
    if (posix_spawn(&_process, GAME_SERVER, &actions, nullptr, words.data(), environ) != 0)
        _process = 0;
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    // Its first line is the address.
    for (char letter; read(ends[0], &letter, 1) == 1 && letter != '\n';)
        address += letter;
    close(ends[0]);
}

GameProcess::~GameProcess() {
    kill();
}

void GameProcess::kill() {
    _end(SIGKILL);
}

int GameProcess::finish() {
    return _end(SIGTERM);
}

double GameProcess::worked() const {
    std::ifstream file("/proc/" + std::to_string(_process) + "/stat");
    std::string field;
    double ticks = 0;
    // Its own and the system's on its behalf.
    for (int i = 1; i <= 15 && file >> field; i++)
        if (i >= 14)
            ticks += std::atof(field.c_str());
    return ticks / static_cast<double>(sysconf(_SC_CLK_TCK));
}

int GameProcess::_end(int signal) {
    const pid_t process = std::exchange(_process, 0);
    int status = 0;
    if (process == 0 || ::kill(process, signal) != 0 || waitpid(process, &status, 0) != process)
        return -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
