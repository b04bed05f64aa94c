#include "Data/Models/arena_model.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <unordered_map>
#include <utility>

#include "Data/Models/character_stats.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/rows.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"

namespace {

constexpr std::string_view ART = "Data/Art/Retro/ui/arena/";
constexpr int64_t EMBLEMS = 20;
// Neither value of a set protects or strengthens by more than half.
constexpr double MOST_PVP = 50;

const std::unordered_map<std::string_view, const char*> MESSAGES = {
    {"arena_level_required", "Арена открывается с 10 уровня."},
    {"arena_wrong_mode", "Этот режим не для вашего уровня."},
    {"arena_already_queued", "Вы уже в поиске."},
    {"arena_paused", "Вы отказались от боя или вышли из него. Поиск откроется через минуту."},
    {"arena_busy", "Сначала закончите текущее дело."},
    {"arena_refused_here", "Отсюда на Арену не уйти: сначала выйдите из боя."},
    {"arena_no_tokens", "Не хватает Жетонов."},
    {"arena_shop_shut", "Лавка закрыта, пока вы в бою или на Хищных землях."},
    {"arena_gear_level", "Этот набор продаётся с более высокого уровня."},
    {"arena_gear_rank", "Набор «Легенда» продаётся только бойцам со званием «Легенда»."},
    {"arena_gear_owned", "Эта вещь у вас уже есть."},
    {"finder_level", "Этот босс не по вашему уровню."},
    {"finder_quest", "Дверь к этому боссу откроется по заданию."},
    {"finder_in_group", "Поиск только для одиночек: выйдите из группы."},
    {"finder_refused_here", "Отсюда в поиск не уйти."},
    {"finder_riding", "Сначала выйдите из машины."},
    {"finder_no_way_back", "Дорога назад уже закрыта."},
    {"finder_fight_first", "Сначала закончите бой и обыск."},
};

std::string with_comma(double value, int decimals) {
    return text::replace(fixed(value, decimals), ".", ",");
}

bool holds(const Value& item, std::string_view item_id) {
    return item["definition_id"].view() == item_id;
}

}

const Value& arena_model::rules() {
    static const Value& parsed = game_data::parsed("arena.json");
    return parsed;
}

Value arena_model::ranks() {
    return rules()["ranks"];
}

Value arena_model::gear() {
    return rules()["gear"];
}

Value arena_model::rank(int64_t id) {
    const Value& table = rules()["ranks"];
    const int64_t count = static_cast<int64_t>(table.size());
    return count == 0 ? Value() : table[std::clamp<int64_t>(id, 1, count) - 1];
}

Value arena_model::next_rank(int64_t id) {
    return id < static_cast<int64_t>(rules()["ranks"].size()) ? rank(id + 1) : Value();
}

int64_t arena_model::rank_at(int64_t rating) {
    int64_t reached = 1;
    for (const Value& row : rules()["ranks"].items())
        if (row["from"].whole() <= rating)
            reached = row["id"].whole();
    return reached;
}

int64_t arena_model::rating_change(int64_t own, int64_t other, double won) {
    constexpr double MOST = 45;
    return rounded(MOST * (won - 1 / (1 + std::pow(10, static_cast<double>(other - own) / 400))));
}

double arena_model::progress(double rating, int64_t id) {
    const Value next = next_rank(id);
    if (next.empty())
        return 1;
    double from = rank(id)["from"].real();
    if (id == 1)
        from = std::max(from, rules()["rating"]["start"].real());
    return std::clamp((rating - from) / std::max(1.0, next["from"].real() - from), 0.0, 1.0);
}

std::string arena_model::picture(std::string_view path) {
    return packaged::exists(path) ? std::string(path) : std::string();
}

std::string arena_model::emblem(int64_t rank_id) {
    return picture(std::string(ART) + worded("rank_%02d.png", std::clamp<int64_t>(rank_id, 1, EMBLEMS)));
}

std::string arena_model::emblem_of(const Value& gear_set) {
    return picture(packaged::path(ART, gear_set["id"].view(), ".png"));
}

std::string arena_model::mode_for(int64_t level) {
    if (level < rules()["min_level"].whole(10))
        return {};
    return level >= rules()["ranked_level"].whole(100) ? "ranked" : "duel";
}

std::string arena_model::mode_title(std::string_view mode) {
    return mode == "duel" ? "ДУЭЛЬ" : mode == "ranked" ? "РЕЙТИНГ" : "";
}

arena_model::Pay arena_model::pay(std::string_view mode, bool first_ready, int64_t multiplier) {
    const Value& tokens = rules()["tokens"];
    Pay pay;
    pay.base = tokens[mode == "duel" ? "duel_win" : "ranked_win"].whole();
    pay.first = first_ready ? tokens["first_win_bonus"].whole() : 0;
    pay.total = (pay.base + pay.first) * std::max<int64_t>(1, multiplier);
    return pay;
}

std::string arena_model::ratio(double value) {
    return with_comma(value, 2);
}

std::string arena_model::percent(double value) {
    return "+" + with_comma(value, 1) + "%";
}

std::string arena_model::clock(double seconds) {
    return countdown_clock(seconds);
}

Value arena_model::gear_set(std::string_view id) {
    return rows::find(rules()["gear"], "id", id);
}

Value arena_model::set_of(std::string_view item_id) {
    return item_id.starts_with("pvp_") ? gear_set(item_id.substr(0, item_id.rfind('_'))) : Value();
}

Colour arena_model::accent(std::string_view item_id) {
    return Colour::from_hex(set_of(item_id)["accent"].text());
}

bool arena_model::owns(const Value& profile, std::string_view item_id) {
    for (const Value& item : profile["inventory"].items())
        if (holds(item, item_id))
            return true;
    for (const Entry& worn : profile["equipment"].entries())
        if (holds(worn.value, item_id))
            return true;
    for (const Value& item : profile["bank"]["items"].items())
        if (holds(item, item_id))
            return true;
    return false;
}

const char* arena_model::refuses(const Value& gear_set, int64_t level, int64_t peak) {
    if (level < gear_set["level"].whole())
        return "arena_gear_level";
    return rank_at(peak) < gear_set["rank"].whole() ? "arena_gear_rank" : nullptr;
}

int64_t arena_model::owned_count(const Value& profile, const Value& gear_set) {
    int64_t count = 0;
    for (const Value& piece : gear_set["pieces"].items())
        if (owns(profile, piece[0].view()))
            count++;
    return count;
}

arena_model::Pvp arena_model::set_pvp(const Value& gear_set) {
    const Value& pieces = gear_set["pieces"];
    Pvp sum;
    for (const Value& piece : pieces.items()) {
        const Value& pvp = item_catalog::peek(piece[0].view())["pvp"];
        sum.resilience += pvp["resilience"].real();
        sum.power += pvp["power"].real();
    }
    const int64_t worn = static_cast<int64_t>(pieces.size());
    const double factor = 1 + character_stats::set_share(gear_set["id"].view(), worn);
    return {std::min(sum.resilience * factor, MOST_PVP), std::min(sum.power * factor, MOST_PVP)};
}

arena_model::Pvp arena_model::worn_pvp(const Value& profile) {
    std::map<std::string, std::pair<int64_t, Pvp>> sets;
    std::set<std::string_view> seen;
    for (const Entry& slot : profile["equipment"].entries()) {
        const Value& definition = item_catalog::definition_of(slot.value);
        const Value& pvp = definition["pvp"];
        // What takes both hands lies in two slots.
        if (pvp.is_null() || !seen.insert(slot.value["instance_id"].view()).second)
            continue;
        auto& [worn, sum] = sets[definition["equipment_set"].text()];
        worn++;
        sum.resilience += pvp["resilience"].real();
        sum.power += pvp["power"].real();
    }
    Pvp all;
    for (const auto& [id, set] : sets) {
        const double factor = 1 + character_stats::set_share(id, set.first);
        all.resilience += set.second.resilience * factor;
        all.power += set.second.power * factor;
    }
    return {std::min(all.resilience, MOST_PVP), std::min(all.power, MOST_PVP)};
}

std::string arena_model::message(std::string_view code) {
    const auto found = MESSAGES.find(code);
    return found == MESSAGES.end() ? std::string() : found->second;
}
