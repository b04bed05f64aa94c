#include "Systems/Character/achievement_card.h"

#include "Data/Models/achievement_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Interface/art.h"
#include "Systems/UI/achievement_frame.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

Picture picture_of(const Value& card) {
    const auto [path, region] = achievement_model::art(card);
    const Picture whole = Picture::load(path);
    const Size size = whole.size();
    return whole.part({region.x * size.x, region.y * size.y, region.width * size.x, region.height * size.y});
}

}

achievement_card::achievement_card() {
    set_pointer(Pointer::ignores);
}

void achievement_card::assemble() {
    const bool earned = achievement_model::earned(profile, entry["id"].view());
    set_name("Achievement_" + entry["id"].text());
    set_style(std::make_shared<achievement_frame>(static_cast<int>(entry["tier"].whole(1)), earned));
    auto* parts = add<Series>(!compact);
    parts->set_gap(8);
    auto* art = parts->add<Art>(picture_of(entry));
    art->set_material(even_pixels());
    art->set_least(100, 100);

    auto* texts = parts->add<Column>();
    texts->set_gap(5);
    texts->set_stretch(1);
    const auto add_line = [this, texts](std::string text, int points, const Colour& color) {
        soft_label* line = texts->add(FieldTheme::label(std::move(text), points, color));
        line->set_wrapped(true);
        line->set_align(compact ? Align::left : Align::center);
        return line;
    };
    add_line(earned ? "ДОСТИЖЕНИЕ ПОЛУЧЕНО" : "НЕ ПОЛУЧЕНО", 16, FieldTheme::GOLD);
    title = add_line(entry["name"].text(), 22, earned ? FieldTheme::GOLD : FieldTheme::MUTED);
    description = add_line(entry["description"].text(), 16, FieldTheme::TEXT);
    add_line(format("%d / %d", cut(achievement_model::progress(profile, entry)), entry["required"].whole()), 16,
             FieldTheme::MUTED);
}
