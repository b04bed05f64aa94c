// level_badge.h
// The character's level on a metal plate, which grows richer every ten levels.
#pragma once
#include "Platform/Interface/control.h"

class level_badge : public Control {
public:
    explicit level_badge(int level = 1);

    int level() const { return _level; }
    void set_level(int level);

protected:
    void draw(Canvas& canvas) override;

private:
    int _level = 0;
};
