// Sounds put together from plain waves and noise, as Ogg Vorbis. A row:
//   seconds   how long it is
//   voices    [{wave, pitch, at, length, rise, volume, low, high, partials, times, gap, drift}, …], of which each needs
//             only `wave` and `length`:
//               wave      "sine", "square", "saw" or "noise"
//               pitch     [from, to] in Hz over its length
//               at        when it begins; rise: until it is loudest; then it dies away until `length`
//               low, high [from, to] in Hz: what lies above `low` or below `high` is taken away
//               partials  [[times the pitch, volume, share of the length], …]: bells, sheets and springs
//               times     how often it is heard, every `gap` seconds, each time with a `drift` of its pitch and volume
//   worn      0..1: how much it sounds like a small old loudspeaker
#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cmath>

#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Tools/Art/brush.h"

namespace {

constexpr int RATE = 44100;
constexpr double TURN = 6.283185307179586;

using Samples = std::vector<double>;

// From one value to another, evenly to the ear.
double glide(const Value& ends, double share, double otherwise) {
    if (!ends.is_list())
        return ends.real(otherwise);
    return ends[0].real() * std::pow(ends[1].real() / ends[0].real(), share);
}

// Takes away what lies above a pitch.
struct Muffler {
    double held = 0;

    double passed(double sample, double pitch) {
        held += (sample - held) * (1 - std::exp(-TURN * pitch / RATE));
        return held;
    }
};

double wave(const std::string& kind, double turns, Random& random) {
    const double place = turns - std::floor(turns);
    if (kind == "noise")
        return random.real(-1, 1);
    if (kind == "square")
        return place < 0.5 ? 0.7 : -0.7;
    if (kind == "saw")
        return 2 * place - 1;
    return std::sin(TURN * turns);
}

struct Partial {
    double pitch;
    double volume;
    double length;
};

std::vector<Partial> partials(const Value& voice) {
    std::vector<Partial> all;
    for (const Value& one : voice["partials"].items())
        all.push_back({one[0].real(1), one[1].real(1), one[2].real(1)});
    return all.empty() ? std::vector<Partial>{{1, 1, 1}} : all;
}

void add_once(Samples& samples, const Value& voice, double at, double drift, Random& random) {
    const std::string kind = voice["wave"].text();
    const double length = voice["length"].real(), rise = voice["rise"].real(0.002), volume = voice["volume"].real(1);
    const auto start = static_cast<size_t>(at * RATE);
    const auto count = std::min(static_cast<size_t>(length * RATE), samples.size() - std::min(start, samples.size()));
    for (const Partial& partial : partials(voice)) {
        Muffler muffler, booming;
        double turns = 0;
        for (size_t i = 0; i < count; i++) {
            const double seconds = static_cast<double>(i) / RATE, share = seconds / length;
            turns += glide(voice["pitch"], share, 440) * partial.pitch * drift / RATE;
            double sample = wave(kind, turns, random);
            if (voice.has("low"))
                sample = muffler.passed(sample, glide(voice["low"], share, 0));
            if (voice.has("high"))
                sample -= booming.passed(sample, glide(voice["high"], share, 0));
            const double dying = std::exp(-5 * share / partial.length) * std::min(1.0, (1 - share) * 20);
            samples[start + i] += sample * volume * partial.volume * std::min(1.0, seconds / rise) * dying;
        }
    }
}

// Little bass, little treble, and a step to the loudness, as from a device that was dropped often.
void wear(Samples& samples, double worn) {
    Muffler treble, bass;
    for (double& sample : samples) {
        double heard = treble.passed(sample, 4200);
        heard = std::tanh((heard - bass.passed(heard, 420)) * 2.4) * 0.8;
        sample = sample * (1 - worn) + std::round(heard * 48) / 48 * worn;
    }
}

void even_out(Samples& samples) {
    double loudest = 1e-9;
    for (const double sample : samples)
        loudest = std::max(loudest, std::abs(sample));
    for (double& sample : samples)
        sample *= 0.8 / loudest;
}

class Encoder {
public:
    Encoder() {
        vorbis_info_init(&_info);
        if (vorbis_encode_init_vbr(&_info, 1, RATE, 0.4f) != 0)
            throw Fault("the sound can't be written");
        vorbis_comment_init(&_comment);
        vorbis_analysis_init(&_state, &_info);
        vorbis_block_init(&_state, &_block);
        ogg_stream_init(&_stream, 1);
    }
    ~Encoder() {
        ogg_stream_clear(&_stream);
        vorbis_block_clear(&_block);
        vorbis_dsp_clear(&_state);
        vorbis_comment_clear(&_comment);
        vorbis_info_clear(&_info);
    }
    Encoder(const Encoder&) = delete;
    Encoder& operator=(const Encoder&) = delete;

    std::string encoded(const Samples& samples) {
        ogg_packet head, comment, code;
        vorbis_analysis_headerout(&_state, &_comment, &head, &comment, &code);
        for (ogg_packet* packet : {&head, &comment, &code})
            ogg_stream_packetin(&_stream, packet);
        _take_pages(ogg_stream_flush);
        constexpr size_t PIECE = 4096;
        for (size_t from = 0; from < samples.size(); from += PIECE) {
            const size_t count = std::min(PIECE, samples.size() - from);
            float* room = vorbis_analysis_buffer(&_state, PIECE)[0];
            std::transform(&samples[from], &samples[from] + count, room,
                           [](double sample) { return static_cast<float>(sample); });
            vorbis_analysis_wrote(&_state, static_cast<int>(count));
            _take_packets();
        }
        vorbis_analysis_wrote(&_state, 0);
        _take_packets();
        return std::move(_bytes);
    }

private:
    void _take_packets() {
        while (vorbis_analysis_blockout(&_state, &_block) == 1) {
            vorbis_analysis(&_block, nullptr);
            vorbis_bitrate_addblock(&_block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&_state, &packet);) {
                ogg_stream_packetin(&_stream, &packet);
                _take_pages(ogg_stream_pageout);
            }
        }
    }
    void _take_pages(int (*next)(ogg_stream_state*, ogg_page*)) {
        for (ogg_page page; next(&_stream, &page) != 0;) {
            _bytes.append(reinterpret_cast<const char*>(page.header), static_cast<size_t>(page.header_len));
            _bytes.append(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
        }
    }

    vorbis_info _info;
    vorbis_comment _comment;
    vorbis_dsp_state _state;
    vorbis_block _block;
    ogg_stream_state _stream;
    std::string _bytes;
};

std::string make_sound(const Value& row, Materials&) {
    Samples samples(static_cast<size_t>(row["seconds"].real(1) * RATE));
    Random random(1969);
    for (const Value& voice : row["voices"].items())
        for (int64_t i = 0; i < voice["times"].whole(1); i++) {
            const double drift = i == 0 ? 1 : 1 + random.real(-1, 1) * voice["drift"].real();
            add_once(samples, voice, voice["at"].real() + static_cast<double>(i) * voice["gap"].real(0.1) * drift,
                     drift, random);
        }
    even_out(samples);
    if (const double worn = row["worn"].real(); worn > 0) {
        wear(samples, worn);
        even_out(samples);
    }
    return Encoder().encoded(samples);
}

// {key: path} of all sounds of a table.
std::string make_manifest(const Value& row, Materials& materials) {
    Value all = Value::record();
    for (const Value& group : materials.json(row["of"].text()).items())
        if (group["brush"].view() == "sound")
            for (const Entry& sound : group["rows"].entries())
                all.set(sound.name(), text::replace(group["to"].text(), "%s", sound.name()));
    return json::write_sorted(all);
}

const Brush sound("sound", make_sound);
const Brush manifest("manifest", make_manifest);

}
