// arena_tab.h
// One tab of the arena's page. It shows what changed by itself, so that what the player has scrolled to stays.
#pragma once
#include "Platform/Interface/series.h"
#include "Systems/Online/Arena/landscape_arena.h"

class arena_tab : public Row {
public:
    explicit arena_tab(landscape_arena& its_screen) : screen(its_screen) {
        set_gap(8);
        set_stretch(1, 1);
    }

    // Once it is there, and after each word of the server.
    virtual void refresh() = 0;
    // The player has just opened it.
    virtual void ask() {}

protected:
    landscape_arena& screen;
};

namespace arena_tabs {

Held<arena_tab> fight(landscape_arena& screen);
Held<arena_tab> ranks(landscape_arena& screen);
Held<arena_tab> shop(landscape_arena& screen);

}
