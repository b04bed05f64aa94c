// retro_fences.cpp
#include "Systems/Retro/retro_fences.h"

#include "Systems/Retro/retro_bounds.h"

Task<> RetroFences::build() {
    co_await _kit.bounds->build();
}

Finish RetroFences::charred(const Finish& finish) {
    return finish;
}
