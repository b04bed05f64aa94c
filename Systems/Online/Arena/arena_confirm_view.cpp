#include "Systems/Online/Arena/arena_confirm_view.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/arena_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Networking/social_snapshot.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/Online/community_layout.h"
#include "Systems/Online/online_layout.h"
#include "Systems/Retro/Figures/retro_portrait.h"

using namespace arena_layout;

namespace {

constexpr int NUMBER = 30;
constexpr Colour FOE = rgb(0xff6a4a), HURRY = rgb(0xff5a3a);
constexpr double USUAL_TIME = 20, FEW = 0.3;
constexpr int TICKS = 5;
// Cards come in from both sides, then all of it shakes.
constexpr double SLIDES = 0.45, SECOND_LATER = 0.08, HEADING = 0.22, SHAKES_UNTIL = 0.5, SHAKE = 6;
constexpr double OUTLINE = 2.5;
// Of a fighter's card, and how far it stays away from the edge of the screen.
constexpr double CARD = 480, EDGE = 76, EDGE_ON_PHONE = 44;

// For a desktop and for a phone.
struct Sizes {
    int heading;
    double face, face_in_group, ring, ring_in_group, button;
    // How far people stand out above their plates.
    double person, person_in_group;
};
const Sizes& sizes() {
    static constexpr Sizes DESKTOP{60, 144, 96, 132, 84, 320, 320, 200}, PHONE{45, 72, 48, 92, 56, 280, 200, 80};
    return safe_layout::phone() ? PHONE : DESKTOP;
}

std::string weapon_picture(const Value& card) {
    const std::string path = "Data/Art/Retro/icons/" + card["weapon_id"].text("unarmed") + ".png";
    return Picture::exists(path) ? path : "Data/Art/Retro/icons/unarmed.png";
}

// Before the picture of the pit, on no plate.
soft_label* line(Control& parent, std::string text, int points, const Colour& colour) {
    soft_label* made = concept_layout::text(parent, std::move(text), points, colour);
    made->set_align(Align::center);
    made->override("outline_size", OUTLINE);
    return made;
}

double eased(double share) {
    const double left = 1 - std::clamp(share, 0.0, 1.0);
    return 1 - left * left * left;
}

}

class arena_confirm_view::fighter_card : public Panel {
public:
    fighter_card(const Value& card, const std::string& mode, bool is_self) {
        const bool ranked = mode == "ranked", fight = ranked || mode == "duel", phone = safe_layout::phone();
        set_stretch(1);
        set_style(FieldTheme::plaque(10));
        set_fill(Fill::whole, Fill::center);
        _add_person(card, fight ? sizes().person : sizes().person_in_group);
        // A phone is wide and low.
        auto* parts = add<Series>(!phone || !fight);
        parts->set_gap(8);
        parts->set_align(Fill::center);
        arena_layout::picture(*parts, ranked ? arena_model::emblem(card["rank"].whole(1)) : weapon_picture(card),
                              fight ? sizes().face : sizes().face_in_group);
        auto* texts = parts->add<Column>();
        texts->set_gap(0);
        texts->set_stretch(1);
        const auto line = [texts](std::string text, int points, const Colour& colour) {
            soft_label* made = concept_layout::text(*texts, std::move(text), points, colour);
            made->set_align(Align::center);
            return made;
        };
        soft_label* name = line(card["name"].text(), 26, is_self ? BRIGHT : FieldTheme::TEXT);
        name->set_wrapped(false);
        name->set_most_lines(1);
        name->set_tooltip(card["name"].text());
        line(worded("Ур. %d", card["level"].whole()), 22, FieldTheme::TEXT);
        if (fight || !phone)
            line(ranked ? worded("%s · %d", arena_model::rank(card["rank"].whole(1))["name"].text(),
                                 card["rating"].whole())
                        : worded("Снаряжение\u00A0%d · Оружие\u00A0%d", rounded(card["gear"].real()),
                                 rounded(card["weapon"].real())),
                 20, FieldTheme::MUTED);
        _mark = line("", 26, FieldTheme::MUTED);
    }

    void show(bool ready) {
        _mark->set_text(ready ? "ГОТОВ" : "ЖДЁМ");
        community_layout::tint(*_mark, ready ? FieldTheme::GREEN : FieldTheme::MUTED);
        if (ready && !_ready)
            tween().to(this, Control::TINT, Colour(1.5f, 1.5f, 1.2f), 0.1).to(this, Control::TINT, Colour(), 0.25);
        _ready = ready;
    }

private:
    // He stands behind his plate and looks over it.
    void _add_person(const Value& card, double height) {
        constexpr double BEHIND = 4, ROOMY = 1700;
        if (!card["equipment"].is_record())
            return;
        // In a narrow window his head would cover the heading.
        if (!safe_layout::phone())
            height *= std::min(1.0, safe_layout::rect().width / ROOMY);
        auto* person = add<retro_portrait>(true);
        person->configure(card["equipment"], card["name"].view());
        person->set_behind(true);
        person->anchor({{0, 0, 1, 0}, {0, BEHIND - height, 0, BEHIND}});
    }

    soft_label* _mark;
    bool _ready = false;
};

arena_confirm_view::arena_confirm_view() : Popup(NUMBER) {
    set_name("ArenaConfirm");
    set_updating(true);
}

void arena_confirm_view::assemble() {
    _backdrop = backdrop(*this, 0.42f);
    auto* frame = add<safe_frame>(Size{safe_frame::ALL, safe_frame::ALL}, 16);
    _stage = frame;
    auto* column = frame->add<Column>();
    column->set_gap(4);
    _heading = column->add(FieldTheme::label("", sizes().heading, BRIGHT));
    _heading->set_align(Align::center);
    _heading->override("outline_size", OUTLINE);
    _subtitle = line(*column, "", 26, FieldTheme::TEXT);
    _middle = column->add<Row>();
    _middle->set_stretch(1, 1);
    _middle->set_align(Fill::center);
    auto* buttons = column->add<Row>();
    buttons->set_gap(16);
    buttons->set_align(Fill::center);
    _accept = _add_button(*buttons, "ArenaAccept", "arena_accept");
    FieldTheme::primary(*_accept);
    _decline = _add_button(*buttons, "ArenaDecline", "arena_decline");
    _decline->set_text("ОТКАЗАТЬСЯ");
    // Once there is an answer, whether he is ready stands in the match.
    service->response.connect(this, [this](const Value& answer) {
        if (answer["action"].view() == "arena_accept")
            _answered = false;
    });
    service->failed.connect(this, [this](const request_failure& failure) {
        if (failure.kind != request_failure::Kind::lost)
            _answered = false;
    });
    play("arena_found", 0);
}

soft_button* arena_confirm_view::_add_button(Control& parent, const char* name, const char* action) {
    auto* button = parent.add<soft_button>();
    button->set_name(name);
    button->override("font_size", 30.0);
    online_layout::action(*button, sizes().button);
    online_layout::answers(
        *button, [this] { return _match["id"]; }, [this, action] { _answer(action); });
    return button;
}

bool arena_confirm_view::_is_fight() const {
    return _match["mode"].view() == "duel" || _match["mode"].view() == "ranked";
}

void arena_confirm_view::show(const Value& match) {
    const bool is_new = match["id"] != _match["id"];
    _match = match;
    _expires = Clock::now() + match["expires"].real() - match["server_time"].real();
    if (is_new) {
        _answered = false;
        _born = Clock::now();
        _second = -1;
        _add_cards();
        const std::string mode = match["mode"].text();
        _backdrop->set_picture(community_layout::load(_is_fight() ? arena_model::FOUND : arena_model::GATHERED));
        _heading->set_text(mode == "duel" ? "БОЕЦ НАЙДЕН" : mode == "ranked" ? "РЕЙТИНГОВЫЙ БОЙ" : "ГРУППА СОБРАНА");
        _subtitle->set_text(mode == "duel"     ? "Дуэль на Подпольной арене"
                            : mode == "ranked" ? "На кону очки рейтинга и звание"
                                               : match["name"].text());
    }
    for (const auto& [id, card] : _cards)
        card->show(match["ready"].contains(id));
    update(0);
}

void arena_confirm_view::_add_ring(Control& parent, double side) {
    auto* holder = parent.add<Control>();
    holder->set_least(side, side);
    holder->set_fill(Fill::center, Fill::center);
    _ring = holder->add<Drawing>([this](Canvas& canvas, Size size) {
        constexpr double WIDTH = 8;
        const Point middle = size / 2;
        const double radius = std::min(size.x, size.y) / 2 - 4;
        canvas.ring(middle, radius, rgb(0, 0.65f), WIDTH);
        if (_share > 0)
            canvas.arc(middle, radius, -PI / 2, -PI / 2 + _share * TAU, _share > FEW ? BRIGHT : HURRY, WIDTH);
    });
    _ring->fill_parent();
    _seconds = holder->add(FieldTheme::label("", side > 90 ? 45 : 30));
    _seconds->set_align(Align::center);
    _seconds->fill_parent();
}

void arena_confirm_view::_add_cards() {
    _middle->clear();
    _cards.clear();
    const std::string mode = _match["mode"].text(), self = _match["self"].text();
    // The player's own comes first.
    std::vector<Value> people;
    for (const Value& card : _match["cards"].items())
        people.insert(card["id"].text() == self ? people.begin() : people.end(), card);
    const auto add_card = [&](Control& parent, const Value& card) {
        _cards[card["id"].text()] = parent.add<fighter_card>(card, mode, card["id"].text() == self);
    };
    if (!_is_fight()) {
        auto* column = _middle->add<Column>();
        column->set_stretch(1, 1);
        column->set_align(Fill::center);
        auto* row = column->add<Row>();
        row->set_gap(8);
        for (const Value& card : people)
            add_card(*row, card);
        return _add_ring(*column, sizes().ring_in_group);
    }
    for (size_t i = 0; i < people.size(); i++) {
        const double edge = safe_layout::phone() ? EDGE_ON_PHONE : EDGE;
        auto* side = _middle->add<Margin>(i == 0 ? Sides{edge, 0, 0, 0} : Sides{0, 0, edge, 0});
        side->set_stretch(1.4, 1);
        add_card(*side, people[i]);
        fighter_card* card = _cards[people[i]["id"].text()];
        card->set_wanted_width(CARD);
        card->set_fill(i == 0 ? Fill::start : Fill::end, Fill::center);
        if (i > 0)
            continue;
        auto* between = _middle->add<Column>();
        between->set_stretch(1, 1);
        between->set_align(Fill::center);
        _add_ring(*between, sizes().ring);
        const std::pair<std::string, Colour> lines[] = {
            {"ПРОТИВ", FOE}, {worded("Равенство сил %d%%", _match["fair"].whole()), FieldTheme::GREEN}};
        for (const auto& [text, colour] : lines)
            line(*between, text, colour == FOE ? 36 : 22, colour);
    }
}

void arena_confirm_view::_answer(const std::string& action) {
    if (_match.empty())
        return;
    if (action == "arena_accept") {
        _answered = true;
        play("arena_accept", -2);
    }
    service->act(action, social_snapshot::id_text(_match["id"]));
    _refresh();
}

void arena_confirm_view::_refresh() {
    const double left = _expires - Clock::now();
    const bool is_blocked = left <= 0 || !service->connected();
    const bool is_ready = _answered || _match["ready"].contains(_match["self"]);
    _accept->set_enabled(!is_blocked && !is_ready);
    _accept->set_text(is_ready ? "ГОТОВ" : "ПРИНЯТЬ");
    _decline->set_enabled(!is_blocked);
    // A hair above a whole second is that second.
    const int seconds = static_cast<int>(std::ceil(std::max(0.0, left - 0.05)));
    _seconds->set_text(std::to_string(seconds));
    _share = std::clamp(left / std::max(1.0, _match["seconds"].real(USUAL_TIME)), 0.0, 1.0);
    _ring->redraw();
    if (seconds != _second && seconds > 0 && seconds <= TICKS)
        play("arena_tick", -6);
    _second = seconds;
}

void arena_confirm_view::_move(double age) {
    const double come = std::clamp(age / HEADING, 0.0, 1.0), size = 2.4 - 1.4 * come * come;
    _heading->set_scale({size, size});
    _heading->set_opacity(come);
    const bool shakes = age >= HEADING && age < SHAKES_UNTIL;
    _stage->set_shift(shakes ? Point{std::sin(90 * age), std::cos(70 * age)} * (1 - age / SHAKES_UNTIL) * SHAKE
                             : Point{});
    if (!_is_fight())
        return;
    for (const auto& [id, card] : _cards) {
        const bool is_self = id == _match["self"].text();
        const double left = 1 - eased((age - (is_self ? 0 : SECOND_LATER)) / SLIDES);
        card->set_shift({(is_self ? -left : left) * _stage->size().x / 2, 0});
    }
}

void arena_confirm_view::update(double) {
    if (_match.empty())
        return;
    _refresh();
    const double age = Clock::now() - _born;
    _move(age);
    const float pulse = _accept->enabled() ? 0.5f + 0.5f * static_cast<float>(std::sin(5 * age)) : 0;
    _accept->set_own_tint(Colour().mixed({1.35f, 1.2f, 0.9f}, pulse));
}
