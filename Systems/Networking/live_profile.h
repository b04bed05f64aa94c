// live_profile.h
// The session's copy of the character's record, and the revision against which the server sends patches.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

class live_profile {
public:
    // Never changed in place: a section that stays equal keeps its storage.
    const Value& value() const { return _value; }
    // Empty when the next answer must be a whole profile.
    const std::string& revision() const { return _revision; }
    // Changes with every profile. A request remembers it, to notice one that another channel brought meanwhile.
    int edition() const { return _edition; }
    // `content_version` and `content_client` of the last profile that came, usable or not.
    const Value& announced_content() const { return _announced_content; }
    // Whether that one couldn't be used: then `value` tells no more how he fares.
    bool was_refused() const { return _was_refused; }

    // `overtaken`: the answer is older than a profile that came meanwhile; the request was carried out all the same.
    enum class Taken { yes, overtaken, unsound };
    // The profile or the patch of an answer to a request that was sent in that edition.
    Taken take_answer(const Value& body, int edition);
    // A whole profile without a revision. False, and nothing changed, when it can't be used.
    bool take(const Value& profile);

    bool is_older(const Value& profile) const;
    void forget_revision() { _revision.clear(); }
    void clear();

private:
    void _put(Value profile, std::string revision);
    void _note_content(const Value& profile);

    Value _value = Value::record();
    std::string _revision;
    int _edition = 0;
    Value _announced_content;
    bool _was_refused = false;
};
