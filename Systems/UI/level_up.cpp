/*
 * Shows a level badge and a caption over a glow, fades them in and frees itself once they have
 * faded out. The constructor builds both children, `assemble` clears older notices and starts the
 * tweens, and `arrange` computes `_glow` from the shared notification area for `draw` to paint.
 */
#include "Systems/UI/level_up.h"

#include "Platform/Scene/tree.h"
#include "Systems/UI/level_badge.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 31;
constexpr const char* GROUP = "level_up_notification";

const Picture& glow() {
    static const Picture picture(radial_gradient(
        256, 192, {{0, {1, 0.48f, 0.08f, 0.46f}}, {0.38, {1, 0.64f, 0.16f, 0.18f}}, {1, {1, 0.55f, 0.1f, 0}}}));
    return picture;
}

}

level_up::level_up(int level) : Layer(NUMBER) {
    set_pointer(Pointer::ignores);
    set_opacity(0);
    _badge = add<level_badge>(level);
    _badge->set_pointer(Pointer::ignores);
    _caption = add(FieldTheme::label("НОВЫЙ УРОВЕНЬ", 28, rgb(0xedbd71)));
    _caption->override("outline_size", 4.0);
    _caption->override("outline_color", rgb(0, 0.95f));
    _caption->set_align(Align::center);
}

void level_up::assemble() {
    // The older ones go before this one joins the group; the other way round it would free itself
    // as well.
    for (Node* older : tree().group(GROUP))
        older->free_later();
    join_group(GROUP);
    tween().slide(
        7, 0, 0.3,
        [this](double y) {
            _badge->set_shift({0, y});
        },
        Curve::sine_in_out);
    // 0.18 + 2.52 + 0.8 makes 3.5 seconds; the node is freed only after the last fade.
    tween()
        .to(this, OPACITY, 1, 0.18, Curve::sine_in_out)
        .wait(2.52)
        .to(this, OPACITY, 0, 0.8, Curve::sine_in_out)
        .call([this] { free_later(); });
}

double level_up::bottom() const {
    return _caption->area().bottom();
}

void level_up::arrange() {
    constexpr double SHAPE = 0.69, ROOM_BESIDE = 48, ROOM_BELOW = 62, CAPTION = 42;
    const Rect area = notification_layout::area();
    // In an area of 450 by 300 the height decides: (300 - 70) / 0.69 gives a width of 333 and a
    // height of 230.
    const double width = std::min({340.0, area.width - ROOM_BESIDE, (area.height - 70) / SHAPE});
    const Rect badge{area.place() + Point{24, 12}, {width, width * SHAPE}};
    _glow = {area.place(), badge.size() + Point{ROOM_BESIDE, ROOM_BELOW}};
    place(*_badge, badge);
    place(*_caption, {area.x, badge.bottom() + 1, _glow.width, CAPTION});
}

void level_up::draw(Canvas& canvas) {
    canvas.picture(glow(), _glow);
}
