// community_links.h
// The places outside the game where its players meet.
#pragma once
#include "Systems/Menu/Account/account_panel.h"

class community_links : public account_panel {
public:
    // `links` as "social_links.json" has them. Without any it isn't there.
    community_links(profile_view& page, const Value& links);
};
