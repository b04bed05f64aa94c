// scaled.h
// Enlarges its content for good: the layout sees the larger size, letters are drawn sharp at it, and the pointer finds
// everything where it stands. A dialog on a phone stands in one.
#pragma once
#include "Platform/Interface/control.h"

class Scaled : public Control {
public:
    explicit Scaled(double factor = 1) : _factor(factor) {}
    double factor() const { return _factor; }

protected:
    double least_width() override;
    double least_height(double width) override;
    double wanted_width() override;
    void arrange() override;

private:
    double _factor;
};
