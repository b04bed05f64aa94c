// retro_portrait.h
// A person from the front, in the clothes that he wears.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/art.h"

class retro_portrait : public Art {
public:
    // Head and shoulders only.
    explicit retro_portrait(bool bust = false);
    // By slot; costs nothing while he looks the same.
    void configure(const Value& equipment);

private:
    const bool _bust;
    std::string _look;
};
