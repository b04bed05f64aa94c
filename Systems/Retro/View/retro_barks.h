// retro_barks.h
// What people who look for the player call out to each other, written over their heads.
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "Platform/Interface/control.h"
#include "Systems/UI/soft_label.h"

class RetroField;
class retro_status;
class canvas;

class retro_barks : public Control {
public:
    // Seconds that one is seen, and metres from which on nobody reads it.
    static constexpr double SHOW = 3.5, HEAR = 26;

    retro_barks(const RetroField& field, const retro_status& status) : _field(field), _status(status) {}

    // Whether an enemy can talk, by the id of its body.
    static bool human(std::string_view enemy);
    // What one calls out at that second, by the ids of all bodies that are there.
    static std::string line(std::string_view enemy, const ::canvas& state, int64_t second);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    struct Bark {
        std::string text = {};
        // World time.
        double until = 0;
        soft_label* label = nullptr;
    };
    void _listen(const ::canvas& state);
    void _place(Bark& bark, std::string_view enemy);

    const RetroField& _field;
    const retro_status& _status;
    std::map<std::string, std::string, std::less<>> _awareness;
    std::map<std::string, Bark, std::less<>> _barks;
};

// Words over a head, in the view's pixel letters: barks and the talk of camps.
Held<soft_label> make_bubble(Size size, const Colour& colour);
// With the middle of its lower edge there, inside its parent's width.
void place_bubble(soft_label& bubble, Point at);
