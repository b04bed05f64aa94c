#include "Data/Models/fishing_model.h"

#include <algorithm>
#include <array>

#include "Data/Models/game_data.h"
#include "Data/Models/item_catalog.h"

const Value& fishing_model::rules() {
    static const Value& parsed = game_data::parsed("fishing.json");
    return parsed;
}

Value fishing_model::place(std::string_view map) {
    return rules()["spots"][map];
}

Value fishing_model::state(const Value& profile) {
    return profile["fishing"].is_record() ? profile["fishing"] : Value::record();
}

bool fishing_model::casting(const Value& profile) {
    return state(profile).has("map");
}

bool fishing_model::reeling(const Value& profile) {
    return state(profile)["reel"].is_record();
}

Value fishing_model::gear(const Value& profile, std::string_view kind) {
    const auto traits = [&](const Value& item) -> const Value& { return item_catalog::definition_of(item)[kind]; };
    const auto worth = [&](const Value& item) { return traits(item)["rare"].real() + traits(item)["power"].real(); };
    Value found = Value::list();
    for (const Value& item : profile["inventory"].items()) {
        if (traits(item).is_record())
            found.add(item);
    }
    found.sort([&](const Value& a, const Value& b) { return worth(a) > worth(b); });
    return found;
}

Value fishing_model::groundbait(const Value& profile, std::string_view map, std::string_view object, double now) {
    const Value thrown = state(profile)["groundbait"];
    const bool works = thrown["map"] == map && thrown["object"] == object && thrown["until"].real() > now;
    return works ? thrown : Value::record();
}

std::string_view fishing_model::tier_color(int64_t tier) {
    static constexpr std::array<std::string_view, 4> COLOURS = {"cfd8c4", "7fe36a", "5fb6f2", "ffb43b"};
    return COLOURS[std::clamp<int64_t>(tier, 1, 4) - 1];
}
