#include "Systems/Online/Arena/landscape_finder.h"

#include "Data/Models/arena_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

namespace {

constexpr double REFRESH_SECONDS = 5;
constexpr Colour FIGHT = rgb(0xff9a5a), NIGHT = rgb(0x0e1213), WARM = rgb(0x33210c);
constexpr double APP = 64, APP_ON_PHONE = 40;
constexpr double EDGE = 4;

// A boss before its own place, and what is to be said about it at the foot of the picture.
class boss_plate : public Panel {
public:
    boss_plate(const Value& row, std::function<void()> seek) {
        const bool phone = safe_layout::phone();
        set_stretch(1, 1);
        set_least(0, phone ? 330 : 420);
        _picture =
            add(even_art(community_layout::load(arena_model::picture(worded(arena_model::BOSS, row["id"].text())))));
        _picture->set_fit(Art::Fit::cover);
        _picture->set_needs_room(false);
        _picture->fill_parent(EDGE);
        add<Drawing>([this](Canvas& canvas, Size size) {
            const Colour ground = _is_sought ? WARM : NIGHT;
            canvas.gradient({0, 0.4 * size.y, size.x, 0.35 * size.y}, ground.with_alpha(0), ground.with_alpha(0),
                            ground.with_alpha(0.86f), ground.with_alpha(0.86f));
            canvas.rect({0, 0.75 * size.y, size.x, 0.25 * size.y}, ground.with_alpha(0.86f));
        })->fill_parent(EDGE);
        auto* foot = add<Column>();
        foot->set_gap(2);
        foot->set_align(Fill::end);
        _name = foot->add(label("", 30));
        _name->set_most_lines(1);
        _place = concept_layout::text(*foot, "", 22, MUTED);
        _place->set_most_lines(2);
        auto* last = foot->add<Row>();
        last->set_gap(8);
        _state = concept_layout::text(*last, "", 22);
        set_points(*_state, phone ? 21 : 20);
        _state->set_fill(Fill::whole, Fill::center);
        _seek = concept_layout::button(*last, "В ПОИСК", std::move(seek));
        _seek->set_name("FinderSeek_" + row["id"].text());
        _seek->set_fill(Fill::end, Fill::end);
        _seek->set_least(phone ? 110 : 150, 56);
    }

    void show(const Value& row, const std::string& sought) {
        if (row == _row && sought == _sought)
            return;
        _row = row;
        _sought = sought;
        const bool fits = row["fits"].boolean();
        _is_sought = row["id"].view() == sought;
        set_style(box(PANEL, _is_sought ? arena_layout::BRIGHT : BORDER, 4, 14));
        _picture->set_own_tint(fits ? Colour() : Colour(0.55f, 0.55f, 0.55f));
        _name->set_text(row["name"].text());
        community_layout::tint(*_name, fits ? GOLD : MUTED);
        _place->set_text(
            worded("%s · %d–%d уровни", row["place"].text(), row["min_level"].whole(), row["max_level"].whole()));
        const bool can = fits && sought.empty();
        can ? primary(*_seek) : selection(*_seek, false);
        _seek->set_enabled(can);
    }

    void tick(double now) {
        const std::string_view status = _row["status"].view();
        const int64_t waiting = _row["waiting"].whole();
        if (_row["closed"].boolean())
            return _tell("Откроется по заданию", MUTED);
        if (status == "battle")
            return _tell("Идёт бой", FIGHT);
        if (status == "respawn")
            return _tell("Возродится через " + arena_model::clock(_row["until"].real() - now), MUTED);
        _tell("На месте" + (waiting > 0 ? worded(" · в поиске: %d", waiting) : std::string()), GREEN);
    }

private:
    void _tell(const std::string& state, const Colour& colour) {
        _state->set_text(state);
        community_layout::tint(*_state, colour);
    }

    Value _row;
    std::string _sought;
    bool _is_sought = false;
    Art* _picture;
    soft_label *_name, *_place, *_state;
    soft_button* _seek;
};

}

void landscape_finder::assemble() {
    auto* column = add<Column>();
    column->set_gap(8);
    _add_head(*column);
    _bosses = concept_layout::hinted_scroll(*column, scroll_hint::WALLPAPER)->add<ShownList>();
    _bosses->set_gaps(8, 8);
    _bosses->set_column_width(300, 1, 3);
    _bosses->set_even(true);
    _bosses->set_stretch(1, 1);
    if (service) {
        service->changed.connect(this, &landscape_finder::_follow);
        service->response.connect(this, [this](const Value& answer) {
            // Whoever is back wants to see it.
            if (answer["action"].view() == "finder_return")
                return closed.emit();
            const Value& told = answer["finder_board"];
            if (!told.is_record())
                return;
            _board = told["rows"];
            _time.hear(told["server_time"]);
            _show_board();
        });
        service->failed.connect(this, [this](const request_failure& failure) { show_error(failure.message); });
        _ask();
    }
    set_updating(true);
    _follow();
}

void landscape_finder::_add_head(Control& parent) {
    const bool phone = safe_layout::phone();
    auto* plate = parent.add<Panel>();
    plate->set_style(plaque(phone ? 6 : 12));
    auto* row = plate->add<Row>();
    arena_layout::picture(*row, "Data/Art/Retro/ui/os/app_finder.png", phone ? APP_ON_PHONE : APP);
    // On phones the bosses need the height.
    auto* texts = row->add<Series>(!phone);
    texts->set_gap(phone ? 24 : 0);
    texts->set_stretch(1);
    texts->set_align(Fill::center);
    _title = texts->add(label("", 30, arena_layout::BRIGHT));
    if (!phone)
        _title->set_most_lines(1);
    _title->set_fill(Fill::start, Fill::center);
    _subtitle = concept_layout::text(*texts, "", 22);
    _subtitle->set_most_lines(2);
    _subtitle->set_fill(Fill::whole, Fill::center);
    _leave = concept_layout::button(*row, "ОТМЕНИТЬ ПОИСК", [this] { _act("finder_leave"); });
    _leave->set_name("FinderLeave");
    _return = concept_layout::button(*row, "ВЕРНУТЬСЯ", [this] { _act("finder_return"); });
    _return->set_name("FinderReturn");
    primary(*_return);
    for (soft_button* button : {_leave, _return})
        button->set_fill(Fill::end, Fill::center);
}

void landscape_finder::_act(const char* action, const std::string& boss) {
    show_error({});
    if (service)
        service->act(action, boss);
}

void landscape_finder::_ask() {
    _asked = Clock::now();
    // What the player has asked for comes first.
    if (service->connected() && (!service->busy() || service->command().empty()))
        service->act("finder_board");
}

void landscape_finder::_follow() {
    if (service)
        _finder = service->snapshot()["finder"];
    _time.hear(_finder["queue"]["server_time"]);
    _show_board();
}

void landscape_finder::_show_board() {
    const std::string sought = _finder["queue"]["boss"].text();
    _bosses->show(
        _board, [](const Value& row) { return row["id"].text(); },
        [this](const Value& row) {
            return make<boss_plate>(row, [this, id = row["id"].text()] { _act("finder_queue", id); });
        },
        [&sought](boss_plate& plate, const Value& row) { plate.show(row, sought); });
    _tick();
}

void landscape_finder::_tick() {
    const Value &queue = _finder["queue"], &back = _finder["back"];
    const bool searching = !queue.empty(), open = !searching && !back.empty();
    const double now = _time.now();
    _leave->set_visible(searching);
    _return->set_visible(open);
    _title->set_text(searching ? queue["name"].text() : "ПОИСК ГРУППЫ");
    _subtitle->set_text(searching ? worded("В поиске %d из %d · %s", queue["waiting"].whole(1), queue["need"].whole(5),
                                           arena_model::clock(now - queue["since"].real()))
                        : open ? worded("Дорога назад: %s · ещё %s", back["place"].text(),
                                        arena_model::clock(back["until"].real() - back["server_time"].real()))
                               : "Для тех, кто играет один: сервер соберёт группу и перенесёт её к боссу.");
    for (Node* plate : _bosses->children())
        dynamic_cast<boss_plate&>(*plate).tick(now);
}

void landscape_finder::update(double) {
    if (!visible_in_tree())
        return;
    _tick();
    if (service && Clock::now() > _asked + REFRESH_SECONDS)
        _ask();
}
