#include "Systems/UI/read_ahead.h"

#include "Platform/Picture/picture.h"
#include "Platform/Scene/work.h"
#include "Systems/UI/chrome_palette.h"

namespace {

constexpr const char* ICONS[] = {"Data/Art/UI/Atmosphere/navigation.png", "Data/Art/UI/Atmosphere/equipment_icons.png",
                                 "Data/Art/BlackMarket/icons.png", "Data/Art/Equipment/night_vision.png"};
constexpr const char* DEVICE[] = {"Data/Art/Retro/ui/os/wallpaper.png", "Data/Art/Retro/ui/vovezev.png"};
constexpr const char* PAGES[] = {"Data/Art/Retro/ui/kit/character_backdrop.png",
                                 "Data/Art/BlackMarket/frames.png",
                                 "Data/Art/BlackMarket/products.png",
                                 "Data/Art/BlackMarket/smuggler_pixel.png",
                                 "Data/Art/Boosters/tramplin.png",
                                 "Data/Art/Retro/ui/gang/look_dacha.png",
                                 "Data/Art/Retro/ui/gang/look_cinema.png",
                                 "Data/Art/Retro/ui/gang/look_reactor.png",
                                 "Data/Art/Achievements/atlas.png",
                                 "Data/Art/Talents/hockey_perks_atlas.png",
                                 "Data/Art/BattlePass/linza_operator.png",
                                 "Data/Art/World/tverdyn_overview.png",
                                 "Data/Art/World/siberia_overview.png",
                                 "Data/Art/World/aurora_overview.png",
                                 "Data/Art/World/soyuz_overview.png",
                                 "Data/Art/World/soyuz_south.png",
                                 "Data/Art/UI/Atmosphere/panel.png"};

Task<> read(std::string path) {
    if (!Picture::exists(path) || Picture::holds(path))
        co_return;
    std::vector<Image> sizes = co_await work(read_with_smaller, path);
    Picture::keep(path, std::move(sizes));
}

}

Task<> read_ahead::device() {
    for (const char* path : ICONS) {
        // Whoever comes back from a world has their copies, too.
        if (Picture::holds(path))
            continue;
        co_await read(path);
        const Picture icons = Picture::load(path);
        std::vector<Image> sizes = co_await work(chrome_palette::worn, icons.image());
        chrome_palette::keep(icons, std::move(sizes));
    }
    for (const char* path : DEVICE)
        co_await read(path);
}

Task<> read_ahead::pages() {
    for (const char* path : PAGES)
        co_await read(path);
}
