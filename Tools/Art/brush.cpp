#include "Tools/Art/brush.h"

#include <map>

namespace {

std::map<std::string, const Brush*, std::less<>>& brushes() {
    static std::map<std::string, const Brush*, std::less<>> all;
    return all;
}

}

Brush::Brush(std::string_view own_name, Make own_make, std::string_view own_source)
    : name(own_name), make(own_make), source(own_source) {
    brushes()[name] = this;
}

const Brush* Brush::named(std::string_view name) {
    const auto found = brushes().find(name);
    return found == brushes().end() ? nullptr : found->second;
}
