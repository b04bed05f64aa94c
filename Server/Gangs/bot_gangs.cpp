#include "Server/Gangs/bot_gangs.h"

#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Files/packaged.h"
#include "Server/Gangs/flags.h"
#include "Server/Gangs/gang_record.h"
#include "Server/Gangs/gang_tasks.h"
#include "Server/Gangs/gangs.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/bots.h"
#include "Server/Social/letters.h"
#include "Server/Social/social.h"

namespace {

constexpr int64_t GROWN_UP = 8;
// After that long a call that nobody has answered is made again.
constexpr double CALLS_AGAIN = 3 * gang_record::DAY;
// And after that long one to which he has said no.
constexpr double TAKES_A_NO = 14 * gang_record::DAY;
// Of the day's tasks, all of one being 1: whoever has done so much rises, once a day.
constexpr double FAIR_SHARE = 0.25;
// Of each task, what its people do by themselves in a day. The rest is for players.
constexpr double OWN_SHARE = 0.6;
// Rubles that one of them earns in an hour for each of his levels, and has at most.
constexpr int64_t WAGE = 1, SAVES = 120;

const Value& definitions() {
    static const Value all = json::read(packaged::text("Data/Server/gangs.json")).value_or(Value());
    return all;
}

Value definition_of(const Value& gang) {
    return rows::find(definitions()["gangs"], "id", gang["played"]);
}

void lay_in(Value& gang, const Value& row) {
    for (const Value& item : backpack::fresh({}, row["item"].view(), row["count"].whole()).items())
        gang.add(Path{"vault"},
                 Value::record({{"cell", std::min(row["cell"].whole(), std::ssize(gang["cells"]))}, {"item", item}}));
}

// Whatever it held is somebody's now, when it comes back after having been disbanded.
Value make(game& all, std::string_view world, const Value& its, bool is_new) {
    Value gang = gang_record::make(bot_gangs::id_in(world, its["id"].view()), world, its["name"].view(),
                                   its["color"].whole(), its["emblem"].whole(), all.now());
    gang.set("played", its["id"]);
    for (const char* key : {"xp", "motd", "warehouse", "look", "looks", "cells"})
        if (its.has(key))
            gang.set(key, its[key]);
    if (is_new) {
        gang.set("treasury", its["treasury"].whole());
        for (const Entry& amount : its["stock"].entries())
            gang.set({"stock", amount.name()}, amount.value);
        for (const Value& row : its["vault"].items())
            lay_in(gang, row);
    }
    // After a gang was disbanded, some of its people may have gone elsewhere.
    for (const Value& member : its["members"].items())
        if (const std::string id = bots::id_in(world, member["person"].view()); all.gangs.of(id).empty())
            gang_record::add_member(gang, id, member["rank"].view());
    return gang;
}

std::string name_of(const Value& gang, std::string_view person) {
    return bots::person(bots::id_in(gang["world"].view(), person))["name"].text();
}

int64_t count_bots(const Value& gang) {
    return std::ranges::count_if(gang["members"].items(),
                                 [](const Value& member) { return bots::is_one(member["id"].view()); });
}

// So much of a task is done by the end of this hour of the day.
int64_t done_by(int64_t target, double share, int64_t hours) {
    constexpr double HOURS = gang_record::DAY / gang_record::HOUR;
    return static_cast<int64_t>(static_cast<double>(target) * share * static_cast<double>(hours) / HOURS);
}

}

std::string bot_gangs::id_in(std::string_view world, std::string_view gang) {
    return "gang_" + std::string(world) + "_" + std::string(gang);
}

void bot_gangs::settle(game& all, std::string_view world) {
    // Older worlds hold gangs that all players have left.
    for (const std::string& id : all.gangs.in(world))
        if (const Value gang = all.gangs.find(id); !gang.has("played") && gangs::is_deserted(gang))
            gangs::dissolve(all, gang);
    Value lands = all.gangs.lands(world);
    // Those that have been there once.
    if (!lands.has("known"))
        lands.set("known", Value::list());
    for (const Value& its : definitions()["gangs"].items()) {
        const std::string id = id_in(world, its["id"].view());
        const bool is_new = !lands["known"].contains(id);
        if (is_new)
            lands.add("known", id);
        if (!all.gangs.find(id).is_null())
            continue;
        all.gangs.put(make(all, world, its, is_new));
        for (const Value& territory : its["territories"].items())
            if (!lands["flags"].has(territory.view()))
                lands.set({"flags", territory.view()}, flags::held_by(id, all.now()));
    }
    if (lands != all.gangs.lands(world))
        all.gangs.put_lands(world, lands);
}

void bot_gangs::turn_to(game& all, character& who) {
    const Value& profile = who.profile;
    if (profile["level"].whole() < GROWN_UP || !profile["adventure"]["encounter"].is_null() ||
        !all.gangs.of(who.id).empty() || all.now() < who.state["called_at"].real() + CALLS_AGAIN)
        return;
    for (const Value& its : definitions()["gangs"].items()) {
        Value gang = all.gangs.find(id_in(who.world, its["id"].view()));
        if (gang.is_null() || !its.has("calls") || gang_record::is_full(gang))
            continue;
        gangs::call(all, gang, who.id, name_of(gang, its["calls"].view()));
        all.gangs.put(gang);
        // Notices pass, and the call holds for days.
        if (who.state["called_at"].real() <= 0)
            letters::send(
                all, who.id,
                letter{.subject = "Вас зовут в банду", .body = its["letter"].text(), .sender = letters::POST});
        all.people.put_state(who, "called_at", all.now());
        return;
    }
}

void bot_gangs::hear_no(game& all, character& who) {
    all.people.put_state(who, "called_at", all.now() + TAKES_A_NO - CALLS_AGAIN);
}

void bot_gangs::thank(game& all, Value& gang, std::string_view character, double now) {
    const int64_t place = gang_record::place(gang, character);
    const Value member = gang["members"][place], boss = gang_record::boss(gang);
    const int64_t height = gang_record::height(member["rank"].view());
    // Under a player, too, but he alone decides who may throw others out. Who has founded a gang gives all its ranks.
    const bool has_room = bots::is_one(boss["id"].view()) ? height > 0 : height > 2 && gang.has("played");
    if (member["share"].real() < FAIR_SHARE || member["risen"] == gang["day"] || !has_room)
        return;
    const Value& ranks = gang_model::rules()["ranks"];
    // The tired boss has waited for somebody like him.
    if (height == 1)
        gang.set({"members", gang_record::place(gang, boss["id"].view()), "rank"}, ranks[1]["id"]);
    gang.set({"members", place, "rank"}, ranks[height - 1]["id"]);
    gang.set({"members", place, "risen"}, gang["day"]);
    const std::string name = all.people.section(character, "display_name").text(),
                      rank = ranks[height - 1]["name"].text();
    gang_record::note(gang, name + ": новый ранг — " + rank + ". Заслужено работой, а не разговорами о ней.", now);
    social::notify(all, character, "gang", "Ваш новый ранг в банде: " + rank + ".", gang["id"].view());
    remark(gang, height == 1 ? "handed" : "risen");
}

void bot_gangs::work(Value& gang, double now) {
    const double share = std::min(OWN_SHARE, OWN_SHARE / 5 * static_cast<double>(count_bots(gang)));
    // The hour that has just passed.
    const auto hour =
        static_cast<int64_t>(gang_record::seconds_of_day(now - gang_record::HOUR / 2) / gang_record::HOUR);
    for (const Value& task : gang_tasks::of_day(gang["day"].whole()).items()) {
        const int64_t target = task["target"].whole();
        const int64_t done = done_by(target, share, hour + 1) - done_by(target, share, hour);
        const std::string_view metric = task["metric"].view();
        if (metric == "treasury")
            gang_record::earn(gang, done);
        // A flag is held by whoever holds it.
        if (metric != "held")
            gang_tasks::count(gang, metric, done, now);
    }
    for (size_t i = 0; i < gang["members"].size(); i++) {
        const Value member = gang["members"][i];
        if (!bots::is_one(member["id"].view()))
            continue;
        const int64_t level = bots::person(member["id"].view())["level"].whole();
        gang.set({"members", i, "purse"}, std::min(SAVES * level, member["purse"].whole() + WAGE * level));
    }
}

void bot_gangs::bring(Value& gang, double now) {
    // What nobody takes needs no company.
    constexpr size_t ENOUGH = 16;
    const Value all = definition_of(gang)["brings"],
                row = all[gang["day"].whole() % std::max<int64_t>(1, std::ssize(all))];
    const std::string person = bots::id_in(gang["world"].view(), row["person"].view());
    if (row.is_null() || gang["vault"].size() >= ENOUGH || gang_record::place(gang, person) < 0)
        return;
    lay_in(gang, row);
    gang_record::note(gang,
                      name_of(gang, row["person"].view()) +
                          " приносит в общаг: " + item_catalog::definition(row["item"].view())["name"].text() + ".",
                      now);
}

void bot_gangs::remark(Value& gang, std::string_view what) {
    const Value lines = definition_of(gang)["says"][what];
    if (lines.empty())
        return;
    const Value line = lines[(gang["day"].whole() + std::ssize(gang["log"])) % std::ssize(lines)];
    gang_record::say(gang, name_of(gang, line[0].view()), line[1].view());
}
