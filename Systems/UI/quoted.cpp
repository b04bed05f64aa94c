#include "Systems/UI/quoted.h"

#include "Platform/Core/text.h"

std::string quoted(std::string_view name) {
    return "«" + text::replace(text::replace(name, "«", "„"), "»", "“") + "»";
}
