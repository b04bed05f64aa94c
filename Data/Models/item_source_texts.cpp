// The part of `item_sources` that tells the player where he gets what he lacks.
#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_sources.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

namespace {

using Way = ItemSource::Way;

std::string item_name(std::string_view id) {
    return item_catalog::peek(id)["name"].text(id);
}

std::string merchant(const ItemSource& source) {
    const Value its = merchant_model::definition(source.where);
    return worded("%s (%s)", its["name"].text(source.where), campaign_model::place_name(its["location_id"].view()));
}

std::string place(const ItemSource& source) {
    const std::string map = source.where.substr(0, source.where.find('/'));
    return campaign_model::place_name(map == "world" ? source.where : map);
}

std::string enemy(const ItemSource& source) {
    const std::string id = source.where.substr(source.where.rfind('/') + 1);
    return ecology_model::data()["enemies"][id]["name"].text(id);
}

std::string quest(const ItemSource& source) {
    return worded("«%s»", campaign_model::quest(source.where)["name"].text(source.where));
}

std::string maker(const ItemSource& source) {
    if (source.where == "use")
        return worded("остаётся от вещи «%s»", item_name(source.needs.begin()->first));
    if (source.where == "shelter")
        return "делают дома";
    if (!workshop_model::recipe(source.where).empty())
        return "делают руками: Походное ремесло";
    const std::string profession = profession_model::recipe_of(source.where)[0]["profession"].text();
    return worded("делают по профессии «%s»", profession_model::definition(profession)["name"].text(profession));
}

std::string shelf(const ItemSource& source) {
    return source.where == "salvage" ? "попадается, когда мастер разбирает вещи"
           : source.where == "black_market.json" ? "продаёт чёрный рынок"
           : source.where == "battle_pass.json"  ? "дают за уровни пропуска"
                                                 : "дают на арене";
}

struct Words {
    Way way;
    // Where a quest sends somebody for it.
    const char* goal;
    // What stands before the names of the sources.
    const char* before;
    std::string (*name)(const ItemSource& source);
    size_t most;
};
// What is easier comes first.
const Words WORDS[] = {
    {Way::bought, "у торговцев", "", merchant, 9},
    {Way::filled, "у колодца", "набирают в колодце: ", place, 2},
    {Way::found, "в ящиках и шкафах", "можно найти: ", place, 2},
    {Way::taken, "у зверей и врагов", "снимают с побеждённых: ", enemy, 2},
    {Way::caught, "на рыбалке", "ловят удочкой: ", place, 2},
    {Way::cooked, "у костра", "готовят у костра", nullptr, 0},
    {Way::made, "делают руками", "", maker, 1},
    {Way::reaped, "в аномалиях", "собирают в аномалиях", nullptr, 0},
    {Way::given, "за задания", "дают за задание ", quest, 1},
    {Way::earned, "не у торговцев", "", shelf, 1},
    {Way::owned, "с собой", "есть у каждого с начала", nullptr, 0},
};

bool is_for_all(const ItemSource& source) {
    return source.way != Way::bought || !source.where.starts_with("gang_");
}

// The first level at which the thing can be had that way.
int64_t opens(std::string_view item, Way way) {
    int64_t level = item_sources::NEVER;
    for (const ItemSource& source : item_sources::of(item)) {
        int64_t its = source.level;
        for (const auto& [need, count] : source.needs)
            its = std::max(its, item_sources::earliest(need));
        if (source.way == way && is_for_all(source))
            level = std::min(level, its);
    }
    return level;
}

bool is_rare(Way way) {
    return way == Way::given || way == Way::earned || way == Way::owned;
}

// The way that is open first. What comes once, or for other money, counts only for what isn't had otherwise.
const Words* first_way(std::string_view item) {
    const Words* best = nullptr;
    int64_t level = item_sources::NEVER;
    for (const Words& words : WORDS) {
        if (best && is_rare(words.way))
            break;
        if (const int64_t its = opens(item, words.way); its < level) {
            best = &words;
            level = its;
        }
    }
    return best;
}

std::string tell(std::string_view item, const Words& words) {
    std::vector<const ItemSource*> sources;
    for (const ItemSource& source : item_sources::of(item))
        if (source.way == words.way && is_for_all(source))
            sources.push_back(&source);
    std::ranges::stable_sort(sources, {},
                             [](const ItemSource* source) { return std::pair(source->level, -source->count); });
    std::vector<std::string> names;
    for (const ItemSource* source : sources)
        if (names.size() < words.most)
            if (std::string name = words.name(*source); std::ranges::find(names, name) == names.end())
                names.push_back(std::move(name));
    return words.before + text::join(names, ", ");
}

}

std::string item_sources::line(std::string_view item) {
    const Words *first = first_way(item), *bought = &WORDS[0];
    std::string told = first ? tell(item, *first) : "сейчас не достать";
    if (first && first != bought && opens(item, Way::bought) < NEVER)
        told += "; " + tell(item, *bought);
    return item_name(item) + " — " + told;
}

std::string item_sources::goal(std::string_view item) {
    const Words* first = first_way(item);
    return first ? first->goal : "";
}
