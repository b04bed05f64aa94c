// sound_facts.h
// What can be measured of a sound as the game decodes it, for those who can't listen to all of them after each change.
#pragma once
#include <array>
#include <string>
#include <vector>

struct SoundFacts {
    // What its path says: a loop, a shot or blast.
    bool loops = false;
    bool bangs = false;

    double seconds = 0;
    // Of the loudest 400 ms, in LUFS; of the highest sample, in decibels.
    double loudness = -70;
    double peak = -100;
    // The mean of all samples: nothing, in a clean sound.
    double constant = 0;
    // Seconds before it is heard.
    double silence = 0;
    // Of its last 10 ms, in decibels below its peak.
    double end = 0;
    // Where a loop joins its beginning: the jump against the largest one between samples elsewhere; the step in
    // loudness, and the largest elsewhere.
    double jump = 0;
    double step = 0;
    double usual_step = 0;
    // Decibels in bands from 60 Hz to 16 kHz, 40 ms by 40 ms.
    static constexpr size_t BANDS = 12;
    std::vector<std::array<float, BANDS>> print;

    // False for a file that can't be decoded.
    static bool measure(const std::string& path, SoundFacts& facts);
    // Mean difference of the bands, in decibels; below 3.5 one is a copy of the other.
    double difference(const SoundFacts& other) const;
    // The same for what one has to know at once: a longer echo comes too late to help, and where both are soft they are
    // alike. Takes of one recorded step lie 5.7 apart.
    double difference_at_once(const SoundFacts& other) const;
};
