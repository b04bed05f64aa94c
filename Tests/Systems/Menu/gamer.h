// gamer.h
// Somebody who plays the whole game without a display: he sees what stands in the window, presses it and types, and
// never reaches what lies under something else; in the field he walks, looks round and fights. The game server runs in
// his own loop.
//
// Time flies: a frame lasts as long as it does for players, however quick it is drawn. It hardly moves while another
// thread works, so that on a busy machine nothing comes too late.
//
// With PICTURES=DIR in the environment he keeps a picture of every screen there.
#pragma once
#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Tests/local_game.h"
#include "Tests/user_folder.h"

class auth_service;
class landscape_screen;
class view;
struct EnemyRow;

class Gamer {
public:
    struct Form {
        std::string_view name;
        Size window;
        // How the program was started, besides with the server's address.
        std::string_view argument;
    };
    static constexpr Form DESKTOP{"desktop", {1600, 900}, "--pc-controls"};
    static constexpr Form PHONE{"phone", {1280, 590}, "--phone"};

    // A world where nobody waits for mailed codes, and tests may arrange everything.
    static game_settings open_world();

    // The program starts.
    Gamer(const Form& form, const game_settings& settings);
    ~Gamer();

    // With a new account into the first world.
    void enter_world(std::string_view name);

    // Frames until it holds; false when it doesn't for too long.
    bool until(const std::function<bool()>& holds);
    void wait(double seconds);

    // What is seen of that name or with that caption or tooltip.
    Control* see(std::string_view what);
    bool sees(std::string_view what) { return see(what); }
    // Waits until it is there; scrolls to it if need be. A caption's beginning will do.
    void press(std::string_view what);
    // The button with a caption that begins so, if there is one at this moment.
    bool press_now(std::string_view beginning);
    void type(std::string_view field, std::string_view text);
    void press_key(int key);
    void hold(int key, bool down = true);

    void picture(const std::string& name);
    // Looks at the screen: nothing may lie over something else, be cut or stand outside the window.
    void look(const std::string& name);
    // The same in other windows, and with a phone's keyboard up.
    void look_everywhere(const std::string& name);
    void resize(Size pixels, double keyboard = 0);

    // --- What hands do in the field, with keys and a mouse or with fingers (gamer_hands.cpp). Ways and places are the
    // field's.

    // Its page: the last one that was open.
    ::view* page = nullptr;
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
    std::string phase() const;

    // --- What developers do

    // Changes the character; null takes a key away. He knows of it afterwards.
    void arrange(std::initializer_list<std::pair<Value, Value>> changes, const Value& gifts = {});
    // Takes one of those out of the bag and wears it there.
    void wear(std::string_view item, std::string_view slot);
    // Rules of "Server/Frame/faults.h".
    void troubles(const Value& rules);

    // The program ends and starts again.
    void start_again();

    auth_service& session();
    landscape_screen& device();
    WindowSurface& root() { return static_cast<WindowSurface&>(tree.root()); }

    // Called after every frame.
    std::function<void()> watch = [] {};
    // From now on a frame takes as long as it does for players: for what depends on a line's delay.
    bool in_real_time = false;

    const Form form;
    std::string who;
    UserFolder folder;
    LocalGame game;
    Tree tree;

protected:
    // Seconds. In the field it is shorter.
    double frame_length = 1.0 / 30;

private:
    void _frame();
    void _reach(Point goal, double near);
    // The one he sees: a duel has one of its own.
    ::view* _field();
    bool _awaits_threads();
    // The play screen, once a world is entered.
    landscape_screen* _playing() const;
    // Looks for it again before the press: a list may have been built anew meanwhile.
    void _tap(const std::function<Control*()>& look);
    Control* _button(std::string_view beginning);
    bool _is_too_quick() const;
    bool _has_keys() const { return form.name != PHONE.name; }
    void _post(const Event& event) { root().window().post(event); }
    // A finger goes down, moves or is lifted.
    void _touch(int finger, bool down, Point place, Point way = {});
    const Value* _fallen() const;

    // Keys, or fingers.
    std::set<int> _held;
    bool _pulls = false;
    Point _tapped{-1000, -1000};
    std::vector<std::string> _arguments;
    int _pictures = 0;
};
