// gang_tasks.h
// What a gang does together in a day, whoever of it does it.
#pragma once
#include <cstdint>
#include <string_view>

#include "Platform/Core/value.h"

namespace gang_tasks {

// The rows of the rules for the tasks of a day.
Value of_day(int64_t day);
// Something was done that tasks of today may ask for, by one of its people or by all. A task that is done brings
// experience and money at once.
void count(Value& gang, std::string_view metric, int64_t amount, double now, std::string_view character = {});

}
