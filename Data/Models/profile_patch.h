// profile_patch.h
// Patches against a revision: how the server answers without sending a whole profile or social snapshot.
#pragma once
#include <string_view>

#include "Platform/Core/value.h"

namespace profile_patch {

// The record with the patch applied, or an empty record when the patch doesn't fit it.
// `changed`, a record used as a set, gains the top-level keys that the patch touched.
Value apply(const Value& current, std::string_view revision, const Value& patch, Value* changed = nullptr);

// The patch that makes `after` of `before`, for the side that answers. Format 2 reaches into lists.
// Both have at least one key, and no empty one: patches can't name it.
Value difference(const Value& before, const Value& after, std::string_view revision, int format = 2);

}
