#include "Systems/Field/guide_dialog.h"

#include "Data/Models/guide_model.h"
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
    line(*body, format("У вас %d ₽", profile["rubles"].whole()), 16, FieldTheme::GOLD);
    for (const Value& offer : offers.items())
        _add_offer(offer, guide["id"].text("guide"));
    popup(guide["name"].text("Путеводитель"), 520, 520);
}

void guide_dialog::_add_offer(const Value& offer, const std::string& guide) {
    const std::string to = offer["map_id"].text(), why = offer["why"].text();
    auto* row = body->add<Row>();
    row->set_name("Guide_" + to);
    row->set_gap(10);
    line(*row, format("%s · ур. %d", offer["name"].text(), offer["level"].whole()), 16,
         why.empty() ? FieldTheme::TEXT : FieldTheme::MUTED);
    row->add(FieldTheme::label(why == "level" ? "мал уровень" : format("%d ₽", offer["price"].whole()), 16,
                               why.empty() ? FieldTheme::GOLD : BLOCKED));
    auto* go = row->add<soft_button>("Ехать");
    go->set_name("GuideGo_" + to);
    go->set_least(110, 62);
    go->set_enabled(why.empty());
    go->pressed.connect(this, [this, guide, to] {
        set_visible(false);
        ride.emit(guide, to);
    });
}
