#include "Server/Inventory/backpack.h"

#include <algorithm>
#include <bit>
#include <tuple>
#include <vector>

#include "Data/Models/checks.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/rows.h"
#include "Data/Models/transport_model.h"
#include "Platform/Core/random.h"

namespace {

size_t place_of(const Value& profile, std::string_view instance) {
    const Value& inventory = profile["inventory"];
    size_t place = 0;
    while (place < inventory.size() && inventory[place]["instance_id"].view() != instance)
        place++;
    return place;
}

// A thing that was packed under other rules, as today's allow it.
Value fitted(Value item) {
    const Value& definition = item_catalog::definition_of(item);
    const auto keep_below = [&](const char* key, double most) {
        if (item[key].real() > most)
            item.set(key, most);
    };
    if (definition.has("vision"))
        keep_below("charge_seconds", definition["vision"]["battery_seconds"].real());
    else
        item.remove("charge_seconds");
    if (definition.has("vehicle"))
        keep_below("fuel_liters", transport_model::vehicle_rules(item)["tank_liters"].real());
    else if (definition.has("fuel_liters"))
        keep_below("fuel_liters", definition["fuel_liters"].real());
    // What no longer wears can't be broken either.
    if (item["condition"].real(100) <= 0 && !item_catalog::durable(item["definition_id"].view()))
        item.remove("condition");
    return item;
}

// How many of what waits he can take by now.
int64_t fitting(const Value& profile, std::string_view id, int64_t count) {
    int64_t fits = 0;
    for (auto more = static_cast<int64_t>(std::bit_floor(static_cast<uint64_t>(count))); more > 0; more /= 2)
        if (fits + more <= count && item_state::can_add(profile, id, fits + more))
            fits += more;
    const bool is_dragged =
        fits == 0 &&
        backpack::is_too_heavy(profile, inventory_capacity::item_mass(item_catalog::make_instance(id, "")));
    return is_dragged ? 1 : fits;
}

// What must be equal for two stacks to become one.
Value marks(Value item) {
    item.remove("instance_id");
    item.remove("quantity");
    return item;
}

}

Value backpack::find(const Value& profile, std::string_view instance) {
    return rows::find(profile["inventory"], "instance_id", instance);
}

std::string_view backpack::worn_in(const Value& profile, std::string_view instance) {
    for (const std::string_view slot : player_profile::EQUIPMENT_SLOTS)
        if (!instance.empty() && profile["equipment"][slot]["instance_id"].view() == instance)
            return slot;
    return {};
}

Value backpack::still_carried(const Value& profile, Value known) {
    const Value all = known;
    for (const Entry& thing : all.entries())
        if (find(profile, thing.name()).is_null())
            known.remove(thing.name());
    return known;
}

Value backpack::fresh(const Value& profile, std::string_view definition, int64_t count) {
    const int64_t most = item_catalog::stack_limit(definition);
    Value item = item_catalog::make_instance(definition, ""), made = Value::list();
    if (item_catalog::peek(definition)["bound"].boolean())
        item.set("bound_owner", profile["id"]);
    for (; count > 0; count -= most) {
        item.set("instance_id", random_hex(8));
        if (most > 1)
            item.set("quantity", std::min(count, most));
        made.add(item);
    }
    return made;
}

void backpack::add(Value& profile, std::string_view definition, int64_t count) {
    for (const Value& item : fresh(profile, definition, count).items())
        put(profile, item);
}

void backpack::deliver(Value& profile, std::string_view definition, int64_t count) {
    if (item_state::can_add(profile, definition, count))
        return add(profile, definition, count);
    profile.add({"workshop", "pending"}, Value::record({{"id", definition}, {"count", count}}));
}

void backpack::deliver_made(Value& profile, std::string_view definition, int64_t count) {
    // What stacks is too cheap to be worth it, and joins what was bought.
    if (item_catalog::stack_limit(definition) > 1)
        return deliver(profile, definition, count);
    for (Value item : fresh(profile, definition, count).items()) {
        item.set("crafted", true);
        give_back(profile, item);
    }
}

bool backpack::is_too_heavy(const Value& profile, int64_t grams) {
    for (const Entry& slot : profile["equipment"].entries())
        grams += inventory_capacity::item_mass(slot.value);
    return grams > inventory_capacity::maximum(profile);
}

bool backpack::take_in(Value& profile, const Value& things) {
    int64_t mass = 0;
    for (const Value& thing : things.items())
        mass += inventory_capacity::item_mass(thing);
    if (!inventory_capacity::can_add_mass(profile, mass))
        return false;
    for (const Value& thing : things.items())
        put(profile, thing);
    return true;
}

void backpack::give_back(Value& profile, const Value& item) {
    const std::string_view id = item["definition_id"].view();
    const int64_t count = item["quantity"].whole(1);
    if (item_state::can_add(profile, id, count))
        return put(profile, item);
    profile.add({"workshop", "pending"}, Value::record({{"id", id}, {"count", count}, {"item", item}}));
}

void backpack::earn(Value& profile, int64_t rubles) {
    profile.set("rubles", std::clamp<int64_t>(profile["rubles"].whole() + rubles, 0, checks::MOST_MONEY));
}

void backpack::deliver_pending(Value& profile, double) {
    const Value waiting = profile["workshop"]["pending"];
    if (waiting.empty())
        return;
    Value left = Value::list();
    for (Value row : waiting.items()) {
        const std::string id = row["id"].text();
        // A stack may be heavier than all that he can carry: it comes in parts.
        const int64_t count = row["count"].whole(1), part = fitting(profile, id, count);
        if (part > 0 && row.has("item")) {
            Value item = row["item"];
            if (part < count) {
                item.set("quantity", part);
                item.set("instance_id", random_hex(8));
                row.set({"item", "quantity"}, count - part);
            }
            put(profile, item);
        } else if (part > 0) {
            add(profile, id, part);
        }
        row.set("count", count - part);
        if (part < count)
            left.add(row);
    }
    if (left != waiting)
        profile.set({"workshop", "pending"}, left);
}

void backpack::put_aside(Value& profile, const Value& item) {
    profile.add({ASIDE, "things"}, item);
}

void backpack::put(Value& profile, const Value& item) {
    if (item_catalog::definition_of(item).empty())
        return put_aside(profile, item);
    const Value before = profile;
    Value carried = profile["inventory"];
    stack(carried, item);
    profile.set("inventory", carried);
    const Value& had = before["inventory"];
    for (size_t i = 0; i < had.size(); i++)
        if (!same(had[i], carried[i]))
            replace(profile, carried[i]);
    field_loadout::take_in_hand(profile, before);
}

void backpack::stack(Value& items, const Value& given) {
    const Value item = item_state::valid(given) ? given : fitted(given);
    const int64_t most = item_catalog::stack_limit(item["definition_id"].view());
    int64_t left = item["quantity"].whole(1);
    for (size_t i = 0; most > 1 && left > 0 && i < items.size(); i++) {
        const int64_t there = items[i]["quantity"].whole(1), part = std::min(left, most - there);
        if (part <= 0 || marks(items[i]) != marks(item))
            continue;
        items.set({i, "quantity"}, there + part);
        left -= part;
    }
    if (left <= 0)
        return;
    // What was packed long ago may be more than a stack holds today.
    Value rest = item;
    for (; left > 0; left -= most) {
        if (most > 1)
            rest.set("quantity", std::min(left, most));
        else
            rest.remove("quantity");
        items.add(rest);
        rest.set("instance_id", random_hex(8));
    }
}

void backpack::replace(Value& profile, const Value& item) {
    const std::string instance = item["instance_id"].text();
    profile.set({"inventory", place_of(profile, instance)}, item);
    if (const std::string_view slot = worn_in(profile, instance); !slot.empty())
        // What is broken can't be worn.
        profile.set({"equipment", slot}, item["condition"].real(100) > 0 ? item : Value());
}

void backpack::take(Value& profile, std::string_view instance, int64_t count) {
    const std::string id(instance);
    Value item = find(profile, id);
    const int64_t left = item["quantity"].whole(1) - count;
    if (left > 0) {
        item.set("quantity", left);
        return replace(profile, item);
    }
    if (const std::string_view slot = worn_in(profile, id); !slot.empty())
        profile.set({"equipment", slot}, {});
    profile.remove({"inventory", place_of(profile, id)});
    if (profile["medicine_slot"].view() == id)
        profile.set("medicine_slot", field_loadout::next_medicine(profile, item["definition_id"].view()));
}

Value backpack::hand_out(Value& profile, std::string_view instance, int64_t count) {
    Value given = find(profile, instance);
    take(profile, instance, count);
    if (given.has("quantity"))
        given.set("quantity", count);
    given.set("instance_id", random_hex(8));
    return given;
}

Value backpack::pay(Value& profile, std::string_view definition, int64_t count) {
    std::vector<Value> pieces;
    for (const Value& item : profile["inventory"].items())
        if (item["definition_id"].view() == definition)
            pieces.push_back(item);
    // Whatever was done to a piece has left a mark on it.
    const auto worth = [&profile](const Value& item) {
        return std::tuple(!worn_in(profile, item["instance_id"].view()).empty(), item.size(),
                          item["condition"].real(100));
    };
    std::ranges::stable_sort(pieces, {}, worth);
    Value taken = Value::list();
    for (Value& item : pieces) {
        const int64_t all = item["quantity"].whole(1), part = std::min(count, all);
        if (part <= 0)
            break;
        take(profile, item["instance_id"].view(), part);
        count -= part;
        if (part < all) {
            // The rest of the stack keeps the name.
            item.set("instance_id", random_hex(8));
            item.set("quantity", part);
        }
        taken.add(item);
    }
    return taken;
}
