#include "Systems/UI/profile_news.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/field_record.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/radio_model.h"
#include "Data/Models/travel_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Systems/UI/quoted.h"

namespace {

using profile_news::Item;

// The two profiles, and what is new between them so far.
struct Change {
    const Value& before;
    const Value& after;
    std::vector<Item>& news;

    void tell(std::string title, std::string caption, std::string symbol) const {
        news.push_back({std::move(title), {{std::move(caption)}}, std::move(symbol)});
    }
    // How much a counter of the workshop has grown.
    int64_t grown(std::string_view counter) const {
        return after["workshop"][counter].whole() - before["workshop"][counter].whole();
    }
};

// What the second list holds and the first doesn't.
std::vector<std::string> added(const Value& before, const Value& after) {
    std::vector<std::string> found;
    if (same(before, after))
        return found;
    for (const Value& id : after.items())
        if (!before.contains(id))
            found.push_back(id.text());
    return found;
}

std::string item_name(std::string_view id) {
    return item_catalog::peek(id)["name"].text("Предмет");
}

void tell_journal(const Change& change) {
    if (!change.before.has("field_record") ||
        same(change.before["field_record"]["entries"], change.after["field_record"]["entries"]))
        return;
    for (const std::string& key :
         added(field_record::known_entries(change.before), field_record::known_entries(change.after))) {
        const Value& article = field_record::catalog()["entries"][key];
        if (article["kind"] == "history")
            continue;
        const char* title = article["kind"] == "item" ? "Найден новый предмет" : "Новая встреча";
        const std::string entry = article["name"].text() + " · Запись добавлена!";
        // A full chest would be told for half a minute.
        if (const auto told = std::ranges::find(change.news, title, &Item::title); told != change.news.end())
            told->caption.back().text += "\n" + entry;
        else
            change.tell(title, entry, "+");
    }
}

void tell_radio(const Change& change) {
    const size_t repaired = change.after["radio"]["repaired"].size();
    if (repaired > change.before["radio"]["repaired"].size())
        change.tell(worded("Вышка восстановлена · %d / %d", repaired, radio_model::data()["towers"].size()),
                    "Геопозиционирование работает. Область открыта на карте.", "⌖");
}

// The objectives one by one, if one of them has just been reached.
void tell_objectives(const Change& change, const Value& quest) {
    const std::string id = quest["id"].text();
    Value reached = Value::record();
    for (const Value& objective : campaign_model::objectives(change.before, id).items())
        reached.set(objective["key"].view(), objective["done"]);
    bool gained = false;
    std::vector<RichText::Piece> lines;
    for (const Value& objective : campaign_model::objectives(change.after, id).items()) {
        const bool done = objective["done"].boolean();
        gained |= done && !reached[objective["key"].view()].boolean();
        lines.push_back({done ? "✓" : "?", done ? profile_news::DONE : profile_news::OPEN});
        lines.push_back({" " + objective["label"].text() + "\n"});
    }
    if (!gained)
        return;
    if (campaign_model::ready_for_turn_in(change.after, id))
        lines.push_back({"Можно сдать", profile_news::DONE});
    else
        lines.back().text.pop_back();
    change.news.push_back({"Задание " + quoted(quest["name"].view()), std::move(lines), "✓", id});
}

void tell_quests(const Change& change) {
    // Whoever looks for it in a full backpack must know that it isn't lost.
    const bool waits = change.after["workshop"]["pending"].size() > change.before["workshop"]["pending"].size();
    const char* reward = waits ? "Награда получена. Что не поместилось, ждёт места в рюкзаке." : "Награда получена.";
    for (const Value& quest : campaign_model::data()["quests"].items()) {
        const std::string id = quest["id"].text();
        if (campaign_model::active(change.before, id) && campaign_model::active(change.after, id))
            tell_objectives(change, quest);
        else if (campaign_model::done(change.after, id) && !campaign_model::done(change.before, id))
            change.news.push_back({worded("Задание %s выполнено", quoted(quest["name"].view())), {{reward}}, "✓", id});
    }
}

void tell_workshop(const Change& change) {
    const Value &before = change.before["workshop"], &after = change.after["workshop"];
    if (const std::vector<std::string> lines = profile_news::queued_delivery(change.before, change.after);
        !lines.empty())
        change.tell("Выдано из ожидающих наград", text::join(lines, "\n") + "\nВ рюкзаке освободилось место.", "✓");
    for ([[maybe_unused]] const std::string& recipe : added(before["learned"], after["learned"]))
        change.tell("Схема изучена", "Новый рецепт появился в разделе крафта.", "+");
    if (after["camps"].size() > before["camps"].size())
        change.tell("Лагерь разбит", "На карте появилась точка лагеря. Войдите в его круг, чтобы разжечь костёр.", "⌖");
    if (const int64_t count = change.grown("water_delivered"); count > 0)
        change.tell("Добавлено в инвентарь",
                    worded("%s ×%d", item_name(after["last_water_item"].text("clean_water")), count), "✓");
    if (const int64_t count = change.grown("cooked_delivered"); count > 0)
        change.tell("Еда готова", worded("Готовая еда ×%d добавлена в рюкзак.", count), "✓");
    if (const int64_t count = change.grown("boiled_total"); count > 0)
        change.tell(
            "Вода прокипячена",
            worded("Чистая вода готова · ёмкостей: %d. При полном рюкзаке она ожидает свободного места.", count), "✓");
    if (before["job"]["phase"] == "working" && after["job"]["phase"] == "ready")
        change.tell(
            "Крафт завершён",
            after["pending"].empty() ? "Предмет добавлен в инвентарь." : "Готовый предмет ждёт свободного места.", "✓");
}

void tell_events(const Change& change) {
    for (const Value& event : change.after["world_events"].items())
        if (event["seq"].whole() > change.before["world_event_seq"].whole())
            change.tell("Мировой босс повержен",
                        worded("Мировой босс %s был убит игроком %s.", quoted(event["boss_name"].view()),
                               quoted(event["player_name"].view())),
                        "★");
    for (const Value& event : change.after["item_events"].items())
        if (event["seq"].whole() > change.before["item_event_seq"].whole())
            change.tell(event["slot"] == "feet" ? "Ботинки уничтожены" : "Снаряжение уничтожено",
                        item_name(event["definition_id"].view()) + " · сохранено в рюкзаке для ремонта", "!");
}

void tell_adventure(const Change& change) {
    if (change.after["adventure"]["quest_state"] == "ready" && change.before["adventure"]["quest_state"] != "ready")
        change.tell(adventure_model::rules()["quest"]["name"].text(), "Выполнено", "✓");
}

// "Вышка «Озерки»" tells its kind already, and a lumber camp may be called just that.
std::string region_title(const Value& region) {
    const std::string name = region["name"].text(), kind = region["kind"].text("Регион");
    return name == kind || text::holds(name, "«") ? name : kind + " " + quoted(name);
}

void tell_regions(const Change& change) {
    constexpr std::string_view BOSS = "БОСС: ";
    const std::vector<std::string> found =
        added(change.before["travel"]["discovered_regions"], change.after["travel"]["discovered_regions"]);
    for (const std::string& id : found)
        for (const Value& region : travel_model::map_definition("world")["regions"].items()) {
            if (region["id"] != id)
                continue;
            std::string name = region["name"].text();
            if (name.starts_with(BOSS))
                name.erase(0, BOSS.size());
            if (region["auto_encounter"].boolean())
                change.tell("Обнаружен мировой босс", name, "!");
            else
                change.tell(region_title(region), "Регион открыт", "⌖");
        }
}

}

std::vector<Item> profile_news::between(const Value& before, const Value& after) {
    std::vector<Item> news;
    if (before.empty())
        return news;
    for (const auto tell :
         {tell_journal, tell_radio, tell_quests, tell_workshop, tell_events, tell_adventure, tell_regions})
        tell({before, after, news});
    return news;
}

std::vector<std::string> profile_news::queued_delivery(const Value& before, const Value& after) {
    const auto waiting = [](const Value& profile) {
        Value counts = Value::record();
        for (const Value& row : profile["workshop"]["pending"].items()) {
            const std::string id = row["id"].text();
            counts.set(id, counts[id].whole() + row["count"].whole());
        }
        return counts;
    };
    std::vector<std::string> lines;
    const Value left = waiting(after);
    for (const auto& [id, count] : waiting(before).entries()) {
        const int64_t held = workshop_model::count(after, id.view()) - workshop_model::count(before, id.view());
        const int64_t received = std::min(count.whole() - left[id.view()].whole(), held);
        if (received > 0)
            lines.push_back(worded("%s ×%d", item_name(id.view()), received));
    }
    return lines;
}

bool profile_news::only_moved(const Value& before, const Value& after) {
    static constexpr std::string_view MOVING[] = {"travel",   "stamina",          "health",
                                                  "revision", "profile_revision", "vision"};
    if (before.size() != after.size() ||
        !same(before["travel"]["discovered_regions"], after["travel"]["discovered_regions"]))
        return false;
    for (const Entry& section : after.entries())
        if (!same(section.value, before[section.name()]) && !std::ranges::count(MOVING, section.name()))
            return false;
    return true;
}
