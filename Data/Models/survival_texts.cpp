// What the player reads of needs and effects.
#include <array>
#include <vector>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/survival_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"

namespace {

struct Label {
    const char* key;
    const char* name;
};

constexpr Label POINTS[] = {
    {"health", "Здоровье"},    {"stamina", "Выносливость"}, {"hunger", "Сытость"}, {"thirst", "Вода"},
    {"radiation", "Радиация"}, {"toxicity", "Токсичность"}, {"psyche", "Психика"},
};
constexpr Label PROTECTIONS[] = {
    {"radiation_resistance", "Защита от радиации"},
    {"psychological_resistance", "Пси-защита"},
};

Value status(const char* id, const char* name, std::string_view description, const char* icon) {
    return Value::record({
        {"id", id},
        {"name", name},
        {"description", description},
        {"icon", std::string("Data/Art/Icons/") + icon},
    });
}

Value radiation_status(int64_t level) {
    const bool is_sick = static_cast<double>(level) >= anomaly_model::rules()["radiation"]["damage_from"].real(100);
    if (is_sick)
        return status(
            "irradiated", "Лучевая болезнь",
            worded("Радиация %d: здоровье убывает тем быстрее, чем выше доза. Помогут цистамин и антирад.", level),
            "irradiated.png");
    return status("irradiated", "Радиация", worded("Накопленная радиация %d: здоровье не восстанавливается.", level),
                  "irradiated.png");
}

Value psyche_status(int64_t level) {
    return status("psyche", "Психика",
                  worded("Нагрузка на психику %d из 100. На 100 — срыв: потеря сознания и пробуждение в незнакомом "
                         "месте. Помогут глицин и феназепам.",
                         level),
                  "psyche.png");
}

void add_effect_lines(std::vector<std::string>& lines, const std::string& id) {
    const Value& effect = survival_model::definitions()["effects"][id];
    lines.push_back(worded("%s: %d сек.", effect["name"].text(id), effect["duration"].whole()));
    const double speed = effect["speed_multiplier"].real(1) - 1;
    if (std::abs(speed) > 1e-5)
        lines.push_back(worded("Скорость: %+d%%", rounded(speed * 100)));
    for (const Label& protection : PROTECTIONS) {
        if (effect.has(protection.key))
            lines.push_back(worded("%s: +%d%%", protection.name, effect[protection.key].whole()));
    }
    if (effect["blocks_health_regeneration"].boolean())
        lines.push_back("Здоровье не восстанавливается");
    if (id == "energized")
        lines.push_back("Расход выносливости: 0");
}

}

Value survival_model::active_statuses(const Value& profile, double now) {
    Value found = Value::list();
    if (inventory_capacity::overloaded(profile, now))
        found.add(
            status("overloaded", "Перегруз",
                   "Скорость −80%. Выносливость не восстанавливается сама. Разгрузите вещи или наденьте исправный "
                   "рюкзак. Мгновенное восстановление расходниками работает.",
                   "overloaded.svg"));
    const Value& needs = profile["needs"];
    for (const Value& effect : needs["effects"].items()) {
        if (effect["expires_at"].real() <= now)
            continue;
        Value shown = definitions()["effects"][effect["id"].view()];
        shown.merge(effect);
        found.add(shown);
    }
    const double warning = definitions()["warning_threshold"].real();
    if (needs["hunger"].real(100) <= warning)
        found.add(status("hungry", "Голод", "Пора поесть. При нуле здоровье падает, скорость −25%.", "hunger.png"));
    if (needs["thirst"].real(100) <= warning)
        found.add(status("dehydrated", "Жажда", "Пора пополнить запас воды. При нуле здоровье падает, скорость −25%.",
                         "thirst.png"));
    if (needs["toxicity"].real() >= 50)
        found.add(status("toxic", "Токсичность", "Высокая токсичность организма.", "toxic.png"));
    if (profile["radiation"].real() >= 25)
        found.add(radiation_status(profile["radiation"].whole()));
    if (needs["psyche"].real() >= 50)
        found.add(psyche_status(needs["psyche"].whole()));
    return found;
}

std::string survival_model::healing_objection(const Value& profile) {
    const Value& needs = profile["needs"];
    const bool hungry = needs["hunger"].real(100) <= FED, thirsty = needs["thirst"].real(100) <= FED;
    if ((!hungry && !thirsty) || profile["health"].real() >= profile["stats"]["health"].real())
        return {};
    return worded("Здоровье не восстанавливается: %s меньше половины.", !thirsty  ? "сытости"
                                                                        : !hungry ? "воды"
                                                                                  : "сытости и воды");
}

std::string survival_model::item_summary(const Value& definition) {
    const Value& rule = definition["consumable"];
    std::vector<std::string> lines;
    for (const Label& points : POINTS) {
        if (rule[points.key].real() == 0)
            continue;
        std::string line = worded("%s %+d", points.name, rule[points.key].whole());
        if (points.key == std::string_view("health") && rule.has("health_percent"))
            line += worded(" и %d%% максимума", rule["health_percent"].whole());
        lines.push_back(line);
    }
    if (rule.has("remove_effect")) {
        const std::string id = rule["remove_effect"].text();
        lines.push_back("Снимает: " + definitions()["effects"][id]["name"].text(id));
    }
    if (rule.has("effect"))
        add_effect_lines(lines, rule["effect"].text());
    return text::join(lines, "\n");
}
