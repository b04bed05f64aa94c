#include "Systems/UI/floating_panel.h"

#include "Platform/Interface/art.h"
#include "Platform/Interface/panel.h"

namespace {

constexpr const char* SHADOW = "FloatingPanelShadow";
constexpr double OFFSET = 6;

}

void floating_panel::attach(Panel& panel) {
    if (panel.child(SHADOW))
        return;
    auto* shadow = panel.insert(0, make<Shade>(rgb(0, 0.46f), false));
    shadow->set_name(SHADOW);
    shadow->set_behind(true);
    shadow->anchor({{0, 0, 1, 1}, OFFSET});
}

void floating_panel::detach(Panel& panel) {
    if (Node* shadow = panel.child(SHADOW))
        shadow->free_later();
}
