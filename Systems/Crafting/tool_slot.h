// tool_slot.h
// A place for one kind of tool at the work bench: the tool that would be used, how worn it is, or that it is missing.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Systems/UI/soft_controls.h"

class Art;

class tool_slot : public soft_button {
public:
    tool_slot(std::string kind, std::string name);

    const std::string& kind() const { return _kind; }
    // The tier that the job wants, 0 for none, and the tool for it or null.
    void show(int64_t tier, const Value& tool);

private:
    const std::string _kind;
    const std::string _name;
    Art* _art;
    soft_label* _text;
};
