#include "Systems/Online/Arena/arena_result_view.h"

#include <algorithm>
#include <vector>

#include "Data/Models/arena_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/range.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/online_layout.h"
#include "Systems/UI/event_toasts.h"

using namespace arena_layout;
using namespace FieldTheme;

namespace {

constexpr int NUMBER = 31;
constexpr double WIDTH = 820, BAR = 420;
constexpr double TOKEN = 64, TOKEN_ON_PHONE = 48, EMBLEM = 144, EMBLEM_ON_PHONE = 72;
// Seconds: from when on something moves, and for how long.
constexpr double WORD = 0.2, COUNTS_AT = 0.35, COUNTS = 1, RATING_AT = 0.7, RATING = 0.9;
constexpr double COIN_FRAMES_A_SECOND = 14;

double share(double age, double from, double seconds) {
    return std::clamp((age - from) / seconds, 0.0, 1.0);
}

// How it ended, by whom.
const char* told(std::string_view reason, bool won) {
    if (reason == "surrender")
        return won ? " · Сдался" : " · Вы сдались";
    if (reason == "left")
        return won ? " · Покинул арену" : " · Вы покинули арену";
    return reason == "time_limit" ? " · По времени" : "";
}

}

arena_result_view::arena_result_view() : Popup(NUMBER) {
    set_name("ArenaResult");
    set_shade(Colour(0.02f, 0.02f, 0.02f, 0.9f));
    set_updating(true);
}

Value arena_result_view::section(const Value& snapshot) {
    const Value& duel = snapshot["duel"];
    return duel.empty() || duel["phase"].view() == "finished" ? snapshot["arena"]["result"] : Value();
}

void arena_result_view::assemble() {
    join_group(event_toasts::HOLDS);
    const bool phone = safe_layout::phone();
    Column* column = online_layout::window(*this, {WIDTH, 0});
    column->set_gap(phone ? 6 : 10);
    _word = column->add(label("", phone ? 45 : 60));
    _word->set_name("ArenaOutcome");
    _opponent = concept_layout::text(*column, "", 26);
    _add_tokens(*column);
    _notes = concept_layout::text(*column, "", 22);
    _add_rank(*column);
    for (soft_label* text : {_word, _opponent, _notes})
        text->set_align(Align::center);
    auto* on = column->add<soft_button>("ДАЛЬШЕ");
    on->set_name("ArenaResultClose");
    on->override("font_size", 30.0);
    online_layout::action(*on, 280);
    primary(*on);
    on->pressed.connect(this, [this] { free_later(); });
}

void arena_result_view::_add_tokens(Control& parent) {
    auto* row = parent.add<Row>();
    row->set_align(Fill::center);
    _purse = row;
    _coin = arena_layout::picture(*row, arena_model::TOKEN, safe_layout::phone() ? TOKEN_ON_PHONE : TOKEN);
    _amount = row->add(label("+0", 45, BRIGHT));
}

void arena_result_view::_add_rank(Control& parent) {
    auto* column = parent.add<Column>();
    _rank_row = column;
    auto* row = column->add<Row>();
    row->set_align(Fill::center);
    _emblem = arena_layout::picture(*row, "", safe_layout::phone() ? EMBLEM_ON_PHONE : EMBLEM);
    auto* texts = row->add<Column>();
    texts->set_gap(0);
    texts->set_align(Fill::center);
    _change = texts->add(label("", 26, GREEN));
    _rank = texts->add(label("", 36, BRIGHT));
    _rating = texts->add(label("", 24));
    _bar = community_layout::progress(*column, AMBER);
    _bar->set_least(BAR, 14);
    _bar->set_range(0, 1);
}

void arena_result_view::show(const Value& result) {
    if (!_result.is_null() || result.empty())
        return;
    _result = result;
    const bool won = result["won"].boolean(), draw = result["draw"].boolean();
    _word->set_text(draw ? "НИЧЬЯ" : won ? "ПОБЕДА" : "ПОРАЖЕНИЕ");
    community_layout::tint(*_word, won ? BRIGHT : draw ? TEXT : RED);
    _opponent->set_text("Соперник: " + result["opponent"].text() + told(result["reason"].view(), won));
    _purse->set_visible(result["tokens"].whole() > 0);
    _show_notes();
    const int64_t before = result["rank_before"].whole(1), change = result["change"].whole();
    _rank_row->set_visible(result["mode"].view() == "ranked" && !draw);
    _emblem->set_picture(community_layout::load(arena_model::emblem(before)));
    _rank->set_text(arena_model::rank(before)["name"].text());
    _rating->set_text(worded("Рейтинг %d (%s%d)", result["rating"].whole(), change >= 0 ? "+" : "", change));
    play(draw ? "arena_draw" : won ? "arena_win" : "arena_lose", -2);
    update(0);
}

void arena_result_view::_show_notes() {
    const int64_t times = _result["multiplier"].whole(1);
    const bool counted = _result["counted"].boolean(true), draw = _result["draw"].boolean();
    std::vector<std::string> notes;
    if (_result["first_win"].boolean())
        notes.emplace_back("первая победа за день");
    if (times > 1 && _result["tokens"].whole() > 0)
        notes.push_back(worded("выходные ×%d", times));
    if (_result["penalty"].boolean())
        notes.emplace_back("вы вышли из боя в самом начале: поиск закрыт на минуту");
    else if (!counted && !draw)
        notes.emplace_back("этот бой не засчитан: слишком короткий или четвёртый за день с тем же соперником");
    concept_layout::say(*_notes, text::join(notes, " · "));
    community_layout::tint(*_notes, counted ? GREEN : MUTED);
}

void arena_result_view::update(double seconds) {
    if (_result.is_null())
        return;
    // Whoever fights again already must see his opponent.
    if (const Value& duel = service->snapshot()["duel"]; !duel.empty() && duel["phase"].view() != "finished")
        return free_later();
    _age += seconds;
    const double come = share(_age, 0, WORD), size = 2 - come * come;
    _word->set_scale({size, size});
    _word->set_opacity(come);
    if (_purse->visible())
        _count_tokens();
    if (_rank_row->visible())
        _move_rating();
}

void arena_result_view::_count_tokens() {
    const double counted = share(_age, COUNTS_AT, COUNTS), left = 1 - counted;
    _amount->set_text(worded("+%d", rounded(_result["tokens"].real() * (1 - left * left))));
    const int frame = static_cast<int>(_age * COIN_FRAMES_A_SECOND) % arena_model::COIN_FRAMES;
    _coin->set_picture(
        community_layout::load(counted < 1 ? worded(arena_model::COIN, frame) : std::string(arena_model::TOKEN)));
}

void arena_result_view::_move_rating() {
    const double gone = share(_age, RATING_AT, RATING);
    const double after = _result["rating"].real(), before = after - _result["change"].real();
    const bool is_halfway = gone >= 0.5;
    const int64_t rank = _result[is_halfway ? "rank" : "rank_before"].whole(1);
    _bar->set_value(arena_model::progress(before + (after - before) * gone, rank));
    if (is_halfway && !_rank_changed && _result["rank"].whole(1) != _result["rank_before"].whole(1))
        _change_rank();
}

void arena_result_view::_change_rank() {
    _rank_changed = true;
    const int64_t rank = _result["rank"].whole(1);
    const bool risen = rank > _result["rank_before"].whole(1);
    _emblem->set_picture(community_layout::load(arena_model::emblem(rank)));
    _rank->set_text(arena_model::rank(rank)["name"].text());
    _change->set_text(risen ? "НОВОЕ ЗВАНИЕ" : "ЗВАНИЕ ПОТЕРЯНО");
    community_layout::tint(*_change, risen ? GREEN : RED);
    _emblem->set_scale({2, 2});
    tween().to(_emblem, Control::SCALE, Point{1, 1}, 0.3, Curve::back_out);
    if (risen)
        play("arena_rank", -1);
}
