// retro_voice.h
// The sounds of somebody in the preview, heard from where he stands. New ones don't cut the last.
#pragma once
#include <array>
#include <string_view>

#include "Platform/Core/random.h"
#include "Platform/Sound/placed_player.h"

class retro_voice : public Thing {
public:
    using Thing::Thing;

    // A file of the field's sounds, such as "click.ogg".
    void say(std::string_view file, double pitch = 1);

protected:
    void assemble() override;

private:
    std::array<PlacedPlayer*, 3> _players = {};
    size_t _next = 0;
    Random _random = Random::free();
};
