// The game.
#include <cstdio>

#include "Platform/Core/log.h"
#include "Platform/Device/system_services.h"
#include "Platform/Files/user_files.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Platform/Sound/speakers.h"
#include "Systems/Menu/boot.h"
#include "Systems/Menu/release.h"
#include "Systems/Updates/client_patches.h"

// Printed exactly as written, so the indentation and line breaks inside the raw string are part of
// the output.
constexpr const char* HELP = R"(    --pc-controls       keyboard and mouse
    --user-data=DIR     keeps settings and the remembered login there
Builds for developers also take:
    --server=ADDRESS    plays on that server
    --phone             behaves like a phone
    --local-mail        tells newcomers that letters arrive in the terminal
)";

int main(int count, char** arguments) {
    system_services::start(count, arguments);
    if (system_services::has_argument("help"))
        return std::fputs(HELP, stdout) < 0;
    // Done before updates, window and sound start, so none of them runs with the old folder. An
    // empty argument leaves the folder as it is.
    if (const std::string folder = system_services::argument("user-data"); !folder.empty())
        user_files::set_folder(folder);
    if (!client_patches::start()) {
        system_services::message_box(release::NAME,
                                     "Не удалось применить обновление. Запустите игру снова для восстановления.");
        return 1;
    }
    std::string error;
    std::unique_ptr<Window> window = Window::open(release::NAME, {1600, 900}, &error);
    // A missing display gets its own message. Any other failure also puts the reason from
    // Window::open into the log.
    if (!window && !system_services::has_display()) {
        system_services::message_box(release::NAME, "Здесь нет экрана, на котором можно играть.");
        return 1;
    }
    if (!window) {
        tell("no window: " + error);
        system_services::message_box(release::NAME, "Не удалось открыть окно игры. Обновите драйвер видеокарты.");
        return 1;
    }
    Tree tree(make<WindowSurface>(std::move(window)));
    // Closing only asks to quit: the loop below notices it once the current frame is done, and
    // finish() still gives the exit code.
    tree.noticed.connect(&tree.root(), [](Notice notice) {
        if (notice == Notice::close)
            system_services::quit();
    });
    speakers::open();
    boot::start();
    while (!system_services::quitting())
        tree.frame();
    return system_services::finish();
}
