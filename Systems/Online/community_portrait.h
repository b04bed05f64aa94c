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
    // By slot; null when nobody knows how he looks. Costs nothing while he wears the same.
    void show_worn(const Value& equipment);

protected:
    void arrange() override;

private:
    retro_portrait* _person;
    Art* _stranger;
    Value _worn;
};
