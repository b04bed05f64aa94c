#include "Server/Gangs/gang_record.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Data/Models/checks.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/text.h"
#include "Server/Social/bots.h"

namespace {

constexpr double MOSCOW = 3 * gang_record::HOUR;
// Lines of log and chat that are kept.
constexpr size_t LONGEST = 100;

const Value& rules() {
    return gang_model::rules();
}

}

int64_t gang_record::day_of(double now) {
    return static_cast<int64_t>(std::floor((now + MOSCOW) / DAY));
}

double gang_record::seconds_of_day(double now) {
    return now + MOSCOW - static_cast<double>(day_of(now)) * DAY;
}

Value gang_record::make(std::string_view id, std::string_view world, std::string_view name, int64_t color,
                        int64_t emblem, double now) {
    Value stock = Value::record();
    for (const Value& resource : rules()["resources"].items())
        stock.set(resource["id"].view(), 0);
    Value made = Value::record({{"id", id},
                                {"world", world},
                                {"name", name},
                                {"color", color},
                                {"emblem", emblem},
                                {"motd", ""},
                                {"xp", 0},
                                {"treasury", 0},
                                {"members", Value::list()},
                                {"invited", Value::list()},
                                {"left", Value::record()},
                                {"by_piece", true},
                                {"rights", Value::record()},
                                {"limits", Value::record()},
                                {"tax", Value::record({{"period", 0}, {"amounts", Value::record()}, {"next_at", 0.0}})},
                                {"stock", stock},
                                {"warehouse", 1},
                                {"look", ""},
                                {"looks", Value::list()},
                                {"look_next", 0.0},
                                {"cells", Value::list({"Ячейка 1"})},
                                {"vault", Value::list()},
                                {"day", day_of(now)},
                                {"tasks", Value::record()},
                                {"log", Value::list()},
                                {"chat", Value::list()}});
    learn_ranks(made);
    return made;
}

void gang_record::learn_ranks(Value& gang) {
    constexpr int64_t IN_A_STACK = 10;
    if (!gang["by_piece"].boolean())
        for (const Entry& limit : gang["limits"].entries())
            gang.set({"limits", limit.name(), "items"},
                     std::min(checks::MOST_MONEY, limit.value["items"].whole() * IN_A_STACK));
    gang.set("by_piece", true);
    for (const Value& rank : rules()["ranks"].items()) {
        const std::string_view id = rank["id"].view();
        if (!gang["tax"]["amounts"].has(id))
            gang.set({"tax", "amounts", id}, 0);
        // The boss may do everything.
        for (const char* table : {"rights", "limits"})
            if (rank.has(table) && !gang[table].has(id))
                gang.set({table, id}, rank[table]);
    }
    for (size_t i = 0; i < gang["members"].size(); i++)
        if (height(gang["members"][i]["rank"].view()) < 0)
            gang.set({"members", i, "rank"}, lowest_rank());
}

int64_t gang_record::level(const Value& gang) {
    const auto levels = rules()["levels"].items();
    return std::max<int64_t>(1, std::ranges::count_if(levels, [&](const Value& level) {
                                 return level["xp"].whole() <= gang["xp"].whole();
                             }));
}

Value gang_record::level_row(const Value& gang) {
    return gang_model::level_row(level(gang));
}

int64_t gang_record::capacity(const Value& gang) {
    return rules()["warehouse"][gang["warehouse"].whole() - 1]["capacity"].whole();
}

int64_t gang_record::place(const Value& gang, std::string_view character) {
    for (size_t i = 0; i < gang["members"].size(); i++)
        if (gang["members"][i]["id"].view() == character)
            return static_cast<int64_t>(i);
    return -1;
}

Value gang_record::member(const Value& gang, std::string_view character) {
    return rows::find(gang["members"], "id", character);
}

int64_t gang_record::height(std::string_view rank) {
    const Value& ranks = rules()["ranks"];
    for (size_t i = 0; i < ranks.size(); i++)
        if (ranks[i]["id"].view() == rank)
            return static_cast<int64_t>(i);
    return -1;
}

std::string_view gang_record::lowest_rank() {
    const Value& ranks = rules()["ranks"];
    return ranks[ranks.size() - 1]["id"].view();
}

bool gang_record::may(const Value& gang, std::string_view rank, std::string_view right) {
    return height(rank) == 0 || gang["rights"][rank].contains(right);
}

bool gang_record::is_full(const Value& gang) {
    return std::ssize(gang["members"]) >= level_row(gang)["members"].whole();
}

Value gang_record::boss(const Value& gang) {
    return rows::find(gang["members"], "rank", rules()["ranks"][0]["id"]);
}

void gang_record::add_member(Value& gang, std::string_view character, std::string_view rank) {
    const Value &today = gang["left"][character],
                taken = today.is_record() ? today : Value::record({{"money", 0}, {"items", 0}});
    gang.add(Path{"members"}, Value::record({{"id", character},
                                             {"rank", rank},
                                             {"debt", 0},
                                             {"given", 0},
                                             {"paid", 0},
                                             {"taken", taken},
                                             {"share", 0.0}}));
}

void gang_record::remove_member(Value& gang, std::string_view character) {
    const Value leaving = member(gang, character);
    const int64_t at = place(gang, character);
    if (at < 0)
        return;
    gang.remove({"members", at});
    if (!gang.has("left"))
        gang.set("left", Value::record());
    gang.set({"left", character}, leaving["taken"]);
    const auto left = gang["members"].items();
    if (height(leaving["rank"].view()) != 0 || gang["members"].empty())
        return;
    // Those whom the server plays lead only gangs of their own, as long as anybody else is there.
    const Value* next = std::ranges::min_element(left, {}, [&gang](const Value& one) {
        return std::pair(!gang.has("played") && bots::is_one(one["id"].view()), height(one["rank"].view()));
    });
    gang.set({"members", next - left.begin(), "rank"}, rules()["ranks"][0]["id"]);
}

bool gang_record::is_name(std::string_view name, int64_t least, int64_t most) {
    const std::u32string signs = text::characters(name);
    return std::ssize(signs) >= least && std::ssize(signs) <= most && text::trim(name) == name &&
           !text::holds(name, "  ") && std::ranges::all_of(signs, [](char32_t sign) {
               return text::is_letter(sign) || (sign >= '0' && sign <= '9') || sign == ' ';
           });
}

void gang_record::earn(Value& gang, int64_t rubles) {
    gang.set("treasury", std::clamp<int64_t>(gang["treasury"].whole() + rubles, 0, checks::MOST_MONEY));
}

int64_t gang_record::pay_debt(Value& gang, size_t place, int64_t purse) {
    const Value member = gang["members"][place];
    const int64_t pays = std::min(member["debt"].whole(), purse);
    if (pays <= 0)
        return 0;
    gang.set({"members", place, "debt"}, member["debt"].whole() - pays);
    gang.set({"members", place, "paid"}, member["paid"].whole() + pays);
    earn(gang, pays);
    return pays;
}

void gang_record::learn(Value& gang, int64_t points, double now) {
    const int64_t before = level(gang);
    gang.set("xp", std::min(gang["xp"].whole() + points, checks::MOST_MONEY));
    if (level(gang) > before)
        note(gang, "Банда теперь " + std::to_string(level(gang)) + " уровня. " + level_row(gang)["perk"].text() + ".",
             now);
}

void gang_record::note(Value& gang, std::string_view text, double now) {
    Value log = gang["log"];
    log.insert(0, Value::record({{"at", now}, {"text", text}}));
    if (log.size() > LONGEST)
        log.remove(LONGEST);
    gang.set("log", log);
}

void gang_record::say(Value& gang, std::string_view name, std::string_view text) {
    gang.add(Path{"chat"}, Value::record({{"name", name}, {"text", text}}));
    if (gang["chat"].size() > LONGEST)
        gang.remove({"chat", 0});
}

Value gang_record::card(const Value& gang, std::string_view character) {
    Value shown = Value::record();
    for (const char* key : {"id", "name", "color", "emblem", "look", "looks"})
        shown.set(key, gang[key]);
    shown.set("level", level(gang));
    shown.set("rank", member(gang, character)["rank"]);
    return shown;
}
