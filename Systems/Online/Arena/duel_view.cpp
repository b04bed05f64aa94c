#include "Systems/Online/Arena/duel_view.h"

#include <algorithm>
#include <utility>

#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Device/keys.h"
#include "Platform/Scene/tree.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Field/pad.h"
#include "Systems/Field/view.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Networking/error_messages.h"
#include "Systems/Networking/social_service.h"
#include "Systems/Networking/social_snapshot.h"
#include "Systems/Online/Arena/duel_bar.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/event_toasts.h"

namespace {

constexpr int NUMBER = 28;
constexpr std::string_view INPUT = "duel_input";
// After so long the line is slow.
constexpr double SLOW = 3;
constexpr Colour HURT{1, 0.1f, 0.05f};

bool is_running(std::string_view phase) {
    return phase == "prepare" || phase == "field";
}

// In the words of the field, whose commands these are.
request_failure for_field(request_failure failure) {
    if (!failure.code.empty())
        failure.message = error_messages::travel(failure.code);
    return failure;
}

}

Value duel_view::section(const Value& snapshot) {
    const Value& duel = snapshot["duel"];
    return duel["profile"].is_record() && duel["phase"].view() != "intro" ? duel : Value();
}

duel_view::duel_view() : Layer(NUMBER) {
    set_name("DuelView");
    set_pointer(Pointer::takes);
    set_updating(true);
}

void duel_view::assemble() {
    join_group(GROUP);
    join_group(HEARS_FIRST);
    join_group(event_toasts::HOLDS);
    service->response.connect(this, &duel_view::_hear_response);
    service->failed.connect(this, &duel_view::_hear_failure);
    if (game_audio* audio = game_audio::current())
        audio->set_music("battle");
}

void duel_view::show(const Value& section) {
    _state = section;
    const std::string_view phase = section["phase"].view();
    const bool opens = !_field;
    if (opens)
        _open_field();
    _field->update_profile(section["profile"]);
    _field->hold_fire = phase == "prepare";
    _is_over = !is_running(phase);
    // What is over is looked at, and no more.
    _field->set_updating(!_is_over);
    if (_is_over) {
        if (_question)
            _question->set_visible(false);
        _field->let_go_of_controls();
        _field->stick->reset();
        _field->trigger->reset();
    }
    _give_up->set_enabled(!_is_over);
    _bar->show(section);
    _take_effects(opens);
}

void duel_view::_open_field() {
    auto field = make<view>();
    field->host = this;
    field->profile = _state["profile"];
    _field = add(std::move(field));
    _field->fill_parent();
    _field->travel_requested.connect(this, &duel_view::_send);
    auto* flash = add<Shade>(HURT, false);
    flash->set_pointer(Pointer::ignores);
    flash->set_opacity(0);
    flash->fill_parent();
    _flash = flash;
    _bar = add<duel_bar>();
    _bar->fill_parent();
    _give_up = add<soft_button>();
    _give_up->set_name("DuelSurrender");
    // The mouse turns the fighter's eyes.
    _give_up->set_text(key_bindings::enabled() ? "Esc · Сдаться" : "Сдаться");
    _give_up->anchor({{1, 0, 1, 0}, {-158, 14, -18, 62}});
    _give_up->pressed.connect(this, &duel_view::_surrender);
}

void duel_view::_take_effects(bool opens) {
    bool hits = false;
    for (const Value& effect : _state["effects"].items()) {
        if (effect["seq"].whole() <= _effect)
            continue;
        _effect = effect["seq"].whole();
        const bool at_him = effect["target"] == _state["self"], hurts = effect["damage"].real() > 0;
        if (hurts && at_him)
            _hurt_for = 0;
        hits |= !at_him && effect["actor"] == _state["self"] && (hurts || effect["blocked"].boolean());
    }
    // What happened before he looked is over.
    if (hits && !opens && _field->retro)
        _field->retro->confirm_hit();
}

// --- Commands of the field: one at a time, and each ends once.

void duel_view::_send(const std::string& action, const Value& payload) {
    _field->asked = ++_last_number;
    const std::string_view phase = _state["phase"].view();
    const bool is_early = phase == "prepare" && (action == "cordon_fire" || action == "cordon_throw");
    if (is_early || !is_running(phase))
        return _field->request_ended(action, _last_number, nullptr);
    _number = _last_number;
    _action = action;
    _sent_at = Clock::now();
    service->act(INPUT, social_snapshot::id_text(_state["id"]),
                 json::write(Value::record({{"action", action}, {"payload", payload}})));
}

void duel_view::_end(const request_failure* refusal) {
    if (const int number = std::exchange(_number, 0))
        _field->request_ended(_action, number, refusal);
}

void duel_view::_hear_response(const Value& response) {
    if (response["action"].view() != INPUT || !_field)
        return;
    // A fight that has ended meanwhile is told by the next look-up.
    if (const Value duel = section(response["social"]); duel["id"] == _state["id"])
        show(duel);
    _end(nullptr);
}

void duel_view::_hear_failure(const request_failure& failure) {
    if (!_field)
        return;
    const Value action = service->failing()["action"];
    if (action.view() != INPUT)
        return _field->show_error(failure.message);
    const request_failure refusal = for_field(failure);
    _end(&refusal);
}

bool duel_view::is_slow() const {
    return _number != 0 && Clock::now() > _sent_at + SLOW;
}

void duel_view::_surrender() {
    _field->let_go_of_controls();
    _field->stick->reset();
    _give_up->set_enabled(false);
    service->act("duel_surrender", social_snapshot::id_text(_state["id"]));
}

// --- Each frame

void duel_view::update(double seconds) {
    if (!_field)
        return;
    _field->back->set_visible(false);
    _field->interact->set_visible(false);
    _hurt_for += seconds;
    _flash->set_opacity(std::max(0.0, 0.16 - 0.65 * _hurt_for));
    _bar->tick(seconds);
}

// Nobody leaves by a key alone. But the field holds the mouse, so that only the key leads to the button.
bool duel_view::hear_first(const Event& event) {
    if (event.kind != Event::Kind::key_down || event.key != keys::ESCAPE || Popup::any_open())
        return false;
    if (_field && !_field->cancel_action() && !_is_over)
        _ask();
    return true;
}

void duel_view::_ask() {
    if (!_question) {
        _question = add<detail_dialog>();
        _question->ok->set_text("Сдаться");
        _question->cancel->set_text("В бой");
        _question->confirmed.connect(this, &duel_view::_surrender);
        concept_layout::text(*_question->body, "Бой идёт дальше, пока вы думаете.");
    }
    _question->popup("Сдаться?", 260, 460);
}
