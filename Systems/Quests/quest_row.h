// quest_row.h
// A quest in a list: the face of whoever gives it, its name, and how it stands.
#pragma once
#include "Systems/UI/soft_controls.h"

class quest_row : public soft_button {
public:
    explicit quest_row(const std::string& quest_id);
    void show(const Value& profile, bool chosen, bool faded);

private:
    const std::string _quest;
    soft_label* _name;
    soft_label* _status;
};
