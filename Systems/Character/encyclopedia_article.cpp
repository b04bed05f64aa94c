#include "Systems/Character/encyclopedia_article.h"

#include <vector>

#include "Data/Models/campaign_model.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/npc_portrait_preview.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/shadowed_art.h"

namespace {

// Width by height.
constexpr double WIDE = 1.2;
constexpr const char* TABLE = "Data/Art/Encyclopedia/field_table.png";

bool is_item(const Value& entry) {
    return entry["kind"].view() == "item";
}

// People look at the reader, also those who stand in the history.
bool is_portrait(const Value& entry) {
    return entry["kind"].view() == "npc" || entry["source"].view() == "nikolai" || entry["source"].view() == "mikhail";
}

}

Picture encyclopedia_article::picture(const Value& entry) {
    const std::string path = entry["art"].text();
    const Picture its = is_item(entry) ? item_icon::texture_for(item_catalog::definition(entry["source"].text()))
                        : !path.empty() && Picture::exists(path) ? Picture::load(path)
                                                                 : Picture();
    return its ? its : FieldTheme::icon("encyclopedia");
}

encyclopedia_article::encyclopedia_article(const Value& profile, const Value& entry) {
    set_name("ArchiveArticle");
    set_style(FieldTheme::plaque(8));
    auto* spread = add<Row>();
    spread->set_name("ArchiveSpread");
    spread->set_gap(22);
    auto* hero = spread->add<Control>();
    hero->set_name("ArchiveHero");
    hero->set_clips(true);
    hero->set_stretch(1.12, 1);
    if (is_item(entry)) {
        hero->add<Art>(Picture::load(TABLE), Art::Fit::cover)->fill_parent();
        auto* thing = hero->add<shadowed_art>(picture(entry));
        thing->set_name("ArchiveObjectArt");
        thing->set_hard(true);
        thing->fill_parent(60);
        art_frame::attach(*hero);
    } else {
        auto* art = hero->add<Art>(picture(entry));
        // Whole, with its forehead and its paws: a high picture leaves the room beside it to the text.
        if (const Size size = art->shown().size(); size.x < WIDE * size.y)
            hero->set_stretch(0.6, 1);
        art->set_name("ArchiveObjectArt");
        art->set_material(even_pixels());
        art->fill_parent();
        if (is_portrait(entry))
            npc_portrait_preview::attach(*art, entry["name"].text());
        else
            art_frame::attach(*art);
    }
    Scroll* scroll = concept_layout::hinted_scroll(*spread);
    scroll->set_name("ArchiveReading");
    auto* texts = scroll->add<Column>();
    texts->set_gap(18);
    concept_layout::text(*texts, entry["name"].text(), 45, FieldTheme::GOLD);
    concept_layout::text(*texts, entry["description"].text(), 23);
    concept_layout::text(*texts, "ИЗ ПОЛЕВЫХ ЗАПИСЕЙ", 18, FieldTheme::MUTED);
    concept_layout::text(*texts, entry["history"].text(), 23);
    if (entry.has("code_lock"))
        _add_code(*texts, profile, entry["code_lock"].text());
}

void encyclopedia_article::_add_code(Control& texts, const Value& profile, const std::string& lock) {
    const Value digits = campaign_model::code_fragments(profile, lock);
    const Value& fragments = campaign_model::lock(lock)["fragments"];
    std::vector<std::string> shown;
    for (const Value& part : digits.items())
        shown.push_back(part.view().empty() ? "_ _" : part.text());
    auto* code = concept_layout::text(texts, text::join(shown, " · "), 45, FieldTheme::GOLD);
    code->set_name("ArchiveCode");
    code->set_align(Align::center);
    for (size_t i = 0; i < fragments.size(); i++) {
        const Value& fragment = fragments[i];
        const bool known = !digits[i].view().empty();
        const std::string about =
            known ? digits[i].text() + " · " + fragment["source"].text() : fragment["hint"].text();
        concept_layout::text(texts, fragment["sector_name"].text() + " — " + about, 23,
                             known ? FieldTheme::TEXT : FieldTheme::MUTED)
            ->set_name("ArchiveCodeFragment" + std::to_string(i));
    }
}
