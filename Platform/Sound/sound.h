// sound.h
// What players play: a packaged file, or samples that the program made. Copies share it.
//
// Ogg Vorbis and WAV are told apart by their content. Short sounds are decoded once, beside the frame, long ones while
// they play; a damaged one is silent from where the damage begins.
#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace sound_parts {
class Content;
}

class Sound {
public:
    // Silent.
    Sound() = default;
    // By packaged path, kept for the next who asks. Empty when there is no such file. It is read when it is first
    // played.
    static Sound load(std::string_view path);
    // One channel of so many samples a second.
    static Sound of(const std::vector<int16_t>& samples, int rate);

    explicit operator bool() const { return _content != nullptr; }
    bool operator==(const Sound&) const = default;

    const std::shared_ptr<sound_parts::Content>& content() const { return _content; }

private:
    std::shared_ptr<sound_parts::Content> _content;
};
