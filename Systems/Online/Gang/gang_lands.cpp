// The territories that gangs fight for: where they lie, who holds them, what they bring.
#include <algorithm>

#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/Gang/gang_lands_map.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/Online/Gang/gang_page.h"
#include "Systems/Online/community_layout.h"
#include "Systems/UI/safe_layout.h"

namespace {

// Pairs the id that the server's data gives in "state" with the caption shown on a card. A new
// state needs a row here, or its card has no caption.
struct State {
    std::string_view id;
    const char* caption;
};
constexpr State STATES[] = {{"free", "Ничья"},
                            {"held", "Под контролем"},
                            {"shield", "Под щитом после захвата"},
                            {"quiet", "Ночное перемирие"},
                            {"attack", "Идёт захват!"},
                            {"contested", "Спорная: бой идёт"}};
constexpr double SIGN = 40;

// Searches the table by id: "quiet" gives "Ночное перемирие". An id that isn't in the table gives
// empty text instead of an error.
std::string state_of(const Value& territory) {
    const auto* known = std::ranges::find(STATES, territory["state"].view(), &State::id);
    return known == std::end(STATES) ? "" : known->caption;
}

// One territory in the list. What the rules fix (picture, name, income, cost) is set once in the
// constructor; what changes during play is written by show(), which can run again on the same
// card.
class territory_card : public gang_card {
public:
    territory_card(landscape_gang& screen, const Value& id)
        : _screen(screen), _rules(gang_model::territory(id.view())) {
        auto* row = add<Row>();
        gang_layout::picture(*row, worded(gang_model::TERRITORY_ICONS, _rules["kind"].text()), SIGN);
        auto* texts = row->add<Column>();
        texts->set_gap(0);
        texts->set_stretch(1);
        _name = concept_layout::text(*texts, _rules["name"].text(), 24);
        _state = concept_layout::text(*texts, "", 20);
        // Without rules for this id there is no income to tell, so the line is hidden.
        concept_layout::text(*texts, gang_model::income_text(_rules), 20, FieldTheme::GOLD)
            ->set_visible(!_rules.empty());
        const Value& cost = gang_model::rules()["capture"]["fortify"]["cost"];
        // The press comes long after the constructor has returned, so the id and the cost are
        // captured as copies; a reference to the parameter would dangle by then.
        _fortify = concept_layout::button(*row, "", [this, id, cost] {
            // Pressing only asks. The action goes out from the inner lambda, once the player
            // confirms; the returned column is then filled with the explanation.
            Column& body = _screen.ask("УКРЕПИТЬ ТЕРРИТОРИЮ", "УКРЕПИТЬ",
                                       [this, id] {
                                           _screen.act("gang_fortify", Value::record({{"territory", id}}));
                                       },
                                       {620, 340});
            // Only the cost comes from the rules. The twelve hours and the third are part of the
            // wording and must be changed by hand if the rules change.
            concept_layout::text(body,
                                 worded("На 12 часов территорию будут захватывать на треть дольше. Со склада уйдёт %d "
                                        "лома и %d патронов.",
                                        cost["scrap"].whole(), cost["ammo"].whole()),
                                 20);
        });
        _fortify->set_name("GangFortify_" + id.text());
        _fortify->set_fill(Fill::end, Fill::center);
        _fortify->set_tooltip(worded("Склад: %d лома, %d патронов", cost["scrap"].whole(), cost["ammo"].whole()));
    }

    void show(const Value& territory) {
        const Value& holder = territory["owner_view"];
        // The owner is compared only where there is a holder, so a territory that nobody holds
        // can't count as the player's own.
        const bool own = !holder.empty() && territory["owner"] == _screen.gang()["id"];
        community_layout::tint(*_name, own ? gang_layout::GOOD : FieldTheme::TEXT);
        // While the shield has time left, the countdown replaces the caption from the table. At
        // zero or below, the caption of the state is used again.
        const double shield = _screen.left_until(territory["shield_until"]);
        const std::string state = shield > 0 ? "Щит: " + gang_model::left_text(shield) : state_of(territory);
        _state->set_text(holder.empty() ? state : worded("Держит: %s · %s", holder["name"].text(), state));
        community_layout::tint(*_state, holder.empty() ? FieldTheme::MUTED : gang_layout::ink(holder["color"]));
        const bool fortified = _screen.left_until(territory["fortified_until"]) > 0;
        // Needs both: the territory is his gang's, and his rank may fortify.
        _fortify->set_visible(own && _screen.may("fortify"));
        _fortify->set_text(fortified ? "УКРЕПЛЕНА" : "УКРЕПИТЬ");
        // While the fortification lasts, the button stays in sight as a sign of it but can't be
        // pressed again.
        _fortify->set_enabled(!fortified);
    }

private:
    landscape_gang& _screen;
    const Value _rules;
    soft_label *_name, *_state;
    soft_button* _fortify;
};

// Shows the same snapshot twice, as a map and as a list of cards. The controls exist only after
// assemble(), so refresh() must not run before it.
class lands_page : public gang_page {
public:
    using gang_page::gang_page;

    void refresh() override {
        const Value &territories = screen.snapshot()["territories"], &id = screen.gang()["id"];
        _map->show(territories, id);
        // Each comparison adds 1 when true and 0 when false: three territories with this owner
        // make 3.
        int64_t own = 0;
        for (const Value& territory : territories.items())
            own += territory["owner"] == id;
        _count->set_text(worded("ВАШИХ ТЕРРИТОРИЙ: %d из %d", own, screen.gang()["territories_cap"].whole()));
        // The three functions give a territory's key, build its card, and write the present data
        // into it. The card takes only the id when built; the rest reaches it through show().
        _list->show(
            territories, [](const Value& territory) { return territory["id"].text(); },
            [this](const Value& territory) { return make<territory_card>(screen, territory["id"]); },
            [](territory_card& card, const Value& territory) { card.show(territory); });
    }

protected:
    void assemble() override {
        // As wide as a map of that height.
        _map = concept_layout::panel(*this, safe_layout::phone() ? 0.5 : 1)->add<gang_lands_map>();
        _map->set_stretch(1, 1);
        const gang_layout::Listing all = gang_layout::listing(*concept_layout::panel(*this));
        _count = concept_layout::text(*all.head, "", 26, FieldTheme::GOLD);
        // The cards come before the note in the same scrolled column, so the note stands under the
        // last card and scrolls with the list.
        _list = all.list->add<ShownList>();
        _list->set_gaps(0, 8);
        // A pair of whole hours, start and end: 1 and 8 would read "с 1:00 до 8:00", as the
        // minutes are fixed in the text.
        const Value& quiet = gang_model::rules()["capture"]["quiet_hours_msk"];
        concept_layout::text(
            *all.list,
            worded("Захватывает тот, кто стоит у знамени: чем больше ваших, тем быстрее; две банды на месте "
                   "останавливают захват. Ночью с %d:00 до %d:00 МСК занятые территории не взять.",
                   quiet[0].whole(), quiet[1].whole()),
            20, FieldTheme::MUTED);
    }

private:
    gang_lands_map* _map = nullptr;
    soft_label* _count = nullptr;
    ShownList* _list = nullptr;
};

}

// Returns the page as a gang_page, so that its class can stay private to this file.
Held<gang_page> gang_pages::lands(landscape_gang& screen) {
    return make<lands_page>(screen);
}
