// Shows every control in every state: whoever changes one looks here. The list at the left chooses the page.
//
//     build/gallery [--page=fields]
//     build/gallery --pictures=DIR [--size=1600x900]    draws all pages, or one, into PNGs, without a display
//     … --phone [--keyboard=280]    as on a phone, whose keyboard covers so many pixels
//     … --letters=130               for players who want them so large
//
// With `--plain` it wears the standard theme; with `--pc-controls` the interface is scaled as on a desktop. All else is
// as the player's settings say. The tests look at each of these screens in a phone's hands (Tests/Tools/gallery).
#include <chrono>
#include <cstdlib>
#include <thread>

#include "Data/Models/game_data.h"
#include "Data/Models/world_clock.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/log.h"
#include "Platform/Device/system_services.h"
#include "Platform/Files/user_files.h"
#include "Platform/Interface/button.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Systems/Settings/display_settings.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/hover_hint.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/mobile_input.h"
#include "Systems/UI/safe_layout.h"
#include "Tools/gallery/page.h"

namespace {

class Gallery : public Panel {
public:
    void show(size_t index) {
        for (size_t i = 0; i < _buttons.size(); i++)
            _buttons[i]->set_on(i == index);
        _list->show(_buttons[index]);
        _page->clear();
        const GalleryPage& page = gallery_pages()[index];
        // Room for the shadows of what stands at the edges.
        auto* column = _page->add<Margin>(Sides{16, 0, 16, 16})->add<Column>();
        column->add<Label>(page.title)->set_kind("Heading");
        page.fill(*column);
        _page->set_offset({});
    }

private:
    void assemble() override {
        override("panel", std::make_shared<FlatStyle>(Box{.fill = rgb(0x1a1c1f)}, 16));
        auto* whole = add<Row>();
        whole->set_gap(8);
        _list = whole->add<Scroll>();
        _list->set_least(290, 0);
        auto* names = _list->add<Column>();
        names->set_gap(0);
        for (const GalleryPage& page : gallery_pages()) {
            auto* button = names->add<Button>(page.title);
            button->set_kind("ListEntry");
            button->set_align(Align::left);
            button->pressed.connect(this, [this, index = _buttons.size()] { show(index); });
            _buttons.push_back(button);
        }
        _page = whole->add<Scroll>();
        _page->set_stretch(1);
    }

    std::vector<Button*> _buttons;
    Scroll* _list = nullptr;
    Scroll* _page = nullptr;
};

size_t wanted_page() {
    const std::string name = system_services::argument("page");
    const std::vector<GalleryPage>& pages = gallery_pages();
    for (size_t i = 0; i < pages.size(); i++)
        if (pages[i].name == name)
            return i;
    return 0;
}

Gallery* start(WindowSurface& root) {
    root.set_theme(gallery_theme());
    runtime_settings::enforce_landscape(root.window());
    Screen screen = root.window().screen();
    screen.keyboard_height = std::atof(system_services::argument("keyboard").c_str());
    root.window().pretend(screen);
    safe_layout::refresh();
    if (const int64_t percent = std::atoi(system_services::argument("letters").c_str()); percent > 0)
        for (const char* key : {"text_scale", "description_text_scale", "quest_text_scale"})
            runtime_settings::pretend(key, percent);
    runtime_settings::apply();
    auto* gallery = root.add<Gallery>();
    gallery->fill_parent();
    root.add<hover_hint>();
    root.add<mobile_input>();
    return gallery;
}

// Long enough for lists to open and motions to be under way.
bool draw_picture(Tree& tree, const std::string& path) {
    wait_for_gallery_place(tree);
    for (int frame = 0; frame < 24; frame++) {
        Clock::move(1.0 / 30);
        tree.frame();
        // These are read beside the frame, in real time.
        while (tree.first<Node>(large_picture::READING)) {
            std::this_thread::yield();
            tree.frame();
        }
    }
    if (user_files::write(path, WindowSurface::current()->image().png()))
        return true;
    tell("can't write " + path);
    return false;
}

bool draw_pictures(const std::string& folder, Size size) {
    set_gallery_poses(true);
    Clock::hold();
    // At the same time in each run, for whatever sways and shimmers.
    Clock::move(60 - Clock::now());
    Tree tree(make<WindowSurface>(Window::unseen(size)));
    auto& root = static_cast<WindowSurface&>(tree.root());
    Gallery* gallery = start(root);
    const std::string only = system_services::argument("page");
    bool found = only.empty();
    const auto draw = [&](const std::string& name) {
        found = true;
        const bool drawn = draw_picture(tree, folder + "/" + name + ".png");
        // A page may have moved the mouse: the next one shall not show a hint for it.
        root.window().post(Event());
        return drawn;
    };
    for (size_t i = 0; i < gallery_pages().size(); i++) {
        const char* name = gallery_pages()[i].name;
        if (!only.empty() && only != name)
            continue;
        gallery->show(i);
        if (!draw(name))
            return false;
    }
    gallery->set_visible(false);
    for (const GalleryScreen& screen : gallery_screens()) {
        if (!only.empty() && only != screen.name)
            continue;
        auto* window = root.add<Control>();
        window->fill_parent();
        // Each begins at its own hour, whatever time it was for the one before.
        world_clock::observe({});
        screen.open(*window);
        if (!draw(screen.name))
            return false;
        window->free_later();
    }
    if (!found)
        tell("no page has the name " + only);
    return found;
}
}

int main(int count, char** arguments) {
    system_services::start(count, arguments);
    game_data::leave_packs_alone();
    const Size size = system_services::size_argument("size", {1600, 900});
    if (system_services::has_argument("pictures"))
        return draw_pictures(system_services::argument("pictures"), size) ? 0 : 1;
    std::string error;
    std::unique_ptr<Window> window = Window::open("Галерея", size, &error);
    if (!window) {
        tell("no window: " + error);
        return 1;
    }
    Tree tree(make<WindowSurface>(std::move(window)));
    Gallery* gallery = start(static_cast<WindowSurface&>(tree.root()));
    gallery->show(wanted_page());
    tree.noticed.connect(gallery, [](Notice notice) {
        if (notice == Notice::close)
            system_services::quit();
    });
    while (!system_services::quitting())
        tree.frame();
    return system_services::finish();
}
