#include "Data/Models/encounter_targets.h"

#include <algorithm>

#include "Data/Models/rows.h"

namespace {

constexpr size_t MOST_TARGETS = 16;

bool lives(const Value& row) {
    return row["health"].real() > 0;
}

bool valid_rows(const Value& encounter, const Value& spec) {
    const bool merged = encounter["merged"].boolean();
    const Value expected = merged ? Value::list({spec["merge"]}) : spec["targets"];
    const Value& rows = encounter["targets"];
    if (rows.size() != expected.size())
        return false;
    double total = 0;
    for (size_t i = 0; i < rows.size(); i++) {
        const Value& row = rows[i];
        const int64_t most = (merged ? spec : expected[i])["health"].whole();
        if (row.size() != 2 || !row["id"].is_text() || row["id"] != expected[i]["id"] ||
            !row["health"].is_whole(0, most))
            return false;
        total += row["health"].real();
    }
    return encounter["enemy_health"].is_number() && total == encounter["enemy_health"].real();
}

}

Value encounter_targets::alive(const Value& encounter) {
    Value rows = Value::list();
    for (const Value& row : encounter["targets"].items())
        if (lives(row))
            rows.add(row);
    return rows;
}

Value encounter_targets::definition(const Value& encounter, const Value& spec, std::string_view id) {
    const bool merged = encounter["merged"].boolean();
    const Value row = merged ? spec["merge"] : rows::find(spec["targets"], "id", id);
    if (row.empty() || row["id"].view() != id)
        return spec;
    Value member = spec;
    member.remove("targets");
    member.remove("merge");
    member.merge(row);
    if (merged) {
        member.set("damage", spec["damage"].real() * row["damage_multiplier"].real(1.5));
        member.set("health", spec["health"]);
    }
    return member;
}

Value encounter_targets::selected(const Value& encounter, const Value& spec) {
    if (encounter["targets"].empty())
        return spec;
    return definition(encounter, spec, encounter["selected_target"].view());
}

Value encounter_targets::attacker(const Value& encounter, const Value& spec) {
    const Value rows = alive(encounter);
    if (rows.empty())
        return spec;
    // In the enemies' turn the living strike in their order; the last one stands for every further hit.
    const std::string_view phase = encounter["phase"].view();
    const int64_t hits = phase == "enemy" || phase == "enemy_roll" ? encounter["enemy_hits"].whole() : 0;
    const int64_t last = static_cast<int64_t>(rows.size()) - 1;
    return definition(encounter, spec, rows[std::clamp<int64_t>(hits, 0, last)]["id"].view());
}

bool encounter_targets::valid(const Value& encounter, const Value& spec) {
    if (spec["targets"].empty())
        return !encounter.has("targets");
    const Value& targets = encounter["targets"];
    if (!targets.is_list() || targets.empty() || targets.size() > MOST_TARGETS || !encounter["merged"].is_boolean() ||
        !valid_rows(encounter, spec))
        return false;
    const Value selected = rows::find(targets, "id", encounter["selected_target"]);
    if (selected.empty() || (encounter["enemy_health"].real() > 0 && !lives(selected)))
        return false;
    return encounter["phase"].view() != "player_roll" ||
           lives(rows::find(targets, "id", encounter["pending_roll"]["target_id"]));
}
