#include "Platform/Device/window.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "Platform/Core/text.h"
#include "Platform/Device/context.h"
#include "Platform/Device/graphics_beside.h"
#include "Platform/Device/keys.h"
#include "Platform/Device/phone.h"

namespace {

int physical_key(SDL_Scancode code) {
    // By their places on a US keyboard, from SDL_SCANCODE_A on; a blank has a number of its own.
    static constexpr std::string_view PRINTED = "ABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890     -=[]\\#;'`,./";
    const int place = code - SDL_SCANCODE_A;
    if (code == SDL_SCANCODE_SPACE)
        return keys::SPACE;
    if (place >= 0 && place < static_cast<int>(PRINTED.size()) && PRINTED[static_cast<size_t>(place)] != ' ')
        return PRINTED[static_cast<size_t>(place)];
    if (code >= SDL_SCANCODE_RCTRL && code <= SDL_SCANCODE_RGUI)
        return keys::OTHER | (code - 4);
    return code == SDL_SCANCODE_UNKNOWN ? 0 : keys::OTHER | code;
}

int logical_key(const SDL_Keysym& key) {
    if (key.sym <= ' ' || key.sym == SDLK_DELETE || (key.sym & SDLK_SCANCODE_MASK))
        return physical_key(key.scancode);
    const std::string sign = text::from_characters(std::u32string(1, static_cast<char32_t>(key.sym)));
    return static_cast<int>(text::characters(text::upper(sign)).front());
}

int button_number(uint8_t button) {
    switch (button) {
        case SDL_BUTTON_LEFT:
            return LEFT_BUTTON;
        case SDL_BUTTON_RIGHT:
            return RIGHT_BUTTON;
        case SDL_BUTTON_MIDDLE:
            return MIDDLE_BUTTON;
        default:
            return button - SDL_BUTTON_X1 + EXTRA_BUTTON_1;
    }
}

SDL_SystemCursor system_cursor(Cursor cursor) {
    switch (cursor) {
        case Cursor::hand:
            return SDL_SYSTEM_CURSOR_HAND;
        case Cursor::text:
            return SDL_SYSTEM_CURSOR_IBEAM;
        case Cursor::move:
            return SDL_SYSTEM_CURSOR_SIZEALL;
        case Cursor::wait:
            return SDL_SYSTEM_CURSOR_WAIT;
        default:
            return SDL_SYSTEM_CURSOR_ARROW;
    }
}

Rect rect(const SDL_Rect& r) {
    return {static_cast<double>(r.x), static_cast<double>(r.y), static_cast<double>(r.w), static_cast<double>(r.h)};
}

struct Press {
    int finger;
    int button;
    Point place;
};

}

struct Window::State {
    // Null for an unseen one.
    SDL_Window* handle = nullptr;
    Stretch stretch;
    Fit fit;
    Size pixels;
    Point place;
    WindowMode mode = WindowMode::windowed;
    Cursor cursor = Cursor::arrow;
    std::array<SDL_Cursor*, 5> cursors = {};
    bool focused = true;
    bool captured = false;
    bool takes_text = false;
    std::optional<Screen> pretended;
    std::vector<Event> events;
    std::vector<Press> presses;
    // A finger's number here is its place in the list; 0 stands for a free one.
    std::vector<SDL_FingerID> fingers;

    ~State();
    // Window pixels in one of SDL's points: more than 1 on dense desktop screens.
    double density() const;
    Point to_units(double x, double y) const { return fit.to_units(Point{x, y} * density()); }
    int finger(SDL_FingerID id);
    void measure();
    void add(const Event& event);
    void cancel_presses();
    void take(const SDL_Event& from);
    void take_window(const SDL_WindowEvent& from);
    void take_finger(const SDL_TouchFingerEvent& from);
    void take_key(const SDL_KeyboardEvent& from);
};

Window::State::~State() {
    for (SDL_Cursor* made : cursors)
        SDL_FreeCursor(made);
    if (handle)
        SDL_DestroyWindow(handle);
}

double Window::State::density() const {
    // Both as they are now: what was measured last may be older than a change of the window.
    int points = 0, width = 0;
    if (handle) {
        SDL_GetWindowSize(handle, &points, nullptr);
        SDL_GL_GetDrawableSize(handle, &width, nullptr);
    }
    return points > 0 && width > 0 ? static_cast<double>(width) / points : 1;
}

int Window::State::finger(SDL_FingerID id) {
    auto known = std::find(fingers.begin(), fingers.end(), id + 1);
    if (known == fingers.end()) {
        known = std::find(fingers.begin(), fingers.end(), 0);
        if (known == fingers.end())
            known = fingers.insert(fingers.end(), 0);
        *known = id + 1;
    }
    return static_cast<int>(known - fingers.begin());
}

// Takes over the present size, and tells when it has changed.
void Window::State::measure() {
    if (handle) {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(handle, &width, &height);
        pixels = {static_cast<double>(width), static_cast<double>(height)};
    }
    const Fit fresh = ::fit(stretch, pixels);
    if (fresh.size == fit.size && fresh.pixel == fit.pixel && fresh.start == fit.start)
        return;
    fit = fresh;
    events.push_back({.kind = Event::Kind::resized});
}

// Every press keeps exactly one end, whatever the system sends.
void Window::State::add(const Event& event) {
    const auto is_it = [&](const Press& p) {
        return p.finger == event.finger && (event.finger != MOUSE || p.button == event.button);
    };
    const auto known = std::find_if(presses.begin(), presses.end(), is_it);
    switch (event.kind) {
        case Event::Kind::press:
            if (known != presses.end())
                return;
            presses.push_back({event.finger, event.button, event.place});
            break;
        case Event::Kind::release:
        case Event::Kind::cancel:
            if (known == presses.end())
                return;
            presses.erase(known);
            break;
        case Event::Kind::focus_lost:
        case Event::Kind::paused:
            focused = false;
            cancel_presses();
            break;
        case Event::Kind::focus_gained:
        case Event::Kind::resumed:
            focused = true;
            break;
        default:
            break;
    }
    events.push_back(event);
}

void Window::State::cancel_presses() {
    for (const Press& press : std::exchange(presses, {}))
        events.push_back(
            {.kind = Event::Kind::cancel, .finger = press.finger, .button = press.button, .place = press.place});
}

void Window::State::take_window(const SDL_WindowEvent& from) {
    switch (from.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            measure();
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            add({.kind = Event::Kind::focus_gained});
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            add({.kind = Event::Kind::focus_lost});
            break;
        case SDL_WINDOWEVENT_CLOSE:
            add({.kind = Event::Kind::close});
            break;
        default:
            break;
    }
}

void Window::State::take_finger(const SDL_TouchFingerEvent& from) {
    Event event{.kind = Event::Kind::move, .finger = finger(from.fingerId)};
    event.place = fit.to_units({from.x * pixels.x, from.y * pixels.y});
    event.way = Point{from.dx * pixels.x, from.dy * pixels.y} / fit.pixel;
    if (from.type == SDL_FINGERDOWN)
        event.kind = Event::Kind::press;
    if (from.type == SDL_FINGERUP) {
        event.kind = Event::Kind::release;
        fingers[static_cast<size_t>(event.finger)] = 0;
    }
    add(event);
}

void Window::State::take_key(const SDL_KeyboardEvent& from) {
    const bool down = from.type == SDL_KEYDOWN;
    if (from.keysym.scancode == SDL_SCANCODE_AC_BACK) {
        if (down)
            add({.kind = Event::Kind::back});
        return;
    }
    Event event{.kind = down ? Event::Kind::key_down : Event::Kind::key_up};
    event.key = physical_key(from.keysym.scancode);
    event.symbol = logical_key(from.keysym);
    event.repeated = from.repeat != 0;
    event.shift = from.keysym.mod & KMOD_SHIFT;
    event.control = from.keysym.mod & (KMOD_CTRL | KMOD_GUI);
    event.alt = from.keysym.mod & KMOD_ALT;
    add(event);
}

// For trying a phone's form by hand: SDL_MOUSE_TOUCH_EVENTS=1 makes the mouse a finger. What it does is then told as
// a finger's, too, and must not count twice.
bool repeats_finger(const SDL_Event& event) {
    const bool by_mouse =
        event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_MOUSEBUTTONUP || event.type == SDL_MOUSEMOTION;
    return by_mouse && SDL_GetHintBoolean(SDL_HINT_MOUSE_TOUCH_EVENTS, SDL_FALSE);
}

void Window::State::take(const SDL_Event& from) {
    if (repeats_finger(from))
        return;
    switch (from.type) {
        case SDL_WINDOWEVENT:
            return take_window(from.window);
        case SDL_APP_WILLENTERBACKGROUND:
            return add({.kind = Event::Kind::paused});
        case SDL_APP_DIDENTERFOREGROUND:
            return add({.kind = Event::Kind::resumed});
        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION:
            return take_finger(from.tfinger);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            return add({.kind = from.type == SDL_MOUSEBUTTONDOWN ? Event::Kind::press : Event::Kind::release,
                        .button = button_number(from.button.button),
                        .place = to_units(from.button.x, from.button.y)});
        case SDL_MOUSEMOTION:
            return add({.kind = Event::Kind::move,
                        .place = to_units(from.motion.x, from.motion.y),
                        .way = Point(from.motion.xrel, from.motion.yrel) * (captured ? 1 : density() / fit.pixel)});
        case SDL_MOUSEWHEEL: {
            const double along = from.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
            return add({.kind = Event::Kind::wheel,
                        .place = to_units(from.wheel.mouseX, from.wheel.mouseY),
                        .notches = Point(from.wheel.preciseX, from.wheel.preciseY) * along});
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return take_key(from.key);
        case SDL_TEXTINPUT:
            return add({.kind = Event::Kind::text, .text = from.text.text});
        case SDL_TEXTEDITING:
            return add({.kind = Event::Kind::composition,
                        .text = from.edit.text,
                        .caret = from.edit.start,
                        .selected = from.edit.length});
        case SDL_TEXTEDITING_EXT:
            add({.kind = Event::Kind::composition,
                 .text = from.editExt.text,
                 .caret = from.editExt.start,
                 .selected = from.editExt.length});
            return SDL_free(from.editExt.text);
        default:
            return;
    }
}

Window::Window(std::unique_ptr<State> state) : _state(std::move(state)) {
    GraphicsBeside::window_opens();
}

Window::~Window() {
    GraphicsBeside::window_closes();
    // The context stays; it only loses the window that it showed in.
    if (_state->handle)
        context::leave();
}

std::unique_ptr<Window> Window::open(const std::string& title, Size pixels, std::string* error) {
    auto state = std::make_unique<State>();
    state->handle = context::open_window(title, static_cast<int>(pixels.x), static_cast<int>(pixels.y),
                                         SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!state->handle) {
        if (error)
            *error = SDL_GetError();
        return nullptr;
    }
    SDL_StopTextInput();
    state->measure();
    state->events.clear();
    return std::unique_ptr<Window>(new Window(std::move(state)));
}

std::unique_ptr<Window> Window::unseen(Size pixels) {
    if (!SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    auto state = std::make_unique<State>();
    state->pixels = pixels;
    state->fit = ::fit(state->stretch, pixels);
    return std::unique_ptr<Window>(new Window(std::move(state)));
}

bool Window::is_unseen() const {
    return !_state->handle;
}

void Window::set_stretch(const Stretch& stretch) {
    if (stretch == _state->stretch)
        return;
    _state->stretch = stretch;
    _state->measure();
}

const Stretch& Window::stretch() const {
    return _state->stretch;
}

const Fit& Window::fit() const {
    return _state->fit;
}

Size Window::pixels() const {
    return _state->pixels;
}

void Window::resize(Size pixels) {
    if (!_state->handle) {
        _state->pixels = pixels;
        return _state->measure();
    }
    const Size points = pixels / _state->density();
    SDL_SetWindowSize(_state->handle, static_cast<int>(points.x), static_cast<int>(points.y));
}

void Window::set_mode(WindowMode mode) {
    if (mode == _state->mode)
        return;
    _state->mode = mode;
    if (!_state->handle)
        return;
    const uint32_t flags[] = {0, SDL_WINDOW_FULLSCREEN_DESKTOP, SDL_WINDOW_FULLSCREEN};
    SDL_SetWindowFullscreen(_state->handle, flags[static_cast<int>(mode)]);
}

WindowMode Window::mode() const {
    return _state->mode;
}

void Window::set_place(Point place) {
    _state->place = place;
    if (_state->handle)
        SDL_SetWindowPosition(_state->handle, static_cast<int>(place.x), static_cast<int>(place.y));
}

Point Window::place() const {
    if (!_state->handle)
        return _state->place;
    int x = 0, y = 0;
    SDL_GetWindowPosition(_state->handle, &x, &y);
    return {static_cast<double>(x), static_cast<double>(y)};
}

void Window::set_title(const std::string& title) {
    if (_state->handle)
        SDL_SetWindowTitle(_state->handle, title.c_str());
}

bool Window::has_focus() const {
    return _state->focused;
}

Screen Window::screen() const {
    if (_state->pretended)
        return *_state->pretended;
    Screen screen{.size = _state->pixels};
    if (_state->handle) {
        SDL_Rect whole{}, usable{};
        SDL_DisplayMode shown{};
        float dots = 0;
        screen.index = std::max(0, SDL_GetWindowDisplayIndex(_state->handle));
        SDL_GetDisplayBounds(screen.index, &whole);
        SDL_GetDisplayUsableBounds(screen.index, &usable);
        screen.size = rect(whole).size();
        screen.usable = rect(usable);
        if (SDL_GetDisplayDPI(screen.index, &dots, nullptr, nullptr) == 0 && dots > 0)
            screen.dots_per_inch = dots;
        if (SDL_GetCurrentDisplayMode(screen.index, &shown) == 0 && shown.refresh_rate > 0)
            screen.refresh_rate = shown.refresh_rate;
        screen.has_virtual_keyboard = SDL_HasScreenKeyboardSupport();
    }
    if (screen.usable.empty())
        screen.usable = {{}, screen.size};
    screen.safe = {{}, screen.size};
    if (Phone* own = phone())
        own->describe(screen);
    return screen;
}

void Window::pretend(const Screen& screen) {
    _state->pretended = screen;
}

std::vector<Event> Window::take_events() {
    SDL_Event event;
    while (_state->handle && SDL_PollEvent(&event))
        _state->take(event);
    return std::exchange(_state->events, {});
}

void Window::wait(double seconds) {
    const int milliseconds = static_cast<int>(seconds * 1000);
    if (!_state->events.empty() || milliseconds <= 0)
        return;
    if (_state->handle)
        SDL_WaitEventTimeout(nullptr, milliseconds);
    else
        SDL_Delay(static_cast<uint32_t>(milliseconds));
}

void Window::post(const Event& event) {
    _state->add(event);
}

void Window::set_cursor(Cursor cursor) {
    if (cursor == _state->cursor)
        return;
    _state->cursor = cursor;
    if (!_state->handle)
        return;
    SDL_Cursor*& made = _state->cursors[static_cast<size_t>(cursor)];
    if (!made)
        made = SDL_CreateSystemCursor(system_cursor(cursor));
    SDL_SetCursor(made);
}

void Window::capture_mouse(bool captured) {
    if (captured == _state->captured)
        return;
    _state->captured = captured;
    if (_state->handle)
        SDL_SetRelativeMouseMode(captured ? SDL_TRUE : SDL_FALSE);
}

bool Window::has_captured_mouse() const {
    return _state->captured;
}

void Window::begin_text(KeyboardKind kind, const Rect& field) {
    _state->takes_text = true;
    if (!_state->handle)
        return;
    if (Phone* own = phone())
        own->set_keyboard(kind);
    const Point start = _state->fit.to_pixels(field.place()) / _state->density();
    const Size size = field.size() * _state->fit.pixel / _state->density();
    const SDL_Rect area{static_cast<int>(start.x), static_cast<int>(start.y), static_cast<int>(size.x),
                        static_cast<int>(size.y)};
    SDL_SetTextInputRect(&area);
    SDL_StartTextInput();
}

void Window::end_text() {
    if (!_state->takes_text)
        return;
    _state->takes_text = false;
    if (_state->handle)
        SDL_StopTextInput();
}

bool Window::takes_text() const {
    return _state->takes_text;
}

void Window::set_vsync(bool on) {
    if (_state->handle && prepare())
        SDL_GL_SetSwapInterval(on ? 1 : 0);
}

bool Window::has_graphics() {
    return context::use_any();
}

bool Window::prepare() {
    if (!_state->handle)
        return context::use_any();
    return context::use(_state->handle);
}

void Window::show() {
    if (_state->handle)
        SDL_GL_SwapWindow(_state->handle);
}
