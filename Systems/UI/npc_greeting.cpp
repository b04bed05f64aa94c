/*
 * Shows a greeting over a dark gradient, fades it in and out, then frees itself and emits
 * `expired`. The constructor takes the words from the campaign data, or a common line when there
 * are none, and starts out invisible. `update` moves the clock on only while `wholly_seen` holds,
 * so a covered or cut off greeting waits.
 */
#include "Systems/UI/npc_greeting.h"

#include "Data/Models/campaign_model.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/surface.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr double LEAST_HEIGHT = 94;

// Seconds.
constexpr double DURATION = 3;
constexpr double COMES = 0.16;
constexpr double GOES = 0.22;
constexpr std::string_view ANYBODY = "Здорово. Заходи, товар посмотри.";

// Whether it has its place, and nothing around it cuts a part off.
bool wholly_seen(const Control& control) {
    const Rect area = control.window_area();
    // Each clipping control or surface around it must hold the whole area; a text half scrolled
    // out of a list doesn't count as seen.
    for (const Control* around = control.above<Control>(); around; around = around->above<Control>())
        if ((around->clips() || dynamic_cast<const Surface*>(around)) && !around->window_area().holds(area))
            return false;
    return control.visible_in_tree() && !area.empty();
}

}

npc_greeting::npc_greeting(std::string_view npc_id) : Margin({14, 18, 14, 10}) {
    set_name("NpcGreeting");
    set_pointer(Pointer::ignores);
    set_least(0, LEAST_HEIGHT);
    // At the bottom of the portrait, as high as the words need it.
    anchor({{0, 1, 1, 1}, {}});
    set_fill(Fill::whole, Fill::end);
    set_opacity(0);
    set_updating(true);
    const std::string_view own = line(npc_id);
    auto* message = add(FieldTheme::label(std::string(own.empty() ? ANYBODY : own), 18, rgb(0xeee5cd)));
    message->set_name("GreetingText");
    message->set_wrapped(true);
    message->set_align(Align::center);
    _message = message;
}

std::string_view npc_greeting::line(std::string_view npc_id) {
    return campaign_model::data()["npcs"][npc_id]["greeting"].view();
}

void npc_greeting::enter() {
    // Beneath the portrait's frame.
    if (dynamic_cast<Art*>(parent()))
        move(0);
}

void npc_greeting::update(double seconds) {
    if (!wholly_seen(*_message))
        return;
    _shown += seconds;
    // The smaller of two ramps: 0.08 seconds in, 0.08 / 0.16 gives 0.5, and 0.11 seconds before
    // the end 0.11 / 0.22 does too; between them it is held at 1.
    set_opacity(std::clamp(std::min(_shown / COMES, (DURATION - _shown) / GOES), 0.0, 1.0));
    if (_shown < DURATION)
        return;
    free_later();
    expired.emit();
}

void npc_greeting::draw(Canvas& canvas) {
    constexpr Colour DARK{0.02f, 0.025f, 0.02f, 0.94f};
    const Colour clear = DARK.with_alpha(0);
    canvas.gradient(inside(), clear, clear, DARK, DARK);
}
