// wardrobe.h
// The drawings of which figures are put together. Those touched last stay for the next figure, whichever thread makes
// it; all that one figure needs stay until it is done.
#pragma once
#include <memory>
#include <string>

#include "Platform/Picture/image.h"

namespace wardrobe {

using Drawing = std::shared_ptr<const Image>;

// Empty for a missing or damaged one.
Drawing get(const std::string& path);

// While one lives, its thread reads nothing twice.
class Open {
public:
    Open();
    ~Open();
    Open(const Open&) = delete;
    Open& operator=(const Open&) = delete;
};

}
