#include "Server/Social/social.h"

#include <algorithm>
#include <cstdlib>

#include "Platform/Core/log.h"
#include "Server/Frame/once.h"
#include "Server/Inventory/paper_bags.h"
#include "Server/Worlds/worlds.h"

namespace {

constexpr SocialCommands (*AREAS[])() = {
    friend_actions,
    message_actions,
    bag_actions,
};

// Whoever begins anew isn't shown older notices again.
constexpr double NEWS = 60;
// How long the chat is sent on after the page has last asked for it.
constexpr double CHAT_LINGERS = 5;
constexpr int MOST_EVENTS = 50;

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
        {"account", Value::record({{"reset_at", all.people.reset_at(who)}, {"admin_edit", false}})},
        {"online", all.places.taken(who.world)},
        {"mail_unread", 0},
        {"events", events(all, who)},
        {"players", social::nearby(all, who)},
        {"invites", Value::list()},
        {"duel_invites", Value::list()},
        {"trade_invites", Value::list()},
        {"group", Value::record()},
        {"ground_bags", paper_bags::around(all, who)},
    });
    social::add_friends(all, who, made);
    social::add_messages(all, who, made);
    made.set("badge_count", made["unread"].whole() +
                                std::ranges::count_if(made["requests"].items(),
                                                      [](const Value& one) { return one["incoming"].boolean(); }));
    return made;
}

answer shown(game& all, const call& request, character& who, Value reply) {
    who.social.give(snapshot(all, who));
    reply.merge(who.social.shown("social", request.social_revision));
    return {200, reply};
}

answer carry_out(game& all, const call& request) {
    const std::string_view action = request.body["action"].view();
    for (const auto commands : AREAS)
        for (const SocialCommand& command : commands()) {
            if (command.action != action)
                continue;
            social_turn now{all, *worlds::played(all, request), request.body["target"].text(),
                            request.body["text"].text()};
            const char* refused = command.run(now);
            if (!refused)
                return {200, now.reply};
            if (std::ranges::find(command.refusals, std::string_view(refused)) == command.refusals.end())
                tell("The social action " + std::string(action) + " refuses with an unlisted code: " + refused);
            return refusal(refused);
        }
    return refusal("not_available");
}

}

answer social::show(game& all, const call& request) {
    character* who = worlds::played(all, request);
    if (!who)
        return refusal("player_not_found");
    who->used_at = all.now();
    who->events_seen = std::max<int64_t>(0, std::atoll(request.query["after"].text().c_str()));
    if (request.query["chat"].view() == "1")
        who->reads_chat_until = all.now() + CHAT_LINGERS;
    return shown(all, request, *who, Value::record());
}

answer social::act(game& all, const call& request) {
    character* who = worlds::played(all, request);
    if (!who)
        return refusal("player_not_found");
    const answer given = once(all, request, carry_out);
    return given.status == 200 ? shown(all, request, *who, given.body) : given;
}

void social::notify(game& all, std::string_view character, std::string_view kind, std::string_view text,
                    std::string_view target) {
    all.kept.change("INSERT INTO events (character, kind, text, target, at) VALUES (?, ?, ?, ?, ?)",
                    {character, kind, text, target, all.now()});
}

Value social::card(game& all, std::string_view character) {
    const Value row = all.kept.row("SELECT account, world FROM characters WHERE id = ?", {character});
    if (row.is_null())
        return {};
    return Value::record({{"id", character},
                          {"name", all.people.section(character, "display_name")},
                          {"level", all.people.section(character, "level")},
                          {"online", all.places.has_seat(row["world"].view(), row["account"].whole())}});
}
