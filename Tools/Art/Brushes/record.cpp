// A table that the game reads beside the pictures: the row as it stands.
#include "Platform/Core/json.h"
#include "Tools/Art/brush.h"

namespace {

std::string make(const Value& row, Materials&) {
    return json::write_sorted(row);
}

const Brush record("record", make);

}
