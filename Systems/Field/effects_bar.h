// effects_bar.h
// What acts on the character for a time: a tile for each effect with its name and the time left, red for the bad ones.
// Its least height tells how large the tiles are; it grows with their lines.
#pragma once
#include <string>
#include <vector>

#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class effects_bar : public Control {
public:
    effects_bar();

    // `now` on the server's clock.
    void update_profile(const Value& profile, double now);
    void tick(double seconds);
    // What this client notices by itself: "concussion", for so many seconds.
    void add_client(std::string_view id, double seconds);

    // "58 с", "2:05"
    static std::string time_left(double seconds);

protected:
    double least_height(double width) override;
    void draw(Canvas& canvas) override;

private:
    struct Effect {
        std::string id;
        std::string name;
        Picture icon;
        double ends = 0;
        // On this device's clock.
        double born = 0;
        bool debuff = false;
        bool client = false;
        // The server still lists it.
        bool listed = false;
    };
    struct Line {
        size_t first = 0;
        size_t count = 0;
        double width = 0;
    };

    void _set(std::string_view id, double ends, bool client);
    void _refresh();
    std::vector<Line> _lines(double width) const;
    double _side() const;
    double _column(const Effect& effect) const;
    void _draw_tile(Canvas& canvas, const Effect& effect, Point middle) const;

    std::vector<Effect> _effects;
    double _now = 0;
};
