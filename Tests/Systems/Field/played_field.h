// played_field.h
// The field page of somebody who plays it: a session beside a game server, and between them what the play screen does.
// Time flies: a frame is a sixtieth of a second, however long it takes.
#pragma once
#include <map>
#include <set>

#include "Platform/Interface/surface.h"
#include "Systems/Field/view.h"
#include "Tests/Systems/Networking/played_session.h"

class PlayedField : public PlayedSession {
protected:
    // With a window of that size; keys and a mouse, or fingers.
    explicit PlayedField(Size window = {1600, 900}, bool keys = true);
    ~PlayedField() override;

    // Registers and opens the page.
    void begin(const std::string& name);
    // Frames for so many seconds, or until it holds; false when it doesn't for a minute.
    void play_on(double seconds);
    bool play_until(const std::function<bool()>& holds);
    void hold(int key, bool down = true);

    // --- What hands do, whichever they play with. Ways and places are the field's.
    void steer(Point way);
    void go(Point way, double seconds);
    void look_at(Point target);
    void fire(bool pull);
    // Presses a key, or the button of that action.
    void tap(const char* action);
    // A finger stays on a button, or on the key that does the same.
    void hold_on(const char* button, const char* action, bool down);
    // Round houses, a corner at a time; false when he gets nowhere.
    bool walk_to(Point goal, double near = 40);
    // Of those that are seen; null when there is none.
    const EnemyRow* nearest_enemy() const;
    // Keeps moving round whoever is nearest, and shoots, until none is left or he is dead. True when he has won.
    bool fight(double seconds = 60);
    // Uses what is offered, whatever else lies about.
    void use(const char* name);
    // Fights on, in good health, until somebody lies there who carries something; false when he loses or nobody does.
    bool hunt();
    // Walks to him, past whoever else comes, and opens the list of what he carried.
    bool search_the_fallen();
    // What the field is in the middle of: "field" in a fight, "loot", "defeat", or nothing.
    std::string_view phase() const;

    // Changes the character as developers do; null takes a key away.
    void arrange(std::initializer_list<std::pair<Value, Value>> changes, const Value& gifts = {});
    // Takes one of those out of the bag and wears it there.
    void wear(std::string_view item, std::string_view slot);
    // Presses the button with that caption.
    void press(const char* caption);
    // The button with a caption that begins so, if there is one at this moment.
    bool press_now(std::string_view beginning);
    const Value& field() const { return page->profile["travel"]["cordon"]; }
    // All that was walked is counted, and nothing is under way.
    bool settled();

    // From now on a frame takes as long as it does for players: for what depends on a line's delay.
    bool in_real_time = false;
    ::view* page = nullptr;
    std::string who;

    // Into the folder that PICTURES names, if it does.
    void picture(const std::string& name);

    // Called after every frame.
    std::function<void()> watch = [] {};

private:
    void _frame();
    void _post(Event event);
    // A finger goes down, moves or is lifted.
    void _touch(int finger, bool down, Point place, Point way = {});
    void _press(Control* control);
    const Value* _fallen() const;
    void _connect();

    const bool _keys;
    // Keys, or fingers.
    std::set<int> _held;
    bool _pulls = false;
    int _asked = 0;
    // Not answered yet, with what was asked.
    std::map<int, std::string> _open;
    std::vector<std::string> _arguments;
};
