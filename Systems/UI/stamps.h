// stamps.h
// What the device's launcher lays over a whole button.
#pragma once
#include "Platform/Interface/control.h"

// A band across it: "Скоро".
class coming_soon_stamp : public Control {
public:
    coming_soon_stamp();

protected:
    void draw(Canvas& canvas) override;
};

// A pause sign in its corner, for what the server has switched off.
class temporarily_unavailable : public Control {
public:
    temporarily_unavailable();

protected:
    void draw(Canvas& canvas) override;
};
