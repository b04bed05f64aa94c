#include "Server/Arena/arena.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Data/Models/arena_model.h"
#include "Data/Models/field_loadout.h"
#include "Data/Models/premium_model.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/strike_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Server/Arena/finder.h"
#include "Server/Arena/hall.h"
#include "Server/Arena/strangers.h"
#include "Server/Gangs/gang_record.h"
#include "Server/Progress/deeds.h"
#include "Server/Social/bots.h"
#include "Server/Social/invitations.h"
#include "Server/Social/social.h"
#include "Server/Social/trades.h"

using duels::Duel;
using duels::Fighter;

namespace {

constexpr std::string_view AREA = "arena";
// Seconds for which one may answer, and for which whoever refuses waits.
constexpr double ANSWERS = 20, PAUSE = 60;
// After so long without anybody a stranger comes. He takes a moment to agree.
constexpr double LONELY = 10;
constexpr double MATCHES_EVERY = 0.5;
// Levels that may lie between two; the longer they wait, the more.
constexpr double APART = 3, MORE_A_SECOND = 0.5;
// How long the outcome of a fight is told. Whoever starts the game anew later has long read it.
constexpr double TOLD = 60;
// A shorter fight counts for nothing, nor does the fourth of a day against the same one.
constexpr double SHORTEST = 8;
constexpr int64_t MOST_AGAINST_ONE = 3;
// How much a win or a loss changes those whom he meets.
constexpr double LEARNS = 0.08, FIRST_SKILL = 0.15;

// --- What is known of a fighter

Value record_of(const character& who, double now) {
    Value record = who.state[AREA].is_record() ? who.state[AREA] : Value::record();
    if (record["day"].whole() != gang_record::day_of(now))
        record.merge(
            Value::record({{"day", gang_record::day_of(now)}, {"first_win", false}, {"met", Value::record()}}));
    return record;
}

int64_t rating_of(const Value& record) {
    return record["rating"].whole(arena_model::rules()["rating"]["start"].whole());
}

bool is_weekend(double now) {
    // Day 0 was a Thursday.
    const int64_t day = gang_record::day_of(now) % 7;
    return day == 2 || day == 3;
}

int64_t multiplier(const Value& profile, double now) {
    const Value& tokens = arena_model::rules()["tokens"];
    if (!is_weekend(now))
        return 1;
    return tokens[premium_model::active(profile, now) ? "weekend_premium" : "weekend"].whole(1);
}

double weapon_score(const Value& profile, std::string_view kind) {
    const strike_model::Range damage = strike_model::damage(profile, Value::record({{"definition_id", kind}}));
    return (damage.least + damage.most) / 2 /
           std::max(0.05, field_loadout::weapon_definition(kind)["interval"].real(0.5));
}

// The weapon that he will fight with, as far as one can tell.
std::string weapon_of(const Value& profile) {
    for (const char* slot : {"primary_weapon", "secondary_weapon", "melee"})
        if (const Value& worn = profile["equipment"][slot]; worn.is_record())
            return worn["definition_id"].text();
    return "unarmed";
}

Value card_of(const Value& profile, int64_t rating) {
    const std::string weapon = weapon_of(profile);
    return Value::record({{"id", profile["id"]},
                          {"name", profile["display_name"]},
                          {"level", profile["level"]},
                          {"rank", arena_model::rank_at(rating)},
                          {"rating", rating},
                          {"gear", profile["stats"]["armor"].whole()},
                          {"weapon", rounded(weapon_score(profile, weapon))},
                          {"weapon_id", weapon},
                          {"equipment", social::clothes(profile["equipment"])}});
}

double strength(const Value& card) {
    return 20 + 4 * card["level"].real() + card["gear"].real() + 2 * card["weapon"].real();
}

// In percent.
int64_t fairness(const Value& one, const Value& other) {
    return rounded(100 * std::min(strength(one), strength(other)) / std::max(strength(one), strength(other)));
}

// --- Who meets whom

// What keeps him from looking for a fight; null when nothing does.
const char* obstacle(game& all, const character& who) {
    if (duels::fights(all, who.id) || trades::active(all, who.id))
        return "arena_busy";
    if (pvp_model::fights(who.profile, all.now()))
        return "arena_refused_here";
    const char* busy = invitations::occupation(who.profile);
    if (!busy)
        return nullptr;
    const std::string_view why = busy;
    return why == "player_in_fight" || why == "player_dead" ? "arena_refused_here" : "arena_busy";
}

arena_hall::Match* match_of(game& all, std::string_view character) {
    if (!all.hall)
        return nullptr;
    auto& matches = all.hall->matches;
    const auto found = std::ranges::find_if(
        matches, [&](const auto& one) { return one.players[0] == character || one.players[1] == character; });
    return found == matches.end() ? nullptr : &*found;
}

Value card(game& all, const arena_hall::Search& search) {
    return arena::card(all, *all.people.by_id(search.who));
}

void match(game& all, const arena_hall::Search& one, const arena_hall::Search& other) {
    arena_hall::Match made{random_hex(8), one.mode, {one.who, other.who}, {}, 0, {one.since, other.since}};
    made.cards = Value::list({card(all, one), card(all, other)});
    made.expires = all.now() + ANSWERS;
    all.hall->matches.push_back(std::move(made));
}

// Always another one, who fights in another way.
Fighter stranger_for(game& all, character& who, const Value& wishes) {
    Random chance = Random::free();
    Value record = record_of(who, all.now());
    const auto count = static_cast<int64_t>(strangers::count());
    int64_t place = (record["stranger"].whole(-1) + chance.whole(1, count / 2) + 1) % count;
    // Nor one against whom nothing counts any more today, while there are others.
    const auto is_worn_out = [&] {
        return record["met"]["stranger_" + std::to_string(place)].whole() >= MOST_AGAINST_ONE;
    };
    for (int64_t tried = 0; tried < count && is_worn_out(); tried++)
        place = (place + 1) % count;
    record.set("stranger", place);
    all.people.put_state(who, AREA, record);
    return strangers::make(static_cast<size_t>(place), wishes["level"].whole(who.profile["level"].whole(1)),
                           wishes["skill"].real(record["skill"].real(FIRST_SKILL)), wishes["way"].view(), all.now());
}

void match_with_stranger(game& all, const arena_hall::Search& search) {
    Fighter rival = stranger_for(all, *all.people.by_id(search.who), {});
    const Value own = card(all, search);
    Random chance = Random::free();
    rival.card = card_of(rival.who.profile, std::max<int64_t>(1000, own["rating"].whole() + chance.whole(-60, 60)));
    arena_hall::Match made{random_hex(8), search.mode, {search.who, rival.who.id}, {}, 0, {search.since, 0}};
    made.cards = Value::list({own, rival.card});
    made.rival = std::move(rival);
    made.rival_agrees_at = all.now() + chance.real(1.5, 4);
    made.expires = all.now() + ANSWERS;
    all.hall->matches.push_back(std::move(made));
}

bool fit(game& all, const arena_hall::Search& one, const arena_hall::Search& other) {
    const character *first = all.people.by_id(one.who), *second = all.people.by_id(other.who);
    const double waited = all.now() - std::min(one.since, other.since);
    const auto level = [](const character* who) { return who->profile["level"].real(); };
    // Two who have met too often today for it to count find others.
    return one.mode == other.mode && first->world == second->world &&
           std::abs(level(first) - level(second)) <= APART + MORE_A_SECOND * waited &&
           record_of(*first, all.now())["met"][second->id].whole() < MOST_AGAINST_ONE;
}

void match_all(game& all) {
    auto& searches = all.hall->searches;
    const double now = all.now();
    std::erase_if(searches, [&](const auto& one) {
        const character* who = all.people.by_id(one.who);
        return !who || !social::is_present(all, *who);
    });
    // Whoever has something else to do now isn't called away from it: a dog may bite while he waits.
    const auto is_free = [&](const arena_hall::Search& one) { return !obstacle(all, *all.people.by_id(one.who)); };
    for (size_t i = 0; i < searches.size();) {
        if (!is_free(searches[i])) {
            i++;
            continue;
        }
        size_t other = i + 1;
        while (other < searches.size() && !(is_free(searches[other]) && fit(all, searches[i], searches[other])))
            other++;
        if (other < searches.size()) {
            match(all, searches[i], searches[other]);
            searches.erase(searches.begin() + static_cast<std::ptrdiff_t>(other));
        } else if (now > searches[i].since + LONELY) {
            match_with_stranger(all, searches[i]);
        } else {
            i++;
            continue;
        }
        searches.erase(searches.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

// Whoever isn't to blame looks on.
void break_up(game& all, const arena_hall::Match& match, const std::set<std::string>& to_blame) {
    for (size_t place = 0; place < match.players.size(); place++) {
        const std::string& who = match.players[place];
        if (match.rival && place == 1)
            continue;
        if (to_blame.contains(who))
            all.hall->paused_until[who] = all.now() + PAUSE;
        else
            all.hall->searches.push_back({who, match.mode, match.since[place]});
    }
}

// He doesn't come.
void call_off(game& all, std::string_view character) {
    const arena_hall::Match* match = match_of(all, character);
    if (!match)
        return;
    break_up(all, *match, {std::string(character)});
    std::erase_if(all.hall->matches, [id = match->id](const auto& one) { return one.id == id; });
}

void start(game& all, arena_hall::Match& match) {
    const double now = all.now();
    std::array<Fighter, 2> fighters;
    for (size_t place = 0; place < 2; place++) {
        fighters[place] = match.rival && place == 1 ? std::move(*match.rival)
                                                    : duels::guest(*all.people.by_id(match.players[place]), now);
        fighters[place].card = match.cards[place];
    }
    duels::begin(all, std::move(fighters[0]), std::move(fighters[1]), match.mode);
}

void go_on_with_matches(game& all) {
    const double now = all.now();
    std::vector<arena_hall::Match> open = std::exchange(all.hall->matches, {});
    for (arena_hall::Match& match : open) {
        if (match.rival && now >= match.rival_agrees_at)
            match.ready.insert(match.players[1]);
        std::set<std::string> to_blame;
        bool is_anybody_busy = false;
        for (const std::string& who : match.players) {
            if (match.rival && who == match.players[1])
                continue;
            const character* player = all.people.by_id(who);
            const bool is_late = now >= match.expires && !match.ready.contains(who);
            if (!player || !social::is_present(all, *player) || is_late)
                to_blame.insert(who);
            else
                is_anybody_busy |= obstacle(all, *player) != nullptr;
            if (player && is_late)
                social::notify(all, who, "declined", "Вы не ответили, и бой отменён. Поиск откроется через минуту.",
                               match.id);
        }
        // Whoever has been bitten by a dog meanwhile, or has a trade to finish, looks on afterwards.
        if (!to_blame.empty() || is_anybody_busy)
            break_up(all, match, to_blame);
        else if (match.ready.size() == match.players.size())
            start(all, match);
        else
            all.hall->matches.push_back(std::move(match));
    }
}

// --- What a fight is worth

struct Outcome {
    double won = 0;
    bool draw = false;
    // A real fight, and not the fourth of the day against the same one.
    bool counts = true;
    bool penalty = false;
};

// What he is told of it, before it has counted for anything.
Value result_of(const Duel& fight, const Fighter& foe, const Outcome& outcome, int64_t rating) {
    return Value::record({{"id", fight.id},
                          {"won", outcome.won == 1},
                          {"draw", outcome.draw},
                          {"reason", fight.reason},
                          {"opponent", foe.who.profile["display_name"]},
                          {"tokens", 0},
                          {"first_win", false},
                          {"penalty", outcome.penalty},
                          {"counted", outcome.counts},
                          {"mode", fight.mode},
                          {"rank_before", arena_model::rank_at(rating)},
                          {"rank", arena_model::rank_at(rating)},
                          {"rating", rating},
                          {"change", 0}});
}

void give(game& all, const Duel& fight, size_t place, Outcome outcome) {
    const Fighter &own = fight.fighters[place], &foe = fight.fighters[1 - place];
    character* who = own.mind ? nullptr : all.people.by_id(own.who.id);
    if (!who)
        return;
    const double now = all.now();
    const bool won = outcome.won == 1, lost = outcome.won == 0;
    Value record = record_of(*who, now), profile = who->profile;
    outcome.counts = outcome.counts && record["met"][foe.who.id].whole() < MOST_AGAINST_ONE;
    const int64_t before = rating_of(record), times = multiplier(profile, now);
    Value result = result_of(fight, foe, outcome, before);
    result.set("multiplier", times);
    const auto count = [&record](const char* what, bool more) { record.set(what, record[what].whole() + more); };
    if (outcome.counts) {
        count("wins", won);
        count("losses", lost);
        count("kills", foe.who.profile["health"].whole() <= 0);
        count("deaths", own.who.profile["health"].whole() <= 0);
        record.set({"met", foe.who.id}, record["met"][foe.who.id].whole() + 1);
        if (foe.mind && !outcome.draw)
            record.set("skill", std::clamp(record["skill"].real(FIRST_SKILL) + (won ? LEARNS : -LEARNS), 0.0, 1.0));
        if (fight.mode == "ranked") {
            const int64_t after = std::max<int64_t>(
                0, before + arena_model::rating_change(before, foe.card["rating"].whole(1000), outcome.won));
            record.set("rating", after);
            record.set("peak", std::max(after, record["peak"].whole(before)));
            result.merge(
                Value::record({{"rank", arena_model::rank_at(after)}, {"rating", after}, {"change", after - before}}));
        }
    }
    if (won && outcome.counts) {
        const bool is_first = !record["first_win"].boolean();
        const int64_t tokens = arena_model::pay(fight.mode, is_first, times).total;
        record.set("first_win", true);
        result.merge(Value::record({{"tokens", tokens}, {"first_win", is_first}}));
        profile.set("tokens", profile["tokens"].whole() + tokens);
        deeds::report(profile, {deed::Kind::won}, now);
        all.people.put(*who, profile);
    }
    all.people.put_state(*who, AREA, record);
    if (outcome.penalty)
        all.hall->paused_until[who->id] = now + PAUSE;
    all.hall->results[who->id] = {result, now};
    social::notify(all, who->id, "arena_result", won ? "Победа на арене" : "Бой на арене окончен", fight.id);
}

void tell_challenge(game& all, const Duel& fight) {
    for (const size_t place : {0, 1}) {
        const Fighter &own = fight.fighters[place], &foe = fight.fighters[1 - place];
        const std::string name = foe.who.profile["display_name"].text();
        const std::string text = fight.winner < 0                          ? "Ничья с бойцом " + name + "."
                                 : fight.winner == static_cast<int>(place) ? "Победа над бойцом " + name + "."
                                                                           : name + " побеждает в дуэли.";
        if (!own.mind)
            social::notify(all, own.who.id, "duel_result", text, fight.id);
    }
}

// --- Actions

const char* look_for_fight(social_turn& now) {
    arena_hall& hall = arena_hall::of(now.all);
    const std::string mode = arena_model::mode_for(now.who.profile["level"].whole(1));
    if (mode.empty())
        return "arena_level_required";
    if (now.target != mode)
        return "arena_wrong_mode";
    if (match_of(now.all, now.who.id) ||
        std::ranges::find(hall.searches, now.who.id, &arena_hall::Search::who) != hall.searches.end())
        return "arena_already_queued";
    if (hall.paused_until[now.who.id] > now.all.now())
        return "arena_paused";
    if (const char* busy = obstacle(now.all, now.who)) {
        arena::tell_of_fight(now.all, now.who);
        return busy;
    }
    hall.searches.push_back({now.who.id, mode, now.all.now()});
    return nullptr;
}

void stop_search(game& all, std::string_view character) {
    std::erase_if(arena_hall::of(all).searches, [&](const auto& one) { return one.who == character; });
}

const char* stop_looking(social_turn& now) {
    stop_search(now.all, now.who.id);
    return nullptr;
}

const char* say_yes(social_turn& now) {
    arena_hall::Match* match = match_of(now.all, now.who.id);
    if (!match || match->id != now.target)
        return finder::answer(now.all, now.who, now.target, true);
    match->ready.insert(now.who.id);
    go_on_with_matches(now.all);
    return nullptr;
}

const char* say_no(social_turn& now) {
    const arena_hall::Match* match = match_of(now.all, now.who.id);
    if (!match || match->id != now.target)
        return finder::answer(now.all, now.who, now.target, false);
    call_off(now.all, now.who.id);
    return nullptr;
}

const char* show_ladder(social_turn& now) {
    constexpr size_t SHOWN = 50;
    struct Row {
        std::string name;
        int64_t rating;
        bool is_own;
    };
    std::vector<Row> rows;
    for (const strangers::Standing& one : strangers::ladder(now.all.now()))
        rows.push_back({one.name, one.rating, false});
    for (const Value& player : now.all.kept
                                   .rows("SELECT id, json_extract(state, '$.arena.rating') AS rating FROM characters "
                                         "WHERE world = ? AND rating IS NOT NULL ORDER BY rating DESC LIMIT 50",
                                         {now.who.world})
                                   .items())
        rows.push_back({now.all.people.section(player["id"].view(), "display_name").text(), player["rating"].whole(),
                        player["id"].view() == now.who.id});
    std::ranges::stable_sort(rows, std::greater(), &Row::rating);
    rows.resize(std::min(rows.size(), SHOWN));
    Value ladder = Value::list();
    for (const Row& row : rows) {
        Value shown = Value::record({{"place", static_cast<int64_t>(ladder.size()) + 1},
                                     {"rank", arena_model::rank_at(row.rating)},
                                     {"name", row.name},
                                     {"rating", row.rating}});
        if (row.is_own)
            shown.set("me", true);
        ladder.add(shown);
    }
    now.reply.set("arena_ladder", ladder);
    return nullptr;
}

Value shown_match(game& all, const arena_hall::Match& match, std::string_view self) {
    Value ready = Value::list();
    for (const std::string& who : match.ready)
        ready.add(who);
    return Value::record({{"id", match.id},
                          {"mode", match.mode},
                          {"self", self},
                          {"cards", match.cards},
                          {"ready", ready},
                          {"fair", fairness(match.cards[0], match.cards[1])},
                          {"expires", match.expires},
                          {"seconds", ANSWERS},
                          {"server_time", all.now()}});
}

}

void arena::go_on(game& all) {
    if (!all.hall)
        return;
    if (all.now() > all.hall->matched_at + MATCHES_EVERY) {
        all.hall->matched_at = all.now();
        match_all(all);
        go_on_with_matches(all);
    }
    duels::go_on(all);
}

Value arena::shown(game& all, const character& who) {
    const double now = all.now();
    const Value record = record_of(who, now);
    const int64_t rating = rating_of(record), kills = record["kills"].whole(), deaths = record["deaths"].whole();
    Value shown = Value::record(
        {{"rank", arena_model::rank_at(rating)},
         {"rating", rating},
         {"peak", record["peak"].whole(rating)},
         {"kills", kills},
         {"deaths", deaths},
         {"kd", social::hundredths(static_cast<double>(kills) / static_cast<double>(std::max<int64_t>(1, deaths)))},
         {"wins", record["wins"].whole()},
         {"losses", record["losses"].whole()},
         {"first_win_ready", !record["first_win"].boolean()},
         {"multiplier", multiplier(who.profile, now)},
         {"weekend", is_weekend(now)},
         {"level", who.profile["level"]},
         {"tokens", who.profile["tokens"].whole()},
         {"server_time", now}});
    if (!all.hall)
        return shown;
    const arena_hall& hall = *all.hall;
    if (const auto paused = hall.paused_until.find(who.id); paused != hall.paused_until.end() && paused->second > now)
        shown.set("paused_until", paused->second);
    if (const auto search = std::ranges::find(hall.searches, who.id, &arena_hall::Search::who);
        search != hall.searches.end())
        shown.set("queue", Value::record({{"since", search->since}, {"mode", search->mode}, {"server_time", now}}));
    if (const arena_hall::Match* match = match_of(all, who.id))
        shown.set("match", shown_match(all, *match, who.id));
    if (const auto result = hall.results.find(who.id); result != hall.results.end() && now < result->second.at + TOLD)
        shown.set("result", result->second.row);
    return shown;
}

Value arena::card(game& all, const character& who) {
    return card_of(who.profile, rating_of(record_of(who, all.now())));
}

bool arena::is_called(game& all, std::string_view character) {
    return match_of(all, character) || finder::is_called(all, character);
}

void arena::part(game& all, std::string_view character) {
    stop_search(all, character);
    call_off(all, character);
    finder::part(all, character);
}

void arena::tell_of_fight(game& all, const character& who) {
    const double left = pvp_model::state(who.profile)["combat_until"].real() - all.now();
    if (left > 0)
        social::notify(all, who.id, "declined",
                       "Вы недавно были в бою с игроком. Поиск откроется через " + arena_model::clock(left) + ".",
                       who.id);
}

double arena::skill_against(const character& who) {
    return who.state[AREA]["skill"].real(FIRST_SKILL);
}

void arena::settle(game& all, const Duel& fight) {
    if (fight.mode.empty())
        return tell_challenge(all, fight);
    const double lasted = fight.began_at > 0 ? all.now() - fight.began_at : 0;
    const bool was_real = lasted >= SHORTEST || fight.reason.empty();
    for (const size_t place : {0, 1}) {
        Outcome outcome;
        outcome.draw = fight.winner < 0;
        outcome.won = outcome.draw ? 0.5 : fight.winner == static_cast<int>(place) ? 1 : 0;
        outcome.counts = was_real;
        outcome.penalty = !was_real && outcome.won == 0;
        give(all, fight, place, outcome);
    }
}

bool arena::begin(game& all, character& who, const Value& wishes) {
    if (duels::fights(all, who.id))
        return false;
    Fighter own = duels::guest(who, all.now()), rival = stranger_for(all, who, wishes);
    own.card = card(all, who);
    rival.card = card_of(rival.who.profile, own.card["rating"].whole());
    duels::begin(all, std::move(own), std::move(rival), "duel");
    return true;
}

SocialCommands arena_actions() {
    using enum SocialCommand::Repeated;
    static const SocialCommand TABLE[] = {
        {"arena_queue",
         look_for_fight,
         {"arena_level_required", "arena_wrong_mode", "arena_already_queued", "arena_paused", "arena_busy",
          "arena_refused_here"}},
        {"arena_leave", stop_looking, {}},
        {"arena_accept", say_yes, {"stale_command"}},
        {"arena_decline", say_no, {"stale_command"}},
        {"arena_ladder", show_ladder, {}, asks_anew},
    };
    return TABLE;
}
