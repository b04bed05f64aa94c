#include "Systems/Inventory/status_info.h"

#include <algorithm>

#include "Data/Models/server_time.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/text_scale.h"

namespace {

constexpr int NUMBER = 29;

class status_card : public Panel {
public:
    status_card(const Value& status, bool selected) {
        set_name("Status_" + status["id"].text());
        set_style(FieldTheme::box(FieldTheme::PANEL, selected ? FieldTheme::GOLD : FieldTheme::BORDER, 4, 12));
        auto* row = add<Row>();
        auto* icon = row->add(even_art(Picture::load(status["icon"].text())));
        icon->set_least(64, 64);
        icon->set_fill(Fill::center, Fill::start);
        auto* texts = row->add<Column>();
        texts->set_gap(4);
        texts->set_stretch(1);
        concept_layout::text(*texts, status["name"].text(), 22, FieldTheme::GOLD);
        concept_layout::text(*texts, status["description"].text(), 20);
        _time = concept_layout::text(*texts, "", 18, FieldTheme::MUTED);
    }
    void show(const std::string& left) {
        _time->set_text(left.empty() ? "Действует, пока сохраняется причина" : "Осталось " + left);
    }

private:
    soft_label* _time;
};

// As high as what he has; more of it scrolls. Large letters break the description into more lines.
Size size_for(const Value& statuses) {
    constexpr double HEADING = 130, LEAST = 280, MOST = 610;
    const double card = text_scale::factor() > 1 ? 280 : 160;
    return {720, std::clamp(HEADING + card * static_cast<double>(statuses.size()), LEAST, MOST)};
}

}

status_info::status_info(const Value& statuses, double now, std::string selected)
    : page_window(NUMBER, size_for(statuses), "СОСТОЯНИЕ ПЕРСОНАЖА"), _selected(std::move(selected)) {
    auto* list = concept_layout::hinted_scroll(*body)->add<Column>();
    _nothing = concept_layout::text(*list, "Активных эффектов нет.");
    _cards = list->add<ShownList>();
    _cards->set_gaps(0, 12);
    update_statuses(statuses, now);
}

std::string status_info::time_left(const Value& status, double now) {
    if (!status.has("expires_at"))
        return {};
    const int64_t seconds = countdown_seconds(status["expires_at"].real() - now);
    return worded("%d:%02d", seconds / 60, seconds % 60);
}

void status_info::update_statuses(const Value& statuses, double now) {
    _nothing->set_visible(statuses.empty());
    _cards->show(
        statuses, [](const Value& status) { return status["id"].text(); },
        [this](const Value& status) { return make<status_card>(status, status["id"].view() == _selected); },
        [now](status_card& card, const Value& status) { card.show(time_left(status, now)); });
}
