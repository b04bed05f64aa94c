#include "Server/Gangs/gang_tasks.h"

#include <algorithm>
#include <string>

#include "Data/Models/gang_model.h"
#include "Server/Gangs/bot_gangs.h"
#include "Server/Gangs/gang_record.h"

namespace {

void reward(Value& gang, const Value& task, double now) {
    gang_record::note(gang, "Задание выполнено: " + task["name"].text() + ". Похлопали друг друга по плечу.", now);
    gang_record::earn(gang, task["money"].whole());
    gang_record::learn(gang, task["xp"].whole(), now);
    bot_gangs::remark(gang, "done");
}

}

Value gang_tasks::of_day(int64_t day) {
    // So far apart begin the tasks of two days, that each day has others than the one before.
    constexpr int64_t STEP = 4;
    const Value& rules = gang_model::rules();
    Value chosen = Value::list();
    for (int64_t i = 0; i < rules["tasks_a_day"].whole(); i++)
        chosen.add(rules["tasks"][(day * STEP + i) % std::ssize(rules["tasks"])]);
    return chosen;
}

void gang_tasks::count(Value& gang, std::string_view metric, int64_t amount, double now, std::string_view character) {
    const Value tasks = of_day(gang["day"].whole());
    for (const Value& task : tasks.items()) {
        if (task["metric"].view() != metric || amount <= 0)
            continue;
        const std::string id = task["id"].text();
        const int64_t before = gang["tasks"][id].whole(), target = task["target"].whole();
        const int64_t after = std::min(target, before + amount);
        gang.set({"tasks", id}, after);
        if (const int64_t place = gang_record::place(gang, character); place >= 0) {
            // Also of one that the others have done already.
            const double share = static_cast<double>(amount) / static_cast<double>(target);
            gang.set({"members", place, "share"}, gang["members"][place]["share"].real() + share);
        }
        if (before < target && after == target)
            reward(gang, task, now);
    }
}
