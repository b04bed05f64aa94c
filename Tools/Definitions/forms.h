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
// known id of that kind; `?` marks what may be missing. What is indented lies below the line above it.
//
// What can stand there: any, flag, record, `list a..b`, `text ..most`, `whole a..b`, `number a..b`, `number >0`,
// colour (six hexadecimal digits), picture, point, points, rect, site (a place that can be searched), or a kind of
// id of `known_ids`. "or empty" allows an empty text too.
#pragma once
#include <string_view>

#include "Tools/Definitions/faults.h"

namespace forms {

struct Form {
    const char* file;
    const char* table;
};

// Every place where the file differs from its form.
void check(const Form& form, Faults& faults);

}
