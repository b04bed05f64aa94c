#include "Systems/Online/inspect_view.h"

#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Platform/Scene/tree.h"
#include "Systems/Inventory/landscape_equipment.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Online/Gang/gang_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/online_layout.h"
#include "Systems/Online/player_menu.h"

namespace {

constexpr int NUMBER = 27;
constexpr Size WANTED{1180, 820};
constexpr Size CALL{260, 56};
constexpr double FACE = 460, FACE_ON_PHONE = 260;

}

inspect_view::inspect_view(const Value& person, const Value& own)
    : page_window(NUMBER, WANTED, worded("%s · Ур. %d", person["name"].text("Выживший"), person["level"].whole(1))),
      _name(person["name"].text()) {
    set_name("InspectView");
    join_group(player_menu::WINDOWS);
    if (const std::string gang = person["gang_name"].text(); !gang.empty()) {
        body->add(FieldTheme::label(worded("Банда «%s»", gang), 20, gang_layout::ink(person["gang_color"])))
            ->set_name("InspectGang");
    } else if (!gang_model::membership(own).empty() && !_name.empty()) {
        _call = heading->insert(1, make<soft_button>());
        _call->set_name("InspectGangInvite");
        _call->set_least(CALL);
        _call->pressed.connect(this, [this] { _invite(); });
        _show_call("ПОЗВАТЬ В БАНДУ", true);
    }
    auto* plates = body->add<Row>();
    plates->set_gap(8);
    plates->set_stretch(1, 1);
    Column* gear = online_layout::plate(*plates);
    Column* facts = concept_layout::hinted_scroll(*online_layout::plate(*plates))->add<Column>();
    // Until something is chosen, one looks at him.
    auto* face = facts->add<community_portrait>();
    face->set_least(0, safe_layout::phone() ? FACE_ON_PHONE : FACE);
    face->show(person["equipment"], _name);
    concept_layout::text(*facts, "Выберите предмет", 22, FieldTheme::MUTED);
    auto figure = make<landscape_equipment>();
    figure->profile = person;
    figure->effects_enabled = false;
    figure->vibration_enabled = false;
    gear->add(std::move(figure))
        ->inventory_requested.connect(this, [facts, worn = person["equipment"]](const std::string& slot, const auto&) {
            concept_layout::item_details(*facts, worn[slot]);
        });
}

void inspect_view::assemble() {
    _gangs = tree().first<gang_service>(gang_service::GROUP);
    if (!_call)
        return;
    _call->set_visible(_gangs);
    if (!_gangs)
        return;
    _gangs->done.connect(this, [this](const std::string& action) {
        if (action == "gang_invite" && std::exchange(_calling, false))
            _show_call("ПРИГЛАШЕНИЕ ОТПРАВЛЕНО", false);
    });
    // Why it was refused, a notice tells. What was lost is sent again until it is answered.
    _gangs->failed.connect(this, [this](const request_failure& failure) {
        if (failure.kind != request_failure::Kind::lost && std::exchange(_calling, false))
            _show_call("ПОЗВАТЬ В БАНДУ", true);
    });
}

void inspect_view::_invite() {
    _calling = true;
    _show_call("ЗОВЁМ…", false);
    _gangs->act("gang_invite", Value::record({{"name", _name}}));
}

void inspect_view::_show_call(const char* caption, bool possible) {
    _call->set_text(caption);
    _call->set_enabled(possible);
}
