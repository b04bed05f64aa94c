/*
 * Turns profiles into what the player sees and hears of an anomaly. update_profile() hands the
 * state on to the radar, the capture bar, the particles and the hum, and tells of results that are
 * new. update() runs in between, passing the particles to the 3D view, tinting the screen,
 * clicking and counting down. assemble() has to run before the first visible update(), since it
 * makes the screen and the players used there.
 */
#include "Systems/Field/anomaly_view.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/anomaly_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/art.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Field/anomaly_capture.h"
#include "Systems/Field/anomaly_radar.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/field_hud.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Retro/View/retro_field.h"

namespace {

// Less of it nobody sees.
constexpr double UNSEEN = 0.02;
constexpr double SILENT = 0.01;
constexpr double MOST_CLICKS = 48;
constexpr double NOTE = 6;

Colour zone_colour(std::string_view shard) {
    const auto known = std::ranges::find(anomaly_model::SHARD_COLORS, shard, &anomaly_model::Tint::id);
    return known == anomaly_model::SHARD_COLORS.end() ? rgb(0x6cff8a) : known->colour;
}

}

anomaly_view::anomaly_view(field_activity host, field_hud& hud) : _host(std::move(host)) {
    set_name("AnomalyView");
    set_pointer(Pointer::ignores);
    set_updating(true);
    _radar = hud.hang<anomaly_radar>(field_hud::RADAR);
    _radar->set_visible(false);
    _bar = hud.hang<anomaly_capture>(field_hud::CAPTURE);
    _bar->pressed_capture.connect(this, [this](int64_t step, double at) { capture_requested.emit(step, at); });
}

void anomaly_view::assemble() {
    _screen = add<Shade>(Colour(), false);
    _screen->set_name("AnomalyScreen");
    _screen->set_pointer(Pointer::ignores);
    _screen->set_material(Material("anomaly_screen"));
    _screen->set_visible(false);
    _screen->fill_parent();
    // Several players, so that quick clicks can overlap; _click() takes them in turn.
    for (Player*& click : _clicks)
        click = add<Player>(Sound(), "SFX");
    _hums = add<Player>(Sound(), "Ambience");
    _hums->set_loops(true);
}

void anomaly_view::update_profile(const Value& profile, double now) {
    // Whoever is led out when it closes learns why.
    constexpr double MOMENT = 2;
    const bool was_inside = std::exchange(_inside, anomaly_model::inside(profile));
    // _own is still the previous profile's here, so this has to come before it is replaced. Left
    // at 99 with the end at 100, the player is told; left at 90, not.
    if (was_inside && !_inside && _own["expires_at"].real() < now + MOMENT)
        _tell(Value::record({{"kind", "expired"}}));
    _own = anomaly_model::state(profile);
    _now = now;
    _fx.configure(profile);
    _radar->set_visible(_inside);
    const std::string kind = _inside ? anomaly_model::kind_of(profile) : "";
    // The player for the hum is made in assemble(), and a profile may come before that.
    if (_hums)
        _hum(kind);
    if (!_inside) {
        // An empty record hides the bar.
        _bar->update_state({}, now, {});
        _dose = _psyche = 0;
        _title.clear();
        return;
    }
    _radar->update_state(profile, now, _host.scene.point);
    _bar->update_state(_own["capture"], now, zone_colour(_own["shard"]["color"].view()));
    _dose = _own["dose"].real();
    _psyche = profile["needs"]["psyche"].real();
    const int64_t told = _own["result"]["seq"].whole();
    // While _told is below 0 nothing is announced: a result from before the first profile inside
    // is only remembered. After that each number is told once.
    if (_told >= 0 && told > _told)
        _tell(_own["result"]);
    _told = std::max(_told, told);
    // Only after _tell(), which needs the place where the lost shard lay; this profile may already
    // hold the next one.
    if (_own.has("shard"))
        _shard_at = to_point(_own["shard"]["point"]);
}

void anomaly_view::_tell(const Value& result) {
    const std::string_view kind = result["kind"].view();
    if (kind == "step" || kind == "captured" || kind == "escaped")
        _bar->result(kind);
    if (kind == "captured" || kind == "escaped")
        _fx.result(kind, _shard_at);
    if (kind == "step") {
        _host.note("Шаг захвата пройден — следующий!", 3);
        field_sounds::play("capture_step", -8);
    } else if (kind == "captured") {
        _host.note(worded("Осколок захвачен: %s · +%d опыта",
                          item_catalog::peek(result["item_id"].view())["name"].text("Осколок"), result["xp"].whole()),
                   NOTE);
        field_sounds::play("capture_success", -4);
    } else if (kind == "escaped") {
        _host.note(result["reason"].view() == "timeout" ? "Не успели — осколок ускользнул. Ищите снова."
                                                        : "Осколок ускользнул и упал в другом месте — ищите снова.",
                   NOTE);
        field_sounds::play("capture_fail", -6);
    } else if (kind == "expired") {
        _host.note("Выброс стих — аномалия исчезла.", NOTE);
    }
}

void anomaly_view::update(double seconds) {
    // Runs on while the view is hidden, so the countdown is right when it shows again.
    _now += seconds;
    if (!visible_in_tree())
        return;
    _fx.update(seconds, _host.scene.point + _host.scene.visual_offset);
    _host.eyes.anomaly = _fx.scene();
    // Before the check for being inside, so that leaving also hides the tint and lets its values
    // sink.
    _tint(seconds);
    if (!_inside)
        return;
    _click(seconds);
    _count_down();
}

void anomaly_view::_tint(double seconds) {
    // A dose of 3 gives the full effect. Psyche counts from 20 to 100: 60 gives 0.5.
    const double dose = _inside ? std::clamp(_dose / 3, 0.0, 1.0) : 0;
    const double psyche = _inside ? std::clamp((_psyche - 20) / 80, 0.0, 1.0) : 0;
    _shown_dose += (dose - _shown_dose) * approach(3, seconds);
    _shown_psyche += (psyche - _shown_psyche) * approach(2, seconds);
    _screen->set_visible(_inside && std::max(_shown_dose, _shown_psyche) > UNSEEN);
    if (!_screen->visible())
        return;
    _screen->material().set("radiation", _shown_dose);
    _screen->material().set("psyche", _shown_psyche);
    redraw();
}

// At random moments, as decay is.
void anomaly_view::_click(double seconds) {
    const game_audio* audio = game_audio::current();
    if (_dose < SILENT || !audio)
        return;
    // Clicks per second: a dose of 1 gives 13.2, and from 3.9 on it stays at the most.
    const double rate = std::clamp(1.2 + 12 * _dose, 0.0, MOST_CLICKS);
    // The logarithm of a random share gives the uneven gaps of decay: at 13.2 a second a draw of
    // 0.5 means about 0.05 s. The lower bound keeps the logarithm finite. What is left over
    // carries on, so a long frame plays several clicks and the rate holds.
    for (_until_click -= seconds; _until_click <= 0;
         _until_click -= std::log(std::max(0.0001, _random.real())) / rate) {
        Player& click = *_clicks[_turn++ % _clicks.size()];
        click.set_sound(audio->stream(worded("geiger_%d", _random.whole(1, 3))));
        click.set_level(-14 + _random.real(-2, 1));
        click.set_pitch(_random.real(0.92, 1.1));
        click.play();
    }
}

void anomaly_view::_count_down() {
    const Value& rules = anomaly_model::rules();
    const double left = _own["expires_at"].real() - _now;
    // _heard is the present kind, set by _hum() even when there is no sound for it.
    const std::string name = rules["kinds"][_heard]["name"].text("Аномалия");
    _title = text::upper(name) + (left > 0 ? " · ВЫБРОС " + countdown_clock(left) : "");
    // Warns once for each anomaly, by its id, and only within the last warning_seconds.
    if (left <= 0 || left > rules["warning_seconds"].real() || _warned == _own["id"].view())
        return;
    _warned = _own["id"].text();
    // Whoever has only now come in has less time.
    constexpr double LATE = 20;
    // With 180 warning_seconds the three minutes are named while more than 160 are left; later the
    // text names no time.
    _host.note(left > rules["warning_seconds"].real() - LATE ? "Выброс стихает! Через 3 минуты аномалия исчезнет."
                                                             : "Выброс стихает! Аномалия вот-вот исчезнет.",
               NOTE);
    field_sounds::play("anomaly_warning", -6);
}

void anomaly_view::_hum(const std::string& kind) {
    constexpr double QUIET = -40, HEARD = -9, SILENCE = -60;
    // Profiles repeat the kind, and starting over each time would break the hum.
    if (kind == _heard)
        return;
    _heard = kind;
    // A fade-out still under way would otherwise stop the new hum at its end.
    _fade.stop();
    const game_audio* audio = game_audio::current();
    const auto level = [this](double decibels) { _hums->set_level(decibels); };
    if (kind.empty()) {
        // Starts from the present level, as the fade-in may not have finished.
        _fade = tween().slide(_hums->level(), SILENCE, 0.8, level).call([this] { _hums->stop(); });
        return;
    }
    _hums->stop();
    const Sound sound = audio ? audio->stream("anomaly_" + kind) : Sound();
    if (!sound)
        return;
    _hums->set_sound(sound);
    _hums->set_level(QUIET);
    _hums->play();
    _fade = tween().slide(QUIET, HEARD, 1.6, level);
}

Value anomaly_view::shard_object() const {
    const Value& shard = _own["shard"];
    // Nothing is offered while a capture runs, so it can't be begun twice from here.
    if (!_inside || shard.empty() || _own["capture"].is_record())
        return {};
    return Value::record(
        {{"id", "shard"}, {"kind", "shard"}, {"name", "Захватить осколок"}, {"point", shard["point"]}});
}
