#include "Systems/Character/achievement_card.h"

#include "Data/Models/achievement_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Interface/art.h"
#include "Systems/UI/achievement_frame.h"
#include "Systems/UI/chrome_palette.h"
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
    set_name("Achievement_" + entry["id"].text());
    _frame = std::make_shared<achievement_frame>(static_cast<int>(entry["tier"].whole(1)), false);
    set_style(_frame);
    auto* parts = add<Series>(!compact);
    parts->set_gap(8);
    _art = parts->add<Art>(picture_of(entry));
    _art->set_hard(true);
    _art->set_material(Material("achievement_art"));
    _art->set_least(compact ? 100 : 0, compact ? 100 : 136);

    auto* texts = parts->add<Column>();
    texts->set_gap(5);
    texts->set_stretch(1);
    const auto add_line = [this, texts](std::string text, int points, const Colour& color) {
        soft_label* line = texts->add(FieldTheme::label(std::move(text), points, color));
        line->set_wrapped(true);
        line->set_align(compact ? Align::left : Align::center);
        return line;
    };
    _status = add_line("", 16, FieldTheme::GOLD);
    title = add_line(entry["name"].text(), 22, FieldTheme::GOLD);
    description = add_line(entry["description"].text(), 16, FieldTheme::TEXT);
    _counter = add_line("", 16, FieldTheme::MUTED);
    if (!compact) {
        title->set_least(0, 62);
        description->set_least(0, 48);
    }
    refresh(profile);
}

void achievement_card::refresh(const Value& newer) {
    profile = newer;
    if (!_frame)
        return;
    const bool earned = achievement_model::earned(profile, entry["id"].view());
    const int64_t tier = entry["tier"].whole(1);
    _frame->set(static_cast<int>(tier), earned);
    _art->material().set("earned", earned ? 1.0 : 0.0);
    std::string status = earned ? "ПОЛУЧЕНО · " : "НЕ ПОЛУЧЕНО";
    for (int64_t i = 0; earned && i < tier; i++)
        status += "◆";
    _status->set_text(compact ? "ДОСТИЖЕНИЕ ПОЛУЧЕНО" : status);
    _counter->set_text(worded("%d / %d", cut(achievement_model::progress(profile, entry)), entry["required"].whole()));
    title->override("font_color", chrome_palette::color(earned ? FieldTheme::GOLD : FieldTheme::MUTED));
    redraw();
}
