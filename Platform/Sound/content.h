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
    // A packaged file. Nothing is read before somebody opens it.
    explicit Content(std::string path) : _path(std::move(path)) {}
    Content(Samples samples, int channels, int rate);

    // Null for a file that is no sound. Slow, unless it is ready: beside the frame. Any thread.
    std::unique_ptr<Source> open();
    bool ready() const { return _ready.load(std::memory_order_acquire); }

    // --- Once it was opened.
    int channels() const { return _channels; }
    int rate() const { return _rate; }
    size_t frames() const { return _frames; }
    double seconds() const { return static_cast<double>(_frames) / _rate; }

private:
    void _read();
    bool _read_vorbis_head();
    bool _read_wave_head();
    void _decode();

    std::string _path;
    std::string _bytes;
    Samples _samples;
    int _channels = 0;
    int _rate = 0;
    size_t _frames = 0;
    std::mutex _reading;
    // Decoded as a whole.
    std::atomic<bool> _ready = false;
};

}
