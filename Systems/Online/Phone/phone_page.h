// phone_page.h
// One page of the phone's middle column. It is made when it is opened, and keeps what it shows up to date by itself.
#pragma once
#include "Platform/Interface/series.h"
#include "Systems/Online/Phone/landscape_phone.h"

class phone_page : public Column {
public:
    explicit phone_page(landscape_phone& host) : phone(host) {}

    // May change with what it shows.
    virtual std::string title() const = 0;
    // Where "‹ Назад" leads; empty for a page without it.
    virtual std::string_view back() const { return "home"; }
    // Once it is there, and after each change of what the server says.
    virtual void refresh() {}
    // Each answer to an action of this player, and to each look-up.
    virtual void hear(const Value& /*answer*/) {}

protected:
    landscape_phone& phone;
};

namespace phone_pages {

Held<phone_page> home(landscape_phone& phone);
Held<phone_page> friends(landscape_phone& phone);
Held<phone_page> person(landscape_phone& phone);
Held<phone_page> messages(landscape_phone& phone);
Held<phone_page> thread(landscape_phone& phone);
Held<phone_page> search(landscape_phone& phone);
Held<phone_page> invitations(landscape_phone& phone);
Held<phone_page> updates(landscape_phone& phone);

}
