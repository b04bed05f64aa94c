// check_sounds [--sheets=DIR] [--only=step_]
// Tells what is wrong with the game's sounds, one fault a line, and which ones are still missing. With `--sheets` it
// also draws the pitches of all of them, or of those whose name has that part, over time.
#include <cstdio>

#include "Platform/Core/format.h"
#include "Platform/Device/system_services.h"
#include "Platform/Files/user_files.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/series.h"
#include "Platform/Interface/standard_theme.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Tools/Sounds/sound_check.h"
#include "Tools/Sounds/wave.h"

namespace {

constexpr int COLUMNS = 8;
constexpr int ROWS = 7;

void draw_sheet(const std::vector<std::string>& paths, const std::string& file) {
    Tree tree(make<WindowSurface>(Window::unseen({1600, 1190})));
    auto* root = WindowSurface::current();
    root->set_theme(standard_theme(Font::load("Data/Font/OswaldBody.ttf")));
    // Few of them get a whole row each.
    const int columns = paths.size() <= ROWS ? 1 : COLUMNS;
    auto* grid = root->add<Grid>(columns);
    grid->fill_parent();
    for (const std::string& path : paths) {
        const Wave wave = Wave::of(path);
        auto* cell = grid->add<Column>();
        cell->add<Art>(Picture(wave.picture(1520 / columns, 130)), Art::Fit::own_size);
        const std::string name = path.substr(path.rfind('/') + 1);
        auto* label = cell->add<Label>(worded("%s  %.1f s", name.substr(0, name.rfind('.')), wave.seconds()));
        label->override("font_size", 14.0);
    }
    for (int frame = 0; frame < 3; frame++)
        tree.frame();
    user_files::write(file, root->image().png());
}

void draw_sheets(const std::string& folder, const std::string& only) {
    std::vector<std::string> sheet;
    int number = 0;
    const std::vector<std::string> all = sound_check::all();
    for (const std::string& path : all) {
        if (path.find(only) != std::string::npos)
            sheet.push_back(path);
        if (sheet.size() == COLUMNS * ROWS || (&path == &all.back() && !sheet.empty())) {
            draw_sheet(sheet, worded("%s/sounds_%d.png", folder, number++));
            sheet.clear();
        }
    }
}

}

int main(int count, char** arguments) {
    system_services::start(count, arguments);
    if (const std::string folder = system_services::argument("sheets"); !folder.empty())
        draw_sheets(folder, system_services::argument("only"));
    const std::vector<std::string> faults = sound_check::faults(), missing = sound_check::missing();
    for (const std::string& fault : faults)
        std::printf("%s\n", fault.c_str());
    for (const std::string& key : missing)
        std::printf("%s: nobody makes it\n", key.c_str());
    std::printf("%zu sounds, %zu faults, %zu missing\n", sound_check::all().size(), faults.size(), missing.size());
    return faults.empty() ? 0 : 1;
}
