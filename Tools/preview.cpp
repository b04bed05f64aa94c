// Shows the 3D places of one map without a server: see retro_preview.h for its arguments.
//
//     build/preview --map=razdolye
//     build/preview --map=razdolye --shots=DIR [--night] [--weather=rain] [--size=1600x900]
#include <cstdio>

#include "Platform/Core/clock.h"
#include "Platform/Core/log.h"
#include "Platform/Device/system_services.h"
#include "Platform/Scene/tree.h"
#include "Systems/Retro/retro_preview.h"

namespace {

Size wanted_size() {
    int width = 0, height = 0;
    const std::string size = system_services::argument("size");
    if (std::sscanf(size.c_str(), "%dx%d", &width, &height) == 2 && width > 0 && height > 0)
        return Size(width, height);
    return {1600, 900};
}

}

int main(int count, char** arguments) {
    system_services::start(count, arguments);
    const bool tour = system_services::has_argument("shots");
    std::string error;
    std::unique_ptr<Window> window =
        tour ? Window::unseen(wanted_size()) : Window::open("Предпросмотр", wanted_size(), &error);
    if (!window) {
        tell("no window: " + error);
        return 1;
    }
    // A tour needs no real time.
    if (tour)
        Clock::hold();
    Tree tree(make<WindowSurface>(std::move(window)));
    tree.root().add<retro_preview>()->fill_parent();
    tree.noticed.connect(&tree.root(), [](Notice notice) {
        if (notice == Notice::close)
            system_services::quit();
    });
    while (!system_services::quitting()) {
        if (tour)
            Clock::move(1.0 / 30);
        tree.frame();
    }
    return system_services::finish();
}
