// phone_row.h
// Somebody in one of the phone's lists: his face, his name, and two lines about him. A press leads on.
#pragma once
#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class community_portrait;

class phone_row : public soft_button {
public:
    phone_row();
    // What he wears, or null where nobody knows. `more` follows his name.
    void show(const std::string& name, const Value& equipment, bool chosen = false, const std::string& more = {});
    soft_label *first, *second;

private:
    community_portrait* _face;
    soft_label* _name;
};
