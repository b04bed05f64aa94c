/*
 * Keeps the mixer's time moving, whoever listens. `open` starts a search for a device as a labour,
 * and `tend` picks up its result, starts the device and searches again after a loss. An open
 * device pulls its samples through the callback; without one `tend` lets the voices skip the time
 * that passed, and while recording it mixes that time into the vector.
 */
#include "Platform/Sound/speakers.h"

#include <SDL2/SDL.h>
#include <dlfcn.h>

#include <algorithm>
#include <atomic>
#include <optional>

#include "Platform/Core/clock.h"
#include "Platform/Scene/work.h"
#include "Platform/Sound/mixer.h"

namespace {

using sound_parts::Mixer;

// Seconds; each time twice as long, since a machine without a device will hardly get one.
constexpr double LOOK_AGAIN = 3;
constexpr double LONGEST_PAUSE = 10;
// 21 ms: short enough for a shot to come with its flash.
constexpr int FRAMES_AT_ONCE = 1024;

void hear_nothing(const char*, int, const char*, int, const char*, ...) {}

// Without a device ALSA complains at each search, into the terminal that players read their letters in.
void hush_alsa() {
    void* alsa = dlopen("libasound.so.2", RTLD_LAZY);
    if (void* hear = alsa ? dlsym(alsa, "snd_lib_error_set_handler") : nullptr)
        reinterpret_cast<int (*)(decltype(&hear_nothing))>(hear)(hear_nothing);
}

// Opening may take longer than a frame has.
struct Search : Labour {
    SDL_AudioDeviceID device = 0;
    void perform() override {
        if (!SDL_WasInit(SDL_INIT_AUDIO) && SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
            return;
        SDL_AudioSpec wanted = {};
        wanted.freq = sound_parts::RATE;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 2;
        wanted.samples = FRAMES_AT_ONCE;
        wanted.callback = [](void*, uint8_t* into, int bytes) {
            // A frame is two floats, 8 bytes: 8192 bytes are 1024 frames.
            Mixer::the().mix(reinterpret_cast<float*>(into), static_cast<size_t>(bytes) / (2 * sizeof(float)));
        };
        // No changes are allowed, so SDL converts for the device and the callback can count on the
        // format it asked for.
        device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    }
};

std::shared_ptr<Search> search;
SDL_AudioDeviceID device = 0;
bool wanted = false;
double looked_at = 0;
double patience = LOOK_AGAIN;
std::optional<double> told_at;
std::vector<float>* record_into = nullptr;

void mix_into(std::vector<float>& all, double seconds) {
    static double behind = 0;
    // The fraction of a frame is carried over, or the recording would fall behind the clock: 0.01
    // s is 480 frames, but 0.0001 s is 4.8, so 4 are mixed and 0.8 waits.
    behind += seconds * sound_parts::RATE;
    const auto frames = static_cast<size_t>(behind);
    behind -= static_cast<double>(frames);
    all.resize(all.size() + 2 * frames);
    Mixer::the().mix(all.data() + all.size() - 2 * frames, frames);
}

void look_for_device() {
    looked_at = Clock::now();
    search = std::make_shared<Search>();
    Labour::begin(search);
}

}

void speakers::open() {
    if (std::exchange(wanted, true))
        return;
    hush_alsa();
    look_for_device();
}

void speakers::record(std::vector<float>* into) {
    record_into = into;
    // What passed before isn't heard.
    told_at = Clock::now();
}

bool speakers::recording() {
    return record_into != nullptr;
}

void speakers::tend() {
    const double now = Clock::now();
    if (device && SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED) {
        SDL_CloseAudioDevice(device);
        device = 0;
        looked_at = now;
    }
    // Only after `done` is seen may the labour's `device` be read.
    if (search && search->done.load(std::memory_order_acquire)) {
        device = std::exchange(search, nullptr)->device;
        // Counted from the start of a search: after the first failure 6 s, then 10 s each time.
        patience = device ? LOOK_AGAIN : std::min(LONGEST_PAUSE, 2 * patience);
        // SDL opens devices paused.
        if (device)
            SDL_PauseAudioDevice(device, 0);
    }
    if (wanted && !device && !search && now >= looked_at + patience)
        look_for_device();
    // Nothing has passed at the first call, as there is no earlier time to count from.
    const double passed = told_at ? std::max(0.0, now - *told_at) : 0;
    told_at = now;
    if (record_into)
        mix_into(*record_into, passed);
    else if (!device)
        Mixer::the().skip(passed);
}
