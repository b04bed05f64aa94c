// aspect.h
// Keeps its content in a shape: the height follows from the width. In a room of another shape the content stands in the
// middle, as large as it fits.
#pragma once
#include "Platform/Interface/control.h"

class Aspect : public Control {
public:
    // Width by height.
    explicit Aspect(double ratio) : _ratio(ratio) {}

protected:
    double least_width() override;
    double least_height(double width) override { return width / _ratio; }
    void arrange() override;

private:
    double _ratio;
};
