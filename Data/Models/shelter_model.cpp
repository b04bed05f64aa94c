#include "Data/Models/shelter_model.h"

#include <algorithm>
#include <vector>

#include "Data/Models/bank_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"

namespace {

// What a furnished slot does. Some captions end with the name of what was placed there.
struct Use {
    std::string_view slot;
    const char* action;
    const char* caption;
    bool named;
};
constexpr Use USES[] = {
    {"workbench", "workbench", "Верстак убежища", false},
    {"dresser", "stash", "Открыть: ", true},
    {"pet_bed", "pet", "Лежанка: выбрать питомца", false},
    {"repair", "repair", "Ремонтный верстак", false},
    {"bench_a", "bench", "Работать: ", true},
    {"bench_b", "bench", "Работать: ", true},
};
constexpr Use NO_USE = {"", "none", "", true};

const Value& slots_by_id() {
    static game_data::Prepared<Value> prepared(+[] { return rows::by_id(shelter_model::slots()); });
    return prepared.get();
}

const Value& pieces() {
    static game_data::Prepared<Value> prepared(+[] { return rows::by_id(shelter_model::rules()["pieces"]); });
    return prepared.get();
}

bool is_bench_slot(std::string_view id) {
    return std::ranges::find(shelter_model::BENCH_SLOTS, id) != shelter_model::BENCH_SLOTS.end();
}

bool stands_anywhere(const Value& profile, const Value& item_id) {
    return std::ranges::any_of(shelter_model::state(profile)["placed"].entries(),
                               [&](const Entry& slot) { return slot.value == item_id; });
}

std::string name_of(std::string_view item_id) {
    return item_catalog::peek(item_id)["name"].text(item_id);
}

Value painting_offer(const Value& profile) {
    const bool hung = !shelter_model::state(profile)["painting"].is_null();
    const size_t carried = shelter_model::paintings(profile).size();
    return Value::record({{"action", "painting"},
                          {"name", hung ? "Изменить картину" : worded("Повесить картину (в рюкзаке: %d)", carried)}});
}

Value place_offer(const Value& candidates) {
    const std::string name = name_of(candidates[0]["definition_id"].view());
    return Value::record(
        {{"action", "place"},
         {"item", candidates[0]},
         {"name", worded("Разместить: %s (Доступно %d/%d)", name, candidates.size(), candidates.size())}});
}

Value empty_offer(const Value& slot) {
    const std::string_view id = slot["id"].view();
    // A lost workbench can't be made at a workbench: it lies at the door for whoever comes home.
    const std::string name = id == "workbench" ? "Верстак пропал? Выйдите и вернитесь: новый будет у двери"
                             : is_bench_slot(id) ? "Место под станок профессии"
                                                 : worded("%s: нужен предмет с верстака убежища", slot["name"].text());
    return Value::record({{"action", "none"}, {"name", name}});
}

Value use_offer(std::string_view slot_id, std::string_view item_id) {
    const auto found = std::ranges::find(USES, slot_id, &Use::slot);
    const Use& use = found == std::end(USES) ? NO_USE : *found;
    Value offer =
        Value::record({{"action", use.action}, {"name", use.caption + (use.named ? name_of(item_id) : std::string())}});
    if (is_bench_slot(slot_id))
        offer.set("profession", item_catalog::peek(item_id)["bench_profession"].text());
    return offer;
}

}

const Value& shelter_model::rules() {
    static const Value& parsed = game_data::parsed("shelter.json");
    return parsed;
}

const Value& shelter_model::slots() {
    return rules()["slots"];
}

const Value& shelter_model::slot(std::string_view id) {
    return slots_by_id()[id];
}

const Value& shelter_model::piece(std::string_view id) {
    return pieces()[id];
}

Value shelter_model::state(const Value& profile) {
    static const Value bare = Value::record({{"level", 1},
                                             {"placed", Value::record()},
                                             {"benches", Value::record()},
                                             {"painting", nullptr},
                                             {"pet", ""},
                                             {"stash", Value::list()},
                                             {"revision", 0},
                                             {"repairs", Value::list()},
                                             {"job", nullptr}});
    return profile["shelter"].is_record() ? profile["shelter"] : bare;
}

bool shelter_model::unlocked(const Value& profile) {
    return campaign_model::state(profile, rules()["unlock_quest"].view()) == "done";
}

bool shelter_model::inside(const Value& profile) {
    const Value& travel = profile["travel"];
    return travel["map_id"].text() == rules()["map"].text() &&
           travel["cordon"]["room"].text() == rules()["room"].text();
}

int64_t shelter_model::level(const Value& profile) {
    return checks::moderate(state(profile)["level"], 1);
}

Value shelter_model::level_row(int64_t number) {
    return rows::find(rules()["levels"], "level", number);
}

Value shelter_model::next_level(const Value& profile) {
    return level_row(level(profile) + 1);
}

std::string shelter_model::placed(const Value& profile, std::string_view slot_id) {
    return state(profile)["placed"][slot_id].text();
}

int64_t shelter_model::capacity(const Value& profile) {
    return rules()["stash"][placed(profile, "dresser")].whole();
}

bool shelter_model::storable(const Value& profile, const Value& item) {
    return bank_model::storable(profile, item) && !item_catalog::definition_of(item)["protected"].boolean();
}

int64_t shelter_model::tier(std::string_view item_id) {
    return piece(item_id)["tier"].whole(1);
}

std::string shelter_model::item_piece(std::string_view item_id) {
    return item_catalog::peek(item_id)["shelter_piece"].text();
}

bool shelter_model::fits(std::string_view item_id, std::string_view slot_id) {
    const std::string kind = item_piece(item_id);
    return kind == "bench" ? is_bench_slot(slot_id) : !kind.empty() && kind == slot_id;
}

Value shelter_model::candidates(const Value& profile, std::string_view slot_id) {
    const std::string present = placed(profile, slot_id);
    // Whoever has changed his trade needs the place for another bench.
    const bool is_idle =
        is_bench_slot(slot_id) &&
        profession_model::active(profile, item_catalog::peek(present)["bench_profession"].view()).empty();
    Value found = Value::list();
    for (const Value& item : profile["inventory"].items()) {
        const Value& id = item["definition_id"];
        if (!fits(id.view(), slot_id) || tier(id.view()) > level(profile))
            continue;
        if (!present.empty() && !is_idle && tier(id.view()) <= tier(present))
            continue;
        if (!is_bench_slot(slot_id) || !stands_anywhere(profile, id))
            found.add(item);
    }
    found.sort([](const Value& a, const Value& b) {
        return tier(a["definition_id"].view()) > tier(b["definition_id"].view());
    });
    return found;
}

Value shelter_model::offer(const Value& profile, std::string_view slot_id) {
    const Value& row = slot(slot_id);
    if (row.empty())
        return Value::record();
    if (slot_id == "painting")
        return painting_offer(profile);
    // A better piece in the backpack comes before what the slot does.
    if (const Value better = candidates(profile, slot_id); !better.empty())
        return place_offer(better);
    if (slot_id == "door")
        return Value::record({{"action", "door"}, {"name", "Выйти из убежища"}});
    const std::string item = placed(profile, slot_id);
    return item.empty() ? empty_offer(row) : use_offer(slot_id, item);
}

Value shelter_model::paintings(const Value& profile) {
    Value found = Value::list();
    for (const Value& item : profile["inventory"].items())
        if (item_catalog::definition_of(item).has("painting"))
            found.add(item);
    return found;
}

int64_t shelter_model::count_material(const Value& profile, std::string_view item_id) {
    return rows::owned(profile["inventory"], item_id) + rows::owned(state(profile)["stash"], item_id);
}

bool shelter_model::lacks(const Value& profile, const Value& item_id) {
    return !item_id.view().empty() && !stands_anywhere(profile, item_id) &&
           count_material(profile, item_id.view()) == 0 &&
           rows::counted(profile["workshop"]["pending"], item_id.view()) == 0;
}

bool shelter_model::can_pay(const Value& profile, const Value& cost, int64_t rubles) {
    return profile["rubles"].whole() >= rubles && std::ranges::all_of(cost.entries(), [&](const Entry& material) {
               return count_material(profile, material.name()) >= material.value.whole();
           });
}

int64_t shelter_model::bench_level(const Value& profile, std::string_view profession_id) {
    const Value& bench = rules()["benches"][profession_id];
    if (bench.empty() || !stands_anywhere(profile, bench["item"]))
        return 0;
    return state(profile)["benches"][profession_id].whole(1);
}

int64_t shelter_model::bench_here(const Value& profile, std::string_view profession_id) {
    if (inside(profile))
        return bench_level(profile, profession_id);
    // A teacher lends his bench to beginners only.
    const Value row = profession_model::active(profile, profession_id);
    if (row.is_null() || row["rank"].whole() != 0 || !profile["travel"].has("map_id"))
        return 0;
    const bool taught =
        std::ranges::any_of(profession_model::definition(profession_id)["teachers"].items(),
                            [&](const Value& npc) { return campaign_model::near(profile, npc.view()); });
    return taught ? rules()["bench_teacher_level"].whole() : 0;
}

Value shelter_model::bench_row(int64_t number) {
    return rows::find(rules()["bench_levels"], "level", number);
}

Value shelter_model::bench_cost(std::string_view profession_id, int64_t number) {
    const Value row = bench_row(number);
    Value cost = row["cost"].is_record() ? row["cost"] : Value::record();
    const std::string material = rules()["benches"][profession_id]["material"].text();
    if (const int64_t more = row["specific"].whole(); more > 0)
        cost.set(material, cost[material].whole() + more);
    return cost;
}

Value shelter_model::repairs(const Value& profile, double now) {
    const Value& free = rules()["repair"];
    const double window = free["window_seconds"].real();
    const bool premium = profile["premium_until"].real() > now;
    const int64_t limit = free[premium ? "premium_per_hour" : "free_per_hour"].whole();
    std::vector<double> recent;
    for (const Value& at : state(profile)["repairs"].items())
        if (at.real() > now - window)
            recent.push_back(at.real());
    std::ranges::sort(recent);
    const auto used = static_cast<int64_t>(recent.size());
    const int64_t left = std::max<int64_t>(limit - used, 0);
    // Premium time may have ended with more repairs used than the free limit: then the oldest alone frees nothing.
    const int64_t frees = std::clamp<int64_t>(used - limit, 0, std::max<int64_t>(used - 1, 0));
    const double next_in = left > 0 || used == 0 ? 0 : recent[static_cast<size_t>(frees)] + window - now;
    return Value::record({{"left", left}, {"limit", limit}, {"next_in", next_in}});
}
