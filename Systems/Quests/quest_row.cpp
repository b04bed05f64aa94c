#include "Systems/Quests/quest_row.h"

#include "Data/Models/campaign_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/series.h"
#include "Systems/Quests/quest_list.h"
#include "Systems/UI/npc_portrait.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double FACE = 88;

soft_label* line(Control& parent, std::string text, int points, const Colour& colour) {
    auto* made = parent.add(FieldTheme::label(std::move(text), points, colour));
    made->set_wrapped(true);
    return made;
}

}

quest_row::quest_row(const std::string& quest_id) : _quest(quest_id) {
    const Value& quest = campaign_model::quest(quest_id);
    const std::string npc = quest["npc"].text();
    set_name("Quest_" + quest_id);
    override("most_width", 0.0);
    auto* row = add<Row>();
    row->set_gap(12);
    auto* face = row->add(even_art(npc_portrait::face(npc)));
    face->set_least(FACE, FACE);
    face->set_fill(Fill::center, Fill::center);
    auto* texts = row->add<Column>();
    texts->set_gap(0);
    texts->set_align(Fill::center);
    texts->set_stretch(1);
    _name = line(*texts, quest["name"].text(), 22, FieldTheme::GOLD);
    line(*texts, worded("Ур. %d · %s", quest["level"].whole(), campaign_model::data()["npcs"][npc]["name"].text(npc)),
         18, FieldTheme::TEXT);
    _status = line(*texts, "", 18, FieldTheme::MUTED);
    if (quest["icon"].view() == "house")
        row->add(even_art(Picture::load("Data/Art/Retro/ui/hud/marker_house.png")))->set_least(32, 32);
}

void quest_row::show(const Value& profile, bool chosen, bool faded) {
    const std::string status = quest_list::status(profile, _quest);
    FieldTheme::list_row(*this, chosen);
    _name->override("font_color", faded ? FieldTheme::MUTED : FieldTheme::GOLD);
    _status->set_text(status);
    _status->override("font_color", status == "Можно сдать" ? FieldTheme::GREEN : FieldTheme::MUTED);
}
