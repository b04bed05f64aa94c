/*
 * Makes sounds from packaged files, one shared content for each path, or from samples in memory,
 * which become a content of one channel.
 */
#include "Platform/Sound/sound.h"

#include <map>

#include "Platform/Files/packaged.h"
#include "Platform/Sound/content.h"

using sound_parts::Content;
using sound_parts::Samples;

Sound Sound::load(std::string_view path) {
    static std::map<std::string, Sound, std::less<>> loaded;
    if (const auto known = loaded.find(path); known != loaded.end())
        return known->second;
    Sound sound;
    if (packaged::exists(path))
        sound._content = std::make_shared<Content>(std::string(path));
    // A missing file is kept as an empty sound too, so its path isn't looked up again.
    return loaded.emplace(path, sound).first->second;
}

Sound Sound::of(const std::vector<int16_t>& samples, int rate) {
    Samples read(samples.size());
    // -32768 becomes -1, 32767 just less than 1.
    for (size_t i = 0; i < samples.size(); i++)
        read[i] = static_cast<float>(samples[i]) / 32768;
    Sound sound;
    if (!samples.empty())
        sound._content = std::make_shared<Content>(std::move(read), 1, rate);
    return sound;
}
