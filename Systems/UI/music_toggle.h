// music_toggle.h
// Switches the music off and on, wherever that happens.
#pragma once
#include "Systems/UI/soft_controls.h"

class music_toggle : public soft_button {
public:
    music_toggle();
    bool muted() const { return _muted; }

protected:
    void enter() override;
    void draw(Canvas& canvas) override;

private:
    void _follow();
    bool _muted = false;
};
