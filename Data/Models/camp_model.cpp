#include "Data/Models/camp_model.h"

#include <algorithm>

#include "Data/Models/server_time.h"
#include "Data/Models/workshop_model.h"

namespace {

bool carries(const Value& profile, std::string_view item) {
    return workshop_model::count(profile, item) > 0;
}

template <class Known = std::initializer_list<std::string_view>>
bool is_one_of(std::string_view item, const Known& known) {
    return std::ranges::find(known, item) != known.end();
}

// Of what he carries one thing is laid into a slot that holds so much.
const char* laid(const Value& profile, std::string_view item, size_t there) {
    if (there >= static_cast<size_t>(camp_model::MOST))
        return "slot_full";
    return carries(profile, item) ? nullptr : "materials_missing";
}

const char* fuel_objection(const Value& profile, const Value& camp, double now) {
    const double branch = workshop_model::data()["camp"]["fuel_seconds"].real();
    const bool is_full = camp_model::burning(camp, now)
                             ? camp["burn_end"].real() - now + branch > branch * static_cast<double>(camp_model::MOST)
                             : camp_model::fuel(camp) >= camp_model::MOST;
    return is_full ? "slot_full" : laid(profile, "branches", 0);
}

const char* meat_objection(const Value& profile, const Value& camp, std::string_view meat) {
    const int64_t there = camp["raw"].whole();
    if (there > 0 && camp["raw_id"].text("raw_pork") != meat)
        return "food_mixed";
    return laid(profile, meat, static_cast<size_t>(there));
}

}

bool camp_model::burning(const Value& camp, double now) {
    return camp["phase"] == "burning" && camp["burn_end"].real() > now;
}

int64_t camp_model::seconds_left(const Value& camp, double now) {
    const char* end = camp["phase"] == "burning"    ? "burn_end"
                      : camp["phase"] == "igniting" ? "ignite_end"
                                                    : "expires_at";
    return countdown_seconds(camp[end].real() - now);
}

double camp_model::kindled(const Value& camp, double now) {
    if (camp["phase"] != "igniting")
        return 0;
    return std::clamp((now - camp["ignite_start"].real()) / workshop_model::data()["camp"]["ignite_seconds"].real(3),
                      0.0, 1.0);
}

int64_t camp_model::fuel(const Value& camp) {
    return camp["fuel"].whole();
}

int64_t camp_model::food(const Value& camp) {
    return camp["raw"].whole() + static_cast<int64_t>(camp["stews"].size());
}

int64_t camp_model::water(const Value& camp) {
    return static_cast<int64_t>(camp["water"].size());
}

const char* camp_model::objection(const Value& profile, const Value& camp, std::string_view action,
                                  std::string_view item, double now) {
    const bool has_pot = !camp["cookware"].view().empty(), is_igniting = camp["phase"].view() == "igniting";
    if (is_igniting && is_one_of(action, {"fuel", "pot", "food", "food_game"}))
        return "craft_busy";
    if (!has_pot && is_one_of(action, {"water", "stew"}))
        return "cookware_missing";
    if (action == "fuel")
        return fuel_objection(profile, camp, now);
    if (action == "food" || action == "food_game")
        return meat_objection(profile, camp, action == "food" ? "raw_pork" : "raw_game");
    if (action == "pot") {
        const bool is_pot = is_one_of(item, POTS);
        return has_pot ? "slot_full" : is_pot ? laid(profile, item, 0) : "materials_missing";
    }
    if (action == "pot_remove")
        return camp["water"].empty() && camp["stews"].empty() ? nullptr : "cookware_busy";
    if (action == "water")
        return is_one_of(item, VESSELS) ? laid(profile, item, camp["water"].size()) : "materials_missing";
    if (action == "stew") {
        const bool has_water = carries(profile, "clean_water") || carries(profile, "canteen_clean");
        return has_water && is_one_of(item, MEATS) ? laid(profile, item, camp["stews"].size()) : "materials_missing";
    }
    if (action == "ignite" && fuel(camp) == 0)
        return "fuel_missing";
    return action == "ignite" ? laid(profile, "matches", 0) : nullptr;
}
