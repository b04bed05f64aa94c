#include "Platform/Interface/tooltips.h"

#include "Platform/Core/text.h"
#include "Platform/Interface/layer.h"

std::string tooltip_for(const Control* control, Point place) {
    for (; control; control = control->above<Control>()) {
        const std::string words = control->tooltip_at(control->to_window().undone()(place));
        if (const std::string_view said = text::trim(words); !said.empty())
            return std::string(said);
        // A layer borrows no words from the page that it belongs to.
        if (control->pointer() == Pointer::takes || dynamic_cast<const Layer*>(control))
            break;
    }
    return {};
}
