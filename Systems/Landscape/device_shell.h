// device_shell.h
// The handheld device that the play screen is: casing, screen with its wallpaper, header, the one page below it, and
// the glass over all. For the field it gives way: then the page is all there is.
//
// A field that isn't seen lies in here, switched off, and its last picture stands behind the device.
#pragma once
#include <string>

#include "Platform/Interface/art.h"
#include "Platform/Interface/panel.h"
#include "Platform/Scene/task.h"
#include "Platform/Scene/timer.h"
#include "Systems/Landscape/retro_device.h"
#include "Systems/UI/safe_layout.h"

class Column;
class device_header;
class field_page;
class vovezev_fx;

class device_shell : public Control, public safe_layout::Listener {
public:
    device_shell();
    ~device_shell() override;

    device_header* header;
    // What the page stands in.
    Margin* pages;

    bool open() const { return _open; }
    // Which page is seen: its app, and its title. The device opens for it, or closes for the field.
    struct Shown {
        bool field = false;
        std::string page;
        std::string app;
        std::string title;
    };
    void show(const Shown& shown);
    // The next page flies out of there.
    void launch_from(const Picture& icon, const Rect& tile);

    void park(field_page& field);
    // Out of the tree, in the hands of whoever goes on with it; empty when none is parked.
    Held<Node> take_parked();
    field_page* parked() const;

    // A press on nothing at all.
    Signal<> pressed_beside;
    // The device's clock has moved on.
    Signal<> ticked;
    void safe_layout_changed() override;

protected:
    void enter() override;
    void arrange() override;
    void draw(Canvas& canvas) override;
    bool press(const Touch&) override;

private:
    void _tick();
    void _show_casing();
    double _height_to_type(const RetroDevice::Layout& layout) const;
    Task<> _follow_typing();

    Art* _backdrop;
    Control* _holder;
    Control* _casing;
    Panel* _skin;
    Control* _screen;
    Art* _wall;
    Column* _column;
    vovezev_fx* _glass;

    bool _open = false;
    std::string _page;
    Picture _launch_icon;
    Rect _launch_from;
    Timer _clock;
};
