#include "Systems/Online/Trade/auction_sale.h"

#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/market_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Trade/auction_item_card.h"
#include "Systems/Trading/market_presentation.h"
#include "Systems/UI/folding_row.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

using namespace FieldTheme;
using market_presentation::money;

namespace {

constexpr double TILE = 210, TILE_HEIGHT = 214, LOW_TILE = 160, GAP = 8;
// Side by side the fields need so much: all three, and the two shorter ones.
constexpr double THREE = 470, TWO = 290;
constexpr Size BUTTON{340, 54};
constexpr double PICTURE = 200, FINGERTIP = 70;

// Without room for all of it only the button stays in sight, and the fields follow soon.
bool is_narrow() {
    return safe_layout::phone() || text_scale::factor() > 1;
}
constexpr int64_t USUAL_PRICE = 100, MOST_BEFORE = 20;
constexpr int64_t TERM = 15;

class stock_tile : public soft_button {
public:
    explicit stock_tile(const Value& item) {
        list_row(*this, false);
        set_name("Stock_" + item["instance_id"].text());
        set_least(0, (safe_layout::phone() ? LOW_TILE : TILE_HEIGHT) * text_scale::factor());
        const std::string name = item_catalog::definition_of(item)["name"].text("Предмет");
        set_tooltip(name);
        auto* column = add<Column>();
        column->set_pointer(Pointer::ignores);
        column->set_gap(4);
        auto* art = column->add(concept_layout::icon(item, {0, 0}));
        art->set_stretch(1, 1);
        market_presentation::clean_art(*art);
        market_presentation::tile_name(*column, name);
        _count = market_presentation::quiet_label(*column, "", 20, MUTED);
    }

    void show(const Value& item, bool chosen) {
        _count->set_text(worded("×%d · %s", item["quantity"].whole(1),
                                inventory_capacity::format_mass(inventory_capacity::item_mass(item))));
        selection(*this, chosen);
    }

private:
    soft_label* _count;
};

}

auction_sale::auction_sale() {
    set_gap(GAP);
    Control* rest = this;
    Scroll* scroll = concept_layout::hinted_scroll(*this);
    scroll->set_name("AuctionForm");
    auto* scrolled = scroll->add<Column>();
    _details = scrolled->add<Column>();
    if (is_narrow())
        rest = scrolled;
    Control* fields = _add_fields(*rest, THREE);
    _price = _add_field(*fields, "Цена за штуку, ₽", 1.6);
    fields = _add_fields(*fields, TWO);
    fields->set_stretch(2);
    _price->set_range(1, market_model::most_price(1));
    _price->set_value(USUAL_PRICE);
    _count = _add_field(*fields, "Штук", 1);
    _count->set_range(1, MOST_BEFORE);
    _days = _add_field(*fields, "Срок, дней", 1);
    _days->set_range(TERM, 2 * TERM);
    _days->set_step(TERM);
    _days->set_read_only(true);
    _summary = concept_layout::text(*rest, "", 18, GOLD);
    _summary->set_name("AuctionSummary");
    _sell = concept_layout::button(*this, "", [this] { _offer(); });
    _sell->set_name("AuctionSell");
    primary(*_sell);
    concept_layout::compact(*_sell, BUTTON.x, BUTTON.y);
    _sell->override("font_size", 26.0);
    _show();
}

Control* auction_sale::_add_fields(Control& parent, double room) {
    Series* fields = nullptr;
    // For fingers all stand below each other.
    if (safe_layout::phone())
        fields = parent.add<Column>();
    else
        fields = parent.add<folding_row>(room * text_scale::factor());
    fields->set_gap(GAP);
    return fields;
}

NumberField* auction_sale::_add_field(Control& parent, const char* caption, double share) {
    auto* column = parent.add<Column>();
    column->set_gap(2);
    column->set_stretch(share);
    auto* above = column->add<Row>();
    auto* words = above->add(label(caption, 18, MUTED));
    words->set_most_lines(1);
    words->set_stretch(1);
    auto its = make<NumberField>();
    if (safe_layout::phone())
        its->set_step_width(FINGERTIP);
    NumberField* field = column->add(std::move(its));
    field->set_name(caption);
    field->changed.connect(this, [this] { _show_form(); });
    field->value_changed.connect(this, [this] { _show_form(); });
    return field;
}

void auction_sale::add_tiles(Control& parent) {
    Scroll* scroll = concept_layout::hinted_scroll(parent);
    scroll->set_name("AuctionStock");
    scroll->set_bars(Scroll::Bar::off, Scroll::Bar::always);
    auto* listed = scroll->add<Column>();
    _tiles = listed->add<ShownList>();
    _tiles->set_column_width(TILE, 2, 3);
    _tiles->set_even(true);
    _tiles->set_gaps(GAP, GAP);
    concept_layout::text(safe_layout::phone() ? *listed : parent,
                         "Персональные и квестовые предметы не выставляются на рынок.", 18, MUTED);
}

// What changes it ----------------------------------------------------------------------------------------------------

void auction_sale::take(const Value& market) {
    const bool same_things = market["inventory"] == _market["inventory"];
    _market = market;
    if (!same_things)
        _settle_choice();
    if (!_open)
        return;
    if (!same_things)
        _show_tiles();
    _show_form();
}

void auction_sale::set_category(std::string_view category) {
    _category = category;
    _settle_choice();
    _show();
}

void auction_sale::set_open(bool open) {
    _open = open;
    _show();
}

void auction_sale::_choose(const std::string& instance) {
    _instance = instance;
    _show();
}

Value auction_sale::_chosen() const {
    return rows::find(_market["inventory"], "instance_id", _instance);
}

bool auction_sale::_is_shown(const Value& item) const {
    return _category.empty() || market_model::category(item_catalog::definition_of(item)) == _category;
}

void auction_sale::_settle_choice() {
    if (const Value chosen = _chosen(); !chosen.is_null() && _is_shown(chosen))
        return;
    _instance.clear();
    for (const Value& item : _market["inventory"].items())
        if (_is_shown(item))
            return void(_instance = item["instance_id"].text());
}

void auction_sale::_offer() {
    Value item = _chosen();
    if (item.is_null())
        return;
    for (NumberField* field : {_count, _price, _days})
        field->commit();
    _show_form();
    const int64_t count = _count->value(), price = _price->value();
    item.set("quantity", count);
    offered.emit(item, Value::record({{"instance_id", item["instance_id"]},
                                      {"quantity", count},
                                      {"price", price * count},
                                      {"unit_price", price},
                                      {"days", _days->value()}}));
}

// What is seen -------------------------------------------------------------------------------------------------------

void auction_sale::_show() {
    if (!_open)
        return;
    _show_tiles();
    _show_form();
}

void auction_sale::_show_tiles() {
    _tiles->show(
        _market["inventory"], [](const Value& item) { return item["instance_id"].text(); },
        [this](const Value& item) {
            auto tile = make<stock_tile>(item);
            tile->pressed.connect(this, [this, id = item["instance_id"].text()] { _choose(id); });
            return tile;
        },
        [this](stock_tile& tile, const Value& item) {
            tile.set_visible(_is_shown(item));
            tile.show(item, item["instance_id"].view() == _instance);
        });
}

void auction_sale::_show_details() {
    if (!is_narrow())
        return market_presentation::item_details(*_details, _detailed, PICTURE);
    _details->clear();
    _details->add<auction_item_card>(_detailed);
}

void auction_sale::_show_form() {
    Value item = _chosen();
    if (!item.is_null())
        _count->set_range(1, item["quantity"].whole(1));
    const int64_t count = _count->typed();
    _price->set_range(1, market_model::most_price(count));
    const int64_t price = _price->typed(), total = price * count, fee = market_model::fee(total);
    _sell->set_text("РАЗМЕСТИТЬ · " + money(fee));

    if (!item.is_null())
        item.set("quantity", count);
    if (item != _detailed || _details->children().empty()) {
        _detailed = item;
        _show_details();
    }
    if (item.is_null()) {
        _sell->set_enabled(false);
        return _summary->set_text("Нет доступных для продажи вещей.");
    }
    const bool room = _market["slots_used"].whole() < _market["slots_limit"].whole(10);
    const bool money_enough = _market["balance"].whole() >= fee;
    _sell->set_enabled(room && money_enough && market_model::fit(item));
    std::string summary = worded(
        "%d ₽/шт. × %d = %d ₽ · %d дн.\nСейчас спишется %d ₽ (10%%, вверх до рубля). Комиссия не возвращается.",
        price, count, total, _days->value(), fee);
    if (!room)
        summary += "\nЛимит слотов исчерпан.";
    else if (!money_enough)
        summary += "\nНедостаточно рублей для размещения.";
    _summary->set_text(summary);
}
