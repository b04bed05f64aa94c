// entry_shade.h
// A dark oval that fades out toward its edges: lies behind letters over a picture.
#pragma once
#include "Platform/Interface/art.h"

class entry_shade : public Art {
public:
    entry_shade();
};
