// What takes the whole window. Whoever has more such screens returns them from a function and names it here.
#include "Platform/Interface/button.h"
#include "Platform/Interface/popup.h"
#include "Tools/gallery/page.h"

// These are declared here and not in a header. The name and type must match the definition in the
// other file, or the program won't link.
std::vector<GalleryScreen> entry_screens();
std::vector<GalleryScreen> update_screens();
std::vector<GalleryScreen> device_screens();
std::vector<GalleryScreen> find_screens();
std::vector<GalleryScreen> trading_screens();
std::vector<GalleryScreen> quest_screens();
std::vector<GalleryScreen> character_screens();
std::vector<GalleryScreen> activity_screens();
std::vector<GalleryScreen> home_screens();
std::vector<GalleryScreen> map_screens();
std::vector<GalleryScreen> crafting_screens();
std::vector<GalleryScreen> hud_screens();
std::vector<GalleryScreen> people_screens();
std::vector<GalleryScreen> account_screens();
std::vector<GalleryScreen> gang_screens();
std::vector<GalleryScreen> auction_screens();
std::vector<GalleryScreen> arena_screens();

// Gathered on the first call and kept until the program ends, so references to its entries stay
// valid. show_screens() depends on that.
const std::vector<GalleryScreen>& gallery_screens() {
    static const std::vector<GalleryScreen> all = [] {
        std::vector<GalleryScreen> screens;
        // The order here is the order of the buttons. A new function must be named here as well as
        // declared above.
        for (const auto part :
             {entry_screens, update_screens, device_screens, find_screens, trading_screens, quest_screens,
              character_screens, map_screens, crafting_screens, hud_screens, activity_screens, home_screens,
              people_screens, account_screens, gang_screens, auction_screens, arena_screens})
            for (const GalleryScreen& screen : part())
                screens.push_back(screen);
        return screens;
    }();
    return all;
}

namespace {

// A screen over the whole window, with a way back to the gallery.
class Opened : public Popup {
public:
    Opened() : Popup(0) {}

protected:
    void assemble() override {
        auto* back = add<Layer>(200)->add<Button>("×");
        // Tied to the top right corner: from 60 to 8 left of the edge and from 8 to 60 below it, a
        // square of 52.
        back->anchor({{1, 0, 1, 0}, {-60, 8, -8, 60}});
        // The button belongs to what is being closed and its signal is still running, so the
        // freeing is put off.
        back->pressed.connect(this, [this] { free_later(); });
    }
};

}

void show_screens(Column& page) {
    note(page, "Каждый открывается на всё окно; крестик в углу возвращает сюда.");
    // Each press makes a new Opened and hands it to the opener as its window. screen is held by
    // reference, which works because the list is never rebuilt.
    for (const GalleryScreen& screen : gallery_screens())
        page.add<Button>(screen.title)->pressed.connect(&page, [&page, &screen] { screen.open(*page.add<Opened>()); });
}
