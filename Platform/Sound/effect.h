// effect.h
// The effects at work, a block of samples at a time.
#pragma once
#include <array>
#include <memory>

#include "Platform/Sound/effects.h"

namespace sound_parts {

constexpr int RATE = 48000;
// 5 ms: changes glide over one.
constexpr int BLOCK = 256;

struct Block {
    std::array<float, BLOCK> left = {};
    std::array<float, BLOCK> right = {};
};

class Effect {
public:
    static std::unique_ptr<Effect> make(const effects::Settings& settings);
    virtual ~Effect() = default;
    // Of the kind that it was made of.
    virtual void set(const effects::Settings& settings) = 0;
    virtual void run(Block& block) = 0;
    // Nothing sounds in it any more.
    virtual void fall_silent() = 0;
};

}
