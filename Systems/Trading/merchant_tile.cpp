#include "Systems/Trading/merchant_tile.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Systems/Landscape/presentation_icon.h"
#include "Systems/Trading/market_presentation.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

using namespace FieldTheme;

namespace {

constexpr double LEAST_HEIGHT = 214, RATIO = 0.98;
// Two rows are seen at once there.
constexpr double ON_PHONE = 168;
constexpr double PADDING = 5;
constexpr double REFUSED = 0.55;

}

merchant_tile::merchant_tile(const Value& item) {
    list_row(*this, false, PADDING);
    const Value definition = item_catalog::definition_of(item);
    set_tooltip(definition["name"].text());
    auto* column = add<Column>();
    column->set_pointer(Pointer::ignores);
    column->set_gap(4);
    _art = column->add<presentation_icon>(definition, item);
    _art->set_stretch(1, 1);
    market_presentation::clean_art(*_art);
    // All are written alike, whatever fits.
    market_presentation::tile_name(*column, definition["name"].text())->set_mark(text_scale::CATEGORY, "fixed");
    auto* row = column->add<Row>();
    row->set_gap(5);
    _count = market_presentation::quiet_label(*row, "", 20, MUTED);
    _count->set_stretch(1);
    _price = row->add(label("", 23, GOLD));
    _price->set_name("TradePrice");
    _worn = add(label("НАДЕТО", 13, GOLD));
    _worn->put({13, 10, 120, 30});
}

void merchant_tile::show(const Goods& goods, bool chosen) {
    _count->set_text(worded("×%d", goods.count));
    _price->set_text(market_presentation::money(goods.price));
    _worn->set_visible(goods.worn);
    _art->set_opacity(goods.refused ? REFUSED : 1);
    selection(*this, chosen, PADDING);
}

double merchant_tile::least_height(double width) {
    const double usual = safe_layout::phone() ? ON_PHONE : std::max(LEAST_HEIGHT, RATIO * width);
    return std::max(usual, soft_button::least_height(width));
}
