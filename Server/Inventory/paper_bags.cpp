#include "Server/Inventory/paper_bags.h"

#include "Data/Models/geometry.h"
#include "Data/Models/item_state.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/Social/social.h"

namespace {

constexpr double LASTS = 5 * 60;
// So near to an older bag, a thing goes into that one.
constexpr double SAME_PLACE = 60;
// Everybody nearby is told of all of it.
constexpr size_t MOST_THINGS = 30, MOST_BAGS = 15;

// Where a character is, as the columns of a bag have it.
struct Spot {
    std::string map;
    std::string room;
    Point point;
};

Spot spot_of(const Value& profile) {
    const Value& field = profile["travel"]["cordon"];
    return {profile["travel"]["map_id"].text(), field["room"].text(), to_point(field["point"])};
}

Value bags_at(game& all, std::string_view world, const Spot& spot) {
    Value bags =
        all.kept.rows("SELECT id, x, y, until, items FROM bags WHERE world = ? AND map = ? AND room = ? AND until > ?",
                      {world, spot.map, spot.room, all.now()});
    for (size_t i = 0; i < bags.size(); i++)
        bags.set({i, "items"}, json::read(bags[i]["items"].view()).value_or(Value::list()));
    return bags;
}

void keep(game& all, std::string_view bag, const Value& items) {
    if (items.empty())
        all.kept.change("DELETE FROM bags WHERE id = ?", {bag});
    else
        all.kept.change("UPDATE bags SET items = ? WHERE id = ?", {json::write(items), bag});
}

const char* take(social_turn& now) {
    Value profile = characters::present(now.who, now.all.now());
    if (profile["health"].whole() <= 0)
        return "player_dead";
    const Spot here = spot_of(profile);
    const Value bag = rows::find(bags_at(now.all, now.who.world, here), "id", now.target);
    if (bag.is_null())
        return "bag_gone";
    if (here.point.distance({bag["x"].real(), bag["y"].real()}) > geometry::reach(geometry::LATE_STEP))
        return "bag_far";
    Value left = Value::list(), taken;
    for (const Value& item : bag["items"].items()) {
        if (item["instance_id"].view() == now.text)
            taken = item;
        else
            left.add(item);
    }
    if (taken.is_null())
        return "bag_item_gone";
    const std::string id = taken["definition_id"].text();
    const int64_t count = taken["quantity"].whole(1);
    if (!item_state::can_add(profile, id, count))
        return "inventory_full";
    backpack::put(profile, taken);
    deeds::report(profile, {deed::Kind::regained, id}, now.all.now());
    if (!now.all.people.put(now.who, profile))
        return "invalid_profile";
    keep(now.all, bag["id"].view(), left);
    now.reply.set("action", "bag_take");
    now.reply.set("profile", true);
    return nullptr;
}

}

void paper_bags::clear_out(game& all) {
    all.kept.change("DELETE FROM bags WHERE until <= ?", {all.now()});
}

bool paper_bags::lay(game& all, const character& who, const Value& profile, const Value& item) {
    const Spot here = spot_of(profile);
    if (here.room != "yard" || item.has("bound_owner"))
        return true;
    const Value bags = bags_at(all, who.world, here);
    for (const Value& bag : bags.items()) {
        if (here.point.distance({bag["x"].real(), bag["y"].real()}) > SAME_PLACE)
            continue;
        Value items = bag["items"];
        backpack::stack(items, item);
        if (items.size() > MOST_THINGS)
            continue;
        all.kept.change("UPDATE bags SET until = ? WHERE id = ?", {all.now() + LASTS, bag["id"]});
        keep(all, bag["id"].view(), items);
        return true;
    }
    if (bags.size() >= MOST_BAGS)
        return false;
    all.kept.change("INSERT INTO bags (id, world, map, room, x, y, until, items) VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
                    {random_hex(8), who.world, here.map, here.room, here.point.x, here.point.y, all.now() + LASTS,
                     json::write(Value::list({item}))});
    return true;
}

Value paper_bags::around(game& all, const character& who) {
    Value shown = Value::list();
    for (const Value& bag : bags_at(all, who.world, spot_of(who.profile)).items())
        shown.add(Value::record({{"id", bag["id"]},
                                 {"point", Value::list({bag["x"], bag["y"]})},
                                 {"items", bag["items"]},
                                 {"seconds", bag["until"].real() - all.now()}}));
    return shown;
}

SocialCommands bag_actions() {
    static const SocialCommand TABLE[] = {
        {"bag_take",
         take,
         {"player_dead", "bag_gone", "bag_far", "bag_item_gone", "inventory_full", "invalid_profile"}},
    };
    return TABLE;
}
