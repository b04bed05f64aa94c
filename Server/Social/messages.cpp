// Letters between friends, and the chat that everybody in a world reads.
#include <algorithm>
#include <utility>

#include "Data/Models/social_limits.h"
#include "Data/Models/writing.h"
#include "Platform/Core/text.h"
#include "Server/Social/bots.h"
#include "Server/Social/social.h"
#include "Server/Social/talk.h"

namespace {

constexpr double BETWEEN_LINES = 3;
constexpr int SHOWN_LETTERS = 50;
// To one friend.
constexpr int MOST_AN_HOUR = 300;
constexpr int SHOWN_LINES = 100;

// However long two have written to each other, only the end of it is read.
constexpr Statement LATEST =
    "SELECT sender, at, text FROM ("
    "SELECT * FROM (SELECT * FROM messages WHERE sender = ?1 AND receiver = ?2 ORDER BY id DESC LIMIT ?3) UNION ALL "
    "SELECT * FROM (SELECT * FROM messages WHERE sender = ?2 AND receiver = ?1 ORDER BY id DESC LIMIT ?3) "
    "ORDER BY id DESC LIMIT ?3) ORDER BY id";

bool are_friends(game& all, std::string_view one, std::string_view other) {
    return !all.kept
                .row(
                    "SELECT accepted FROM friends WHERE accepted = 1 AND ((asking = ?1 AND asked = ?2) OR "
                    "(asking = ?2 AND asked = ?1))",
                    {one, other})
                .is_null();
}

// What somebody has written once may always be read again.
const char* read(social_turn& now) {
    const bool have_written = !now.all.kept
                                   .row(
                                       "SELECT id FROM messages WHERE (sender = ?1 AND receiver = ?2) OR "
                                       "(sender = ?2 AND receiver = ?1) LIMIT 1",
                                       {now.who.id, now.target})
                                   .is_null();
    if (!have_written && !are_friends(now.all, now.who.id, now.target))
        return "friends_only";
    now.all.messages.see(now.who.id, now.target);
    const Value other = social::card(now.all, now.target);
    now.reply.set("thread",
                  Value::record({{"peer", Value::record({{"id", other["id"]}, {"name", other["name"]}})},
                                 {"messages", now.all.kept.rows(LATEST, {now.who.id, now.target, SHOWN_LETTERS})}}));
    return nullptr;
}

const char* send(social_turn& now) {
    const std::string text(text::trim(now.text));
    if (!are_friends(now.all, now.who.id, now.target))
        return "friends_only";
    if (!social::is_writing(text, social_limits::LETTER))
        return "invalid_message";
    const Value earlier = now.all.kept.row(
        "SELECT id, at FROM messages WHERE sender = ? AND receiver = ? ORDER BY id DESC LIMIT 1 OFFSET ?",
        {now.who.id, now.target, MOST_AN_HOUR - 1});
    if (earlier["at"].real() > now.all.now() - 3600)
        return "too_many_requests";
    now.all.messages.send(now.who.id, now.target, text, now.all.now());
    // Nobody can read so far back. Only those whom the server plays still know what they have told.
    if (!bots::is_one(now.who.id))
        now.all.messages.drop_older(now.who.id, now.target, earlier["id"].whole());
    if (bots::is_one(now.target))
        talk::read(now.all, now.target, now.who, text);
    return nullptr;
}

const char* chat_send(social_turn& now) {
    const std::string text(text::trim(now.text));
    if (!social::is_writing(text, social_limits::LINE))
        return "invalid_message";
    const Value last = now.all.kept.row("SELECT max(at) AS at FROM chat WHERE world = ? AND character = ?",
                                        {now.who.world, now.who.id});
    if (now.all.now() - last["at"].real() < BETWEEN_LINES)
        return "chat_cooldown";
    now.all.kept.change("INSERT INTO chat (world, character, name, text, at) VALUES (?, ?, ?, ?, ?)",
                        {now.who.world, now.who.id, now.who.profile["display_name"], text, now.all.now()});
    if (!bots::is_one(now.who.id))
        talk::overhear(now.all, now.who, text);
    return nullptr;
}

}

bool social::is_writing(std::string_view text, size_t longest) {
    const auto is_control = [](char32_t c) { return c < U' ' || (c >= 0x7f && c < 0xa0); };
    const std::u32string signs = text::characters(text);
    return signs.size() <= longest && std::ranges::none_of(signs, is_control) && writing::shows_anything(text);
}

void social::add_messages(game& all, const character& who, Value& snapshot) {
    Value conversations = Value::list();
    int64_t unread = 0;
    for (const Value& row : all.messages.conversations(who.id).items()) {
        conversations.add(Value::record({{"id", row["other"]},
                                         {"name", all.people.section(row["other"].view(), "display_name")},
                                         {"unread", row["unread"]},
                                         {"last", row["text"]}}));
        unread += row["unread"].whole();
    }
    snapshot.set("conversations", conversations);
    snapshot.set("unread", unread);
    if (all.now() < who.reads_chat_until)
        snapshot.set("chat",
                     all.kept.rows("SELECT name, text, at FROM (SELECT * FROM chat WHERE world = ? ORDER BY id DESC "
                                   "LIMIT ?) ORDER BY id",
                                   {who.world, SHOWN_LINES}));
}

SocialCommands message_actions() {
    static const SocialCommand TABLE[] = {
        {"read", read, {"friends_only"}, SocialCommand::Repeated::asks_anew},
        {"send", send, {"friends_only", "invalid_message", "too_many_requests"}},
        {"chat_send", chat_send, {"invalid_message", "chat_cooldown"}},
    };
    return TABLE;
}
