/*
 * Draws two plates above the screen: a countdown to the reset of the character, with a button to
 * call it off, and a notice while an administrator edits it. section() decides whether the account
 * calls for either, show() takes over the state and works out `_due` by the program's clock, and
 * update() redraws the countdown as time passes. The press, the failure handler and show() share
 * `_asked`, which keeps the button off while a cancellation is under way.
 */
#include "Systems/Online/account_banner.h"

#include <cmath>

#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Platform/Interface/scaled.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/social_service.h"
#include "Systems/UI/floating_panel.h"
#include "Systems/UI/middle_plate.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 60;
constexpr double FROM_TOP = 108, ON_PHONE = 1.3;
constexpr Colour WARNING = rgb(0xff5a4a);
constexpr Colour AMBER = rgb(0xf0c674);
// Pages number their requests from 1.
constexpr int REQUEST = -1;

}

account_banner::account_banner() : Layer(NUMBER) {
    set_name("AccountBanner");
    set_pointer(Pointer::ignores);
    // Updates stay on, because the time left and the open page change without a call of show().
    set_updating(true);
}

// Either reason is enough to return the account; with neither the result is a null value.
Value account_banner::section(const Value& snapshot) {
    const Value& account = snapshot["account"];
    return account["reset_at"].real() > 0 || account["admin_edit"].boolean() ? account : Value();
}

void account_banner::assemble() {
    auto* scaled = add<Scaled>(safe_layout::phone() ? ON_PHONE : 1);
    // Like the layer and the column, this lets the pointer through, so the free space around the
    // plates doesn't block what lies beneath.
    scaled->set_pointer(Pointer::ignores);
    scaled->fill_parent({0, FROM_TOP, 0, FROM_TOP});
    auto* plates = scaled->add<Column>();
    plates->set_pointer(Pointer::ignores);
    const auto plate = [plates](Held<Panel> made, const char* name) {
        Panel* panel = plates->add(std::move(made));
        panel->set_name(name);
        panel->set_style(FieldTheme::plaque(12));
        floating_panel::attach(*panel);
        return panel;
    };
    _reset = plate(make<middle_plate>(), "ResetBanner");
    _reset->set_fill(Fill::center, Fill::start);
    auto* row = _reset->add<Row>();
    row->set_align(Fill::center);
    _countdown = row->add(FieldTheme::label("", 24, WARNING));
    _countdown->set_name("ResetCountdown");
    _cancel = row->add<soft_button>("Отменить сброс");
    _cancel->set_name("ResetCancel");
    FieldTheme::primary(*_cancel);
    _cancel->pressed.connect(this, &account_banner::_cancel_reset);

    // Nothing moves until the administrator is done: it may lie in the very middle.
    _edit = plate(make<Panel>(), "AdminEditBanner");
    _edit->set_fill(Fill::center, Fill::center);
    _edit->set_stretch(0, 1);
    auto* texts = _edit->add<Column>();
    texts->set_gap(4);
    texts->add(FieldTheme::label("Вас редактирует Администратор!", 24, AMBER))->set_align(Align::center);
    texts->add(FieldTheme::label("Движение и действия вернутся, когда он сохранит изменения.", 20, FieldTheme::MUTED))
        ->set_align(Align::center);
    // Reacts to REQUEST alone; otherwise the failure of a page's request would switch the button
    // on again while the cancellation is still under way.
    if (auth_service* session = screen->account_service)
        session->account_failed.connect(this, [this](const request_failure& failure) {
            if (failure.request == REQUEST)
                _asked = false;
        });
}

void account_banner::show(const Value& section) {
    const double at = section["reset_at"].real();
    _resets = at > 0;
    // He may be reset again, and is asked again.
    _asked = _asked && _resets;
    _edit->set_visible(section["admin_edit"].boolean());
    // The section is just the account, so the server's time comes from the whole snapshot. With a
    // reset at 1090, server time 1000 and a clock at 40, `_due` is 130.
    _due = Clock::now() + at - service->snapshot()["server_time"].real();
    update(0);
}

void account_banner::update(double) {
    // The account's own page says all of it itself.
    _reset->set_visible(_resets && !dynamic_cast<const profile_view*>(screen->page()));
    // Clamped at zero and rounded up: 89.2 seconds become 90, shown as 01:30, and 0 means that the
    // time is up. At 0 the reset is announced even if a cancellation was asked for.
    const int left = static_cast<int>(std::ceil(std::max(0.0, _due - Clock::now())));
    _countdown->set_text(left == 0 ? "Персонаж сбрасывается…"
                         : _asked  ? "Отменяем сброс…"
                                  : worded("Сброс персонажа через %02d:%02d", left / 60, left % 60));
    _cancel->set_enabled(left > 0 && !_asked);
}

void account_banner::_cancel_reset() {
    // `_asked` takes the result of the call, so a request that was turned down at once leaves the
    // button usable. Without the service a press does nothing.
    if (auth_service* session = screen->account_service)
        _asked = session->request_account(Value::record({{"action", "cancel_reset"}, {"request_id", random_hex(16)}}),
                                          REQUEST);
}
