#include "Systems/Online/online_layout.h"

#include "Data/Models/item_catalog.h"
#include "Platform/Interface/layer.h"
#include "Systems/UI/floating_panel.h"

namespace {

constexpr double MARGIN = 16;
constexpr double ACTION = 90, ACTION_ON_PHONE = 64;

Column* column_on(Panel& panel, double padding) {
    panel.set_style(FieldTheme::plaque(padding));
    auto* column = panel.add<Column>();
    column->set_gap(10);
    return column;
}

}

Column* online_layout::window(Layer& layer, Size most) {
    auto* panel = layer.add<safe_frame>(most, MARGIN)->add<Panel>();
    floating_panel::attach(*panel);
    return column_on(*panel, 14);
}

void online_layout::action(Button& button, double width) {
    button.set_fill(Fill::center, Fill::center);
    button.set_least(width, safe_layout::phone() ? ACTION_ON_PHONE : ACTION);
    button.set_wrapped(true);
}

void online_layout::answers(Button& button, std::function<Value()> question, std::function<void()> answer) {
    const auto meant = std::make_shared<Value>();
    button.went_down.connect(&button, [meant, question] { *meant = question(); });
    button.pressed.connect(&button, [meant, question, answer] {
        const Value asked = std::exchange(*meant, {});
        if (asked.is_null() || asked == question())
            answer();
    });
}

double online_layout::step_width() {
    return safe_layout::phone() ? 66 : 0;
}

std::string online_layout::state(const Value& thing) {
    const std::string all = item_catalog::condition_summary(thing);
    return all.substr(0, all.find('\n'));
}

void online_layout::plain(Control& icon) {
    for (const char* sign : {"StackCount", "DamageMarker", "WaterServings"})
        if (auto* shown = icon.find<Control>(sign))
            shown->set_visible(false);
}

Column* online_layout::plate(Control& parent) {
    auto* panel = parent.add<Panel>();
    panel->set_stretch(1, 1);
    return column_on(*panel, 12);
}
