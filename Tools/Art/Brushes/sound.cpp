// Sounds, put together from waves, noise, recordings and played notes, as Ogg Vorbis. A row:
//   seconds   how long it is
//   voices    [{…}, …]: what it is made of, see below
//   takes     how many there are, of the same row with other dice
//   vary      by how much takes differ in pitch, time and volume
//   loop      it joins its own beginning, and runs on for the 50 ms that players fade
//   wide      its noise differs left and right, and what has a `side` stands there
//   room      [size, damping] of the echo that all voices with `wet` share; both 0 to 1
//   drive     from 1 on: how hard it is pressed together
//   worn      0 to 1: how much it sounds like a small old loudspeaker
//   loud      of its loudest 400 ms, in LUFS
// A voice has a `length` and one source:
//   wave      "sine", "square", "saw", "pulse" or "noise", with its `pitch` in Hz; as `rough` as a throat, 0 to 1
//   recording a file, with a `cut` [from, length] in seconds, and `back` when it runs backwards; its `pitch` is a
//             factor. "%d" in its name stands for a number of the `order`, another one for each take and each time
//   score     see "notes.h"
// and then, as it needs them:
//   at        when it begins; without a `length` it sounds all the time
//   rise      seconds until it is loudest; then it dies away, or `holds` until its last `fall` seconds
//   volume    and how it `sways`: [times a second, how much, how much of the pitch that `low` lets through]
//   low, high what lies above `low` or below `high` is taken away
//   bands     [[Hz, sharpness, volume], …] are all that is left
//   partials  [[times the pitch, volume, share of the length], …]: bells, sheets and springs
//   times     how often it is heard, every `gap` seconds, each time with a `drift`; or `scatter`ed over the whole sound
//   wet, side how much of it echoes; where it stands, or [from, to] for each time anew
// A number that may glide is [from, to].
#include <algorithm>
#include <cmath>
#include <optional>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/text.h"
#include "Platform/Sound/effect.h"
#include "Tools/Art/Brushes/sound/notes.h"
#include "Tools/Art/Brushes/sound/ogg.h"
#include "Tools/Art/Brushes/sound/recording.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/recipes.h"
#include "Tools/Sounds/loudness.h"

namespace {

using namespace sound;

constexpr double SEAM = 0.05;
// In which a loop's steady voices fade into their beginning.
constexpr double JOIN = 1.5;

size_t samples_in(double seconds) {
    return static_cast<size_t>(std::max(0.0, seconds) * RATE);
}

// Nothing alive holds a tone: its cords tremble and stumble, and breath comes with them.
class Throat {
public:
    Throat(double rough, Random& random) : _rough(rough), _random(random), _pace(90, random), _strain(65, random) {}

    double next_pace() { return 1 + 0.16 * _rough * (_pace.next() - 0.5); }
    double passed(double wave, double turns) {
        _breath += 0.4 * (_random.real(-1, 1) - _breath);
        const double strain = _rough * _strain.next(), push = std::max(0.0, wave);
        // Every other push is a weak one.
        const double lost = std::fmod(turns, 2) >= 1 ? 0.7 * strain * push : 0;
        // Closed cords let no breath through: what hisses on between the pushes is heard beside the voice, not in it.
        return (wave - lost + 2.2 * _rough * _breath * push) * (1 - 0.7 * strain);
    }

private:
    double _rough;
    Random& _random;
    Wander _pace;
    Wander _strain;
    double _breath = 0;
};

// One voice, heard once.
class Voice {
public:
    Voice(const Value& row, double length, double drift, int64_t take, Random& random, Materials& materials)
        : _row(row), _length(length), _drift(drift), _take(take), _random(random), _materials(materials) {}

    Samples heard() {
        Samples samples = _row.has("recording") ? _recorded() : _waves();
        _tint(samples);
        _shape(samples);
        return samples;
    }

private:
    Samples _recorded() {
        const Value& order = _row["order"];
        const int64_t number = order[order.empty() ? 0 : _take % static_cast<int64_t>(order.size())].whole();
        const std::string name = text::replace(_row["recording"].text(), "%d", worded("%d", number));
        Samples all = recording(name, _materials);
        const double from = _row["cut"][0].real();
        const auto begin = all.begin() + static_cast<ptrdiff_t>(std::min(samples_in(from), all.size()));
        const auto left = static_cast<size_t>(all.end() - begin);
        Samples cut(begin, begin + static_cast<ptrdiff_t>(std::min(left, samples_in(_row["cut"][1].real(1000)))));
        if (_row["back"].boolean())
            std::reverse(cut.begin(), cut.end());
        cut = stretched(cut, _tinted(_row["pitch"], 1));
        float loudest = 1e-6f;
        for (const float sample : cut)
            loudest = std::max(loudest, std::abs(sample));
        for (float& sample : cut)
            sample /= loudest;
        if (_length > 0 && _row["holds"].boolean())
            return _repeated(cut);
        if (_length > 0)
            cut.resize(std::min(cut.size(), samples_in(_length)));
        return cut;
    }

    // As long as it is needed, in pieces that fade into each other and begin anywhere.
    Samples _repeated(const Samples& piece) {
        const size_t wanted = samples_in(_length), fade = std::min(samples_in(0.4), piece.size() / 3);
        Samples all(wanted + piece.size());
        for (size_t at = 0; at < wanted;) {
            const auto from = static_cast<size_t>(_random.real(0, 0.4) * static_cast<double>(piece.size()));
            const size_t count = piece.size() - from;
            for (size_t i = 0; i < count; i++) {
                const double in = std::min(1.0, static_cast<double>(i) / static_cast<double>(fade));
                const double out = std::min(1.0, static_cast<double>(count - i) / static_cast<double>(fade));
                all[at + i] += piece[from + i] * static_cast<float>(std::sqrt(in * out));
            }
            at += count - fade;
        }
        all.resize(wanted);
        return all;
    }

    Samples _waves() {
        Samples samples(samples_in(_length));
        const std::string kind = _row["wave"].text();
        const Glide pitch(_row["pitch"], 440);
        const bool steady = _row["holds"].boolean();
        Value partials = _row["partials"];
        if (partials.empty())
            partials = Value::list({Value::list({1, 1, 1})});
        for (const Value& partial : partials.items()) {
            const double times = partial[0].real(1), volume = partial[1].real(1), share = partial[2].real(1);
            double turns = _random.real();
            if (kind == "sine" && !steady)
                turns = 0;
            std::optional<Throat> throat;
            if (_row.has("rough"))
                throat.emplace(_row["rough"].real(), _random);
            for (size_t i = 0; i < samples.size(); i++) {
                const double place = static_cast<double>(i) / static_cast<double>(samples.size());
                turns += pitch.at(place) * times * _drift * (throat ? throat->next_pace() : 1) / RATE;
                const double dying = steady ? 1 : std::exp(-5 * place / share);
                const double wave = _wave(kind, turns - std::floor(turns));
                samples[i] += static_cast<float>((throat ? throat->passed(wave, turns) : wave) * volume * dying);
            }
        }
        return samples;
    }

    double _wave(const std::string& kind, double place) {
        if (kind == "noise")
            return _random.real(-1, 1);
        if (kind == "square")
            return place < 0.5 ? 0.7 : -0.7;
        if (kind == "saw")
            return 2 * place - 1;
        // Vocal cords: a short push, a long rest.
        if (kind == "pulse")
            return place < 0.3 ? std::sin(TURN / 2 * place / 0.3) - 0.2 : -0.2;
        return std::sin(TURN * place);
    }

    // What is larger sounds lower altogether.
    Glide _tinted(const Value& pitch, double otherwise) const {
        Glide glide(pitch, otherwise);
        glide.from *= _drift;
        glide.to *= _drift;
        return glide;
    }

    void _tint(Samples& samples) {
        if (_row.has("bands")) {
            Samples sum(samples.size());
            for (const Value& band : _row["bands"].items()) {
                Samples part = samples;
                filter(part, Filter::band, _tinted(band[0], 1000), band[1].real(4));
                for (size_t i = 0; i < sum.size(); i++)
                    sum[i] += part[i] * static_cast<float>(band[2].real(1));
            }
            samples = std::move(sum);
        }
        if (_row.has("high"))
            filter(samples, Filter::high, _tinted(_row["high"], 100));
        if (_row.has("sways"))
            _sway(samples);
        else if (_row.has("low"))
            filter(samples, Filter::low, _tinted(_row["low"], 1000));
    }

    // Wind: louder gusts are brighter, too.
    void _sway(Samples& samples) {
        Wander wander(_row["sways"][0].real(0.2), _random);
        const double much = _row["sways"][1].real(0.5), open = _row["sways"][2].real();
        const Glide low(_row["low"], 20000);
        // One filter leaves a hiss that no wind has.
        Filter first(Filter::low), second(Filter::low);
        for (size_t i = 0; i < samples.size(); i++) {
            const double gust = wander.next();
            if (i % 64 == 0) {
                const double share = static_cast<double>(i) / static_cast<double>(samples.size());
                const double pitch = low.at(share) * std::pow(2, 2 * open * (gust - 0.5));
                first.tune(pitch);
                second.tune(pitch);
            }
            samples[i] = second.passed(first.passed(samples[i])) * static_cast<float>(1 - much * (1 - gust));
        }
    }

    void _shape(Samples& samples) {
        const bool recorded = _row.has("recording"), steady = recorded || _row["holds"].boolean();
        const double rise = std::max(_row["rise"].real(recorded ? 0.001 : 0.002), 1e-4);
        const double all = static_cast<double>(samples.size()) / RATE;
        const double fall = std::max(_row["fall"].real(steady ? 0.02 : all / 20), 1e-4);
        for (size_t i = 0; i < samples.size(); i++) {
            const double at = static_cast<double>(i) / RATE;
            samples[i] *= static_cast<float>(std::min(1.0, at / rise) * std::min(1.0, (all - at) / fall));
        }
    }

    const Value& _row;
    double _length;
    double _drift;
    int64_t _take;
    Random& _random;
    Materials& _materials;
};

class Mix {
public:
    Mix(const Value& row, Materials& materials)
        : _row(row),
          _materials(materials),
          _loops(row["loop"].boolean()),
          _wide(row["wide"].boolean()),
          _take(row["take"].whole()),
          _length(samples_in(row["seconds"].real(1))),
          _random(1969 + static_cast<uint64_t>(_take)) {
        for (Track* track : {&_dry, &_wet})
            for (Samples& side : *track)
                side.resize(_length);
        // Takes differ from the first on, each voice in its own way.
        for (const Value& voice : row["voices"].items())
            _add(voice, _varied(), voice.has("at") ? std::abs(_varied() - 1) * 0.2 : 0, _varied());
    }

    Track whole() {
        if (_row.has("room"))
            _echo();
        return std::move(_dry);
    }

private:
    double _varied() { return _take == 0 ? 1 : 1 + _random.real(-1, 1) * _row["vary"].real(0.08); }

    void _add(const Value& voice, double pitch, double late, double volume) {
        if (voice.has("score"))
            return _place_score(voice);
        const double whole = static_cast<double>(_length) / RATE;
        const bool steady = !voice.has("length") && !voice.has("recording");
        const bool always = steady || (voice["holds"].boolean() && !voice.has("length"));
        if (always)
            return _add_steady(voice, volume);
        const int64_t groups = voice["scatter"].whole();
        for (int64_t group = 0; group < std::max<int64_t>(1, groups); group++) {
            // Never all at once.
            const double part = whole / static_cast<double>(std::max<int64_t>(1, groups));
            const double begin =
                groups > 0 ? (static_cast<double>(group) + _random.real()) * part : voice["at"].real() + late;
            _add_group(voice, begin, group, pitch, volume);
        }
    }

    void _add_group(const Value& voice, double begin, int64_t group, double pitch, double volume) {
        const double side = _side(voice);
        const auto drift = [&] { return 1 + _random.real(-1, 1) * voice["drift"].real(); };
        const double nature = group == 0 ? pitch : pitch * drift();
        const int64_t times = voice["times"].whole(1);
        for (int64_t i = 0; i < times; i++) {
            const double own = i == 0 ? 1 : drift();
            const double at = begin + static_cast<double>(i) * voice["gap"].real(0.1) * own;
            const int64_t take = _take + i + group * times;
            const Samples heard = Voice(voice, voice["length"].real(), own * nature, take, _random, _materials).heard();
            _place(heard, voice, samples_in(at), volume * own, side);
        }
    }

    double _side(const Value& voice) {
        const Value& side = voice["side"];
        return !_wide ? 0 : side.is_list() ? _random.real(side[0].real(), side[1].real()) : side.real();
    }

    // In a loop the end of a steady voice fades into its beginning.
    void _add_steady(const Value& voice, double volume) {
        const double whole = static_cast<double>(_length) / RATE, join = _loops ? std::min(JOIN, whole / 4) : 0;
        for (size_t channel = 0; channel < (_wide ? 2u : 1u); channel++) {
            Value row = voice;
            row.set("holds", true);
            Samples heard = Voice(row, whole + join, 1, _take, _random, _materials).heard();
            const size_t fade = samples_in(join);
            for (size_t i = 0; i < fade; i++) {
                const double share = static_cast<double>(i) / static_cast<double>(fade);
                const bool tone = voice["wave"].view() != "noise" && !voice.has("recording");
                const double in = tone ? share : std::sqrt(share), out = tone ? 1 - share : std::sqrt(1 - share);
                heard[i] = static_cast<float>(heard[i] * in + heard[std::min(heard.size() - 1, _length + i)] * out);
            }
            heard.resize(_length);
            _place(heard, voice, 0, volume, _wide ? (channel == 0 ? -1.0 : 1.0) : 0);
        }
    }

    void _place_score(const Value& voice) {
        const double whole = static_cast<double>(_length) / RATE;
        // What still sounds at the end of a loop sounds on at its beginning.
        const Track track = music(voice["score"], whole + (_loops ? 6 : 0), _materials);
        for (size_t channel = 0; channel < 2; channel++)
            for (size_t i = 0; i < track[channel].size(); i++)
                _dry[channel][i % _length] += track[channel][i] * static_cast<float>(voice["volume"].real(1));
    }

    void _place(const Samples& heard, const Value& voice, size_t at, double volume, double side) {
        volume *= voice["volume"].real(1);
        const double wet = voice["wet"].real();
        const double gains[] = {std::sqrt(1 - side), std::sqrt(1 + side)};
        for (size_t i = 0; i < heard.size(); i++) {
            const size_t place = _loops ? (at + i) % _length : at + i;
            if (place >= _length)
                break;
            for (size_t channel = 0; channel < 2; channel++) {
                const auto sample = static_cast<float>(heard[i] * volume * gains[channel]);
                _dry[channel][place] += sample * static_cast<float>(1 - wet);
                _wet[channel][place] += sample * static_cast<float>(wet);
            }
        }
    }

    // A loop goes round twice, so that its beginning still hears the end.
    void _echo() {
        using namespace sound_parts;
        const auto reverb = Effect::make(effects::Reverb{.room = _row["room"][0].real(0.8),
                                                         .damping = _row["room"][1].real(0.5),
                                                         .wet = 0.9,
                                                         .dry = 0,
                                                         .delay = 0.02,
                                                         .feedback = 0});
        for (int round = _loops ? 0 : 1; round < 2; round++)
            for (size_t from = 0; from < _length; from += BLOCK) {
                Block block;
                const size_t count = std::min<size_t>(BLOCK, _length - from);
                std::copy_n(&_wet[0][from], count, block.left.begin());
                std::copy_n(&_wet[1][from], count, block.right.begin());
                reverb->run(block);
                for (size_t i = 0; i < count && round == 1; i++) {
                    _dry[0][from + i] += block.left[i] + _wet[0][from + i] * 0.2f;
                    _dry[1][from + i] += block.right[i] + _wet[1][from + i] * 0.2f;
                }
            }
    }

    const Value& _row;
    Materials& _materials;
    bool _loops;
    bool _wide;
    int64_t _take;
    size_t _length;
    Random _random;
    Track _dry;
    Track _wet;
};

// Little bass, little treble, and a step to the loudness, as from a device that was dropped often.
void wear(Samples& samples, double worn) {
    Samples heard = samples;
    filter(heard, Filter::low, Glide(4200, 4200));
    filter(heard, Filter::high, Glide(420, 420));
    for (size_t i = 0; i < samples.size(); i++) {
        const double pressed = std::round(std::tanh(heard[i] * 2.4) * 0.8 * 48) / 48;
        samples[i] = static_cast<float>(samples[i] * (1 - worn) + pressed * worn);
    }
}

float loudest_sample(const Track& track) {
    float most = 1e-9f;
    for (const Samples& side : track)
        for (const float sample : side)
            most = std::max(most, std::abs(sample));
    return most;
}

void scale(Track& track, double factor) {
    for (Samples& side : track)
        for (float& sample : side)
            sample *= static_cast<float>(factor);
}

double loudness_of(const Track& track) {
    Samples both(2 * track[0].size());
    for (size_t i = 0; i < both.size(); i++)
        both[i] = track[i % 2][i / 2];
    return loudness(both.data(), track[0].size(), 2, RATE);
}

// What rises above the knee is bent, so that nothing reaches further than `highest`.
void round_peaks(Track& track, double highest) {
    const double knee = highest / 2, rest = highest - knee;
    for (Samples& side : track)
        for (float& sample : side)
            if (const double size = std::abs(sample); size > knee)
                sample = static_cast<float>(std::copysign(knee + rest * std::tanh((size - knee) / rest), sample));
}

// As loud as wanted, or as near to it as its peaks allow. A lone bird doesn't keep a whole village soft.
void even_out(Track& track, double wanted) {
    constexpr double HIGHEST = 0.8;
    constexpr int ROUNDS = 4;
    for (int i = 0; i < ROUNDS && track[0].size() > samples_in(11); i++) {
        scale(track, std::pow(10, (wanted - loudness_of(track)) / 20));
        round_peaks(track, HIGHEST);
    }
    scale(track, std::min(HIGHEST / loudest_sample(track), std::pow(10, (wanted - loudness_of(track)) / 20)));
}

// What never swings only pushes the loudspeaker aside.
void center(Track& track, bool loops) {
    for (Samples& side : track) {
        if (!loops) {
            filter(side, Filter::high, Glide(25, 25));
            continue;
        }
        double sum = 0;
        for (const float sample : side)
            sum += sample;
        for (float& sample : side)
            sample -= static_cast<float>(sum / static_cast<double>(side.size()));
    }
}

void finish(Track& track, const Value& row) {
    scale(track, 0.8 / loudest_sample(track));
    if (const double drive = row["drive"].real(); drive > 0)
        for (Samples& side : track)
            for (float& sample : side)
                sample = static_cast<float>(std::tanh(sample * drive));
    if (const double worn = row["worn"].real(); worn > 0)
        for (Samples& side : track)
            wear(side, worn);
    center(track, row["loop"].boolean());
    if (row["loop"].boolean()) {
        for (Samples& side : track)
            side.insert(side.end(), side.begin(), side.begin() + static_cast<ptrdiff_t>(samples_in(SEAM)));
    } else {
        // Echoes outlive any end that a row gives them.
        const size_t fade = std::min(track[0].size() / 5, samples_in(0.5));
        for (Samples& side : track)
            for (size_t i = 0; i < fade; i++)
                side[side.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
    }
    even_out(track, row["loud"].real(-16));
}

std::string make_sound(const Value& row, Materials& materials) {
    Track track = Mix(row, materials).whole();
    finish(track, row);
    return ogg(track);
}

// {key: path} of all sounds of some tables.
std::string make_manifest(const Value& row, Materials& materials) {
    Value all = Value::record();
    for (const Value& table : row["of"].items())
        for (const Recipe& recipe : recipes_in(table.text())) {
            materials.json(table.text());
            const size_t name = recipe.path.rfind('/') + 1;
            if (recipe.brush == "sound")
                all.set(recipe.path.substr(name, recipe.path.rfind('.') - name), recipe.path);
        }
    return json::write_sorted(all);
}

const Brush sound_brush("sound", make_sound);
const Brush manifest("manifest", make_manifest);

}
