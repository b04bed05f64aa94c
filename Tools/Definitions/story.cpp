#include <set>

#include "Data/Models/area_progress.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_sources.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Tools/Definitions/contents.h"
#include "Tools/Definitions/known_ids.h"
#include "Tools/Definitions/special_rules.h"

namespace {

constexpr const char* FILE_NAME = "campaign.json";
constexpr double PLENTY = 100;

class Story {
public:
    explicit Story(Faults& faults) : _faults(faults) {}

    void check() {
        for (const Entry& npc : game_data::parsed(FILE_NAME)["npcs"].entries())
            stands(npc);
        for (const Entry& lock : game_data::parsed(FILE_NAME)["locks"].entries())
            opens(lock);
        for (const Value& quest : game_data::parsed(FILE_NAME)["quests"].items())
            check(quest);
        for (const Entry& map : game_data::parsed("local_scenes.json")["maps"].entries())
            for (const Entry& room : map.value["rooms"].entries())
                for (const Value& camp : room.value["camps"].items())
                    check_lair(camp["lair"], map.key.text() + "/" + room.key.text() + "/lair");
    }

private:
    void add(const std::string& path, const std::string& what) { _faults.push_back({FILE_NAME, path, what}); }

    // Nearness is computed from the region, and on a field map from an object in one of its rooms.
    void stands(const Entry& npc) {
        const std::string path = "npcs/" + std::string(npc.name());
        const Value map = npc.value["map"];
        bool has_region = false;
        for (const Value& region : game_data::parsed("world.json")["maps"][map.view()]["regions"].items())
            has_region |= region["id"] == npc.value["region"] &&
                          (region["resident"]["npc_id"] == npc.key || region["merchant_id"] == npc.key ||
                           region["additional_merchants"].contains(npc.key));
        if (!has_region)
            add(path, "no region \"" + npc.value["region"].text() + "\" of " + map.text() + " has this person");
        bool has_object = false;
        for (const Entry& room : game_data::parsed("local_scenes.json")["maps"][map.view()]["rooms"].entries())
            for (const Value& object : room.value["objects"].items())
                has_object |= object["npc"] == npc.key;
        if (!has_object)
            add(path, "stands in no room of " + map.text());
    }

    void opens(const Entry& lock) {
        int64_t digits = 0;
        for (const Value& fragment : lock.value["fragments"].items())
            digits += int64_t(fragment["digits"].view().size());
        if (digits != lock.value["length"].whole())
            add("locks/" + std::string(lock.name()), "the fragments give " + std::to_string(digits) + " digits");
    }

    void check(const Value& quest) {
        const std::string path = "quests/" + quest["id"].text();
        if (std::set<std::string> above; needs_itself(quest, above))
            add(path, "waits for itself");
        check_talk(quest["offer"], path + "/offer");
        check_rewards(quest, quest["rewards"], path + "/rewards");
        for (const Entry& ending : quest["endings"].entries())
            check_rewards(quest, ending.value["rewards"], path + "/endings/" + std::string(ending.name()));
        int64_t index = 0;
        for (const Value& stage : quest["stages"].items()) {
            for (const Value& option : stage["talk"]["options"].items())
                for (const Value& outcome : {option, option["check"]["then"], option["check"]["else"]})
                    check_effects(quest, outcome["effects"], path + "/" + option["id"].text());
            if (campaign_model::is_final(quest, index) == stage["farewell"].empty())
                add(path, "the last stages, and no others, need a farewell that tells who waits next");
            check(stage, path + "/stages/" + std::to_string(index++));
        }
    }

    // Whoever gets a thing can use it then, without a craft that he may never learn.
    void check_rewards(const Value& quest, const Value& rewards, const std::string& path) {
        for (const Entry& reward : rewards.entries()) {
            const Value& item = item_catalog::peek(reward.name());
            if (item["required_level"].whole(1) > quest["level"].whole())
                add(path, worded("%s can't be used before level %d", reward.name(), item["required_level"].whole()));
            if (item.has("repair_kit") || item.has("fishing_groundbait"))
                add(path, std::string(reward.name()) + " can be used only with a profession");
        }
    }

    void check_effects(const Value& quest, const Value& effects, const std::string& path) {
        for (const Entry& flag : effects["flags"].entries())
            _flags.emplace(flag.key.text(), flag.value.text());
        if (effects.has("stage") && !effects["stage"].is_whole(0, int64_t(quest["stages"].size()) - 1))
            add(path, "leads to a missing stage");
        if (effects.has("ending") && !quest["endings"].has(effects["ending"].view()))
            add(path, "leads to a missing ending");
    }

    // Whoever lies in wait there lets him pass after such words.
    void check_lair(const Value& lair, const std::string& path) {
        for (const Value& word : lair["freed"].items())
            if (!_flags.contains({lair["flag"].text(), word.text()}))
                _faults.push_back({"local_scenes.json", path,
                                   "no answer sets the flag " + lair["flag"].text() + " to \"" + word.text() + "\""});
    }

    static bool needs_itself(const Value& quest, std::set<std::string>& above) {
        if (!above.insert(quest["id"].text()).second)
            return true;
        for (const Value& id : quest["previous"].items())
            if (needs_itself(campaign_model::quest(id.view()), above))
                return true;
        above.erase(quest["id"].text());
        return false;
    }

    // A region of a map, with or without a container.
    static bool is_place(std::string_view site) {
        const std::vector<std::string_view> parts = text::split(site, "/");
        return parts.size() > 1 &&
               !rows::find(game_data::parsed("world.json")["maps"][parts[0]]["regions"], "id", parts[1]).is_null();
    }

    void check(const Value& stage, const std::string& path) {
        for (const Value& place : stage["visits"].items())
            if (!known_ids::holds("map", place.view()) && !known_ids::holds("region", place.view()))
                add(path + "/visits", "there is no place \"" + place.text() + "\"");
        // An item that isn't handed in is only a hint that leads nowhere.
        for (const Entry& site : stage["find_at"].entries()) {
            if (!is_place(site.name()))
                add(path + "/find_at", "there is no place \"" + site.key.text() + "\"");
            for (const Entry& item : site.value.entries())
                if (!stage["items"].has(item.name()))
                    add(path + "/find_at", std::string(item.name()) + " isn't asked for");
        }
        for (const Entry& site : stage["search_plan"].entries())
            if (!area_progress::definition(site.name())["searchable"].boolean())
                add(path + "/search_plan", std::string(site.name()) + " can't be searched");
        check_finds(stage, path);
        check_talk(stage["talk"], path + "/talk");
        check_lines(stage["farewell"], path + "/farewell");
    }

    // How many of a thing one finds on the way through a place, on average; a merchant or the water always has more.
    static double lies_at(std::string_view item, std::string_view site) {
        using Way = ItemSource::Way;
        double found = 0;
        for (const ItemSource& source : item_sources::of(item)) {
            const Value& seller = campaign_model::data()["npcs"][source.where];
            const std::string where =
                source.way == Way::bought ? seller["map"].text() + "/" + seller["region"].text() : source.where;
            const std::string map(site.substr(0, site.find('/')));
            const bool is_there = where == site || where.starts_with(std::string(site) + "/") ||
                                  where.starts_with(map + "/roaming/") ||
                                  (source.way == Way::caught && site.starts_with(where + "/"));
            if (source.way == Way::cooked)
                for (const auto& [raw, count] : source.needs)
                    found +=
                        count > 0 && item_catalog::category(item_catalog::peek(raw)) == "food" ? lies_at(raw, site) : 0;
            else if (is_there)
                found += source.way == Way::found || source.way == Way::taken ? source.count : PLENTY;
        }
        return found;
    }

    // Whoever goes where the tracker sends him comes back with what was asked for.
    void check_finds(const Value& stage, const std::string& path) {
        for (const auto& [item, asked] : stage["items"].entries()) {
            double found = 0;
            bool is_named = false;
            for (const auto& [site, things] : stage["find_at"].entries()) {
                is_named |= things.has(item.view());
                if (things.has(item.view()))
                    found += lies_at(item.view(), site.view()) + stage["search_plan"][site.view()][item.view()].real();
            }
            if (is_named && found < asked.real())
                add(path + "/find_at", worded("%d of %s are asked for, and one finds %s there", asked.whole(),
                                              item.view(), short_decimals(found, 1)));
        }
    }

    void check_talk(const Value& talk, const std::string& path) {
        check_lines(talk["lines"], path);
        for (const Entry& node : talk["nodes"].entries())
            check_lines(node.value["lines"], path + "/" + std::string(node.name()));
        bool has_answer = talk["options"].empty();
        for (const Value& option : talk["options"].items()) {
            const std::string here = path + "/" + option["id"].text();
            const bool question = option.has("node");
            if (question && !talk["nodes"].has(option["node"].view()))
                add(here, "leads to a missing node");
            if (!question && !option.has("check") && option["reply"].view().empty())
                add(here, "gets no reply");
            check_condition(option["requires"], here);
            check_condition(option["check"]["if"], here);
            has_answer |= !question && !option.has("requires");
        }
        if (!has_answer)
            add(path, "a player may find no answer to give");
    }

    void check_lines(const Value& lines, const std::string& path) {
        for (const Value& line : lines.items()) {
            const std::string_view who = line["who"].view();
            if (who != "player" && who != "narrator" && !known_ids::holds("npc", who))
                add(path, "nobody is called \"" + std::string(who) + "\"");
            if (line["text"].view().empty() || text::length(line["text"].view()) > 400)
                add(path, "a line has no text, or more than 400 characters");
        }
    }

    void check_condition(const Value& condition, const std::string& path) {
        for (const Entry& item : condition["items"].entries())
            if (!known_ids::holds("item", item.name()))
                add(path, "wants the unknown item " + std::string(item.name()));
        for (const Value& quest : condition["done"].items())
            if (!known_ids::holds("quest", quest.view()))
                add(path, "wants the unknown quest " + quest.text());
        if (const Value wanted = condition["reputation"]; !wanted.is_null())
            if (!known_ids::holds("npc", wanted["npc"].view()) ||
                !wanted["level"].is_whole(0, int64_t(game_data::parsed("reputation.json")["levels"].size()) - 1))
                add(path, "wants an unknown reputation");
    }

    Faults& _faults;
    // Those that answers set, each with its value.
    std::set<std::pair<std::string, std::string>> _flags;
};

// The bodies of a group: each is of a kind that has looks, and together they are as strong as the group.
void check_members(Faults& faults, const Entry& group) {
    const auto add = [&](const Value& member, const char* what) {
        faults.push_back({"adventure.json", "enemies/" + std::string(group.name()) + "/" + member["id"].text(), what});
    };
    const auto check = [&](const Value& member) {
        const std::string_view id = member["id"].view(), kind = ecology_model::kind(id);
        if (kind == id || !known_ids::holds("enemy", kind))
            add(member, "is no known kind with a number");
    };
    int64_t health = 0;
    for (const Value& member : group.value["targets"].items()) {
        check(member);
        health += member["health"].whole();
    }
    if (group.value.has("merge"))
        check(group.value["merge"]);
    if (group.value.has("targets") && health != group.value["health"].whole())
        add({}, "its members have more or less health than the group");
}

const Value& rooms_of(const Value& map) {
    return game_data::parsed("local_scenes.json")["maps"][map.view()]["rooms"];
}

// Whom the server plays, and the great bosses to which it leads groups.
void check_servers_people(Faults& faults) {
    constexpr const char *PEOPLE = "Data/Server/people.json", *ARENA = "Data/Server/arena.json";
    const Value people = contents(PEOPLE), arena = contents(ARENA);
    for (const Value& person : people["people"].items())
        for (const Value& place : person["places"].items())
            if (const std::string room = place["room"].text("yard"); !rooms_of(place["map"]).has(room))
                faults.push_back({PEOPLE, "people/" + person["id"].text() + "/places",
                                  place["map"].text() + " has no room \"" + room + "\""});
    for (const Value& boss : arena["bosses"].items())
        if (rows::find(rooms_of(boss["map"])[boss["room"].view()]["patrols"], "enemy", boss["id"]).is_null())
            faults.push_back({ARENA, "bosses/" + boss["id"].text(),
                              "doesn't live in " + boss["map"].text() + "/" + boss["room"].text()});
}

}

void special_rules::story(Faults& faults) {
    Story(faults).check();

    const Value& adventure = game_data::parsed("adventure.json");
    if (!area_progress::definition(area_progress::quest_site())["searchable"].boolean())
        faults.push_back({"adventure.json", "quest/region_id", "can't be searched"});
    for (const auto& [errand, key] : {std::pair("quest", "merchant_id"), std::pair("doctor_quest", "region_id")}) {
        const Value& map = game_data::parsed("world.json")["maps"][adventure[errand]["map_id"].view()];
        bool found = false;
        for (const Value& region : map["regions"].items())
            found |= region["id"] == adventure[errand][key];
        if (!found)
            faults.push_back({"adventure.json", std::string(errand) + "/" + key, "is no region of its map"});
    }
    for (const Entry& enemy : adventure["enemies"].entries())
        check_members(faults, enemy);
    check_servers_people(faults);
    for (const Entry& enemy : adventure["enemies"].entries())
        for (const char* file : {"ecology.json", "creature_rigs.json", "local_scenes.json"}) {
            const Value& parsed = game_data::parsed(file);
            if (!parsed["enemies"].has(enemy.name()) && !parsed["entities"].has(enemy.name()) &&
                !parsed["enemy_sprites"].has(enemy.name()))
                faults.push_back({file, std::string(enemy.name()), "this enemy has no row here"});
        }
}
