#include "Tools/Art/Brushes/sound/notes.h"

#include <fluidsynth.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "Platform/Core/format.h"
#include "Platform/Core/text.h"

namespace sound {

namespace {

constexpr std::string_view INSTRUMENTS = "sf3/FluidR3Mono_GM.sf3";
constexpr int DRUMS = 9;

struct Event {
    double at;
    int channel;
    int key;
    // 0 ends the note.
    int force;
};

// The library wants the file itself.
std::string file_of(std::string_view name, Materials& materials) {
    materials.text(name);
    return Materials::place(std::string(name));
}

double real(std::string_view text) {
    return std::strtod(std::string(text).c_str(), nullptr);
}

// "a2", "f#3", or a number.
int key_of(std::string_view name) {
    static constexpr std::string_view LETTERS = "c d ef g a b";
    const size_t letter = LETTERS.find(name.empty() ? '?' : name.front());
    if (letter == std::string_view::npos || name.front() == ' ')
        return static_cast<int>(real(name));
    const bool sharp = name.size() > 1 && name[1] == '#';
    return static_cast<int>(letter) + sharp + 12 * (name.back() - '0' + 1);
}

// The beat after the last note.
double add_notes(std::vector<Event>& events, const std::string& notes, int channel, double beat, double seconds,
                 Random& random) {
    double length = 1;
    int force = 80;
    for (const std::string_view word : text::split(notes, " ")) {
        if (word.empty())
            continue;
        if (word.front() == '^') {
            force = static_cast<int>(real(word.substr(1)));
            continue;
        }
        const size_t slash = word.find('/');
        if (slash != std::string_view::npos)
            length = real(word.substr(slash + 1));
        for (const std::string_view note : text::split(word.substr(0, slash), "+"))
            if (note != "-") {
                // Nobody plays like a clock.
                const double at = std::max(0.0, beat * seconds + random.real(-0.012, 0.012));
                const int struck = std::clamp(force + static_cast<int>(random.whole(-7, 7)), 1, 127);
                events.push_back({at, channel, key_of(note), struck});
                events.push_back({at + length * seconds * 0.97, channel, key_of(note), 0});
            }
        beat += length;
    }
    return beat;
}

}

Track music(const Value& score, double seconds, Materials& materials) {
    const double beat = 60 / score["tempo"].real(60);
    Random random(static_cast<uint64_t>(score["seed"].whole(5)));
    const std::unique_ptr<fluid_settings_t, void (*)(fluid_settings_t*)> settings(new_fluid_settings(),
                                                                                  delete_fluid_settings);
    fluid_settings_setnum(settings.get(), "synth.sample-rate", RATE);
    fluid_settings_setnum(settings.get(), "synth.gain", 0.6);
    fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
    fluid_settings_setnum(settings.get(), "synth.reverb.room-size", score["room"].real(0.7));
    fluid_settings_setnum(settings.get(), "synth.reverb.level", score["wet"].real(0.6));
    const std::unique_ptr<fluid_synth_t, void (*)(fluid_synth_t*)> synth(new_fluid_synth(settings.get()),
                                                                         delete_fluid_synth);
    if (fluid_synth_sfload(synth.get(), file_of(INSTRUMENTS, materials).c_str(), 1) < 0)
        throw Fault(worded("no instruments in %s", INSTRUMENTS));

    std::vector<Event> events;
    int next_channel = 0;
    for (const Value& part : score["parts"].items()) {
        const bool drums = part["instrument"].view() == "drums";
        const int channel = drums ? DRUMS : next_channel;
        next_channel += drums ? 0 : next_channel + 1 == DRUMS ? 2 : 1;
        fluid_synth_program_change(synth.get(), channel, static_cast<int>(part["instrument"].whole()));
        fluid_synth_cc(synth.get(), channel, 7, static_cast<int>(127 * part["volume"].real(0.8)));
        fluid_synth_cc(synth.get(), channel, 10, static_cast<int>(64 + 63 * part["side"].real()));
        fluid_synth_cc(synth.get(), channel, 91, static_cast<int>(127 * part["wet"].real(0.5)));
        double at = part["at"].real();
        for (int64_t i = 0; i < part["times"].whole(1); i++)
            at = add_notes(events, part["notes"].text(), channel, at, beat, random);
    }
    // An end before a beginning at the same moment.
    std::stable_sort(events.begin(), events.end(), [](const Event& a, const Event& b) {
        return a.at != b.at ? a.at < b.at : a.force == 0 && b.force > 0;
    });

    Track track = {Samples(static_cast<size_t>(seconds * RATE)), Samples(static_cast<size_t>(seconds * RATE))};
    size_t done = 0;
    const auto play_until = [&](size_t until) {
        until = std::min(until, track[0].size());
        if (until > done)
            fluid_synth_write_float(synth.get(), static_cast<int>(until - done), track[0].data(),
                                    static_cast<int>(done), 1, track[1].data(), static_cast<int>(done), 1);
        done = std::max(done, until);
    };
    for (const Event& event : events) {
        play_until(static_cast<size_t>(event.at * RATE));
        if (event.force > 0)
            fluid_synth_noteon(synth.get(), event.channel, event.key, event.force);
        else
            fluid_synth_noteoff(synth.get(), event.channel, event.key);
    }
    play_until(track[0].size());
    return track;
}

}
