#include "Server/Frame/commands.h"

#include <algorithm>
#include <utility>

#include "Data/Models/adventure_model.h"
#include "Data/Models/command_stages.h"
#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Server/Arena/duels.h"
#include "Server/Gangs/gang_hours.h"
#include "Server/Gangs/gangs.h"
#include "Server/Social/bots.h"
#include "Server/Social/tidings.h"
#include "Server/Social/trades.h"
#include "Server/Worlds/worlds.h"
#include "Server/areas.h"

namespace {

// "/v1/travel/action" gives "travel".
std::string_view stage_of(std::string_view path) {
    constexpr std::string_view BEFORE = "/v1/", AFTER = "/action";
    return path.substr(BEFORE.size(), path.size() - BEFORE.size() - AFTER.size());
}

const Command* find_command(std::string_view stage, std::string_view action) {
    const std::string_view right = command_stages::of(action);
    for (const auto area : AREAS) {
        const Commands commands = area();
        const auto found = std::ranges::find(commands, action, &Command::action);
        if (found == commands.end())
            continue;
        if (right == stage)
            return &*found;
        // Whoever writes a command without a stage, or a page that sends to the wrong one, learns it here.
        tell_once(right.empty() ? worded("The command %s is missing in command_stages.cpp", action)
                                : worded("The command %s was sent to the stage \"%s\" and belongs to \"%s\"", action,
                                         stage, right));
        return nullptr;
    }
    return nullptr;
}

Refusal carry_out(const Command& command, turn& now) {
    if (!command.moves)
        field::go_on(now.field);
    if (command.during == Command::During::peace && adventure_model::locked(now.profile))
        return "encounter_active";
    if (command.leads_away && trades::active(now.all, now.who.id))
        return "trade_active";
    const Refusal refused = command.run(now);
    if (!refused && field::lives(now.profile))
        field::show(now.field);
    if (refused && std::ranges::find(command.refusals, std::string_view(refused)) == command.refusals.end())
        tell_once("The command " + std::string(command.action) + " refuses with an unlisted code: " + refused);
    return refused;
}

// To the present, without a command of his: he only asks, or is away.
void bring_up(game& all, character& who, bool is_here) {
    // Where he stood when it began, nothing goes on without him.
    if (duels::active(all, who.id))
        return;
    bots::go_on(all, who);
    const Value before = who.profile;
    Value profile = characters::present(who, all.now());
    field_run run = who.run;
    company others(all, who);
    others.is_absent = !is_here;
    field_moment moment{profile, run, profile["travel"]["updated_at"].real(), {}, &others};
    field::go_on(moment);
    if (field::lives(profile))
        field::show(moment);
    who.fighters = others.shown(moment);
    if (is_here)
        gangs::renew(all, who, profile, run);
    if (!all.people.put(who, std::move(profile), std::move(run)))
        return;
    others.deliver();
    tidings::spread(all, who, before);
}

}

Refusal carry_out(std::string_view action, turn& now) {
    const Command* command = find_command(command_stages::of(action), action);
    return command ? carry_out(*command, now) : "not_available";
}

answer run_command(game& all, const call& request) {
    character* who = worlds::seated(all, request);
    if (!who)
        return worlds::lost_seat(all, request);
    const Command* command = find_command(stage_of(request.path), request.body["action"].view());
    if (!command)
        return refusal("not_available");
    if (who->state["admin_edit"].boolean())
        return refusal("admin_edit");
    if (duels::active(all, who->id))
        return refusal("duel_active");
    trades::go_on(all, *who);
    bots::go_on(all, *who);
    gang_hours::go_on(all, who->world);
    const Value seen = who->profile;
    Value profile = characters::present(*who, all.now());
    const double time = profile["travel"]["updated_at"].real();
    // Trade and inventory commands carry what they need beside the name.
    const Value payload = request.body.has("payload") ? request.body["payload"] : request.body;
    turn now{std::move(profile), payload, time, all, *who, seen};
    if (const Refusal refused = carry_out(*command, now))
        return refusal(refused, std::string_view(refused) == "slow_down" ? 429 : 400);
    who->fighters = now.others.shown(now.field);
    gangs::renew(all, *who, now.profile, now.run);
    if (!all.people.put(*who, now.profile, std::move(now.run))) {
        // Every further command would fail in the same way, and the character be stuck for good.
        if (!field::break_off(now.field) || !all.people.put(*who, now.profile, std::move(now.run)))
            return unsound_profile();
        tell_once("A fight was broken off that no client would have taken: " + who->run.map + "/" + who->run.room);
    }
    now.others.deliver();
    tidings::spread(all, *who, seen);
    return worlds::show(*who, request.revision);
}

void carry_on_for_the_absent(game& all) {
    std::vector<character*> left;
    all.people.each([&](character& who) {
        if (!who.run.news.empty() && who.run.is_silent(all.now()))
            left.push_back(&who);
    });
    for (character* who : left) {
        const double heard_at = who->run.heard_at;
        bring_up(all, *who, false);
        // He hasn't come back: beasts leave him alone.
        who->run.heard_at = heard_at;
    }
}

answer show_profile(game& all, const call& request) {
    const bool is_in_lobby = request.query.has("lobby");
    if (is_in_lobby) {
        if (const answer old = worlds::refuse_old_client(request); old.status != 200)
            return old;
    }
    character* who = is_in_lobby ? worlds::played(all, request) : worlds::seated(all, request);
    if (!who)
        return worlds::lost_seat(all, request);
    gang_hours::go_on(all, who->world);
    bring_up(all, *who, true);
    return worlds::show(*who, request.revision);
}
