// log.h
// One line on standard error for what a developer should know; a repeated line is told once.
#pragma once
#include <string_view>

void tell(std::string_view line);
void tell_once(std::string_view line);
