// What the game tells by itself: toasts, new levels, achievements, hints, readings and counters.
#include "Data/Models/achievement_model.h"
#include "Platform/Interface/flow.h"
#include "Systems/Character/achievement_card.h"
#include "Systems/UI/event_toasts.h"
#include "Systems/UI/fps_counter.h"
#include "Systems/UI/level_up.h"
#include "Systems/UI/ping_counter.h"
#include "Systems/UI/premium_info.h"
#include "Systems/UI/survival_hud.h"
#include "Systems/UI/ui_theme.h"
#include "Tools/gallery/page.h"

using namespace FieldTheme;

namespace {

constexpr const char* LONG_TEXT =
    "Сервер не ответил на последние сообщения. Они сохранены и будут отправлены ещё раз, как только связь вернётся. "
    "Группа видит вас на прежнем месте; обмен остановлен, вещи остались у своих хозяев. Если связи не будет дольше "
    "пяти минут, персонаж уйдёт к ближайшему костру и подождёт там. Проверьте антенну, отойдите от аномалии и не "
    "стойте под проводами: они всё ещё под напряжением, хотя станция не работает с ноября.";

// The text is a list of pieces so that each mark can have its own tone; the line break between the
// two goals is part of a piece.
profile_news::Item quest_item() {
    return {"Задание «Пепельная почта»",
            {{"✓", profile_news::DONE}, {" Письмо без адреса · 1/1\n"}, {"?", profile_news::OPEN}, {" Посетить · 0/1"}},
            "✓"};
}

// Makes the panel directly, without the queue of event_toasts, so it stays on the page to be
// looked at. The width is at least 520, while the height is left to the text.
void show_toast(Control& parent, const profile_news::Item& item, const std::vector<toast_action>& actions = {},
                bool on_paper = false) {
    auto* toast = parent.add<toast_panel>(on_paper);
    toast->set_least(520, 0);
    toast->set_fill(Fill::start, Fill::start);
    toast->show(item, actions);
}

// The state after an event, with level 11 and two achievements. The openers below hand it to
// observe() together with an earlier state.
Value veteran() {
    return Value::record(
        {{"level", 11},
         {"achievements", Value::record({{"earned", Value::record({{"kills_1", 1}, {"criticals_2", 1}})}})}});
}

// Health and stamina are current values, and their maxima are in stats: health 57 is thus 57 of
// 120, not 57 percent.
Value hero(double health, double stamina, double hunger, double thirst) {
    return Value::record({{"health", health},
                          {"stamina", stamina},
                          {"stats", Value::record({{"health", 120}, {"stamina", 100}})},
                          {"needs", Value::record({{"hunger", hunger}, {"thirst", thirst}})}});
}

}

void show_toasts(Column& page) {
    auto* toasts = page.add<event_toasts>();
    // The three arrive in one go, so the opener shows how the queue deals with several at once,
    // the last of them with actions.
    add_opener(page, "Очередь", [toasts] {
        toasts->push("Еда готова", "Готовая еда ×2 добавлена в рюкзак.", "✓");
        toasts->push("Лагерь разбит", "На карте появилась точка лагеря. Войдите в его круг, чтобы разжечь костёр.",
                     "⌖");
        toasts->push_actions("Приглашение", "Волк_07 зовёт вас в группу.", {{"Принять", [] {}}, {"Отказать", [] {}}});
    });
    auto* flow = page.add<Flow>();
    flow->set_gaps(20, 20);
    show_toast(*flow, quest_item());
    show_toast(*flow, {"Приглашение", {{"Волк_07 зовёт вас в группу."}}, "!"},
               {{"Принять", [] {}, "F1"}, {"Отказать", [] {}, "F2"}});
    show_toast(*flow, {"Связь сектора", {{LONG_TEXT}}, "!"});
    show_toast(*flow, {"Мировой босс повержен", {{"Мировой босс «Колос» был убит игроком «Старый_Лесник»."}}, "★"});
    // The same quest as in the first panel, now on paper, so the two looks can be compared with
    // equal text.
    show_toast(*flow, quest_item(), {}, true);
}

void show_levels(Column& page) {
    auto* toasts = page.add<event_toasts>();
    add_opener(page, "Новый уровень и два достижения", [toasts] {
        // observe() gets the state before and the state after. The level goes from 10 to 11 and
        // the earlier record has no achievements, so both earned ones are new as well.
        toasts->observe(Value::record({{"level", 10}}), veteran());
    });
}

void show_achievements(Column& page) {
    auto* toasts = page.add<event_toasts>();
    // The level is 11 on both sides here, so only the two achievements are news.
    add_opener(page, "Два достижения", [toasts] { toasts->observe(Value::record({{"level", 11}}), veteran()); });
    auto* cards = page.add<Flow>();
    for (const bool earned : {true, false}) {
        auto card = make<achievement_card>();
        card->entry = achievement_model::card("kills_3");
        // The second card uses veteran(), who has earned kills_1 and criticals_2 but not kills_3:
        // it shows an unearned card for a player with other achievements, not for an empty
        // profile.
        card->profile =
            earned ? Value::record({{"achievements", Value::record({{"earned", Value::record({{"kills_3", 1}})}})}})
                   : veteran();
        card->set_fill(Fill::start, Fill::start);
        cards->add(std::move(card));
    }
}

void show_vitals(Column& page) {
    for (const Size size : {Size{440, 32}, {660, 48}, {300, 32}, {220, 24}}) {
        auto* strip = section(page, worded("%d × %d", size.x, size.y))->add<Flow>();
        strip->set_gaps(24, 24);
        // Full, middling and nearly spent: the last has 1 health and a hunger of exactly 0, the
        // lower end of the scale.
        for (const Value& profile : {hero(120, 100, 100, 100), hero(57, 40, 62, 31), hero(1, 3, 0, 12)}) {
            auto* vitals = strip->add<survival_hud>();
            vitals->set_least(size);
            vitals->update_profile(profile);
        }
    }
    auto* meal = section(page, "Поел, попил, перевязался");
    meal->add(spacer(24));
    auto* eats = meal->add<survival_hud>();
    eats->set_least(survival_hud::DESIGN);
    eats->set_fill(Fill::start, Fill::start);
    // Two updates in a row: the first gives the strip a state to start from, the second raises
    // health by 35, hunger by 48 and thirst by 25. Stamina stays at 40, so it shows no gain.
    eats->update_profile(hero(57, 40, 12, 31));
    eats->update_profile(hero(92, 40, 60, 56));
}

void show_performance(Column& page) {
    note(page, "Вверху справа: частота кадров и связь с сервером");
    page.add<fps_counter>()->set_visible(true);
    auto* ping = page.add<ping_counter>();
    ping->set_visible(true);
    // Its own updating is switched off, so that the values given by the openers below stay on
    // show.
    ping->set_updating(false);
    // -1 stands for no answer at all; the other openers give real delays, and the one for losses a
    // second number above 0.
    add_opener(page, "Нет связи", [ping] { ping->show(-1, 0); });
    add_opener(page, "Хорошая", [ping] { ping->show(47, 0); });
    add_opener(page, "Потери", [ping] { ping->show(250, 3); });
    add_opener(page, "Медленная", [ping] { ping->show(126, 0); });
}

void show_hints(Column& page) {
    auto* short_one = page.add<soft_button>("Короткая подсказка");
    short_one->set_tooltip("Уровень 12");
    auto* long_one = page.add<soft_button>("Длинная подсказка");
    long_one->set_tooltip(LONG_TEXT);
    // Nobody hovers over a button while pictures are drawn, so the pointer event is posted here.
    // It is deferred because the button has a place in the window only after layout; its centre is
    // where the event goes.
    if (gallery_poses())
        long_one->defer([long_one] {
            Event event;
            event.place = long_one->window_area().center();
            WindowSurface::current()->window().post(event);
        });
}

void show_premium(Column& page) {
    auto* name = page.add(label("Старый Лесник", 28, GOLD));
    add_opener(page, "Пропуск", [&page, name] {
        // 259261 s remain from updated_at to premium_until: 3 days, 1 minute and 1 second. The
        // panel is made anew on each press, so the page and the name label must still be there by
        // then.
        page.add<premium_info>(Value::record({{"travel", Value::record({{"updated_at", 1000}})},
                                              {"premium_until", 1000 + 3 * 86400 + 61}}),
                               name);
    });
}
