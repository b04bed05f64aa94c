#include "Server/Field/crosses.h"

#include <algorithm>

#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Server/Field/news.h"
#include "Server/Inventory/backpack.h"
#include "Server/Progress/deeds.h"
#include "Server/areas.h"

namespace {

constexpr double STANDS = 60;
// Beyond the reach of the hands.
constexpr double SLACK = 40;

bool stays_with_him(const Value& item) {
    return item_state::personal(item) || item["paid"].boolean() ||
           item_catalog::definition_of(item)["category"].view() == "transport";
}

Value read(const Value& text) {
    return json::read(text.view()).value_or(Value());
}

void set_crosses(Value& profile, const Value& crosses) {
    profile.set({"pvp", "loot"}, crosses);
}

Refusal pvp_loot(turn& now) {
    const Value &wanted = now.payload["items"], &id = now.payload["corpse_id"];
    const Value& field = now.field.cordon();
    const Value cross = rows::find(
        pvp_model::crosses(now.profile, now.now, now.profile["travel"]["map_id"].view(), field["room"].view()), "id",
        id.view());
    const Value row = now.all.kept.row("SELECT items FROM crosses WHERE id = ? AND killer = ?", {id, now.who.id});
    if (!wanted.is_list())
        return "invalid_payload";
    // The dead take nothing along either.
    if (cross.is_null() || row.is_null() || now.profile["health"].whole() <= 0)
        return "corpse_gone";
    if (geometry::position(now.profile).distance(to_point(cross["point"])) > geometry::reach(SLACK))
        return "cordon_too_far";
    // As much of it as he can carry.
    Value left = Value::list();
    bool is_full = false, has_taken = false;
    for (const Value& item : read(row["items"]).items()) {
        const std::string kind = item["definition_id"].text();
        const int64_t count = item["quantity"].whole(1);
        const bool fits = item_state::can_add(now.profile, kind, count);
        if (!wanted.contains(item["instance_id"]) || !fits) {
            is_full |= !fits;
            left.add(item);
            continue;
        }
        has_taken = true;
        backpack::put(now.profile, item);
        deeds::report(now.profile, {deed::Kind::regained, kind}, now.now);
    }
    if (is_full && !has_taken)
        return "inventory_full";
    // Where nothing is left, nothing is to be searched.
    Value standing = Value::list();
    for (Value one : now.profile["pvp"]["loot"].items()) {
        if (one["id"] == id)
            one.set("items", left);
        if (!one["items"].empty())
            standing.add(one);
    }
    set_crosses(now.profile, standing);
    now.others.afterwards([id, left](game& all) {
        all.kept.change("UPDATE crosses SET items = ? WHERE id = ?", {json::write(left), id});
    });
    return nullptr;
}

}

void crosses::raise(field_moment& moment) {
    constexpr double JUST_NOW = 3;
    Value& profile = moment.profile;
    const Value hurt = pvp_model::state(profile)["hurt"];
    const std::string killer = hurt["id"].text();
    if (!moment.with || killer.empty() || killer != moment.run.hurt.by ||
        moment.now > moment.run.hurt.last_at + JUST_NOW)
        return;
    Value items = Value::list(), worn = Value::record();
    const Value carried = profile["inventory"];
    for (const Value& item : carried.items()) {
        if (stays_with_him(item))
            continue;
        const std::string id = item["instance_id"].text(), slot(backpack::worn_in(profile, id));
        const Value laid = backpack::hand_out(profile, id, item["quantity"].whole(1));
        if (!slot.empty())
            worn.set(slot, laid["instance_id"]);
        items.add(laid);
    }
    Value cross = Value::record({{"id", "cross_" + random_hex(8)},
                                 {"map_id", moment.run.map},
                                 {"room", moment.run.room},
                                 {"point", to_value(geometry::position(profile))},
                                 {"until", moment.now + STANDS},
                                 {"items", Value::list()}});
    Value death = cross;
    death.merge(Value::record({{"killer", killer}, {"killer_name", hurt["name"]}}));
    profile.set({"pvp", "death"}, death);
    cross.merge(Value::record({{"victim", profile["id"]}, {"name", profile["display_name"]}, {"items", items}}));
    moment.with->tell(killer, news::cross(cross));
    moment.with->afterwards([cross, killer, worn](game& all) {
        all.kept.change("INSERT INTO crosses (id, killer, victim, items, worn) VALUES (?, ?, ?, ?, ?)",
                        {cross["id"], killer, cross["victim"], json::write(cross["items"]), json::write(worn)});
    });
}

void crosses::take_back(turn& now) {
    const Value rows = now.all.kept.rows("SELECT items, worn FROM crosses WHERE victim = ?", {now.who.id});
    for (const Value& row : rows.items()) {
        for (const Value& item : read(row["items"]).items())
            backpack::put(now.profile, item);
        const Value worn = read(row["worn"]);
        for (const Entry& slot : worn.entries())
            // The definitions may have changed since he fell.
            if (const Value item = backpack::find(now.profile, slot.value.view());
                !item.is_null() && player_profile::fits(now.profile["equipment"], item, slot.name()))
                now.profile.set({"equipment", slot.name()}, item);
    }
    // Where the weapon that he held is gone, he takes another.
    const Value held = now.field.cordon()["weapon_slot"];
    if (!rows.empty() && held != "unarmed" && now.profile["equipment"][held.view()].is_null())
        now.profile.remove({"travel", "cordon", "weapon_slot"});
    if (!rows.empty())
        now.others.afterwards(
            [id = now.who.id](game& all) { all.kept.change("DELETE FROM crosses WHERE victim = ?", {id}); });
}

void crosses::find(field_moment& moment, const Value& cross) {
    Value standing = Value::list();
    const Value before = pvp_model::crosses(moment.profile, moment.now);
    // The oldest goes where too many stand.
    for (size_t i = before.size() < pvp_model::CROSSES ? 0 : 1; i < before.size(); i++)
        standing.add(before[i]);
    standing.add(cross);
    set_crosses(moment.profile, standing);
}

void crosses::go_on(field_moment& moment) {
    const Value& before = moment.profile["pvp"]["loot"];
    if (before.empty())
        return;
    const Value standing = pvp_model::crosses(moment.profile, moment.now);
    if (standing.size() != before.size())
        set_crosses(moment.profile, standing);
}

Commands cross_commands() {
    using enum Command::During;
    static const Command TABLE[] = {
        {"pvp_loot", pvp_loot, {"invalid_payload", "corpse_gone", "cordon_too_far", "inventory_full"}, anything},
    };
    return TABLE;
}
