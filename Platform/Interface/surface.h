// surface.h
// Something that controls are drawn on: the window, or a view drawn into a picture. It has a size, a unit and layers of
// its own.
#pragma once
#include <map>

#include "Platform/Interface/layer.h"

class Surface : public Control {
public:
    static constexpr std::string_view LAYERS = "layers";

    // Window pixels in one of its units.
    virtual double pixel() const = 0;
    // From its units into the window's.
    virtual Transform surface_to_window() const = 0;

    // Lays out what changed on it and on its layers.
    void lay_out(Size size);
    // All of it, layers in their order. The canvas has begun.
    void paint(Canvas& canvas);
    // The control that answers at that place, in the surface's units, and whatever lies beneath one that lets all pass.
    std::vector<Control*> under(Point place);
    // From the lowest to the highest; those with numbers from 0 on lie above the page.
    std::vector<Layer*> layers();

    // Emits it once no sweep is under way: at once, or when `tell_now` says so.
    static void tell_after_layout(Control& control, Signal<> Control::*signal);
    static void tell_now();

private:
    bool _stands_alone() const override { return true; }
    static bool _may_be_seen(const Control& part, const Rect& seen);
    static void _paint(Control& control, Canvas& canvas);
    static Control* _under(Control& control, Point place);
};

// Hears every event before the controls do, a phone's "back" too; true keeps it from all others. Its node joins the
// group `HEARS_FIRST`.
// The highest layer is asked first, within a layer the last in the tree.
class HearsFirst {
public:
    virtual ~HearsFirst() = default;
    virtual bool hear_first(const Event& event) = 0;
};
// The same for what no control wanted.
class HearsLast {
public:
    virtual ~HearsLast() = default;
    virtual bool hear_last(const Event& event) = 0;
};
inline constexpr std::string_view HEARS_FIRST = "hears_first";
inline constexpr std::string_view HEARS_LAST = "hears_last";

// The root of the tree: shows it in the window, and hands out what the player does.
class WindowSurface : public Surface {
public:
    explicit WindowSurface(std::unique_ptr<Window> window);

    // The one that stands, or null.
    static WindowSurface* current();

    Window& window() { return *_window; }
    // It has another size in pixels; nothing is laid out for it yet.
    Signal<> window_resized;
    double pixel() const override { return _window->pixel(); }
    Transform surface_to_window() const override { return {}; }
    // What the window shows, drawn now.
    Image image();

    // One event, as if the player had done it.
    void hand_out(const Event& event);
    // Where a finger that comes down there means to press, if not just there.
    Point (*aim)(Point place) = nullptr;

    // A press under way: which control has the finger, if any.
    Control* holder(int finger) const;
    // The finger goes on there; who had it hears `cancel`. Null ends the press.
    void hand_over(int finger, Control* to);
    // Where the mouse is, the control under it, and whether a button or finger is down.
    Point mouse() const { return _mouse; }
    Control* hovered() const { return _hovered.empty() ? nullptr : _hovered.front().get(); }
    bool pressed() const { return !_presses.empty(); }

    Control* focused() const { return _focused.get(); }
    void focus(Control* control);
    // To the next focusable control on the same page or layer, or back; after the last comes the first.
    void move_focus(bool back = false);
    Signal<> focus_moved;
    // Whether what the player types goes into a field.
    bool types_text() const { return _focused && _focused->takes_text(); }

    // Frames a second, 0 for as many as the window shows.
    void set_frame_cap(int frames) { _frame_cap = frames; }
    // How many frames were drawn.
    int64_t drawn() const { return _drawn; }
    const Canvas& canvas() const { return _canvas; }

protected:
    ~WindowSurface() override;
    void enter() override;

private:
    struct Press {
        Weak<Control> holder;
        int button = LEFT_BUTTON;
        Point place;
    };

    void _hear();
    void _end_lost_presses();
    bool _ask(const Event& event, bool first);
    bool _hand_to_controls(const Event& event);
    bool _press(const Event& event);
    bool _leave_field(const Event& event);
    bool _press_key(const Event& event);
    void _drag(const Event& event);
    bool _ends_press(const Event& event) const;
    void _end(int finger, bool released, Point place);
    bool _turn_wheel(const Event& event);
    void _hover(Point place);
    void _notice(const Event& event);
    void _draw();
    void _draw_now();

    std::unique_ptr<Window> _window;
    Canvas _canvas;
    std::map<int, Press> _presses;
    std::vector<Weak<Control>> _hovered;
    Weak<Control> _focused;
    Point _mouse{-1, -1};
    // What had changed when the window was drawn, and when the mouse was asked what it rests on.
    uint64_t _seen_changes = 0;
    uint64_t _hovered_changes = 0;
    int64_t _drawn = 0;
    int _frame_cap = 0;
    double _next_frame = 0;
};
