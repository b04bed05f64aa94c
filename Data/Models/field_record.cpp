#include "Data/Models/field_record.h"

#include <algorithm>

#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"

namespace {

constexpr double MOST_COUNTED = 1e15;

}

const Value& field_record::catalog() {
    static const Value& parsed = game_data::parsed("encyclopedia.json");
    return parsed;
}

std::string field_record::article_key(std::string_view key) {
    return catalog()["article_aliases"][key].text(key);
}

Value field_record::known_entries(const Value& profile) {
    Value known = Value::list();
    Value seen = Value::record();
    for (const Value& entry : profile["field_record"]["entries"].items()) {
        const std::string key = article_key(entry.view());
        if (seen.has(key) || !catalog()["entries"].has(key))
            continue;
        seen.set(key, true);
        known.add(key);
    }
    return known;
}

bool field_record::valid(const Value& profile) {
    if (!profile.has("field_record"))
        return true;
    const Value& record = profile["field_record"];
    return record["revision"] == 1 && record["last_encounter"].is_text() &&
           checks::known_once(record["entries"], [](std::string_view key) { return catalog()["entries"].has(key); }) &&
           record["counters"].is_record() &&
           std::ranges::all_of(record["counters"].entries(),
                               [](const Entry& counter) { return counter.value.is_number(0, MOST_COUNTED); });
}
