#include "Systems/Trading/casino_view.h"

#include <algorithm>

#include "Data/Models/casino_model.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/grid.h"
#include "Platform/Scene/timer.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Trading/casino_board.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

namespace {

constexpr int NUMBER = 25;
constexpr Size WINDOW{1270, 810};
constexpr double CONTROLS = 360;
constexpr int CIRCUITS = 3;
constexpr const char* INTRODUCTION =
    "Соседи по стороне. Диагонали не считаются. Матвей принимает только полынную пыльцу — "
    "рубли здесь не ходят.";
constexpr const char* NO_DUST =
    "У вас нет пыльцы. Она остаётся на станке огранщика после удачной огранки осколка полынита: "
    "изучите профессию «Огранщик» у Акулы в Аврорске.";
constexpr const char* RULES =
    "Поле — 5 на 5. Болт, патрон, канистра, шестерня и череп выпадают одинаково часто. Группа — пять и больше "
    "одинаковых символов, соединённых сторонами. Диагонали не соединяют.\n\n"
    "Группы из 5, 6, 7, 8, 9, 10, 11 и 12 или больше символов платят ×1, ×1,5, ×2, ×3, ×5, ×10, ×20 и ×50 ставки. Все "
    "группы оплачиваются сразу.\n\n"
    "Оплаченные символы исчезают, верхние падают, новые приходят сверху. Каскады подряд умножают выплату на ×1, ×2, "
    "×3, "
    "×4, затем ×5. Каскадов не больше 10, вся обычная выплата — не больше ×100 ставки.\n\n"
    "Три ключа запускают резервный генератор: шанс 1/1000 на ставку. Три контура открывают одну прибавку: ×10 в 90 %, "
    "×20 в 8,5 %, ×50 в 1,3 %, ×100 в 0,18 %, ×500 и ×1000 по 0,01 % случаев. Шанс ×1000 на ставку — 1 к 10 000 000. "
    "Прибавка складывается с обычной выплатой.\n\n"
    "Выплата включает ставку: ×1 возвращает её. На большом числе ставок автомат отдаёт около 86 % пыльцы; одна серия "
    "ничего не обещает. Шансы постоянны и не зависят от прошлых ставок.\n\n"
    "Ставки и выплаты — только полынная пыльца. Она остаётся на станке огранщика после удачной огранки, её нельзя "
    "купить, "
    "продать или передать. Рубли и ЗПС не принимаются. Одна ставка в 4 секунды или после конца розыгрыша. Если закрыть "
    "окно или потерять связь, выплата останется зачисленной, а проверка ставки не спишет её второй раз.";

void play(const char* sound) {
    constexpr double LEVEL = -14;
    if (game_audio* audio = game_audio::current())
        audio->play(sound, LEVEL);
}

}

casino_view::casino_view(std::string npc, const Value& its_profile)
    : page_window(NUMBER, WINDOW, "ФОРТОВЫЙ · ЦЕПЬ УДАЧИ"), _npc(std::move(npc)) {
    set_name("CasinoView");
    join_group("casino_windows");
    profile = its_profile;
}

void casino_view::assemble() {
    auto* row = body->add<Row>();
    row->set_gap(20);
    row->set_stretch(1, 1);
    _board = row->add<casino_board>();
    _board->set_stretch(1, 1);
    _add_controls(*row);
    _rules = add<detail_dialog>();
    const Value state = casino_model::state(profile);
    _revision = state["revision"].whole();
    if (const Value& last = state["last"]; !last.is_null()) {
        _board->show_grid(last["frames"][last["frames"].size() - 1]["grid"]);
        _show_result(last, true);
    }
    every(0.25, [this] { _show(); });
    _show();
}

void casino_view::_add_controls(Control& parent) {
    auto* column = parent.add<Column>();
    column->set_least(CONTROLS, 0);
    column->set_gap(10);
    auto* balance = column->add<Row>();
    if (const char* dust = "Data/Art/Retro/icons/vovoz_dust.png"; Picture::exists(dust))
        balance->add(even_art(Picture::load(dust)))->set_least(40, 40);
    _balance = balance->add(label("", 26, GOLD));
    _balance->set_stretch(1);
    // A phone keeps its height for what the machine says.
    const bool small = safe_layout::phone();
    const auto add_rules = [this](Control& parent, const char* caption) {
        soft_button* rules = concept_layout::button(parent, caption, [this] { _show_rules(); });
        rules->set_tooltip("Правила и выплаты");
        return rules;
    };
    if (small)
        concept_layout::compact(*add_rules(*balance, "?"), 60, 46);
    else
        column->add(label("СТАВКА · ПОЛЫННАЯ ПЫЛЬЦА", 20, MUTED));
    auto* bets = column->add<Grid>(3);
    bets->set_even(true);
    bets->set_gaps(8, 8);
    for (const Value& bet : casino_model::rules()["bets"].items()) {
        auto* button = concept_layout::button(*bets, worded("%d", bet.whole()), [this, bet] { _choose(bet.whole()); });
        button->set_stretch(1);
        _bets.push_back(button);
    }
    auto* scroll = concept_layout::hinted_scroll(*column);
    scroll->set_bars(Scroll::Bar::off, Scroll::Bar::hidden);
    auto* told = scroll->add<Column>();
    _result = concept_layout::text(*told, "Пять одинаковых рядом замыкают цепь.", 26, GOLD);
    _words = concept_layout::text(*told, INTRODUCTION, 22);
    _reserve = concept_layout::button(*column, "", [this] { run(&casino_view::_close_circuit, this); });
    _reserve->set_name("CasinoReserve");
    _reserve->set_visible(false);
    _play = concept_layout::button(*column, "", [this] { _spin(); });
    _play->set_name("CasinoSpin");
    _play->set_least(0, 76);
    for (soft_button* button : {_reserve, _play}) {
        primary(*button);
        button->override("font_size", 28.0);
    }
    if (!small)
        add_rules(*column, "ПРАВИЛА И ВЫПЛАТЫ");
}

void casino_view::_say(const std::string& words) {
    _words->set_text(words);
}

void casino_view::_announce(const std::string& words) {
    _result->set_text(words);
}

void casino_view::_show() {
    const Value state = casino_model::state(profile);
    const int64_t dust = profile["dust"].whole();
    const int64_t left = countdown_seconds(state["next_spin_at"].real() - server_time(profile));
    const bool pending = !_request.pending.is_null();
    // What was won is seen when the machine has told it.
    const int64_t untold = _replaying ? state["last"]["win"].whole() : 0;
    _balance->set_text(worded("У ВАС · %d ПЫЛЬЦЫ", dust - untold));
    // The reserve has its own button.
    _play->set_visible(!_reserve->visible());
    _play->set_enabled(!busy() && !_request.waiting && !_replaying && (pending || (dust >= _bet && left == 0)));
    _play->set_text(_request.waiting ? "ОБДУМЫВАЕМ СТАВКУ…"
                    : _replaying     ? "ИДЁТ РОЗЫГРЫШ"
                    : pending        ? "ПРОВЕРИТЬ СТАВКУ"
                    : left > 0       ? worded("СЛЕДУЮЩАЯ СТАВКА · %d С", left)
                                     : worded("КРУТИТЬ · %d ПЫЛЬЦЫ", _bet));
    const Value& bets = casino_model::rules()["bets"];
    const bool idle = !_request.waiting && !_replaying;
    if (dust < bets[0].whole() && idle && !pending && _words->text() == INTRODUCTION)
        _say(NO_DUST);
    for (size_t i = 0; i < _bets.size(); i++) {
        _bets[i]->set_enabled(idle);
        selection(*_bets[i], bets[i].whole() == _bet);
    }
}

void casino_view::_choose(int64_t bet) {
    _bet = bet;
    _request.settle();
    _show();
}

void casino_view::_spin() {
    if (_request.waiting || _replaying)
        return;
    const Value sent = _request.send(Value::record({{"npc_id", _npc}, {"bet", _bet}}), casino_model::state(profile));
    _say("Матвей пересчитывает фишки…");
    play("casino_accept");
    _show();
    action_requested.emit("casino_spin", sent);
}

// --- What came of it

void casino_view::update_profile(const Value& newer) {
    page_window::update_profile(newer);
    if (!_board)
        return;
    if (!casino_model::available(profile, _npc))
        return dismiss();
    const Value state = casino_model::state(profile);
    if (state["revision"].whole() > _revision) {
        _revision = state["revision"].whole();
        _request.settle();
        run(&casino_view::_replay, this, state["last"]);
    } else if (_request.answered(state)) {
        _request.settle();
    }
    _show();
}

Task<> casino_view::_replay(Value receipt) {
    _replaying = true;
    _reserve->set_visible(false);
    _show();
    const int64_t bet = receipt["bet"].whole();
    _announce(worded("СТАВКА · %d ПЫЛЬЦЫ", bet));
    _say("Цепь замыкается…");
    const Value frames = receipt["frames"];
    co_await _board->drop_grid(frames[0]["grid"], Value::list());
    int64_t units = 0;
    for (size_t i = 0; i + 1 < frames.size(); i++) {
        Value removed = Value::list();
        for (const Value& win : frames[i]["wins"].items())
            for (const Value& cell : win["cells"].items())
                removed.add(cell);
        units += frames[i]["units"].whole();
        _announce(worded("КАСКАД ×%d · %d ПЫЛЬЦЫ", frames[i]["factor"].whole(), bet * units / 100));
        _say("Контакты сошлись. Заряжаем следующий ряд…");
        play("casino_cascade");
        co_await _board->flash(removed);
        co_await _board->drop_grid(frames[i + 1]["grid"], removed);
    }
    _bonus = receipt["bonus"].whole();
    _circuits = 0;
    if (_bonus > 0) {
        _reserve->set_text("ЗАПУСТИТЬ РЕЗЕРВ");
        _reserve->set_enabled(true);
        _reserve->set_visible(true);
        _announce("ТРИ КЛЮЧА · РЕЗЕРВНЫЙ ГЕНЕРАТОР");
        _say("Замкните три контура. В резерве — от ×10 до ×1000 к ставке.");
        play("casino_reserve");
    } else {
        _replaying = false;
        _show_result(receipt, false);
    }
    _show();
}

// Each contact sparks before it tells what it gives, and the last one is left to be read.
Task<> casino_view::_close_circuit() {
    constexpr int64_t SHOWN[] = {10, 20};
    constexpr double SPARKS = 0.18, FADES = 0.2, READ = 1.4;
    _reserve->set_enabled(false);
    _circuits++;
    _board->light_key(_circuits);
    play("casino_cascade");
    _result->tween()
        .to(_result, Control::TINT, Colour{2, 2, 1.7f}, SPARKS)
        .to(_result, Control::TINT, Colour{1, 1, 1}, FADES);
    co_await seconds(SPARKS + FADES);
    const int64_t factor = _circuits < CIRCUITS ? std::min(SHOWN[_circuits - 1], _bonus) : _bonus;
    _announce(worded("КОНТУР %d / 3 · ×%d", _circuits, factor));
    if (_circuits < CIRCUITS) {
        _reserve->set_text(worded("ЗАМКНУТЬ КОНТУР %d", _circuits + 1));
        _reserve->set_enabled(true);
        co_return;
    }
    _reserve->set_visible(false);
    co_await seconds(READ);
    _replaying = false;
    _show_result(casino_model::state(profile)["last"], false);
    _show();
}

void casino_view::_show_result(const Value& receipt, bool earlier) {
    const int64_t win = receipt["win"].whole(), bet = receipt["bet"].whole(), bonus = receipt["bonus"].whole();
    if (!earlier && win > 0)
        play("casino_payout");
    _announce(worded("ВЫПЛАТА · %d ПЫЛЬЦЫ", win));
    std::string words = earlier ? "Последний результат сохранён.\n" : "";
    words += worded("Ставка %d · итог %s%d пыльцы", bet, win >= bet ? "+" : "", win - bet);
    if (bonus > 0)
        words += worded("\nРезервный генератор · ×%d", bonus);
    _say(words);
}

void casino_view::set_busy(bool now_busy) {
    page_window::set_busy(now_busy);
    if (_board)
        _show();
}

void casino_view::request_ended(const std::string&, const request_failure* refusal) {
    _request.waiting = false;
    if (_request.answered(casino_model::state(profile)))
        _request.settle();
    if (refusal)
        _say(refusal->retryable() ? "Автомат замер. Проверьте ставку ещё раз — второй раз фишки не спишутся."
                                  : refusal->message);
    _show();
}

void casino_view::_show_rules() {
    _rules->body->clear();
    concept_layout::text(*_rules->body, RULES, 24);
    _rules->ok->set_visible(false);
    _rules->cancel->set_text("ЗАКРЫТЬ");
    _rules->popup("ФОРТОВЫЙ · ПРАВИЛА", 700, 760);
}
