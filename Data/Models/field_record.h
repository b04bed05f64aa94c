// field_record.h
// The field journal (`field_record` of the profile): discovered articles of the encyclopedia and life counters.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace field_record {

const Value& catalog();
// The key under which an article stands today; old keys lead to their successors.
std::string article_key(std::string_view key);
// The discovered articles by their present keys, in the order of discovery.
Value known_entries(const Value& profile);
bool valid(const Value& profile);

}
