#include "Systems/Character/pass_rewards.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/battle_pass_model.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/scroll.h"
#include "Systems/Character/battle_pass_view.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Trading/black_market_art.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/reward_material.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

namespace {

constexpr double WIDTH = 194, STEP = 204;
constexpr double TITLE = 22;
constexpr Colour PREMIUM = rgb(0xedcc88), READY = rgb(0xa3c996);

// The strip is as high as it is: larger letters would push the names of the lower cards out of sight.
soft_label* fixed(soft_label* label) {
    label->set_mark(text_scale::CATEGORY, "fixed");
    return label;
}

bool is_last(const Value& reward) {
    return reward["level"] == battle_pass_model::data()["levels"];
}

std::string title(const Value& reward) {
    int64_t pieces = 0;
    for (const Value& item : reward["items"].items())
        pieces += item[1].whole();
    return reward["name"].text() +
           (pieces > 0 ? worded(" · %d\u00A0шт.", pieces) : worded(" · %d\u00A0₽", reward["rubles"].whole()));
}

Held<Control> picture_of(const Value& reward) {
    if (is_last(reward) && reward["track"].view() == "main")
        return even_art(Picture::load(battle_pass_view::OPERATOR));
    if (reward["items"].empty())
        return even_art(black_market_art::icon("ruble"));
    return make<item_icon>(item_catalog::definition(reward["items"][0][0].text()), Value(), false);
}

}

void pass_rewards::assemble() {
    set_stretch(1, 1);
    _scroll = add<Scroll>();
    _scroll->set_name("PassRewardScroll");
    _scroll->set_bars(Scroll::Bar::automatic, Scroll::Bar::off);
    _strip = _scroll->add<Control>();
    _strip->set_least(battle_pass_model::data()["levels"].real() * STEP - (STEP - WIDTH), 300);
    _scroll->scrolled.connect(this, [this] { _follow(); });
    _scroll->resized.connect(this, [this] { _follow(); });
}

void pass_rewards::_follow() {
    const double from = _scroll->offset().x;
    const auto first = std::max<int64_t>(1, static_cast<int64_t>(from / STEP));
    const auto last = std::min<int64_t>(battle_pass_model::data()["levels"].whole(),
                                        static_cast<int64_t>(std::ceil((from + _scroll->size().x) / STEP)) + 1);
    std::erase_if(_levels, [&](const auto& entry) {
        const bool seen = first <= entry.first && entry.first <= last;
        if (!seen)
            entry.second.column->free_later();
        return !seen;
    });
    for (int64_t level = first; level <= last; level++)
        if (!_levels.contains(level))
            _levels[level] = _make(level);
}

pass_rewards::Level pass_rewards::_make(int64_t number) {
    auto* column = _strip->add<Column>();
    const double left = static_cast<double>(number - 1) * STEP;
    column->anchor({{0, 0, 0, 1}, {left, 0, left + WIDTH, -4}});
    column->set_gap(7);
    // On a phone the cards need the room, and they name their level themselves.
    if (!safe_layout::phone())
        fixed(column->add(FieldTheme::label(worded("%02d", number), 22, FieldTheme::GOLD)))->set_align(Align::center);
    Level level{column, {}};
    for (const char* track : {"main", "premium"})
        if (const Value reward = battle_pass_model::reward(track, number); !reward.is_null())
            level.cards.push_back(_add_card(*column, reward));
    return level;
}

pass_rewards::Card pass_rewards::_add_card(Control& parent, const Value& reward) {
    const bool premium = reward["track"].view() == "premium";
    auto* button = parent.add<soft_button>();
    button->set_name("Reward_" + reward["track"].text() + std::to_string(reward["level"].whole()));
    button->override("most_width", 0.0);
    button->set_stretch(1, 1);
    const Colour rarity =
        Colour::from_hex(item_catalog::rarity(reward["rarity"].view())["color"].text(), rgb(0x929ca1));
    auto material =
        std::make_shared<reward_material>(reward_look{.premium = premium || is_last(reward), .rarity = rarity});
    for (const char* state : {"normal", "hover", "pressed", "hover_pressed", "disabled"})
        button->override(state, Style(material));
    button->pressed.connect(this, [this, reward] { chosen.emit(reward); });
    auto* column = button->add<Column>();
    column->set_gap(2);
    auto* head = column->add<Row>();
    head->set_name("RewardHead");
    soft_label* line =
        fixed(head->add(FieldTheme::label(premium ? "PREMIUM" : "ПРОПУСК", 14, premium ? PREMIUM : FieldTheme::MUTED)));
    line->set_stretch(1);
    soft_label* state = fixed(head->add(FieldTheme::label("", 14, FieldTheme::GOLD)));
    auto art = picture_of(reward);
    art->set_name("RewardArt");
    art->set_least(0, 36);
    art->set_stretch(1, 1);
    column->add(std::move(art));
    // Room for two lines always, so that all cards of a line stand at one height.
    auto* place = column->add<Control>();
    const Font& font = FieldTheme::BODY_FONT;
    place->set_least(0, 2 * font.line_height(TITLE));
    auto* name = fixed(concept_layout::text(*place, title(reward), 16));
    name->fill_parent();
    name->set_align(Align::center);
    name->set_most_lines(2);
    name->override("font_size", TITLE);
    const Card card{reward, line, state, material};
    _show(card);
    return card;
}

void pass_rewards::_show(const Card& card) const {
    const std::string track = card.reward["track"].text();
    const int64_t level = card.reward["level"].whole();
    const bool owned = battle_pass_model::owned(_profile, track, level);
    const bool ready = battle_pass_model::available(_profile, track, level, now());
    // What can be had calls in the middle, without a word beside it; what one has needs none either.
    const bool alone = ready || owned;
    card.line->set_visible(!alone);
    card.state->set_stretch(alone ? 1 : 0);
    card.state->set_align(alone ? Align::center : Align::right);
    card.state->set_text(owned ? "ПОЛУЧЕНО" : ready ? "ПОЛУЧИТЬ" : worded("УР. %d", level));
    card.state->override("font_color", chrome_palette::color(ready ? READY : FieldTheme::GOLD));
    reward_look look = card.material->look();
    look.available = ready;
    look.claimed = owned;
    card.material->set_look(look);
}

void pass_rewards::update_profile(const Value& newer) {
    _profile = newer;
    for (const auto& [number, level] : _levels)
        for (const Card& card : level.cards)
            _show(card);
}
