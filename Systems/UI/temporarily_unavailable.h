// temporarily_unavailable.h
// A pause sign in the corner of a button, for what the server has switched off.
#pragma once
#include "Platform/Interface/control.h"

class temporarily_unavailable : public Control {
public:
    temporarily_unavailable();

protected:
    void draw(Canvas& canvas) override;
};
