/*
 * Keeps the state of one mailed code for one command. After ask(), the done signal of the request
 * makes _take() store the server's answer and show the field; from then on attach() adds the
 * request and the digits to the owner's command. The code is dropped when that command succeeds,
 * when it is refused for a reason that ends the code, or when the owner calls drop().
 */
#include "Systems/Menu/Account/mailed_code.h"

#include <algorithm>

#include "Platform/Core/format.h"
#include "Platform/Interface/scroll.h"
#include "Systems/Menu/Account/account_panel.h"
#include "Systems/Menu/main.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int LENGTH = 6;
// With these the code is worth nothing any more, and only a new one helps.
constexpr std::string_view DEAD[] = {"code_expired", "code_attempts", "code_invalid"};

}

mailed_code::mailed_code(profile_view& page, std::string purpose) : _page(page), _purpose(std::move(purpose)) {
    set_name("Code_" + _purpose);
    set_gap(4);
    set_visible(false);
    add(FieldTheme::label("Код из письма", 18, FieldTheme::GOLD));
    _digits = add(plain_field("6 цифр", LENGTH));
    _digits->set_name("Digits_" + _purpose);
    _digits->set_keyboard(KeyboardKind::number);
    // A page may hold several of these, and all of them hear that a code was requested; _take()
    // sorts out whose it is.
    page.done.connect(this, [this](const std::string& action) {
        if (action == "request_code")
            _take();
        else if (action == _purpose)
            drop();
    });
    page.refused.connect(this, [this](const std::string& action, const std::string& reason) {
        // Other refusals leave the code and its digits in place, so the player can correct them
        // and send again.
        if (action == _purpose && std::ranges::find(DEAD, reason) != std::end(DEAD))
            drop();
    });
}

// False has two meanings: no code is required, or one is already coming. A caller tells them apart
// by what attach() returns.
bool mailed_code::needed() const {
    return _page.account()["codes_required"].boolean() && !is_coming();
}

void mailed_code::ask(Value fields) {
    fields.set("purpose", _purpose);
    _page.send("request_code", fields);
}

bool mailed_code::attach(Value& fields) const {
    if (!is_coming())
        return false;
    fields.set("code_request", _coming["request"]);
    fields.set("code", _digits->text());
    return true;
}

void mailed_code::drop() {
    _coming = {};
    _digits->set_text("");
    set_visible(false);
}

void mailed_code::_take() {
    const Value code = _page.service ? _page.service->account_code() : Value();
    // Without a service the value is empty. An answer for another purpose leaves this field as it
    // was.
    if (code["purpose"].view() != _purpose)
        return;
    _coming = code;
    // Digits typed for an earlier code don't belong to the new request.
    _digits->set_text("");
    set_visible(true);
    const std::string letters = main::letter_box();
    _page.say(worded("Код отправлен на %s. Он действует 10 минут. Введите его и нажмите кнопку ещё раз.",
                     code["email"].text()) +
              (letters.empty() ? "" : " " + letters));
    // The field has just become visible and may lie outside the scrolled part; without a Scroll
    // above there is nothing to move.
    if (auto* list = above<Scroll>())
        list->show(this);
}
