#include "Systems/Online/inspect_view.h"

#include "Data/Models/gang_model.h"
#include "Platform/Core/format.h"
#include "Systems/Inventory/landscape_equipment.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Online/community_portrait.h"
#include "Systems/Online/online_layout.h"

namespace {

constexpr int NUMBER = 27;
constexpr Size WANTED{1180, 820};
constexpr double FACE = 460, FACE_ON_PHONE = 260;

}

inspect_view::inspect_view(const Value& person)
    : page_window(NUMBER, WANTED, format("%s · Ур. %d", person["name"].text("Выживший"), person["level"].whole(1))) {
    set_name("InspectView");
    if (const std::string gang = person["gang_name"].text(); !gang.empty())
        body->add(FieldTheme::label(format("Банда «%s»", gang), 20, gang_model::color(person["gang_color"].whole())))
            ->set_name("InspectGang");
    auto* plates = body->add<Row>();
    plates->set_gap(8);
    plates->set_stretch(1, 1);
    Column* gear = online_layout::plate(*plates);
    Column* facts = concept_layout::hinted_scroll(*online_layout::plate(*plates))->add<Column>();
    // Until something is chosen, one looks at him.
    auto* face = facts->add<community_portrait>();
    face->set_least(0, safe_layout::phone() ? FACE_ON_PHONE : FACE);
    face->show(person["equipment"]);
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
