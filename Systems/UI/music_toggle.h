// music_toggle.h
// Switches the music off and on, wherever that happens.
#pragma once
#include "Systems/UI/soft_controls.h"

class music_toggle : public soft_button {
public:
    music_toggle();
    bool muted() const { return _muted; }

    // Its place on screens before the game: the upper right corner of the safe area.
    static Rect corner();

protected:
    void enter() override;
    void draw(Canvas& canvas) override;

private:
    void _follow();
    bool _muted = false;
};
