#include "Systems/Character/battle_pass_view.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/battle_pass_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Character/pass_rewards.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Trading/black_market_art.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/market_frame.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double DAY = 86400;
constexpr double READING_TIME = 6;
constexpr const char
    *REWARDS_HINT =
        "Верхняя линия — пропуск · Нижняя — бонус PREMIUM. Нажмите награду для состава и "
        "получения. Полный комплект «Линза-Х» — на 50-м уровне.",
    *TASKS_HINT =
        "Выполняйте полевые задания: опыт пропуска начисляется сразу. Новые поручения появятся по "
        "окончании отсчёта.",
    *ABOUT =
        "1000 ЗПС открывают обе линии сезона. Верхние награды выдаются за уровни пропуска; нижние — "
        "дополнительно при действующем PREMIUM аккаунта.\n\n4 задания в день, по 60 опыта за каждое. 100 "
        "опыта за уровень. Набор меняется каждые 7 дней. Прогресс начинается после покупки. Срок сезона "
        "общий: покупка не продлевает его.\n\nФинальная награда — полный комплект «Линза-Х», для персонажа "
        "50-го уровня.";

int64_t most_xp() {
    const Value& season = battle_pass_model::data();
    return season["levels"].whole() * season["xp_per_level"].whole();
}

// "До конца: 12 д. 04:31 · Новые задания: 03:12:45"
std::string countdown(double now) {
    const double start = battle_pass_model::data()["starts_at"].real(), end = battle_pass_model::ends_at();
    if (!battle_pass_model::active(now))
        return start > 0 && now >= end ? "Сезон завершён · открытые награды остаются доступны"
                                       : "Сезон готовится к открытию";
    const double next = std::min(end, start + (std::floor((now - start) / DAY) + 1) * DAY);
    const auto left = static_cast<int64_t>(std::ceil(end - now)), today = static_cast<int64_t>(std::ceil(next - now));
    const std::string tasks = worded("Новые задания: %02d:%02d:%02d", today / 3600, today / 60 % 60, today % 60);
    // Nobody hurries for a day that is years away.
    if (left > 100 * static_cast<int64_t>(DAY))
        return tasks;
    return worded("До конца: %d д. %02d:%02d · ", left / 86400, left / 3600 % 24, left / 60 % 60) + tasks;
}

class task_card : public Panel {
public:
    explicit task_card(const Value& id) : _task(battle_pass_model::task(id.view())) {
        set_style(FieldTheme::header_material(14));
        auto* column = add<Column>();
        column->set_gap(6);
        concept_layout::text(*column, _task["name"].text() + " · +60 опыта", 24, rgb(0x82b4d2));
        concept_layout::text(
            *column, worded("%s · %d %s", _task["description"].text(), _task["target"].whole(), _task["unit"].text()),
            20, rgb(0xb3cbd9));
        _bar = column->add<Progress>();
        _bar->set_least(0, 12);
        _bar->override("background", FieldTheme::meter_track(rgb(0x161814)));
        _bar->override("fill", FieldTheme::box(rgb(0x6398b9), rgb(0, 0), 0, 0));
        _bar->set_range(0, _task["target"].real());
        _count = concept_layout::text(*column, "", 20, FieldTheme::GOLD);
    }

    void show(const Value& dealt) {
        const double done = dealt["progress"].real(), target = _task["target"].real();
        _bar->set_value(done);
        _count->set_text(done >= target ? "ВЫПОЛНЕНО" : worded("%.1f / %d", done, static_cast<int64_t>(target)));
    }

private:
    const Value _task;
    Progress* _bar;
    soft_label* _count;
};

}

void battle_pass_view::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    auto* header = whole->add<Panel>();
    header->set_style(FieldTheme::header_material(8));
    auto* row = header->add<Row>();
    row->set_gap(16);
    auto* face = row->add<Art>(Picture::load(OPERATOR), Art::Fit::cover);
    face->set_material(even_pixels());
    const bool phone = safe_layout::phone();
    face->set_least(phone ? Size{84, 84} : Size{104, 104});
    auto* texts = row->add<Column>();
    texts->set_gap(4);
    texts->set_stretch(1);
    texts->set_align(Fill::center);
    // Its picture says the same where there is little room.
    concept_layout::text(*texts, "ПРОЕКТ «ЛИНЗА»", 30, FieldTheme::GOLD)->set_visible(!phone);
    _rank = concept_layout::text(*texts, "", 20);
    _bar = texts->add<Progress>();
    _bar->set_least(0, 10);
    _bar->set_range(0, static_cast<double>(most_xp()));
    _bar->override("background", FieldTheme::meter_track(rgb(0x161814)));
    _bar->override("fill", FieldTheme::box(FieldTheme::GOLD, rgb(0, 0), 0, 0));
    _clock = concept_layout::text(*texts, "", 18, FieldTheme::MUTED);
    auto* actions = row->add<Row>();
    actions->set_name("PassPages");
    actions->set_fill(Fill::whole, Fill::center);
    const auto add_action = [actions](const char* caption, std::function<void()> press) {
        auto* button = concept_layout::button(*actions, caption, std::move(press));
        button->set_least(150, 55);
        return button;
    };
    _pages[0] = add_action("НАГРАДЫ", [this] { _show_page(false); });
    _pages[1] = add_action("ЕЖЕДНЕВНЫЕ", [this] { _show_page(true); });
    _buy = add_action("ПРОПУСК · 1000 ЗПС", [this] { _open_purchase(); });
    _buy->set_name("BuyPass");
    FieldTheme::primary(*_buy);

    auto rewards = make<pass_rewards>();
    rewards->now = [this] { return server_time(profile); };
    rewards->chosen.connect(this, &battle_pass_view::_open_reward);
    _rewards = whole->add(std::move(rewards));
    Scroll* daily = concept_layout::hinted_scroll(*whole, scroll_hint::WALLPAPER);
    daily->set_name("PassDailyScroll");
    _daily = static_cast<Control*>(daily->parent());
    auto* list = daily->add<Column>();
    _no_tasks = concept_layout::text(*list, "Задания появятся с открытием сезона.", 22, FieldTheme::MUTED);
    _tasks = list->add<ShownList>();
    _tasks->set_column_width(520, 1, 2);
    _tasks->set_even(true);
    _tasks->set_gaps(10, 10);
    _hint = concept_layout::note(*whole, "");
    status = _rank;
    every(1, [this] {
        if (visible_in_tree())
            _tick();
    });
    _show_page(false);
    _refresh();
}

void battle_pass_view::_show_page(bool tasks) {
    _on_tasks = tasks;
    _rewards->set_visible(!tasks);
    _daily->set_visible(tasks);
    FieldTheme::selection(*_pages[0], !tasks);
    FieldTheme::selection(*_pages[1], tasks);
    _say_hint();
}

void battle_pass_view::_say_hint() {
    _say(_on_tasks ? TASKS_HINT : REWARDS_HINT);
}

void battle_pass_view::_say(std::string text) {
    _done.stop();
    _hint->set_text(std::move(text));
    // On a phone the rewards need its room; there only what is going on is told.
    static_cast<Control*>(_hint->parent())
        ->set_visible(!safe_layout::phone() || (_hint->text() != REWARDS_HINT && _hint->text() != TASKS_HINT));
}

void battle_pass_view::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    const bool touched = changed("battle_pass") || changed("premium_until") || changed("zps");
    if (_hint && touched)
        _refresh();
}

void battle_pass_view::_refresh() {
    const Value pass = battle_pass_model::state(profile);
    _buy->set_visible(!(pass["purchased_at"].real() > 0));
    _rank->set_text(worded("УРОВЕНЬ %d / %d · %d / %d ОПЫТА", battle_pass_model::level(profile),
                           battle_pass_model::data()["levels"].whole(), pass["xp"].whole(), most_xp()));
    _bar->set_value(pass["xp"].real());
    _rewards->update_profile(profile);
    _show_tasks();
    _tick();
}

void battle_pass_view::_show_tasks() {
    const Value tasks = battle_pass_model::state(profile)["tasks"];
    _no_tasks->set_visible(tasks.empty());
    _tasks->show(
        tasks, [](const Value& task) { return task["id"].text(); },
        [](const Value& task) { return ::make<task_card>(task["id"]); },
        [](task_card& card, const Value& task) { card.show(task); });
}

void battle_pass_view::_tick() {
    _clock->set_text(countdown(server_time(profile)));
    offer(*_buy, _may_buy());
    _show_answer();
}

bool battle_pass_view::_may_buy() const {
    return battle_pass_model::active(server_time(profile)) && profile["travel"]["journey"].is_null() &&
           profile["zps"].whole() >= battle_pass_model::data()["price_zps"].whole();
}

// What the player may have -------------------------------------------------------------------------------------------

detail_dialog& battle_pass_view::_window(bool precious, const char* action, Value payload) {
    if (_dialog)
        _dialog->free_later();
    auto* dialog = add<detail_dialog>();
    dialog->set_name("PassRewardDetail");
    dialog->cancel->set_text("ЗАКРЫТЬ");
    dialog->heading->set_align(Align::center);
    FieldTheme::primary(*dialog->ok);
    const auto frame = black_market_art::frame(precious ? 3 : 1, 30);
    frame->set_background(FieldTheme::header_material());
    frame->set_corner(18);
    dialog->panel->set_style(frame);
    payload.set("season", battle_pass_model::data()["id"]);
    dialog->confirmed.connect(this, [this, action, payload] {
        if (busy())
            return;
        _say("Кладовщик оформляет выдачу…");
        action_requested.emit(action, payload);
    });
    _dialog = dialog;
    return *dialog;
}

void battle_pass_view::_open_purchase() {
    _reward = {};
    detail_dialog& dialog = _window(false, "pass_buy", Value::record());
    concept_layout::text(*dialog.body, ABOUT, 20);
    dialog.popup("БОЕВОЙ ПРОПУСК · 1000 ЗПС", 610, 730);
    _show_answer();
}

void battle_pass_view::_open_reward(const Value& reward) {
    _reward = reward;
    const bool premium = reward["track"].view() == "premium",
               last = reward["level"] == battle_pass_model::data()["levels"];
    detail_dialog& dialog =
        _window(premium || last, "pass_claim", Value::record({{"track", reward["track"]}, {"level", reward["level"]}}));
    Column& body = *dialog.body;
    concept_layout::text(body, worded("Уровень пропуска %d · %s", reward["level"].whole(),
                                      premium ? "бонус при действующем PREMIUM" : "основная награда"));
    if (last && !premium) {
        auto* face = body.add(even_art(Picture::load(OPERATOR)));
        face->set_least(0, 230);
    }
    for (const Value& item : reward["items"].items()) {
        auto* row = body.add<Row>();
        row->add(concept_layout::icon(item_catalog::make_instance(item[0].view(), ""), {64, 64}));
        concept_layout::text(*row, worded("%s ×%d", item_catalog::peek(item[0].view())["name"].text(), item[1].whole()),
                             22);
    }
    if (reward["rubles"].whole() > 0)
        concept_layout::text(body, worded("%d рублей", reward["rubles"].whole()), 22);
    concept_layout::text(
        body,
        "Если в рюкзаке нет места, предметы останутся в ожидающих наградах и поступят после освобождения "
        "ячеек.",
        18, FieldTheme::MUTED);
    dialog.popup(reward["name"].text(), 640, 700);
    _show_answer();
}

// What the window's button says, and whether it can be pressed.
void battle_pass_view::_show_answer() {
    if (!_dialog)
        return;
    soft_button& ok = *_dialog->ok;
    if (_reward.is_null()) {
        ok.set_text(busy() ? "ОФОРМЛЯЕМ…" : "КУПИТЬ · 1000 ЗПС");
        return ok.set_enabled(!busy() && _may_buy());
    }
    const std::string track = _reward["track"].text();
    const int64_t level = _reward["level"].whole();
    const bool owned = battle_pass_model::owned(profile, track, level);
    const bool ready = battle_pass_model::available(profile, track, level, server_time(profile));
    const bool bought = battle_pass_model::state(profile)["purchased_at"].real() > 0;
    ok.set_text(owned                                       ? "ПОЛУЧЕНО"
                : ready                                     ? (busy() ? "ОФОРМЛЯЕМ…" : "ПОЛУЧИТЬ")
                : !bought                                   ? "НУЖЕН ПРОПУСК"
                : battle_pass_model::level(profile) < level ? worded("НУЖЕН УРОВЕНЬ %d", level)
                                                            : "НУЖЕН PREMIUM");
    ok.set_enabled(ready && !busy());
}

void battle_pass_view::set_busy(bool busy) {
    device_page::set_busy(busy);
    _show_answer();
}

void battle_pass_view::request_ended(const std::string& action, int number, const request_failure* refusal) {
    device_page::request_ended(action, number, refusal);
    if (refusal)
        return _say_hint();
    _say("Награда оформлена. Проверьте рюкзак и ожидающие предметы.");
    _done = after(READING_TIME, [this] { _say_hint(); });
}
