#include "Server/Accounts/promocodes.h"

#include <algorithm>

#include "Data/Models/checks.h"
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Server/Arena/duels.h"
#include "Server/Inventory/backpack.h"
#include "Server/Social/trades.h"

namespace {

constexpr int SHOWN = 20;
// Things that wait for room in the backpack.
constexpr size_t LONGEST_QUEUE = 100;

const Value& definitions() {
    static const Value codes = json::read(packaged::text("Data/Server/promocodes.json")).value_or(Value())["codes"];
    return codes;
}

bool is_code(std::string_view text) {
    const size_t length = text::length(text);
    return length >= 3 && length <= 40 && std::ranges::all_of(text::characters(text), [](char32_t c) {
               return text::is_letter(c) || text::is_numeric(c) || c == U'-' || c == U'_';
           });
}

}

answer promocodes::redeem(game& all, const call& request, character& who) {
    const std::string code = text::upper(text::trim(request.body["code"].view()));
    if (!is_code(code))
        return refusal("invalid_promocode");
    const Value row = rows::find(definitions(), "code", code);
    if (row.is_null())
        return refusal("promocode_missing");
    if (row["disabled"].boolean())
        return refusal("promocode_disabled");
    if (!all.kept.row("SELECT at FROM promocodes WHERE account = ? AND code = ?", {request.account, code}).is_null())
        return {200, Value::record({{"promo", Value::record({{"already", true}})}})};
    if (row.has("until") && all.now() > row["until"].real())
        return refusal("promocode_expired");
    if (row.has("limit") &&
        all.kept.row("SELECT count(*) AS count FROM promocodes WHERE code = ?", {code})["count"].whole() >=
            row["limit"].whole())
        return refusal("promocode_limit");
    Value profile = characters::present(who, all.now());
    if (duels::active(all, who.id))
        return refusal("battle_active");
    if (trades::active(all, who.id))
        return refusal("trade_active");
    if (profile["workshop"]["pending"].size() >= LONGEST_QUEUE)
        return refusal("reward_queue_full");
    for (const char* money : {"rubles", "zps"}) {
        const int64_t sum = profile[money].whole() + row[money].whole();
        if (sum > checks::MOST_MONEY)
            return refusal("currency_limit");
        profile.set(money, sum);
    }
    for (const Entry& item : row["items"].entries())
        backpack::deliver(profile, item.name(), item.value.whole());
    if (!all.people.put(who, profile))
        return unsound_profile();
    all.kept.change("INSERT INTO promocodes (account, code, at) VALUES (?, ?, ?)", {request.account, code, all.now()});
    return {200, Value::record({{"promo", Value::record({{"already", false}})}, {"profile", true}})};
}

Value promocodes::used(game& all, int64_t account) {
    Value used = Value::list();
    for (const Value& row :
         all.kept.rows("SELECT code FROM promocodes WHERE account = ? ORDER BY at DESC LIMIT ?", {account, SHOWN})
             .items())
        used.add(Value::record(
            {{"code", row["code"]}, {"reward_text", rows::find(definitions(), "code", row["code"])["reward_text"]}}));
    return used;
}
