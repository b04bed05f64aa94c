#include <map>
#include <set>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Tools/Definitions/known_ids.h"
#include "Tools/Definitions/special_rules.h"

namespace {

void check_talents(Faults& faults) {
    std::map<std::string, double> most;
    for (const Value& node : game_data::parsed("talents.json")["nodes"].items()) {
        const std::string path = "nodes/" + node["id"].text();
        const Value levels = node["rank_levels"];
        if (std::ssize(levels) != node["ranks"].whole())
            faults.push_back({"talents.json", path, "must have a level for every rank"});
        for (size_t i = 1; i < levels.size(); i++)
            if (levels[i].whole() <= levels[i - 1].whole())
                faults.push_back({"talents.json", path, "its levels must rise"});
        most[node["key"].text()] += node["value"].real() * node["ranks"].real();
    }
    // These divide by what is left.
    for (const char* saving : {"hunger_saving", "thirst_saving", "walk_saving"})
        if (most[saving] >= 1)
            faults.push_back({"talents.json", saving, "all ranks together must save less than everything"});
    if (most["search_speed"] < 1 - 1e-9)
        faults.push_back({"talents.json", "search_speed", "its text promises the full bonus at the last rank"});
}

class Bench {
public:
    Bench(const Entry& bench, Faults& faults) : _profession(bench.name()), _rules(bench.value), _faults(faults) {}

    void check() {
        if (_rules.has("upgrade"))
            _complete("upgrade/steps", _rules["upgrade"]["steps"], 1, _rules["upgrade"]["max"].whole());
        if (_rules.has("cut")) {
            for (const Value& item : item_catalog::all_items().items())
                if (const Value tier = item["shard"]["tier"]; !tier.is_null())
                    _complete("cut", _rules["cut"], tier.whole(), tier.whole());
            _complete("facet", _rules["facet"], 2, _rules["max_facets"].whole());
            if (static_cast<int64_t>(_rules["facet_power"].size()) != _rules["max_facets"].whole())
                _add("facet_power", "must have an entry for every facet count");
        }
        // What is made here needs as many tools, and as good ones, as its level passes bands.
        for (const Value& recipe : game_data::parsed("professions.json")["recipes"].items()) {
            if (recipe["profession"].view() != _profession || recipe["bench"].view() != "work")
                continue;
            int64_t tier = 0;
            for (const Value& band : _rules["work"]["bands"].items())
                tier += recipe["level"].whole() >= band.whole();
            for (int64_t i = 0; i < tier; i++)
                _needs_tool("recipes/" + recipe["id"].text(), _rules["tools"][i]["id"].text(), tier);
        }
    }

private:
    void _add(const std::string& path, const std::string& what) {
        _faults.push_back({"professions.json", "bench/" + _profession + "/" + path, what});
    }

    void _complete(const std::string& path, const Value& rows, int64_t from, int64_t to) {
        for (int64_t i = from; i <= to; i++) {
            const std::string here = path + "/" + std::to_string(i);
            const Value row = rows[std::to_string(i)];
            if (!row.is_record() || !row["level"].is_whole(1, 100) || !row["chance"].is_number(0, 1))
                _add(here, "needs a row with level and chance");
            for (const Entry& tool : row["tools"].entries())
                _needs_tool(here, std::string(tool.name()), tool.value.whole());
            for (const Entry& material : row["materials"].entries())
                if (!known_ids::holds("item", material.name()))
                    _add(here, "wants the unknown item " + std::string(material.name()));
        }
    }

    void _needs_tool(const std::string& path, const std::string& kind, int64_t tier) {
        for (const Value& item : item_catalog::all_items().items())
            if (item["tool"]["kind"].view() == kind && item["tool"]["profession"].view() == _profession &&
                item["tool"]["tier"].whole() >= tier)
                return;
        _add(path, "there is no tool \"" + kind + "\" of tier " + std::to_string(tier));
    }

    std::string _profession;
    Value _rules;
    Faults& _faults;
};

void check_recipes(Faults& faults) {
    // Hand and bench recipes occur in one field of a job.
    std::set<std::string> seen;
    const auto once = [&](const Value& row) {
        if (const std::string id = row["id"].text(); !seen.insert(id).second)
            faults.push_back({"professions.json", "recipes/" + id, "another recipe has this id"});
    };
    for (const Value& recipe : game_data::parsed("crafting.json")["recipes"].items())
        once(recipe);
    for (const Value& recipe : game_data::parsed("professions.json")["recipes"].items()) {
        once(recipe);
        for (const Value& variant : recipe["variants"].items())
            once(variant);
        if (recipe.has("product") == recipe.has("variants"))
            faults.push_back(
                {"professions.json", "recipes/" + recipe["id"].text(), "makes one thing, or has variants"});
    }
    for (const Value& item : item_catalog::all_items().items())
        if (const Value recipe = item["blueprint_recipe"]; !recipe.is_null())
            for (const Value& row : game_data::parsed("crafting.json")["recipes"].items())
                if (row["id"] == recipe && row["default"].boolean())
                    faults.push_back({"items.json", "items/" + item["id"].text(), "teaches what everybody knows"});
}

void check_shelter(Faults& faults) {
    const Value& rules = game_data::parsed("shelter.json");
    const auto add = [&](const std::string& path, const std::string& what) {
        faults.push_back({"shelter.json", path, what});
    };
    for (const Value& piece : rules["pieces"].items())
        if (item_catalog::peek(piece["id"].view())["shelter_piece"] != piece["slot"])
            add("pieces/" + piece["id"].text(), "the item belongs into another slot");
    for (const Entry& bench : rules["benches"].entries()) {
        const Value& item = item_catalog::peek(bench.value["item"].view());
        if (item["shelter_piece"].view() != "bench" || item["bench_profession"] != bench.key)
            add("benches/" + std::string(bench.name()), "the item is no bench of this profession");
    }
    for (const char* key : {"levels", "bench_levels"}) {
        int64_t level = 0;
        for (const Value& row : rules[key].items())
            if (row["level"].whole() != ++level)
                add(key, "the levels must count up from 1");
    }
    const Value& house =
        game_data::parsed("local_scenes.json")["maps"][rules["map"].view()]["rooms"][rules["room"].view()];
    for (const Value& slot : rules["slots"].items()) {
        bool usable = false;
        for (const Value& object : house["objects"].items())
            usable |= object["slot"] == slot["id"];
        if (!usable)
            add("slots/" + slot["id"].text(), "has no object in the house");
    }
}

}

void special_rules::work(Faults& faults) {
    check_talents(faults);
    check_recipes(faults);
    for (const Entry& bench : game_data::parsed("professions.json")["bench"].entries())
        Bench(bench, faults).check();
    check_shelter(faults);
}
