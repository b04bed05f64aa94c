// profession_model.h
// The eight professions (`professions` of the profile): recipes, ranks and talents, gems and upgrades of items,
// and what dismantling yields.
#pragma once
#include <array>
#include <cstdint>
#include <string_view>

#include "Platform/Core/colour.h"
#include "Platform/Core/value.h"

namespace profession_model {

// As the pages show them.
constexpr std::array<const char*, 8> ORDER = {"gemcutter",   "assembler", "cook",       "fisher",
                                              "weaponsmith", "outfitter", "technician", "sapper"};

const Value& data();
const Value& definition(std::string_view id);
Value state(const Value& profile);
// The player's row of a profession; empty when he doesn't hold it.
Value active(const Value& profile, std::string_view id);
// Nobody holds more than a few at a time.
bool can_learn_more(const Value& profile);

const Value& recipe(std::string_view id);
// What an id of a recipe or variant makes: a list of the recipe's row and the row with product and ingredients,
// or an empty list.
Value recipe_of(std::string_view id);
Value recipes_of(std::string_view profession_id);
double craft_seconds(const Value& profile, const Value& recipe);
// How much a recipe still teaches, as a colour and in experience: less with each colour, and nothing once it is grey.
Colour color(const Value& row, int64_t recipe_level);
int64_t lesson(const Value& row, int64_t recipe_level);

int64_t xp_to_next(int64_t level);
Value rank(const Value& row);
int64_t cap(const Value& row);
int64_t talent_points(const Value& row);
// What the talents of a profession add to `key`.
double bonus(const Value& profile, std::string_view profession_id, std::string_view key);
// Who teaches it: rows of `npc`, `name`, `place` and `map`.
Value teachers(std::string_view profession_id);

// These take an item's definition.
int64_t sockets(const Value& definition);
bool weapon(const Value& definition);
Value dismantle_category(const Value& definition);

// What the gems and upgrades of an owned item add, stat by stat; `kind` is "weapon" or "armor".
Value cell_stats(const Value& item, std::string_view kind);
// The part of its wear that an owned item is spared.
double wear_saved(const Value& item);
// Parts that dismantling the item gives, as real amounts.
Value dismantle_parts(const Value& profile, const Value& item);
double salvage_chance(const Value& profile, std::string_view item_id);
bool salvageable(const Value& profile, const Value& item);
// Whether the player dismantles without a tool kit.
bool dismantle_free(const Value& profile);
// How things are made: by product, rows of `ingredients` and the `count` that one craft gives.
const Value& ways();
// The least that the materials of an item cost, with prices by item id.
double material_cost(std::string_view item_id, const Value& buy_prices, const Value& sell_prices);
// The most of each part that dismantling may give, so that making and dismantling never earns parts. Null for what
// nobody can make.
Value recipe_caps(std::string_view item_id);

}
