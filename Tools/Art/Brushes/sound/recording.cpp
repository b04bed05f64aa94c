/*
 * Loads a sound by name and hands it back as one channel at the common rate. Names with the lump
 * prefix are looked up in the directory of the game archive and decoded by hand; others go through
 * libsndfile, which reads the bytes in memory through the callbacks of Reader. Both ways end in
 * the same resampling, and both throw a Fault when there is no such sound.
 */
#include "Tools/Art/Brushes/sound/recording.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

namespace sound {

namespace {

constexpr std::string_view LUMPS = "freedoom/";
constexpr std::string_view ARCHIVE = "freedoom2.wad";

template <class Number>
Number number(const std::string& bytes, size_t at) {
    // Copied bytewise, since a number may lie at an odd address; one that would reach past the end
    // reads as 0.
    Number read = 0;
    if (at + sizeof(Number) <= bytes.size())
        std::memcpy(&read, &bytes[at], sizeof(Number));
    return read;
}

Samples at_our_rate(const Samples& samples, double rate) {
    // Input samples to step for each output sample: 11025 / 48000 is about 0.23, so the result has
    // some 4.35 times as many.
    const double ratio = rate / RATE;
    return stretched(samples, Glide(ratio, ratio));
}

// Unsigned bytes behind a head of 8 and 16 further ones.
Samples lump(std::string_view name, const std::string& archive) {
    const auto count = number<uint32_t>(archive, 4), table = number<uint32_t>(archive, 8);
    for (uint32_t i = 0; i < count; i++) {
        const size_t row = table + 16 * i;
        // A row is 16 bytes: place, length, and a name padded with zeros. A name of full eight
        // letters has no zero behind it, hence strnlen.
        if (std::string_view(archive.c_str() + row + 8, strnlen(archive.c_str() + row + 8, 8)) != name)
            continue;
        const auto place = number<uint32_t>(archive, row), length = number<uint32_t>(archive, row + 4);
        Samples samples;
        // The 16 bytes at the end are left out like those in front. Byte 128 becomes 0, byte 0
        // becomes -1, and 255 just under 1.
        for (size_t at = place + 24; at + 16 < place + length; at++)
            samples.push_back((static_cast<float>(static_cast<uint8_t>(archive[at])) - 128) / 128);
        return at_our_rate(samples, number<uint16_t>(archive, place + 2));
    }
    throw Fault(worded("no sound %s in %s", name, ARCHIVE));
}

// What the library asks for when it reads from memory.
struct Reader {
    const std::string& bytes;
    sf_count_t at = 0;

    static Reader& of(void* self) { return *static_cast<Reader*>(self); }
    static sf_count_t size(void* self) { return static_cast<sf_count_t>(of(self).bytes.size()); }
    static sf_count_t tell(void* self) { return of(self).at; }
    static sf_count_t seek(sf_count_t by, int from, void* self) {
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? tell(self) : size(self);
        return of(self).at = std::clamp<sf_count_t>(start + by, 0, size(self));
    }
    static sf_count_t read(void* into, sf_count_t count, void* self) {
        // Near the end fewer bytes are handed over than asked for, and none at the end itself.
        count = std::min(count, size(self) - tell(self));
        std::memcpy(into, of(self).bytes.data() + tell(self), static_cast<size_t>(count));
        of(self).at += count;
        return count;
    }
};

}

Samples recording(std::string_view name, Materials& materials) {
    if (name.starts_with(LUMPS))
        return lump(name.substr(LUMPS.size()), materials.text(ARCHIVE));
    Reader reader{materials.text(name)};
    SF_VIRTUAL_IO calls = {Reader::size, Reader::seek, Reader::read, nullptr, Reader::tell};
    SF_INFO info = {};
    SNDFILE* file = sf_open_virtual(&calls, SFM_READ, &info, &reader);
    if (!file)
        throw Fault(worded("%s is no sound", name));
    const auto channels = static_cast<size_t>(info.channels);
    Samples all(static_cast<size_t>(info.frames) * channels);
    // The decoder may deliver fewer frames than the head promised, so the count it returns sets
    // the length.
    const auto frames = static_cast<size_t>(std::max<sf_count_t>(0, sf_readf_float(file, all.data(), info.frames)));
    sf_close(file);
    Samples samples(frames);
    // Channels are averaged, not summed, so full loudness stays within range: 0.5 and 0.1 give
    // 0.3.
    for (size_t i = 0; i < frames; i++)
        for (size_t channel = 0; channel < channels; channel++)
            samples[i] += all[i * channels + channel] / static_cast<float>(channels);
    return at_our_rate(samples, info.samplerate);
}

}
