// achievement_card.h
// One achievement: its picture in a frame, its name, what it is for, and how far the player has come.
#pragma once
#include <memory>

#include "Platform/Core/value.h"
#include "Platform/Interface/panel.h"

class Art;
class achievement_frame;
class soft_label;

class achievement_card : public Panel {
public:
    achievement_card();

    // Set before it enters the tree: the row of `achievements.json`, and who it is about.
    Value entry;
    Value profile;
    // As a banner, for one that has just been earned.
    bool compact = false;

    void refresh(const Value& newer);

    // Once it stands.
    soft_label* title = nullptr;
    soft_label* description = nullptr;

protected:
    void assemble() override;

private:
    std::shared_ptr<achievement_frame> _frame;
    Art* _art = nullptr;
    soft_label* _status = nullptr;
    soft_label* _counter = nullptr;
};
