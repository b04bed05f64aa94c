#include "Systems/Online/idle_view.h"

#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/large_picture.h"

idle_view::idle_view(std::string picture, std::string reason, double kept) {
    set_stretch(1, 1);
    auto* view = add<large_picture>(std::move(picture));
    view->set_stretch(1, 1);
    view->keep(kept);
    _reason = concept_layout::text(*this, std::move(reason), 20, FieldTheme::MUTED);
}
