#include "Systems/Character/landscape_achievements.h"

#include <algorithm>

#include "Data/Models/achievement_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/grid.h"
#include "Systems/Character/achievement_card.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"

void landscape_achievements::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    _summary = whole->add<view_heading>("ДОСТИЖЕНИЯ", "town")->tools->add(FieldTheme::label("", 30, FieldTheme::GOLD));
    auto* row = whole->add<Row>();
    row->set_gap(8);
    row->set_stretch(1, 1);
    auto* sidebar = row->add<Column>();
    sidebar->set_gap(8);
    for (const Value& category : achievement_model::data()["categories"].items()) {
        const std::string id = category["id"].text();
        auto* button = concept_layout::button(*sidebar, category["name"].text(), [this, id] { _show(id); });
        button->set_wrapped(true);
        button->override("most_width", 0.0);
        button->set_least(156, 64);
        _categories[id] = button;
    }
    _scroll = concept_layout::hinted_scroll(*row, scroll_hint::WALLPAPER);
    _cards = _scroll->add<Grid>();
    _cards->set_column_width(230, 1, 4);
    _cards->set_even(true);
    _cards->set_gaps(10, 10);
    _show("combat");
}

void landscape_achievements::_show(const std::string& category) {
    _cards->clear();
    _scroll->set_offset({});
    for (const auto& [id, button] : _categories)
        FieldTheme::selection(*button, id == category);
    for (const Value& entry : achievement_model::data()["cards"].items()) {
        if (entry["category"].view() != category)
            continue;
        auto card = make<achievement_card>();
        card->entry = entry;
        card->profile = profile;
        card->set_stretch(1);
        _cards->add(std::move(card));
    }
    _count();
}

void landscape_achievements::_count() {
    const Value& all = achievement_model::data()["cards"];
    const int64_t earned = std::ranges::count_if(
        all.items(), [this](const Value& card) { return achievement_model::earned(profile, card["id"].view()); });
    _summary->set_text(worded("%d / %d", earned, all.size()));
}

void landscape_achievements::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    bool touched = false;
    for (const char* section : {"achievements", "field_record", "workshop", "campaign", "radio"})
        touched |= changed(section);
    if (!_cards || !touched)
        return;
    _count();
    for (Node* card : _cards->children())
        static_cast<achievement_card*>(card)->refresh(profile);
}
