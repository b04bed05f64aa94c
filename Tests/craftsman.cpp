#include "Tests/craftsman.h"

#include <algorithm>

#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/starter_profile.h"
#include "Server/areas.h"

Value craftsman::make(const std::string& profession, int64_t level, int64_t bench) {
    const Value& home = shelter_model::rules();
    Value profile = starter_profile::make("1", "Мастер", NOW);
    profile.set("inventory", Value::list());
    profile.set("level", 60);
    profile.set("dust", 5000);
    profile.set({"travel", "map_id"}, home["map"]);
    profile.set({"travel", "cordon"},
                Value::record({{"room", home["room"]}, {"point", Value::list({331, 392})}, {"seq", 0}}));
    Value shelter = shelter_model::state(profile), recipes = Value::list();
    shelter.set({"placed", "bench_a"}, home["benches"][profession]["item"]);
    shelter.set({"benches", profession}, bench);
    profile.set("shelter", shelter);
    for (const Value& recipe : profession_model::recipes_of(profession).items())
        recipes.add(recipe["id"]);
    profile.set(
        {"professions", profession},
        Value::record({{"level", level}, {"xp", 0}, {"rank", 3}, {"recipes", recipes}, {"talents", Value::record()}}));
    return profile;
}

void craftsman::give(Value& profile, const std::string& item, int64_t count) {
    const int64_t stack = item_catalog::stack_limit(item);
    for (int64_t given = 0; given < count; given += stack) {
        Value thing = item_catalog::make_instance(item, "own_" + std::to_string(profile["inventory"].size()));
        if (stack > 1)
            thing.set("quantity", std::min(stack, count - given));
        profile.add("inventory", thing);
    }
}

Value craftsman::carry_out(const Value& profile, std::string_view action, const Value& payload) {
    static game all{game_settings{}};
    static character who;
    for (const auto area : AREAS)
        for (const Command& command : area())
            if (command.action == action) {
                turn now{profile, payload, NOW, all, who, profile};
                const Refusal refused = command.run(now);
                return refused ? Value(refused) : now.profile;
            }
    return "no such command";
}
