// flow.h
// Children side by side, going on in the next line where the width ends.
#pragma once
#include "Platform/Interface/control.h"

class Flow : public Control {
public:
    void set_gaps(double across, double down);
    void set_align(Fill align);

protected:
    double least_width() override;
    double least_height(double width) override;
    void arrange() override;

private:
    struct Line {
        std::vector<Control*> parts;
        double width = 0;
        double height = 0;
    };
    std::vector<Line> _lines(double width);

    Size _gaps{12, 12};
    Fill _align = Fill::start;
};
