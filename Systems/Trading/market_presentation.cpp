#include "Systems/Trading/market_presentation.h"

#include <algorithm>

#include "Data/Models/item_catalog.h"
#include "Data/Models/item_inspection.h"
#include "Platform/Core/format.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/item_facts.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/text_scale.h"

using namespace FieldTheme;

namespace {

constexpr Colour RULE = rgb(0x665c40);

// These stand beside the picture, all others below it.
bool is_short(std::string_view key) {
    constexpr std::string_view SHORT[] = {"condition", "mass", "servings", "fuel"};
    return key.starts_with("damage_") || std::ranges::find(SHORT, key) != std::end(SHORT);
}

soft_label* add_fact(Control& parent, double height, double gap, std::string_view icon_id, std::string caption,
                     std::string value, const Colour& color) {
    auto* row = parent.add<Row>();
    row->set_gap(gap);
    row->set_least(0, height);
    if (!icon_id.empty())
        row->add(texture(icon_id, {24, 24}))->set_own_tint(GOLD);
    row->add(label(std::move(caption), 20, MUTED))->set_stretch(1);
    auto* shown = row->add(label(std::move(value), 23, color));
    shown->set_align(Align::right);
    market_presentation::rule(parent);
    return shown;
}

}

std::string market_presentation::money(int64_t rubles) {
    return (rubles < 0 ? "−" : "") + grouped(rubles < 0 ? -rubles : rubles) + " ₽";
}

void market_presentation::rule(Control& parent) {
    parent.add<Drawing>([](Canvas& canvas, Size size) {
              canvas.rect({0, size.y / 2, size.x, 1}, RULE);
          })
        ->set_least(0, 4);
}

soft_label* market_presentation::fact(Control& parent, std::string caption, std::string value, std::string_view icon_id,
                                      const Colour& color) {
    return add_fact(parent, 38, 12, icon_id, std::move(caption), std::move(value), color);
}

soft_label* market_presentation::compact_fact(Control& parent, std::string caption, std::string value,
                                              const Colour& color) {
    return add_fact(parent, 28, 8, {}, std::move(caption), std::move(value), color);
}

soft_label* market_presentation::quiet_label(Control& parent, std::string caption, int points, const Colour& color) {
    auto* text = parent.add(label(std::move(caption), points, color));
    text->set_most_lines(1);
    return text;
}

soft_label* market_presentation::tile_name(Control& parent, std::string name) {
    soft_label* text = quiet_label(parent, std::move(name), 21);
    text->set_wrapped(true);
    text->set_most_lines(2);
    return text;
}

void market_presentation::clean_art(item_icon& art) {
    for (const char* mark : {"StackCount", "DamageMarker", "ConditionBar", "WaterServings"})
        if (auto* found = art.find<Control>(mark))
            found->set_visible(false);
}

Art* market_presentation::backdrop(Control& parent, Picture picture, double shade) {
    parent.set_clips(true);
    auto* art = parent.add<Art>(std::move(picture), Art::Fit::cover);
    art->set_material(even_pixels());
    art->fill_parent();
    parent
        .add<Drawing>([shade](Canvas& canvas, Size size) {
            constexpr Colour DARK{0.025f, 0.035f, 0.027f};
            const Colour left = DARK.with_alpha(0.93f), middle = DARK.with_alpha(static_cast<float>(shade)),
                         right = DARK.with_alpha(0.42f);
            const double half = size.x / 2;
            canvas.gradient({0, 0, half, size.y}, left, middle, middle, left);
            canvas.gradient({half, 0, size.x - half, size.y}, middle, right, right, middle);
        })
        ->fill_parent();
    return art;
}

void market_presentation::banner(Control& parent, const Picture& picture, const Rect& source) {
    auto* plate = parent.add<Panel>();
    plate->set_pointer(Pointer::ignores);
    plate->set_style(plaque(0));
    plate->fill_parent();
    backdrop(*plate, picture.part(source), 0.52)->anchor({{0.3, 0, 1, 1}, {}});
}

void market_presentation::item_details(Control& parent, const Value& item, double height) {
    parent.clear();
    if (item.empty()) {
        concept_layout::text(parent, "ВЫБЕРИТЕ ПРЕДМЕТ", 28, GOLD);
        concept_layout::text(parent, "Характеристики и доступные действия появятся здесь.", 22, MUTED);
        return;
    }
    const Value& spec = item_catalog::definition_of(item);
    auto* headline = parent.add<Row>();
    headline->set_gap(10);
    concept_layout::text(*headline, spec["name"].text("Предмет"), 30)->set_name("MarketItemName");
    headline->add(label(item_catalog::rarity(spec["rarity"].text("common"))["name"].text(), 16, MUTED));
    if (item.has("bound_owner"))
        concept_layout::text(parent, "Персональный предмет · передача запрещена", 18, GOLD);

    auto* gallery = parent.add<Row>();
    gallery->set_name("MarketGallery");
    gallery->set_gap(14);
    const double side = std::min(166.0, 0.72 * height);
    auto art = concept_layout::icon(item, {0, side});
    art->set_name("MarketItemArt");
    art->set_stretch(1.25);
    clean_art(*art);
    gallery->add(std::move(art));
    auto* beside = gallery->add<Column>();
    beside->set_stretch(1);
    beside->set_gap(0);
    beside->set_align(Fill::center);

    Value below = Value::list();
    for (const Value& one : item_inspection::facts(item).items()) {
        if (is_short(one["key"].view()))
            compact_fact(*beside, one["label"].text(), one["value"].text(), one["tone"].view() == "gold" ? GOLD : TEXT);
        else
            below.add(one);
    }
    if (const std::string words = spec["description"].text(); !words.empty()) {
        auto* description = concept_layout::text(parent, words, 20);
        description->set_name("MarketDescription");
        description->set_mark(text_scale::CATEGORY, "description");
    }
    parent.add<item_facts>()->display(below);
}
