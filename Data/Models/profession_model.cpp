/*
 * Answers questions about professions from two sources: the definitions in `professions.json`, and
 * the player's rows under `professions` in the profile. Nothing here writes to the profile.
 * Lookups by recipe id, by product id and by teacher go through tables prepared from the
 * definitions. What depends on the player starts from his row, as `active` returns it: its level
 * sets the shade of a recipe and the talent points, its `talents` the bonuses.
 */
#include "Data/Models/profession_model.h"

#include <algorithm>
#include <string>

#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/rows.h"
#include "Data/Models/world_geometry.h"
#include "Platform/Core/number.h"

namespace {

// However skilled, nobody works more than four times as fast.
constexpr double LEAST_TIME = 0.25;

// By how many levels the player has outgrown a recipe, up to and including.
struct Shade {
    int64_t most;
    Colour colour;
};
// Limits must rise from left to right, since the first one that isn't exceeded wins.
constexpr Shade SHADES[] = {{4, rgb(0xff9a3c)}, {9, rgb(0xf0d050)}, {14, rgb(0x7fd36a)}};
constexpr Colour OUTGROWN = rgb(0x8a8a86);

// Which of the shades; the last one beyond them is grey.
size_t shade_of(const Value& row, int64_t recipe_level) {
    // Negative while the recipe is still above the player, which falls under the first shade too.
    // At level 12 a recipe of level 5 is outgrown by 7: past 4 but within 9, so index 1.
    const int64_t outgrown = checks::moderate(row["level"], 1) - recipe_level;
    // Beyond the last limit this gives the size of SHADES, which is no index into it: callers must
    // allow for that.
    return static_cast<size_t>(std::ranges::find_if(SHADES, [&](const Shade& its) { return outgrown <= its.most; }) -
                               std::begin(SHADES));
}

const Value& recipes() {
    static game_data::Prepared<Value> prepared(+[] { return rows::by_id(profession_model::data()["recipes"]); });
    return prepared.get();
}

// What an id makes: recipes that have a product of their own, and the variants of the others.
Value make_products() {
    Value products = Value::record();
    for (const Value& recipe : profession_model::data()["recipes"].items()) {
        // A recipe with its own product stands in both places of the pair, so callers read the
        // second one for product and ingredients either way.
        if (!recipe["product"].view().empty())
            products.set(recipe["id"].text(), Value::list({recipe, recipe}));
        for (const Value& variant : recipe["variants"].items())
            products.set(variant["id"].text(), Value::list({recipe, variant}));
    }
    return products;
}

Value make_teachers() {
    Value teachers = Value::record();
    for (const auto& [map_id, map] : world_geometry::world()["maps"].entries())
        for (const Value& region : map["regions"].items()) {
            // Teachers are found through the residents of map regions, then grouped by profession:
            // one who teaches two gets the same row under both.
            const Value& resident = region["resident"];
            const Value row = Value::record({{"npc", resident["npc_id"]},
                                             {"name", resident["name"]},
                                             {"place", map["name"].text(map_id.view())},
                                             {"map", map_id}});
            for (const Value& profession : resident["teaches"].items())
                teachers.add(Path{profession.text()}, row);
        }
    return teachers;
}

}

const Value& profession_model::data() {
    static const Value& parsed = game_data::parsed("professions.json");
    return parsed;
}

const Value& profession_model::definition(std::string_view id) {
    return data()["professions"][id];
}

Value profession_model::state(const Value& profile) {
    const Value& professions = profile["professions"];
    return professions.is_record() ? professions : Value::record();
}

bool profession_model::can_learn_more(const Value& profile) {
    // With a limit of 2, a player who holds one may learn another, and one who holds two may not.
    return static_cast<int64_t>(state(profile).size()) < data()["max_active"].whole();
}

Value profession_model::active(const Value& profile, std::string_view id) {
    return profile["professions"][id];
}

const Value& profession_model::recipe(std::string_view id) {
    return recipes()[id];
}

Value profession_model::recipe_of(std::string_view id) {
    static game_data::Prepared<Value> prepared(make_products);
    const Value& pair = prepared.get()[id];
    // An unknown id gives an empty list rather than null, so the result is a list either way.
    return pair.is_list() ? pair : Value::list();
}

Value profession_model::recipes_of(std::string_view profession_id) {
    Value list = Value::list();
    for (const Value& recipe : data()["recipes"].items())
        if (recipe["profession"].view() == profession_id)
            list.add(recipe);
    return list;
}

double profession_model::craft_seconds(const Value& profile, const Value& recipe) {
    const double saved = bonus(profile, recipe["profession"].text(), "craft_speed");
    // A bonus of 0.3 turns 20 seconds into 14; one of 0.9 would leave 2, but the floor makes it 5.
    return recipe["seconds"].real() * std::max(LEAST_TIME, 1 - saved);
}

Colour profession_model::color(const Value& row, int64_t recipe_level) {
    const size_t shade = shade_of(row, recipe_level);
    // Grey has to be told apart before SHADES is indexed, since its index lies one past the end.
    return shade == std::size(SHADES) ? OUTGROWN : SHADES[shade].colour;
}

int64_t profession_model::lesson(const Value& row, int64_t recipe_level) {
    const Value& work = data()["xp"]["work"];
    // `shares` runs parallel to SHADES with one more entry for grey, so colour and experience
    // change at the same levels. With a base of 10, 2 per level, a recipe of level 5 and a share
    // of 0.5, the lesson is 10.
    return rounded((work["base"].real() + work["per_level"].real() * static_cast<double>(recipe_level)) *
                   work["shares"][shade_of(row, recipe_level)].real());
}

int64_t profession_model::xp_to_next(int64_t level) {
    return data()["xp"]["base"].whole() + data()["xp"]["per_level"].whole() * level;
}

Value profession_model::rank(const Value& row) {
    // The row holds its rank as a position in `ranks`, so reordering that list would change the
    // rank of existing players.
    return data()["ranks"][row["rank"].whole()];
}

int64_t profession_model::cap(const Value& row) {
    return rank(row)["cap"].whole();
}

int64_t profession_model::talent_points(const Value& row) {
    // Whole division: with a point every 5 levels, level 17 has earned 3. The lower bound of 1
    // keeps a zero in the data from dividing by zero.
    int64_t points = checks::moderate(row["level"], 1) / std::max<int64_t>(1, data()["talent_points_every"].whole());
    for (const Entry& talent : row["talents"].entries())
        points -= checks::moderate(talent.value);
    return points;
}

double profession_model::bonus(const Value& profile, std::string_view profession_id, std::string_view key) {
    // Held by value, because `active` returns a temporary that is gone after this line.
    const Value spent = active(profile, profession_id)["talents"];
    double bonus = 0;
    for (const Value& talent : definition(profession_id)["talents"].items())
        if (talent["key"].view() == key)
            bonus += talent["value"].real() * static_cast<double>(spent[talent["id"].view()].whole());
    return bonus;
}

Value profession_model::teachers(std::string_view profession_id) {
    static game_data::Prepared<Value> prepared(make_teachers);
    const Value& list = prepared.get()[profession_id];
    return list.is_list() ? list : Value::list();
}
