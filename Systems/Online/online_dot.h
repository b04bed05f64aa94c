// online_dot.h
// A small lamp that burns while somebody is in the game.
#pragma once
#include "Platform/Interface/control.h"

class online_dot : public Control {
public:
    explicit online_dot(bool online = false);
    void set_online(bool online);

protected:
    void draw(Canvas& canvas) override;

private:
    bool _online;
};
