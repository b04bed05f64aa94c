/*
 * Redeems codes and lists those already redeemed. The form sends the code and words its answer by
 * the service's result, while the history is written anew from the account on each refreshed
 * signal. The two panels don't know each other: a new code appears in the list once the account
 * holds it and the page refreshes.
 */
#include "Systems/Menu/Account/promo_section.h"

#include "Systems/Landscape/concept_layout.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/Networking/auth_service.h"

namespace {

constexpr int LONGEST_CODE = 40;

}

promo_form::promo_form(profile_view& page) : account_panel(page, "АКТИВИРОВАТЬ ПРОМОКОД") {
    set_name("PromoRedeem");
    add_text(*body,
             "Каждый код можно активировать один раз на аккаунт. Если рюкзак заполнен, предметы дождутся свободного "
             "места.",
             FieldTheme::MUTED);
    soft_line_edit* code = add_field(*body, "Промокод", plain_field("Введите промокод", LONGEST_CODE));
    code->set_name("PromoCode");
    soft_button* redeem = add_button(*body, "Активировать", [&page, code] {
        page.send("redeem_promocode", Value::record({{"code", code->text()}}));
    });
    FieldTheme::primary(*redeem);
    // Submitting the field clicks the button, so both ways go through the one handler above.
    code->submitted.connect(redeem, &soft_button::click);
    page.done.connect(this, [&page](const std::string& action) {
        if (action != "redeem_promocode")
            return;
        // A code redeemed before also ends in done and not in a refusal, so the result has to be
        // asked which of the two it was. Without a service it counts as new.
        const bool already = page.service && page.service->promo_result()["already"].boolean();
        page.say(already ? "Этот промокод уже активирован на вашем аккаунте."
                         : "Промокод активирован. Награда получена; предметы без места ожидают в очереди.");
    });
    page.refreshed.connect(this, [&page, redeem] { page.offer(*redeem, !page.account().empty()); });
}

promo_history::promo_history(profile_view& page) : account_panel(page, "ПОСЛЕДНИЕ АКТИВАЦИИ") {
    set_name("PromoHistory");
    soft_label* history = add_text(*body, "", FieldTheme::TEXT);
    page.refreshed.connect(this, [&page, history] {
        std::string lines;
        for (const Value& promo : page.account()["promos"].items())
            lines += (lines.empty() ? "" : "\n\n") + promo["code"].text() + "\n" + promo["reward_text"].text();
        history->set_text(lines.empty() ? "Пока нет активированных кодов." : lines);
    });
}
