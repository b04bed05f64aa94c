/*
 * Works out which people, doors and search spots of the present room need a mark, and keeps one
 * sprite for each. When the inputs have changed, update() gathers the kills still owed, builds the
 * map of wanted marks and has _show() bring the sprites in line with it. The kills must come
 * first, because the search behind doors reads them; mark_enemy() uses them too, for enemies that
 * are shown. see_from() changes only the size of door marks, to suit the distance.
 */
#include "Systems/Retro/View/retro_quest_marks.h"

#include <algorithm>

#include "Data/Models/area_progress.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/shelter_model.h"
#include "Platform/Core/format.h"
#include "Platform/Scene/tween.h"
#include "Platform/Space/sign.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_population.h"

namespace {

constexpr Colour RED = rgb(0xe0533a), OUTLINE = rgb(0x1b1610);
constexpr std::string_view ENEMY_MARK = "QuestMark";

// All that marks depend on: also what lies in searched places.
Value inputs_of(const Value& profile) {
    return Value::list({campaign_model::indicator_inputs(profile), profile["adventure"]["quest_state"],
                        profile["adventure"]["areas"], profile["adventure"]["container_areas"]});
}

}

void RetroQuestMarks::update(const Value& profile) {
    // An empty profile leaves the marks as they are.
    if (profile.empty() || same(profile, _profile))
        return;
    // Kept even if the inputs turn out equal, so that the next call with this profile ends at the
    // first test.
    _profile = profile;
    Value inputs = inputs_of(profile);
    if (inputs == _inputs)
        return;
    _inputs = std::move(inputs);
    _find_kills(profile);
    _show(_wanted(profile));
}

void RetroQuestMarks::_find_kills(const Value& profile) {
    // Built from nothing each time, so finished quests and full counts drop out.
    _kills.clear();
    for (const auto& [quest, record] : profile["campaign"]["quests"].entries()) {
        if (campaign_model::state(profile, quest.view()) != "active")
            continue;
        for (const Value& target : campaign_model::current_stage(profile, quest.view())["kills"].items())
            if (campaign_model::kill_count(profile, quest.view(), target) < target["count"].whole())
                _kills[target["site"].text()].insert(target["enemy"].text());
    }
}

// Each key joins a prefix and the object's id. It stays the same from call to call, which lets
// _show() find the sprite again, and a door can have two marks.
RetroQuestMarks::Marks RetroQuestMarks::_wanted(const Value& profile) const {
    constexpr double SPOT = 1.3;
    // Under a roof it stays between a keeper's head and the sign behind him.
    const double person = _place.outdoor ? 2.45 : 2.04, size = _place.outdoor ? 0.42 : 0.26;
    const Value indicators = campaign_model::npc_indicators(profile);
    Marks marks;
    for (const Value& object : _place.room["objects"].items()) {
        if (object["point"].size() < 2)
            continue;
        const std::string id = object["id"].text(), kind = object["kind"].text();
        if (geometry::is_person(object)) {
            const std::string npc = object["npc"].text(), state = indicators[npc]["state"].text();
            if (state != "available" && state != "ready" && state != "active")
                continue;
            // The keeper of the shelter has a house in place of the usual mark, but only while
            // something is available from him.
            const bool is_keeper = state == "available" && npc == shelter_model::rules()["npc"].view();
            // Placed over the spot where the population puts the figure, not over the object's own
            // point. A quest under way gets a smaller mark, at most 0.24 high.
            marks["npc/" + id] = {.picture = is_keeper ? "house" : state,
                                  .place = _place.population->stand_of(object).place + Point3{0, person, 0},
                                  .height = state == "active" ? std::min(0.24, size) : size};
        } else if (kind == "search" && object["forage"].is_null()) {
            // Only spots without forage get here, and they are marked only while a quest needs
            // them searched.
            const std::string site = geometry::container_site(_place.map_id, _place.room_id, id);
            if (!site.empty() && area_progress::quest_search_needed(profile, site))
                marks["search/" + id] = {
                    .picture = "available", .place = _place.m(object["point"]) + Point3{0, SPOT, 0}, .height = 0.28};
        } else if (kind == "door") {
            _mark_door(profile, indicators, object, marks);
        }
    }
    return marks;
}

void RetroQuestMarks::_mark_door(const Value& profile, const Value& indicators, const Value& door, Marks& marks) const {
    constexpr double APART = 0.45;
    // In the open it stands over the house's sign, and is known from the other end of the village.
    const double high = _place.outdoor ? 3.9 : 2.6, size = _place.outdoor ? 1.1 : 0.5;
    // Starting with the present room keeps the search from coming back through this door and
    // counting what lies here.
    std::set<std::string, std::less<>> seen = {_place.room_id};
    const std::string id = door["id"].text(), to = door["to"].text();
    const Need need = _need_of(profile, to, seen);
    const std::string giver =
        campaign_model::wanted_there(indicators, _place.scenes["maps"][_place.map_id]["rooms"][to]["objects"]);
    const Point3 at = _place.m(door["point"]) + Point3{0, high, 0};
    // Two marks move apart in proportion to their size: 0.45 to each side indoors, 0.45 * 1.1 /
    // 0.5 = 0.99 outdoors. A single one stays over the middle of the door.
    const double apart = need != NOTHING && !giver.empty() ? APART * size / 0.5 : 0;
    if (need != NOTHING)
        marks["door/" + id] = {.picture = "arrow",
                               .place = at - Point3{apart, 0, 0},
                               .height = size,
                               .colour = need == KILL ? RED : Colour(),
                               .at_door = true};
    if (!giver.empty())
        marks["door/giver/" + id] = {
            .picture = giver, .place = at + Point3{apart, 0, 0}, .height = size, .at_door = true};
}

// Goes from room to room through the doors and returns the most urgent need found. `seen` is
// shared by the whole search, so rooms that lead to each other can't keep it going forever.
RetroQuestMarks::Need RetroQuestMarks::_need_of(const Value& profile, std::string_view room,
                                                std::set<std::string, std::less<>>& seen) const {
    const std::string& map = _place.map_id;
    // The yard ends the search, or a door could answer for houses across it. The room is entered
    // in `seen` last, after the other tests have passed.
    if (room.empty() || room == "yard" || !_place.scenes["maps"][map]["rooms"].has(room) || !seen.emplace(room).second)
        return NOTHING;
    const Value& its = geometry::room_data(room, map);
    const bool has_site = its["site"].is_text();
    // Sites in _kills are written as map/site, so the map has to be put in front.
    if (has_site && _kills.contains(map + "/" + its["site"].text()))
        return KILL;
    Need need = NOTHING;
    for (const Value& object : its["objects"].items()) {
        if (object["kind"].view() == "search") {
            // A room without a site of its own is matched by the region of its search spots, or by
            // the room's region where a spot names none.
            if (!has_site && _kills.contains(map + "/" + object["region"].text(its["region"].text())))
                return KILL;
            const std::string site = geometry::container_site(map, room, object["id"].text());
            if (!site.empty() && area_progress::quest_search_needed(profile, site))
                need = std::max(need, SEARCH);
        } else if (object["kind"].view() == "door") {
            // The order of Need makes max() pick the more urgent one: KILL over SEARCH over
            // NOTHING.
            need = std::max(need, _need_of(profile, object["to"].view(), seen));
            // Nothing ranks higher, so the remaining objects needn't be looked at.
            if (need == KILL)
                return KILL;
        }
    }
    return need;
}

void RetroQuestMarks::_show(const Marks& marks) {
    // A mark whose picture has changed goes too: the texture is set only when a sprite is made,
    // and the loop below makes a new one at once.
    std::erase_if(_shown, [&](const auto& entry) {
        const auto found = marks.find(entry.first);
        const bool gone = found == marks.end() || found->second.picture != entry.second.picture;
        if (gone)
            entry.second.sprite->free_later();
        return gone;
    });
    for (const auto& [key, mark] : marks) {
        auto [found, is_new] = _shown.try_emplace(key);
        Shown& shown = found->second;
        // Renewed for known marks as well, since the rocking reads it: a mark that has moved rocks
        // about its new height.
        shown.level = mark.place.y;
        shown.height = mark.height;
        if (is_new) {
            shown.picture = mark.picture;
            shown.sprite = _place.add<Sprite>(
                RetroAssets::texture(worded("Data/Art/Retro/ui/marks/%s.png", mark.picture)), mark.place);
            shown.sprite->set_name("QuestMarkArt");
            shown.sprite->facing = Facing::fully;
            // It rocks for as long as it is there.
            constexpr double SWING = 0.07, SECONDS = 1.1;
            // `shown` is held by reference, which works because std::map leaves its entries in
            // place while others come and go.
            const auto rock = [sprite = shown.sprite, &shown](double off) { sprite->place.y = shown.level + off; };
            // The second slide starts where the first ends and finishes where that began, so the
            // loop has no jump.
            shown.sprite->tween()
                .slide(-SWING, SWING, SECONDS, rock, Curve::sine_in_out)
                .slide(SWING, -SWING, SECONDS, rock, Curve::sine_in_out)
                .loop();
        }
        // The height above ground is left to the rocking; setting it here would make the mark jerk
        // at each update.
        shown.sprite->place = {mark.place.x, shown.sprite->place.y, mark.place.z};
        shown.sprite->set_height(mark.height);
        shown.sprite->tint = mark.colour;
        // Those of doors show through walls.
        shown.sprite->over_all = mark.at_door;
    }
}

// Door marks grow with distance so that they don't shrink to nothing: one of 1.1 keeps its size up
// to about 37 m and is 3 tall at 100 m. It reckons from the stored height, so they shrink again as
// he comes nearer.
void RetroQuestMarks::see_from(Point3 eyes) {
    // What is left of it at any distance, in metres a metre.
    constexpr double LEAST = 0.03;
    for (auto& [key, shown] : _shown)
        if (shown.sprite->over_all)
            shown.sprite->set_height(std::max(shown.height, LEAST * shown.sprite->place.distance(eyes)));
}

void RetroQuestMarks::mark_enemy(RetroActor& enemy, const Value& body, bool alive) {
    const auto site = _kills.find(body["site"].view());
    // The kills list kinds, while the body carries the id of one enemy.
    const std::string_view kind = ecology_model::kind(body["enemy_id"].view());
    const bool wanted = alive && site != _kills.end() && site->second.contains(std::string(kind));
    // The enemy itself holds the mark as a named child, so no list is kept here and repeated calls
    // don't add a second one.
    Node* known = enemy.child(ENEMY_MARK);
    if (known && !wanted) {
        known->free_later();
    } else if (!known && wanted) {
        auto* mark = enemy.add<Sign>("!",
                                     SignLook{.font = RetroKit::sign_font(),
                                              .size = 48,
                                              .pixel = 0.011,
                                              .colour = RED,
                                              .outline = 12,
                                              .outline_colour = OUTLINE,
                                              .facing = Facing::fully},
                                     Point3{0, enemy.height + 1.1, 0});
        mark->set_name(std::string(ENEMY_MARK));
    }
}
