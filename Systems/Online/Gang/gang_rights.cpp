// What each rank may do, what it may take out of the common bank in a day, and what it pays.
//
// The player changes a draft. It stays until the server has agreed; from then on the page shows the gang's record
// again.
#include <algorithm>

#include "Data/Models/checks.h"
#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/scroll.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/Online/Gang/gang_page.h"
#include "Systems/UI/safe_layout.h"

namespace {

constexpr double CELL = 46;

// A page with tables of rows, one for each rank, that are sent together. What the player changes lies over the gang's
// record until the server has agreed to it.
class draft_page : public gang_page {
public:
    draft_page(landscape_gang& its_screen, const char* action) : gang_page(its_screen), _action(action) {}

    void refresh() override {
        draft = recorded();
        for (const Edit& edit : _edits)
            edit.rank.empty() ? draft.set(edit.table, edit.value) : draft.set({edit.table, edit.rank}, edit.value);
        show();
    }
    void hear(const std::string& action) override {
        if (action != _action)
            return;
        // What he has changed since isn't lost.
        std::erase_if(_edits, [](const Edit& edit) { return edit.sent; });
        refresh();
    }

protected:
    // As the gang's record has it.
    virtual Value recorded() const = 0;
    virtual void show() = 0;
    // Without a rank it is no row but the whole entry.
    void change(const char* table, const std::string& rank, const Value& value) {
        std::erase_if(_edits, [&](const Edit& edit) { return edit.table == table && edit.rank == rank; });
        _edits.push_back({table, rank, value});
        refresh();
    }
    void send() {
        for (Edit& edit : _edits)
            edit.sent = true;
        screen.act(_action, draft);
    }
    // Those whose rank and right allow it.
    bool editable(const char* permission, std::string_view rank) const {
        return screen.may(permission) && (screen.is_boss() || screen.commands(rank));
    }

    // What he types there stays as he types it.
    static void show_amount(amount_field& field, const Value& amount, bool editable) {
        field.set_read_only(!editable);
        if (!field.has_focus())
            field.set_amount(amount.whole());
    }

    Value draft;

private:
    struct Edit {
        std::string table, rank;
        Value value;
        bool sent = false;
    };
    const char* _action;
    std::vector<Edit> _edits;
};

// Rights -------------------------------------------------------------------------------------------------------------

class rights_page : public draft_page {
public:
    explicit rights_page(landscape_gang& its_screen) : draft_page(its_screen, "gang_rights") {}

protected:
    Value recorded() const override {
        const Value& gang = screen.gang();
        Value limits = Value::record();
        for (const Limit& limit : _limits)
            limits.set({limit.rank, limit.key}, gang["limits"][limit.rank][limit.key].whole());
        return Value::record({{"rights", gang["rights"]}, {"limits", limits}});
    }

    void show() override {
        for (const Right& right : _rights) {
            const bool on = draft["rights"][right.rank].contains(right.permission);
            right.cell->set_text(on ? "ДА" : "");
            FieldTheme::selection(*right.cell, on);
            right.cell->set_enabled(editable("rights", right.rank));
        }
        for (const Limit& limit : _limits) {
            show_amount(*limit.field, draft["limits"][limit.rank][limit.key], editable("rights", limit.rank));
        }
        _save->set_visible(screen.may("rights"));
    }

    void assemble() override {
        Column* column = concept_layout::panel(*this);
        std::vector<std::string> ranks = gang_model::rank_ids();
        ranks.erase(ranks.begin());
        const int columns = static_cast<int>(ranks.size()) + 1;
        // The ranks' names stay while the table scrolls beneath them.
        auto* above = column->add<Margin>();
        auto* names = above->add(_make_grid(columns));
        names->add(_caption("Босс может всё", FieldTheme::MUTED));
        for (const std::string& rank : ranks)
            names->add(_caption(gang_model::rank_name(rank), FieldTheme::GOLD, Align::center));
        const gang_layout::Listing all = gang_layout::listing(*column);
        all.scroll->set_name("GangRights");
        above->set_margins({0, 0, all.scroll->number("bar_width") + all.scroll->number("bar_gap"), 0});

        Grid* table = all.list->add(_make_grid(columns));
        table->set_name("GangRightsTable");
        for (const Value& permission : gang_model::rules()["permissions"].items()) {
            table->add(_caption(permission["name"].text(), FieldTheme::TEXT));
            for (const std::string& rank : ranks)
                _add_right(*table, permission["id"], rank);
        }
        constexpr std::pair<const char*, const char*> LIMITS[] = {{"money", "Брать денег в день, ₽"},
                                                                  {"items", "Брать вещей в день, шт."}};
        for (const auto& [key, caption] : LIMITS) {
            table->add(_caption(caption, FieldTheme::GOLD));
            for (const std::string& rank : ranks)
                _add_limit(*table, key, rank);
        }
        _save = concept_layout::button(*all.foot, "СОХРАНИТЬ ТАБЛИЦУ", [this] { send(); });
        _save->set_name("GangRightsSave");
        FieldTheme::primary(*_save);
    }

private:
    static Held<Grid> _make_grid(int columns) {
        auto grid = make<Grid>(columns);
        grid->set_even(true);
        grid->set_gaps(8, 8);
        return grid;
    }
    static Held<soft_label> _caption(std::string text, const Colour& colour, Align align = Align::left) {
        auto label = FieldTheme::label(std::move(text), 20, colour);
        label->set_wrapped(true);
        label->set_align(align);
        label->set_stretch(1);
        return label;
    }

    void _add_right(Grid& table, const Value& permission, const std::string& rank) {
        soft_button* cell = concept_layout::button(table, "", [this, permission, rank] {
            Value list = Value::list();
            for (const Value& one : draft["rights"][rank].items())
                if (one != permission)
                    list.add(one);
            if (list.size() == draft["rights"][rank].size())
                list.add(permission);
            change("rights", rank, list);
        });
        cell->set_name("Right_" + permission.text() + "_" + rank);
        cell->override("most_width", 0.0);
        // Whoever may not change it reads it.
        cell->override("font_disabled_color", FieldTheme::MUTED);
        cell->set_stretch(1);
        _rights.push_back({permission, rank, cell});
    }

    void _add_limit(Grid& table, const char* key, const std::string& rank) {
        auto* field = table.add<amount_field>();
        field->set_name(worded("Limit_%s_%s", key, rank));
        field->set_align(Align::center);
        field->set_least(0, CELL);
        field->set_stretch(1);
        field->changed.connect(this, [this, field, key, rank](const std::string&) {
            Value limits = draft["limits"][rank];
            limits.set(key, std::min(field->amount(), checks::MOST_MONEY));
            change("limits", rank, limits);
        });
        _limits.push_back({key, rank, field});
    }

    struct Right {
        Value permission;
        std::string rank;
        soft_button* cell;
    };
    struct Limit {
        const char* key;
        std::string rank;
        amount_field* field;
    };
    std::vector<Right> _rights;
    std::vector<Limit> _limits;
    soft_button* _save = nullptr;
};

// Tax ----------------------------------------------------------------------------------------------------------------

struct Period {
    int64_t days;
    const char* caption;
};
constexpr Period PERIODS[] = {{0, "БЕЗ НАЛОГА"}, {1, "КАЖДЫЙ ДЕНЬ"}, {3, "РАЗ В 3 ДНЯ"}, {7, "РАЗ В НЕДЕЛЮ"}};

std::string period_caption(int64_t days) {
    const auto* known = std::ranges::find(PERIODS, days, &Period::days);
    return known == std::end(PERIODS) ? std::to_string(days) : known->caption;
}

class tax_page : public draft_page {
public:
    explicit tax_page(landscape_gang& its_screen) : draft_page(its_screen, "gang_tax") {}

protected:
    Value recorded() const override {
        const Value& tax = screen.gang()["tax"];
        Value amounts = Value::record();
        for (const auto& [rank, field] : _amounts)
            amounts.set(rank, tax["amounts"][rank].whole());
        return Value::record({{"period", tax["period"].whole()}, {"amounts", amounts}});
    }

    void show() override {
        const Value& gang = screen.gang();
        const Value& tax = gang["tax"];
        for (const auto& [days, button] : _periods) {
            FieldTheme::selection(*button, draft["period"].whole() == days);
            button->set_enabled(screen.is_boss());
        }
        std::string next = "Сейчас налога нет.";
        if (tax["period"].whole() > 0) {
            next = "Следующий сбор через " + gang_model::left_text(screen.left_until(tax["next_at"]));
            // Days end with a dot of their own.
            next += next.ends_with('.') ? "" : ".";
        }
        _next->set_text(std::move(next));
        const int64_t debt = gang["debt"].whole();
        concept_layout::say(*_debt, debt > 0 ? "Ваш долг: " + gang_model::money(debt) : "");
        for (const auto& [rank, field] : _amounts)
            show_amount(*field, draft["amounts"][rank], editable("tax", rank));
        _save->set_visible(screen.may("tax"));
    }

    void assemble() override {
        const gang_layout::Listing when = gang_layout::listing(*concept_layout::panel(*this));
        when.head->add(FieldTheme::label("КАК ЧАСТО", 26, FieldTheme::GOLD));
        auto* periods = when.list->add<Grid>(2);
        periods->set_name("GangTaxPeriods");
        periods->set_even(true);
        periods->set_gaps(8, 8);
        for (const Value& period : gang_model::rules()["tax"]["periods"].items()) {
            const int64_t days = period.whole();
            soft_button* button =
                concept_layout::button(*periods, period_caption(days), [this, days] { change("period", "", days); });
            button->set_name(worded("GangTaxPeriod_%d", days));
            button->override("font_disabled_color", FieldTheme::MUTED);
            button->override("most_width", 0.0);
            button->set_stretch(1);
            _periods.emplace_back(days, button);
        }
        _next = concept_layout::text(*when.list, "", 22);
        _debt = concept_layout::text(*when.list, "", 22, gang_layout::DEBT);
        concept_layout::text(*when.list,
                             "Налог списывается сам. Нет денег — запишется долг и спишется, когда они появятся. Новая "
                             "ставка начнёт действовать со следующего сбора.",
                             20, FieldTheme::MUTED);

        const gang_layout::Listing who = gang_layout::listing(*concept_layout::panel(*this));
        concept_layout::text(*who.head, "СКОЛЬКО ПЛАТИТ КАЖДЫЙ РАНГ, ₽", 26, FieldTheme::GOLD);
        for (const std::string& rank : gang_model::rank_ids())
            _add_amount(*who.list, rank);
        _save = concept_layout::button(*who.foot, "НАЗНАЧИТЬ", [this] { send(); });
        _save->set_name("GangTaxSave");
        FieldTheme::primary(*_save);
    }

private:
    void _add_amount(Control& list, const std::string& rank) {
        constexpr double SIGN = 32, FIELD = 170;
        auto* row = list.add<gang_card>()->add<Row>();
        gang_layout::picture(*row, worded(gang_model::RANK_ICONS, rank), SIGN);
        concept_layout::text(*row, gang_model::rank_name(rank), 22);
        auto* field = row->add<amount_field>();
        field->set_name("GangTax_" + rank);
        field->set_align(Align::right);
        field->set_least(FIELD, CELL);
        field->changed.connect(this, [this, field, rank](const std::string&) {
            change("amounts", rank, std::min(field->amount(), gang_model::rules()["tax"]["max_amount"].whole()));
        });
        _amounts.emplace_back(rank, field);
    }

    std::vector<std::pair<int64_t, soft_button*>> _periods;
    std::vector<std::pair<std::string, amount_field*>> _amounts;
    soft_label *_next = nullptr, *_debt = nullptr;
    soft_button* _save = nullptr;
};

}

Held<gang_page> gang_pages::rights(landscape_gang& screen) {
    return make<rights_page>(screen);
}

Held<gang_page> gang_pages::tax(landscape_gang& screen) {
    return make<tax_page>(screen);
}
