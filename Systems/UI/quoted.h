// quoted.h
// A name inside a sentence: «Автомат „Дедов“» пропадёт. Quotation marks of its own become the inner ones.
#pragma once
#include <string>
#include <string_view>

std::string quoted(std::string_view name);
