// item_facts.h
// What there is to know about a thing, as rows of caption and value: `item_inspection` makes the facts.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/series.h"

class item_facts : public Column {
public:
    item_facts();

    // Records of `key`, `label`, `value` and `tone`: neutral, gold, positive or negative.
    void display(const Value& facts);

private:
    Value _shown;
};
