// The way to a fight: who the player is in the arena, what a win brings him, and the search for an opponent.
#include <algorithm>

#include "Data/Models/arena_model.h"
#include "Data/Models/checks.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/range.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/Online/Arena/arena_tab.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Settings/runtime_settings.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;
using namespace arena_layout;

namespace {

constexpr double CARD = 1, MODES = 1.55;
constexpr double ACTION_WIDTH = 420, ACTION = 74, ACTION_ON_PHONE = 60;
constexpr double EMBLEM = 144, EMBLEM_ON_PHONE = 120, TOKEN = 48, BADGE = 80;
constexpr double HIGH_ALONE = 320;
// Seconds between two presses that are meant as one.
constexpr double TWICE = 0.7;
constexpr int64_t HIGHEST = 20;
// Two who fight, or one whom nobody has beaten yet; on a low banner only faces.
constexpr char FIGHTERS[] = "Data/Art/Retro/ui/arena/mode_%s.png";
constexpr Rect FACES{0, 105, 400, 110};

// In the middle, and it scrolls where letters are too large for the room.
Column* content_of(Column& panel) {
    auto* column = concept_layout::hinted_scroll(panel)->add<Column>();
    column->set_stretch(1, 1);
    column->set_align(Fill::center);
    return column;
}

// One of the two kinds of fight, over a picture of the pit.
class mode_banner : public Panel {
public:
    explicit mode_banner(std::string mode) : _mode(std::move(mode)) {
        const bool ranked = _mode == "ranked", phone = safe_layout::phone();
        const Value& rules = arena_model::rules();
        set_stretch(1, phone ? 0 : 1);
        set_clips(true);
        const Picture pit = community_layout::load(worded(FIGHTERS, _mode));
        _picture = add(even_art(phone ? pit.part(FACES) : pit));
        _picture->set_fit(Art::Fit::cover);
        _picture->set_needs_room(false);
        _picture->fill_parent({4, 4, 4, 4});
        auto* shade = add<Shade>(rgb(0x0d0c0a, 0.45f), false);
        shade->set_pointer(Pointer::ignores);
        shade->fill_parent({4, 4, 4, 4});
        auto* column = add<Column>();
        column->set_gap(phone ? 0 : 6);
        column->set_align(Fill::center);
        if (!phone) {
            // Both captions stand on one line.
            const bool large = runtime_settings::setting("text_scale").whole() > 100;
            _badge = arena_layout::picture(*column, ranked ? arena_model::emblem(HIGHEST) : arena_model::TOKEN,
                                           large ? BADGE / 2 : BADGE);
            _badge->set_fill(Fill::center, Fill::center);
        }
        _caption = column->add(label(arena_model::mode_title(_mode), 36));
        const int64_t from = rules["ranked_level"].whole(100);
        const std::string levels =
            ranked ? worded("%d УРОВЕНЬ", from) : worded("%d–%d УРОВНИ", rules["min_level"].whole(10), from - 1);
        for (const std::string& line : {levels, std::string(ranked ? "Очки рейтинга и звание" : "Бой за Жетоны")}) {
            _lines.push_back(column->add(label(line, phone ? 20 : 22)));
            _lines.back()->set_wrapped(true);
        }
        for (soft_label* text : {_caption, _lines[0], _lines[1]})
            text->set_align(Align::center);
    }

    void light(const std::string& own_mode) {
        const bool lit = own_mode == _mode;
        set_style(box(rgb(0x161412), lit ? BRIGHT : BORDER, 4, 14));
        _picture->set_own_tint(lit ? Colour() : Colour(0.38f, 0.38f, 0.38f));
        if (_badge)
            _badge->set_own_tint(lit ? Colour() : Colour(0.5f, 0.5f, 0.5f));
        community_layout::tint(*_caption, lit ? BRIGHT : MUTED);
        for (soft_label* line : _lines)
            community_layout::tint(*line, lit ? TEXT : MUTED);
    }

private:
    const std::string _mode;
    Art *_picture, *_badge = nullptr;
    soft_label* _caption;
    std::vector<soft_label*> _lines;
};

class fight_page : public arena_tab {
public:
    using arena_tab::arena_tab;

    void refresh() override {
        const Value& record = screen.record();
        if (record != _told) {
            _told = record;
            _mode = arena_model::mode_for(record["level"].whole(1));
            _show_card();
            _show_modes();
        }
        _tick();
    }

protected:
    void assemble() override {
        _add_card(*concept_layout::panel(*this, CARD));
        _add_modes(*concept_layout::panel(*this, MODES));
        set_updating(true);
    }
    void update(double) override {
        if (visible_in_tree())
            _tick();
    }

private:
    void _add_card(Column& panel) {
        const bool phone = safe_layout::phone();
        Column* column = content_of(panel);
        column->set_name("ArenaCard");
        auto* head = column->add<Series>(!phone);
        head->set_align(Fill::center);
        head->set_stretch(1, phone ? 0 : 1);
        _emblem = arena_layout::picture(*head, "", phone ? EMBLEM_ON_PHONE : EMBLEM);
        _emblem->set_fill(Fill::center, Fill::center);
        if (!phone) {
            // As large as there is room for it.
            _emblem->set_fill(Fill::whole, Fill::whole);
            _emblem->set_stretch(1, 1);
        }
        const Align align = phone ? Align::left : Align::center;
        auto* texts = head->add<Column>();
        texts->set_gap(4);
        texts->set_align(Fill::center);
        texts->set_stretch(1);
        _rank = concept_layout::text(*texts, "", 36, BRIGHT);
        _rating = concept_layout::text(*texts, "", 22);
        for (soft_label* text : {_rank, _rating})
            text->set_align(align);
        _progress = community_layout::progress(*column, AMBER);
        _progress->set_range(0, 1);
        auto* numbers = column->add<Grid>(phone ? 2 : 1);
        numbers->set_gaps(20, 4);
        numbers->set_even(true);
        const char* captions[] = {"У/С", "КД", "Побед", "Поражений"};
        for (size_t i = 0; i < _numbers.size(); i++) {
            auto* row = numbers->add<Row>();
            row->set_stretch(1);
            row->add(label(captions[i], 22, MUTED))->set_stretch(1);
            _numbers[i] = row->add(label("", 22));
        }
    }

    void _add_modes(Column& panel) {
        const bool phone = safe_layout::phone();
        Column* column = content_of(panel);
        _banner_row = column->add<Row>();
        _banner_row->set_gap(10);
        for (const char* mode : {"duel", "ranked"})
            _banners.push_back(_banner_row->add<mode_banner>(mode));
        _closed = concept_layout::text(
            *column, worded("Арена открывается с %d уровня.", arena_model::rules()["min_level"].whole(10)), 26, GOLD);
        _closed->set_align(Align::center);
        auto* pay = column->add<Row>();
        pay->set_align(Fill::center);
        arena_layout::picture(*pay, arena_model::TOKEN, TOKEN);
        _pay = pay->add(label("", 30, BRIGHT));
        _notes = concept_layout::text(*column, "", 20);
        _notes->set_align(Align::center);
        _open = {pay, _notes};

        _line = concept_layout::text(panel, "", 24);
        _line->set_name("ArenaSearchTime");
        _line->set_align(Align::center);
        _search = concept_layout::button(panel, "", [this] {
            // Whoever presses twice wants the same twice, not the opposite.
            if (Clock::now() < _turned_at + TWICE)
                return;
            const bool searching = screen.record().has("queue");
            screen.act(searching ? "arena_leave" : "arena_queue", searching ? "" : _mode);
        });
        _search->set_name("ArenaSearch");
        _search->override("font_size", 30.0);
        concept_layout::compact(*_search, ACTION_WIDTH, phone ? ACTION_ON_PHONE : ACTION);
        _open.insert(_open.end(), {_line, _search});
    }

    void _show_card() {
        const int64_t rank = _told["rank"].whole(1),
                      rating = std::clamp<int64_t>(_told["rating"].whole(), 0, checks::MOST_MONEY);
        _emblem->set_picture(community_layout::load(arena_model::emblem(rank)));
        _rank->set_text(arena_model::rank(rank)["name"].text());
        const bool ranked = _mode == "ranked";
        const Value next = arena_model::next_rank(rank);
        const int64_t missing = std::max<int64_t>(0, next["from"].whole() - rating);
        _rating->set_text(
            !ranked        ? worded("Звание растёт в Рейтинге с %d уровня", arena_model::rules()["ranked_level"].whole(100))
            : next.empty() ? worded("Рейтинг %d · вершина", rating)
                           : worded("Рейтинг %d · до звания «%s» %d", rating, next["name"].text(), missing));
        community_layout::tint(*_rating, ranked ? TEXT : MUTED);
        _progress->set_visible(ranked);
        _progress->set_value(arena_model::progress(static_cast<double>(rating), rank));
        _numbers[0]->set_text(worded("%d / %d", _told["kills"].whole(), _told["deaths"].whole()));
        _numbers[1]->set_text(arena_model::ratio(_told["kd"].real()));
        _numbers[2]->set_text(std::to_string(_told["wins"].whole()));
        _numbers[3]->set_text(std::to_string(_told["losses"].whole()));
    }

    void _show_modes() {
        for (mode_banner* banner : _banners)
            banner->light(_mode);
        if (!safe_layout::phone()) {
            // Alone there they would grow so high that only a wall is left of their picture.
            _banner_row->set_stretch(1, _mode.empty() ? 0 : 1);
            _banner_row->set_least(0, _mode.empty() ? HIGH_ALONE : 0);
        }
        _closed->set_visible(_mode.empty());
        for (Control* one : _open)
            one->set_visible(!_mode.empty());
        const bool first = _told["first_win_ready"].boolean();
        const int64_t times = _told["multiplier"].whole(1);
        const arena_model::Pay pay = arena_model::pay(_mode, first, times);
        _pay->set_text(worded("Победа: +%d Жетонов", pay.total));
        const Value& tokens = arena_model::rules()["tokens"];
        const int64_t weekend = tokens["weekend"].whole();
        const std::string wins =
            first ? worded("первая победа за день +%d", pay.first) : std::string("первая победа сегодня уже взята");
        const std::string days =
            times > 1 ? worded("выходные ×%d%s", times, times > weekend ? " Premium" : "")
                      : worded("в выходные ×%d, Premium ×%d", weekend, tokens["weekend_premium"].whole());
        _notes->set_text(wins + " · " + days);
        community_layout::tint(*_notes, first || times > 1 ? GREEN : MUTED);
    }

    // A search and a pause run on between two words of the server.
    void _tick() {
        if (_mode.empty())
            return;
        const Value &record = screen.record(), &queue = record["queue"];
        const bool searching = record.has("queue");
        const double left = record["paused_until"].real() - screen.now();
        if (searching != _searching) {
            _turned_at = _searching ? Clock::now() : 0;
            _searching = searching;
            _search->set_text(searching ? "ОТМЕНИТЬ ПОИСК" : "НАЙТИ БОЙ");
            searching ? selection(*_search, false) : primary(*_search);
        }
        _search->set_enabled(screen.connected() && (searching || left <= 0));
        // On a phone there is no room for more than matters now.
        const bool roomy = !safe_layout::phone();
        _notes->set_visible(roomy || (!searching && left <= 0));
        _open.front()->set_visible(roomy || searching || left <= 0);
        concept_layout::say(*_line, searching
                                        ? "Ищем соперника: " + arena_model::clock(screen.now() - queue["since"].real())
                                    : left > 0 ? "Поиск откроется через " + arena_model::clock(left)
                                               : "");
        community_layout::tint(*_line, searching ? BRIGHT : MUTED);
    }

    Value _told;
    std::string _mode;
    std::optional<bool> _searching;
    double _turned_at = 0;

    Art* _emblem = nullptr;
    soft_label *_rank = nullptr, *_rating = nullptr;
    Progress* _progress = nullptr;
    std::array<soft_label*, 4> _numbers = {};

    Row* _banner_row = nullptr;
    std::vector<mode_banner*> _banners;
    // Seen only by whoever may fight: first what a win brings.
    std::vector<Control*> _open;
    soft_label *_closed = nullptr, *_pay = nullptr, *_notes = nullptr, *_line = nullptr;
    soft_button* _search = nullptr;
};

}

Held<arena_tab> arena_tabs::fight(landscape_arena& screen) {
    return make<fight_page>(screen);
}
