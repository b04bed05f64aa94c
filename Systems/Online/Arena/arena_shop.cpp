// The arena's shop, where tokens go: gear for fights between players, and supplies.
#include "Data/Models/arena_model.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Arena/arena_gear_view.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/Online/Arena/arena_price.h"
#include "Systems/Online/Arena/arena_tab.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/quoted.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;
using namespace arena_layout;

namespace {

constexpr double TOKEN = 36, ICON = 72, TILE = 420;
constexpr Size QUESTION{560, 380};

class supply_tile : public Panel {
public:
    supply_tile(const Value& supply, std::function<void()> buy) : _price(supply["price"].whole()) {
        set_stretch(1);
        set_style(box(PANEL, BORDER, 4, 10));
        auto* row = add<Row>();
        const Value& first = supply["items"][0];
        auto* icon = row->add(concept_layout::icon(
            item_catalog::make_instance(first[0].view(), "shelf_" + first[0].text()), {ICON, ICON}));
        icon->set_fill(Fill::start, Fill::center);
        auto* texts = row->add<Column>();
        texts->set_gap(2);
        texts->set_stretch(1);
        texts->set_align(Fill::center);
        concept_layout::text(*texts, supply["name"].text(), 24);
        // Whoever pays wants to know about all of it.
        std::string inside;
        for (const Value& one : supply["items"].items())
            inside += (inside.empty() ? "" : ", ") +
                      worded("%s ×%d", item_catalog::peek(one[0].view())["name"].text(), one[1].whole());
        concept_layout::text(*texts, inside, 18, MUTED);
        _buy = row->add<arena_price>(_price, std::move(buy));
        _buy->set_name("ArenaBuy_" + supply["id"].text());
    }

    void show(int64_t tokens) { _buy->show(tokens >= _price); }

private:
    const int64_t _price;
    arena_price* _buy;
};

class shop_page : public arena_tab {
public:
    using arena_tab::arena_tab;

    void refresh() override {
        const Value& record = screen.record();
        const int64_t tokens = record["tokens"].whole();
        const Value had = Value::list({tokens, record["peak"], screen.profile["level"], screen.profile["inventory"],
                                       screen.profile["equipment"], screen.profile["bank"]});
        if (had == _had)
            return;
        _had = had;
        _tokens->set_text(worded("У вас %d Жетонов", tokens));
        _gear->show(screen.profile, tokens, record["peak"].whole());
        for (supply_tile* tile : _supplies)
            tile->show(tokens);
    }

protected:
    void assemble() override {
        auto* column = add<Column>();
        column->set_gap(8);
        column->set_stretch(1, 1);
        auto* head = column->add<Row>();
        head->set_align(Fill::center);
        const auto shelf = [&](const char* name, const char* caption, bool supplies) {
            soft_button* button = concept_layout::button(*head, caption, [this, supplies] { _open(supplies); });
            button->set_name(name);
            return button;
        };
        _to_gear = shelf("ArenaShelfGear", "СНАРЯЖЕНИЕ PVP", false);
        _to_supplies = shelf("ArenaShelfSupplies", "ПРИПАСЫ", true);
        arena_layout::picture(*head, arena_model::TOKEN, TOKEN);
        _tokens = head->add(label("", 28, BRIGHT));
        _gear = column->add<arena_gear_view>();
        _gear->buy_requested.connect(this, &shop_page::_confirm);
        _add_supplies(*column);
        _open(false);
    }

private:
    void _add_supplies(Control& parent) {
        Column* panel = concept_layout::panel(parent);
        _shelf = static_cast<Control*>(panel->parent());
        auto* list = concept_layout::hinted_scroll(*panel)->add<Column>();
        auto* grid = list->add<Grid>();
        grid->set_column_width(TILE, 1, 2);
        grid->set_even(true);
        grid->set_gaps(8, 8);
        for (const Value& supply : arena_model::rules()["shop"].items())
            _supplies.push_back(
                grid->add<supply_tile>(supply, [this, id = supply["id"].text()] { screen.act("arena_buy", id); }));
        concept_layout::text(*list, "Жетоны зарабатываются победами на Арене и тратятся только здесь.", 20, MUTED)
            ->set_align(Align::center);
    }

    void _open(bool supplies) {
        screen.say({});
        _gear->set_visible(!supplies);
        _shelf->set_visible(supplies);
        selection(*_to_gear, !supplies);
        selection(*_to_supplies, supplies);
    }

    // It belongs to him for good, so he reads first what it is.
    void _confirm(const std::string& piece, const std::string& name, int64_t price) {
        if (_question)
            _question->free_later();
        auto* dialog = screen.add<detail_dialog>();
        concept_layout::text(*dialog->body,
                             worded("%s за %d Жетонов. Вещь привязывается к персонажу: её нельзя продать или передать.",
                                    quoted(name), price),
                             22);
        dialog->ok->set_text("КУПИТЬ");
        primary(*dialog->ok);
        dialog->cancel->set_text("ОТМЕНА");
        dialog->confirmed.connect(this, [this, piece] { screen.act("arena_buy", piece); });
        dialog->popup("ПОКУПКА В ЛАВКЕ АРЕНЫ", QUESTION.y, QUESTION.x);
        _question = dialog;
    }

    // What the shown was made of.
    Value _had;
    soft_button *_to_gear = nullptr, *_to_supplies = nullptr;
    soft_label* _tokens = nullptr;
    arena_gear_view* _gear = nullptr;
    Control* _shelf = nullptr;
    std::vector<supply_tile*> _supplies;
    Weak<detail_dialog> _question;
};

}

Held<arena_tab> arena_tabs::shop(landscape_arena& screen) {
    return make<shop_page>(screen);
}
