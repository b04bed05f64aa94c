// The field with all that lies over it, in written moments: no server moves anything here.
#include <thread>

#include "Data/Models/campaign_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Scene/timer.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/control_editor.h"
#include "Systems/Field/control_layout.h"
#include "Systems/Field/view.h"
#include "Systems/Field/vision_control.h"
#include "Systems/Landscape/device_buttons.h"
#include "Systems/Landscape/vovezev_os.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/event_toasts.h"
#include "Tools/gallery/device.h"
#include "Tools/gallery/page.h"

namespace {

// hero() takes these from the front, so a count of 2 gives adrenaline and pain. The loop there
// indexes without a check: a count above the six listed would read past the end.
constexpr const char* EFFECTS[] = {"adrenaline", "pain", "hot_meal", "iodine", "clear_head", "tachycardia"};

// Of a day of 5400 s.
constexpr double NOON = 5400 * 300000.0 + 1500;

// Other moments in the profile are written as distances from this one, so it has to be set first,
// as hero() does. A picture then doesn't depend on the wall clock.
double now(const Value& profile) {
    return profile["travel"]["updated_at"].real();
}

// Whoever follows so many quests and feels so many effects.
Value hero(int quests, int effects) {
    // Starts from the gallery's owner and overrides only what the field pictures need; what is not
    // named here stays as the owner has it.
    Value profile = gallery_device::owner();
    profile.set({"travel", "updated_at"}, NOON);
    // Quests are taken in catalogue order until enough are tracked. The size is read again at each
    // step, so ids the owner already tracks count towards the number, and a short catalogue simply
    // gives fewer. Each id added to the tracked list also gets a quest record at stage 0.
    for (const Value& quest : campaign_model::data()["quests"].items())
        if (profile["campaign"]["tracked"].size() < static_cast<size_t>(quests)) {
            profile.set({"campaign", "quests", quest["id"].text()}, Value::record({{"stage", 0}}));
            profile.add({"campaign", "tracked"}, quest["id"]);
        }
    // The gaps widen with i: six effects run out 4, 78, 226, 448, 744 and 1114 s from now, so one
    // picture shows times from a few seconds to over eighteen minutes.
    for (int i = 0; i < effects; i++)
        profile.add({"needs", "effects"},
                    Value::record({{"id", EFFECTS[i]}, {"expires_at", now(profile) + 4 + 37 * i * (i + 1)}}));
    profile.set("xp", 4210);
    profile.set({"travel", "cordon", "weapon_slot"}, "primary_weapon");
    // A partly spent magazine, 7 of 10 with 64 in reserve, keeps the three numbers distinct. The
    // slot here names the same one as weapon_slot above.
    profile.set({"travel", "cordon", "weapon"}, Value::record({{"slot", "primary_weapon"},
                                                               {"item_id", "sks"},
                                                               {"family", "longgun"},
                                                               {"rounds", 7},
                                                               {"capacity", 10},
                                                               {"ammo", 64},
                                                               {"interval", 0.4}}));
    return profile;
}

// Text that doesn't parse becomes an empty Value instead of stopping the gallery, so a slip in one
// of the literals below shows as missing state.
Value read(const char* text) {
    return json::read(text).value_or(Value());
}

// Writes one key of travel.cordon, the record that also holds the weapon set by hero(). camp()
// doesn't use it, since it replaces that record whole.
void put(Value& profile, const char* key, const Value& value) {
    profile.set({"travel", "cordon", key}, value);
}

// The number makes the id distinct within a population: 101 becomes wild_dog_101.
Value enemy(int number, double x, double y) {
    return Value::record({{"enemy_id", worded("wild_dog_%d", number)},
                          {"point", Value::list({x, y})},
                          {"health", 30},
                          {"max_health", 30},
                          {"mode", "chase"},
                          {"awareness", "alert"},
                          {"direction", 2},
                          {"contact_radius", 40},
                          {"attack_seq", 0}});
}

// By the door of the shop.
void walk(Value& profile) {
    put(profile, "point", read("[960, 1175]"));
}

void fight(Value& profile) {
    // The coordinates are taken out as numbers before put() writes to the same cordon record, so
    // this reference isn't read after the change. From walk()'s point (960, 1175) the dogs come to
    // (1020, 915) and (850, 845); without walk() they gather about the owner's own point.
    const Value& at = profile["travel"]["cordon"]["point"];
    const double x = at[0].real(), y = at[1].real();
    put(profile, "population", Value::list({enemy(101, x + 60, y - 260), enemy(102, x - 110, y - 330)}));
}

void ride(Value& profile) {
    Value moped = item_catalog::make_instance("vehicle_muravey", "moped");
    // Fuel is set first, so the transport slot and the inventory both receive the same instance
    // with the same 3.4 litres.
    moped.set("fuel_liters", 3.4);
    profile.set({"equipment", "transport"}, moped);
    profile.add("inventory", moped);
    put(profile, "riding", true);
}

void search(Value& profile) {
    // The search began 2 s ago and ends in 40 s, so the picture catches it 2 s into a span of 42
    // s.
    profile.set({"adventure", "encounter"},
                Value::record({{"id", "e1"},
                               {"phase", "search"},
                               {"local_search", Value::record({{"started", now(profile) - 2}})},
                               {"search_end", now(profile) + 40},
                               {"field", Value::record({{"searching", true}})}}));
}

// With a newcomer, whose place is far below him.
void help(Value& profile) {
    // walk() must come before fight(), which places the dogs relative to the point it finds in the
    // profile.
    walk(profile);
    fight(profile);
    profile.set("pve_status", read(R"({"real_level": 23, "effective_level": 4, "rewards": "Опыт — как на уровне 4"})"));
    // Health of 28 out of 33 is kept here beside the profile's own health, which stays untouched.
    profile.set("combat_sync", read(R"({"health": 28, "max_health": 33})"));
}

void leave(Value& profile) {
    // The map is read from the profile, so the departure concerns the place where he already
    // stands; 42 s are left of it.
    profile.set({"travel", "boss_departure"}, Value::record({{"deadline", now(profile) + 42},
                                                             {"departed", false},
                                                             {"map_id", profile["travel"]["map_id"]},
                                                             {"room", "yard"}}));
}

Value bar(const Value& profile, int step, int steps) {
    return Value::record({{"step", step},
                          {"steps", steps},
                          {"started_at", now(profile) - 0.4},
                          {"center", 0.62},
                          {"width", 0.2},
                          {"phase", 0},
                          {"speed", 0.5},
                          {"tier", 3}});
}

// Map, room and point are set together, as a point means something only within its room. The
// population is emptied so that none of the owner's enemies come along to the new place.
void stand(Value& profile, const char* map, const char* room, Point point) {
    profile.set({"travel", "map_id"}, map);
    put(profile, "room", room);
    put(profile, "point", to_value(point));
    put(profile, "population", Value::list());
}

// In the middle of a capture.
void hunt(Value& profile) {
    // ROOM goes both to stand() and to the anomaly record, which keeps the hero and the anomaly in
    // one room.
    constexpr const char *ROOM = "anomaly_forest_siberia", *ID = "siberia:forest:0:1";
    stand(profile, "world", ROOM, {1152, 900});
    // The detector goes into device_1 and the inventory alike, and the scan below names that same
    // slot.
    Value detector = item_catalog::make_instance("detector_vector", "detector");
    profile.set({"equipment", "device_1"}, detector);
    profile.add("inventory", detector);
    profile.set("radiation", 38);
    profile.set({"needs", "psyche"}, 52.0);
    // One point serves as the centre of the scan and the place of the shard, so the two coincide
    // in the picture.
    const Value point = Value::list({1100, 780});
    // All times are relative to now: 754 s, or 12 min 34 s, until the end, and a scan made 0.6 s
    // ago with the next in 1.4 s, thus one every 2 s.
    profile.set("anomaly",
                Value::record(
                    {{"id", ID},
                     {"room", ROOM},
                     {"inside", true},
                     {"closeness", 0.9},
                     {"dose", 0.31},
                     {"expires_at", now(profile) + 754},
                     {"scan", Value::record({{"slot", "device_1"},
                                             {"seq", 4},
                                             {"at", now(profile) - 0.6},
                                             {"next_at", now(profile) + 1.4},
                                             {"center", point},
                                             {"radius", 80},
                                             {"mode", "point"}})},
                     {"shard", Value::record({{"point", point}, {"color", "emerald"}, {"item_id", "shard_emerald_1"}})},
                     {"capture", bar(profile, 2, 3)}}));
}

void wait_for_fish(Value& profile) {
    stand(profile, "oparino", "yard", {1280, 2100});
    // The bite began a second ago and lasts 600 s more, so it stays on however many frames pass
    // before the picture. The float has the hero's x and lies 204 further in y.
    profile.set("fishing", Value::record({{"seq", 3},
                                          {"map", "oparino"},
                                          {"float", Value::list({1280, 2304})},
                                          {"bite_at", now(profile) - 1},
                                          {"bite_until", now(profile) + 600}}));
}

void reel_in(Value& profile) {
    // The fishing record has to exist first: the reel is then added inside it and the bite stays
    // as it was.
    wait_for_fish(profile);
    profile.set({"fishing", "reel"}, bar(profile, 3, 5));
}

void repair(Value& profile) {
    stand(profile, "burned_ozerki", "yard", {2586, 1945});
    // Replaces whatever hero() wrote for this quest with an accepted, unfinished one. It isn't
    // added to the tracked list, so it appears there only if hero() had already taken it.
    profile.set({"campaign", "quests", "radio_siberia"},
                Value::record({{"stage", 0}, {"accepted_at", 1}, {"done", false}}));
    put(profile, "radio", Value::record({{"tower_id", "tower_ozerki"}, {"remaining", 0}, {"cleared", true}}));
}

void camp(Value& profile) {
    profile.set({"travel", "map_id"}, "world");
    // This replaces the whole cordon record, so the weapon given by hero() is gone here. The
    // camp_id has to match the id in workshop.camps below.
    profile.set({"travel", "cordon"}, read(R"({"room": "camp", "point": [1152, 860], "seq": 0, "camp_id": "camp_1"})"));
    // burn_end of 1e11 lies far beyond NOON, about 1.62e9, so the fire is still burning whatever
    // time the frames add.
    profile.set({"workshop", "camps"},
                read(R"([{"id": "camp_1", "position": [0.3, 0.4], "phase": "burning", "burn_end": 1e11}])"));
}

// What the device lays over the field's corner, for fingers.
class corner_buttons : public Control {
public:
    explicit corner_buttons(Control& field) {
        // The layer itself takes no pointer events, so they can reach the field beneath it.
        set_pointer(Pointer::ignores);
        add<field_corner>(_buttons, field);
        // Only attention is named; the other members of the state keep their defaults.
        _buttons.show({.attention = true});
    }

private:
    device_buttons _buttons;
};

// The change and both counts are template arguments, so each combination is a plain function of
// one window and fits GalleryScreen::open without captures.
template <void (*CHANGE)(Value&), int QUESTS, int EFFECT_COUNT>
void open_field(Control& window) {
    // Reserved before the view is made, so the corner is already taken when the field is put
    // together.
    control_layout::reserve_corner(control_layout::MENU_CORNER);
    auto field = make<view>();
    field->profile = hero(QUESTS, EFFECT_COUNT);
    // The change runs after hero() and so has the last word on anything set there. The profile is
    // complete before the view enters the window.
    CHANGE(field->profile);
    // As among the device's pages.
    field->set_theme(VovezevOS::page_theme());
    window.add(std::move(field))->fill_parent();
    // With key bindings on there is nothing for fingers to press, so the corner is left out. The
    // window itself is passed on as the control that the buttons serve.
    if (!key_bindings::enabled())
        window.add<corner_buttons>(window);
}

void wear_goggles(Value& profile) {
    walk(profile);
    // Only the equipment slot is filled; unlike in ride() and hunt(), nothing goes into the
    // inventory.
    profile.set({"equipment", "night_vision"}, Value::record({{"instance_id", "eyes"}, {"definition_id", "nvg_cat"}}));
}

void open_lamps(Control& window) {
    open_field<wear_goggles, 1, 0>(window);
    auto* field = window.child<view>("Field");
    // Nothing opens behind the loading card.
    field->every(0.1, [field] {
        // The timer is never stopped. The test of menu_open() keeps it from opening the menu
        // twice, and a menu that gets closed comes back at the next tick, 0.1 s later.
        auto* lamps = field->find<vision_control>("VisionControls");
        if (!field->loading() && !lamps->menu_open())
            lamps->open_menu();
    });
}

void open_notice(Control& window) {
    open_field<fight, 2, 2>(window);
    auto* toasts = window.add<event_toasts>();
    auto* field = window.child<view>("Field");
    // It would be gone before the place is built.
    field->every(0.1, [field, toasts, told = false]() mutable {
        // While the field is loading, && stops before std::exchange, so told stays false. The
        // first tick afterwards gets the old false and pushes; later ticks get true and do
        // nothing. The flag lives in the lambda, hence mutable.
        if (!field->loading() && !std::exchange(told, true))
            toasts->push("Еда готова", "Готовая еда ×2 добавлена в рюкзак.", "✓");
    });
}

void open_editor(Control& window) {
    control_layout::reserve_corner(control_layout::MENU_CORNER);
    window.add<control_editor>()->set_theme(VovezevOS::page_theme());
}

}

// A place of the field is built over many frames and partly beside them, so that takes real time. None passes in the
// game until the place is there: the same page gives the same picture each time.
void wait_for_gallery_place(Tree& tree) {
    // One frame of game time comes first, so that what the screen has just opened can start up
    // before the field is looked for.
    Clock::move(1.0 / 30);
    tree.frame();
    const auto* field = tree.first<view>(control_layout::LISTENERS);
    // A screen without a field needs no more than that one frame.
    if (!field)
        return;
    // The clock stands still here while real time passes: the sleep leaves room for work on other
    // threads, and each frame lets the field take up its share. How often this loop runs depends
    // on the machine, but costs no game time.
    while (field->loading() && !field->retro->active()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        tree.frame();
    }
    // The card goes.
    while (field->loading()) {
        // Now the clock has to move, as the card's leaving takes game time. Fixed steps of 1/30 s
        // keep it the same from run to run.
        Clock::move(1.0 / 30);
        tree.frame();
    }
}

std::vector<GalleryScreen> hud_screens() {
    // The two numbers are tracked quests and effects. hud_full is hud_fight with both raised to 5
    // and 6, the most that EFFECTS allows.
    return {{"hud_walk", "Поле: прогулка", open_field<walk, 2, 0>},
            {"hud_fight", "Поле: бой", open_field<fight, 2, 3>},
            {"hud_ride", "Поле: за рулём", open_field<ride, 1, 1>},
            {"hud_search", "Поле: обыск", open_field<search, 2, 2>},
            {"hud_hunt", "Поле: захват осколка", open_field<hunt, 2, 2>},
            {"hud_bite", "Поле: поклёвка", open_field<wait_for_fish, 2, 2>},
            {"hud_reel", "Поле: вываживание", open_field<reel_in, 5, 6>},
            {"hud_tower", "Поле: ремонт вышки", open_field<repair, 2, 1>},
            {"hud_camp", "Поле: свой лагерь", open_field<camp, 2, 1>},
            {"hud_lamps", "Поле: фонарь и ПНВ", open_lamps},
            {"hud_lair", "Поле: выход из логова", open_field<leave, 2, 1>},
            {"hud_help", "Поле: с новичком", open_field<help, 2, 2>},
            {"hud_full", "Поле: пять заданий, шесть эффектов", open_field<fight, 5, 6>},
            {"hud_notice", "Поле: уведомление", open_notice},
            {"hud_editor", "Поле: расположение элементов", open_editor}};
}
