// mailed_code.h
// The six digits that the server mails before it does something that only the owner may ask for. There is no more to
// see of it than a field, and only while a code is on its way.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class profile_view;

class mailed_code : public Column {
public:
    // The command that it guards.
    mailed_code(profile_view& page, std::string purpose);

    // One has to be asked for first.
    bool needed() const;
    void ask(Value fields = Value::record());
    bool is_coming() const { return !_coming.empty(); }
    // Adds the digits to the command; false when there are none to add.
    bool attach(Value& fields) const;
    void drop();

private:
    void _take();

    profile_view& _page;
    const std::string _purpose;
    // What the server says of it.
    Value _coming;
    soft_line_edit* _digits;
};
