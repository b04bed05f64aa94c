#include "Systems/Field/guide_dialog.h"

#include "Data/Models/gang_model.h"
#include "Data/Models/guide_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/art.h"
#include "Systems/UI/npc_portrait.h"

namespace {

constexpr double FACE = 96;
constexpr Colour BLOCKED = rgb(0xe0473a);

soft_label* line(Control& parent, std::string text, int points, const Colour& colour) {
    soft_label* made = parent.add(FieldTheme::label(std::move(text), points, colour));
    made->set_wrapped(true);
    made->set_stretch(1);
    return made;
}

Row* add_row(Control& parent, std::string text, const Colour& colour) {
    auto* row = parent.add<Row>();
    row->set_gap(10);
    line(*row, std::move(text), 16, colour);
    return row;
}

soft_button* add_button(Row& row, const char* caption) {
    auto* button = row.add<soft_button>(caption);
    button->set_least(110, 62);
    return button;
}

}

guide_dialog::guide_dialog() {
    set_name("GuideDialog");
    ok->set_visible(false);
    cancel->set_text("Закрыть");
}

void guide_dialog::open(const Value& profile, std::string_view map, const Value& guide) {
    body->clear();
    auto* head = body->add<Row>();
    head->set_gap(12);
    auto* face = head->add<Art>(npc_portrait::face(guide["npc"].view()), Art::Fit::cover);
    face->set_least(FACE, FACE);
    face->set_hard(true);
    line(*head, "— Садись, довезу куда скажешь, где ты уже бывал. Чем дальше, тем дороже: бензин нынче на вес золота.",
         17, FieldTheme::TEXT);
    const Value offers = guide_model::offers(profile, map);
    if (offers.empty())
        line(*body, "Вы ещё не бывали в других деревнях с путеводителем. Побывайте — и он отвезёт туда в любой момент.",
             16, FieldTheme::MUTED);
    line(*body, worded("У вас %d ₽", profile["rubles"].whole()), 16, FieldTheme::GOLD);
    for (const Value& offer : offers.items())
        _add_offer(offer, guide["id"].text("guide"));
    for (const Value& region : travel_model::map_definition(map)["regions"].items())
        if (region["resident"]["npc_id"] == guide["npc"] && region["resident"]["lands_out"].boolean())
            _add_lands(guide["npc"].text());
    popup(guide["name"].text("Путеводитель"), 520, 520);
}

void guide_dialog::_add_offer(const Value& offer, const std::string& guide) {
    const std::string to = offer["map_id"].text(), why = offer["why"].text();
    const bool possible = why.empty();
    auto* row = add_row(*body, worded("%s · ур. %d", offer["name"].text(), offer["level"].whole()),
                        possible ? FieldTheme::TEXT : FieldTheme::MUTED);
    row->set_name("Guide_" + to);
    row->add(FieldTheme::label(why == "level" ? "мал уровень" : worded("%d ₽", offer["price"].whole()), 16,
                               possible ? FieldTheme::GOLD : BLOCKED));
    soft_button* go = add_button(*row, "Ехать");
    go->set_name("GuideGo_" + to);
    go->set_enabled(possible);
    go->pressed.connect(this, [this, guide, to] {
        set_visible(false);
        ride.emit(guide, to);
    });
}

void guide_dialog::_add_lands(const std::string& npc) {
    auto* row = add_row(*body, worded("Хищные земли · ур. %d", gang_model::rules()["hq"]["lands_level"].whole()),
                        FieldTheme::TEXT);
    soft_button* ask = add_button(*row, "Узнать");
    ask->set_name("GuideLands");
    ask->pressed.connect(this, [this, npc] {
        set_visible(false);
        talk.emit(npc);
    });
}
