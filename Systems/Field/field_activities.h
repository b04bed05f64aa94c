// field_activities.h
// What there is to do in the field besides walking and fighting: shards, fish, radio towers, coded doors, drivers and
// boats. The field screen hands on profiles, presses and chosen objects, and knows no more of them.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Systems/Field/field_activity.h"
#include "Systems/Networking/request_failure.h"

class Node;
class anomaly_view;
class code_lock_view;
class detail_dialog;
class ferry_dialog;
class field_commands;
class field_hud;
class fishing_view;
class guide_dialog;
class radio_repair;
class view;

class field_activities {
public:
    // Behind the 3D view and the controls, since one of them lies between the two.
    field_activities(view& screen, field_commands& commands, field_hud& hud, field_activity host);

    // The player has bound other keys.
    void show_keys();
    // With every profile, by the server's time.
    void take(const Value& profile, double now, bool elsewhere);

    struct Hands {
        // A command is out, or steps are on their way.
        bool busy = false;
        // He walks, shoots, reloads or takes something.
        bool full = false;
    };
    void update(const Hands& hands);

    // Opens the window of such an object; false for one that has none.
    bool open(const Value& object, const Value& profile, double now);
    // The shard, as the field's interactions list it; null for none.
    Value shard() const;

    // A marker runs or a fish may bite: "fire" and "interact" press that.
    bool waits_for_press() const;
    void press();
    // He chooses his tackle, for which he needs the mouse.
    bool chooses() const;
    // The tower's button by a key; false where there is none.
    bool hold_tower(bool held);
    bool repairs() const;

    // The server is asked for news.
    bool lively() const;
    // In place of the room's name; empty for none.
    std::string title() const;
    // Something stands where notes are written.
    bool covers_notes() const;

    // A command was refused or lost. True when its own window tells so.
    bool failed(const std::string& action, const request_failure& refusal);
    // Closes the dialogs; false when none was open.
    bool close();
    // Puts the tackle away, too.
    bool cancel();

private:
    bool _hunted = false;
    view& _screen;
    field_commands& _commands;
    anomaly_view* _anomaly;
    fishing_view* _fishing;
    radio_repair* _tower;
    code_lock_view* _lock = nullptr;
    guide_dialog* _guide = nullptr;
    ferry_dialog* _ferry = nullptr;
};
