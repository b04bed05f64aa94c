#include "Data/Models/guide_model.h"

#include <string>
#include <tuple>

#include "Data/Models/game_data.h"
#include "Data/Models/travel_model.h"

namespace {

std::string obstacle(const Value& profile, int64_t level, int64_t price) {
    if (travel_model::too_dangerous(profile, level))
        return "level";
    return price > profile["rubles"].whole() ? "money" : "";
}

bool cheaper(const Value& a, const Value& b) {
    return std::tuple(a["price"].whole(), a["name"].view()) < std::tuple(b["price"].whole(), b["name"].view());
}

}

Value guide_model::offers(const Value& profile, std::string_view map_id) {
    static const Value& guides = game_data::parsed("guides.json");
    Value offers = Value::list();
    for (const auto& [destination, fare] : guides["fares"][map_id].entries()) {
        if (!profile["campaign"]["visits"].has(destination.view()))
            continue;
        const Value& map = travel_model::map_definition(destination.view());
        const int64_t level = map["level"].whole(1);
        const int64_t price = fare.whole();
        offers.add(Value::record({{"map_id", destination},
                                  {"name", map["name"].text(destination.view())},
                                  {"level", level},
                                  {"price", price},
                                  {"why", obstacle(profile, level, price)}}));
    }
    offers.sort(cheaper);
    return offers;
}
