/*
 * Lets the player turn PVP on and off, with the account as the one source of the mode. A toggle
 * doesn't change the switch by itself: it is set back, and a command goes to the server, after a
 * warning when turning on and after a check of the lock when turning off. The switch, the state
 * line and its colour then follow the account on refreshed.
 */
#include "Systems/Menu/Account/pvp_switch.h"

#include "Platform/Core/format.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Menu/profile_view.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr Colour RED = rgb(0xe2775c);
constexpr const char* RISKS[] = {
    "• Другие игроки с включённым PVP смогут стрелять в вас, бить и бросать гранаты — и убить.",
    "• Убийца 60 секунд может обыскать ваш крест и забрать всё, что было при вас, вместе с надетой экипировкой. "
    "Квестовые вещи и транспорт останутся у вас.",
    "• Возродиться можно только через 1 минуту — с тем, что убийца не забрал. Деньги не теряются никогда.",
    "• Выключить PVP можно не раньше чем через 5 минут после включения и через 2 минуты после последнего боя с "
    "игроком. Выход из игры во время такого боя не спасает: персонаж ещё 2 минуты остаётся в мире.",
    "• В мирных посёлках и больницах игроки не наносят урона, а на Хищных землях стреляют во всех, и без PVP. Над вами "
    "будет виден маленький красный череп.",
};

}

// On a phone the heading and the long explanation are left out, and the switch's own caption names
// the mode.
pvp_switch::pvp_switch(profile_view& page) : account_panel(page, safe_layout::phone() ? "" : "РЕЖИМ PVP") {
    set_name("PvpMode");
    _switch = body->add<Switch>("Режим PVP");
    _switch->set_name("PvpToggle");
    _switch->set_box_at_end(true);
    _switch->set_align(Align::left);
    _switch->set_least(0, 52);
    _switch->toggled.connect(this, &pvp_switch::_turn);
    _state = add_text(*body, "", FieldTheme::TEXT);
    _state->set_name("PvpState");
    if (!safe_layout::phone())
        add_text(*body,
                 "По умолчанию вы в PVE: другие игроки не могут нанести вам урон. В PVP вас могут убить и обыскать "
                 "игроки, у которых тоже включён PVP. Исключение — Хищные земли банд: там стреляют во всех.",
                 FieldTheme::MUTED);
    page.done.connect(this, [this, &page](const std::string& action) {
        if (action == "pvp_mode")
            page.say(_is_on() ? "Режим PVP включён. Будьте осторожны." : "Режим PVP выключен. Вы снова в PVE.");
    });
    page.refreshed.connect(this, &pvp_switch::_refresh);
}

bool pvp_switch::_is_on() const {
    return page.account()["pvp"]["enabled"].boolean();
}

// Gets the position the player asked for, which is compared with the account's mode; nothing is
// sent while the page is busy, without an account, or when both agree.
void pvp_switch::_turn(bool on) {
    // It moves when the server has agreed.
    _switch->set_on(_is_on());
    if (page.busy() || page.account().empty() || on == _is_on())
        return;
    // The seconds left until it may be turned off. With 125 left the player reads 02:05 and
    // nothing is sent; at zero or below the command goes out. Turning on ignores the lock.
    const int locked = page.seconds_until(page.account()["pvp"]["off_at"]);
    if (on)
        _warn();
    else if (locked > 0)
        page.show_error(worded("Выключить PVP можно через %02d:%02d.", locked / 60, locked % 60));
    else
        page.send("pvp_mode", Value::record({{"enabled", false}}));
}

void pvp_switch::_warn() {
    // The dialog is made at the first need and then kept, so its texts and its handler are added
    // once; connecting at each popup would send the command several times.
    if (!_risks) {
        _risks = page.add<detail_dialog>();
        _risks->set_name("PvpRiskDialog");
        _risks->ok->set_text("Включить PVP");
        for (const char* risk : RISKS)
            concept_layout::text(*_risks->body, risk, 20);
        _risks->confirmed.connect(this, [this] {
            // The mode may have changed while the dialog stood open, so it is looked at again
            // before sending.
            if (!_is_on())
                page.send("pvp_mode", Value::record({{"enabled", true}}));
        });
    }
    _risks->popup("ВКЛЮЧИТЬ РЕЖИМ PVP?", 560, 620);
}

void pvp_switch::_refresh() {
    const Value& pvp = page.account()["pvp"];
    const int dead = page.seconds_until(pvp["respawn_at"]), locked = page.seconds_until(pvp["off_at"]);
    _switch->set_on(_is_on());
    page.offer(*_switch, !page.account().empty());
    _state->override("font_color", chrome_palette::color(_is_on() ? RED : FieldTheme::GREEN));
    // The first condition that fits wins: with 30 seconds to the respawn and 200 on the lock, the
    // respawn alone is shown, and the lock appears when that has run out.
    _state->set_text(!_is_on() ? "Сейчас: PVE — игроки не могут нанести вам урон."
                     : dead > 0 ? worded("Сейчас: PVP. Вы убиты — возрождение через %d с.", dead)
                     : locked > 0 ? worded("Сейчас: PVP. Выключить можно через %02d:%02d.", locked / 60, locked % 60)
                                  : "Сейчас: PVP. Можно выключить.");
}
