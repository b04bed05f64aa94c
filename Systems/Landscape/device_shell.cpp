#include "Systems/Landscape/device_shell.h"

#include "Platform/Interface/series.h"
#include "Platform/Interface/surface.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Landscape/device_header.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/Landscape/vovezev_fx.h"
#include "Systems/Landscape/vovezev_os.h"
#include "Systems/UI/notification_layout.h"

namespace {

constexpr Colour PARKED{0.42f, 0.42f, 0.4f};
constexpr double SHADOW = 46;
// What is seen around a field while one types.
constexpr double BESIDE_FIELD = 12, ABOVE_FIELD = 64;
constexpr const char* WAY_BACK = "way_back";
// In decibels.
constexpr double QUIET = -6;

void sound(const char* key) {
    if (game_audio* audio = game_audio::current())
        audio->play(key, QUIET, 1, "Interface");
}

}

device_shell::device_shell() {
    set_name("VovezevWindow");
    set_stretch(1, 1);
    set_pointer(Pointer::takes);
    join_group(safe_layout::LISTENERS);

    _backdrop = add<Art>(Picture(), Art::Fit::cover);
    _backdrop->set_name("FieldBackdrop");
    _backdrop->set_hard(true);
    _backdrop->set_own_tint(PARKED);
    _backdrop->fill_parent();
    _holder = add<Control>();
    _holder->set_name("FieldHolder");
    _holder->set_switched_off(true);
    _holder->set_visible(false);

    _casing = add<Control>();
    _casing->set_name("VovezevCasing");
    _casing->set_pivot({0, 0});
    _skin = _casing->add<Panel>();
    _skin->set_style(RetroDevice::skin());
    _skin->fill_parent();
    _screen = _casing->add<Control>();
    _screen->set_name("VovezevScreen");
    _screen->set_clips(true);
    _wall = _screen->add<Art>(VovezevOS::wallpaper(), Art::Fit::cover);
    _wall->set_name("VovezevWallpaper");
    _wall->set_hard(true);
    _wall->fill_parent();
    _column = _screen->add<Column>();
    _column->set_gap(8);
    _column->fill_parent();
    header = _column->add<device_header>();
    pages = _column->add<Margin>();
    pages->set_name("TabContent");
    pages->set_stretch(1, 1);
    pages->set_theme(VovezevOS::page_theme());
    _glass = _screen->add<vovezev_fx>();
    _glass->fill_parent();
    _show_casing();
}

device_shell::~device_shell() {
    notification_layout::cover_left(WAY_BACK, 0);
}

void device_shell::enter() {
    WindowSurface::current()->focus_moved.cut(this);
    WindowSurface::current()->focus_moved.connect(this, [this] {
        if (safe_layout::under_keyboard() > 0)
            run(&device_shell::_follow_typing, this);
    });
}

void device_shell::safe_layout_changed() {
    _wall->set_picture(VovezevOS::wallpaper());
    relayout();
}

// To the next field, once the lists have shown it.
Task<> device_shell::_follow_typing() {
    co_await frames(2);
    relayout();
}

// A phone's keyboard covers half of the glass: what is behind it keeps its size.
void device_shell::arrange() {
    const Size whole{size().x, size().y + safe_layout::under_keyboard()};
    RetroDevice::Layout layout = RetroDevice::layout(whole, _open, safe_layout::phone());
    layout.place.y -= _height_to_type(layout);
    _casing->set_scale({layout.scale, layout.scale});
    place_by_anchor(*_backdrop);
    place_grown(*_casing, {layout.place, layout.casing});
    // Notices stand beside the way back.
    defer([this] { notification_layout::cover_left(WAY_BACK, _open ? header->way_back().right() : 0); });
}

// How far the device moves up, so that the field and the line that answers it stand above the keyboard.
double device_shell::_height_to_type(const RetroDevice::Layout& layout) const {
    const Control* field = WindowSurface::current()->focused();
    if (!_open || safe_layout::under_keyboard() <= 0 || !field || !field->takes_text() || !field->within(_casing))
        return 0;
    const Transform into = _casing->to_window().undone() * field->to_window();
    const auto reaches = [&](double place) { return layout.place.y + place * layout.scale; };
    const double below = reaches(into.around(field->in_sight()).bottom()) + BESIDE_FIELD - size().y;
    // A refusal has room above it.
    const double above = reaches(into.around(field->inside()).y) - ABOVE_FIELD;
    return std::max(0.0, std::min(below, above));
}

void device_shell::draw(Canvas& canvas) {
    if (!_open)
        return;
    Box shadow{.fill = rgb(0, 0), .radius = 12};
    shadow.shadow = rgb(0, 0.6f);
    shadow.shadow_size = SHADOW;
    canvas.box(Rect{_casing->area().place(), _casing->size() * _casing->scale().x}, shadow);
}

bool device_shell::press(const Touch&) {
    pressed_beside.emit();
    return true;
}

void device_shell::show(const Shown& shown) {
    const bool woke = !_open && !shown.field, changed = !shown.field && shown.page != _page;
    _page = shown.field ? "" : shown.page;
    if (_open == shown.field) {
        _open = !shown.field;
        _show_casing();
    }
    if (!_clock.running() || woke)
        _clock = every(1, [this] {
            if (_open)
                _tick();
        });
    _tick();
    const Picture icon = std::exchange(_launch_icon, {});
    if (!woke && !changed)
        return;
    const bool home = shown.page == "device";
    _wall->set_own_tint(home ? VovezevOS::WALL_HOME : VovezevOS::WALL_PAGE);
    header->show_page(home ? Picture() : VovezevOS::icon(shown.app), shown.title);
    if (woke) {
        _glass->wake();
        sound("vovezev_open");
    } else {
        _glass->page(home ? Picture() : icon, _launch_from);
        sound("vovezev_tap");
        pages->tween().slide(0.0, 1.0, 0.2, [this](double opacity) { pages->set_opacity(opacity); });
    }
}

void device_shell::_tick() {
    header->tick();
    ticked.emit();
}

void device_shell::_show_casing() {
    for (Control* part : std::initializer_list<Control*>{header, _skin, _wall, _glass})
        part->set_visible(_open);
    _screen->fill_parent(Sides(_open ? RetroDevice::INSET : 0));
    relayout();
}

void device_shell::launch_from(const Picture& icon, const Rect& tile) {
    _launch_icon = icon;
    _launch_from = tile;
}

// The field ----------------------------------------------------------------------------------------------------------

void device_shell::park(field_page& field) {
    _backdrop->set_picture(field.snapshot());
    field.suspend();
    // There is one field at most.
    _holder->clear();
    _holder->add(field.remove());
}

field_page* device_shell::parked() const {
    const Nodes held = _holder->children();
    return held.empty() ? nullptr : dynamic_cast<field_page*>(held[0]);
}

Held<Node> device_shell::take_parked() {
    _backdrop->set_picture({});
    field_page* field = parked();
    return field ? field->remove() : Held<Node>();
}
