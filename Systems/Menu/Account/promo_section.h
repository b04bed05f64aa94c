// promo_section.h
// Codes that give a present, and what they gave.
#pragma once
#include "Systems/Menu/Account/account_panel.h"

class promo_form : public account_panel {
public:
    explicit promo_form(profile_view& page);
};

class promo_history : public account_panel {
public:
    explicit promo_history(profile_view& page);
};
