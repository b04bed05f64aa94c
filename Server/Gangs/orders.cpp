// How a gang is led: its announcement, who may do what, the tax, the look of its hall. And its chat.
#include <algorithm>
#include <functional>

#include "Data/Models/checks.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/text.h"
#include "Server/Gangs/gang_actions.h"
#include "Server/Social/bots.h"
#include "Server/Social/social.h"
#include "Server/Social/talk.h"

namespace {

constexpr double BETWEEN_LINES = 2;

// --- Words

const char* announce(gang_turn& now) {
    const std::string text(text::trim(now.payload["text"].view()));
    if (!now.payload["text"].is_text() || (!text.empty() && !social::is_writing(text, social_limits::GANG_LINE)))
        return "invalid_message";
    now.gang.set("motd", text);
    return nullptr;
}

const char* speak(gang_turn& now) {
    const std::string text(text::trim(now.payload["text"].view()));
    if (!social::is_writing(text, social_limits::GANG_LINE))
        return "invalid_message";
    if (now.now - now.me()["said"].real() < BETWEEN_LINES)
        return "too_many_requests";
    now.gang.set({"members", gang_record::place(now.gang, now.who.id), "said"}, now.now);
    gang_record::say(now.gang, now.name(), text);
    if (!bots::is_one(now.who.id))
        talk::answer_in_gang(now.all, now.who, text);
    return nullptr;
}

// --- Rights and tax

// The player's table holds all ranks, and he changes only those below his own. `is_sound` tells of a new row.
const char* change_rows(const gang_turn& now, Value& rows, const Value& wanted,
                        const std::function<bool(const Value& row)>& is_sound) {
    const int64_t own = gang_record::height(now.rank());
    for (const Entry& row : wanted.entries()) {
        if (row.value == rows[row.name()])
            continue;
        // What the boss pays is his own affair; all else he may do anyway.
        const int64_t height = gang_record::height(row.name());
        if (height < 0 || (height <= own && own > 0) || !rows.has(row.name()))
            return "gang_rank_too_high";
        if (!is_sound(row.value))
            return "gang_no_right";
        rows.set(row.name(), row.value);
    }
    return nullptr;
}

bool are_rights(const Value& rights) {
    const Value& known = gang_model::rules()["permissions"];
    return checks::known_once(rights, [&](std::string_view right) {
        return std::ranges::any_of(known.items(), [&](const Value& row) { return row["id"].view() == right; });
    });
}

bool are_limits(const Value& limits) {
    return limits.size() == 2 && checks::is_money(limits["money"]) && checks::is_money(limits["items"]);
}

const char* set_rights(gang_turn& now) {
    Value rights = now.gang["rights"], limits = now.gang["limits"];
    if (const char* refused = change_rows(now, rights, now.payload["rights"], are_rights))
        return refused;
    if (const char* refused = change_rows(now, limits, now.payload["limits"], are_limits))
        return refused;
    now.gang.set("rights", rights);
    now.gang.set("limits", limits);
    return nullptr;
}

const char* set_tax(gang_turn& now) {
    const Value &rules = gang_model::rules()["tax"], &period = now.payload["period"];
    Value tax = now.gang["tax"], amounts = tax["amounts"];
    const bool is_new = period != tax["period"];
    if (is_new && (gang_record::height(now.rank()) != 0 || !period.is_whole() || !rules["periods"].contains(period)))
        return "gang_no_right";
    if (const char* refused = change_rows(now, amounts, now.payload["amounts"], [&](const Value& amount) {
            return amount.is_whole(0, rules["max_amount"].whole());
        }))
        return refused;
    tax.set("amounts", amounts);
    if (is_new) {
        const int64_t days = period.whole();
        tax.set("period", days);
        tax.set("next_at", days > 0 ? now.now + static_cast<double>(days) * gang_record::DAY : 0.0);
    }
    if (tax != now.gang["tax"])
        gang_record::note(now.gang, std::string(now.name()) + " меняет налог. Считайте сами, но молча.", now.now);
    now.gang.set("tax", tax);
    return nullptr;
}

// --- The hall

const char* set_look(gang_turn& now) {
    const Value look = now.payload["look"];
    if (gang_record::height(now.rank()) != 0)
        return "gang_look_boss";
    if (!look.is_text() || (!look.view().empty() && !now.gang["looks"].contains(look)))
        return "gang_look_not_owned";
    if (look == now.gang["look"])
        return nullptr;
    if (now.gang["look_next"].real() > now.now)
        return "gang_look_wait";
    now.gang.set("look", look);
    now.gang.set("look_next", now.now + gang_model::rules()["hall_look_pause"].real());
    gang_record::note(now.gang,
                      "Логово теперь — «" + gang_model::hall_look(look.view())["name"].text() + "». Тапочки те же.",
                      now.now);
    return nullptr;
}

}

GangActions order_actions() {
    static const GangAction TABLE[] = {
        {"gang_motd", announce, {"invalid_message"}, "motd"},
        {"gang_chat", speak, {"invalid_message", "too_many_requests"}},
        {"gang_rights", set_rights, {"gang_rank_too_high", "gang_no_right"}, "rights"},
        {"gang_tax", set_tax, {"gang_rank_too_high", "gang_no_right"}, "tax"},
        {"gang_look", set_look, {"gang_look_boss", "gang_look_not_owned", "gang_look_wait"}},
    };
    return TABLE;
}
