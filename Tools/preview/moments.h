// moments.h
// Moments of the field, written by hand and drawn into pictures: how fights, nights and weather look through one's own
// eyes, without a server.
#pragma once
#include <string>

#include "Systems/Field/canvas.h"
#include "Systems/Retro/View/retro_field.h"

class Moment {
public:
    // A room of a map; it is built at once.
    Moment(std::string_view map, std::string_view room, double world_time, const Value& profile = {});
    ~Moment();

    // Lets that much time pass, picture by picture.
    void pass(double seconds);
    void save(const std::string& folder, const std::string& name);

    // In field units from the player, along his look and to his right.
    Point ahead(double forward, double right = 0) const;
    // An enemy that looks at him: its kind, where, what else is known of its body.
    void add_enemy(std::string_view kind, Point at, const Value& more = {});
    RemotePlayer& add_person(std::string name, Point at);

    ::canvas* state = nullptr;
    RetroField* field = nullptr;

private:
    Control* _screen = nullptr;
    int _bodies = 100;
};

// Draws all whose names hold the text.
void draw_moments(const std::string& folder, std::string_view which);
