// navigator_canvas.h
// The device's road atlas: the world map with its roads, road signs, the way to the next goal and "ВЫ ЗДЕСЬ".
#pragma once
#include <string>

#include "Systems/Map/map_canvas.h"

class NavigatorCanvas;

// Lies over the map, its slider and clock, in its own colours.
class NavigatorOverlay : public Control {
public:
    explicit NavigatorOverlay(const NavigatorCanvas& canvas);

protected:
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    struct Sign {
        Point dot;
        Rect area;
        std::string name;
        std::string level;
        // Beside a road: a smaller, brown plate, which gives way to those of the places on the roads.
        bool is_byway;
    };

    void _draw_roads(Canvas& canvas) const;
    void _draw_places(Canvas& canvas) const;
    // The player's mark and the goal.
    std::vector<Rect> _marks() const;
    std::vector<Sign> _signs(std::vector<Rect>& taken) const;
    void _draw_goal(Canvas& canvas) const;
    void _draw_player(Canvas& canvas) const;
    void _draw_compass(Canvas& canvas) const;
    Point _at(std::string_view place) const;
    bool _is_byway(const Value& region) const;
    // From a place to the next on the way: a byway leaves its road where it turns off.
    std::vector<Point> _leg(const std::string& from, const std::string& to) const;

    const NavigatorCanvas& _canvas;
    double _since_drawn = 0;
};

class NavigatorCanvas : public map_canvas {
public:
    NavigatorCanvas();

    // The profile as the atlas shows it: the player on the world map, and all seen that lies along his ways.
    static Value shown_profile(const Value& profile);

    // The ends of the road that he is on, as world points; none elsewhere.
    void set_road(std::vector<Point> road);
    // A place or nothing, and the places on the way there.
    void set_goal(std::string goal, std::vector<std::string> route, bool is_here);

    const std::vector<Point>& road() const { return _road; }
    const std::string& goal() const { return _goal; }
    const std::vector<std::string>& route() const { return _route; }
    bool goal_is_here() const { return _goal_is_here; }
    // Compass and scale, too.
    std::vector<Rect> instruments() const override;

protected:
    void assemble() override;

private:
    std::vector<Point> _road;
    std::string _goal;
    std::vector<std::string> _route;
    bool _goal_is_here = false;
};
