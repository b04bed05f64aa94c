#include "Systems/Quests/quest_tracker.h"

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/range.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Several places of one village name it once: «Раздолье · Лесок за огородами, Восточный лесок».
std::string brief(const std::string& places) {
    constexpr std::string_view BETWEEN = " · ";
    const std::string village = places.substr(0, places.find(BETWEEN));
    return text::replace(places, worded("%s%s%s", BETWEEN, village, BETWEEN), ", ");
}

}

quest_tracker::quest_tracker() {
    set_name("QuestTracker");
    set_pointer(Pointer::ignores);
    set_gap(7);
    set_visible(false);
    resized.connect(this, &quest_tracker::_keep_on_screen);
}

// Large letters need more room than there may be: the last quests wait unseen.
void quest_tracker::_keep_on_screen() {
    constexpr double MARGIN = 12;
    const auto* field = dynamic_cast<const Control*>(parent());
    if (!field || area().bottom() <= field->size().y - MARGIN)
        return;
    const Nodes lines = children();
    size_t last = lines.size();
    while (last > 2 && !lines[last - 1]->visible())
        last -= 2;
    for (size_t i = last - 2; last > 2 && i < last; i++)
        lines[i]->set_visible(false);
}

void quest_tracker::update_profile(const Value& profile) {
    Value rows = Value::list();
    for (const Value& id : campaign_model::tracked(profile).items())
        rows.add(Value::record({{"name", campaign_model::quest(id.view())["name"]},
                                {"goal", campaign_model::tracking_goal(profile, id.view())}}));
    if (rows == _rows)
        return;
    _rows = rows;
    clear();
    set_visible(!rows.empty());
    int number = 1;
    for (const Value& row : rows.items()) {
        const Value goal = row["goal"];
        std::string line = worded("%d. %s · %s", number++, goal["label"].text(), brief(goal["place"].text()));
        // Two quests may want the same of him.
        if (std::ranges::count_if(rows.items(), [&](const Value& other) { return other["goal"] == goal; }) > 1)
            line += worded(" («%s»)", row["name"].text());
        auto* text = add(FieldTheme::label(std::move(line), 16));
        text->set_wrapped(true);
        text->set_tooltip(row["name"].text());
        auto* bar = add<Progress>();
        bar->set_least(0, 4);
        bar->override("background", FieldTheme::meter_track(rgb(0x0b1014)));
        bar->override("fill", FieldTheme::box(FieldTheme::GOLD, rgb(0, 0), 0, 0));
        bar->set_range(0, std::max(1.0, goal["need"].real()));
        bar->set_value(goal["have"].real());
    }
}

// A soft shade that makes the letters stand out of any room.
void quest_tracker::draw(Canvas& canvas) {
    canvas.box({-3, -2, size().x + 6, size().y + 4},
               {.fill = rgb(0, 0.15f), .radius = 8, .shadow = rgb(0, 0.6f), .shadow_size = 10});
}
