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

    // What the player reads beside the weather.
    std::string place;
    // Apps that nobody can open for now.
    std::set<std::string> closed_apps;

    // On an app's tile: how many things wait there; empty for nothing.
    void set_badge(std::string_view app, std::string text);
    // Time and weather of now.
    void tick();

    // An app, its picture, and where that lies in the window.
    Signal<std::string, Picture, Rect> chosen;

protected:
    void assemble() override;
    void enter() override;
    void fit(double width) override;

private:
    struct Tile {
        Button* button;
        Art* picture;
        Control* caption;
        count_chip* badge;
    };

    void _add_clock(Control& column);
    void _add_tile(const char* app, const char* caption);
    void _pulse();
    void _ask_to_quit();

    soft_label* _status = nullptr;
    soft_label* _clock = nullptr;
    Art* _emblem = nullptr;
    Column* _column = nullptr;
    Grid* _grid = nullptr;
    std::vector<Tile> _tiles;
    int _beat = 0;
};
