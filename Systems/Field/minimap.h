// minimap.h
// The room around the character, turned so that he looks up: roads and roofs, who works where, ways out, companions,
// and whoever is after him.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class canvas;

class minimap : public Control {
public:
    explicit minimap(const ::canvas& scene);

    // Where he looks, in the field.
    Point forward{0, -1};

    // Whether an enemy has noticed somebody.
    static bool hostile(const Value& body);
    // The icon for somebody's trade, by his id and what he is called.
    static std::string_view trade(std::string_view npc, std::string_view title);

protected:
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    struct Mark {
        Point point;
        std::string icon;
        // Whose it is until that is beaten.
        std::string lair = {};
    };

    void _paint();
    void _mark_objects();
    // One look at the map: its screen, the units for one of the field's, and how far it is turned.
    struct Frame {
        Rect screen;
        double scale = 1;
        double turn = 0;

        Point at(Point point, Point player) const { return screen.center() + ((point - player) * scale).turned(turn); }
    };
    void _draw_mark(Canvas& canvas, const Frame& frame, Point at, std::string_view icon) const;
    void _draw_companions(Canvas& canvas, const Frame& frame, const Value& snapshot) const;
    static void _draw_player(Canvas& canvas, const Frame& frame);

    const ::canvas& _scene;
    Picture _frame;
    // The room it was painted for.
    std::string _key;
    Picture _room;
    Colour _beyond = rgb(0x141a12);
    std::vector<Mark> _marks;
};
