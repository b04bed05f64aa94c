// voice.h
// One sound on its way into the mix: read, stretched to its pitch, placed.
#pragma once
#include <atomic>
#include <memory>
#include <optional>

#include "Platform/Scene/work.h"
#include "Platform/Sound/content.h"
#include "Platform/Sound/effect.h"

namespace sound_parts {

// Frames one after another, at the sound's own rate. The last 50 ms of a loop fade into its first.
class Reel {
public:
    Reel(const Content& content, std::unique_ptr<Source> source, double from);

    // Fewer than asked for at the end.
    size_t read(float* into, size_t frames, bool loops);
    size_t skip(size_t frames, bool loops);
    size_t at() const { return _at; }

private:
    size_t _seam() const { return _begin.size() / _channels; }
    // How many come before it has to look again where it is.
    size_t _next_stretch(size_t frames, bool loops);

    std::unique_ptr<Source> _source;
    size_t _channels;
    size_t _length;
    size_t _at;
    // What an end fades into.
    Samples _begin;
};

// As a labour it reads its sound. Until that is done the voice waits.
class Voice : public Labour {
public:
    Voice(std::shared_ptr<Content> content, double from, bool loops);
    void perform() override;
    // Instead, for a sound that is ready.
    void perform_now() {
        perform();
        done = true;
    }

    // --- For everybody to read.
    std::atomic<double> position;
    std::atomic<bool> over = false;

    // --- In the mixer's hands. Gains are factors.
    size_t bus = 0;
    float left = 1;
    float right = 1;
    double pitch = 1;
    bool paused = false;
    bool stopped = false;
    bool loops;
    // Adds its next samples; false when there was nothing to hear.
    bool mix(Block& into);
    // Time goes on unheard.
    void skip(double seconds);

private:
    void _read(size_t frames);
    void _tell_position();

    std::shared_ptr<Content> _content;
    double _from;
    std::optional<Reel> _reel;
    // Those that the next samples lie between, and how far behind the first of them the next one lies.
    Samples _frames;
    double _behind = 0;
    size_t _missing = 0;
    float _left = 0;
    float _right = 0;
    bool _began = false;
};

}
