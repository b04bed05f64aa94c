/*
 * Runs the repair as a talk with the server, one command at a time. A hold asks for radio_start,
 * the next profile brings the job, update then repeats radio_hold and sends radio_finish when the
 * time is up; letting go early leads to radio_cancel. _busy keeps further commands back until
 * update_profile or command_failed clears it, and wishes that come meanwhile wait in _wanted and
 * _cancel_waits.
 */
#include "Systems/Field/radio_repair.h"

#include <algorithm>

#include "Data/Models/radio_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/Crafting/craft_process.h"
#include "Systems/Crafting/hold_craft_button.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Seconds between two words to the server.
constexpr double WORD = 0.5;

}

radio_repair::radio_repair() {
    set_name("RadioRepair");
    set_gap(4);
    set_visible(false);
    set_updating(true);
    _button = add<hold_craft_button>("Удерживайте · Ремонтировать");
    _button->set_name("RepairTower");
    _button->set_least(0, 48);
    FieldTheme::primary(*_button);
    _button->hold_started.connect(this, &radio_repair::begin_hold);
    _button->hold_ended.connect(this, &radio_repair::end_hold);
    _meter = add<craft_process>();
    _meter->set_least(0, 50);
    _label = _meter->add(FieldTheme::label("", 14, FieldTheme::GOLD));
    _label->set_align(Align::center, Fill::center);
    _label->fill_parent();
}

void radio_repair::set_key(const std::string& caption) {
    _button->set_text(worded("Удерживайте [%s] · Ремонтировать", caption));
}

// The first tower of a running quest that he stands at and that is still silent.
std::string radio_repair::_found_tower() const {
    for (const Value& tower : radio_model::data()["towers"].items()) {
        const std::string_view id = tower["id"].view();
        if (radio_model::active(_profile, id) && radio_model::nearby(_profile, id) &&
            !_profile["radio"]["repaired"].contains(tower["id"]))
            return std::string(id);
    }
    return {};
}

void radio_repair::update_profile(const Value& profile, double now) {
    // Kept by value, since _job() refers into _profile, which is replaced below.
    const Value before = _job();
    const bool same_job = before.is_record() && before["id"] == profile["radio"]["job"]["id"];
    _profile = profile;
    _busy = false;
    // The bar never runs back.
    _now = same_job ? std::max(_now, now) : now;
    _tower = _found_tower();
    set_visible(!_tower.empty() && radio_model::cleared(profile) && profile["adventure"]["encounter"].is_null() &&
                profile["health"].whole() > 0);
    // Hiding the panel or losing a job that was there ends the hold. If the job is gone, end_hold
    // finds nothing to cancel and sends nothing.
    if (!visible() || (before.is_record() && !_job().is_record())) {
        _button->stop_hold();
        end_hold();
    }
    // A finish whose answer was lost is sent again only if the new profile still shows the job.
    if (_finish_lost && _job().is_record())
        _finish();
    _finish_lost = false;
    if (_cancel_waits)
        defer([this] { _cancel(); });
}

void radio_repair::begin_hold() {
    _wanted = true;
    _begin();
}

// The field asks for news all the time: whoever presses meanwhile begins a moment later.
void radio_repair::_begin() {
    // Called on each update, so a press that meets a busy or blocked panel keeps its wish until
    // the way is free or the button is let go.
    if (!_wanted || _held || _busy || _blocked || _tower.empty() || !radio_model::cleared(_profile))
        return;
    _wanted = false;
    _held = true;
    _finish_sent = _cancel_waits = false;
    _ask("radio_start", "tower_id", _tower);
}

void radio_repair::end_hold() {
    _wanted = false;
    // After a finish there is nothing to take back, so a release then sends no cancel.
    if (!std::exchange(_held, false) || _finish_sent)
        return;
    _cancel_waits = true;
    _cancel();
}

void radio_repair::_ask(const char* action, std::string_view key, const Value& value) {
    _busy = true;
    _next_word = Clock::now() + WORD;
    action_requested.emit(action, Value::record({{key, value}}));
}

void radio_repair::_cancel() {
    // The order matters: while busy, the test stops before the flag is cleared. Letting go before
    // radio_start is answered thus leaves the cancel waiting for the profile that brings the job.
    if (_busy || !std::exchange(_cancel_waits, false) || !_job().is_record())
        return;
    _ask("radio_cancel", "job_id", _job()["id"]);
}

void radio_repair::_finish() {
    _finish_sent = true;
    _held = false;
    _ask("radio_finish", "job_id", _job()["id"]);
}

void radio_repair::command_failed() {
    // Twenty seconds of holding shall not be lost with one answer.
    _finish_lost = _finish_sent && _busy;
    // Must come after _finish_lost has read it and before end_hold, which can then send its cancel
    // at once.
    _busy = false;
    _blocked = true;
    _button->stop_hold();
    end_hold();
}

std::string radio_repair::_caption(double progress) const {
    if (progress >= 0)
        return worded("РЕМОНТ · %d%%", cut(progress * 100));
    const std::string quest = radio_model::quest_id(_tower);
    int64_t repaired = 0, all = 0;
    for (const Value& tower : radio_model::data()["towers"].items())
        if (radio_model::quest_id(tower["id"].view()) == quest) {
            all++;
            // Adds 1 for a tower in the repaired list, otherwise 0.
            repaired += _profile["radio"]["repaired"].contains(tower["id"]);
        }
    return worded("Восстановлено %d / %d", repaired, all);
}

void radio_repair::update(double seconds) {
    _now += seconds;
    _begin();
    const bool works = _held && _job().is_record();
    const double start = _job()["start"].real(), end = _job()["end"].real();
    // With a start of 100, an end of 120 and the clock at 105 the bar stands at 0.25. The floor of
    // 0.01 prevents a division by zero for a job without length.
    const double progress = works ? std::clamp((_now - start) / std::max(0.01, end - start), 0.0, 1.0) : 0;
    _meter->set_working(works);
    _meter->set_progress(progress);
    _label->set_text(_caption(works ? progress : -1));
    if (!works || _busy || _finish_sent)
        return;
    if (_now >= end)
        _finish();
    else if (Clock::now() >= _next_word)
        _ask("radio_hold", "job_id", _job()["id"]);
}
