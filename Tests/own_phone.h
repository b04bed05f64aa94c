// own_phone.h
// For tests: the game runs on this phone as long as there is one, wherever the test ends.
#pragma once
#include "Platform/Device/phone.h"

class OwnPhone : public PretendedPhone {
public:
    OwnPhone() { set_phone(this); }
    ~OwnPhone() override { set_phone(nullptr); }
    OwnPhone(const OwnPhone&) = delete;
    OwnPhone& operator=(const OwnPhone&) = delete;
};
