// phone.h
// What only a phone's own part of the program can do. Desktops have none, and callers have their fallback.
#pragma once
#include <string>
#include <vector>

struct Screen;
enum class KeyboardKind;

class Phone {
public:
    virtual ~Phone() = default;

    virtual bool can_notify() = 0;
    virtual void request_notifications() = 0;
    // Watches the journey while the program is in the background, in place of any watched before.
    virtual void watch_journey(const std::string& address, const std::string& token) = 0;
    virtual void stop_watching() = 0;
    virtual bool watching() = 0;
    // False when this package can't: then quit with `system_services::restart_on_exit`.
    virtual bool restart_app() = 0;
    virtual void vibrate(int milliseconds) = 0;
    virtual void to_background() = 0;
    virtual void keep_landscape(bool landscape) = 0;
    // Frames a second that the drawing surface should run at.
    virtual void ask_frame_rate(int rate) = 0;
    virtual void set_keyboard(KeyboardKind) {}
    // Puts in what the system says about cutouts, the safe area and the keyboard.
    virtual void describe(Screen&) {}
};

// Nothing on desktops, unless a debug build is started with `--phone`: then a `PretendedPhone`.
Phone* phone();
// For the phone's own start-up and for tests. Owned by the caller; nothing takes it back.
void set_phone(Phone* phone);

// Does nothing and remembers what it was asked: "watch_journey https://… token". Its screen is as dense as phones are.
class PretendedPhone : public Phone {
public:
    std::vector<std::string> asked;
    bool notifications = true;
    bool restarts = true;

    bool can_notify() override { return notifications; }
    void request_notifications() override;
    void watch_journey(const std::string& address, const std::string& token) override;
    void stop_watching() override;
    bool watching() override { return _watching; }
    bool restart_app() override;
    void vibrate(int milliseconds) override;
    void to_background() override;
    void keep_landscape(bool landscape) override;
    void ask_frame_rate(int rate) override;
    void describe(Screen& screen) override;

private:
    bool _watching = false;
};
