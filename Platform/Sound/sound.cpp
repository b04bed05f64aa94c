#include "Platform/Sound/sound.h"

Sound Sound::load(std::string_view) {
    return {};
}

Sound Sound::of(const std::vector<int16_t>&, int) {
    return {};
}

double Sound::seconds() const {
    return 0;
}
