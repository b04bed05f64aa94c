#include "Systems/Trading/landscape_merchant.h"

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/inventory_capacity.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/item_state.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/server_time.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/confirm_window.h"
#include "Platform/Interface/popup.h"
#include "Platform/Interface/shown_list.h"
#include "Platform/Interface/surface.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Trading/market_presentation.h"
#include "Systems/Trading/npc_rumors.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/npc_portrait.h"
#include "Systems/UI/npc_portrait_preview.h"
#include "Systems/UI/quantity_dialog.h"
#include "Systems/UI/safe_frame.h"

using namespace FieldTheme;
using market_presentation::money;

namespace {

struct Category {
    const char* caption;
    // Of the things in it; none takes all.
    std::vector<std::string_view> holds;
};
const Category CATEGORIES[] = {{"Все товары", {}},
                               {"Оружие", {"weapons"}},
                               {"Еда и вода", {"food", "drinks"}},
                               {"Медицина", {"medicine", "medical"}},
                               {"Снаряжение", {"equipment"}}};

constexpr double STOCK = 1.62, DETAILS = 400;
constexpr double TILE = 205, GAP = 8;
// A column of details lower than this scrolls the totals, too.
constexpr double TALL = 700;
// From here on a large picture leaves room for what is said about the thing.
constexpr double SPACIOUS = 760;
// Whoever presses again because he saw nothing happen does so within a second.
constexpr double MOVED_REST = 1.2, READING_TIME = 6;
constexpr int DRAWER = 16;
constexpr Size CATEGORY_BUTTON{240, 54};
constexpr Colour REFUSED = rgb(0xd79791);
constexpr const char* BANNER = "Data/Art/Environment/razdolye_battle.png";

bool belongs(const Value& item, const Category& category) {
    const std::string_view own = item_catalog::definition_of(item)["category"].view();
    return category.holds.empty() || std::ranges::find(category.holds, own) != category.holds.end();
}

}

void landscape_merchant::assemble() {
    auto* row = add<Row>();
    row->set_gap(GAP);
    _add_stock(*row);
    _add_details(*row);
    // What runs out of stock comes back while one waits.
    every(1, [this] {
        if (!profile["trade_cooldowns"].empty() && visible_in_tree())
            _show();
    });
    _show();
}

void landscape_merchant::_add_stock(Control& parent) {
    Column* column = concept_layout::panel(parent, STOCK);
    auto* heading = column->add<Row>();
    _categories = heading->add<soft_button>();
    _categories->set_name("MerchantCategories");
    _categories->set_icon(icon("menu"), 36);
    _categories->set_least(64, 56);
    _categories->set_tooltip("Категории товаров");
    _categories->pressed.connect(this, &landscape_merchant::_open_categories);
    _caption = heading->add(label("", 25, GOLD));
    _caption->set_stretch(1);
    _count = heading->add(label("", 18, MUTED));
    _stock = concept_layout::hinted_scroll(*column);
    _stock->set_name("MerchantGoodsScroll");
    _stock->set_bars(Scroll::Bar::off, Scroll::Bar::always);
    _tiles = _stock->add<ShownList>();
    _tiles->set_column_width(TILE, 2, 4);
    _tiles->set_even(true);
    _tiles->set_gaps(GAP, GAP);
}

void landscape_merchant::_add_details(Control& parent) {
    Column* column = concept_layout::panel(parent);
    _column = column;
    static_cast<Control*>(column->parent())->set_least(DETAILS, 0);
    _add_identity(*column);
    auto* scroll = concept_layout::hinted_scroll(*column);
    scroll->set_name("MerchantDetailScroll");
    auto* scrolled = scroll->add<Column>();
    scrolled->set_gap(8);
    _scrolled = scrolled;
    auto* details = scrolled->add<Column>();
    details->set_gap(8);
    _details = details;

    auto* totals = column->add<Column>();
    totals->set_name("MerchantTotals");
    totals->set_gap(0);
    _totals = totals;
    _price = market_presentation::compact_fact(*totals, "Цена", "—", GOLD);
    _price_caption = static_cast<soft_label*>(*_price->parent()->children().begin());
    _after = market_presentation::compact_fact(*totals, "После сделки", "—", GOLD);
    _mass = market_presentation::compact_fact(*totals, "Масса после сделки", "—");
    _status = column->add(label("", 18, MUTED));
    _status->set_name("MerchantStatus");
    _status->set_wrapped(true);
    _status->set_align(Align::center);
    status = _status;

    _deal = concept_layout::button(*column, "Выберите товар", [this] { _press(); });
    _deal->set_name("TradeAction");
    primary(*_deal);
    _deal->override("font_size", 29.0);
    concept_layout::compact(*_deal, 360, 76);

    auto* footer = column->add<Row>();
    footer->set_gap(GAP);
    _footer = footer;
    const auto add = [footer](const char* caption, std::string_view sign, std::function<void()> press) {
        auto* button = concept_layout::button(*footer, caption, std::move(press));
        button->set_icon(icon(sign), 30);
        button->set_stretch(1);
    };
    add("Слухи", "chat", [this] {
        if (!this->find<npc_rumors>("NpcRumors"))
            this->add<npc_rumors>(merchant_id, merchant_model::definition(merchant_id)["name"].text("Торговец"),
                                  profile);
    });
    if (campaign_model::data()["npcs"].has(merchant_id))
        add("Задания", "quests", [this] { quests_requested.emit(); });
    add("На карту", "map", [this] { closed.emit(); });
    column->resized.connect(this, &landscape_merchant::_fit_details);
}

// Who he is, and whether one buys or sells.
void landscape_merchant::_add_identity(Control& parent) {
    const Value he = merchant_model::definition(merchant_id);
    const std::string name = he["name"].text("Торговец");
    auto* holder = parent.add<Margin>();
    holder->set_name("MerchantIdentity");
    holder->set_least(0, 112);
    if (Picture::exists(BANNER)) {
        const Picture view = Picture::load(BANNER);
        market_presentation::banner(*holder, view, {0, 40, view.size().x, 560});
    }
    art_frame::attach(*holder);
    auto* row = holder->add<Margin>(Sides{12, 8, 12, 8})->add<Row>();
    row->set_gap(14);
    auto* face = row->add<Art>(npc_portrait::face(merchant_id), Art::Fit::cover);
    face->set_least(82, 92);
    face->set_fill(Fill::whole, Fill::center);
    if (npc_portrait::whole(merchant_id))
        npc_portrait_preview::attach(*face, name);
    auto* texts = row->add<Column>();
    texts->set_gap(0);
    texts->set_stretch(1);
    texts->set_align(Fill::center);
    market_presentation::quiet_label(*texts, text::upper(name), 28, GOLD);
    market_presentation::quiet_label(*texts, "Торговля", 20);
    const auto add = [this, row](const char* mode, std::string_view sign, const char* tooltip) {
        auto* button = row->add<soft_button>();
        button->set_icon(icon(sign), 48);
        button->set_least(82, 82);
        button->set_fill(Fill::whole, Fill::center);
        button->set_tooltip(tooltip);
        button->pressed.connect(this, [this, mode] { set_mode(mode); });
        return button;
    };
    _buy = add("buy", "trade_buy", "Купить товары");
    _sell = add("sell", "trade_sell", "Продать предметы");
}

void landscape_merchant::_open_categories() {
    auto* drawer = add<Popup>(DRAWER);
    drawer->set_closes_outside(true);
    selection(*_categories, true);
    drawer->left_tree.connect(_categories, [this] { selection(*_categories, false); });
    // Its button would stand elsewhere.
    WindowSurface::current()->window_resized.connect(drawer, [drawer] { drawer->dismiss(); });
    auto* plate = drawer->add<Panel>();
    plate->set_name("MerchantCategoryMenu");
    plate->set_style(plaque(0));
    auto* scroll = concept_layout::hinted_scroll(*plate);
    auto* column = scroll->add<Column>();
    column->set_gap(safe_layout::phone() ? 10 : 5);
    for (size_t i = 0; i < std::size(CATEGORIES); i++) {
        auto* button = concept_layout::button(*column, CATEGORIES[i].caption, [this, drawer, i] {
            _category = i;
            _stock->set_offset({});
            drawer->dismiss();
            _show();
        });
        button->set_least(CATEGORY_BUTTON);
        button->set_align(Align::left);
        selection(*button, i == _category);
    }
    // Below its button, or above it where the screen ends. As large as the page on a phone.
    const double factor = safe_layout::phone() ? safe_frame::LARGER : 1;
    const Rect safe = safe_layout::rect().grown(-8), opener = _categories->window_area();
    const double width = plate->width_needed(), rims = plate->height_needed(width) - scroll->height_needed(width);
    const Size size = Size{width, std::min(safe.height / factor, column->height_needed(width) + rims)} * factor;
    double top = opener.bottom() + 6;
    if (top + size.y > safe.bottom())
        top = std::max(safe.y, std::min(opener.y - 6, safe.bottom()) - size.y);
    plate->set_pivot({0, 0});
    plate->set_scale({factor, factor});
    plate->put({{std::clamp(opener.x, safe.x, safe.right() - size.x), top}, size / factor});
}

// --- What there is to buy or sell

Value landscape_merchant::_list() const {
    Value list = Value::list();
    if (_buying()) {
        for (const Value& offer : merchant_model::definition(merchant_id)["offers"].items())
            if (const std::string id = offer["definition_id"].text();
                offer["can_buy"].boolean() && merchant_model::retail_item(id))
                list.add(item_catalog::make_instance(id, id));
        return list;
    }
    for (const Value& item : profile["inventory"].items()) {
        const std::string_view id = item["definition_id"].view();
        if (!merchant_model::sale_offer(merchant_id, id).empty() && !item_catalog::peek(id)["quest_item"].boolean())
            list.add(item);
    }
    return list;
}

landscape_merchant::Offered landscape_merchant::_offer(const Value& item) const {
    const std::string definition = item["definition_id"].text();
    Offered one;
    one.id = item["instance_id"].text();
    one.item = item;
    one.shown = belongs(item, CATEGORIES[_category]);
    const char* refusal;
    if (_buying()) {
        const double elapsed = server_time(profile) - profile["travel"]["updated_at"].real();
        one.count = merchant_model::pack(merchant_id, definition);
        one.price = merchant_model::purchase_price(profile, merchant_id, definition);
        refusal = merchant_model::purchase_refusal(profile, merchant_id, definition, 1, elapsed);
    } else {
        one.count = item["quantity"].whole(1);
        one.price = merchant_model::sale_price(merchant_id, item, profile);
        one.worn = item_state::worn(profile, item);
        refusal = merchant_model::sale_refusal(profile, merchant_id, item);
    }
    one.refused = refusal;
    one.refusal = _reason(refusal, definition);
    return one;
}

std::string landscape_merchant::_reason(const char* refusal, const std::string& definition) const {
    const std::string_view code = refusal ? refusal : "";
    if (code == "merchant_unavailable")
        return "Подойдите к торговцу.";
    if (busy())
        return "Дождитесь подтверждения сделки.";
    if (code == "level_required")
        return worded("Покупка с уровня %d.", item_catalog::peek(definition)["required_level"].whole(1));
    if (code == "purchase_cooldown") {
        const double elapsed = server_time(profile) - profile["travel"]["updated_at"].real();
        return "Снова в продаже через " +
               countdown_clock(merchant_model::purchase_remaining(profile, merchant_id, definition, elapsed));
    }
    if (code == "inventory_full")
        return "Инвентарь заполнен.";
    return refusal ? merchant_model::error_message(code) : "";
}

void landscape_merchant::_show() {
    const Value list = _list();
    _goods.clear();
    std::string first;
    int shown = 0;
    for (const Value& item : list.items()) {
        const Offered one = _offer(item);
        shown += one.shown;
        // What is worn is sold only when the player points at it himself.
        if (one.shown && !one.worn && first.empty())
            first = one.id;
        _goods.emplace(one.id, one);
    }
    const auto kept = _goods.find(_chosen);
    if (kept == _goods.end() || !kept->second.shown) {
        // The player didn't choose what comes next.
        if (!_chosen.empty()) {
            _just_moved = true;
            _rest.stop();
            _rest = after(MOVED_REST, [this] {
                _just_moved = false;
                _show();
            });
        }
        _chosen = first;
    }
    _caption->set_text(CATEGORIES[_category].caption);
    _count->set_text(worded("%d ПРЕДМЕТОВ", shown));
    _tiles->show(
        list, [this](const Value& item) { return _mode + item["instance_id"].text(); },
        [this](const Value& item) {
            auto tile = make<merchant_tile>(item);
            tile->set_name("TradeRow_" + item["instance_id"].text());
            tile->pressed.connect(this, [this, id = item["instance_id"].text()] { _choose(id); });
            return tile;
        },
        [this](merchant_tile& tile, const Value& item) {
            const Offered& one = _goods.at(item["instance_id"].text());
            tile.set_visible(one.shown);
            tile.show(one, one.id == _chosen);
        });
    selection(*_buy, _buying());
    selection(*_sell, !_buying());
    _buy->set_enabled(!busy());
    _sell->set_enabled(!busy());
    const auto chosen = _goods.find(_chosen);
    const Offered* one = chosen == _goods.end() ? nullptr : &chosen->second;
    _show_details(one);
    _show_deal(one);
}

void landscape_merchant::_choose(const std::string& id) {
    if (!_last.open)
        _forget_news();
    _chosen = id;
    _details->above<Scroll>()->set_offset({});
    _just_moved = false;
    _show();
}

void landscape_merchant::_show_details(const Offered* chosen) {
    Value own;
    if (chosen && _buying())
        for (const Value& item : profile["inventory"].items())
            if (own.is_null() && item["definition_id"] == chosen->item["definition_id"])
                own = item;
    Value shown = chosen ? chosen->item : Value();
    if (chosen && _buying() && chosen->count > 1)
        shown.set("quantity", chosen->count);
    const Value made_for = Value::list({shown, own, _short});
    if (made_for == _detailed)
        return;
    _detailed = made_for;
    // In a low column the whole picture is still seen before anybody scrolls.
    const double height = _short ? 100 : _column->size().y < SPACIOUS ? 150 : 215;
    market_presentation::item_details(*_details, shown, height);
    if (own.is_null())
        return;
    market_presentation::rule(*_details);
    concept_layout::text(*_details, "У ВАС: " + item_catalog::definition_of(own)["name"].text(), 18, GOLD);
    concept_layout::text(*_details,
                         own.has("condition") ? item_catalog::condition_summary(own)
                                              : worded("Количество: %d", own["quantity"].whole(1)),
                         20, MUTED);
}

// What it costs, what is left then, and why it can't be.
void landscape_merchant::_show_deal(const Offered* chosen) {
    _deal->set_enabled(chosen && !chosen->refused && !busy() && !_just_moved && !_last.open);
    if (!chosen) {
        const bool any = std::ranges::any_of(_goods, [](const auto& each) { return each.second.shown; });
        _deal->set_text(any ? "Выберите предмет" : "Нет доступных предметов");
        _price_caption->set_text("Цена");
        for (soft_label* total : {_price, _after, _mass})
            total->set_text("—");
        return _say("");
    }
    const int64_t price = chosen->price, pieces = _buying() ? chosen->count : 1;
    _deal->set_text((_buying() ? "КУПИТЬ ЗА " : "ПРОДАТЬ ЗА ") + money(price));
    _price_caption->set_text(pieces > 1 ? worded("Цена за %d шт.", pieces) : "Цена за 1 предмет");
    _price->set_text(money(price));
    _after->set_text(money(profile["rubles"].whole() + (_buying() ? -price : price)));

    Value all = chosen->item;
    all.set("quantity", pieces);
    const Value after = _buying() ? profile : merchant_model::after_sale(profile, chosen->item, 1);
    const int64_t mass = inventory_capacity::used(after) + (_buying() ? inventory_capacity::item_mass(all) : 0);
    const int64_t most = inventory_capacity::maximum(after);
    _mass->set_text(inventory_capacity::format_mass(mass) + " / " + inventory_capacity::format_mass(most));
    _mass->override("font_color", chrome_palette::color(mass > most ? GOLD : TEXT));
    _say(!chosen->refusal.empty() ? chosen->refusal : chosen->worn ? "Надетое снаряжение будет снято." : "");
}

void landscape_merchant::_say(const std::string& words, const Colour& colour) {
    const std::string& shown = _news.empty() ? words : _news;
    _status->set_text(shown);
    _status->override("font_color", chrome_palette::color(_news.empty() ? colour : _news_colour));
    _status->set_visible(!shown.empty());
}

void landscape_merchant::_tell(const std::string& words, const Colour& colour) {
    _forget_news();
    _news = words;
    _news_colour = colour;
    _say("");
    // What isn't known yet is said until it is.
    if (!_last.open)
        _reading = after(READING_TIME, [this] {
            _forget_news();
            _show();
        });
}

void landscape_merchant::_forget_news() {
    _news.clear();
    _reading.stop();
}

// --- Deals

void landscape_merchant::set_mode(const std::string& mode) {
    if (busy() || mode == _mode)
        return;
    _mode = mode;
    _chosen.clear();
    if (!_last.open)
        _forget_news();
    if (!_tiles)
        return;
    _stock->set_offset({});
    _show();
}

void landscape_merchant::_press() {
    const auto found = _goods.find(_chosen);
    if (busy() || found == _goods.end() || found->second.refused)
        return;
    const Offered& one = found->second;
    if (_buying())
        return _submit(one.id, 1);
    if (one.count <= 1)
        return _ask_to_sell(one.id, 1);
    auto dialog = make<quantity_dialog>();
    dialog->item = one.item;
    dialog->heading = "Продать предметы";
    dialog->confirm_text = "Продать";
    dialog->unit_price = one.price;
    add(std::move(dialog))->confirmed.connect(this, [this, id = one.id](int64_t quantity) {
        if (!_buying())
            _ask_to_sell(id, quantity);
    });
}

// Asks first where the player would miss it.
void landscape_merchant::_ask_to_sell(const std::string& id, int64_t quantity) {
    const auto found = _goods.find(id);
    if (found == _goods.end())
        return;
    const Offered& one = found->second;
    const std::string name = item_catalog::definition_of(one.item)["name"].text(),
                      quest = campaign_model::quest_in_need(profile, one.item["definition_id"].view(), quantity);
    if (quest.empty())
        return _submit(id, quantity);
    auto* question = concept_layout::question(*this, "Продать «" + name + "»?",
                                              "Это нужно для задания «" + quest + "».", "Продать", "Оставить");
    question->set_name("SaleQuestion");
    question->confirmed.connect(this, [this, id, quantity] {
        if (!_buying())
            _submit(id, quantity);
    });
}

void landscape_merchant::_submit(const std::string& id, int64_t quantity) {
    const auto found = _goods.find(id);
    if (busy() || _last.open || found == _goods.end() || found->second.refused)
        return;
    _forget_news();
    _last = {_mode, id, profile["rubles"].whole(), _pieces(id)};
    action_requested.emit(_mode, merchant_id, id, quantity);
}

int64_t landscape_merchant::_pieces(const std::string& instance) const {
    const Value item = rows::find(profile["inventory"], "instance_id", instance);
    return item.is_null() ? 0 : item["quantity"].whole(1);
}

// Whether a deal was made whose answer was lost: a purchase takes money, a sale takes the very thing.
void landscape_merchant::_settle() {
    _last.open = false;
    const bool made = _last.mode == "buy" ? profile["rubles"].whole() < _last.rubles : _pieces(_last.id) < _last.pieces;
    if (made)
        _tell("Сделка состоялась.", GOLD);
    else
        _tell("Сделка не состоялась. Повторите попытку.", REFUSED);
}

void landscape_merchant::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    if (!_tiles)
        return;
    _show();
    if (now_busy)
        _say("Подтверждаем сделку…");
}

void landscape_merchant::request_ended(const std::string& action, int number, const request_failure* refusal) {
    _last.open = refusal && refusal->kind == request_failure::Kind::lost;
    if (!_last.open)
        return device_page::request_ended(action, number, refusal);
    // Whoever tried again now might pay twice.
    _tell("Ответ не получен. Проверяем, состоялась ли сделка…", REFUSED);
    _show();
}

void landscape_merchant::show_error(const std::string& message) {
    // Each look at the world fails, too, while the line is lost.
    if (!_last.open)
        _tell(message, REFUSED);
}

void landscape_merchant::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (!_tiles)
        return;
    if (_last.open)
        _settle();
    _show();
}

// A low column gives its room to the details, and the totals scroll along with them.
void landscape_merchant::_fit_details() {
    const bool low = _column->size().y < TALL;
    if (low == _short)
        return;
    _short = low;
    Held<Node> totals = _totals->remove();
    if (low)
        _scrolled->add(std::move(totals));
    else
        _column->insert(2, std::move(totals));
    _column->set_gap(low ? 8 : 10);
    _deal->set_least(0, low ? 54 : 76);
    for (Node* button : _footer->children())
        static_cast<Control*>(button)->set_least(0, low ? 46 : 58);
    _show();
}
