// community_portrait.h
// Somebody before an evening in the Sector. Of whom nobody knows how he looks, there is only a shape.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class Art;
class retro_portrait;

class community_portrait : public Control {
public:
    community_portrait();
    // What he wears, by slot; null when nobody knows how he looks. His name tells his face. Costs nothing while both
    // are the same.
    void show(const Value& equipment, std::string_view name);

protected:
    void arrange() override;

private:
    retro_portrait* _person;
    Art* _stranger;
    Value _worn;
    std::string _name;
};
