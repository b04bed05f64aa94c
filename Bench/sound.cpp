// What the mixer takes of one core in the thick of it: all buses with their effects, 48 voices at odd pitches, a blast
// beside the player. Fails above 4 %.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "Platform/Core/random.h"
#include "Platform/Sound/bus.h"
#include "Platform/Sound/mixer.h"
#include "Platform/Sound/sound.h"
#include "Systems/Audio/field_acoustics.h"

namespace {

using sound_parts::Mixer;
using sound_parts::Voice;

// Seconds of sound mixed per round, and so also what the time spent is divided by.
constexpr int SECONDS = 2;
constexpr const char* BUSES[] = {"SFX",         "Shots",          "Music",     "Ambience",
                                 "Interface",   "FieldOpen",      "FieldRoom", "FieldBasement",
                                 "FieldHangar", "UndergroundSFX", "Radio"};

// Has to run before voices are added: mixing() looks the buses up with find() and uses the result
// at once.
void make_buses() {
    for (const char* name : BUSES)
        Bus::get(name);
    for (const char* name : {"SFX", "Shots"})
        Bus::get(name).set("limiter", effects::Limiter{});
    field_acoustics::install();
    Bus::get("UndergroundSFX").set("reverb", effects::Reverb{});
    Bus::get("Radio").set("low pass", effects::Filter{effects::Filter::low_pass, 3700});
    Bus::get("Radio").set("high pass", effects::Filter{effects::Filter::high_pass, 260});
    for (const char* name : {"SFX", "Shots", "Ambience", "Music", "UndergroundSFX"})
        Bus::get(name).set("concussion", effects::Filter{effects::Filter::low_pass, 420});
}

// One second of noise at about a quarter of full scale. The fixed seed gives the same samples in
// each run.
Sound noise() {
    Random random(7);
    std::vector<int16_t> samples(48000);
    for (int16_t& sample : samples)
        sample = static_cast<int16_t>(random.whole(-8000, 8000));
    return Sound::of(samples, 48000);
}

void mixing(benchmark::State& state) {
    make_buses();
    const Sound sound = noise();
    for (int i = 0; i < 48; i++) {
        auto voice = std::make_shared<Voice>(sound.content(), i * 0.017, true);
        voice->perform_now();
        // Pitches go from 0.97 to about 1.029 in equal steps; only voice 24 comes out at 1.
        voice->pitch = 0.97 + 0.00125 * i;
        // 48 voices over 11 buses: the first four get five voices, the others four.
        voice->bus = Bus::find(BUSES[static_cast<size_t>(i) % std::size(BUSES)])->index();
        Mixer::the().add(voice);
    }
    // Two floats for each moment, left and right, which is why mix() is given half the size.
    std::vector<float> heard(2 * SECONDS * sound_parts::RATE);
    // The best round: what others do on the machine isn't the mixer's.
    double spent = SECONDS;
    for (auto _ : state) {
        // Processor time, not time on the wall, so waiting for other programs doesn't count.
        // tidy() is left out of it.
        const std::clock_t began = std::clock();
        Mixer::the().mix(heard.data(), heard.size() / 2);
        spent = std::min(spent, static_cast<double>(std::clock() - began) / CLOCKS_PER_SEC);
        Mixer::the().tidy();
    }
    // 0.05 s of work for 2 s of sound is 2.5 %; the limit is reached at 0.08 s.
    const double share = 100 * spent / SECONDS;
    state.counters["percent of a core"] = share;
    if (share > 4)
        state.SkipWithError("the mixer takes more than 4 % of a core");
}
BENCHMARK(mixing)->Unit(benchmark::kMillisecond);

// A reverb that dies away must not take longer than one that sounds.
void dying_away(benchmark::State& state) {
    // One loud block fills the reverb before timing starts. After that it gets only silence, so
    // its tail sinks towards zero, where floats may become subnormal and slow on many processors.
    sound_parts::Block block;
    const auto reverb = sound_parts::Effect::make(effects::Reverb{});
    block.left.fill(0.5f);
    reverb->run(block);
    for (auto _ : state)
        for (int i = 0; i < 2000; i++) {
            // Cleared before each run, so that nothing the last run left in the block is fed in
            // again.
            block = {};
            reverb->run(block);
        }
}
BENCHMARK(dying_away)->Unit(benchmark::kMillisecond);

}
