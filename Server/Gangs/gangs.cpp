#include "Server/Gangs/gangs.h"

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/log.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Server/Arena/duels.h"
#include "Server/Frame/once.h"
#include "Server/Gangs/bot_gangs.h"
#include "Server/Gangs/flags.h"
#include "Server/Gangs/gang_actions.h"
#include "Server/Gangs/gang_hours.h"
#include "Server/Gangs/gang_tasks.h"
#include "Server/Gangs/under_flags.h"
#include "Server/Social/bots.h"
#include "Server/Social/letters.h"
#include "Server/Social/social.h"
#include "Server/Social/trades.h"
#include "Server/Worlds/worlds.h"

namespace {

// --- What the player is shown

Value territories(game& all, std::string_view world) {
    const Value lands = all.gangs.lands(world);
    const double now = all.now();
    Value shown = Value::list();
    for (const Value& territory : gang_model::rules()["territories"].items()) {
        const Value& kept = lands["flags"][territory["id"].view()];
        const Value flag = kept.is_null() ? flags::held_by("", now) : flags::at(kept, now);
        const Value owner = all.gangs.find(flag["owner"].view());
        shown.add(Value::record(
            {{"id", territory["id"]},
             {"owner", flag["owner"]},
             {"owner_view",
              owner.is_null() ? Value::record() : Value::record({{"name", owner["name"]}, {"color", owner["color"]}})},
             {"state", flags::state(flag, now)},
             {"shield_until", flag["shield_until"]},
             {"fortified_until", flag["fortified_until"]},
             {"attack", rounded(flag["attack"].real())},
             {"hold", rounded(flag["hold"].real())}}));
    }
    return shown;
}

Value invites(game& all, const character& who) {
    Value shown = Value::list();
    for (const std::string& id : all.gangs.in(who.world)) {
        const Value gang = all.gangs.find(id), call = rows::find(gang["invited"], "id", who.id);
        if (!call["declined"].boolean() && call["until"].real() > all.now())
            shown.add(Value::record({{"id", id},
                                     {"name", gang["name"]},
                                     {"color", gang["color"]},
                                     {"emblem", gang["emblem"]},
                                     {"level", gang_record::level(gang)},
                                     {"by", call["by"]}}));
    }
    return shown;
}

// From the boss down.
Value members(game& all, const Value& gang) {
    Value shown = Value::list();
    for (const Value& member : gang["members"].items()) {
        Value row = social::card(all, member["id"].view());
        if (row.is_null())
            continue;
        for (const char* key : {"rank", "debt", "given", "paid"})
            row.set(key, member[key]);
        row.set("equipment", social::clothes(all.people.section(member["id"].view(), "equipment")));
        shown.add(row);
    }
    shown.sort([](const Value& a, const Value& b) {
        return gang_record::height(a["rank"].view()) < gang_record::height(b["rank"].view());
    });
    return shown;
}

Value tasks(const Value& gang) {
    Value shown = Value::list();
    for (const Value& task : gang_tasks::of_day(gang["day"].whole()).items()) {
        const int64_t target = task["target"].whole();
        const int64_t progress = std::min(target, gang["tasks"][task["id"].view()].whole());
        shown.add(Value::record({{"id", task["id"]},
                                 {"name", task["name"]},
                                 {"text", task["text"]},
                                 {"xp", task["xp"]},
                                 {"money", task["money"]},
                                 {"target", target},
                                 {"progress", progress},
                                 {"done", progress >= target}}));
    }
    return shown;
}

Value own_gang(game& all, const Value& gang, const character& who, bool with_vault) {
    if (gang.is_null())
        return {};
    Value shown = Value::record();
    for (const char* key : {"id", "name", "color", "emblem", "xp", "treasury", "rights", "limits", "motd", "tax",
                            "stock", "warehouse", "look", "looks", "look_next", "log", "chat", "cells"})
        shown.set(key, gang[key]);
    const int64_t level = gang_record::level(gang);
    const Value &levels = gang_model::rules()["levels"], row = levels[level - 1], &next = levels[level];
    const Value me = gang_record::member(gang, who.id);
    shown.merge(Value::record({{"level", level},
                               {"xp_from", row["xp"]},
                               {"xp_next", next["xp"].whole()},
                               {"perk_next", next["perk"].text()},
                               {"rank", me["rank"]},
                               {"debt", me["debt"]},
                               {"tasks", tasks(gang)},
                               {"members", members(all, gang)},
                               {"members_cap", row["members"]},
                               {"territories_cap", row["territories"]},
                               {"cells_allowed", row["cells"]},
                               {"warehouse_capacity", gang_record::capacity(gang)}}));
    if (with_vault) {
        shown.set("vault", gang["vault"]);
        shown.set("used_today", me["taken"]);
    }
    return shown;
}

Value snapshot(game& all, const character& who, bool with_vault) {
    const Value gang = all.gangs.find(all.gangs.of(who.id));
    return Value::record({{"gang", own_gang(all, gang, who, with_vault)},
                          {"invites", invites(all, who)},
                          {"territories", territories(all, who.world)},
                          {"server_time", all.now()}});
}

// All that is shown over the field.
Value flags_only(game& all, const character& who) {
    return Value::record(
        {{"invites", invites(all, who)}, {"territories", territories(all, who.world)}, {"server_time", all.now()}});
}

// --- What he does

const GangAction* find_action(std::string_view name) {
    for (const auto actions : GANG_AREAS)
        for (const GangAction& action : actions())
            if (action.name == name)
                return &action;
    return nullptr;
}

const char* carry_out(const GangAction& action, gang_turn& now) {
    if (trades::active(now.all, now.who.id))
        return "trade_active";
    if (duels::active(now.all, now.who.id))
        return "duel_active";
    if (action.by == GangAction::By::members && now.gang.is_null())
        return "gang_not_member";
    if (!action.right.empty() && !gang_record::may(now.gang, now.rank(), action.right))
        return "gang_no_right";
    const char* refused = action.run(now);
    if (refused && std::ranges::find(action.refusals, std::string_view(refused)) == action.refusals.end())
        tell_once("The gang action " + std::string(action.name) + " refuses with an unlisted code: " + refused);
    return refused;
}

gang_turn begin(game& all, character& who, const Value& payload, Value profile) {
    return {all, who, payload, all.now(), std::move(profile), all.gangs.find(all.gangs.of(who.id))};
}

answer run(game& all, const call& request) {
    character& who = *worlds::played(all, request);
    gang_turn now = begin(all, who, request.body["payload"], characters::present(who, all.now()));
    if (const char* refused = carry_out(*find_action(request.body["action"].view()), now))
        return refusal(refused);
    if (!now.gang.is_null())
        all.gangs.put(now.gang);
    gangs::renew(all, who, now.profile, who.run);
    return all.people.put(who, now.profile) ? answer{} : unsound_profile();
}

}

answer gangs::show(game& all, const ::call& request) {
    const character* who = worlds::played(all, request);
    if (!who)
        return refusal("player_not_found");
    gang_hours::go_on(all, who->world);
    if (request.query["hud"].view() == "1")
        return {200, flags_only(all, *who)};
    return {200, snapshot(all, *who, request.query["vault"].view() == "1")};
}

answer gangs::act(game& all, const ::call& request) {
    const character* who = worlds::seated(all, request);
    if (!who)
        return worlds::lost_seat(all, request);
    if (!find_action(request.body["action"].view()))
        return refusal(all.gangs.of(who->id).empty() ? "gang_not_member" : "not_available");
    if (who->state["admin_edit"].boolean())
        return refusal("admin_edit");
    gang_hours::go_on(all, who->world);
    answer given = once(all, request, run);
    // What is remembered of an action is only that it was done: a repeat, too, is told how things are now.
    if (given.status == 200) {
        given.body.merge(snapshot(all, *who, stands_before(who->profile, "gang_vault")));
        given.body.set("profile", who->given.last());
    }
    return given;
}

void gangs::perform(game& all, character& who, std::string_view action, const Value& payload) {
    const GangAction* its = find_action(action);
    gang_turn now = begin(all, who, payload, who.profile);
    if (its && !carry_out(*its, now) && !now.gang.is_null())
        all.gangs.put(now.gang);
}

void gangs::mark(game& all, std::string_view character, Value& profile) {
    const Value& gang = all.gangs.find(all.gangs.of(character));
    if (gang.is_null()) {
        profile.remove("gang");
        return;
    }
    Value card = gang_record::card(gang, character), territories = Value::list();
    for (const Entry& flag : all.gangs.lands(gang["world"].view())["flags"].entries())
        if (flag.value["owner"] == gang["id"])
            territories.add(flag.key);
    card.set("territories", territories);
    if (profile["gang"].has("deeds"))
        card.set("deeds", profile["gang"]["deeds"]);
    profile.set("gang", reuse(card, profile["gang"]));
}

void gangs::pay_debt(Value& gang, std::string_view character, Value& profile) {
    const int64_t place = gang_record::place(gang, character), purse = profile["rubles"].whole();
    if (const int64_t paid = gang_record::pay_debt(gang, place, purse); paid > 0)
        profile.set("rubles", purse - paid);
}

void gangs::renew(game& all, const character& who, Value& profile, const field_run& run) {
    under_flags::note(all, who, profile, run);
    const Value before = all.gangs.find(all.gangs.of(who.id));
    if (Value gang = before; !gang.is_null()) {
        for (const Entry& done : profile["gang"]["deeds"].entries())
            gang_tasks::count(gang, done.name(), done.value.whole(), all.now(), who.id);
        if (profile.remove({"gang", "deeds"}))
            bot_gangs::thank(all, gang, who.id, all.now());
        pay_debt(gang, who.id, profile);
        if (!same(gang, before))
            all.gangs.put(gang);
    }
    mark(all, who.id, profile);
}

void gangs::add_look(game& all, std::string_view character, std::string_view look) {
    Value gang = all.gangs.find(all.gangs.of(character));
    gang.add(Path{"looks"}, look);
    gang_record::note(gang, "Куплен новый вид логова: «" + gang_model::hall_look(look)["name"].text() + "».",
                      all.now());
    all.gangs.put(gang);
}

void gangs::tell(game& all, const Value& gang, std::string_view kind, std::string_view text) {
    for (const Value& member : gang["members"].items())
        if (!bots::is_one(member["id"].view()))
            social::notify(all, member["id"].view(), kind, text, gang["id"].view());
}

void gangs::inform(game& all, const Value& gang, std::string_view character, std::string_view text) {
    social::notify(all, character, "gang", text, gang["id"].view());
    if (!bots::is_one(character))
        letters::send(
            all, character,
            letter{
                .subject = "Банда «" + gang["name"].text() + "»", .body = std::string(text), .sender = letters::POST});
}

bool gangs::is_deserted(const Value& gang) {
    return std::ranges::all_of(gang["members"].items(), [&gang](const Value& one) {
        return !gang.has("played") && bots::is_one(one["id"].view());
    });
}

void gangs::dissolve(game& all, const Value& gang) {
    const double now = all.now();
    gang_hours::go_on(all, gang["world"].view());
    Value lands = all.gangs.lands(gang["world"].view());
    for (const Entry& row : lands["flags"].entries()) {
        Value flag = row.value["owner"] == gang["id"] ? flags::held_by("", now) : flags::at(row.value, now);
        flags::forget(flag, gang["id"].view());
        lands.set({"flags", row.name()}, flag);
    }
    all.gangs.put_lands(gang["world"].view(), lands);
    all.gangs.remove(gang["id"].view());
}

bool gangs::stands_before(const Value& profile, std::string_view mark) {
    const std::string map = profile["travel"]["map_id"].text();
    return std::ranges::any_of(travel_model::map_definition(map)["regions"].items(), [&](const Value& region) {
        const Value& resident = region["resident"];
        return resident[mark].boolean() && campaign_model::near(profile, resident["npc_id"].view());
    });
}

void gangs::part(game& all, std::string_view character, std::string_view line) {
    Value gang = all.gangs.find(all.gangs.of(character));
    if (gang.is_null())
        return;
    const Value boss = gang_record::boss(gang)["id"];
    gang_record::remove_member(gang, character);
    if (is_deserted(gang))
        return dissolve(all, gang);
    if (!line.empty())
        gang_record::note(gang, line, all.now());
    if (const Value next = gang_record::boss(gang)["id"]; next != boss) {
        gang_record::note(gang, "Теперь босс — " + all.people.section(next.view(), "display_name").text() + ".",
                          all.now());
        inform(all, gang, next.view(), "Прежний босс ушёл из банды «" + gang["name"].text() + "». Теперь босс — вы.");
    }
    all.gangs.put(gang);
}

bool gangs::enlist(game& all, const character& who, std::string_view gang, std::string_view rank) {
    const std::vector<std::string> ids = all.gangs.in(who.world);
    const auto id = std::ranges::find_if(ids, [&](const std::string& one) {
        return all.gangs.find(one)["name"].view() == gang || one == bot_gangs::id_in(who.world, gang);
    });
    if (id == ids.end() || gang_record::height(rank) < 0)
        return false;
    part(all, who.id);
    Value his = all.gangs.find(*id);
    // There is one boss.
    if (gang_record::height(rank) == 0)
        his.set({"members", gang_record::place(his, gang_record::boss(his)["id"].text()), "rank"},
                gang_model::rules()["ranks"][1]["id"]);
    gang_record::add_member(his, who.id, rank);
    all.gangs.put(his);
    return true;
}
