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
    if (item.is_null() || !payload["revision"].is_whole(place.revision, place.revision) ||
        !payload["quantity"].is_whole(1, item["quantity"].whole(1)))
        return {};
    return part_of(item, payload["quantity"].whole());
}

}

Refusal lockers::put(turn& now, locker& place) {
    const std::string instance = now.payload["instance_id"].text();
    const Value part = wanted(now.payload, now.profile["inventory"], place);
    if (part.is_null())
        return place.changed;
    if (!place.takes(backpack::find(now.profile, instance)))
        return place.unfit;
    backpack::stack(place.items, part);
    if (static_cast<int64_t>(place.items.size()) > place.cells)
        return place.full;
    backpack::take(now.profile, instance, part["quantity"].whole(1));
    place.revision++;
    return nullptr;
}

Refusal lockers::take(turn& now, locker& place) {
    const Value part = wanted(now.payload, place.items, place);
    if (part.is_null())
        return place.changed;
    if (!inventory_capacity::can_add_mass(now.profile, inventory_capacity::item_mass(part)))
        return "inventory_full";
    Value left = Value::list();
    for (Value item : place.items.items()) {
        if (item["instance_id"] == now.payload["instance_id"]) {
            const int64_t rest = item["quantity"].whole(1) - part["quantity"].whole(1);
            if (rest <= 0)
                continue;
            item.set("quantity", rest);
        }
        left.add(item);
    }
    place.items = left;
    backpack::put(now.profile, part);
    place.revision++;
    return nullptr;
}
