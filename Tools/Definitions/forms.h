// forms.h
// The form of a definitions file as a table that people read:
//
//     tiers                 list 4..4
//     tiers *
//         slots             whole 1..
//         title ?           text ..40
//     prices {item}         whole 1..
//
// Left the place, right what stands there. `*` means every row or value, `{item}` every key, which must then be a
// known id of that kind, `0` the first of a list; `?` marks what may be missing. What is indented lies below the line
// above it. A key that no line names is a fault, but for what may be `any`.
//
// What can stand there: any, flag, record, `list a..b`, `text ..most`, `whole a..b`, `number a..b`, `number >0`,
// colour (six hexadecimal digits), picture, point, points, rect, site (a place that can be searched), a kind of id of
// `known_ids`, or a part with a form of its own, in forms_of_parts.cpp. "or empty" allows an empty text too.
#pragma once
#include <source_location>
#include <string_view>

#include "Tools/Definitions/faults.h"

namespace forms {

struct Form {
    constexpr Form(std::string_view file, std::string_view table,
                   std::string_view source = std::source_location::current().file_name())
        : file(file), table(table), source(source) {}

    std::string_view file;
    std::string_view table;
    // Where the form itself is written, for whoever must add a line to it.
    std::string_view source;
};

// Every place where the file differs from its form.
void check(const Form& form, Faults& faults);
// The form of what stands in several places, such as a room or a talk; null when the word is none.
const Form* part(std::string_view name);

}
