// What lies at the gang's accountant: the common purse, and things in cells with names.
#include <algorithm>

#include "Data/Models/bank_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/rows.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/text.h"
#include "Server/Gangs/bot_gangs.h"
#include "Server/Gangs/gang_actions.h"
#include "Server/Gangs/gang_tasks.h"
#include "Server/Gangs/gangs.h"
#include "Server/Inventory/lockers.h"
#include "Server/Progress/deeds.h"

namespace {

bool is_here(const gang_turn& now) {
    return gangs::stands_before(now.profile, "gang_vault");
}

// Counts what he takes, unless it is more than his rank may take in a day.
bool takes_no_more(gang_turn& now, std::string_view what, int64_t count) {
    const Value me = now.me();
    const int64_t taken = me["taken"][what].whole() + count;
    if (gang_record::height(now.rank()) != 0 && taken > now.gang["limits"][now.rank()][what].whole())
        return false;
    now.gang.set({"members", gang_record::place(now.gang, now.who.id), "taken", what}, taken);
    return true;
}

// --- Money

const char* money_in(gang_turn& now) {
    const int64_t has = now.profile["rubles"].whole(), amount = now.payload["amount"].whole();
    if (!is_here(now))
        return "gang_treasurer_far";
    if (!now.payload["amount"].is_whole(1, has))
        return "insufficient_funds";
    if (now.gang["treasury"].whole() + amount > checks::MOST_MONEY)
        return "currency_limit";
    now.profile.set("rubles", has - amount);
    gang_record::earn(now.gang, amount);
    const int64_t place = gang_record::place(now.gang, now.who.id);
    now.gang.set({"members", place, "given"}, now.me()["given"].whole() + amount);
    gang_record::note(now.gang, std::string(now.name()) + " вносит в общаг " + gang_model::money(amount) + ".",
                      now.now);
    gang_tasks::count(now.gang, "treasury", amount, now.now, now.who.id);
    bot_gangs::thank(now.all, now.gang, now.who.id, now.now);
    return nullptr;
}

const char* money_out(gang_turn& now) {
    const int64_t amount = now.payload["amount"].whole();
    if (!is_here(now))
        return "gang_treasurer_far";
    if (!now.payload["amount"].is_whole(1, now.gang["treasury"].whole()))
        return "gang_treasury_short";
    if (now.profile["rubles"].whole() + amount > checks::MOST_MONEY)
        return "currency_limit";
    if (!takes_no_more(now, "money", amount))
        return "gang_limit_reached";
    now.profile.set("rubles", now.profile["rubles"].whole() + amount);
    gang_record::earn(now.gang, -amount);
    gang_record::note(now.gang, std::string(now.name()) + " берёт из общага " + gang_model::money(amount) + ".",
                      now.now);
    return nullptr;
}

// --- Things

// The stacks of one cell as a locker. Each thing is one of its own there: all characters begin with the same ids.
locker cell_locker(const gang_turn& now, int64_t cell) {
    Value items = Value::list();
    for (const Value& row : now.gang["vault"].items())
        if (row["cell"].whole() == cell)
            items.add(row["item"]);
    const auto takes = [&now](const Value& item) {
        return bank_model::storable(now.profile, item) && item_state::may_leave(now.profile, item);
    };
    return {items,
            gang_model::rules()["vault"]["cell_slots"].whole(),
            -1,
            takes,
            "gang_item_refused",
            "gang_cell_full",
            "gang_item_refused"};
}

void keep(gang_turn& now, int64_t cell, const Value& items) {
    Value vault = Value::list();
    for (const Value& row : now.gang["vault"].items())
        if (row["cell"].whole() != cell)
            vault.add(row);
    for (const Value& item : items.items())
        vault.add(Value::record({{"cell", cell}, {"item", item}}));
    vault.sort([](const Value& a, const Value& b) { return a["cell"].whole() < b["cell"].whole(); });
    now.gang.set("vault", vault);
}

std::string named(const Value& item) {
    const int64_t count = item["quantity"].whole(1);
    return item_catalog::definition_of(item)["name"].text() + (count > 1 ? " ×" + std::to_string(count) : "");
}

const char* item_in(gang_turn& now) {
    const Value& cell = now.payload["cell"];
    if (!is_here(now))
        return "gang_treasurer_far";
    if (!cell.is_whole(1, std::ssize(now.gang["cells"])))
        return "gang_cell_full";
    locker place = cell_locker(now, cell.whole());
    Value moved = rows::find(now.profile["inventory"], "instance_id", now.payload["instance_id"]);
    if (const char* refused = lockers::put(now.profile, now.payload, place))
        return refused;
    keep(now, cell.whole(), place.items);
    if (moved.has("quantity"))
        moved.set("quantity", now.payload["quantity"]);
    gang_record::note(now.gang, std::string(now.name()) + " кладёт в общаг: " + named(moved) + ".", now.now);
    return nullptr;
}

const char* item_out(gang_turn& now) {
    const auto vault = now.gang["vault"].items();
    if (!is_here(now))
        return "gang_treasurer_far";
    const auto* row = std::ranges::find_if(
        vault, [&](const Value& one) { return one["item"]["instance_id"] == now.payload["instance_id"]; });
    if (row == vault.end())
        return "gang_item_gone";
    locker place = cell_locker(now, (*row)["cell"].whole());
    place.changed = "gang_item_gone";
    if (const char* refused = lockers::take(now.profile, now.payload, place))
        return refused;
    Value moved = (*row)["item"];
    if (moved.has("quantity"))
        moved.set("quantity", now.payload["quantity"]);
    if (!takes_no_more(now, "items", moved["quantity"].whole(1)))
        return "gang_limit_reached";
    keep(now, (*row)["cell"].whole(), place.items);
    deeds::report(now.profile, {deed::Kind::regained, moved["definition_id"].view()}, now.now);
    gang_record::note(now.gang, std::string(now.name()) + " берёт из общага: " + named(moved) + ".", now.now);
    return nullptr;
}

// --- Cells

const char* buy_cell(gang_turn& now) {
    const Value& prices = gang_model::rules()["vault"]["cell_prices"];
    const int64_t next = std::ssize(now.gang["cells"]) + 1, price = prices[next - 1].whole();
    if (next > std::min(std::ssize(prices), gang_record::level_row(now.gang)["cells"].whole()))
        return "gang_cells_all_open";
    if (now.gang["treasury"].whole() < price)
        return "gang_treasury_short";
    gang_record::earn(now.gang, -price);
    now.gang.add(Path{"cells"}, "Ячейка " + std::to_string(next));
    gang_record::note(now.gang, std::string(now.name()) + " открывает новую ячейку общага.", now.now);
    return nullptr;
}

const char* name_cell(gang_turn& now) {
    const std::string name(text::trim(now.payload["name"].view()));
    if (!gang_record::is_name(name, 1, social_limits::CELL_NAME) ||
        !now.payload["cell"].is_whole(1, std::ssize(now.gang["cells"])))
        return "gang_cell_name";
    now.gang.set({"cells", now.payload["cell"].whole() - 1}, name);
    return nullptr;
}

}

GangActions vault_actions() {
    static const GangAction TABLE[] = {
        {"gang_money_in", money_in, {"gang_treasurer_far", "insufficient_funds", "currency_limit"}},
        {"gang_money_out",
         money_out,
         {"gang_treasurer_far", "gang_treasury_short", "currency_limit", "gang_limit_reached"}},
        {"gang_item_in", item_in, {"gang_treasurer_far", "gang_cell_full", "gang_item_refused"}},
        {"gang_item_out", item_out, {"gang_treasurer_far", "gang_item_gone", "inventory_full", "gang_limit_reached"}},
        {"gang_cell_buy", buy_cell, {"gang_cells_all_open", "gang_treasury_short"}, "upgrade"},
        {"gang_cell_name", name_cell, {"gang_cell_name"}, "cells"},
    };
    return TABLE;
}
