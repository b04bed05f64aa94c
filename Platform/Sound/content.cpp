#include "Platform/Sound/content.h"

#include <SDL2/SDL.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "Platform/Files/packaged.h"

namespace sound_parts {

namespace {

// Longer ones are decoded while they play.
constexpr double SHORT = 5.5;

template <class Number>
Number number(const std::string& bytes, size_t at) {
    Number read = 0;
    for (size_t i = 0; i < sizeof(Number); i++)
        read = static_cast<Number>(read | static_cast<Number>(static_cast<uint8_t>(bytes[at + i])) << (8 * i));
    return read;
}

class Whole : public Source {
public:
    // The content outlives its voices.
    Whole(const Samples& samples, int channels) : _samples(samples), _channels(static_cast<size_t>(channels)) {}

    size_t read(size_t from, float* into, size_t frames) override {
        const size_t all = _samples.size() / _channels;
        frames = std::min(frames, all - std::min(from, all));
        if (frames > 0)
            std::copy_n(&_samples[from * _channels], frames * _channels, into);
        return frames;
    }

private:
    const Samples& _samples;
    size_t _channels;
};

class Vorbis : public Source {
public:
    Vorbis(const std::string& bytes, int channels) : _bytes(bytes), _channels(static_cast<size_t>(channels)) {
        static constexpr ov_callbacks CALLS = {_read, _seek, nullptr, _tell};
        _opened = ov_open_callbacks(this, &_file, nullptr, 0, CALLS) == 0;
    }
    ~Vorbis() override {
        if (_opened)
            ov_clear(&_file);
    }

    size_t read(size_t from, float* into, size_t frames) override {
        if (!_opened || (from != _next && ov_pcm_seek(&_file, static_cast<ogg_int64_t>(from)) != 0))
            return 0;
        size_t done = 0;
        while (done < frames) {
            float** heard = nullptr;
            const long count = ov_read_float(&_file, &heard, static_cast<int>(frames - done), nullptr);
            // Past a hole it goes on by itself; where a stream of another kind follows, it ends.
            if (count == OV_HOLE)
                continue;
            if (count <= 0 || static_cast<size_t>(ov_info(&_file, -1)->channels) != _channels)
                break;
            for (size_t i = 0; i < static_cast<size_t>(count); i++)
                for (size_t channel = 0; channel < _channels; channel++)
                    *into++ = heard[channel][i];
            done += static_cast<size_t>(count);
        }
        _next = from + done;
        return done;
    }

private:
    static size_t _read(void* into, size_t size, size_t count, void* self) {
        auto* me = static_cast<Vorbis*>(self);
        const size_t length = std::min(size * count, me->_bytes.size() - me->_at);
        std::memcpy(into, me->_bytes.data() + me->_at, length);
        me->_at += length;
        return length / std::max<size_t>(size, 1);
    }
    static int _seek(void* self, ogg_int64_t by, int from) {
        auto* me = static_cast<Vorbis*>(self);
        const auto size = static_cast<ogg_int64_t>(me->_bytes.size());
        const ogg_int64_t to = by + (from == SEEK_SET   ? 0
                                     : from == SEEK_CUR ? static_cast<ogg_int64_t>(me->_at)
                                                        : size);
        if (to < 0 || to > size)
            return -1;
        me->_at = static_cast<size_t>(to);
        return 0;
    }
    static long _tell(void* self) { return static_cast<long>(static_cast<Vorbis*>(self)->_at); }

    const std::string& _bytes;
    // As the first page says. Where the library finds another number, nothing is heard.
    const size_t _channels;
    size_t _at = 0;
    OggVorbis_File _file = {};
    bool _opened = false;
    size_t _next = 0;
};

Samples read_wave(const std::string& bytes, int channels, int rate) {
    SDL_AudioSpec spec = {};
    uint8_t* data = nullptr;
    uint32_t length = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, &spec, &data, &length))
        return {};
    Samples samples;
    SDL_AudioCVT change = {};
    if (SDL_BuildAudioCVT(&change, spec.format, spec.channels, spec.freq, AUDIO_F32SYS, static_cast<uint8_t>(channels),
                          rate) >= 0) {
        std::vector<uint8_t> room(length * static_cast<size_t>(std::max(1, change.len_mult)));
        std::copy_n(data, length, room.data());
        change.buf = room.data();
        change.len = change.len_cvt = static_cast<int>(length);
        if (!change.needed || SDL_ConvertAudio(&change) == 0) {
            samples.resize(static_cast<size_t>(change.len_cvt) / sizeof(float));
            std::memcpy(samples.data(), room.data(), samples.size() * sizeof(float));
        }
    }
    SDL_FreeWAV(data);
    return samples;
}

}

Content::Content(Samples samples, int channels, int rate)
    : _samples(std::move(samples)),
      _channels(channels),
      _rate(rate),
      _frames(_samples.size() / static_cast<size_t>(channels)),
      _ready(true) {}

// The first page tells what it is, the last one how long.
bool Content::_read_vorbis_head() {
    constexpr size_t HEAD = 28, LAST = 14;
    if (_bytes.size() < 58 || !_bytes.starts_with("OggS") || _bytes.compare(HEAD, 7, "\x01vorbis") != 0)
        return false;
    const size_t last = _bytes.rfind("OggS");
    if (last + LAST > _bytes.size())
        return false;
    _channels = static_cast<uint8_t>(_bytes[HEAD + 11]);
    _rate = number<int32_t>(_bytes, HEAD + 12);
    const auto frames = number<int64_t>(_bytes, last + 6);
    _frames = frames > 0 ? static_cast<size_t>(frames) : 0;
    return (_channels == 1 || _channels == 2) && _rate >= 4000 && _rate <= 192000;
}

bool Content::_read_wave_head() {
    size_t block = 0;
    for (size_t at = 12; at + 8 <= _bytes.size();) {
        const size_t length = number<uint32_t>(_bytes, at + 4);
        // Of several the first counts, as for the library that decodes it.
        if (_rate == 0 && _bytes.compare(at, 4, "fmt ") == 0 && at + 24 <= _bytes.size()) {
            _channels = std::min<int>(2, number<uint16_t>(_bytes, at + 10));
            _rate = number<int32_t>(_bytes, at + 12);
            block = number<uint16_t>(_bytes, at + 20);
        }
        if (_bytes.compare(at, 4, "data") == 0)
            _frames = block > 0 ? std::min(length, _bytes.size() - at - 8) / block : 0;
        at += 8 + length + length % 2;
    }
    return _channels > 0 && _rate >= 4000 && _rate <= 192000;
}

void Content::_read() {
    _bytes = packaged::text(std::exchange(_path, {}));
    const bool is_wave = _bytes.starts_with("RIFF");
    if (!(is_wave ? _read_wave_head() : _read_vorbis_head()))
        _frames = 0;
    if (_frames > 0 && (is_wave || seconds() < SHORT))
        _decode();
}

void Content::_decode() {
    if (_bytes.starts_with("RIFF")) {
        _samples = read_wave(_bytes, _channels, _rate);
    } else {
        const auto channels = static_cast<size_t>(_channels);
        _samples.resize(_frames * channels);
        _samples.resize(Vorbis(_bytes, _channels).read(0, _samples.data(), _frames) * channels);
    }
    _bytes = {};
    _ready.store(true, std::memory_order_release);
}

std::unique_ptr<Source> Content::open() {
    {
        const std::lock_guard lock(_reading);
        if (!_path.empty())
            _read();
    }
    if (_frames == 0)
        return nullptr;
    if (ready())
        return std::make_unique<Whole>(_samples, _channels);
    return std::make_unique<Vorbis>(_bytes, _channels);
}

}
