// What there is to do in the field: the five detectors, the bar of a capture, and the windows of doors, drivers and
// boats.
#include "Data/Models/geometry.h"
#include "Data/Models/rows.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/json.h"
#include "Platform/Interface/flow.h"
#include "Systems/Field/anomaly_capture.h"
#include "Systems/Field/anomaly_radar.h"
#include "Systems/Field/code_lock_view.h"
#include "Systems/Field/ferry_dialog.h"
#include "Systems/Field/guide_dialog.h"
#include "Tools/gallery/page.h"

namespace {

Value read(const char* text) {
    return json::read(text).value_or(Value());
}

Value player() {
    Value profile = starter_profile::make("gallery", "Путник", 1.7e9);
    profile.set("level", 9);
    profile.set("rubles", 300);
    for (const char* map : {"burned_ozerki", "oparino", "topi", "kemerovo"})
        profile.set({"campaign", "visits", map}, 1.0);
    return profile;
}

Value object(const char* room, const char* map, const char* id) {
    return rows::find(geometry::objects(room, map), "id", id);
}

}

void show_hunt(Column& page) {
    struct Reading {
        const char* detector;
        const char* scan;
        double radiation, psyche;
    };
    const Reading readings[] = {
        {"detector_signal", R"({"mode": "area", "center": [600, -300], "radius": 220})", 12, 8},
        {"detector_proton", R"({"mode": "area", "center": [-400, 500], "radius": 140})", 41, 20},
        {"detector_vector", R"({"mode": "point", "center": [300, 420], "radius": 80})", 55, 40},
        {"detector_peleng", R"({"mode": "point", "center": [1900, -900], "radius": 30})", 73, 62},
        {"detector_svarog", R"({"mode": "exact", "center": [-200, -380], "radius": 0})", 100, 95},
        {"detector_signal", R"({"empty": true})", 3, 0},
        {"", "{}", 0, 0},
    };
    auto* radars = section(page, "Детекторы: район, точка, за краем шкалы, захват, пусто, не надет")->add<Flow>();
    radars->set_gaps(16, 16);
    for (const Reading& reading : readings) {
        Value profile = player();
        if (*reading.detector)
            profile.set({"equipment", "device_1"}, Value::record({{"definition_id", reading.detector}}));
        Value scan = read(reading.scan);
        scan.merge(Value::record({{"slot", "device_1"}, {"seq", 1}, {"at", 100}, {"next_at", 104}}));
        profile.set("anomaly", Value::record({{"scan", scan}, {"dose", 0.34}}));
        profile.set("radiation", reading.radiation);
        profile.set({"needs", "psyche"}, reading.psyche);
        auto* radar = radars->add<anomaly_radar>();
        radar->set_least(240, 293);
        radar->update_state(profile, 100.3, {});
    }
    auto* bars = row_of(*section(page, "Захват: перед началом, в ходе, на воде, после"));
    struct Moment {
        const char* record;
        double now;
        Colour zone;
        const char* result;
    };
    const Moment moments[] = {
        {R"({"step": 1, "steps": 3, "started_at": 11, "center": 0.6, "width": 0.3, "phase": 0, "speed": 0.5})", 10,
         rgb(0x58f27a), ""},
        {R"({"step": 2, "steps": 3, "started_at": 9, "center": 0.4, "width": 0.2, "phase": 0, "speed": 0.5})", 10,
         rgb(0xffb43b), ""},
        {"{}", 10, {}, "captured"},
    };
    for (const Moment& moment : moments) {
        auto* bar = bars->add<anomaly_capture>();
        bar->set_least(500, 170);
        bar->update_state(read(moment.record), moment.now, moment.zone);
        if (*moment.result)
            bar->result(moment.result);
    }
}

std::vector<GalleryScreen> activity_screens() {
    return {{"code_lock", "Кодовый замок",
             [](Control& window) {
                 window.add<code_lock_view>("room_94")->open(player(), object("core_lobby", "uley", "door_room_94"),
                                                             1.7e9);
             }},
            {"guide", "Водитель",
             [](Control& window) {
                 window.add<guide_dialog>()->open(player(), "razdolye", object("yard", "razdolye", "guide"));
             }},
            {"ferry", "Лодка",
             [](Control& window) { window.add<ferry_dialog>()->open(player(), object("yard", "oparino", "ferry")); }}};
}
