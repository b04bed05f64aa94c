// whole_profile.h
// For tests and measurements: a valid profile by the game's own definitions, with a record of every kind.
#pragma once
#include "Data/Models/battle_pass_model.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/json.h"

inline const Value& whole_profile() {
    static const Value made = [] {
        Value profile = starter_profile::make("c1", "Волк_07", 1.7e9);
        profile.merge(*json::read(R"({
            "medicine_slot": "",
            "zps": 5, "premium_until": 0, "black_market": {"revision": 0, "last": null},
            "casino": {"revision": 0, "next_spin_at": 0, "last": null},
            "remote_repair": {"revision": 0, "last": null},
            "feature_access": {"black_market": true, "battle_pass": false},
            "trade_cooldowns": {"beken/tea": 1700000000.5},
            "vision": {"nvg": "", "flashlight": "", "at": 0, "lease_until": 0, "revision": 0},
            "pets": {"owned": [], "active": "", "revision": 0},
            "reputation": {"schema": 1, "npcs": {"beken": {"met": true, "trade_points": 0, "met_at": 5}}},
            "achievements": {"revision": 1, "earned": {}},
            "radio": {"repaired": [], "job": null, "serial": 0},
            "field_record": {"revision": 1, "entries": [], "counters": {}, "last_encounter": ""},
            "pvp": {"enabled": false},
            "talents": {},
            "bank": {"level": 1, "revision": 0, "items": []},
            "workshop": {"xp_recipes": []}
        })"));
        profile.set("battle_pass", battle_pass_model::state(profile));
        return profile;
    }();
    return made;
}
