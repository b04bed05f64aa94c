#include "Systems/Online/Trade/landscape_auction.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/market_model.h"
#include "Data/Models/social_limits.h"
#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Interface/shown_list.h"
#include "Platform/Scene/timer.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Networking/social_snapshot.h"
#include "Systems/Online/Trade/auction_categories.h"
#include "Systems/Online/Trade/auction_item_card.h"
#include "Systems/Online/Trade/auction_sale.h"
#include "Systems/Online/idle_view.h"
#include "Systems/Trading/market_presentation.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/quantity_dialog.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;
using market_presentation::money;

namespace {

constexpr double ASKED_EVERY = 8;
constexpr double PICTURE = 64, GAP = 8;
constexpr Size BUTTON{340, 54}, QUESTION{700, 340};
constexpr double LINE = 34;
constexpr const char* RULES = "Состояние от 25%. Размещение: 10% стоимости лота. Покупки и возвраты — почтой.";

std::string id_of(const Value& lot) {
    return social_snapshot::id_text(lot["id"]);
}

// Another version of the game may know more: such a thing would spoil the whole profile.
bool is_known(const Value& lot) {
    return !item_catalog::definition_of(lot["item"]).empty();
}

std::string time_left(double seconds) {
    const auto hours = static_cast<int64_t>(std::max(1.0, std::ceil(seconds / 3600)));
    return hours < 24 ? worded("%d ч.", hours) : worded("%d д. %d ч.", hours / 24, hours % 24);
}

class lot_row : public soft_button {
public:
    explicit lot_row(const Value& lot) {
        set_name("Lot_" + id_of(lot));
        override("most_width", 0.0);
        auto* row = add<Row>();
        row->set_pointer(Pointer::ignores);
        auto art = concept_layout::icon(lot["item"], {PICTURE, PICTURE});
        art->set_fill(Fill::start, Fill::center);
        market_presentation::clean_art(*art);
        row->add(std::move(art));
        auto* texts = column_of(*row);
        texts->set_stretch(1);
        const std::string name = item_catalog::definition_of(lot["item"])["name"].text("Предмет");
        // All names are of one size; the longest take a second line.
        auto* title = texts->add(label(name, 30));
        title->set_wrapped(true);
        title->set_most_lines(2);
        _seller = market_presentation::quiet_label(*texts, "", 18, MUTED);
        _one = market_presentation::quiet_label(*texts, "", 18, GOLD);
        // Where there is little room, the state stands below the price.
        Series* worth = row;
        if (safe_layout::phone())
            worth = column_of(*row);
        auto* state = worth->add<Column>();
        state->set_gap(0);
        state->set_align(Fill::center);
        for (const auto& [words, points, colour] : {std::tuple("Состояние", 18, MUTED), std::tuple("", 20, TEXT)}) {
            _condition = state->add(label(words, points, colour));
            _condition->set_align(safe_layout::phone() ? Align::right : Align::center);
        }
        _state = state;
        _price = worth->add(label("", 26, GOLD));
        _price->set_align(Align::right);
        _price->set_least(PRICE, 0);
    }

    void show(const Value& lot, bool chosen) {
        list_row(*this, chosen);
        const Value& item = lot["item"];
        const int64_t one = lot["unit_price"].whole();
        _seller->set_text(worded("×%d   ·   %s", item["quantity"].whole(1), lot["name"].text()));
        _one->set_text(one > 0 ? money(one) + "/шт." : "Прежний лот · целиком");
        _condition->set_text(item.has("condition") ? worded("%d%%", item["condition"].whole()) : "—");
        _state->set_visible(item.has("condition") || !safe_layout::phone());
        _price->set_text(money(lot["price"].whole()));
    }

private:
    static constexpr double PRICE = 130;

    static Column* column_of(Row& row) {
        auto* column = row.add<Column>();
        column->set_gap(0);
        column->set_align(Fill::center);
        return column;
    }

    soft_label *_seller, *_one, *_condition, *_price;
    Control* _state;
};

}

void landscape_auction::assemble() {
    auto* row = add<Row>();
    row->set_gap(GAP);
    _add_categories(*row);
    _add_lots(*row);
    _add_details(*row);
    show_sale(false);
    if (!service)
        return;
    service->response.connect(this, &landscape_auction::_hear);
    service->failed.connect(this,
                            [this](const request_failure& failure) { concept_layout::say(*_hint, failure.message); });
    _request();
    // What waits for its answer comes first: without a connection nothing is asked for in vain.
    every(ASKED_EVERY, [this] {
        if (service->connected() && !service->busy())
            _request();
    });
}

void landscape_auction::_add_categories(Control& parent) {
    const bool small = safe_layout::phone();
    Column* column = concept_layout::panel(parent, 0);
    static_cast<Control*>(column->parent())->set_least(small ? 190 : 250, 0);
    if (!small)
        concept_layout::text(*column, "КАТЕГОРИИ", 25, GOLD);
    auto* list = concept_layout::hinted_scroll(*column)->add<Column>();
    list->set_gap(small ? 12 : 6);
    for (size_t i = 0; i < std::size(AUCTION_CATEGORIES); i++) {
        const auction_category& its = AUCTION_CATEGORIES[i];
        auto* button = concept_layout::button(*list, its.title, [this, i] { _choose_category(i); });
        button->override("most_width", 0.0);
        button->set_align(Align::left);
        if (!small)
            button->set_icon(icon(its.icon), 30);
        _categories.push_back(button);
    }
}

void landscape_auction::_add_lots(Control& parent) {
    Column* column = concept_layout::panel(parent, 1.7);
    column->set_gap(GAP);
    const auto button = [](Control& row, const char* caption, std::function<void()> act) {
        soft_button* made = concept_layout::button(row, caption, std::move(act));
        made->override("most_width", 0.0);
        made->set_stretch(1);
        made->set_capitals(true);
        return made;
    };
    auto* tabs = column->add<Row>();
    tabs->set_gap(GAP);
    _buying = button(*tabs, "Купить", [this] { _open_lots(false); });
    _selling = button(*tabs, "Продать", [this] { show_sale(true); });
    _own = button(*tabs, "Мои лоты", [this] { _open_lots(true); });
    _buying->set_name("AuctionTabLots");
    _selling->set_name("AuctionTabSale");
    _own->set_name("AuctionTabOwn");
    _balance = column->add(label("", 20, GOLD));
    _balance->set_align(Align::right);

    auto* lots = column->add<Column>();
    lots->set_stretch(1, 1);
    lots->set_gap(GAP);
    _lots_side = lots;
    Scroll* scroll = concept_layout::hinted_scroll(*lots);
    scroll->set_name("AuctionScroll");
    scroll->set_bars(Scroll::Bar::off, Scroll::Bar::always);
    auto* listed = scroll->add<Column>();
    _list = listed->add<ShownList>();
    _list->set_gaps(0, 6);
    _some = static_cast<Control*>(scroll->parent());
    _nothing =
        lots->add<idle_view>("Data/Art/Retro/loading/road_soyuz_outskirts.png", "В этой категории пока нет лотов.");
    _nothing->set_visible(false);
    // On a phone the list gets all the room, and what is rarely needed follows its end.
    const bool small = safe_layout::phone();
    auto* pager = (small ? listed : lots)->add<Row>();
    pager->set_gap(GAP);
    _previous = concept_layout::button(*pager, "←", [this] { _turn(-social_limits::PAGE); });
    _caption = pager->add(label("", 20, MUTED));
    _caption->set_align(Align::center);
    _caption->set_stretch(1);
    button(*pager, "Обновить", [this] { _request(); });
    _next = concept_layout::button(*pager, "→", [this] { _turn(social_limits::PAGE); });

    auto* stock = column->add<Column>();
    stock->set_stretch(1, 1);
    stock->set_gap(GAP);
    _stock_side = stock;
    if (small)
        concept_layout::text(*listed, RULES, 18, MUTED);
    _hint = concept_layout::text(*column, "", 18, MUTED);
}

void landscape_auction::_add_details(Control& parent) {
    Column* column = concept_layout::panel(parent);
    auto* lot = column->add<Column>();
    lot->set_stretch(1, 1);
    lot->set_gap(GAP);
    _lot = lot;
    auto* scrolled = concept_layout::hinted_scroll(*lot)->add<Column>();
    _details = scrolled->add<Column>();
    // On a phone the button stays in sight, and all else scrolls.
    _facts = (safe_layout::phone() ? scrolled : lot)->add<Column>();
    _facts->set_name("AuctionSellerDetails");
    _facts->set_gap(0);
    _main = concept_layout::button(*lot, "Нет лотов", [this] { _press(); });
    _main->set_name("AuctionMain");
    primary(*_main);
    concept_layout::compact(*_main, BUTTON.x, BUTTON.y);
    _main->override("font_size", 26.0);
    _by_mail = concept_layout::text(*lot, "", 18, MUTED);
    _by_mail->set_align(Align::center);

    _sale = column->add<auction_sale>();
    _sale->set_stretch(1, 1);
    _sale->add_tiles(*_stock_side);
    concept_layout::text(*_sale, "Выручка сразу зачисляется на счёт.", 18, MUTED)->set_align(Align::center);
    _sale->offered.connect(this, [this](const Value& item, const Value& offer) {
        const int64_t total = offer["price"].whole();
        _confirm(
            item,
            worded(
                "Выставить %d шт. по %d ₽ за штуку на %d дн.?\nСтоимость лота: %d ₽.\nСейчас спишется комиссия "
                "%d ₽. При отмене или истечении срока она не возвращается.",
                offer["quantity"].whole(), offer["unit_price"].whole(), offer["days"].whole(), total,
                market_model::fee(total)),
            [this, offer] { service->act("auction_sell", "", json::write(offer)); });
    });
}

// What the player does -----------------------------------------------------------------------------------------------

void landscape_auction::_request() {
    if (service)
        service->act("auction_list", "",
                     json::write(Value::record(
                         {{"category", AUCTION_CATEGORIES[_category].id}, {"mine", _mine}, {"offset", _offset}})));
}

void landscape_auction::_turn(int64_t lots) {
    _offset = std::max<int64_t>(0, _offset + lots);
    _request();
}

void landscape_auction::_choose_category(size_t category) {
    _category = category;
    _offset = 0;
    _show_tabs();
    _sale->set_category(AUCTION_CATEGORIES[category].id);
    _request();
}

void landscape_auction::_open_lots(bool mine) {
    _mine = mine;
    _offset = 0;
    show_sale(false);
    _request();
}

void landscape_auction::show_sale(bool sells) {
    _sells = sells;
    // What was done on another tab is old news.
    concept_layout::say(*_hint, safe_layout::phone() ? "" : RULES);
    for (Control* one : {_lots_side, _lot})
        one->set_visible(!sells);
    for (Control* one : {_stock_side, static_cast<Control*>(_sale)})
        one->set_visible(sells);
    _sale->set_open(sells);
    _show_tabs();
    _show_detail();
}

void landscape_auction::_press() {
    const Value lot = _selected();
    if (lot.is_null() || !service)
        return;
    if (!_is_own(lot))
        return _buy(lot);
    _confirm(lot["item"], "Вернуть оставшийся лот на почту?\nКомиссия размещения не возвращается.",
             [this, id = id_of(lot)] { service->act("auction_cancel", id); });
}

void landscape_auction::_buy(const Value& lot) {
    const int64_t count = lot["item"]["quantity"].whole(1), one = lot["unit_price"].whole(), all = lot["price"].whole();
    if (count <= 1 || one <= 0)
        return _confirm(
            lot["item"],
            worded("Купить %d шт. за %d ₽?\nПокупка придёт на почту.", count, all),
            [this, lot, count] { _send_purchase(lot, count); });
    if (_question)
        _question->free_later();
    auto dialog = make<quantity_dialog>();
    dialog->item = lot["item"];
    dialog->heading = "Покупка на рынке";
    dialog->confirm_text = "Купить";
    dialog->unit_price = one;
    dialog->explanation = worded(
        "%d ₽ за штуку · весь стак %d ₽\nВыберите одну, несколько или все %d шт.\nПокупка придёт на почту.",
        one, all, count);
    quantity_dialog* asked = add(std::move(dialog));
    asked->confirmed.connect(this, [this, lot](int64_t wanted) { _send_purchase(lot, wanted); });
    _question = asked;
}

// With what the player has seen: a lot that has changed since isn't bought.
void landscape_auction::_send_purchase(const Value& lot, int64_t count) {
    service->act("auction_buy", id_of(lot),
                 json::write(Value::record({{"quantity", count},
                                            {"expected_unit_price", lot["unit_price"].whole()},
                                            {"expected_total", market_model::total(lot, count)}})));
}

void landscape_auction::_confirm(const Value& item, std::string question, std::function<void()> act) {
    if (_question)
        _question->free_later();
    auto* dialog = add<detail_dialog>();
    dialog->body->add<auction_item_card>(item);
    const auto lines = static_cast<double>(2 * std::ranges::count(question, '\n') + 1);
    // However much there is to say about the thing, what it costs is seen.
    auto asked = label(std::move(question), 18, GOLD);
    asked->set_wrapped(true);
    dialog->scroll->above<Column>()->insert(2, std::move(asked));
    dialog->confirmed.connect(this, std::move(act));
    dialog->popup("Рынок · подтверждение", QUESTION.y + lines * LINE, QUESTION.x);
    _question = dialog;
}

// What the server says -----------------------------------------------------------------------------------------------

void landscape_auction::_hear(const Value& answer) {
    const std::string_view action = answer["action"].view();
    if (action.starts_with("auction_") && action != "auction_list") {
        concept_layout::say(*_hint, "Готово. Проверьте лоты и почту.");
        _request();
    }
    const Value& market = answer["market"];
    // The player may have moved on since he asked.
    if (market.is_record() && market["offset"].whole() == _offset && market["mine"].boolean() == _mine &&
        market["category"].view() == AUCTION_CATEGORIES[_category].id)
        _take(market);
}

void landscape_auction::_take(const Value& market) {
    // The last lot of a later page has gone.
    if (market["listings"].empty() && _offset > 0)
        return _turn(-social_limits::PAGE);
    _market = market;
    _previous->set_enabled(_offset > 0);
    _next->set_enabled(market["more"].boolean());
    _balance->set_text("НА СЧЁТЕ  " + money(market["balance"].whole()) +
                       worded("  ·  СЛОТЫ %d/%d", market["slots_used"].whole(), market["slots_limit"].whole(10)));
    _sale->take(market);
    const auto count = static_cast<int64_t>(market["listings"].size());
    _caption->set_text(count > 0 ? worded("ЛОТЫ %d — %d", _offset + 1, _offset + count) : "НЕТ ЛОТОВ");
    if (market["listings"] != _listings)
        _show_lots();
    _show_detail();
}

// What is seen -------------------------------------------------------------------------------------------------------

Value landscape_auction::_selected() const {
    for (const Value& lot : _listings.items())
        if (id_of(lot) == _selected_id)
            return lot;
    return {};
}

bool landscape_auction::_is_own(const Value& lot) const {
    return social_snapshot::id_text(lot["seller"]) == social_snapshot::id_text(_market["self"]);
}

void landscape_auction::_show_tabs() {
    selection(*_buying, !_sells && !_mine);
    selection(*_selling, _sells);
    selection(*_own, !_sells && _mine);
    for (size_t i = 0; i < _categories.size(); i++)
        selection(*_categories[i], i == _category);
}

void landscape_auction::_show_lots() {
    _listings = _market["listings"];
    if (_selected().is_null())
        _selected_id = _listings.empty() ? "" : id_of(_listings[0]);
    _some->set_visible(!_listings.empty());
    _nothing->set_visible(_listings.empty());
    _list->show(
        _listings, id_of,
        [this](const Value& lot) {
            auto row = make<lot_row>(lot);
            row->pressed.connect(this, [this, id = id_of(lot)] {
                _selected_id = id;
                _details->above<Scroll>()->set_offset({});
                _show_detail();
            });
            return row;
        },
        [this](lot_row& row, const Value& lot) { row.show(lot, id_of(lot) == _selected_id); });
}

void landscape_auction::_show_detail() {
    if (_sells)
        return;
    const Value lot = _selected();
    if (lot != _detailed || _details->children().empty()) {
        for (const Value& one : {_detailed, lot})
            if (auto* row = dynamic_cast<soft_button*>(_list->row(id_of(one))))
                list_row(*row, id_of(one) == _selected_id);
        _detailed = lot;
        market_presentation::item_details(*_details, lot["item"], safe_layout::phone() ? 110 : 230);
        _show_facts(lot);
    }
    const int64_t least = market_model::least(lot);
    const bool own = _is_own(lot);
    _main->set_enabled(!lot.is_null() && (own || (is_known(lot) && _market["balance"].whole() >= least)));
    _main->set_text(lot.is_null() ? "Нет лотов" : own ? "СНЯТЬ С ПРОДАЖИ" : "КУПИТЬ ОТ " + money(least));
    _by_mail->set_text(own ? "Остаток лота вернётся на почту." : "Покупка придёт на почту.");
}

void landscape_auction::_show_facts(const Value& lot) {
    _facts->clear();
    if (lot.is_null())
        return;
    market_presentation::rule(*_facts);
    auto* seller = market_presentation::compact_fact(*_facts, "Продавец", lot["name"].text(), GOLD);
    seller->set_name("AuctionSeller");
    seller->set_most_lines(1);
    seller->set_stretch(3);
    seller->set_tooltip(lot["name"].text());
    market_presentation::compact_fact(*_facts, "До возврата",
                                      time_left(lot["expires"].real() - _market["server_time"].real()))
        ->set_name("AuctionExpiry");
    market_presentation::compact_fact(*_facts, "Весь лот", money(lot["price"].whole()), GOLD);
    if (lot["unit_price"].whole() > 0)
        market_presentation::compact_fact(*_facts, "За штуку", money(lot["unit_price"].whole()));
}
