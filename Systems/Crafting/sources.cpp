#include "Systems/Crafting/sources.h"

#include "Data/Models/campaign_model.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/format.h"

namespace {

// Texts by item, from all merchants who are there for everybody.
Value make_sellers() {
    Value sellers = Value::record();
    for (const Value& merchant : game_data::parsed("merchants.json")["merchants"].items()) {
        const std::string id = merchant["id"].text();
        if (id.starts_with("gang_"))
            continue;
        const Value place = travel_model::map_definition(campaign_model::data()["npcs"][id]["map"].view());
        const std::string name =
            merchant["name"].text(id) + (place["name"].view().empty() ? "" : format(" (%s)", place["name"].text()));
        for (const Value& offer : merchant["offers"].items())
            if (const std::string item = offer["definition_id"].text(); offer["can_buy"].boolean())
                sellers.set(item, sellers.has(item) ? sellers[item].text() + ", " + name : name);
    }
    return sellers;
}

}

std::string sources::sellers(std::string_view item) {
    static game_data::Prepared<Value> prepared(make_sellers);
    return prepared.get()[item].text();
}

std::string sources::line(std::string_view item) {
    const std::string who = sellers(item);
    return item_catalog::peek(item)["name"].text(std::string(item)) + " — " +
           (who.empty() ? "не продаётся, можно найти" : who);
}
