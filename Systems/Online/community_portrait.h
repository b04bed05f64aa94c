// community_portrait.h
// Somebody as he looks now, before an evening in the Sector. Of whom nobody knows how he looks, there is only a shape.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class Art;
class retro_portrait;

class community_portrait : public Control {
public:
    community_portrait();
    // A row of the social snapshot, or a profile; without `equipment` his looks aren't known. Costs nothing while he
    // wears the same.
    void update_profile(const Value& person);

private:
    retro_portrait* _person;
    Art* _stranger;
    Value _worn;
};
