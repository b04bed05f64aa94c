// item_sources.h
// Where each thing of the game comes from, and from which level on a player gets it without others' help.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct ItemSource {
    enum class Way { owned, bought, found, taken, given, made, cooked, filled, caught, reaped, earned };

    Way way;
    std::string item;
    // The merchant, site, enemy ("map/site/enemy"), quest or recipe.
    std::string where;
    // From which level the place, the seller or the quest is open.
    int64_t level = 1;
    // How many come at once, on average.
    double count = 1;
    // What must be had before.
    std::map<std::string, double> needs = {};
};

namespace item_sources {

constexpr int64_t NEVER = 1000;

const std::vector<ItemSource>& all();
// Those of one thing.
const std::vector<ItemSource>& of(std::string_view item);
// The first level at which the thing can be had; `NEVER` when it can't.
int64_t earliest(std::string_view item);

// From which level on players may enter a map; places of the world map count by their own region.
int64_t entry_level(std::string_view map);
// The same for a quest, with all that must be done before it.
int64_t quest_level(std::string_view quest);
// From which level on an enemy can be met, and the sites ("map/region") where it stands.
int64_t enemy_level(std::string_view enemy);
const std::vector<std::string>& haunts(std::string_view enemy);

// "в аномалиях": where a quest sends somebody for it that names no place (item_source_texts.cpp).
std::string goal(std::string_view item);
// The same for a single way.
std::string goal(ItemSource::Way way);

}
