// device_page.h
// A page of the device: one app, one person, one thing to work at.
//
// The play screen makes it, sets `profile` and what else it wants, listens to its signals and adds it alone. Whatever
// the page wants done it emits by the signals of its class. The play screen numbers that request, writes the number
// into `asked` before `emit` returns, and tells here how it went on:
//
//     set_busy(true) … set_busy(false), update_profile(the profile that came along), request_ended(…)
//
// Every request ends exactly once, also for a page that is hidden. A window over a page is a `Popup` among its children
// and asks through it. Only the play screen frees a page.
#pragma once
#include <string>
#include <vector>

#include "Platform/Canvas/canvas.h"
#include "Platform/Interface/panel.h"
#include "Systems/Networking/request_failure.h"

// Its children fill it, unless they have an anchor: 1568 × 725 on desktops, 1090 to 1380 × 495 on phones. A page
// chooses its form in `fit`.
class device_page : public Margin {
public:
    device_page();

    Value profile;
    // The number of its latest request.
    int asked = 0;
    // It wants to go.
    Signal<> closed;

    // Each newer profile, while it is on the screen. Call this one first: it sets `profile`, and then `changed`
    // answers.
    virtual void update_profile(const Value& newer);
    // Whether that section is another one since the last profile.
    bool changed(const char* section) const;

    // While a request of the page is under way.
    virtual void set_busy(bool busy);
    bool busy() const { return _busy; }
    // The refusal is null when it was carried out; else `show_error` has its message, unless the page does otherwise.
    virtual void request_ended(const std::string& action, int number, const request_failure* refusal);
    // Whole, over the page's `status`, until the player acts, or for six seconds.
    virtual void show_error(const std::string& message);

    // True: something in it was closed, and the device stays where it is.
    virtual bool handle_back() { return false; }
    // The player selects another page, even if he is then kept here.
    virtual void cancel_before_exit() {}

protected:
    // A button that asks for something: on while that is possible and nothing of the page is under way.
    void offer(Control& button, bool possible = true);

    // Where a refusal is shown: a line that isn't pressed. Without one it lies over the page's title.
    Control* status = nullptr;

private:
    struct Offer {
        Weak<Control> button;
        bool possible;
    };

    Value _before;
    std::vector<Offer> _offers;
    Weak<Control> _refusal;
    bool _busy = false;
};

// The one page that outlives a visit to another: parked, it is switched off and gets no profile until `resume`.
class field_page : public device_page {
public:
    // Whatever it has half begun ends.
    virtual void suspend() = 0;
    virtual void resume(const Value& newer) = 0;
    // Ends the topmost thing that the player has begun; false when there is none.
    virtual bool cancel_action() = 0;
    // Until then nothing else opens. Ends by itself, also when the place can't be built.
    virtual bool loading() const = 0;
    // What was drawn last; the view rests from then on until it is seen again. None before the first drawing.
    virtual Picture snapshot() = 0;
    // Those that the player has opened over it.
    virtual void close_windows() {}
};
