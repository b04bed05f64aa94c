// What a profession does with a thing in the bag: stones in and out, taking apart, mending.
#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

constexpr const char *ASSEMBLER = "assembler", *TECHNICIAN = "technician";

Value named(const turn& now, std::string_view key) {
    return backpack::find(now.profile, now.payload[key].view());
}

Refusal insert_stone(turn& now) {
    Value item = named(now, "instance_id");
    const Value stone = named(now, "cell"), assembler = profession_model::active(now.profile, ASSEMBLER);
    const Value& cell = item_catalog::definition_of(stone)["cell"];
    if (item.is_null() || stone.is_null())
        return "item_not_owned";
    if (cell.is_null())
        return "not_a_cell";
    if (assembler.empty())
        return "profession_required";
    if (item["condition"].real(100) <= 0)
        return "item_broken";
    if (static_cast<int64_t>(item["cells"].size()) >= profession_model::sockets(item_catalog::definition_of(item)))
        return "sockets_full";
    const double need = profession_model::data()["cell_levels"][std::to_string(cell["tier"].whole())].real(1);
    if (assembler["level"].real() + profession_model::bonus(now.profile, ASSEMBLER, "cell_level") < need)
        return "profession_level_required";
    item.add(Path{"cells"}, stone["definition_id"]);
    item.add(Path{"cell_facets"}, stone["facets"].whole(1));
    backpack::take(now.profile, stone["instance_id"].view(), 1);
    backpack::replace(now.profile, item);
    return nullptr;
}

Refusal remove_stone(turn& now) {
    Value item = named(now, "instance_id");
    const std::string wanted = now.payload["index"].text();
    int64_t index = 0;
    while (index < static_cast<int64_t>(item["cells"].size()) && std::to_string(index) != wanted)
        index++;
    const Value cell = item["cells"][index];
    if (cell.is_null())
        return "item_not_owned";
    if (profession_model::active(now.profile, ASSEMBLER).empty())
        return "profession_required";
    Value stone = item_catalog::make_instance(cell.view(), random_hex(8));
    if (const int64_t facets = item["cell_facets"][index].whole(1); facets > 1)
        stone.set("facets", facets);
    if (item.has("bound_owner"))
        stone.set("bound_owner", item["bound_owner"]);
    item.remove({"cells", index});
    if (item["cell_facets"].size() > 0)
        item.remove({"cell_facets", index});
    backpack::replace(now.profile, item);
    backpack::put(now.profile, stone);
    return nullptr;
}

Refusal mend(turn& now) {
    Value item = named(now, "instance_id");
    const Value kit = named(now, "kit"), technician = profession_model::active(now.profile, TECHNICIAN);
    const Value &definition = item_catalog::definition_of(item),
                &rules = item_catalog::definition_of(kit)["repair_kit"];
    if (item.is_null() || kit.is_null())
        return "item_not_owned";
    if (rules.is_null())
        return "not_a_kit";
    if (technician.empty())
        return "profession_required";
    if (!item_catalog::durable(definition["id"].view()))
        return "not_repairable";
    if (item["condition"].real(100) >= 100)
        return "already_repaired";
    if (technician["level"].whole() < rules["profession_level"].whole())
        return "profession_level_required";
    const auto bonus = [&](const char* key) { return profession_model::bonus(now.profile, TECHNICIAN, key); };
    if (definition["required_level"].whole(1) > rules["max_level"].whole() && bonus("repair_full") <= 0)
        return "kit_too_weak";
    item.set("condition",
             std::min(100.0, item["condition"].real(100) + rules["power"].real() * (1 + bonus("repair_bonus"))));
    backpack::take(now.profile, kit["instance_id"].view(), 1);
    backpack::replace(now.profile, item);
    return nullptr;
}

// What comes out: the whole part of each amount, and one more with the chance of the rest.
Value parts_of(const Value& profile, const Value& item) {
    Random chance = Random::free();
    Value parts = Value::record();
    const auto add = [&parts](std::string_view part, int64_t count) {
        if (count > 0)
            parts.set(part, parts[part].whole() + count);
    };
    for (const auto& [part, amount] : profession_model::dismantle_parts(profile, item).entries()) {
        const double whole = std::floor(amount.real());
        add(part.view(), static_cast<int64_t>(whole) + (chance.chance(amount.real() - whole) ? 1 : 0));
    }
    const Value category = profession_model::dismantle_category(item_catalog::definition_of(item));
    if (chance.chance(profession_model::salvage_chance(profile, item["definition_id"].view())))
        add(profession_model::data()["dismantle"]["salvage"][category["profession"].view()].view(), 1);
    return parts;
}

Refusal dismantle(turn& now) {
    const Value last = now.profile["workshop"]["last_dismantle"];
    const Value request = now.payload["request"], item = named(now, "instance_id");
    if (!text::is_hex(request.view(), 16))
        return "invalid_payload";
    // The answer was lost, and the client asks again.
    if (last["request"] == request)
        return nullptr;
    if (item.is_null())
        return "item_not_owned";
    if (profession_model::dismantle_category(item_catalog::definition_of(item)).empty())
        return "not_dismantlable";
    if (!backpack::worn_in(now.profile, item["instance_id"].view()).empty())
        return "item_equipped";
    if (!item["cells"].empty())
        return "cells_inside";
    if (!profession_model::salvageable(now.profile, item))
        return "nothing_to_salvage";
    const std::string kit = profession_model::data()["dismantle"]["toolkit"].text();
    const bool free = profession_model::dismantle_free(now.profile);
    if (!free && workshop_model::count(now.profile, kit) == 0)
        return "tools_required";
    const Value parts = parts_of(now.profile, item);
    if (!free)
        backpack::pay(now.profile, kit, 1);
    backpack::take(now.profile, item["instance_id"].view(), 1);
    for (const Entry& part : parts.entries()) {
        backpack::deliver(now.profile, part.name(), part.value.whole());
        deeds::report(now.profile, {deed::Kind::received, part.name(), part.value.real()}, now.now);
    }
    now.profile.set({"workshop", "last_dismantle"}, Value::record({{"id", last["id"].whole() + 1},
                                                                   {"request", request},
                                                                   {"item", item["definition_id"]},
                                                                   {"parts", parts},
                                                                   {"toolkit", !free},
                                                                   {"sound", "dismantle_metal"}}));
    return nullptr;
}

}

Commands handiwork_commands() {
    static const Command TABLE[] = {
        {"socket_insert",
         insert_stone,
         {"item_not_owned", "not_a_cell", "profession_required", "item_broken", "sockets_full",
          "profession_level_required"}},
        {"socket_remove", remove_stone, {"item_not_owned", "profession_required"}},
        {"repair_kit",
         mend,
         {"item_not_owned", "not_a_kit", "profession_required", "not_repairable", "already_repaired",
          "profession_level_required", "kit_too_weak"}},
        {"dismantle",
         dismantle,
         {"invalid_payload", "item_not_owned", "not_dismantlable", "item_equipped", "cells_inside",
          "nothing_to_salvage", "tools_required"}},
    };
    return TABLE;
}
