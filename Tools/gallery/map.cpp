// The navigator: at several places, hours and zooms.
#include "Data/Models/points.h"
#include "Data/Models/world_roads.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Map/navigator_canvas.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

// The world's day begins with a multiple of 5400 s.
constexpr double NOON = 5400.0 * 314814 + 1500, DUSK = 5400.0 * 314814 + 3300, NIGHT = 5400.0 * 314814 + 4500;

// An accepted quest, neither done nor abandoned; only the stage differs between the callers.
Value quest(int stage) {
    return Value::record({{"stage", stage}, {"accepted_at", 1.0}, {"done", false}, {"abandoned", false}});
}

// The hour travels in travel.updated_at: 1500, 3300 or 4500 s into a day of 5400 s for NOON, DUSK
// and NIGHT. The tracked id must be one that has a quest record, so both are written together.
Value newcomer(double now = NOON) {
    Value profile = gallery_device::owner();
    profile.set({"travel", "updated_at"}, now);
    profile.set("level", 1);
    profile.set({"campaign", "quests", "winter_near"}, quest(0));
    profile.set({"campaign", "tracked"}, Value::list({"winter_near"}));
    return profile;
}

// Builds on newcomer() and overrides it. The visits are added one by one, while the quests record
// is replaced whole, so winter_near disappears.
Value walker(double now = NOON) {
    Value profile = newcomer(now);
    profile.set("level", 9);
    for (const char* map :
         {"burned_ozerki", "oparino", "topi", "yurga", "zone_razdolye__oparino", "zone_oparino__yurga",
          "zone_razdolye__topi", "zone_topi__yurga", "zone_burned_ozerki__razdolye"})
        profile.set({"campaign", "visits", map}, 5.0);
    profile.set({"campaign", "quests"}, Value::record({{"owls", quest(1)}}));
    // The tracked list has to follow the quests: left alone it would still name winter_near, which
    // no longer has a record.
    profile.set({"campaign", "tracked"}, Value::list({"owls"}));
    return profile;
}

void open(Control& window, const Value& profile, double zoom = 2.1) {
    landscape_screen* screen = gallery_device::open(window, "navigator", profile);
    auto* map = screen->page()->find<NavigatorCanvas>("MapCanvas");
    // Put off until the page that holds the canvas has been opened. The zoom comes first so that
    // centring works with the final scale, and both captures are by value because this function
    // has returned by then.
    map->defer([map, zoom] {
        map->set_zoom(zoom);
        map->center_on_player();
    });
}

void open_newcomer(Control& window) {
    open(window, newcomer());
}

void open_walker(Control& window) {
    open(window, walker());
}

void open_dusk(Control& window) {
    open(window, walker(DUSK));
}

void open_night(Control& window) {
    open(window, walker(NIGHT));
}

void open_world(Control& window) {
    // Zoom 0, against 2.1 by default and 6 for the close views, asks for the widest one.
    open(window, walker(), 0);
}

void open_close_night(Control& window) {
    open(window, walker(NIGHT), 6);
}

void open_close(Control& window) {
    open(window, walker(), 6);
}

void open_road(Control& window) {
    Value profile = walker();
    // The road is a map of its own and the point is counted along it, so the two must be changed
    // together. It is among the roads that walker() has visited.
    profile.set({"travel", "map_id"}, "zone_razdolye__topi");
    profile.set({"travel", "cordon", "point"}, Value::list({2000.0, 500.0}));
    open(window, profile, 3.4);
}

// At his fire beside that road, with a goal that only the boat leads to.
void open_camp(Control& window) {
    constexpr const char* ROAD = "zone_razdolye__topi";
    Value profile = walker(), camps = Value::list();
    // The size is read before the new camp is added: the first, at x 4200, becomes camp_0 and
    // burns, the second, at 6000, becomes camp_1 and is cold. Their places are given on the road
    // and turned into world points, since camps lie on the world map.
    for (const double x : {4200.0, 6000.0})
        camps.add(Value::record({{"id", "camp_" + std::to_string(camps.size())},
                                 {"position", to_value(world_roads::world_point(ROAD, Point{x, 500}))},
                                 {"phase", camps.empty() ? "burning" : "cold"},
                                 {"burn_end", 1e11}}));
    profile.set({"workshop", "camps"}, camps);
    profile.set({"travel", "map_id"}, "world");
    // The whole cordon is replaced, so nothing of the owner's former room remains.
    profile.set({"travel", "cordon"},
                Value::record({{"room", "camp"}, {"point", Value::list({500, 500})}, {"seq", 0}}));
    // In camp the current map is the world, so the road and the point on it to go back to are kept
    // here. It is the same point where open_road() puts him.
    profile.set({"travel", "way_back"}, Value::record({{"map_id", ROAD}, {"point", Value::list({2000.0, 500.0})}}));
    // He stands exactly at camps[0], the burning one.
    profile.set({"travel", "position"}, camps[0]["position"]);
    profile.set({"campaign", "quests"}, Value::record({{"song_debt", quest(1)}}));
    profile.set({"campaign", "tracked"}, Value::list({"song_debt"}));
    open(window, profile, 3.4);
}

void open_return(Control& window) {
    // Calls gallery_device::open() directly, as no zoom or centring of the map is wanted on this
    // page.
    gallery_device::open(window, "return", walker());
}

}

std::vector<GalleryScreen> map_screens() {
    return {{"map_newcomer", "Навигатор: новичок", open_newcomer},
            {"map_walker", "Навигатор: бывалый", open_walker},
            {"map_dusk", "Навигатор: сумерки", open_dusk},
            {"map_night", "Навигатор: ночь", open_night},
            {"map_world", "Навигатор: весь мир", open_world},
            {"map_close", "Навигатор: вблизи", open_close},
            {"map_road", "Навигатор: на дороге", open_road},
            {"map_camp", "Навигатор: у своего костра", open_camp},
            {"map_close_night", "Навигатор: вблизи ночью", open_close_night},
            {"map_return", "Возвращение на дорогу", open_return}};
}
