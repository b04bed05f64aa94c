// What a gang owns: the looks of its hall, and what lies in its warehouse.
#include <algorithm>

#include "Data/Models/black_market_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/range.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/Online/Gang/gang_page.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/quantity_picker.h"
#include "Systems/UI/safe_layout.h"

namespace {

// Hall ---------------------------------------------------------------------------------------------------------------

class look_card : public gang_card {
public:
    look_card(landscape_gang& screen, const Value& look) : _screen(screen), _look(look) {
        constexpr double VIEW = 200, VIEW_ON_PHONE = 130;
        const std::string id = look["id"].text(), named = id.empty() ? "cellar" : id;
        _price = black_market_model::offer("look_" + id)["price"].whole();
        set_name("GangLook_" + named);
        auto* column = add<Column>();
        column->set_gap(6);
        auto* view = column->add<large_picture>(worded("Data/Art/Retro/ui/gang/look_%s.png", named));
        view->set_least(0, safe_layout::phone() ? VIEW_ON_PHONE : VIEW);
        view->keep(0.5);
        _name = concept_layout::text(*column, look["name"].text(), 26);
        auto* about = concept_layout::text(*column, look["about"].text(), 20, FieldTheme::MUTED);
        about->set_align(Align::left, Fill::start);
        about->set_stretch(1, 1);
        _state = concept_layout::text(*column, "", 20);
        _switch = concept_layout::button(*column, "ВКЛЮЧИТЬ", [this] { _ask(); });
        _switch->set_name("GangLookOn_" + named);
        _buy = concept_layout::button(*column, worded("КУПИТЬ · %d ЗПС", _price),
                                      [this] { _screen.market_requested.emit(); });
        _buy->set_name("GangLookBuy_" + named);
    }

    void show() {
        const Value& gang = _screen.gang();
        const bool used = gang["look"].view() == _look["id"].view();
        const bool owned = _look["id"].view().empty() || gang["looks"].contains(_look["id"]);
        const double wait = _screen.left_until(gang["look_next"]);
        const bool boss = _screen.is_boss();
        std::string state;
        if (used)
            state = "СЕЙЧАС В ШТАБЕ";
        else if (!owned && !boss)
            state = worded("Покупает Босс на Чёрном рынке: %d ЗПС", _price);
        else if (owned && !boss)
            state = "Есть у банды. Включает Босс.";
        else if (owned && wait > 0)
            state = "Сменить можно через " + gang_model::left_text(wait);
        community_layout::tint(*_name, used ? FieldTheme::GOLD : FieldTheme::TEXT);
        community_layout::tint(*_state, used ? FieldTheme::GOLD : FieldTheme::MUTED);
        _switch->set_visible(state.empty() && owned);
        _buy->set_visible(state.empty() && !owned);
        concept_layout::say(*_state, std::move(state));
    }

private:
    void _ask() {
        Column& body = _screen.ask(worded("ВКЛЮЧИТЬ «%s»", text::upper(_look["name"].view())), "ВКЛЮЧИТЬ",
                                   [this] {
                                       _screen.act("gang_look", Value::record({{"look", _look["id"]}}));
                                   },
                                   {620, 320});
        concept_layout::text(body,
                             worded("Весь штаб сменит вид сразу у всех, кто в нём стоит. Следующий раз вид можно будет "
                                    "сменить через %d часов.",
                                    gang_model::rules()["hall_look_pause"].whole() / 3600),
                             20);
    }

    landscape_gang& _screen;
    const Value _look;
    int64_t _price;
    soft_label *_name, *_state;
    soft_button *_switch, *_buy;
};

class hall_page : public gang_page {
public:
    using gang_page::gang_page;

    void refresh() override {
        for (look_card* card : _cards)
            card->show();
    }

protected:
    void assemble() override {
        constexpr double WIDTH = 430;
        auto* looks = concept_layout::hinted_scroll(*concept_layout::panel(*this))->add<Grid>();
        looks->set_name("GangLooks");
        looks->set_column_width(WIDTH, 1, 3);
        looks->set_even(true);
        looks->set_gaps(8, 8);
        for (const Value& look : gang_model::rules()["hall_looks"].items())
            _cards.push_back(looks->add<look_card>(screen, look));
    }

private:
    std::vector<look_card*> _cards;
};

// Warehouse ----------------------------------------------------------------------------------------------------------

class resource_card : public gang_card {
public:
    resource_card(landscape_gang& screen, const Value& resource) : _screen(screen), _resource(resource) {
        constexpr double SIGN = 40;
        const std::string id = resource["id"].text();
        auto* row = add<Row>();
        gang_layout::picture(*row, worded(gang_model::RESOURCE_ICONS, id), SIGN);
        auto* texts = row->add<Column>();
        texts->set_gap(6);
        texts->set_stretch(1);
        texts->set_align(Fill::center);
        _text = concept_layout::text(*texts, "", 22);
        _bar = community_layout::progress(*texts, FieldTheme::GOLD);
        _take = concept_layout::button(*row, "ВЗЯТЬ", [this] { _ask_to_take(); });
        _take->set_name("GangTake_" + id);
        _sell = concept_layout::button(*row, "ПРОДАТЬ", [this] { _ask_to_sell(); });
        _sell->set_name("GangSell_" + id);
        for (soft_button* button : {_take, _sell})
            button->set_fill(Fill::end, Fill::center);
    }

    void show() {
        const int64_t amount = _amount(), capacity = _screen.gang()["warehouse_capacity"].whole();
        _text->set_text(
            worded("%s · %d / %d %s", _resource["name"].text(), amount, capacity, _resource["unit"].text()));
        gang_layout::show_progress(*_bar, amount, std::max<int64_t>(capacity, 1));
        _take->set_visible(_screen.may("stock"));
        _sell->set_visible(_screen.may("upgrade"));
        _take->set_enabled(amount > 0);
        _sell->set_enabled(amount > 0);
    }

private:
    int64_t _amount() const { return _screen.gang()["stock"][_resource["id"].view()].whole(); }

    void _ask_to_take() {
        constexpr double PICTURE = 64;
        Column& body = _screen.ask("СО СКЛАДА: " + text::upper(_resource["name"].view()), "", [] {}, {720, 520});
        for (const Value& goods : _resource["goods"].items()) {
            const Value& item = goods["item"];
            auto* row = body.add<gang_card>()->add<Row>();
            row->add(concept_layout::icon(item_catalog::make_instance(item.text(), item.text()), {PICTURE, PICTURE}));
            concept_layout::text(*row,
                                 worded("%s ×%d · %d %s", item_catalog::peek(item.view())["name"].text(),
                                        goods["count"].whole(), goods["cost"].whole(), _resource["unit"].text()),
                                 22);
            soft_button* take = concept_layout::button(*row, "ВЗЯТЬ", [this, item] {
                _screen.act("gang_stock_take",
                            Value::record({{"resource", _resource["id"]}, {"item", item}, {"times", 1}}));
            });
            take->set_name("GangGoods_" + item.text());
            take->set_fill(Fill::end, Fill::center);
        }
    }

    void _ask_to_sell() {
        auto choice = make<quantity_picker>(_amount(), _amount());
        choice->set_large();
        quantity_picker* picker = choice.get();
        Column& body =
            _screen.ask("ПРОДАТЬ: " + text::upper(_resource["name"].view()), "ПРОДАТЬ",
                        [this, picker] {
                            _screen.act("gang_stock_sell",
                                        Value::record({{"resource", _resource["id"]}, {"units", picker->value()}}));
                        },
                        {720, 440});
        concept_layout::text(body,
                             worded("Перекупщики берут по %s за %s — деньги уйдут в общаг.",
                                    gang_model::money(_resource["sale"].whole()), _resource["unit"].text()),
                             20);
        body.add(std::move(choice));
    }

    landscape_gang& _screen;
    const Value _resource;
    soft_label* _text;
    Progress* _bar;
    soft_button *_take, *_sell;
};

class stock_page : public gang_page {
public:
    using gang_page::gang_page;

    void refresh() override {
        const Value& gang = screen.gang();
        const int64_t level = gang["warehouse"].whole();
        _level->set_text(
            worded("Склад %d уровня · до %d единиц каждого вида", level, gang["warehouse_capacity"].whole()));
        // A row of the table tells what it costs to come to its level.
        const Value& next = gang_model::rules()["warehouse"][level];
        _up->set_visible(!next.is_null() && screen.may("upgrade"));
        _up->set_text("РАСШИРИТЬ · " + gang_model::money(next["price"].whole()));
        _up->set_enabled(level < gang_model::level_row(gang["level"].whole())["warehouse"].whole());
        for (resource_card* card : _cards)
            card->show();
    }

    void hear(const std::string& action) override {
        if (action == "gang_stock_take")
            screen.tell("Взято. Вещь в рюкзаке.");
    }

protected:
    void assemble() override {
        const gang_layout::Listing all = gang_layout::listing(*concept_layout::panel(*this));
        const community_layout::Heading heading = community_layout::heading(*all.head, "", "inventory", 24);
        _level = heading.title;
        community_layout::tint(*_level, FieldTheme::GOLD);
        _up = concept_layout::button(*heading.row, "", [this] { screen.act("gang_warehouse_up"); });
        _up->set_name("GangWarehouseUp");
        all.scroll->set_name("GangStock");
        for (const Value& resource : gang_model::rules()["resources"].items())
            _cards.push_back(all.list->add<resource_card>(screen, resource));
        concept_layout::text(*all.foot,
                             "Территории пополняют склад каждый час; полный склад принимает только то, что влезает. "
                             "Взять вещи можно в штабе у Бухгалтера.",
                             20, FieldTheme::MUTED);
    }

private:
    soft_label* _level = nullptr;
    soft_button* _up = nullptr;
    std::vector<resource_card*> _cards;
};

}

Held<gang_page> gang_pages::hall(landscape_gang& screen) {
    return make<hall_page>(screen);
}

Held<gang_page> gang_pages::stock(landscape_gang& screen) {
    return make<stock_page>(screen);
}
