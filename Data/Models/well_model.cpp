#include "Data/Models/well_model.h"

#include "Data/Models/world_geometry.h"

namespace {

bool takes_water(const Value& item, std::string_view kind, bool is_clean_well) {
    const std::string_view id = item["definition_id"].view();
    if (kind == "empty_bottle" || id == "canteen")
        return id == kind;
    if (kind != "canteen" || (id != "canteen_clean" && id != "canteen_dirty"))
        return false;
    // Clean water replaces dirty water, however much there is.
    return item["servings"].whole(well_model::FULL_CANTEEN) < well_model::FULL_CANTEEN ||
           (id == "canteen_dirty" && is_clean_well);
}

}

Value well_model::region(const Value& profile, std::string_view id) {
    const Value& map = world_geometry::world()["maps"][profile["travel"]["map_id"].view()];
    for (const Value& region : map["regions"].items()) {
        if (region["id"] == id && region["well"].boolean())
            return region;
    }
    return {};
}

Value well_model::containers(const Value& profile, std::string_view kind, const Value& region) {
    const bool is_clean_well = region["water_item"] == "clean_water";
    Value found = Value::list();
    for (const Value& item : profile["inventory"].items()) {
        if (takes_water(item, kind, is_clean_well))
            found.add(item);
    }
    return found;
}
