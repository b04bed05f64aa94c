#include "Data/Models/talent_model.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"

namespace {

constexpr std::string_view MINUS = "−";

struct Name {
    std::string_view key;
    std::string_view name;
    // Shown as "−20%": the talent takes from a loss.
    bool is_saving = false;
};

constexpr std::array<Name, 9> NAMES = {{
    {"health", "Максимальное здоровье"},
    {"stamina", "Максимальная выносливость"},
    {"hunger_saving", "Расход еды", true},
    {"thirst_saving", "Расход воды", true},
    {"walk_saving", "Расход выносливости пешком", true},
    {"regeneration", "Восстановление выносливости"},
    {"clothing_wear", "Износ одежды", true},
    {"speed", "Скорость передвижения"},
    {"healing", "Лечение медикаментами"},
}};

Value make_index() {
    return rows::by_id(talent_model::data()["nodes"]);
}

const Value& nodes_by_id() {
    static game_data::Prepared<Value> prepared(make_index);
    return prepared.get();
}

std::string search_text(double speed) {
    return worded(
        "Обычный обыск: %d с\nКонтейнеры, тела врагов и боссов.\nДолгий обыск сокращается до 4 с на III ранге.",
        rounded(talent_model::search_seconds(speed)));
}

std::string mastery_text(int64_t rank) {
    return worded("Владение: %d. %s", rank,
                  rank == 0 ? "Обычное распределение урона."
                            : "Попадания чаще наносят урон ближе к верхней границе; диапазон прежний.");
}

std::string usual_text(const std::string& key, double value) {
    const auto found = std::ranges::find(NAMES, key, &Name::key);
    const std::string_view name = found == NAMES.end() ? std::string_view(key) : found->name;
    if (key == "health" || key == "stamina")
        return worded("%s: +%d", name, rounded(value));
    return worded("%s: %s%d%%", name, found != NAMES.end() && found->is_saving ? MINUS : "+", rounded(value * 100));
}

}

const Value& talent_model::data() {
    static const Value& parsed = game_data::parsed("talents.json");
    return parsed;
}

int64_t talent_model::rank(const Value& profile, std::string_view id) {
    return profile["talents"][id].whole();
}

int64_t talent_model::spent(const Value& profile, std::string_view tree) {
    double sum = 0;
    for (const Value& node : data()["nodes"].items()) {
        if (tree.empty() || node["tree"] == tree)
            sum += static_cast<double>(rank(profile, node["id"].view()));
    }
    return cut(sum);
}

int64_t talent_model::available(const Value& profile) {
    return cut(std::max(0.0, profile["level"].real() - static_cast<double>(spent(profile))));
}

double talent_model::bonus(const Value& profile, std::string_view key) {
    const Value& talents = profile["talents"];
    if (talents.empty())
        return 0;
    // Summed in the order of the file: another order could give client and server another last digit.
    double sum = 0;
    for (const Value& node : data()["nodes"].items()) {
        const double each = node["key"] == key ? node["value"].real() : node["bonuses"][key].real();
        if (each != 0)
            sum += each * static_cast<double>(talents[node["id"].view()].whole());
    }
    return sum;
}

double talent_model::search_seconds(double speed) {
    return mix(10, 4, std::clamp(speed, 0.0, 1.0));
}

bool talent_model::can_learn(const Value& profile, const Value& node) {
    const int64_t has = rank(profile, node["id"].view());
    return available(profile) > 0 && has < node["ranks"].whole() &&
           profile["level"].whole() >= node["rank_levels"][has].whole();
}

bool talent_model::valid(const Value& profile) {
    const Value level = checks::given(profile, "level", 0);
    const Value talents = checks::given(profile, "talents", Value::record());
    if (!level.is_whole() || !talents.is_record())
        return false;
    double spent = 0;
    for (const Entry& learnt : talents.entries()) {
        const Value& node = nodes_by_id()[learnt.name()];
        if (node.is_null() || !learnt.value.is_whole(0, node["ranks"].whole()))
            return false;
        spent += learnt.value.real();
    }
    return spent <= level.real();
}

std::string talent_model::effect_text(const Value& node, int64_t rank) {
    const std::string key = node["key"].text();
    const double value = node["value"].real() * static_cast<double>(rank);
    const int64_t percent = rounded(value * 100);
    if (key == "search_speed")
        return search_text(value);
    if (node["id"] == "brawler")
        return worded("Урон кулаков: %d–%d до брони\nШанс крита: %d%%", 2 + rank, 5 + rank, 5 + 3 * rank);
    if (key.starts_with("wear_"))
        return worded("Износ оружия: −%d%%", percent);
    if (key.starts_with("crit_"))
        return worded("Шанс крита: %d%% (база 5%% + бонус %d п.п.)", 5 + percent, percent);
    if (key.starts_with("mastery_"))
        return mastery_text(rank);
    if (key == "carry_g")
        return worded("Бонус переносимого веса: +%s кг", plain(value / 1000));
    if (key == "block_chance")
        return worded("Шанс защиты: %d%%", percent);
    if (key == "block_fraction")
        return worded("Бонус шанса защиты: +%d п.п.\nПоглощение при защите: %d%%",
                      rounded(node["bonuses"]["block_chance"].real() * static_cast<double>(rank) * 100),
                      rounded(5 + value * 100));
    return usual_text(key, value);
}
