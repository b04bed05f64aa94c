#include "Tests/Systems/eyes.h"

#include "Platform/Interface/button.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/layer.h"
#include "Platform/Interface/text_entry.h"

namespace {

// Shadows and rounding.
constexpr double TOLERANCE = 1;

// What of it must be free: letters of a text, the whole of what is pressed or typed into.
Rect needed_area(const Control& control) {
    const auto* label = dynamic_cast<const Label*>(&control);
    if (label)
        return control.to_window().around(label->letters()).cut(eyes::seen_area(control));
    const bool is_content = dynamic_cast<const TextEntry*>(&control) || !eyes::caption_of(control).empty();
    return is_content ? eyes::seen_area(control) : Rect();
}

const Layer* layer_of(const Control& control) {
    const auto* own = dynamic_cast<const Layer*>(&control);
    return own ? own : control.above<Layer>();
}

std::string told(const Control& control) {
    const std::string caption = eyes::caption_of(control);
    return caption.empty() ? control.name() : "\"" + caption + "\"";
}

}

std::string eyes::caption_of(const Control& control) {
    if (const auto* button = dynamic_cast<const Button*>(&control))
        return button->text();
    if (const auto* label = dynamic_cast<const Label*>(&control))
        return label->text();
    return {};
}

Rect eyes::seen_area(const Control& control) {
    Rect seen = control.window_area();
    for (auto* above = control.above<Control>(); above && !dynamic_cast<Layer*>(above); above = above->above<Control>())
        if (above->clips())
            seen = seen.cut(above->window_area());
    return seen;
}

void eyes::each_seen(Node& node, const std::function<void(Control&)>& call) {
    for (Node* child : node.children()) {
        auto* control = dynamic_cast<Control*>(child);
        if (control && !control->visible_in_tree())
            continue;
        if (control && control->opacity() > 0)
            call(*control);
        each_seen(*child, call);
    }
}

std::vector<std::string> eyes::faults(Node& root, const Rect& window) {
    struct Piece {
        const Control* control;
        const Layer* layer;
        Rect area;
    };
    std::vector<Piece> pieces;
    std::vector<std::string> faults;
    each_seen(root, [&](const Control& control) {
        const Rect area = needed_area(control).grown(-TOLERANCE);
        if (area.empty())
            return;
        const Piece piece{&control, layer_of(control), area};
        if (!window.holds(area))
            faults.push_back(told(control) + " leaves the window");
        for (const Piece& other : pieces)
            if (other.layer == piece.layer && other.area.overlaps(area) && !control.within(other.control))
                faults.push_back(told(control) + " lies over " + told(*other.control));
        pieces.push_back(piece);
    });
    return faults;
}
