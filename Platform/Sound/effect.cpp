#include "Platform/Sound/effect.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace sound_parts {

namespace {

constexpr double PI = 3.14159265358979323846;

float factor(double decibels) {
    return static_cast<float>(std::pow(10, decibels / 20));
}

size_t samples(double seconds) {
    return static_cast<size_t>(std::max(1.0, seconds * RATE));
}

// What went in, to be heard again later.
class Line {
public:
    explicit Line(size_t length) : _past(length) {}
    float at(size_t ago) const { return _past[_next >= ago ? _next - ago : _next + _past.size() - ago]; }
    void add(float sample) {
        _past[_next] = sample;
        if (++_next == _past.size())
            _next = 0;
    }
    void clear() { std::ranges::fill(_past, 0.f); }

private:
    std::vector<float> _past;
    size_t _next = 0;
};

class Limiter : public Effect {
public:
    void set(const effects::Settings& settings) override {
        _ceiling = factor(std::get<effects::Limiter>(settings).ceiling);
    }
    void run(Block& block) override {
        for (size_t i = 0; i < BLOCK; i++) {
            const float left = block.left[i], right = block.right[i];
            const float loudest = std::max(std::abs(left), std::abs(right));
            const float wanted = loudest > _ceiling ? _ceiling / loudest : 1;
            if (wanted <= _held) {
                _held = wanted;
                _hold = AHEAD + BLOCK;
            } else if (--_hold < 0) {
                _held += (wanted - _held) * RELEASE;
            }
            _gain += (_held - _gain) * (_held < _gain ? ATTACK : 1);
            block.left[i] = _left.at(AHEAD) * _gain;
            block.right[i] = _right.at(AHEAD) * _gain;
            _left.add(left);
            _right.add(right);
        }
    }
    void fall_silent() override {
        _left.clear();
        _right.clear();
        _held = _gain = 1;
    }

private:
    static constexpr int AHEAD = 144;
    // Near its goal after 3 ms; back after a fifth of a second.
    static constexpr float ATTACK = 0.04f;
    static constexpr float RELEASE = 0.0003f;
    float _ceiling = 1;
    float _held = 1;
    float _gain = 1;
    int _hold = 0;
    Line _left{AHEAD + 1};
    Line _right{AHEAD + 1};
};

class Filter : public Effect {
public:
    void set(const effects::Settings& settings) override {
        const auto& wanted = std::get<effects::Filter>(settings);
        _kind = wanted.kind;
        _goal = std::clamp(wanted.cutoff, 20.0, 0.45 * RATE);
        if (_cutoff == 0)
            _cutoff = _goal;
    }
    void run(Block& block) override {
        constexpr size_t STEP = 32;
        for (size_t from = 0; from < BLOCK; from += STEP) {
            _cutoff = std::abs(_goal / _cutoff - 1) < 1e-4 ? _goal : _cutoff * std::pow(_goal / _cutoff, 0.25);
            const auto g = static_cast<float>(std::tan(PI * _cutoff / RATE));
            _run(&block.left[from], STEP, g, _left);
            _run(&block.right[from], STEP, g, _right);
        }
    }
    void fall_silent() override { _left = _right = {}; }

private:
    struct Held {
        float band = 0;
        float low = 0;
    };
    // A filter of two poles that stays calm while its cutoff moves.
    void _run(float* block, size_t count, float g, Held& held) const {
        constexpr float K = 1.41421356f;
        const float a = 1 / (1 + g * (g + K));
        for (size_t i = 0; i < count; i++) {
            const float rest = block[i] - held.low;
            const float band = a * (held.band + g * rest);
            const float low = held.low + g * band;
            held.band = 2 * band - held.band;
            held.low = 2 * low - held.low;
            block[i] = _kind == effects::Filter::low_pass ? low : block[i] - K * band - low;
        }
        // Numbers that are next to nothing take a processor ten times as long.
        constexpr float NOTHING = 1e-15f;
        if (std::abs(held.band) < NOTHING && std::abs(held.low) < NOTHING)
            held = {};
    }

    effects::Filter::Kind _kind = effects::Filter::low_pass;
    double _goal = 0;
    double _cutoff = 0;
    Held _left;
    Held _right;
};

// Eight echoes a side, each duller every time, blurred by four more: Schroeder's way, with the lengths that Jezar
// tuned.
class Reverb : public Effect {
public:
    void set(const effects::Settings& settings) override {
        _settings = std::get<effects::Reverb>(settings);
        _delay = std::min(samples(_settings.delay), LONGEST);
    }
    void run(Block& block) override {
        Block wet;
        const auto feedback = static_cast<float>(_settings.feedback);
        const auto bass = static_cast<float>(1 - std::exp(-2 * PI * 1000 * _settings.high_pass / RATE));
        std::array<float, BLOCK> in;
        for (size_t i = 0; i < BLOCK; i++) {
            const float late = _before.at(_delay);
            _before.add((block.left[i] + block.right[i]) * 0.5f + late * feedback);
            _bass += (late - _bass) * bass;
            in[i] = (late - _bass) * 0.03f;
        }
        const auto again = static_cast<float>(0.7 + 0.28 * _settings.room);
        const auto dull = static_cast<float>(0.4 * _settings.damping);
        _run(_left_combs, in, wet.left, again, dull);
        _run(_right_combs, in, wet.right, again, dull);
        for (size_t i = 0; i < 4; i++) {
            _left_blurs[i].run(wet.left);
            _right_blurs[i].run(wet.right);
        }
        const auto dry = static_cast<float>(_settings.dry), wide = static_cast<float>(0.5 + _settings.spread / 2);
        const auto loud = static_cast<float>(3 * _settings.wet);
        for (size_t i = 0; i < BLOCK; i++) {
            const float left = wet.left[i], right = wet.right[i];
            block.left[i] = block.left[i] * dry + (left * wide + right * (1 - wide)) * loud;
            block.right[i] = block.right[i] * dry + (right * wide + left * (1 - wide)) * loud;
        }
    }
    void fall_silent() override {
        _before.clear();
        _bass = 0;
        for (auto* combs : {&_left_combs, &_right_combs})
            for (Comb& comb : *combs)
                comb = Comb(comb.past.size());
        for (auto* blurs : {&_left_blurs, &_right_blurs})
            for (Blur& blur : *blurs)
                blur = Blur(blur.past.size());
    }

private:
    struct Comb {
        explicit Comb(size_t length) : past(length) {}
        std::vector<float> past;
        size_t at = 0;
        float held = 0;
    };
    // Two at once: each sample waits for the one before it, and a processor has time for another in between.
    template <size_t Count>
    static void _run(std::array<Comb, Count>& combs, const std::array<float, BLOCK>& in, std::array<float, BLOCK>& out,
                     float again, float dull) {
        for (size_t pair = 0; pair < Count; pair += 2) {
            Comb &a = combs[pair], &b = combs[pair + 1];
            float held_a = a.held, held_b = b.held;
            for (size_t i = 0; i < BLOCK;) {
                const size_t end = std::min({size_t{BLOCK}, i + a.past.size() - a.at, i + b.past.size() - b.at});
                float *past_a = &a.past[a.at], *past_b = &b.past[b.at];
                a.at = (a.at + end - i) % a.past.size();
                b.at = (b.at + end - i) % b.past.size();
                for (; i < end; i++, past_a++, past_b++) {
                    held_a = *past_a * (1 - dull) + held_a * dull;
                    held_b = *past_b * (1 - dull) + held_b * dull;
                    out[i] += *past_a + *past_b;
                    *past_a = in[i] + held_a * again;
                    *past_b = in[i] + held_b * again;
                }
            }
            a.held = held_a;
            b.held = held_b;
        }
    }
    struct Blur {
        explicit Blur(size_t length) : past(length) {}
        void run(std::array<float, BLOCK>& block) {
            for (float& sample : block) {
                const float heard = past[at];
                past[at] = sample + heard * 0.5f;
                sample = heard - sample;
                if (++at == past.size())
                    at = 0;
            }
        }
        std::vector<float> past;
        size_t at = 0;
    };
    // Samples of 44.1 kHz; the right side's are a little longer.
    template <class Kind, size_t Count>
    static std::array<Kind, Count> _tuned(const std::array<int, Count>& lengths, int longer) {
        const auto one = [longer](int length) { return Kind(samples((length + longer) / 44100.0)); };
        return std::apply([&one](auto... length) { return std::array<Kind, Count>{one(length)...}; }, lengths);
    }
    static constexpr std::array<int, 8> COMBS = {1116, 1188, 1277, 1356, 1422, 1491, 1557, 1617};
    static constexpr std::array<int, 4> BLURS = {556, 441, 341, 225};
    static constexpr int LONGER = 23;
    static constexpr size_t LONGEST = RATE / 4;

    effects::Reverb _settings;
    Line _before{LONGEST + 1};
    size_t _delay = 1;
    float _bass = 0;
    std::array<Comb, 8> _left_combs = _tuned<Comb>(COMBS, 0);
    std::array<Comb, 8> _right_combs = _tuned<Comb>(COMBS, LONGER);
    std::array<Blur, 4> _left_blurs = _tuned<Blur>(BLURS, 0);
    std::array<Blur, 4> _right_blurs = _tuned<Blur>(BLURS, LONGER);
};

class Echoes : public Effect {
public:
    void set(const effects::Settings& settings) override { _settings = std::get<effects::Echoes>(settings); }
    void run(Block& block) override {
        const Tap first(_settings.first), second(_settings.second);
        const size_t again_after = std::min(samples(_settings.again_after), LONGEST);
        const float again = factor(_settings.again_level), dry = static_cast<float>(_settings.dry);
        const auto dull = static_cast<float>(1 - std::exp(-2 * PI * _settings.again_low_pass / RATE));
        for (size_t i = 0; i < BLOCK; i++) {
            const float in = (block.left[i] + block.right[i]) * 0.5f;
            const float one = _past.at(first.after), two = _past.at(second.after);
            _held += (_past.at(again_after) - _held) * dull;
            _past.add(in + _held * again);
            block.left[i] = block.left[i] * dry + one * first.left + two * second.left;
            block.right[i] = block.right[i] * dry + one * first.right + two * second.right;
        }
    }
    void fall_silent() override {
        _past.clear();
        _held = 0;
    }

private:
    static constexpr size_t LONGEST = RATE;
    struct Tap {
        explicit Tap(const effects::Echoes::Tap& tap)
            : after(std::min(samples(tap.after), LONGEST)),
              left(factor(tap.level) * static_cast<float>(std::min(1.0, 1 - tap.side))),
              right(factor(tap.level) * static_cast<float>(std::min(1.0, 1 + tap.side))) {}
        size_t after;
        float left;
        float right;
    };

    effects::Echoes _settings;
    Line _past{LONGEST + 1};
    float _held = 0;
};

}

std::unique_ptr<Effect> Effect::make(const effects::Settings& settings) {
    std::unique_ptr<Effect> made;
    if (std::holds_alternative<effects::Limiter>(settings))
        made = std::make_unique<Limiter>();
    else if (std::holds_alternative<effects::Filter>(settings))
        made = std::make_unique<Filter>();
    else if (std::holds_alternative<effects::Reverb>(settings))
        made = std::make_unique<Reverb>();
    else
        made = std::make_unique<Echoes>();
    made->set(settings);
    return made;
}

}
