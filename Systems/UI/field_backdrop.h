// field_backdrop.h
// The metal behind the screens that come before the game.
#pragma once
#include "Platform/Interface/control.h"

class field_backdrop : public Control {
public:
    explicit field_backdrop(bool framed = true);

protected:
    void draw(Canvas& canvas) override;

private:
    bool _framed;
};
