// page_window.h
// A window over a page: a plate with a title, a line for what is going on, and "ЗАКРЫТЬ". Escape and a phone's "back"
// close it, too. Its page hands on to it what it hears itself.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/popup.h"
#include "Systems/Networking/request_failure.h"
#include "Systems/UI/ui_theme.h"

class page_window : public Popup {
public:
    // On that layer, and no larger than the safe area.
    page_window(int number, Size wanted, std::string title);

    Signal<std::string, Value> action_requested;

    virtual void update_profile(const Value& newer) { profile = newer; }
    // While a request of the page is under way.
    virtual void set_busy(bool busy) { _busy = busy; }
    bool busy() const { return _busy; }
    // The refusal is null when it was carried out.
    virtual void request_ended(const std::string& action, const request_failure* refusal);
    // In the line at the bottom; it takes no room while it is empty.
    void say(const std::string& text, const Colour& colour = FieldTheme::MUTED);

    Value profile;

protected:
    // Title, then whatever the window puts there, then the button.
    Row* heading;
    soft_label* title;
    soft_button* closing;
    // All the room between heading and status.
    Column* body;

private:
    soft_label* _status;
    bool _busy = false;
};
