/*
 * Turns the bench rules and a player's profile into what a work bench offers. `tabs` filters a
 * fixed table by the profession's rules, and the tab it hands out then steers `entries` and
 * `caption` by its `id`. Recipes and inventory things come out as the same kind of entry, with a
 * `definition_id` and a `mark`, so that one grid can show both. Nothing is kept between calls.
 */
#include "Systems/Crafting/bench_stock.h"

#include <tuple>

#include "Data/Models/bench_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/format.h"

namespace {

using Tab = bench_stock::Tab;

// The order here is the order of the tabs. `id` also serves as a key: `shard` and `cell` are
// looked up in an item's definition, so they can't be renamed here alone.
constexpr Tab TABS[] = {
    {"shard", "ОСКОЛКИ", "cut", "bench_cut", "ОГРАНИТЬ", "Положите на станок осколок — огранка.",
     "Осколков полынита нет: их добывают в аномалиях и скупают у торговцев.",
     "Неудача: осколок цел, инструменты изнашиваются сильнее, опыта меньше"},
    {"cell", "КАМНИ", "facet", "bench_facet", "ПЕРЕГРАНИТЬ", "Положите на станок камень — перегранка.",
     "Огранённых камней пока нет.", "Неудача: пыльца и материалы уходят, камень остаётся прежним"},
    {"make", "ИЗГОТОВЛЕНИЕ", "make", "bench_make", "ИЗГОТОВИТЬ", "Выберите рецепт слева.",
     "Рецептов пока нет: их продают учителя в столицах.",
     "Неудача: материалы целы, инструменты изнашиваются сильнее, опыта меньше"},
    {"upgrade", "", "upgrade", "bench_upgrade", "УЛУЧШИТЬ", "", "Нет вещей для этого улучшения.",
     "Неудача: материалы уходят, вещь остаётся прежней"},
};

// Ascending by the number, then by the text among equal numbers: tier 1 before tier 2, and within
// a tier by id.
void sort(Value& entries, const char* first, const char* second) {
    entries.sort([=](const Value& a, const Value& b) {
        return std::tuple(a[first].whole(), a[second].view()) < std::tuple(b[first].whole(), b[second].view());
    });
}

Value recipes(const Value& profile, std::string_view profession) {
    Value entries = Value::list();
    const Value row = profession_model::active(profile, profession);
    const auto add = [&entries](const Value& recipe, const Value& variant) {
        entries.add(Value::record({{"instance_id", "recipe:" + variant["id"].text()},
                                   {"definition_id", variant["product"]},
                                   {"recipe", variant["id"]},
                                   {"mark", recipe["level"]}}));
    };
    for (const Value& recipe : profession_model::recipes_of(profession).items()) {
        // A recipe is known by default or once the profession's row lists it; without an active
        // row even the default ones are left out.
        const bool known = recipe["default"].boolean() || row["recipes"].contains(recipe["id"]);
        if (row.empty() || !known || recipe["bench"].view() != "work")
            continue;
        for (const Value& variant : recipe["variants"].items())
            add(recipe, variant);
        // A recipe without variants stands as its own single variant, so it needs a `product`
        // itself.
        if (recipe["variants"].empty())
            add(recipe, recipe);
    }
    sort(entries, "mark", "recipe");
    return entries;
}

}

std::vector<const Tab*> bench_stock::tabs(std::string_view profession) {
    const Value& rules = bench_model::rules(profession);
    std::vector<const Tab*> all;
    for (const Tab& tab : TABS) {
        const std::string_view id = tab.id;
        // Making is there for each profession, improving where the rules have `upgrade`, and both
        // stone tabs where they have `cut`.
        if (id == "make" || (id == "upgrade" ? rules.has("upgrade") : rules.has("cut")))
            all.push_back(&tab);
    }
    return all;
}

Value bench_stock::entries(const Value& profile, std::string_view profession, const Tab& tab) {
    const std::string id = tab.id;
    if (id == "make")
        return recipes(profile, profession);
    Value entries = Value::list();
    for (const Value& item : profile["inventory"].items()) {
        const Value& definition = item_catalog::definition_of(item);
        if (id == "upgrade" ? !bench_model::upgradable(profession, definition) : !definition.has(id))
            continue;
        Value entry = item;
        entry.set("count", item["quantity"].whole(1));
        // The caption tells it.
        entry.remove("quantity");
        // A stone without `facets` counts as 1. Shards get 0, which their caption doesn't read.
        entry.set("mark", id == "cell"      ? item["facets"].whole(1)
                          : id == "upgrade" ? bench_model::steps_done(profession, item)
                                            : 0);
        entry.set("tier", definition[id]["tier"].whole());
        entries.add(entry);
    }
    sort(entries, "tier", "definition_id");
    return entries;
}

std::string bench_stock::caption(const Tab& tab, const Value& entry) {
    const std::string_view id = tab.id;
    // A recipe has no `count`, hence the default of 1. A stone with 3 facets, held twice, reads
    // `3★ ×2`.
    const int64_t mark = entry["mark"].whole(), count = entry["count"].whole(1);
    return id == "shard"  ? worded("×%d", count)
           : id == "cell" ? worded("%d★ ×%d", mark, count)
           : id == "make" ? worded("ур. %d", mark)
                          : worded("+%d", mark);
}
