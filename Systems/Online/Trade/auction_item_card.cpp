/*
 * Shows one item as a card with its picture, name, rarity, amount, mass and state. The constructor
 * makes only the frame and stores the item. set_item() stores another one and, if the card is in
 * the tree, has _show() clear the column and build it anew, so no pointer to its contents may be
 * kept across a change.
 */
#include "Systems/Online/Trade/auction_item_card.h"

#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Trading/market_presentation.h"

using namespace FieldTheme;

namespace {

constexpr double PICTURE = 70;

}

auction_item_card::auction_item_card(Value item) : _item(std::move(item)) {
    set_name("AuctionItemCard");
    set_style(plaque(10));
    column = add<Column>();
    column->set_gap(7);
}

void auction_item_card::set_item(const Value& item) {
    // An equal item costs no rebuilding.
    if (item == _item)
        return;
    _item = item;
    if (in_tree())
        _show();
}

soft_label* auction_item_card::caption(Control& parent, std::string text, int points, const Colour& color) {
    return concept_layout::text(parent, std::move(text), points, color);
}

void auction_item_card::_show() {
    column->clear();
    // Without an item only the prompt is shown, and the catalog isn't asked.
    if (_item.empty()) {
        caption(*column, "Выберите предмет из рюкзака.");
        return;
    }
    const Value& kind = item_catalog::definition_of(_item);
    const Value rarity = item_catalog::rarity(kind["rarity"].text("common"));
    auto* row = column->add<Row>();
    auto* art = row->add(concept_layout::icon(_item, {PICTURE, PICTURE}));
    art->set_name("LotIcon");
    art->set_fill(Fill::start, Fill::start);
    market_presentation::clean_art(*art);
    auto* lines = row->add<Column>();
    lines->set_gap(0);
    lines->set_stretch(1);
    caption(*lines, kind["name"].text("Предмет"), 24, Colour::from_hex(rarity["color"].text(), rgb(0xddd6bd)));
    // The presence of the field decides, not its value.
    if (_item.has("bound_owner"))
        caption(*lines, "Персональный предмет · передача запрещена", 13, GOLD);
    caption(*lines, rarity["name"].text() + worded(" · %d шт.", _item["quantity"].whole(1)));
    caption(*lines, inventory_capacity::format_mass(inventory_capacity::item_mass(_item)));
    if (const std::string state = _state(); !state.empty())
        caption(*column, state, 13, TEXT);
}

// Joins only the facts the item has: condition 80 and 2.5 litres of fuel give "Состояние 80% ·
// Топливо: 2.50 л", followed by the damage if there is any. With none the text is empty, and
// _show() adds no line.
std::string auction_item_card::_state() const {
    std::vector<std::string> facts;
    if (_item.has("condition"))
        facts.push_back(worded("Состояние %d%%", _item["condition"].whole()));
    if (_item.has("servings"))
        facts.push_back(worded("Вода: %d / 5 порций", _item["servings"].whole()));
    if (_item.has("fuel_liters"))
        facts.push_back(worded("Топливо: %.2f л", _item["fuel_liters"].real()));
    if (const std::string damage = item_catalog::damage_summary(_item["definition_id"].view()); !damage.empty())
        facts.push_back(damage);
    return text::join(facts, " · ");
}
