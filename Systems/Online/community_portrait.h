// community_portrait.h
// Somebody before an evening in the Sector. Of whom nobody knows how he looks, there is only a shape.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class Art;

class community_portrait : public Control {
public:
    community_portrait();
    // What he wears, by slot; null when nobody knows how he looks. Costs nothing while he is the same.
    void show(const std::string& name, const Value& equipment);

protected:
    void arrange() override;

private:
    Art *_person, *_stranger;
    std::string _name;
};
