// event_toasts.h
// Tells the player what has happened, one thing at a time: toasts in the upper left corner, banners of achievements and
// the notice of a new level.
//
//     _notifications = add<event_toasts>();
//     _notifications->push("Штаб банды", "Ворота откроются через час.", "!");
#pragma once
#include <cmath>
#include <deque>
#include <optional>
#include <set>

#include "Platform/Interface/surface.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/toast_panel.h"

class achievement_card;
class level_up;

class event_toasts : public Layer,
                     public HearsFirst,
                     public safe_layout::Listener,
                     public notification_layout::Listener {
public:
    // The group of those before whom all news waits: nobody reads while he fights for his life, or beneath
    // what tells how it ended.
    static constexpr const char* HOLDS = "holds_news";

    event_toasts();

    // After all that waits. Plain text; `icon` is one sign: "✓", "+", "⌖", "★" or "!".
    void push(std::string heading, std::string detail, std::string icon);
    // Next, after what is on the screen, and not at all once it is old: a warning that comes late misleads.
    void push_at_once(std::string heading, std::string detail, std::string icon);
    // Next, after what is on the screen. Pressing one button switches all of them off. With a keyboard F1 is the first
    // button and F2 the second: the mouse turns the player's eyes. By the question's name it can be taken back.
    void push_actions(std::string heading, std::string detail, std::vector<toast_action> buttons,
                      std::string question = {});
    // It has been answered elsewhere, or isn't asked any more: nobody shall answer it now.
    void take_back(std::string_view question);
    // Tells all that is new in `after`; with an empty `before` nothing is.
    void observe(const Value& before, const Value& after);

    void safe_layout_changed() override { relayout(); }
    void notification_corner_changed() override;

protected:
    void leave() override;
    void arrange() override;
    void visibility_changed() override;
    bool hear_first(const Event& event) override;

private:
    struct Entry : profile_news::Item {
        std::vector<toast_action> actions = {};
        std::string question = {};
        // The banner of one that was earned in this profile, in place of all else.
        std::string achievement = {};
        Value profile = {};
        // The clock's time from which it is no news any more.
        double old_from = INFINITY;
    };

    void _begin();
    void _play();
    void _play_toast();
    void _play_achievement();
    void _play_after(double pause);
    void _fade();
    void _tell_level(int level);
    void _stop_reading();
    void _publish_corner();

    std::deque<Entry> _pending;
    // What is on the screen, until it has faded.
    std::optional<Entry> _current;
    bool _playing = false;
    std::set<std::string> _told_achievements;

    Rect _corner;
    toast_panel* _toast;
    Weak<achievement_card> _banner;
    Weak<level_up> _level_up;
    Tween _timeline;
    // The finger on a text that scrolls: the toast waits for it.
    std::optional<int> _reader;
};
