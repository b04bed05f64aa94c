// Where the arena's tokens go: gear that belongs to its buyer for good, and supplies.
#include "Data/Models/adventure_model.h"
#include "Data/Models/arena_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/rows.h"
#include "Server/Arena/duels.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/letters.h"
#include "Server/Social/social.h"

namespace {

struct Goods {
    Value things = Value::list();
    int64_t price = 0;
    const char* refused = nullptr;
};

Goods gear(const Value& profile, const Value& set, std::string_view piece, int64_t peak) {
    for (const Value& one : set["pieces"].items())
        if (one[0].view() == piece) {
            const char* refused = arena_model::refuses(set, profile["level"].whole(1), peak);
            if (!refused && arena_model::owns(profile, piece))
                refused = "arena_gear_owned";
            return {backpack::fresh(profile, piece, 1), one[1].whole(), refused};
        }
    return {{}, 0, "not_available"};
}

Goods goods(const Value& profile, std::string_view target, int64_t peak) {
    if (const Value set = arena_model::set_of(target); !set.is_null())
        return gear(profile, set, target, peak);
    const Value supply = rows::find(arena_model::rules()["shop"], "id", target);
    if (supply.is_null())
        return {{}, 0, "not_available"};
    Goods bought{Value::list(), supply["price"].whole()};
    for (const Value& item : supply["items"].items())
        for (const Value& thing : backpack::fresh(profile, item[0].view(), item[1].whole(1)).items())
            bought.things.add(thing);
    return bought;
}

const char* buy(social_turn& now) {
    Value profile = characters::present(now.who, now.all.now());
    // Nobody changes before somebody else's eyes.
    if (adventure_model::locked(profile) || duels::active(now.all, now.who.id) ||
        profile["travel"]["map_id"] == gang_model::rules()["hq"]["lands"])
        return "arena_shop_shut";
    const Goods bought = goods(profile, now.target, now.who.state["arena"]["peak"].whole());
    if (bought.refused)
        return bought.refused;
    // A piece that waits in the mail is his, too.
    if (!now.all.kept
             .row("SELECT id FROM letters WHERE character = ? AND claimed = 0 AND instr(item, ?) > 0",
                  {now.who.id, now.target})
             .is_null())
        return "arena_gear_owned";
    const int64_t left = profile["tokens"].whole() - bought.price;
    if (left < 0)
        return "arena_no_tokens";
    profile.set("tokens", left);
    const bool fits = backpack::take_in(profile, bought.things);
    if (!now.all.people.put(now.who, profile))
        return "invalid_profile";
    if (!fits)
        letters::send(now.all, now.who.id,
                      letter{.subject = "Лавка Арены",
                             .body = "Рюкзак был полон. Вещи целы, коробка почти.",
                             .things = bought.things,
                             .sender = letters::POST});
    now.reply.set("inventory_changed", true);
    return nullptr;
}

}

SocialCommands arena_shop_actions() {
    static const SocialCommand TABLE[] = {
        {"arena_buy",
         buy,
         {"arena_shop_shut", "arena_no_tokens", "arena_gear_level", "arena_gear_rank", "arena_gear_owned",
          "not_available", "invalid_profile"}},
    };
    return TABLE;
}
