// arena_chip.h
// While an opponent or a group is looked for, the field shows for how long, and a way to call it off.
#pragma once
#include <string>

#include "Platform/Interface/layer.h"
#include "Systems/Online/online_window.h"
#include "Systems/UI/soft_controls.h"

class Art;

class arena_chip : public Layer, public online_window {
public:
    arena_chip();

    // The group's search, or the arena's: {`finder`, `queue`}.
    static Value section(const Value& snapshot);
    void show(const Value& section) override;

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    Value _search;
    // On the program's clock.
    double _since = 0;

    Control* _plate = nullptr;
    Art* _app = nullptr;
    soft_label* _text = nullptr;
};
