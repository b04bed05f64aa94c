// gang_page.h
// One tab of the gang's screen. It is made when it is opened, and keeps what it shows up to date by itself, so that
// what the player types or has scrolled to stays.
#pragma once
#include <string>

#include "Platform/Interface/series.h"
#include "Systems/Online/Gang/landscape_gang.h"

class gang_page : public Row {
public:
    explicit gang_page(landscape_gang& its_screen) : screen(its_screen) {
        set_gap(8);
        set_stretch(1, 1);
    }

    // Once it is there, and after each word of the server about the gang.
    virtual void refresh() = 0;
    // What the player asked for was carried out.
    virtual void hear(const std::string& /*action*/) {}

protected:
    landscape_gang& screen;
};

namespace gang_pages {

// For those who are in no gang.
Held<gang_page> invitations(landscape_gang& screen);
Held<gang_page> overview(landscape_gang& screen);
Held<gang_page> members(landscape_gang& screen);
Held<gang_page> rights(landscape_gang& screen);
Held<gang_page> tax(landscape_gang& screen);
Held<gang_page> lands(landscape_gang& screen);
Held<gang_page> stock(landscape_gang& screen);
Held<gang_page> hall(landscape_gang& screen);
Held<gang_page> log(landscape_gang& screen);
Held<gang_page> chat(landscape_gang& screen);

}
