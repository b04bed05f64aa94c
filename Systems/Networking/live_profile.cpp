#include "Systems/Networking/live_profile.h"

#include "Data/Models/player_profile.h"
#include "Data/Models/profile_patch.h"

namespace {

constexpr std::string_view REFUSED = "The server sent a character that can't be used";

}

live_profile::Taken live_profile::take_answer(const Value& body, int edition) {
    const bool is_patch = body.has("profile_patch");
    const bool was_replaced = edition != _edition;
    // A patch was made against the profile that the other channel has replaced.
    if (was_replaced && (is_patch || is_older(body["profile"])))
        return Taken::overtaken;

    Value changed = Value::record();
    const Value fresh =
        is_patch ? profile_patch::apply(_value, _revision, body["profile_patch"], &changed) : body["profile"];
    _note_content(fresh);
    if (!player_profile::is_valid(fresh, _value, changed)) {
        player_profile::tell_fault(REFUSED, fresh, _value, changed);
        _revision.clear();
        _was_refused = true;
        return Taken::unsound;
    }
    _put(fresh, body["profile_revision"].text());
    return Taken::yes;
}

bool live_profile::take(const Value& profile) {
    _note_content(profile);
    if (!player_profile::is_valid(profile, _value)) {
        player_profile::tell_fault(REFUSED, profile, _value);
        _was_refused = true;
        return false;
    }
    _put(profile, {});
    return true;
}

bool live_profile::is_older(const Value& profile) const {
    return profile["travel"]["updated_at"].real() < _value["travel"]["updated_at"].real();
}

void live_profile::clear() {
    _put(Value::record(), {});
}

void live_profile::_put(Value profile, std::string revision) {
    _value = reuse(std::move(profile), _value);
    _revision = std::move(revision);
    _was_refused = false;
    _edition++;
}

void live_profile::_note_content(const Value& profile) {
    if (profile.is_record() && !profile.empty())
        _announced_content = Value::record(
            {{"content_version", profile["content_version"]}, {"content_client", profile["content_client"]}});
}
