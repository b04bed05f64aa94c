// coming_soon_stamp.h
// A band across the picture of a page that isn't built yet: "Скоро".
#pragma once
#include "Platform/Interface/control.h"

class coming_soon_stamp : public Control {
public:
    coming_soon_stamp();

protected:
    void draw(Canvas& canvas) override;
};
