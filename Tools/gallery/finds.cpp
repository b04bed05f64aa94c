// What was found in the field: loot, and the cross of a fallen player.
#include "Data/Models/starter_profile.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Systems/Retro/Windows/loot_window.h"
#include "Systems/Retro/Windows/pvp_cross.h"
#include "Tools/gallery/page.h"

namespace {

// Used for lists and objects alike; text that does not parse gives a default Value.
Value loot(const char* rows) {
    return json::read(rows).value_or(Value());
}

}

std::vector<GalleryScreen> find_screens() {
    // The returned function keeps the two bare pointers, not copies of the text. That holds
    // because the callers below pass string literals, which live as long as the program; a pointer
    // into a temporary string would dangle by the time the screen opens. The profile and its time
    // are made on opening, not when the list is built.
    const auto finds = [](const char* rows, const char* from) {
        return [rows, from](Control& window) {
            window.add<loot_window>(starter_profile::make("gallery", "Путник", Clock::now()), loot(rows), from)
                ->fill_parent(24);
        };
    };
    return {{"loot", "Добыча",
             finds(R"([{"id": "beken_backpack", "count": 1, "source": "quest"},
                       {"id": "baked_potato", "count": 3}, {"id": "ammo_rifle", "count": 42}, {"id": "sks", "count": 1,
                        "condition": 61}, {"id": "bandage", "count": 2, "source": "pet"}])",
                   "Мародёр")},
            {"loot_empty", "Пустая добыча", finds("[]", "")},
            {"cross", "Крест павшего", [](Control& window) {
                 Value profile = starter_profile::make("gallery", "Путник", Clock::now());
                 // The top level here is an object whose own "loot" list holds the fallen player.
                 profile.set("pvp", loot(R"({"loot": [{"id": "fallen", "name": "Сиплый", "until": 90, "items": [
                     {"instance_id": "1", "definition_id": "pm", "condition": 80},
                     {"instance_id": "2", "definition_id": "bandage", "quantity": 4}]}]})"));
                 auto cross = make<pvp_cross>();
                 cross->profile = std::move(profile);
                 // Must equal the "id" in the JSON above, as this is what ties the cross to its
                 // entry in the profile. Both are set before the cross is moved into the window.
                 cross->corpse_id = "fallen";
                 window.add(std::move(cross));
             }}};
}
