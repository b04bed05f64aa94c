#include "Tools/preview/moments.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/points.h"
#include "Data/Models/starter_profile.h"
#include "Data/Models/world_roads.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Files/user_files.h"
#include "Platform/Scene/tree.h"
#include "Systems/Field/ambient_camps.h"
#include "Systems/Field/damage_effects.h"
#include "Systems/Field/ordnance_view.h"
#include "Systems/Field/visibility.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_gates.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Place/retro_skies.h"
#include "Systems/Retro/Place/retro_weather.h"
#include "Systems/Retro/Windows/retro_loading_screen.h"

namespace {

constexpr double CYCLE = 5400, NOON = 1500, MIDNIGHT = 4500;
constexpr double FRAME = 1.0 / 30;

void save_picture(const std::string& folder, const std::string& name) {
    const std::string path = folder + "/" + name + ".png";
    if (!user_files::write(path, WindowSurface::current()->image().png()))
        tell("can't save the picture " + path);
}

Value someone() {
    return starter_profile::make("moment", "Путник", NOON);
}

// A time of day at which it snows, rains or is clear there.
double time_of(std::string_view map, double hour, std::string_view weather) {
    for (int day = 1; day < 400; day++) {
        const double time = day * CYCLE + hour;
        const WeatherState its = RetroWeather::state(time, map);
        if (its.kind == weather && (weather == "clear" || its.strength > 0.7))
            return time;
    }
    return CYCLE + hour;
}

}

Moment::Moment(std::string_view map, std::string_view room, double world_time, const Value& profile) {
    _screen = tree().root().add<Control>();
    _screen->fill_parent();
    auto its_state = make<::canvas>();
    its_state->map_id = map;
    its_state->room = room;
    its_state->world_time = world_time;
    const Value& data = geometry::room_data(room, map);
    its_state->point = to_point(data["spawn"]);
    its_state->aim_angle = (to_rect(data["bounds"]).center() - its_state->point).angle();
    its_state->weapon =
        Value::record({{"item_id", "assault_rifle"}, {"family", "automatic"}, {"interval", 0.1}, {"capacity", 30}});
    state = _screen->add(std::move(its_state));
    state->fill_parent();
    state->night_overlay->profile = profile.is_record() ? profile : someone();
    auto view = make<RetroField>();
    view->canvas = state;
    field = _screen->add(std::move(view));
    pass(FRAME);
    // Some pictures are read beside the frames: that takes real time, and none of the moment's.
    while (field->loading()) {
        pass(FRAME);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    state->world_time = world_time;
}

Moment::~Moment() {
    _screen->free_later();
    tree().frame();
}

void Moment::pass(double seconds) {
    for (double left = seconds; left > 1e-6; left -= FRAME) {
        Clock::move(FRAME);
        tree().frame();
    }
}

void Moment::save(const std::string& folder, const std::string& name) {
    save_picture(folder, name);
}

Point Moment::ahead(double forward, double right) const {
    const Point way = field->forward2d();
    return state->point + way * forward + Point{-way.y, way.x} * right;
}

void Moment::add_enemy(std::string_view kind, Point at, const Value& more) {
    const std::string id = std::string(kind) + "_" + std::to_string(++_bodies);
    Value body = Value::record({{"enemy_id", id},
                                {"name", "Дикий пёс"},
                                {"level", 3},
                                {"health", 40},
                                {"max_health", 60},
                                {"mode", "chase"},
                                {"awareness", "aggressive"},
                                {"direction", geometry::facing(state->point - at)},
                                {"point", to_value(at)}});
    body.merge(more);
    Value all = state->population.is_list() ? state->population : Value::list();
    all.add(body);
    state->population = all;
    state->prepare_enemy();
}

RemotePlayer& Moment::add_person(std::string name, Point at) {
    RemotePlayer person;
    person.model = RemotePlayer::new_model();
    person.name = std::move(name);
    person.point = at;
    person.aim = (state->point - at).angle();
    person.health = 80;
    state->remote_players.push_back(person);
    return state->remote_players.back();
}

// The moments --------------------------------------------------------------------------------------------------------

namespace {

struct Written {
    const char* name;
    void (*draw)(const std::string& folder);
};

void draw_pack(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", NOON, "clear"));
    moment.add_enemy("wild_dog", moment.ahead(120, -30), {});
    moment.add_enemy("wild_dog", moment.ahead(190, 90),
                     Value::record({{"awareness", "suspicious"}, {"mode", "patrol"}}));
    moment.add_enemy("wild_dog", moment.ahead(-90, 60));
    moment.add_enemy("marauders", moment.ahead(330, 10), Value::record({{"name", "Мародёр"}, {"level", 5}}));
    moment.pass(0.3);
    for (auto& [id, row] : moment.state->enemy_rows)
        row.attack_seq++, row.attack_age = 0;
    moment.state->fire();
    moment.pass(FRAME * 2);
    moment.save(folder, "pack");
}

void draw_calls(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", NOON, "clear"));
    const Value calm = Value::record({{"name", "Мародёр"}, {"awareness", ""}, {"mode", "patrol"}});
    moment.add_enemy("marauders", moment.ahead(260, -40), calm);
    moment.add_enemy("marauders", moment.ahead(300, 80), calm);
    moment.pass(0.3);
    Value all = Value::list();
    for (Value body : moment.state->population.items()) {
        body.set("awareness", "suspicious");
        all.add(body);
    }
    moment.state->population = all;
    moment.state->prepare_enemy();
    moment.pass(0.5);
    moment.save(folder, "calls");
}

// A beast about to leap, and one who aims.
void draw_warnings(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", NOON, "clear"));
    const double now = moment.state->world_time;
    const auto warn = [&](std::string_view kind, Point at, const char* attack, Point target) {
        moment.add_enemy(kind, at,
                         Value::record({{"attack_kind", attack},
                                        {"attack_target", to_value(target)},
                                        {"contact_radius", 76},
                                        {"windup_started", now},
                                        {"windup_end", now + 0.9}}));
    };
    warn("wild_dog", moment.ahead(170, -50), "pounce", moment.ahead(20));
    warn("wild_boar", moment.ahead(260, 110), "pounce", moment.ahead(0, 40));
    warn("marauders", moment.ahead(330, 10), "bullet", moment.ahead(30, 20));
    moment.pass(0.7);
    moment.save(folder, "warnings");
}

void draw_boss(const std::string& folder) {
    Moment moment("topi", "yard", time_of("topi", NOON, "clear"));
    const Value harm = Value::record({{"physical", 60}, {"energy", 0}, {"chemical", 20}, {"radiation", 0}});
    const Point at = moment.ahead(420);
    moment.add_enemy(
        "izbushka_1376", at,
        Value::record(
            {{"name", "Избушка-1376"}, {"level", 12}, {"health", 900}, {"max_health", 1200}, {"boss_damage", harm}}));
    const double now = moment.state->world_time;
    const auto zone = [&](const char* id, const char* shape, Point point, double radius) {
        return Value::record({{"id", id},
                              {"shape", shape},
                              {"point", to_value(point)},
                              {"origin", to_value(at)},
                              {"radius", radius},
                              {"width", 50},
                              {"angle", (moment.state->point - at).angle()},
                              {"arc", 0.4},
                              {"color", "ffaf56"},
                              {"started", now - 1},
                              {"launch_at", now + 0.4},
                              {"detonate_at", now + 5}});
    };
    Value hazards =
        Value::list({zone("a", "circle", moment.ahead(170, 90), 90), zone("b", "cone", moment.ahead(200), 330),
                     zone("c", "ring", moment.ahead(200, -190), 70)});
    moment.state->encounter = Value::record({{"phase", "field"}, {"field", Value::record({{"hazards", hazards}})}});
    moment.pass(0.2);
    moment.save(folder, "boss");
}

void draw_grenade(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", NOON, "clear"));
    moment.state->weapon = Value::record({{"item_id", "rgd"}, {"family", "grenade"}});
    const Point from = moment.state->point, to = moment.ahead(230, 20);
    const Value path = Value::list({Value::list({from.x, from.y, 0}), Value::list({to.x, to.y, 1.2})});
    const Value preview = Value::record({{"path", path}, {"duration", 1.2}, {"point", to_value(to)}});
    moment.state->throw_preview = preview;
    moment.pass(0.2);
    moment.save(folder, "grenade_1_aim");
    moment.state->throw_preview = {};
    moment.field->throw_released(preview);
    moment.pass(0.45);
    moment.save(folder, "grenade_2_flight");
    moment.pass(0.9);
    const double now = moment.state->world_time;
    moment.state->projectiles = Value::list({Value::record({{"id", "g1"},
                                                            {"map_id", "razdolye"},
                                                            {"room", "yard"},
                                                            {"weapon_id", "rgd"},
                                                            {"path", path},
                                                            {"started", now - 1.3},
                                                            {"land_at", now - 0.1},
                                                            {"detonate_at", now + 0.4},
                                                            {"radius", 110},
                                                            {"point", to_value(to)}})});
    moment.pass(0.3);
    moment.save(folder, "grenade_3_fuse");
    for (int i = 0; i < 4; i++) {
        moment.pass(0.2);
        moment.save(folder, "grenade_4_blast_" + std::to_string(i));
    }
    moment.pass(1);
    moment.save(folder, "grenade_5_scorch");
}

// Four at once, whose light reaches the whole pit.
void draw_pit(const std::string& folder) {
    Moment moment("world", "duel", NOON);
    for (const double away : {170, 270, 410, 510})
        moment.state->damage_fx->ordnance->explode_at(moment.ahead(away), 90, rgb(0xffb050), false, 0);
    for (int i = 0; i < 4; i++) {
        moment.pass(0.12);
        moment.save(folder, "pit_" + std::to_string(i));
    }
}

void draw_aim(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", NOON, "clear"));
    moment.add_enemy("wild_boar", moment.ahead(300, 20), Value::record({{"name", "Кабан"}}));
    moment.field->aiming = true;
    for (const char* item : {"assault_rifle", "ak47_custom", "sks", "vss", "aur_automatic_05"}) {
        moment.state->weapon = Value::record({{"item_id", item}, {"family", "automatic"}, {"interval", 0.1}});
        moment.pass(0.4);
        moment.state->fire();
        moment.pass(FRAME);
        moment.save(folder, std::string("aim_") + item);
        moment.pass(0.3);
    }
}

void draw_hands(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", NOON, "clear"));
    struct Held {
        const char *item, *family;
    };
    for (const auto& [item, family] : {Held{"pm", "pistol"},
                                       {"obrez", "longgun"},
                                       {"toz", "longgun"},
                                       {"rpk", "automatic"},
                                       {"ppsh", "automatic"},
                                       {"iskra", "pistol"},
                                       {"hunting_knife", "melee"},
                                       {"fire_axe", "melee"},
                                       {"crowbar", "melee"},
                                       {"unarmed", "unarmed"},
                                       {"rgd", "grenade"}}) {
        moment.state->weapon = Value::record({{"item_id", item}, {"family", family}, {"interval", 0.6}});
        moment.pass(0.3);
        moment.save(folder, std::string("hands_") + item);
    }
    moment.state->weapon = Value::record({{"item_id", "crowbar"}, {"family", "melee"}, {"interval", 0.6}});
    moment.pass(0.2);
    moment.state->fire();
    moment.pass(0.2);
    moment.save(folder, "hands_blow");
}

void draw_ride(const std::string& folder) {
    for (const char* vehicle : {"sokol", "groza", "skif", "shmel", "lastochka", "pchelka", "muravey"}) {
        Value profile = someone();
        profile.set({"equipment", "transport"}, Value::record({{"definition_id", std::string("vehicle_") + vehicle},
                                                               {"instance_id", "v"},
                                                               {"fuel_liters", 12}}));
        profile.set({"travel", "cordon", "riding"}, true);
        Moment moment("razdolye", "yard", time_of("razdolye", NOON, "clear"), profile);
        moment.pass(0.3);
        moment.save(folder, std::string("ride_") + vehicle);
    }
}

void draw_camp(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", MIDNIGHT, "clear"));
    moment.state->point = {1408, 1640};
    moment.field->yaw = 0;
    // Until somebody speaks.
    for (int i = 0; i < 400 && moment.state->ambient->shown.empty(); i++)
        moment.pass(0.1);
    moment.pass(0.5);
    moment.save(folder, "camp");
}

// A gang at home, in each of its looks.
void draw_halls(const std::string& folder) {
    for (const Value& look : gang_model::rules()["hall_looks"].items()) {
        Value profile = someone();
        profile.set(
            "gang",
            Value::record({{"look", look["id"]}, {"name", "Сварщики"}, {"color", 1}, {"emblem", 5}, {"level", 10}}));
        Moment moment("gang_hq", "hall", time_of("razdolye", NOON, "clear"), profile);
        moment.field->yaw = 0;
        for (int i = 0; i < 10; i++)
            moment.add_person(worded("Сварщик %d", i + 1), moment.ahead(260 + 90 * i, (i % 5 - 2) * 90));
        moment.pass(0.5);
        moment.save(folder, "hall_" + look["id"].text());
    }
}

// Each flag of the gangs' lands from the road that leads to it.
void draw_lands(const std::string& folder) {
    constexpr double AWAY = 1300;
    const Value& rules = gang_model::rules();
    auto* service = tree().root().add<gang_service>();
    Value rows = Value::list();
    for (const Value& territory : rules["territories"].items()) {
        const int64_t number = static_cast<int64_t>(rows.size());
        Value row = Value::record({{"id", territory["id"]}, {"state", "held"}});
        if (number % 4 != 3)
            row.set("owner_view", Value::record({{"name", "Сварщики"}, {"color", number}}));
        rows.add(row);
    }
    service->pretend(Value::record({{"territories", rows}}));
    for (const auto& [hour, light] : {std::pair{NOON, "day"}, {MIDNIGHT, "night"}}) {
        Moment moment("predator_lands", "yard", time_of("predator_lands", hour, "clear"));
        for (const Value& territory : rules["territories"].items()) {
            const Point flag = to_point(territory["point"]);
            // The nearest bend before it.
            Point from;
            for (const Value& road : geometry::room_data("yard", "predator_lands")["retro_street"].items())
                for (size_t i = 0; i + 1 < road.size(); i++)
                    if (to_point(road[i + 1]) == flag)
                        from = to_point(road[i]);
            const Point way = (flag - from).direction();
            moment.state->point = flag - way * AWAY;
            moment.field->yaw = turn_to_look(way);
            moment.pass(0.3);
            moment.save(folder, worded("lands_%s_%s", territory["id"].view(), light));
        }
        // The camp in the north, whose beacon leads there.
        const Point camp = to_point(rules["hq"]["green_zones"][1]["point"]);
        const Point way = Point{0.55, -0.83}.direction();
        for (const double away : {2600.0, 5600.0}) {
            moment.state->point = camp - way * away;
            moment.field->yaw = turn_to_look(way);
            moment.pass(0.3);
            moment.save(folder, worded("lands_camp_%.0f_%s", away / 32, light));
        }
    }
    service->free_later();
}

// His own, cold and burning.
void draw_own_camp(const std::string& folder) {
    Moment moment("world", "camp", time_of("razdolye", MIDNIGHT - 1500, "clear"));
    moment.pass(0.5);
    moment.save(folder, "own_camp");
    moment.state->ambient->own_fire_until = 1e12;
    moment.pass(0.5);
    moment.save(folder, "own_camp_burns");
}

void draw_lamp(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", MIDNIGHT, "clear"));
    const Value torch = Value::record({{"flashlight", Value::record({{"range_m", 17}, {"cone_degrees", 50}})}});
    moment.add_person("Лось", moment.ahead(160, 20)).vision = torch;
    RemotePlayer& other = moment.add_person("Сиплый", moment.ahead(260, -120));
    other.vision = Value::record({{"flashlight", torch["flashlight"]}, {"nvg", Value::record()}});
    other.aim += 1.2;
    other.gang_name = "Волки";
    other.pvp = true;
    moment.pass(0.8);
    moment.save(folder, "lamp");
}

// Who is armed, who is rich, who hides his face? From 3, 10 and 25 m, by day, at night and in the light of a lamp.
void draw_crowd(const std::string& folder) {
    struct Someone {
        const char *worn, *weapon;
    };
    constexpr Someone ALL[] = {
        {R"({"head": "ushanka", "chest": "ragged_chest", "legs": "ragged_legs", "feet": "galoshes"})", "crowbar"},
        {R"({"head": "dozor_head", "chest": "dozor_chest", "legs": "dozor_legs", "feet": "dozor_feet",
             "backpack": "sack"})",
         "sks"},
        {R"({"face": "gas_mask", "chest": "quilted_jacket", "armor": "plank_vest", "legs": "work_trousers",
             "feet": "felt_boots"})",
         "fire_axe"},
        {R"({"head": "lens_head", "face": "lens_face", "chest": "lens_chest", "armor": "lens_armor",
             "legs": "lens_legs", "feet": "lens_feet", "hands": "lens_hands", "backpack": "lens_backpack"})",
         "aur_automatic_05"},
        {R"({"head": "miner_helmet", "chest": "field_jacket", "legs": "work_trousers", "feet": "kirza_boots",
             "backpack": "hauler_frame", "device_1": "kerosene_lamp"})",
         "unarmed"},
        {R"({"head": "pvp_legend_b_head", "chest": "pvp_legend_b_chest", "armor": "pvp_legend_b_armor",
             "legs": "pvp_legend_b_legs", "feet": "pvp_legend_b_feet"})",
         "ak47_custom"}};
    struct Light {
        const char* name;
        double hour;
        bool lamp;
    };
    for (const Light& light : {Light{"day", NOON, false}, {"night", MIDNIGHT, false}, {"lamp", MIDNIGHT, true}})
        for (const int metres : {3, 10, 25}) {
            Value profile = someone();
            if (light.lamp) {
                profile.set(
                    {"equipment", "device_1"},
                    Value::record({{"definition_id", "flashlight"}, {"instance_id", "f1"}, {"charge_seconds", 900}}));
                profile.set("vision", Value::record({{"flashlight", "f1"}}));
            }
            Moment moment("razdolye", "yard", time_of("razdolye", light.hour, "clear"), profile);
            const double metre = 1 / moment.field->place()->mpp;
            // On the road, beside the bus stop.
            for (int i = 0; i < 6; i++) {
                RemotePlayer& person = moment.add_person(
                    "Прохожий", moment.ahead(metres * metre, (i - 2.5 + 0.45 * (metres - 3)) * metre));
                person.equipment = json::read(ALL[i].worn).value_or(Value());
                person.weapon = ALL[i].weapon;
                person.aim += i % 3 * 0.8;
            }
            // They are dressed beside the frames.
            const auto is_dressed = [&moment](const RemotePlayer& person) {
                const RetroActor* actor = moment.field->person_actor(person.model);
                return actor && actor->sprite_key.starts_with("gear/");
            };
            for (int i = 0; i < 500 && !std::ranges::all_of(moment.state->remote_players, is_dressed); i++) {
                moment.pass(FRAME);
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            }
            moment.pass(0.2);
            moment.save(folder, worded("crowd_%s_%d", light.name, metres));
            if (light.hour != NOON || metres != 3)
                continue;
            // One after the other is hurt, rides, or falls.
            for (size_t i = 0; i < moment.state->remote_players.size(); i++) {
                RemotePlayer& person = moment.state->remote_players[i];
                person.health = i < 2 ? 60 : i < 4 ? 0 : person.health;
                person.riding = i == 5;
                person.equipment.set("transport", Value::record({{"definition_id", "vehicle_lastochka"}}));
            }
            moment.pass(0.1);
            moment.save(folder, "crowd_hurt");
            moment.pass(1);
            moment.save(folder, "crowd_fallen");
        }
}

void draw_torch(const std::string& folder) {
    for (const char* lamp : {"flashlight", "kerosene_lamp", "search_lamp"}) {
        Value profile = someone();
        profile.set({"equipment", "device_1"},
                    Value::record({{"definition_id", lamp}, {"instance_id", "f1"}, {"charge_seconds", 900}}));
        profile.set("vision", Value::record({{"flashlight", "f1"}}));
        Moment moment("razdolye", "yard", time_of("razdolye", MIDNIGHT, "clear"), profile);
        moment.add_enemy("marauders", moment.ahead(250, 20), Value::record({{"name", "Мародёр"}}));
        moment.pass(0.5);
        moment.save(folder, "torch_" + std::string(lamp));
    }
}

void draw_goggles(const std::string& folder) {
    Value profile = someone();
    profile.set({"equipment", "night_vision"},
                Value::record({{"definition_id", "nvg_cat"}, {"instance_id", "n1"}, {"charge_seconds", 900}}));
    profile.set("vision", Value::record({{"nvg", "n1"}}));
    Moment moment("razdolye", "yard", time_of("razdolye", MIDNIGHT, "clear"), profile);
    moment.add_enemy("marauders", moment.ahead(250, 20), Value::record({{"name", "Мародёр"}}));
    moment.pass(0.5);
    moment.save(folder, "goggles");
}

void draw_indoors(const std::string& folder) {
    for (const auto& [map, room] :
         {std::pair{"razdolye", "shop"}, {"razdolye", "home_nikitichna"}, {"yurga", "flat_floor_2"}})
        for (const double hour : {NOON, MIDNIGHT}) {
            Value profile = someone();
            profile.set(
                {"equipment", "device_1"},
                Value::record({{"definition_id", "flashlight"}, {"instance_id", "f1"}, {"charge_seconds", 900}}));
            if (hour == MIDNIGHT)
                profile.set("vision", Value::record({{"flashlight", "f1"}}));
            Moment moment(map, room, time_of(map, hour, "clear"), profile);
            moment.pass(0.5);
            moment.save(folder, worded("indoors_%s_%s", room, hour == NOON ? "day" : "night"));
        }
}

void draw_rift(const std::string& folder) {
    Moment moment("razdolye", "yard", time_of("razdolye", NOON, "clear"));
    moment.field->open_rift("forest", moment.ahead(130, 10));
    for (const double seconds : {0.3, 0.6, 1.5}) {
        moment.pass(seconds);
        moment.save(folder, "rift_" + std::to_string(static_cast<int>(seconds * 10)));
    }
}

void draw_weather(const std::string& folder) {
    for (const auto& [map, kind] : {std::pair{"razdolye", "rain"}, {"avrorsk", "fog"}}) {
        Moment moment(map, "yard", time_of(map, NOON, kind));
        moment.pass(3);
        moment.save(folder, std::string("weather_") + kind);
    }
    // While lightning strikes before one.
    double time = 0;
    const auto strikes = [&time] {
        const auto strike = RetroSkies::discharge(time).strike;
        return strike && std::abs(strike->heading - 0.5) < 0.05;
    };
    for (time = 1800 * 13; !strikes(); time += 0.1) {
    }
    Moment moment("razdolye", "yard", time);
    moment.field->yaw = 0;
    for (int i = 0; i < 4; i++) {
        moment.pass(FRAME);
        moment.save(folder, "discharge_" + std::to_string(i));
    }
}

// The heart of the laboratory lives, bursts, lies there dead and is whole again.
void draw_core(const std::string& folder) {
    Moment moment("uley", "core_hall", NOON);
    moment.state->point = {1700, 1420};
    const auto health = [&moment](int left) {
        moment.state->population = Value::list();
        moment.add_enemy("uley_core", {1700, 652},
                         Value::record({{"name", "Ядро"}, {"level", 60}, {"health", left}, {"max_health", 9000}}));
    };
    health(9000);
    moment.pass(1);
    moment.save(folder, "core_0");
    health(0);
    moment.pass(1.2);
    moment.save(folder, "core_1");
    moment.pass(0.6);
    moment.save(folder, "core_2");
    moment.pass(3);
    moment.save(folder, "core_3");
    health(9000);
    moment.pass(0.5);
    moment.save(folder, "core_4");
}

// The way to it, while it lives and while it waits to come back.
void draw_corridor(const std::string& folder) {
    for (const bool alive : {true, false}) {
        Value profile = someone();
        profile.set({"travel", "cordon", "boss_timer", "respawn_at"}, alive ? 0 : NOON + 3600);
        Moment moment("uley", "core_lobby", NOON, profile);
        moment.state->point = {633, 560};
        moment.field->yaw = -0.75;
        moment.pass(0.5);
        moment.save(folder, alive ? "corridor_alive" : "corridor_dead");
    }
}

// A ruin becomes a home, one thing after the other.
void draw_home(const std::string& folder) {
    Moment moment("shelter", "house", NOON);
    moment.state->point = {338, 404};
    moment.field->yaw = 0.5;
    const std::pair<const char*, Value> steps[] = {{"stove", "shelter_stove_1"},   {"bed", "shelter_bed_2"},
                                                   {"carpet", "shelter_carpet_2"}, {"dresser", "shelter_dresser_2"},
                                                   {"pet_bed", "shelter_pet_bed"}, {"workbench", "shelter_workbench"}};
    Value profile = Value::record({{"shelter", Value::record({{"level", 1}, {"placed", Value::record()}})}});
    int number = 0;
    const auto show = [&] {
        moment.field->place()->shelter_profile = profile;
        moment.pass(0.6);
        moment.save(folder, "home_" + std::to_string(number++));
    };
    show();
    // He looks at the place for a bed, with one in his backpack.
    profile.set("inventory", Value::list({Value::record({{"definition_id", "shelter_bed_1"}})}));
    moment.state->point = {300, 330};
    moment.field->yaw = 1.25;
    moment.field->pitch = -0.45;
    for (int i = 0; i < 30; i++) {
        moment.field->shelter_object(profile);
        moment.pass(FRAME);
    }
    moment.save(folder, "home_aim");
    moment.state->point = {338, 404};
    moment.field->shelter_object({});
    moment.field->yaw = 0.5;
    moment.field->pitch = 0;
    for (const auto& [slot, piece] : steps) {
        profile.set({"shelter", "placed", slot}, piece);
        show();
    }
    for (const int level : {2, 3}) {
        profile.set({"shelter", "level"}, level);
        show();
    }
    profile.set({"shelter", "pet"}, "barsik");
    profile.set({"shelter", "painting"}, Value::record({{"definition_id", "painting_cat"}}));
    profile.set({"shelter", "placed", "stove"}, "shelter_stove_3");
    show();
}

// His dog and his car inside the gate, by day and at night.
void draw_own(const std::string& folder) {
    for (const double hour : {NOON, MIDNIGHT}) {
        Value profile = someone();
        profile.set({"equipment", "transport"},
                    Value::record({{"definition_id", "vehicle_sokol"}, {"instance_id", "v"}, {"paint", "fire"}}));
        Moment moment("razdolye", "yard", time_of("razdolye", hour, "clear"), profile);
        const retro_gates::Gate& gate = retro_gates::gates("razdolye").front();
        moment.state->point = gate.centre - gate.normal * 420;
        moment.field->yaw = turn_to_look(gate.normal);
        moment.state->pet =
            Value::record({{"id", "chap"}, {"direction", 2}, {"point", to_value(moment.ahead(110, -40))}});
        moment.pass(0.5);
        moment.save(folder, hour == NOON ? "own_day" : "own_night");
    }
}

// What covers the way to a place, into a room, along a road, into a duel and back to the road.
void draw_cards(const std::string& folder) {
    const std::optional<Point> here = world_roads::centre("razdolye");
    const std::pair<const char*, LoadingCard> cards[] = {
        {"place", LoadingCard::place("razdolye")},
        {"room", LoadingCard::place("avrorsk", "clinic")},
        {"road", LoadingCard::place("zone_kemerovo__energograd_garages")},
        {"duel", LoadingCard::world(here, "Подпольная арена", "Дуэль")},
        {"return", LoadingCard::world(here, "Возвращение на дорогу", "Дувивув · навигатор")}};
    auto* screen = tree().root().add<RetroLoadingScreen>();
    for (const auto& [name, card] : cards) {
        screen->open(card);
        screen->report("Деревья и трава", 0.55);
        for (int i = 0; i < 20; i++) {
            Clock::move(FRAME);
            tree().frame();
        }
        save_picture(folder, std::string("card_") + name);
    }
    screen->free_later();
    tree().frame();
}

constexpr Written ALL[] = {{"calls", draw_calls},     {"pack", draw_pack},       {"warnings", draw_warnings},
                           {"boss", draw_boss},       {"grenade", draw_grenade}, {"aim", draw_aim},
                           {"hands", draw_hands},     {"ride", draw_ride},       {"camp", draw_camp},
                           {"lands", draw_lands},     {"hall", draw_halls},      {"own_camp", draw_own_camp},
                           {"lamp", draw_lamp},       {"crowd", draw_crowd},     {"torch", draw_torch},
                           {"goggles", draw_goggles}, {"rift", draw_rift},       {"indoors", draw_indoors},
                           {"weather", draw_weather}, {"core", draw_core},       {"corridor", draw_corridor},
                           {"home", draw_home},       {"own", draw_own},         {"card", draw_cards},
                           {"pit", draw_pit}};
}

void draw_moments(const std::string& folder, std::string_view which) {
    for (const Written& moment : ALL)
        if (which.empty() || text::holds(which, moment.name))
            moment.draw(folder);
}
