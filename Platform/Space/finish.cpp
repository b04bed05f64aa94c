/*
 * Handles a finish through a state that its copies share, so a setter on one shows in all. An
 * empty finish has no state: setters then do nothing, and getters return a static empty value,
 * which keeps their references valid.
 */
#include "Platform/Space/finish.h"

#include <array>

#include "Platform/Canvas/known_parameters.h"
#include "Platform/Space/finish_state.h"

Finish::Finish(FinishLook look) : _state(std::make_shared<State>(std::move(look))) {}

// `State`'s own copy constructor takes look, values and marks along but leaves frame, kind, row
// and the sets of shadings at their defaults, since those belong to the finish that was drawn.
Finish Finish::copy() const {
    Finish other;
    if (_state)
        other._state = std::make_shared<State>(*_state);
    return other;
}

const FinishLook& Finish::look() const {
    static const FinishLook none;
    return _state ? _state->look : none;
}

// Replaces the whole look, shader name included; values and marks stay as they were.
void Finish::set_look(FinishLook look) {
    if (_state)
        _state->look = std::move(look);
}

void Finish::set_tint(const Colour& tint) {
    if (_state)
        _state->look.tint = tint;
}

void Finish::set_picture(const Picture& picture) {
    if (_state)
        _state->look.picture = picture;
}

void Finish::set_glow_energy(double energy) {
    if (_state)
        _state->look.glow_energy = energy;
}

void Finish::set(std::string_view name, std::span<const float> reals) {
    if (!_state)
        return;
    // The name is checked only while no reals are held under it, so setting a parameter again in
    // every frame skips the check.
    if (!_state->look.shader.empty() && !_state->values.reals(name))
        expect_parameter("Space/" + _state->look.shader, name);
    _state->values.set(name, reals);
}

void Finish::set(std::string_view name, double value) {
    set(name, std::array{static_cast<float>(value)});
}

void Finish::set(std::string_view name, Point value) {
    set(name, std::array{static_cast<float>(value.x), static_cast<float>(value.y)});
}

void Finish::set(std::string_view name, const Colour& value) {
    set(name, std::array{value.r, value.g, value.b, value.a});
}

void Finish::set(std::string_view name, const Picture& picture) {
    if (!_state)
        return;
    // Pictures are looked up apart from reals, so a name held only as reals is still checked here.
    if (!_state->look.shader.empty() && !_state->values.picture(name))
        expect_parameter("Space/" + _state->look.shader, name);
    _state->values.set(name, picture);
}

const ShaderValues& Finish::values() const {
    static const ShaderValues none;
    return _state ? _state->values : none;
}

const Value& Finish::mark(std::string_view name) const {
    static const Value none;
    return _state ? _state->marks[name] : none;
}

void Finish::set_mark(std::string_view name, Value value) {
    if (_state)
        _state->marks.set(name, std::move(value));
}
