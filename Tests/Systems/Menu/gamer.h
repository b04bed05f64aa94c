// gamer.h
// Somebody who plays the whole game without a display: he sees what stands in the window, presses it and types, and
// never reaches what lies under something else. The game server runs in his own loop.
//
// With PICTURES=DIR in the environment he keeps a picture of every screen there.
#pragma once
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Interface/surface.h"
#include "Platform/Scene/tree.h"
#include "Tests/local_game.h"
#include "Tests/user_folder.h"

class auth_service;
class landscape_screen;

class Gamer {
public:
    struct Form {
        std::string_view name;
        Size window;
        // How the program was started, besides with the server's address.
        const char* argument;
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
    // Waits until it is there; scrolls to it if need be.
    void press(std::string_view what);
    void type(std::string_view field, std::string_view text);
    void press_key(int key);

    // Looks at the screen: nothing may lie over something else or outside the window.
    void look(const std::string& name);
    // The same in other windows, and with a phone's keyboard up.
    void look_everywhere(const std::string& name);
    void resize(Size pixels, double keyboard = 0);

    // The program ends and starts again.
    void start_again();

    auth_service& session();
    landscape_screen& device();
    WindowSurface& root() { return static_cast<WindowSurface&>(tree.root()); }

    const Form form;
    UserFolder folder;
    LocalGame game;
    Tree tree;

private:
    void _frame();
    void _tap(Control& control);

    std::vector<std::string> _arguments;
    int _pictures = 0;
};
