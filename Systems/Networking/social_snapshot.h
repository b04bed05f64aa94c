// social_snapshot.h
// The social snapshot as pages read it. On its way the players nearby are a map, so that patches stay small, and those
// who look alike share their looks.
#pragma once
#include <cstdint>
#include <string>

#include "Platform/Core/value.h"

namespace social_snapshot {

// `players` becomes a list in the server's order, each with the fields of its `appearance`.
Value shown(const Value& received, int64_t format);
// Some servers count where others name: ids are compared and sent back as text.
std::string id_text(const Value& id);

}
