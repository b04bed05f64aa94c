#include "Systems/Character/reputation_view.h"

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/merchant_model.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"
#include "Systems/Trading/resident_view.h"
#include "Systems/UI/beta_art.h"
#include "Systems/UI/folding_row.h"
#include "Systems/UI/npc_portrait.h"
#include "Systems/UI/npc_portrait_preview.h"
#include "Systems/UI/safe_layout.h"

namespace {

class person_card : public Panel {
public:
    explicit person_card(const std::string& npc) : _npc(npc) {
        set_name("Reputation_" + npc);
        set_style(FieldTheme::header_material(14));
        const bool phone = safe_layout::phone();
        const Value& person = campaign_model::data()["npcs"][npc];
        const Value& map = campaign_model::world()["maps"][person["map"].view()];
        const Value region = rows::find(map["regions"], "id", person["region"]);
        const Value resident = region.is_null() ? Value() : resident_view::presentation(region, npc)["resident"];
        auto* row = add<Row>();
        row->set_gap(24);
        const Picture face = npc_portrait::whole(npc);
        auto* portrait = row->add<Art>(face ? face : beta_art::icon("character"), Art::Fit::cover);
        portrait->set_name("NpcPortrait");
        portrait->set_least(phone ? Size{110, 126} : Size{184, 184});
        portrait->set_clips(true);
        if (face)
            npc_portrait_preview::attach(*portrait, person["name"].text());
        auto* texts = row->add<Column>();
        texts->set_gap(6);
        texts->set_stretch(1);
        texts->set_align(Fill::center);
        concept_layout::text(*texts, resident["name"].text(person["name"].view()), 32, FieldTheme::GOLD);
        concept_layout::text(*texts, resident["role"].text("Житель сектора") + " · " + map["name"].text(), 20,
                             FieldTheme::MUTED);
        _rank = concept_layout::text(*texts, "", 22, FieldTheme::GOLD);
        _bar = texts->add<Progress>();
        _bar->set_name("TrustProgress");
        _bar->set_least(0, 14);
        _bar->override("background", FieldTheme::meter_track(rgb(0x090b0e)));
        _bar->override("fill", FieldTheme::box(rgb(0xd4aa68), rgb(0, 0), 0, 0));
        auto* foot = texts->add<folding_row>(480);
        foot->set_gap(20);
        _number = concept_layout::text(*foot, "", 20, FieldTheme::MUTED);
        _prices = concept_layout::text(*foot, "", 20, rgb(0xdcc393));
    }

    void show(const Value& profile) {
        const Value& levels = reputation_model::rules()["levels"];
        const int64_t level = reputation_model::level(profile, _npc);
        const Value& its = levels[level];
        const int64_t from = its["points"].whole(), reached = reputation_model::points(profile, _npc) - from;
        const bool highest = level + 1 >= static_cast<int64_t>(levels.size());
        const int64_t span = highest ? 1 : levels[level + 1]["points"].whole() - from;
        _rank->set_text(worded("%d / %d · %s", level + 1, levels.size(), its["name"].text()));
        const bool sells = !merchant_model::definition(_npc).empty();
        const bool grows = highest || sells || has_work(profile);
        _bar->set_visible(grows);
        _bar->set_range(0, static_cast<double>(span));
        _bar->set_value(static_cast<double>(highest ? 1 : reached));
        _number->set_text(highest  ? "Доверие проверено временем"
                          : !grows ? "Поручений здесь нет"
                                   : worded("%d / %d до следующего уровня", reached, span));
        // Whoever keeps the kennel sells companions, and has no shop of his own for it.
        const bool trades = sells || _npc == pet_model::rules()["provider"].view();
        _prices->set_text(
            trades ? worded("Покупка −%d%% · Продажа %d%% цены", its["buy_discount"].whole(), its["sell_share"].whole())
                   : "Этот персонаж не торгует предметами");
    }

private:
    // Now or later.
    bool has_work(const Value& profile) const {
        return std::ranges::any_of(campaign_model::data()["quests"].items(), [&](const Value& quest) {
            return quest["npc"].view() == _npc && !campaign_model::done(profile, quest["id"].view());
        });
    }

    const std::string _npc;
    soft_label* _rank;
    Progress* _bar;
    soft_label* _number;
    soft_label* _prices;
};

}

void reputation_view::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    whole->add<view_heading>("ЛИЧНОЕ ДОВЕРИЕ", "village")
        ->set_line("Люди помнят поступки. Задания и сделки улучшают отношение и цены.");
    Scroll* scroll = concept_layout::hinted_scroll(*whole, scroll_hint::WALLPAPER);
    scroll->set_name("RelationshipsScroll");
    auto* list = scroll->add<Column>();
    auto* nobody = concept_layout::text(
        *list, "Пока вас здесь не знают. Поговорите с жителем — его карточка появится в этом списке.", 22,
        FieldTheme::MUTED);
    nobody->set_align(Align::center);
    nobody->set_least(0, 160);
    _nobody = nobody;
    _people = list->add<ShownList>();
    _people->set_gaps(0, 10);
    const Value& rules = reputation_model::rules();
    Control* footer = concept_layout::note(
        *whole,
        worded(
            "За задание +%d. За каждые %d ₽ в сделках +1. Максимум: покупка −15%%, продажа +12%%.",
            rules["quest_points"].whole(), rules["rubles_per_trade_point"].whole()));
    status = footer;
    _show();
}

void reputation_view::_show() {
    Value met = Value::list();
    for (const Entry& npc : campaign_model::data()["npcs"].entries())
        if (reputation_model::met(profile, npc.name()))
            met.add(npc.key);
    _nobody->set_visible(met.empty());
    _people->show(
        met, [](const Value& npc) { return npc.text(); },
        [](const Value& npc) { return ::make<person_card>(npc.text()); },
        [this](person_card& card, const Value&) { card.show(profile); });
}

void reputation_view::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_people && (changed("reputation") || changed("campaign")))
        _show();
}
