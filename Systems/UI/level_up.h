// level_up.h
// "НОВЫЙ УРОВЕНЬ": the badge in a warm glow, for three and a half seconds. A newer one takes the place of an older one.
#pragma once
#include "Platform/Interface/layer.h"

class level_badge;
class soft_label;

class level_up : public Layer {
public:
    explicit level_up(int level = 1);

    // Where it ends on the screen.
    double bottom() const;

protected:
    void assemble() override;
    void arrange() override;
    void draw(Canvas& canvas) override;

private:
    level_badge* _badge;
    soft_label* _caption;
    Rect _glow;
};
