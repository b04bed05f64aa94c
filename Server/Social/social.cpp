/*
 * Answers the page's questions about other people and carries out the actions that change them.
 * `show` and `act` find the character and, unless they refuse, normally end in `shown`, which lets
 * whatever is due happen, takes a snapshot and hands it to `who.social` to be told against the
 * revision that the request names. Actions are found by name in the tables of `SOCIAL_AREAS`; from
 * a request they run through `once` unless they may be asked anew, while `perform` runs them
 * directly. Notices take a detour: `notify` stores a row, and a later snapshot picks it up.
 */
#include "Server/Social/social.h"

#include <algorithm>
#include <cstdlib>

#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Server/Arena/arena.h"
#include "Server/Arena/finder.h"
#include "Server/Frame/once.h"
#include "Server/Gangs/bot_gangs.h"
#include "Server/Inventory/paper_bags.h"
#include "Server/Social/boss_ready.h"
#include "Server/Social/bots.h"
#include "Server/Social/groups.h"
#include "Server/Social/invitations.h"
#include "Server/Social/letters.h"
#include "Server/Social/talk.h"
#include "Server/Social/trades.h"
#include "Server/Worlds/worlds.h"

namespace {

// Whoever begins anew isn't shown older notices again.
constexpr double NEWS = 60;
// How long the chat is sent on after the page has last asked for it.
constexpr double CHAT_LINGERS = 5;
// The rows come lowest id first, so a longer backlog isn't lost: the rest follows once `after` has
// moved past these.
constexpr int MOST_EVENTS = 50;

// `events_seen` decides twice. With 0 only notices of the last 60 seconds count; with 812
// everything from 813 on does, however old it is.
Value events(game& all, const character& who) {
    return all.kept.rows(
        "SELECT id, kind, text, target FROM events WHERE character = ? AND id > ? AND (? > 0 OR at > ?) "
        "ORDER BY id LIMIT ?",
        {who.id, who.events_seen, who.events_seen, all.now() - NEWS, MOST_EVENTS});
}

Value snapshot(game& all, const character& who) {
    Value made = Value::record({
        {"server_time", all.now()},
        {"self", social::card(all, who.id)},
        {"account",
         Value::record({{"reset_at", all.people.reset_at(who)}, {"admin_edit", who.state["admin_edit"].boolean()}})},
        {"online", all.places.taken(who.world)},
        {"mail_unread", letters::unread(all, who)},
        {"events", events(all, who)},
        {"players", social::nearby(all, who)},
        {"group", groups::shown(all, who)},
        {"trade", trades::shown(all, who)},
        {"boss_ready", boss_ready::shown(all, who)},
        {"arena", arena::shown(all, who)},
        {"finder", finder::shown(all, who)},
        {"ground_bags", paper_bags::around(all, who)},
    });
    // These three write into `made` and have to run before `badge_count`, which is summed from
    // what already stands there.
    social::add_friends(all, who, made);
    social::add_messages(all, who, made);
    invitations::show(all, who, made);
    // Without a duel the key is left out, not set to null.
    if (const Value duel = duels::shown(all, who); !duel.is_null())
        made.set("duel", duel);
    // With 2 unread, 1 waiting invitation and 3 requests of which 1 is incoming, this gives 4.
    // Requests that he sent himself don't count.
    made.set("badge_count", made["unread"].whole() + invitations::waiting(made) +
                                std::ranges::count_if(made["requests"].items(),
                                                      [](const Value& one) { return one["incoming"].boolean(); }));
    return made;
}

// The order matters: everything that moves by itself is brought up to date first, so that its
// results are in this very snapshot and not only in the next one.
answer shown(game& all, const call& request, character& who, Value reply) {
    bots::go_on(all, who);
    bots::heed(all, who);
    letters::bring_old(all, who);
    letters::call(all, who);
    talk::turn_to(all, who);
    bot_gangs::turn_to(all, who);
    talk::go_on(all);
    trades::go_on(all, who);
    arena::go_on(all);
    finder::go_on(all);
    // Set for a full snapshot only. `shown_fight` leaves it alone, or a steady stream of duel
    // inputs would put off the full one for as long as the fight lasts.
    who.told_at = all.now();
    who.social.give(snapshot(all, who));
    const Value players = who.social.last()["players"];
    for (const Value& other : players.items())
        who.sees.note(other, all.now());
    return {200, std::move(reply), who.social.shown("social", request.social_revision)};
}

// So often a fighter is told of everything else, too.
constexpr double BESIDES = 1.2;

// Nine times a second nothing but the fight is news.
answer shown_fight(game& all, const call& request, character& who) {
    // Starts from what was told last, so that apart from the time and the duel nothing differs
    // from it, and none of the other parts has to be worked out.
    Value snapshot = who.social.last();
    snapshot.set("server_time", all.now());
    snapshot.set("duel", duels::shown(all, who));
    who.social.give(snapshot);
    return {200, Value::record(), who.social.shown("social", request.social_revision)};
}

// If two areas used the same name, the earlier one in `SOCIAL_AREAS` would win. The pointer leads
// into the areas' own tables, so these must outlive the call.
const SocialCommand* find_command(std::string_view action) {
    for (const auto commands : SOCIAL_AREAS)
        for (const SocialCommand& command : commands())
            if (command.action == action)
                return &command;
    return nullptr;
}

// A code that its command doesn't list is reported but still returned, so the caller is refused
// either way.
const char* carry_out(const SocialCommand& command, social_turn& now) {
    const char* refused = command.run(now);
    if (refused && std::ranges::find(command.refusals, std::string_view(refused)) == command.refusals.end())
        tell_once("The social action " + std::string(command.action) + " refuses with an unlisted code: " + refused);
    return refused;
}

// Has the shape that `once` calls, so it gets no character or command and looks both up again. It
// relies on `act` having found them: neither pointer is checked here.
answer carry_out(game& all, const call& request) {
    const Value &target = request.body["target"], &text = request.body["text"];
    social_turn now{all, *worlds::played(all, request), target.text(), text.text(), request.body["request_id"].text()};
    const char* refused = carry_out(*find_command(request.body["action"].view()), now);
    return refused ? refusal(refused) : answer{200, now.reply};
}

}

// Text that can't be parsed and text that parses to something else, such as `[1]`, end alike, so a
// command has one case to check.
Value social_turn::told() const {
    const Value read = json::read(text).value_or(Value());
    return read.is_record() ? read : Value();
}

answer social::show(game& all, const call& request) {
    character* who = worlds::played(all, request);
    if (!who)
        return refusal("player_not_found");
    who->used_at = all.now();
    // Text without a number, or a negative one, becomes 0, and `events` takes that for somebody
    // who begins anew.
    who->events_seen = std::max<int64_t>(0, std::atoll(request.query["after"].text().c_str()));
    // Has to be set before `shown`, since `talk::turn_to` compares it with the time there. Asked
    // for at 100, the chat counts as read until 105.
    if (request.query["chat"].view() == "1")
        who->reads_chat_until = all.now() + CHAT_LINGERS;
    return shown(all, request, *who, Value::record());
}

answer social::act(game& all, const call& request) {
    character* who = worlds::seated(all, request);
    if (!who)
        return worlds::lost_seat(all, request);
    const SocialCommand* command = find_command(request.body["action"].view());
    if (!command)
        return refusal("not_available");
    const bool asks = command->repeated == SocialCommand::Repeated::asks_anew;
    // While this is set, only commands that may be asked anew get through. The check comes before
    // `once`, so the refusal doesn't become the remembered answer of this request.
    if (who->state["admin_edit"].boolean() && !asks)
        return refusal("admin_edit");
    answer given = asks ? carry_out(all, request) : once(all, request, carry_out);
    // An action only says that the profile has changed: what is remembered stays short, and no repeat brings an old
    // one.
    if (given.body.has("profile"))
        given.body.set("profile", who->given.last());
    // A refusal goes out alone, without a snapshot.
    if (given.status != 200)
        return given;
    // After a full snapshot at 10.0, inputs before 11.2 get only the fight. Once the duel is no
    // longer active, the full one is sent at once, whatever the time.
    if (command->action == "duel_input" && duels::active(all, who->id) && all.now() < who->told_at + BESIDES)
        return shown_fight(all, request, *who);
    return shown(all, request, *who, given.body);
}

const char* social::perform(game& all, character& who, std::string_view action, std::string_view target,
                            std::string_view text) {
    // Neither `once` nor the `admin_edit` check of `act` applies here, so calling twice acts
    // twice.
    social_turn now{all, who, std::string(target), std::string(text)};
    const SocialCommand* command = find_command(action);
    return command ? carry_out(*command, now) : "not_available";
}

void social::notify(game& all, std::string_view character, std::string_view kind, std::string_view text,
                    std::string_view target) {
    // One whom the server plays gets no row: he reacts to the kind and the target, and the text
    // isn't passed on.
    if (bots::is_one(character))
        return talk::hear(all, character, kind, target);
    // Asking and taking it back, again and again, is one notice.
    if (!all.kept
             .row("SELECT id FROM events WHERE character = ? AND kind = ? AND target = ? AND text = ? AND at > ?",
                  {character, kind, target, text, all.now() - NEWS})
             .is_null())
        return;
    // He may have ended his account in the middle of something: that is nobody else's trouble.
    all.kept.change(
        "INSERT INTO events (character, kind, text, target, at) SELECT id, ?, ?, ?, ? FROM characters WHERE id = ?",
        {kind, text, target, all.now(), character});
}

// Slots without an item are left out of the record.
Value social::clothes(const Value& equipment) {
    Value worn = Value::record();
    for (const char* slot : {"head", "face", "chest", "armor", "backpack", "night_vision"})
        if (const Value& id = equipment[slot]["definition_id"]; !id.is_null())
            worn.set(slot, id);
    return worn;
}

Value social::card(game& all, std::string_view character) {
    const Value row = all.kept.row("SELECT account, world FROM characters WHERE id = ?", {character});
    if (row.is_null())
        return {};
    // A seat belongs to an account, so it isn't enough by itself: the account must also be playing
    // this very character in that world.
    const int64_t account = row["account"].whole();
    const std::string_view world = row["world"].view();
    return Value::record({{"id", character},
                          {"name", all.people.section(character, "display_name")},
                          {"level", all.people.section(character, "level")},
                          {"online", bots::is_one(character) || (all.places.has_seat(world, account) &&
                                                                 all.people.played(account, world) == character)}});
}
