#include "Data/Models/black_market_model.h"

#include <algorithm>

#include "Data/Models/bank_model.h"
#include "Data/Models/checks.h"
#include "Data/Models/game_data.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/rows.h"

namespace {

// 32 hexadecimal digits of either case; old receipts may begin with a sign.
bool is_nonce(const Value& value) {
    const std::string_view nonce = value.view();
    if (nonce.size() != 32)
        return false;
    const size_t start = nonce[0] == '+' || nonce[0] == '-' ? 1 : 0;
    return nonce.find_first_not_of("0123456789abcdefABCDEF", start) == std::string_view::npos;
}

bool valid_receipt(const Value& receipt, const Value& revision) {
    if (!receipt.is_record() || receipt.size() < 5 || receipt.size() > 6)
        return false;
    if (receipt.has("delivery") && receipt["delivery"] != "inventory" && receipt["delivery"] != "mail")
        return false;
    return is_nonce(receipt["nonce"]) && receipt["revision"].is_whole() && receipt["revision"] == revision &&
           revision.whole() > 0 && receipt["offer"].is_text() &&
           !black_market_model::offer(receipt["offer"].view()).empty() &&
           receipt["price"].is_whole(1, checks::MOST_MONEY) && checks::is_time(receipt["purchased_at"]);
}

// Carried, worn or at the bank.
bool owns(const Value& profile, const Value& id) {
    const auto is_it = [&id](const Value& item) { return item["definition_id"] == id; };
    for (const Value& items : {profile["inventory"], bank_model::state(profile)["items"]})
        for (const Value& item : items.items())
            if (is_it(item))
                return true;
    for (const Entry& slot : profile["equipment"].entries())
        if (is_it(slot.value))
            return true;
    return false;
}

}

const Value& black_market_model::data() {
    static const Value& parsed = game_data::parsed("black_market.json");
    return parsed;
}

Value black_market_model::state(const Value& profile) {
    static const Value untouched = Value::record({{"revision", 0}, {"last", nullptr}});
    return checks::given(profile, "black_market", untouched);
}

Value black_market_model::offer(std::string_view id) {
    return rows::find(data()["offers"], "id", id);
}

const char* black_market_model::purchase_refusal(const Value& profile, const Value& offer) {
    if (profile["level"].whole(1) < offer["level"].whole())
        return "market_level";
    if (offer.has("pet") && pet_model::state(profile)["owned"].contains(offer["pet"]))
        return "pet_owned";
    for (const Value& item : offer["items"].items())
        if (item_catalog::peek(item[0].view())["category"].view() == "transport" && owns(profile, item[0]))
            return "market_owned";
    if (offer.has("gang_look")) {
        const Value gang = gang_model::membership(profile);
        if (gang.empty())
            return "gang_not_member";
        if (gang["looks"].contains(offer["gang_look"]))
            return "gang_look_owned";
        if (gang["rank"].view() != "boss")
            return "gang_look_boss";
    }
    return profile["zps"].whole() < offer["price"].whole() ? "insufficient_zps" : nullptr;
}

bool black_market_model::valid(const Value& profile) {
    if (!checks::is_money(checks::given(profile, "zps", 0)) ||
        !checks::is_time(checks::given(profile, "premium_until", 0)))
        return false;
    const Value market = state(profile);
    const Value& revision = market["revision"];
    if (!market.is_record() || market.size() != 2 || !checks::is_revision(revision) || !market.has("last"))
        return false;
    if (market["last"].is_null())
        return revision.whole() == 0;
    return valid_receipt(market["last"], revision);
}
