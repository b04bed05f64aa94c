// window.h
// The window with its graphics context, what the player does in it, and the screen it stands on.
//
// Without a display there is `Window::unseen`: the same, driven by posted events. The graphics context is made when
// something is first drawn, so that layout and input need none.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "Platform/Device/event.h"
#include "Platform/Device/stretch.h"

enum class WindowMode { windowed, full_screen, exclusive };
enum class Cursor { arrow, hand, text, move, wait };
enum class KeyboardKind { text, email, password, number };

// The screen, in its own pixels.
struct Screen {
    int index = 0;
    Size size = {};
    // Without task bars and the like.
    Rect usable = {};
    // Free of rounded corners and cutouts = {}; the whole screen on desktops.
    Rect safe = {};
    std::vector<Rect> cutouts = {};
    double dots_per_inch = 96;
    double refresh_rate = 60;
    bool has_virtual_keyboard = false;
    // What it covers at this moment.
    double keyboard_height = 0;
};

class Window {
public:
    // Nothing when there is no display or no fitting graphics driver; `error` says why.
    static std::unique_ptr<Window> open(const std::string& title, Size pixels, std::string* error = nullptr);
    static std::unique_ptr<Window> unseen(Size pixels);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    bool is_unseen() const;

    // The canvas: its size in units, the window pixels in one unit.
    void set_stretch(const Stretch& stretch);
    const Stretch& stretch() const;
    const Fit& fit() const;
    Size size() const { return fit().size; }
    double pixel() const { return fit().pixel; }
    Size pixels() const;

    // An unseen window takes any size and mode, and tells of it like a real one.
    void resize(Size pixels);
    void set_mode(WindowMode mode);
    WindowMode mode() const;
    // On the desktop, in screen pixels.
    void set_place(Point place);
    Point place() const;
    void set_title(const std::string& title);
    bool has_focus() const;

    Screen screen() const;
    // For tests and phone layouts on a desktop: facts in place of the real ones.
    void pretend(const Screen& screen);

    // What happened since the last call. When the window loses the focus or a phone pauses the program, every press
    // that is under way ends with a `cancel` first.
    std::vector<Event> take_events();
    // Sleeps that long, or until something happens.
    void wait(double seconds);
    // Places in units, like those that come out.
    void post(const Event& event);

    void set_cursor(Cursor cursor);
    // Hides the mouse and keeps it: motion goes on without end and arrives as `way`.
    void capture_mouse(bool captured);
    bool has_captured_mouse() const;

    // Text arrives only while it is wanted; on phones the keyboard shows. `field` is in units.
    void begin_text(KeyboardKind kind, const Rect& field);
    void end_text();
    bool takes_text() const;

    // Whole frames a second as the screen shows them, or as fast as they are drawn.
    void set_vsync(bool on);
    // Makes this window's graphics context the present one; false when there is none to be had.
    bool prepare();
    // Whether there is a present one; makes one without a display when no window has any.
    static bool has_graphics();
    // Shows what was drawn.
    void show();

private:
    struct State;
    explicit Window(std::unique_ptr<State> state);
    std::unique_ptr<State> _state;
};
