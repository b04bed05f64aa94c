#include "Systems/Quests/quest_view.h"

#include <chrono>
#include <cmath>

#include "Data/Models/adventure_model.h"
#include "Data/Models/doctor_quest.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/series.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Quests/doctor_quest_view.h"

namespace {

struct State {
    std::string_view id;
    const char* word;
    const char* task;
};
constexpr State STATES[] = {
    {"available", "Доступно", "Примите задание у Бекена."},
    {"active", "В процессе", "Заброшенный дом → победить собаку → обыскать дом → забрать рюкзак."},
    {"ready", "Сдать", "Рюкзак у вас. Вернитесь к Бекену и сдайте задание."},
    {"claimed", "Выполнено", "Рюкзак возвращён. Задание завершено."}};

const State& state_of(std::string_view id) {
    for (const State& state : STATES)
        if (state.id == id)
            return state;
    return STATES[0];
}

// "05.11.2026 18:40", by the device's clock.
std::string moment(double at) {
    using namespace std::chrono;
    const sys_seconds local{seconds(std::llround(at) + Clock::utc_offset() * 60)};
    const auto midnight = floor<days>(local);
    const year_month_day date(midnight);
    const hh_mm_ss time(local - midnight);
    return worded("%02d.%02d.%d %02d:%02d", unsigned(date.day()), unsigned(date.month()), int(date.year()),
                  time.hours().count(), time.minutes().count());
}

const Value& errand() {
    return adventure_model::rules()["quest"];
}

}

void quest_view::assemble() {
    _column = concept_layout::hinted_scroll(*concept_layout::panel(*this))->add<Column>();
    _build();
}

void quest_view::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (!_column)
        return;
    if (_doctor)
        _doctor->update_profile(newer);
    if (merchant_context && profile["adventure"]["quest_state"].view() == "claimed")
        _detail = false;
    if (changed("adventure") || changed("doctor_quest") || changed("level") || changed("inventory"))
        _build();
}

void quest_view::_build() {
    const State& state = state_of(profile["adventure"]["quest_state"].view());
    const bool of_doctor = merchant_context && merchant_id == "lenka";
    const std::string samples = doctor_quest::state(profile);
    _column->clear();
    auto* heading = _column->add<Row>();
    concept_layout::button(*heading, "←", [this] {
        if (!handle_back())
            back_requested.emit();
    });
    concept_layout::text(*heading,
                         !merchant_context ? "Журнал заданий"
                         : of_doctor       ? "Ленка · задания"
                                           : "Бекен · задания",
                         30, FieldTheme::GOLD);
    if (of_doctor || (!merchant_context && samples != "available"))
        _add_doctor();
    if (!of_doctor && (merchant_context || state.id != "available"))
        _detail ? _add_detail() : _add_summary();
    else if (!of_doctor && samples == "available")
        concept_layout::text(*_column, "Активных заданий пока нет. Возьмите задание у жителя поселения.");
    const bool too_young = of_doctor && profile["level"].whole(1) < doctor_quest::rules()["level"].whole();
    status =
        concept_layout::text(*_column, too_young ? "Задание доступно со второго уровня." : "", 20, FieldTheme::GOLD);
}

void quest_view::_add_doctor() {
    const int64_t level = doctor_quest::rules()["level"].whole();
    auto* button = concept_layout::button(*_column,
                                          worded("Ур. %d   %s\n%s", level, doctor_quest::rules()["name"].text(),
                                                 state_of(doctor_quest::state(profile)).word),
                                          [this] { _open_doctor(); });
    button->set_name("DoctorQuest");
    button->override("font_color", adventure_model::quest_color(level, profile["level"].whole(1)));
}

void quest_view::_open_doctor() {
    auto page = make<doctor_quest_view>();
    page->profile = profile;
    page->back_requested.connect(this, [this] { handle_back(); });
    page->action_requested.connect(
        this, [this](const std::string& action, const Value& payload) { action_requested.emit(action, payload); });
    static_cast<Control*>(_column->parent()->parent())->set_visible(false);
    _doctor = add(std::move(page));
}

void quest_view::_add_summary() {
    const State& state = state_of(profile["adventure"]["quest_state"].view());
    const bool claimed = state.id == "claimed";
    if (!merchant_context) {
        concept_layout::text(*_column, "АКТИВНЫЕ ЗАДАНИЯ", 24, FieldTheme::GOLD);
        if (claimed)
            concept_layout::text(*_column, "Активных заданий пока нет.");
        if (claimed)
            concept_layout::text(*_column, "ВЫПОЛНЕННЫЕ", 24, FieldTheme::GOLD);
    }
    const int64_t level = errand()["level"].whole();
    auto* button = concept_layout::button(
        *_column, worded("Ур. %d   %s\n%s", level, errand()["name"].text(), state.word), [this] { _open_detail(); });
    button->set_name("StarterQuest");
    button->override("font_color",
                     claimed ? FieldTheme::MUTED : adventure_model::quest_color(level, profile["level"].whole(1)));
    button->set_enabled(!merchant_context || !claimed);
    concept_layout::text(*_column, "Рекомендуемый уровень помогает оценить сложность задания.", 18, FieldTheme::MUTED);
}

void quest_view::_open_detail() {
    _detail = true;
    _build();
    if (profile["adventure"]["dialogue"].empty() && adventure_model::near(profile, errand()["merchant_id"].view()))
        _ask("talk");
}

void quest_view::_add_detail() {
    const State& state = state_of(profile["adventure"]["quest_state"].view());
    const Value& said = profile["adventure"]["dialogue"];
    concept_layout::text(*_column, errand()["name"].text(), 30, FieldTheme::GOLD);
    concept_layout::text(*_column, worded("РЕКОМЕНДУЕМЫЙ УРОВЕНЬ %d · %s", errand()["level"].whole(), state.word), 20,
                         FieldTheme::MUTED);
    if (said.empty())
        concept_layout::text(*_column, "Поговорите с Бекеном в магазине «У Бекена». Он ищет пропавший рюкзак.");
    for (const Value& line : said.items()) {
        auto* panel = _column->add<Panel>();
        panel->set_style(FieldTheme::header_material(12));
        auto* texts = panel->add<Column>();
        texts->set_gap(2);
        concept_layout::text(*texts, line["speaker"].text() + " · " + moment(line["at"].real()), 18, FieldTheme::MUTED);
        concept_layout::text(*texts, line["speaker"].text() + ": " + line["text"].text());
    }
    concept_layout::text(*_column, state.task);
    concept_layout::text(*_column, "НАГРАДА", 24, FieldTheme::GOLD);
    concept_layout::text(*_column, worded("%d ₽  ·  %s ×%d  ·  %d ОП", errand()["reward_rubles"].whole(),
                                          item_catalog::peek(errand()["reward_item"].view())["name"].text(),
                                          errand()["reward_count"].whole(), errand()["reward_xp"].whole()));
    if (state.id != "available" && state.id != "ready")
        return;
    const char* action = state.id == "available" ? "accept" : "claim";
    auto* button = concept_layout::button(*_column, state.id == "available" ? "Принять задание" : "Сдать",
                                          [this, action] { _ask(action); });
    FieldTheme::primary(*button);
    offer(*button, adventure_model::near(profile, errand()["merchant_id"].view()));
}

void quest_view::_ask(const char* action) {
    if (!busy())
        action_requested.emit(action, Value::record());
}

void quest_view::set_busy(bool busy) {
    device_page::set_busy(busy);
    if (_doctor)
        _doctor->set_busy(busy);
}

void quest_view::show_error(const std::string& message) {
    if (_doctor)
        _doctor->show_error(message);
    else
        device_page::show_error(message);
}

bool quest_view::handle_back() {
    if (_doctor) {
        _doctor->free_later();
        _doctor = nullptr;
        static_cast<Control*>(_column->parent()->parent())->set_visible(true);
        return true;
    }
    if (!std::exchange(_detail, false))
        return false;
    _build();
    return true;
}
