/*
 * Turns a sound's content into stretched, placed samples. A `Reel` delivers frames at the sound's
 * own rate and closes loops with a crossfade; a `Voice` keeps a few of them at hand, reads between
 * them at its pitch and adds the result to a block. `perform` must have made the reel, and `done`
 * must be set, before `mix` or `skip` move it. Either of them moves the position on, and `over`
 * tells the player that nothing more will come.
 */
#include "Platform/Sound/voice.h"

#include <algorithm>
#include <cmath>

namespace sound_parts {

namespace {

constexpr double SEAM = 0.05;
// Of the curve through which the samples between frames are read.
constexpr size_t SPAN = 4;
// What is softer isn't heard.
constexpr float SILENCE = 1.1e-4f;

// Adds what lies `behind` the frames on, in steps; the gains slide on the way.
template <size_t Channels>
void stretch(const float* frames, double behind, double step, Block& into, float left, float left_step, float right,
             float right_step) {
    // Whole numbers with 32 places behind the point: faster to cut than real ones.
    constexpr double ONE = 4294967296.0;
    // The upper 32 bits are the frame, the lower 32 the share of the way to the next: 2.25 is
    // frame 2 and a quarter.
    auto place = static_cast<uint64_t>(behind * ONE);
    const auto stride = static_cast<uint64_t>(step * ONE);
    for (size_t i = 0; i < BLOCK; i++, place += stride) {
        const float* f = frames + (place >> 32) * Channels;
        // One bit is dropped so that the share fits a signed 32 bit number, which converts
        // quickly; the factor brings it back to between 0 and 1.
        const float share = static_cast<float>(static_cast<int32_t>((place >> 1) & 0x7fffffff)) * 0x1p-31f;
        const auto between = [f, share](size_t channel) {
            const float a = f[channel], b = f[Channels + channel], c = f[2 * Channels + channel],
                        d = f[3 * Channels + channel];
            // A cubic curve that runs from `b` at share 0 to `c` at share 1, bent by their
            // neighbours `a` and `d`. What is heard thus lies one frame after `place`.
            return b + 0.5f * share * (c - a + share * (2 * a - 5 * b + 4 * c - d + share * (3 * (b - c) + d - a)));
        };
        left += left_step;
        right += right_step;
        into.left[i] += between(0) * left;
        // With one channel this is channel 0 again, with two it is the right one.
        into.right[i] += between(Channels - 1) * right;
    }
}

}

Reel::Reel(const Content& content, std::unique_ptr<Source> source, double from)
    : _source(std::move(source)), _channels(static_cast<size_t>(content.channels())), _length(content.frames()) {
    // Starting at 12 s in a sound of 5 s begins at 2 s.
    const double seconds = std::fmod(std::max(0.0, from), content.seconds());
    _at = std::min(_length - 1, static_cast<size_t>(seconds * content.rate()));
    const auto seam = static_cast<size_t>(SEAM * content.rate());
    // At most a quarter of the sound, so that in a very short one the fade at the end doesn't run
    // into the beginning it copies.
    _begin.resize(std::min(seam, _length / 4) * _channels);
    if (_seam() > 0)
        _source->read(0, _begin.data(), _seam());
}

size_t Reel::_next_stretch(size_t frames, bool loops) {
    // The beginning was already heard during the fade, so the next round starts after it. With
    // 48000 frames and a seam of 2400, the fade runs from 45600 to 48000 and play goes on at 2400.
    if (loops && _at >= _length)
        _at = _seam();
    // Stops at the start of the fade, so that a stretch lies either wholly before it or wholly in
    // it.
    const size_t end = loops && _at < _length - _seam() ? _length - _seam() : _length;
    return std::min(frames, end - std::min(_at, end));
}

size_t Reel::read(float* into, size_t frames, bool loops) {
    size_t done = 0;
    while (const size_t count = _next_stretch(frames - done, loops)) {
        float* here = into + done * _channels;
        const size_t read = _source->read(_at, here, count);
        // Damaged: silence takes its place.
        std::fill(here + read * _channels, here + count * _channels, 0.f);
        if (loops && _at >= _length - _seam())
            for (size_t i = 0; i < count; i++) {
                const size_t place = _at + i - (_length - _seam());
                // Measured at the middle of each frame, so that the share is never quite 0 or 1.
                const float share = (static_cast<float>(place) + 0.5f) / static_cast<float>(_seam());
                for (size_t channel = 0; channel < _channels; channel++) {
                    float& sample = here[i * _channels + channel];
                    sample += (_begin[place * _channels + channel] - sample) * share;
                }
            }
        _at += count;
        done += count;
    }
    return done;
}

size_t Reel::skip(size_t frames, bool loops) {
    size_t done = 0;
    while (const size_t count = _next_stretch(frames - done, loops)) {
        _at += count;
        done += count;
        // Whole rounds need no walking.
        if (const size_t round = _length - _seam(); loops && round > 0)
            done += (frames - done) / round * round;
    }
    return done;
}

Voice::Voice(std::shared_ptr<Content> content, double from, bool loops)
    : position(from), loops(loops), _content(std::move(content)), _from(from) {}

void Voice::perform() {
    // Content that can't be opened ends the voice at once.
    if (std::unique_ptr<Source> source = _content->open())
        _reel.emplace(*_content, std::move(source), _from);
    else
        over = true;
}

void Voice::_tell_position() {
    position = static_cast<double>(_reel->at()) / _content->rate();
}

// Brings the frames up to that many.
void Voice::_read(size_t frames) {
    const auto channels = static_cast<size_t>(_content->channels());
    const size_t held = _frames.size() / channels;
    if (frames <= held)
        return;
    _frames.resize(frames * channels);
    const size_t read = _reel->read(&_frames[held * channels], frames - held, loops);
    std::fill(_frames.begin() + static_cast<ptrdiff_t>((held + read) * channels), _frames.end(), 0.f);
    // Counts the silent frames put in after the end, by which `mix` knows when the last real one
    // is through.
    _missing += frames - held - read;
}

bool Voice::mix(Block& into) {
    const bool still = paused || stopped;
    if (!_began && stopped)
        over = true;
    // A pause or stop first slides the gains to 0 within one block; only when both are there does
    // a still voice drop out here.
    if (over || !done.load(std::memory_order_acquire) || (still && _left == 0 && _right == 0)) {
        if (stopped)
            over = true;
        return false;
    }
    const float left_goal = still || left < SILENCE ? 0 : left, right_goal = still || right < SILENCE ? 0 : right;
    if (!_began) {
        // From its very beginning it may start with a crack; from within it would click.
        if (_reel->at() == 0) {
            _left = left_goal;
            _right = right_goal;
        }
        _began = true;
        // One silent frame goes first, as the curve runs between the second and third of its four
        // frames and the first real one needs a neighbour before it.
        _frames.assign(static_cast<size_t>(_content->channels()), 0.f);
    }
    // Frames of the sound for each one mixed: 44100 a second at pitch 1 give 0.91875 at a rate of
    // 48000.
    const double step = pitch * _content->rate() / RATE;
    // Silent before and after: time passes without the work of reading and stretching.
    if (_left == 0 && _right == 0 && left_goal == 0 && right_goal == 0) {
        skip(static_cast<double>(BLOCK) / RATE);
        return false;
    }

    const auto channels = static_cast<size_t>(_content->channels());
    const double end = _behind + step * BLOCK;
    const auto passed = static_cast<size_t>(end);
    _read(passed + SPAN);
    const float left_step = (left_goal - _left) / BLOCK, right_step = (right_goal - _right) / BLOCK;
    (channels == 1 ? stretch<1> : stretch<2>)(_frames.data(), _behind, step, into, _left, left_step, _right,
                                              right_step);
    _left = left_goal;
    _right = right_goal;
    _frames.erase(_frames.begin(), _frames.begin() + static_cast<ptrdiff_t>(passed * channels));
    // Only whole frames are dropped. If the block ends at 940.8, 940 go and 0.8 stays, so that no
    // pitch drifts.
    _behind = end - static_cast<double>(passed);
    _tell_position();
    // `SPAN` frames are left over for the next block; when as many were missing, all of those are
    // padding.
    if (stopped || _missing >= SPAN)
        over = true;
    return true;
}

void Voice::skip(double seconds) {
    if (stopped)
        over = true;
    if (over || paused || !done.load(std::memory_order_acquire))
        return;
    const auto frames = static_cast<size_t>(seconds * pitch * _content->rate() + _behind);
    _behind += seconds * pitch * _content->rate() - static_cast<double>(frames);
    if (_reel->skip(frames, loops) < frames)
        over = true;
    _tell_position();
}

}
