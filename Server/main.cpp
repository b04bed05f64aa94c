// The game server as a program.
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <thread>

#include "Data/Models/game_data.h"
#include "Platform/Core/json.h"
#include "Platform/Files/user_files.h"
#include "Server/Progress/season.h"
#include "Server/Worlds/content.h"
#include "Server/game_server.h"

#ifdef __GLIBC__
#include <malloc.h>
#include <sys/mman.h>
#endif

namespace {

constexpr int USUAL_PORT = 8080;

constexpr const char* HELP =
    R"(    --port=8080       0 picks a free one; the first line that it prints is its address, or "running" and the address
                      of the one that already serves the same world
    --data=DIR        its world and the mail that it sends
    --address=        where others may reach it, 0.0.0.0 for all of the home network; without it only this machine can
    --seats=          in every world, in place of the usual number
    --without-codes   accounts need no mailed codes
    --show-mail       letters to players also go to standard error
    --packed          answers are packed for this machine, too
    --testing         opens /test: see Frame/testing.h
    --fault={...}     a rule of Frame/faults.h, as often as you like
)";

// In small pages, one by one, the system hands memory out so slowly that a fresh server, with all players back at once,
// would spend a third of its time waiting for it. Only what is used counts.
void ask_for_large_pages() {
#ifdef __GLIBC__
    constexpr int MOST = 512 << 20, PAGE = 2 << 20;
    mallopt(M_TOP_PAD, MOST);
    mallopt(M_TRIM_THRESHOLD, MOST);
    mallopt(M_MMAP_THRESHOLD, 16 * PAGE);
    char* const before = static_cast<char*>(sbrk(0));
    void* volatile something = std::malloc(PAGE);
    std::free(something);
    char* const first = before + (PAGE - reinterpret_cast<uintptr_t>(before) % PAGE);
    if (char* const end = static_cast<char*>(sbrk(0)); end > first)
        madvise(first, static_cast<size_t>(end - first), MADV_HUGEPAGE);
#endif
}

bool read_argument(std::string_view argument, game_settings& settings, Value& faults) {
    const size_t equals = std::min(argument.find('='), argument.size());
    const std::string_view name = argument.substr(0, equals);
    const std::string value(argument.substr(std::min(equals + 1, argument.size())));
    const Value number = json::read(value).value_or(Value());
    if (name == "--port" && number.is_whole(0, 65535))
        settings.port = static_cast<int>(number.whole());
    else if (name == "--data")
        settings.data = value;
    else if (name == "--address")
        settings.address = value;
    else if (name == "--seats" && number.is_whole())
        settings.capacity = number.whole();
    else if (name == "--without-codes")
        settings.codes = false;
    else if (name == "--show-mail")
        settings.shows_mail = true;
    else if (name == "--packed")
        settings.packs = true;
    else if (name == "--testing")
        settings.testing = true;
    else if (name == "--fault")
        faults.add(json::read(value).value_or(Value()));
    else
        return false;
    return true;
}

}

int main(int count, char** arguments) {
    ask_for_large_pages();
    game_settings settings;
    Value faults = Value::list();
    settings.port = USUAL_PORT;
    for (int i = 1; i < count; i++) {
        if (!read_argument(arguments[i], settings, faults)) {
            const bool asks = arguments[i] == std::string_view("--help");
            if (!asks)
                std::fprintf(stderr, "This argument makes no sense: %s\n", arguments[i]);
            std::fputs(HELP, asks ? stdout : stderr);
            return asks ? 0 : 2;
        }
    }

    // Both ask for a clean end. They are taken by a thread that does nothing else.
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGTERM);
    sigaddset(&ends, SIGINT);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    std::signal(SIGPIPE, SIG_IGN);

    // Mail and passwords are nobody else's on this machine.
    umask(077);
    // A content pack that lies over the client's definitions is none of the server's.
    if (settings.data.empty())
        settings.data = user_files::place("server");
    user_files::set_folder(settings.data);
    settings.data = user_files::folder();
    content::adopt(settings.data);
    if (!game_data::are_whole())
        return 1;
    season::remember();

    game_server server(std::move(settings));
    if (!server.open()) {
        if (!server.running_there().empty())
            std::printf("running %s\n", server.running_there().c_str());
        return 1;
    }
    if (server.arrange(Value::record({{"faults", faults}})).has("error")) {
        std::fprintf(stderr, "A fault makes no sense.\n");
        return 2;
    }
    std::printf("%s\n", server.address().c_str());
    std::fflush(stdout);
    std::thread([&server, ends] {
        int signal = 0;
        sigwait(&ends, &signal);
        server.stop();
    }).detach();
    server.run();
    return 0;
}
