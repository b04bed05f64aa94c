#include "Tests/Systems/eyes.h"

#include "Platform/Interface/button.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/layer.h"
#include "Platform/Interface/scroll.h"
#include "Platform/Interface/surface.h"
#include "Platform/Interface/text_entry.h"
#include "Systems/UI/mobile_input.h"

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

// Whether something around it is wholly transparent for now.
bool is_faded(const Control& control) {
    for (auto* above = control.above<Control>(); above; above = above->above<Control>())
        if (above->opacity() <= 0)
            return true;
    return false;
}

const Layer* layer_of(const Control& control) {
    const auto* own = dynamic_cast<const Layer*>(&control);
    return own ? own : control.above<Layer>();
}

// What is pressed there: a layer that lets all pass isn't.
const Control* pressed_at(Point place) {
    for (const Control* hit : WindowSurface::current()->under(place))
        if (!dynamic_cast<const Layer*>(hit) || hit->pointer() == Pointer::takes)
            return hit;
    return WindowSurface::current();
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
    return mobile_input::seen_area(control);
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
        // A refusal lies over the page for a moment.
        if (area.empty() || is_faded(control) || (control.parent() && control.parent()->name() == "Refusal"))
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

std::vector<std::string> eyes::cut_letters(Node& root) {
    std::vector<std::string> faults;
    each_seen(root, [&](const Control& control) {
        const auto* label = dynamic_cast<const Label*>(&control);
        const auto* button = dynamic_cast<const Button*>(&control);
        if (caption_of(control).empty())
            return;
        Rect letters = control.to_window().around(label ? label->letters() : button->letters());
        for (auto* above = control.above<Control>(); above && !dynamic_cast<Layer*>(above);
             above = above->above<Control>()) {
            if (!above->clips())
                continue;
            const Rect area = above->window_area();
            if (const auto* list = dynamic_cast<const Scroll*>(above)) {
                const bool moves_across = list->most_offset().x > 0, moves_down = list->most_offset().y > 0;
                letters =
                    letters.cut({moves_across ? area.x : letters.x, moves_down ? area.y : letters.y,
                                 moves_across ? area.width : letters.width, moves_down ? area.height : letters.height});
            }
            if (letters.empty())
                return;
            if (!area.holds(letters.grown(-TOLERANCE)))
                return faults.push_back(told(control) + " is cut");
        }
    });
    return faults;
}

std::vector<std::string> eyes::narrow_buttons(Node& root, double fingertip, std::string_view spared) {
    std::vector<std::string> faults;
    each_seen(root, [&](const Control& control) {
        const auto* button = dynamic_cast<const Button*>(&control);
        if (!button || !button->enabled() || seen_area(control) != control.window_area() ||
            (!spared.empty() && control.parent()->name() == spared))
            return;
        const Point center = control.window_area().center();
        if (!pressed_at(center)->within(button))
            return;
        const double reach = fingertip / 2 - TOLERANCE;
        for (const Point way : {Point{reach, 0}, Point{-reach, 0}, Point{0, reach}, Point{0, -reach}})
            if (const Control* other = pressed_at(mobile_input::meant(center + way)); !other->within(button)) {
                faults.push_back(told(control) + " can't be pressed beside " + told(*other));
                return;
            }
    });
    return faults;
}
