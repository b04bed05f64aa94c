// native_update.h
// Patches can't replace a phone's own part of the program. Where that part is missing or old, the player has to install
// a whole new package, over the game that he has.
#pragma once
#include "Platform/Interface/layer.h"
#include "Systems/UI/safe_layout.h"

class music_toggle;

// In place of the game, which can't run without it.
class native_update : public Control, public safe_layout::Listener {
public:
    native_update();
    // Whether this is a phone whose package lacks what the game asks of it.
    static bool required();
    void safe_layout_changed() override { relayout(); }

protected:
    void assemble() override;
    void arrange() override;

private:
    music_toggle* _music = nullptr;
};

// Over the game, which can be played without it.
class native_suggestion : public Layer {
public:
    native_suggestion();

protected:
    void assemble() override;
};
