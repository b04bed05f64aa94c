// retro_portrait.h
// A person from the front, in the clothes that he wears.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/art.h"

class retro_portrait : public Art {
public:
    // Head and shoulders from near by, or all of him as the field shows him.
    explicit retro_portrait(bool bust = false);
    // By slot; costs nothing while he looks the same. Everybody keeps his face, by his name.
    void configure(const Value& equipment, std::string_view name = {});

private:
    const bool _bust;
    std::string _look;
};
