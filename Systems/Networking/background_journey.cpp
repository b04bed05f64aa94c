#include "Systems/Networking/background_journey.h"

#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Device/phone.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Settings/runtime_settings.h"

namespace {

// Seconds between two hand-overs.
constexpr double SOONEST = 10;

bool wants_notifications() {
    return runtime_settings::setting("notifications").boolean();
}

}

void background_journey::assemble() {
    join_group(GROUP);
    _enabled = wants_notifications();
    runtime_settings::hear(this, runtime_settings::About::alerts, &background_journey::preferences_changed);
    auth->login_succeeded.connect(this, &background_journey::observe);
    auth->profile_updated.connect(this, [this](const Value& profile, int) { observe(profile); });
    auth->session_ended.connect(this, &background_journey::clear);
}

void background_journey::leave() {
    clear();
}

void background_journey::observe(const Value& profile) {
    Phone* const its = phone();
    if (!its)
        return;
    const Value travel = profile["travel"];
    if (!_enabled || travel["journey"].is_null())
        return clear();
    if (!its->can_notify() || auth->suspended() || Clock::now() < _next_retry)
        return;
    const std::string key = json::write_sorted(Value::list({travel["map_id"], travel["journey"]}));
    if (key == _route_key && its->watching())
        return;
    _route_key = key;
    _next_retry = Clock::now() + SOONEST;
    its->watch_journey(auth->base_url() + "/v1/background/poll", auth->token());
}

void background_journey::clear() {
    _route_key.clear();
    _next_retry = 0;
    if (phone())
        phone()->stop_watching();
}

bool background_journey::watching() const {
    return phone() && phone()->watching();
}

void background_journey::preferences_changed() {
    _enabled = wants_notifications();
    if (_enabled)
        observe(auth->profile());
    else
        clear();
}
