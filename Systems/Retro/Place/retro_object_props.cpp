#include "Systems/Retro/Place/retro_object_props.h"

#include "Data/Models/piece_kinds.h"
#include "Platform/Core/meanwhile.h"
#include "Platform/Core/text.h"
#include "Platform/Space/sign.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_settlement.h"

namespace {

// Pixels: how far from its point a solid may lie, and how near a drawn piece serves another point, too.
constexpr double REACH = 100;

// Latin stems stand at the end of a word, Russian ones at its beginning: so a machine tool is no tank.
struct Stems {
    std::string_view kind;
    std::vector<std::string_view> latin, russian;
};
const Stems STEMS[] = {
    {"tank", {"tank", "apc", "armored"}, {"танк", "бтр", "бронетранс"}},
    {"helicopter", {"helicopter"}, {"вертол"}},
    {"tractor", {"tractor"}, {"трактор"}},
    {"bus", {"bus"}, {"автобус"}},
    {"cart", {"cart"}, {"тележ", "вагонет"}},
    {"plane", {"plane"}, {"самол"}},
    {"car", {"car", "truck"}, {"машин", "автомоб", "грузовик", "лесовоз", "бензовоз", "самосвал", "топливозаправ"}}};

std::vector<std::string> words_of(const std::string& text) {
    std::vector<std::string> words(1);
    for (const char32_t letter : text::characters(text)) {
        if (text::is_letter(letter))
            words.back() += text::from_characters({&letter, 1});
        else if (!words.back().empty())
            words.emplace_back();
    }
    return words;
}

}

std::string RetroObjectProps::kind_of_object(const Value& object) {
    if (object["kind"].view() == "well")
        return "well";
    if (object["kind"].view() != "search" || !object["forage"].is_null())
        return {};
    const auto words = words_of(text::lower(object["id"].text() + " " + object["name"].text()));
    const auto holds = [&](std::string_view stem, bool at_end) {
        return std::ranges::any_of(
            words, [&](const std::string& word) { return at_end ? word.ends_with(stem) : word.starts_with(stem); });
    };
    for (const Stems& stems : STEMS)
        if (std::ranges::any_of(stems.latin, [&](auto stem) { return holds(stem, true); }) ||
            std::ranges::any_of(stems.russian, [&](auto stem) { return holds(stem, false); }))
            return std::string(stems.kind);
    return {};
}

bool RetroObjectProps::_in_yard() const {
    return _place.room_id == "yard" && _place.map_id != "world";
}

void RetroObjectProps::match() {
    constexpr double THINNEST = 20, WELL = 300, LONGEST = 700, WIDEST = 350;
    if (!_in_yard())
        return;
    const Value& room = _place.room;
    const auto is_planned = [&](const Value& solid) {
        const auto stands = [&](const Value& items) {
            return std::ranges::any_of(items.items(), [&](const Value& item) { return item["rect"] == solid; });
        };
        return room["camp_solids"].contains(solid) || stands(room["retro_build"]) || stands(room["retro_decor"]);
    };
    std::vector<Value> bare;
    for (const Value& solid : room["solids"].items())
        if (!is_planned(solid))
            bare.push_back(solid);
    for (const Value& object : room["objects"].items()) {
        const std::string kind = kind_of_object(object);
        if (kind.empty() || object["point"].size() < 2)
            continue;
        const Point at{object["point"][0].real(), object["point"][1].real()};
        const Value* best = nullptr;
        double nearest = REACH;
        for (const Value& solid : bare) {
            const double longer = std::max(solid[2].real(), solid[3].real()),
                         shorter = std::min(solid[2].real(), solid[3].real());
            const bool fits = kind == "well" ? longer <= WELL : longer <= LONGEST && shorter <= WIDEST;
            const double away = RetroKit::px_distance(solid, at);
            if (fits && shorter >= THINNEST && away < nearest) {
                nearest = away;
                best = &solid;
            }
        }
        if (best)
            _taken.emplace_back(*best, kind);
    }
}

std::string RetroObjectProps::kind_of(const Value& pixels) const {
    // The last claim counts.
    for (auto claim = _taken.rbegin(); claim != _taken.rend(); ++claim)
        if (claim->first == pixels)
            return claim->second;
    return {};
}

void RetroObjectProps::add_lone(RetroMeshBatch& batch) {
    if (!_in_yard())
        return;
    for (const Value& object : _place.room["objects"].items()) {
        const std::string kind = kind_of_object(object);
        if (kind.empty() || object["point"].size() < 2 || _has_find(object["point"]))
            continue;
        const Point at = _place.m(object["point"]).ground();
        const bool is_well = kind == "well";
        const auto& drawn = is_well ? _kit.settlement->drawn_water() : _kit.settlement->drawn_vehicles();
        if (std::ranges::any_of(drawn, [&](const Rect& own) { return own.grown(REACH * _place.mpp).holds(at); }))
            continue;
        const Size size = is_well                               ? Size{1.6, 1.6}
                          : kind == "tractor" || kind == "cart" ? Size{3.4, 2.4}
                                                                : Size{4.4, 1.9};
        const Rect spot = _free_beside(at, size);
        if (spot.empty())
            continue;
        const double mpp = _place.mpp;
        Value item = Value::record({{"id", _place.map_id + "_lone_" + object["id"].text()}, {"kind", kind}});
        item.set("rect", Value::list({spot.x / mpp, spot.y / mpp, spot.width / mpp, spot.height / mpp}));
        const Meanwhile seen(_kit.visual_only, true);
        _kit.settlement->plan(batch, spot, item);
    }
}

void RetroObjectProps::add_anomaly_exit() {
    if (_place.map_id != "world" || !_place.room["anomaly"].is_record())
        return;
    for (const Value& object : _place.room["objects"].items()) {
        if (object["id"].view() != "gate" || object["point"].size() < 2)
            continue;
        auto* exit = _place.add<Thing>(_place.m(object["point"]));
        exit->set_name("AnomalyExit");
        const Finish rift({.tint = {0.62f, 0.85f, 1}, .cover = Cover::blended, .lit = false, .shader = "retro_rift"});
        exit->add<Model>(shapes::quad({2.2, 3.4}).with(rift), Point3{0, 1.75, 0});
        const Finish stone = RetroAssets::surface("plaster", {0.6f, 0.6f, 0.62f});
        RetroMeshBatch posts;
        const auto part = [&](const Rect& ground, double low, double high, Size tile) {
            RetroMeshBatch::Sides sides = RetroMeshBatch::sides(stone, tile);
            sides.top = {stone, {1, 1}};
            posts.box(ground, low, high, sides);
        };
        for (const double x : {-1.35, 1.35})
            part(Rect({x, 0}, {}).grown(0.2), 0, 3.6, {1, 2});
        part({-1.65, -0.22, 3.3, 0.44}, 3.6, 3.95, {2, 1});
        exit->add<Model>(posts.commit("exit_posts"));
        exit->add<Sign>("ВЫХОД",
                        SignLook{.font = RetroKit::sign_font(),
                                 .size = 64,
                                 .pixel = 0.012,
                                 .colour = {0.85f, 0.95f, 1},
                                 .outline = 10,
                                 .outline_colour = {0.05f, 0.08f, 0.12f},
                                 .facing = Facing::fully},
                        Point3{0, 4.6, 0});
        auto* light = exit->add<PointLight>(Point3{0, 1.8, 0.6});
        light->colour = {0.6f, 0.8f, 1};
        light->energy = 1.6;
        light->range = 8;
    }
}

// A rucksack from a lorry's footboard lies there without the lorry.
bool RetroObjectProps::_has_find(const Value& point) const {
    constexpr double NEAR = 60;
    const Point at{point[0].real(), point[1].real()};
    return std::ranges::any_of(_place.room["retro_build"].items(), [at](const Value& item) {
        return piece_kinds::of(item["kind"].view()).builder == "find" && RetroKit::px_distance(item["rect"], at) < NEAR;
    });
}

Rect RetroObjectProps::_free_beside(Point at, Size size) const {
    constexpr double NEAR = 0.7;
    const Rect bounds = _place.rect(_place.room["bounds"]);
    const auto is_free = [&](const Rect& spot) {
        if (!bounds.holds(spot))
            return false;
        for (const Value& solid : _place.room["solids"].items())
            if (_place.rect(solid).grown(0.3).overlaps(spot))
                return false;
        for (const Value& object : _place.room["objects"].items())
            if (object["point"].size() >= 2 && spot.grown(0.4).holds(_place.m(object["point"]).ground()))
                return false;
        return true;
    };
    for (const Point way : {Point{0, -1}, Point{0, 1}, Point{-1, 0}, Point{1, 0}}) {
        const double reach = NEAR + (way.x != 0 ? size.x : size.y) / 2;
        const Rect spot(at + way * reach - size / 2, size);
        if (is_free(spot))
            return spot;
    }
    return {};
}
