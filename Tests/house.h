// house.h
// For tests that read or write beside the sources: the folder of this checkout.
#pragma once
#include <string>

extern const std::string HOUSE;
