/*
 * Works out where notices stand and how large their text is, and keeps what covers the screen: the
 * notices' corner, named things at the left edge and plates over the middle. These records are
 * shared by the whole program. Each function that changes one returns early when nothing is new
 * and otherwise tells the listeners, which spares them a call at every update of a `middle_plate`.
 */
#include "Systems/UI/notification_layout.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <string>

#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double NOTHING = -1;
double bottom = NOTHING;
// The pointers are keys and are not followed here; a plate takes its entry out by reporting an
// empty area, as `middle_plate` does when it leaves.
std::map<const Control*, Rect> middle;
std::map<std::string, double, std::less<>> left;

void tell_listeners() {
    tree().for_group<notification_layout::Listener>(notification_layout::LISTENERS,
                                                    [](auto& listener) { listener.notification_corner_changed(); });
}

}

Rect notification_layout::area() {
    constexpr double SHARE = 0.42, MARGIN = 8, BELOW = 12, LEAST_HEIGHT = 96;
    const Rect safe = safe_layout::rect();
    // A safe width of 1280 gives 538, cut to 520; one of 800 gives 336, raised to 360.
    const double width = std::min(std::clamp(SHARE * safe.width, 360.0, 520.0), safe.width - 2 * MARGIN);
    Point place = safe.place() + Point{MARGIN, MARGIN};
    // The farthest reach decides, but the place stops where the full width still fits.
    for (const auto& [name, right] : left)
        place.x = std::max(place.x, std::min(right + MARGIN, safe.right() - MARGIN - width));
    const double height = std::min(SHARE * safe.height, safe.bottom() - place.y - BELOW);
    return {place, {width, std::max(LEAST_HEIGHT, height)}};
}

void notification_layout::cover_left(std::string_view name, double right) {
    const auto known = left.find(name);
    // An unknown name counts as 0, so reporting 0 for it ends here and tells nobody.
    if ((known == left.end() ? 0 : known->second) == right)
        return;
    if (right <= 0)
        left.erase(known);
    else
        left.insert_or_assign(std::string(name), right);
    tell_listeners();
}

double notification_layout::corner_bottom() {
    return bottom;
}

void notification_layout::publish_corner(double now) {
    constexpr double HAIR = 0.01;
    if (std::abs(now - bottom) < HAIR)
        return;
    bottom = now;
    tell_listeners();
}

void notification_layout::cover_middle(const Control& plate, const Rect& area) {
    const auto known = middle.find(&plate);
    if (known == middle.end() ? area.empty() : known->second == area)
        return;
    if (area.empty())
        middle.erase(known);
    else
        middle.insert_or_assign(&plate, area);
    tell_listeners();
}

double notification_layout::middle_bottom(const Control* asking) {
    double lowest = NOTHING;
    for (const auto& [plate, area] : middle)
        if (plate != asking)
            lowest = std::max(lowest, area.bottom());
    return lowest;
}

double notification_layout::readable(double logical, double physical) {
    constexpr double LEAST_PIXEL = 0.25;
    const WindowSurface* root = WindowSurface::current();
    // With 0.5 pixels to a unit, 16 physical pixels need 32 units, so a logical 12 becomes 32.
    return std::max(logical, std::ceil(physical / std::max(LEAST_PIXEL, root ? root->pixel() : 1)));
}

int notification_layout::points(double logical, double physical) {
    return FieldTheme::font_size(static_cast<int>(readable(logical, physical)));
}

int notification_layout::points_below(int heading, double logical, double physical) {
    // When the player has enlarged the text, the limit is one step below the heading, so the two
    // stay apart.
    const int most = FieldTheme::shifted_size(heading, text_scale::factor() > 1 ? -1 : 0);
    return std::min(points(logical, physical), most);
}
