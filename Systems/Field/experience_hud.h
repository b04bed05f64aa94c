// experience_hud.h
// How far the character is on his way to the next level.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class experience_hud : public Control {
public:
    experience_hud();
    void update_profile(const Value& profile);

protected:
    void draw(Canvas& canvas) override;

private:
    int64_t _level = 1;
    int64_t _experience = 0;
    int64_t _required = 1;
    // Where he stands no experience leads further.
    bool _capped = false;
};
