/*
 * Ties the field's side activities, such as anomalies, fishing, the radio tower, ferries, guides
 * and code locks, to the server commands they cause. Profiles flow in through take and are handed
 * on to the views; the views' signals flow out through _commands, and a refusal comes back through
 * failed. The anomaly, fishing and tower views exist from the start, while dialogs are made when
 * first opened. The caller routes its input through press, hold_tower and cancel, whose answers
 * tell whether something here used it.
 */
#include "Systems/Field/field_activities.h"

#include <utility>

#include "Data/Models/campaign_model.h"
#include "Data/Models/pvp_model.h"
#include "Systems/Field/anomaly_capture.h"
#include "Systems/Field/anomaly_view.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/code_lock_view.h"
#include "Systems/Field/ferry_dialog.h"
#include "Systems/Field/field_commands.h"
#include "Systems/Field/field_hud.h"
#include "Systems/Field/fishing_view.h"
#include "Systems/Field/guide_dialog.h"
#include "Systems/Field/radio_repair.h"
#include "Systems/Field/view.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/Settings/key_bindings.h"

field_activities::field_activities(view& screen, field_commands& commands, field_hud& hud, field_activity host)
    : _screen(screen), _commands(commands) {
    // Put directly after the eyes among the screen's children, so the position depends on that
    // layer and not on how many others there are.
    _anomaly = screen.insert(host.eyes.index() + 1, make<anomaly_view>(host, hud));
    _anomaly->fill_parent();
    // A press that waits is the one that counts.
    _anomaly->capture_requested.connect(&screen, [this](int64_t step, double at) {
        if (!_commands.waits(field_commands::PRESS))
            _commands.ask(field_commands::PRESS, "cordon_press", Value::record({{"step", step}, {"at", at}}));
    });
    _fishing = screen.add<fishing_view>(host, hud);
    _fishing->action_requested.connect(&screen, [this](const std::string& action, const Value& payload) {
        // While a fishing command is under way further ones are dropped, not queued.
        if (!_commands.waits(field_commands::FISHING))
            _commands.ask(field_commands::FISHING, action, payload);
    });
    _tower = hud.hang<radio_repair>(field_hud::TOWER);
    _tower->action_requested.connect(&screen, [this](const std::string& action, const Value& payload) {
        // Asked without such a check; instead update blocks the tower as long as a radio command
        // waits.
        _commands.ask(field_commands::RADIO, action, payload);
    });
    show_keys();
}

// Has to run again after the bindings change, since the captions are copied into the views.
void field_activities::show_keys() {
    if (!key_bindings::enabled())
        return;
    const Value keys = key_bindings::read();
    const auto caption = [&keys](const char* action) {
        return key_bindings::caption(static_cast<int>(keys[action].whole()));
    };
    _anomaly->bar().set_key(caption("fire"));
    _fishing->set_key(caption("fire"));
    _tower->set_key(caption("interact"));
}

void field_activities::take(const Value& profile, double now, bool elsewhere) {
    // No window hides who begins to hunt him.
    const bool is_hunted = profile["adventure"]["encounter"]["phase"] == "field" || pvp_model::fights(profile, now);
    // Only the start of a hunt closes the windows. Whoever opens one again while still hunted
    // keeps it, because the next profile finds both values true.
    const bool was_hunted = std::exchange(_hunted, is_hunted);
    if (elsewhere || (_hunted && !was_hunted)) {
        close();
        _fishing->close_panel();
    }
    _anomaly->update_profile(profile, now);
    // Checked after the anomaly has taken the profile: once its bar is gone, a press still waiting
    // has nothing to count for.
    if (!_anomaly->bar().visible())
        _commands.drop({field_commands::PRESS});
    _fishing->update_profile(profile, now);
    _tower->update_profile(profile, now);
    if (_lock)
        _lock->update_profile(profile, now);
}

void field_activities::update(const Hands& hands) {
    _tower->set_blocked(hands.busy || _commands.waits(field_commands::RADIO));
    if (hands.full)
        _tower->end_hold();
}

// True if the object was taken up here. An unknown kind, or a door without a lock or with one
// already open, gives false and is left to the caller.
bool field_activities::open(const Value& object, const Value& profile, double now) {
    const std::string_view kind = object["kind"].view();
    if (kind == "fishing") {
        _fishing->open(object);
    } else if (kind == "ferry") {
        // Made and connected once, then used again; connecting at every opening would send one
        // command for each connection.
        if (!_ferry) {
            _ferry = _screen.add<ferry_dialog>();
            _ferry->sailed.connect(&_screen, [this](const std::string& boat) {
                _commands.ask(field_commands::FERRY, "cordon_ferry", Value::record({{"object", boat}}));
            });
        }
        _ferry->open(profile, object);
    } else if (kind == "guide") {
        if (!_guide) {
            _guide = _screen.add<guide_dialog>();
            _guide->ride.connect(&_screen, [this](const std::string& guide, const std::string& to) {
                _commands.ask(field_commands::GUIDE, "cordon_guide", Value::record({{"object", guide}, {"to", to}}));
            });
            _guide->talk.connect(&_screen, [this](const std::string& npc) { _screen.merchant_requested.emit(npc); });
        }
        _guide->open(profile, _screen.canvas->map_id, object);
    } else if (const std::string lock = object["code_lock"].text();
               kind == "door" && !lock.empty() && !campaign_model::lock_open(profile, lock)) {
        // Title and digits are those of one lock.
        if (_lock && _lock->lock_id() != lock)
            std::exchange(_lock, nullptr)->free_later();
        if (!_lock) {
            _lock = _screen.add<code_lock_view>(lock);
            _lock->submitted.connect(&_screen, [this](const std::string& code) {
                _commands.ask(field_commands::CODE, "cordon_code",
                              Value::record({{"object", _lock->object_id()}, {"code", code}}));
            });
        }
        _lock->open(profile, object, now);
    } else {
        return false;
    }
    return true;
}

Value field_activities::shard() const {
    return _anomaly->shard_object();
}

bool field_activities::chooses() const {
    return _fishing->chooses();
}

bool field_activities::waits_for_press() const {
    return _anomaly->bar().running() || _fishing->waits_for_press();
}

// The anomaly's bar goes first if both could use the press. Ask waits_for_press beforehand, as
// otherwise the press goes to the fishing view regardless.
void field_activities::press() {
    _anomaly->bar().running() ? _anomaly->bar().press_now() : _fishing->press_now();
}

// Tells whether the key was used here. Pressing without a visible tower gives false. A release is
// passed on even if the tower has vanished meanwhile, so no hold is left over, and it counts as
// used only if the tower was held.
bool field_activities::hold_tower(bool held) {
    if (!_tower->visible() && held)
        return false;
    const bool was_held = _tower->held();
    held ? _tower->begin_hold() : _tower->end_hold();
    return held || was_held;
}

bool field_activities::repairs() const {
    return _tower->visible();
}

bool field_activities::lively() const {
    return _anomaly->inside() || _fishing->wants_sync();
}

std::string field_activities::title() const {
    return _anomaly->title();
}

bool field_activities::covers_notes() const {
    return _anomaly->bar().running() || _fishing->reels();
}

// True only if the code lock has shown the message itself. A fishing refusal is shown in its view
// as well but still gives false.
bool field_activities::failed(const std::string& action, const request_failure& refusal) {
    const bool lost = refusal.kind == request_failure::Kind::lost;
    // Done for every action, not only those of the tower.
    _tower->command_failed();
    // Only a lost request is passed on to the bar; any other refusal of a press leaves it alone.
    if (action == "cordon_press" && lost)
        _anomaly->bar().press_lost();
    if (action == "cordon_code" && _lock && _lock->visible()) {
        _lock->show_error(refusal.message);
        return true;
    }
    if (action == "cordon_cast" || action == "cordon_groundbait" || action == "cordon_hook" || action == "cordon_reel")
        _fishing->show_error(refusal.message, lost);
    return false;
}

// Hides every open dialog, not just the first, and keeps them for the next opening. The fishing
// panel isn't among them; callers close it separately.
bool field_activities::close() {
    bool was_open = false;
    for (Popup* dialog : std::initializer_list<Popup*>{_lock, _ferry, _guide})
        if (dialog && dialog->visible()) {
            dialog->set_visible(false);
            was_open = true;
        }
    return was_open;
}

bool field_activities::cancel() {
    // One thing at a time: if a dialog was open, the fishing panel stays for the next call.
    if (close())
        return true;
    // Read before the panel closes, since closing may change the answer.
    const bool chose = _fishing->chooses();
    _fishing->close_panel();
    return chose;
}
