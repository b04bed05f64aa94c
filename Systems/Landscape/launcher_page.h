// launcher_page.h
// The home screen of the device: the time, the weather, and a tile for each app.
#pragma once
#include <set>
#include <string>

#include "Systems/Landscape/device_page.h"

class Art;
class Button;
class Column;
class count_chip;
class Grid;
class soft_label;

class launcher_page : public device_page {
public:
    launcher_page();

    // What the player reads beside the weather, and the apps that nobody can open for now.
    void follow(const std::string& place, const std::set<std::string>& closed);
    // Time and weather; to be called together with the device's other clock.
    void tick();
    // On an app's tile: how many things wait there; empty for nothing.
    void set_badge(std::string_view app, std::string text);

    // An app, its picture, and where that lies in the window.
    Signal<std::string, Picture, Rect> chosen;

protected:
    void assemble() override;
    void enter() override;
    // Its tiles follow the window, also when that gets narrower.
    double least_width() override { return 0; }
    void fit(double width) override;

private:
    struct Tile {
        Button* button;
        Art* picture;
        Control* caption;
        count_chip* badge;
        std::string name;
        // The sign of an app that is closed.
        Weak<Control> pause = {};
    };

    void _add_clock(Control& column);
    void _add_tile(const char* app, const char* caption);
    void _close(Tile& tile, bool closed);
    void _pulse();
    void _ask_to_quit();

    std::string _place;
    std::set<std::string> _closed;
    soft_label* _status = nullptr;
    soft_label* _clock = nullptr;
    Art* _emblem = nullptr;
    Column* _column = nullptr;
    Grid* _grid = nullptr;
    std::vector<Tile> _tiles;
    int _beat = 0;
};
