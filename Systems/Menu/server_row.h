// server_row.h
// One world in the list of the server browser, to be chosen.
#pragma once
#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class Art;

class server_row : public soft_button {
public:
    // Whether its columns have the room to stand under the captions of the list.
    static bool is_wide(double width);

    server_row();

    // `ping` in milliseconds, below 0 for none.
    void show_world(const Value& world, int ping, bool chosen);
    // What it shows may no longer hold.
    void show_stale();

    // What the details of a world show too.
    static Colour status_colour(const Value& world);
    static Picture picture_of(const Value& world);
    // "12 / 500".
    static std::string players(const Value& world);

protected:
    void fit(double width) override;
    void arrange() override;
    void draw(Canvas& canvas) override;

private:
    bool _is_wide() const { return is_wide(size().x); }
    void _place_narrow();
    void _place_wide();
    void _set_state(std::string text, const Colour& colour);
    void _show_character(const Value& character);

    bool _chosen = false;
    Colour _status_colour;
    Art* _picture;
    soft_label* _title;
    soft_label* _region;
    soft_label* _summary;
    soft_label* _players;
    soft_label* _ping;
    soft_label* _state;
    Art* _character_icon;
    soft_label* _character;
};
