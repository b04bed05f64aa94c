#include "Data/Models/command_stages.h"

#include <algorithm>
#include <span>

namespace {

constexpr std::string_view TRAVEL[] = {
    "camp_enter",      "cordon_anomaly",    "cordon_battery", "cordon_capture",   "cordon_cast",
    "cordon_code",     "cordon_corpse",     "cordon_device",  "cordon_drive",     "cordon_ferry",
    "cordon_fire",     "cordon_groundbait", "cordon_guide",   "cordon_hook",      "cordon_interact",
    "cordon_medicine", "cordon_move",       "cordon_press",   "cordon_reel",      "cordon_reload",
    "cordon_retreat",  "cordon_ride",       "cordon_sync",    "cordon_throw",     "cordon_weapon",
    "cordon_zone",     "gang_hq_enter",     "gang_hq_leave",  "gang_lands_enter", "gang_lands_leave",
    "leave",           "pvp_loot",          "place_return",   "shelter_depart",   "shelter_depart_cancel",
    "shelter_enter",   "shelter_leave",
};
constexpr std::string_view ADVENTURE[] = {
    "accept",           "attack",          "bank_deposit",    "bank_upgrade",  "bank_withdraw",  "black_market_buy",
    "campaign_abandon", "campaign_accept", "campaign_choose", "campaign_step", "campaign_track", "campaign_untrack",
    "casino_spin",      "claim",           "finish",          "flee",          "lenka_accept",   "lenka_claim",
    "npc_meet",         "pass_buy",        "pass_claim",      "pet_buy",       "pet_select",     "radio_cancel",
    "radio_finish",     "radio_hold",      "radio_resupply",  "radio_start",   "recover",        "repair",
    "search",           "search_cancel",   "talent_learn",    "talk",
};
constexpr std::string_view WORKSHOP[] = {
    "bench_cut",
    "bench_facet",
    "bench_make",
    "bench_upgrade",
    "cancel",
    "craft_cancel",
    "craft_finish",
    "craft_start",
    "dismantle",
    "food",
    "food_game",
    "food_remove",
    "fuel",
    "ignite",
    "ignite_finish",
    "ignite_hold",
    "pot",
    "pot_remove",
    "profession_abandon",
    "profession_learn",
    "profession_rank",
    "profession_talent",
    "recipe_learn",
    "repair_kit",
    "shelter_bench_upgrade",
    "shelter_craft",
    "shelter_painting",
    "shelter_pet",
    "shelter_place",
    "shelter_place_cancel",
    "shelter_place_finish",
    "shelter_repair",
    "shelter_stash_put",
    "shelter_stash_take",
    "shelter_upgrade",
    "socket_insert",
    "socket_remove",
    "stew",
    "water",
    "water_remove",
    "well_cancel",
    "well_finish",
    "well_start",
};
constexpr std::string_view TRADE[] = {"buy", "sell"};
constexpr std::string_view INVENTORY[] = {"discard", "equip", "name_color", "paint", "refuel", "unequip", "use"};

struct Stage {
    std::string_view name;
    std::span<const std::string_view> commands;
};
constexpr Stage STAGES[] = {
    {"travel", TRAVEL}, {"adventure", ADVENTURE}, {"workshop", WORKSHOP}, {"trade", TRADE}, {"inventory", INVENTORY}};

}

std::string_view command_stages::of(std::string_view command) {
    for (const Stage& stage : STAGES)
        if (std::ranges::find(stage.commands, command) != stage.commands.end())
            return stage.name;
    return {};
}
