#include "Server/Inventory/lockers.h"

#include "Data/Models/inventory_capacity.h"
#include "Data/Models/rows.h"
#include "Platform/Core/random.h"
#include "Server/Inventory/backpack.h"

namespace {

// So many pieces of a stack, as a thing of their own.
Value part_of(const Value& item, int64_t count) {
    if (count == item["quantity"].whole(1))
        return item;
    Value part = item;
    part.set("quantity", count);
    part.set("instance_id", random_hex(8));
    return part;
}

// The pieces that the player wants moved; null when what he saw isn't so any more.
Value wanted(const Value& payload, const Value& items, const locker& place) {
    const Value item = rows::find(items, "instance_id", payload["instance_id"]);
    const bool saw_it = place.revision < 0 || payload["revision"].is_whole(place.revision, place.revision);
    if (item.is_null() || !saw_it || !payload["quantity"].is_whole(1, item["quantity"].whole(1)))
        return {};
    return part_of(item, payload["quantity"].whole());
}

}

Refusal lockers::put(Value& profile, const Value& payload, locker& place) {
    const std::string instance = payload["instance_id"].text();
    Value part = wanted(payload, profile["inventory"], place);
    if (part.is_null())
        return place.changed;
    if (!place.takes(backpack::find(profile, instance)))
        return place.unfit;
    // All characters begin with things of the same ids.
    if (place.revision < 0)
        part.set("instance_id", random_hex(8));
    backpack::stack(place.items, part);
    if (static_cast<int64_t>(place.items.size()) > place.cells)
        return place.full;
    backpack::take(profile, instance, part["quantity"].whole(1));
    place.revision += place.revision >= 0;
    return nullptr;
}

Refusal lockers::take(Value& profile, const Value& payload, locker& place) {
    const Value part = wanted(payload, place.items, place);
    if (part.is_null())
        return place.changed;
    if (!inventory_capacity::can_add_mass(profile, inventory_capacity::item_mass(part)))
        return "inventory_full";
    Value left = Value::list();
    for (Value item : place.items.items()) {
        if (item["instance_id"] == payload["instance_id"]) {
            const int64_t rest = item["quantity"].whole(1) - part["quantity"].whole(1);
            if (rest <= 0)
                continue;
            item.set("quantity", rest);
        }
        left.add(item);
    }
    place.items = left;
    backpack::put(profile, part);
    place.revision += place.revision >= 0;
    return nullptr;
}
