// Shows the 3D places of one map without a server: see retro_preview.h for its arguments.
//
//     build/preview --map=razdolye
//     build/preview --map=razdolye --shots=DIR [--night] [--weather=rain] [--size=1600x900]
//
// Or draws written moments of the field into pictures, all or some:
//
//     build/preview --moments=DIR [--only=pack,camp] [--pc-controls] [--size=1600x900]
//
// Or takes the pictures anew that the game shows of its places, all or some:
//
//     build/preview --views=. [--only=razdolye]
#include "Data/Models/game_data.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/log.h"
#include "Platform/Device/system_services.h"
#include "Platform/Scene/tree.h"
#include "Platform/Sound/speakers.h"
#include "Systems/Retro/Preview/retro_preview.h"
#include "Systems/UI/ui_theme.h"
#include "Tools/preview/moments.h"
#include "Tools/preview/views.h"

int main(int count, char** arguments) {
    system_services::start(count, arguments);
    game_data::leave_packs_alone();
    const std::string moments = system_services::argument("moments"), views = system_services::argument("views");
    const bool tour = system_services::has_argument("shots") || !moments.empty() || !views.empty();
    std::string error;
    const Size size = system_services::size_argument("size", {1600, 900});
    std::unique_ptr<Window> window = tour ? Window::unseen(size) : Window::open("Предпросмотр", size, &error);
    if (!window) {
        tell("no window: " + error);
        return 1;
    }
    // A tour needs no real time, and begins at the same one in each run.
    if (tour) {
        Clock::hold();
        Clock::move(60 - Clock::now());
    } else {
        speakers::open();
    }
    Tree tree(make<WindowSurface>(std::move(window)));
    WindowSurface::current()->set_theme(FieldTheme::create());
    if (!moments.empty()) {
        draw_moments(moments, system_services::argument("only"));
        return 0;
    }
    if (!views.empty())
        return take_views(tree, views, system_services::argument("only")) ? 0 : 1;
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
