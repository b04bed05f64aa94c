// content.h
// What a sound holds, and how its samples are reached.
#pragma once
#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace sound_parts {

// Both channels of a frame stand side by side.
using Samples = std::vector<float>;

// Gives frames from any place on; one for each voice.
class Source {
public:
    virtual ~Source() = default;
    // Fewer than asked for at the end, and where the sound is damaged.
    virtual size_t read(size_t from, float* into, size_t frames) = 0;
};

class Content {
public:
    // Null when the bytes are no sound.
    static std::shared_ptr<Content> of(std::string bytes);
    Content(Samples samples, int channels, int rate);

    int channels() const { return _channels; }
    int rate() const { return _rate; }
    size_t frames() const { return _frames; }
    double seconds() const { return static_cast<double>(_frames) / _rate; }

    // Whether `open` is done at once. Else it takes 1 ms for each second of a short sound, and less for a long one.
    bool ready() const { return _ready.load(std::memory_order_acquire); }
    // Any thread.
    std::unique_ptr<Source> open();

private:
    Content() = default;
    bool _read_vorbis_head();
    bool _read_wave_head();
    bool _is_wave() const { return _bytes.starts_with("RIFF"); }

    std::string _bytes;
    Samples _samples;
    int _channels = 0;
    int _rate = 0;
    size_t _frames = 0;
    std::mutex _reading;
    std::atomic<bool> _ready = false;
};

}
