#include "Server/Social/talk.h"

#include <algorithm>
#include <string>
#include <vector>

#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Server/Gangs/gangs.h"
#include "Server/Social/bargains.h"
#include "Server/Social/bots.h"
#include "Server/Social/groups.h"
#include "Server/Social/social.h"

namespace {

constexpr double MINUTE = 60, HOUR = 3600;
// A newcomer looks around by himself first.
constexpr double LOOKS_AROUND = 45;
// Field units from which somebody is met.
constexpr double MEETS = 220;
// A friend has a word for a defeat soon, and for all else after a while.
constexpr double SOON = 4 * MINUTE, WHILE = 11 * MINUTE, LONG = 6 * HOUR;
// Letters that nobody answers; then nobody writes more by himself.
constexpr int64_t PATIENCE = 3;
// Of the chat, while somebody reads it.
constexpr double SILENCE = 100;
constexpr double BETWEEN_LINES = 7, BREATH = 3;
// After that a group without its player falls apart.
constexpr double GONE = 10 * MINUTE;

struct Answer {
    std::string_view notice;
    std::string_view action;
};
// How he answers a notice; its target is the action's.
constexpr Answer ANSWERS[] = {
    {"friend_invite", "accept_friend"}, {"group_invite", "accept_invite"}, {"boss_ready", "boss_ready_accept"},
    {"duel_invite", "duel_accept"},     {"gang_invite", "gang_accept"},    {"trade_invite", "trade_accept"},
};

Random& chance() {
    static Random free = Random::free();
    return free;
}

// --- Words

// "вод*" fits "воду", "вода" fits only itself.
bool fits(std::string_view word, std::string_view pattern) {
    return pattern.ends_with('*') ? word.starts_with(pattern.substr(0, pattern.size() - 1)) : word == pattern;
}

std::vector<std::string> words_of(std::string_view said) {
    std::u32string plain;
    for (const char32_t c : text::characters(text::lower(said)))
        plain += c == U'ё' ? U'е' : text::is_letter(c) ? c : U' ';
    std::vector<std::string> words;
    const std::string all = text::from_characters(plain);
    for (const std::string_view word : text::split(all, " "))
        if (!word.empty())
            words.emplace_back(word);
    return words;
}

bool mentions(const std::vector<std::string>& words, const Value& patterns) {
    return std::ranges::any_of(patterns.items(), [&](const Value& pattern) {
        return std::ranges::any_of(words, [&](const std::string& word) { return fits(word, pattern.view()); });
    });
}

// What he has said to this player and, lately, to all; the oldest first.
Value said(game& all, std::string_view bot, std::string_view to) {
    return all.kept.rows(
        "SELECT text FROM (SELECT text, at FROM messages WHERE sender = ?1 AND receiver = ?2 UNION ALL "
        "SELECT text, at FROM (SELECT * FROM chat ORDER BY id DESC LIMIT 200) WHERE character = ?1) "
        "GROUP BY text ORDER BY max(at)",
        {bot, to});
}

// A line that fits the occasion: a new one or, if all were said, the oldest. What he tells has an order and an end.
std::string line(game& all, std::string_view bot, std::string_view occasion, std::string_view to) {
    const Value lines = bots::person(bot)["says"][occasion], before = said(all, bot, to);
    // Now and then more was said with it.
    const auto is_in = [](const Value& row, const Value& line) { return row["text"].view().starts_with(line.view()); };
    std::vector<std::string> left;
    for (const Value& line : lines.items())
        if (std::ranges::none_of(before.items(), [&](const Value& row) { return is_in(row, line); }))
            left.push_back(line.text());
    if (!left.empty())
        return left[occasion == "tells" ? 0 : chance().whole(0, std::ssize(left) - 1)];
    for (const Value& row : before.items())
        for (const Value& line : lines.items())
            if (occasion != "tells" && is_in(row, line))
                return line.text();
    return {};
}

// His own answer to words like these; null if he knows none.
Value answer(std::string_view bot, const std::vector<std::string>& words) {
    for (const Value& known : bots::person(bot)["knows"].items())
        if (mentions(words, known["words"]))
            return known["says"];
    return {};
}

// Who would know it better.
std::string advice(game& all, std::string_view world, const std::vector<std::string>& words) {
    for (const std::string& other : bots::everybody(world))
        if (!answer(other, words).is_null())
            return " По этой части у нас — " + all.people.section(other, "display_name").text() + ".";
    return {};
}

// What he says to words like these: what he knows about it, else something that fits the occasion.
std::string reply(game& all, std::string_view bot, std::string_view said, const character& to) {
    const std::vector<std::string> words = words_of(said);
    if (const Value known = answer(bot, words); !known.is_null())
        return known.text();
    std::string_view occasion = text::holds(said, "?") ? "asked" : "told";
    for (const Value& one : bots::occasions().items())
        if (mentions(words, one["words"])) {
            occasion = one["is"].view();
            break;
        }
    std::string line = ::line(all, bot, occasion, to.id);
    if (line.empty())
        line = ::line(all, bot, "told", to.id);
    // One of them never ends a sentence.
    if (occasion != "asked" || !line.ends_with('.'))
        return line;
    const std::string known_to = advice(all, to.world, words);
    const bool asks_the_way = std::ranges::find(words, "куда") != words.end();
    const character* here = all.people.by_id(bot);
    return line + (known_to.empty() && asks_the_way && here ? " " + bots::direction(*here) : known_to);
}

// --- Intentions

double pause(std::string_view bot) {
    return std::clamp(bots::person(bot)["pause"].real(8) * chance().real(0.7, 1.4), 3.0, 20.0);
}

// A newer thought takes the place of an older, so that nobody keeps him busy by asking again and again. Only in the
// chat he may have more to say.
void intend(game& all, std::string_view bot, double after, std::string_view action, std::string_view target,
            std::string_view words = {}) {
    if (action != "chat_send")
        all.kept.change("DELETE FROM intentions WHERE character = ? AND action = ? AND target = ?",
                        {bot, action, target});
    // He may not have come into this world yet.
    all.kept.change(
        "INSERT INTO intentions (due, character, action, target, text) SELECT ?, id, ?, ?, ? FROM characters "
        "WHERE id = ?",
        {all.now() + after, action, target, words, bot});
}

void write(game& all, std::string_view bot, std::string_view to, const std::string& words, double after) {
    if (!words.empty())
        intend(all, bot, after, "send", to, words);
}

// --- Company

// The friends that a player has among them; whoever has been silent for longest comes first.
std::vector<std::string> friends(game& all, const character& who) {
    std::vector<std::string> found;
    for (const Value& row :
         all.kept
             .rows("SELECT iif(asking = ?1, asked, asking) AS other FROM friends WHERE accepted = 1 AND "
                   "(asking = ?1 OR asked = ?1) ORDER BY (SELECT max(id) FROM messages WHERE sender = other AND "
                   "receiver = ?1)",
                   {who.id})
             .items())
        if (bots::is_one(row["other"].view()))
            found.push_back(row["other"].text());
    return found;
}

// Whether he has written again and again without an answer.
bool is_ignored(game& all, std::string_view bot, std::string_view by) {
    return all.kept
               .row(
                   "SELECT count(*) AS count FROM messages WHERE sender = ?1 AND receiver = ?2 AND id > coalesce("
                   "(SELECT max(id) FROM messages WHERE sender = ?2 AND receiver = ?1), 0)",
                   {bot, by})["count"]
               .whole() >= PATIENCE;
}

bool is_at_ease(const Value& profile) {
    return profile["travel"]["cordon"]["room"].view() == "yard" && profile["adventure"]["encounter"].is_null() &&
           profile["health"].real() > 0;
}

// The first whom a newcomer meets asks for his friendship.
bool meet(game& all, const character& who) {
    const Value& travel = who.profile["travel"];
    if (!is_at_ease(who.profile))
        return false;
    const Value known = all.kept.rows(
        "SELECT iif(asking = ?1, asked, asking) AS id FROM friends WHERE asking = ?1 OR asked = ?1", {who.id});
    for (const character* bot : bots::on(all, who.world, travel["map_id"].view())) {
        const Value& field = bot->profile["travel"]["cordon"];
        if (field["riding"].boolean() || to_point(field["point"]).distance(to_point(travel["cordon"]["point"])) > MEETS)
            continue;
        intend(all, bot->id, pause(bot->id) / 2, "friend_request", who.id, bots::person(bot->id)["meets"].text());
        return true;
    }
    return false;
}

void notice_victory(character& who, double now) {
    const int64_t kills = who.profile["field_record"]["counters"]["kills"].whole();
    if (who.kills_seen >= 0 && kills > who.kills_seen)
        who.won_at = now;
    who.kills_seen = kills;
}

// What a friend would write about by now; empty for nothing. `company` tells when one wrote last, and how often the
// player had fallen by then.
std::string_view occasion(const Value& company, const character& who, double now) {
    const Value& profile = who.profile;
    const double silent = now - company["wrote_at"].real();
    if (silent < SOON || !is_at_ease(profile))
        return {};
    if (profile["field_record"]["counters"]["defeats"].whole() > company["defeats"].whole())
        return "fell";
    if (silent < WHILE)
        return {};
    if (silent > LONG)
        return "alone";
    return now < who.won_at + MINUTE && chance().chance(0.4) ? "won" : "tells";
}

// True when only friends are left who have told all that they had to tell.
bool write_by_himself(game& all, character& who, std::string_view about) {
    bool has_ended = false;
    for (const std::string& bot : friends(all, who)) {
        if (is_ignored(all, bot, who.id))
            continue;
        const std::string words = line(all, bot, about, who.id);
        if (!words.empty()) {
            write(all, bot, who.id, words, pause(bot));
            return false;
        }
        has_ended = true;
    }
    return has_ended;
}

// --- The chat

// Whose name stands there, in whatever case; empty for nobody's.
std::string called(game& all, std::string_view world, const std::vector<std::string>& words) {
    constexpr size_t SHORT = 4;
    for (const std::string& bot : bots::everybody(world))
        for (const std::string& name : words_of(all.people.section(bot, "display_name").text()))
            if (text::length(name) >= SHORT &&
                mentions(words, Value::list({std::string(text::first(name, text::length(name) - 1)) + "*"})))
                return bot;
    return {};
}

// Whether players talk with each other there: then nobody interrupts.
bool is_among_players(game& all, const character& speaker) {
    constexpr double TALK = 3 * MINUTE;
    return !all.kept
                .row(
                    "SELECT id FROM (SELECT * FROM chat WHERE world = ? ORDER BY id DESC LIMIT 40) WHERE at > ? AND "
                    "character <> ? AND character NOT LIKE 'bot%'",
                    {speaker.world, all.now() - TALK, speaker.id})
                .is_null();
}

// Two or three of them talk with each other, so that whoever opens the chat finds somebody there.
void break_silence(game& all, std::string_view world) {
    const Value last = all.kept.row("SELECT at FROM chat WHERE world = ? ORDER BY id DESC LIMIT 1", {world});
    if (all.now() - last["at"].real() < SILENCE ||
        !all.kept.row("SELECT id FROM intentions WHERE action = 'chat_send'").is_null())
        return;
    const Value &talks = bots::talks(), lately = all.kept.rows("SELECT text FROM chat ORDER BY id DESC LIMIT 100");
    const int64_t first = chance().whole(0, std::ssize(talks) - 1);
    for (int64_t i = 0; i < std::ssize(talks); i++) {
        const Value& talk = talks[(first + i) % std::ssize(talks)];
        if (!rows::find(lately, "text", talk[0][1]).is_null())
            continue;
        double after = 2;
        for (const Value& said : talk.items())
            intend(all, bots::id_in(world, said[0].view()), after += BETWEEN_LINES * chance().real(0.6, 1.4),
                   "chat_send", "", said[1].view());
        return;
    }
}

bool is_gone(game& all, std::string_view player) {
    return bots::is_one(player) || all.people.section(player, "travel")["updated_at"].real() < all.now() - GONE;
}

}

void talk::hear(game& all, std::string_view bot, std::string_view notice, std::string_view target) {
    const double after = pause(bot);
    if (const auto* answer = std::ranges::find(ANSWERS, notice, &Answer::notice); answer != std::end(ANSWERS))
        intend(all, bot, after, answer->action, target);
    if (notice == "trade_invite" || notice == "duel_invite")
        bargains::wait(all, *all.people.by_id(bot));
    if (notice == "friend" || notice == "friend_invite")
        write(all, bot, target, line(all, bot, "friend", target), after + pause(bot));
}

void talk::read(game& all, std::string_view bot, const character& sender, std::string_view words) {
    write(all, bot, sender.id, reply(all, bot, words, sender), pause(bot));
}

void talk::overhear(game& all, const character& speaker, std::string_view words) {
    std::string bot = called(all, speaker.world, words_of(words));
    if (bot.empty() && is_among_players(all, speaker))
        return;
    const std::vector<std::string> everybody = bots::everybody(speaker.world);
    if (bot.empty())
        bot = everybody[chance().whole(0, std::ssize(everybody) - 1)];
    intend(all, bot, pause(bot), "chat_send", "", reply(all, bot, words, speaker));
}

void talk::answer_in_gang(game& all, const character& speaker, std::string_view words) {
    std::vector<std::string> comrades;
    for (const Value& member : all.gangs.find(all.gangs.of(speaker.id))["members"].items())
        if (bots::is_one(member["id"].view()))
            comrades.push_back(member["id"].text());
    if (comrades.empty())
        return;
    std::string bot = called(all, speaker.world, words_of(words));
    if (std::ranges::find(comrades, bot) == comrades.end())
        bot = comrades[chance().whole(0, std::ssize(comrades) - 1)];
    intend(all, bot, pause(bot), "gang_chat", "", reply(all, bot, words, speaker));
}

void talk::turn_to(game& all, character& who) {
    const double now = all.now();
    notice_victory(who, now);
    if (now < who.reads_chat_until)
        break_silence(all, who.world);
    Value company = who.state["company"];
    std::string_view about;
    if (!company.is_null() && !company["met"].boolean()) {
        if (now < company["wrote_at"].real() + LOOKS_AROUND || !meet(all, who))
            return;
        company.set("met", true);
    } else if (!company.is_null()) {
        about = occasion(company, who, now);
        if (about.empty())
            return;
        // Then it is time to meet somebody else.
        company.set("met", !write_by_himself(all, who, about));
    }
    company.set("defeats", who.profile["field_record"]["counters"]["defeats"].whole());
    company.set("wrote_at", now);
    all.people.put_state(who, "company", company);
}

void talk::part(game& all) {
    for (const Value& row : all.kept.rows("SELECT character FROM comrades WHERE character LIKE 'bot%'").items()) {
        const std::vector<std::string> group = groups::members(all, row["character"].view());
        if (std::ranges::all_of(group, [&](const std::string& member) { return is_gone(all, member); }))
            intend(all, row["character"].view(), 0, "leave_group", "");
    }
}

void talk::go_on(game& all) {
    constexpr int AT_ONCE = 20;
    for (const Value& due :
         all.kept
             .rows("SELECT id, character, action, target, text FROM intentions WHERE due <= ? ORDER BY due, id LIMIT ?",
                   {all.now(), AT_ONCE})
             .items()) {
        all.kept.change("DELETE FROM intentions WHERE id = ?", {due["id"]});
        character* bot = all.people.by_id(due["character"].view());
        if (!bot)
            continue;
        if (due["action"].view().starts_with("gang_")) {
            gangs::perform(all, *bot, due["action"].view(),
                           Value::record({{"gang", due["target"]}, {"text", due["text"]}}));
            continue;
        }
        const char* refusal =
            social::perform(all, *bot, due["action"].view(), due["target"].view(), due["text"].view());
        // He has only just said something else, or fights in the pit before he trades.
        constexpr std::string_view PASSING[] = {"chat_cooldown", "player_in_duel"};
        if (refusal && std::ranges::count(PASSING, std::string_view(refusal)) > 0)
            intend(all, bot->id, BREATH, due["action"].view(), due["target"].view(), due["text"].view());
    }
}
