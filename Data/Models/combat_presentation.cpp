#include "Data/Models/combat_presentation.h"

#include "Data/Models/arena_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/item_catalog.h"

namespace {

const Value& rules() {
    return field_loadout::rules()["presentation"];
}

bool deals(const Value& definition, std::string_view type) {
    for (const Value& row : definition["damage"].items())
        if (row["type"].view() == type)
            return true;
    return false;
}

}

Value combat_presentation::spec(const Value& weapon) {
    const std::string item = weapon["item_id"].text();
    const Value& families = rules()["families"];
    const Value& own = families[weapon["family"].text("melee")];
    Value look = own.is_record() ? own : families["melee"];
    const Value& definition = item_catalog::peek(item);
    const bool energy = deals(definition, "energy"), chemical = deals(definition, "chemical");
    look.set("energy", energy);
    look.set("chemical", chemical);
    if (energy)
        look.set("color", rules()["energy_colors"][item].text("6cbeff"));
    else
        look.set("color", chemical ? "bcf072" : "ffc16d");
    if (item.starts_with("pvp_")) {
        look.set("color", arena_model::accent(item).hex());
        look.set("pvp", true);
        look.set("item_id", item);
    }
    return look;
}

Value combat_presentation::melee_view(std::string_view item) {
    const Value& views = rules()["first_person_melee"];
    const Value& own = views["kinds"][views["items"][item].view()];
    if (own.is_record())
        return own;
    const std::string_view weapon_class = item_catalog::peek(item)["weapon_class"].view();
    return Value::record({{"style", views["classes"][weapon_class].text("blunt")}, {"sprites", Value::list()}});
}
