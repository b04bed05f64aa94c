#include "Systems/Landscape/openers.h"

#include <cstdio>

#include "Data/Models/adventure_model.h"
#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/reputation_model.h"
#include "Data/Models/shelter_model.h"
#include "Data/Models/travel_model.h"
#include "Platform/Core/format.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/landscape_screen.h"
#include "Systems/Quests/landscape_quests.h"
#include "Systems/Quests/quest_list.h"
#include "Systems/Trading/landscape_merchant.h"
#include "Systems/Trading/landscape_resident.h"
#include "Systems/Trading/resident_view.h"
#include "Systems/UI/event_toasts.h"

namespace {

bool travels(const Value& profile) {
    return !profile["travel"]["journey"].is_null();
}

bool begin_visit(const std::string& npc) {
    game_audio* audio = game_audio::current();
    return audio && audio->enter_npc(npc);
}

}

void openers::_talk_note(std::string text) const {
    std::puts(("Durazud182: talk refused: " + text).c_str());
    _host.notifications->push("Разговор", std::move(text), "!");
}

Value openers::_region_of(const std::string& npc) const {
    const Value& profile = _host.profile;
    Value found;
    for (const Value& region : travel_model::map_definition(profile["travel"]["map_id"].view())["regions"].items()) {
        const bool lives_there = region["resident"]["npc_id"].view() == npc || region["merchant_id"].view() == npc ||
                                 region["additional_merchants"].contains(npc);
        if (lives_there && travel_model::can_trade(profile, npc))
            found = resident_view::presentation(region, npc);
    }
    return found;
}

void openers::open_npc(const std::string& npc) {
    const Value& profile = _host.profile;
    if (_host.world_busy())
        return _talk_note("Дождитесь ответа сервера и нажмите ещё раз.");
    if (adventure_model::locked(profile))
        return _talk_note("Сначала закончите бой.");
    if (travels(profile))
        return;
    if (!gang_model::npc_open(profile, npc))
        return _host.notifications->push(
            "Штаб банды", worded("Этот кабинет откроется на %d уровне банды.", gang_model::npc_level(npc)), "!");
    const Value region = _region_of(npc);
    if (region.is_null()) {
        std::puts(worded("Durazud182: the talk to %s found the player too far by the confirmed position", npc).c_str());
        return _talk_note("Подойдите ближе к персонажу.");
    }

    auto page = make<landscape_resident>();
    landscape_resident* it = page.get();
    it->region = region;
    it->show_greeting = begin_visit(npc);
    it->action_requested.connect(&_host, [this, it](const std::string& action, const Value& payload) {
        _host.world_action(*it, action, payload);
    });
    it->workshop_requested.connect(&_host, [this, it](const std::string& action, const Value& payload) {
        _host.world_action(*it, action, payload);
    });
    it->travel_requested.connect(&_host, [this, it](const std::string& action, const Value& payload) {
        _host.world_action(*it, action, payload);
        _host.select_tab("map");
    });
    it->bench_requested.connect(&_host, [this](const std::string& profession) {
        _host.craft_tab = profession;
        _host.select_tab("craft");
    });
    it->trade_requested.connect(&_host, [this, npc] { open_merchant(npc); });
    it->quests_requested.connect(&_host, [this, npc] { _open_quests(npc, [this, npc] { open_npc(npc); }); });
    _host.footer_requested.emit(nullptr);
    _host.mount(std::move(page), "map", "resident");
    if (!reputation_model::met(profile, npc))
        _host.npc_met_requested.emit(npc);
}

void openers::open_merchant(const std::string& merchant) {
    if (adventure_model::locked(_host.profile) || _host.world_busy())
        return;
    auto page = make<landscape_merchant>();
    landscape_merchant* it = page.get();
    it->merchant_id = merchant;
    it->show_greeting = begin_visit(merchant);
    it->action_requested.connect(
        &_host, [this, it](const std::string& action, const std::string& who, const std::string& item,
                           int64_t quantity) { _host.trade_action(*it, action, who, item, quantity); });
    it->quests_requested.connect(&_host, [this, merchant] { _open_merchant_quests(merchant); });
    _host.footer_requested.emit(nullptr);
    _host.mount(std::move(page), "map", "merchant");
}

landscape_quests* openers::_open_quests(const std::string& npc, std::function<void()> back) {
    _host.select_tab("quests");
    auto* page = dynamic_cast<landscape_quests*>(_host.page());
    if (!page)
        return nullptr;
    page->merchant_context = true;
    page->merchant_id = npc;
    page->selected = quest_list::ready(page->profile, npc);
    page->build();
    page->back_requested.only(&_host, std::move(back));
    return page;
}

void openers::_open_merchant_quests(const std::string& merchant) {
    if (landscape_quests* page = _open_quests(merchant, [this, merchant] { open_merchant(merchant); }))
        _pin_merchant_tabs(*page, merchant);
}

// The merchant's own tabs stay below his quests.
void openers::_pin_merchant_tabs(landscape_quests& page, const std::string& merchant) {
    auto* bar = page.add<Row>();
    bar->set_name("MerchantQuestTabs");
    bar->set_gap(6);
    const auto add = [bar](const char* caption, std::function<void()> press) {
        auto* tab = concept_layout::button(*bar, caption, std::move(press));
        tab->set_least(0, 52);
        tab->set_stretch(1);
        return tab;
    };
    const auto trade = [this, merchant](const char* mode) {
        return [this, merchant, mode] {
            open_merchant(merchant);
            if (auto* opened = dynamic_cast<landscape_merchant*>(_host.page()))
                opened->set_mode(mode);
        };
    };
    add("Купить", trade("buy"));
    add("Продать", trade("sell"));
    FieldTheme::primary(*add("Задания", [quests = Weak(&page)] {
        if (!quests)
            return;
        quests->selected = quest_list::ready(quests->profile, quests->merchant_id);
        quests->build();
    }));
    add("Выйти", [this] { _host.select_tab("map"); });
    _host.footer_requested.emit(bar);
}

void openers::open_parley(const std::string& npc) {
    if (!_host.world_busy() && !adventure_model::locked(_host.profile) && !travels(_host.profile))
        _open_quests(npc, [this] { _host.select_tab("map"); });
}

void openers::open_camp(device_page& field, const std::string& camp) {
    if (geometry::camp_id(_host.profile) != camp)
        return _host.world_action(field, "camp_enter", Value::record({{"camp_id", camp}}));
    _host.selected_camp = camp;
    _host.select_tab("camp");
}

void openers::open_shelter_place(device_page& field, const std::string& slot) {
    const Value offer = shelter_model::offer(_host.profile, slot);
    const std::string action = offer["action"].text();
    if (action == "door") {
        _host.world_action(field, "shelter_leave", Value::record());
    } else if (action == "place") {
        _host.world_action(field, "shelter_place",
                           Value::record({{"slot", slot}, {"instance_id", offer["item"]["instance_id"].text()}}));
    } else if (action == "bench") {
        _host.craft_tab = offer["profession"].text();
        _host.select_tab("craft");
    } else if (!action.empty() && action != "none") {
        _host.shelter_panel = action;
        _host.select_tab("shelter");
    }
}
