#include "Server/Frame/characters.h"

#include <algorithm>

#include "Data/Models/character_stats.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/profile_patch.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Server/Frame/passing_time.h"

namespace {

// A client that lost an answer holds the one before.
constexpr size_t MOST_GIVEN = 4;

// The keys that differ between two profiles, as a set.
Value changes(const Value& before, const Value& after) {
    Value changed = Value::record();
    for (const Entry& section : after.entries())
        if (!before.has(section.name()) || before[section.name()] != section.value)
            changed.set(section.name(), true);
    for (const Entry& section : before.entries())
        if (!after.has(section.name()))
            changed.set(section.name(), true);
    return changed;
}

}

characters::characters(store& kept) : _kept(kept), _run(random_hex(4)) {}

character* characters::find(int64_t account, std::string_view world) {
    const Value row = _kept.row(
        "SELECT id, account, world, state FROM characters WHERE account = ? AND world = ? ORDER BY played_at DESC",
        {account, world});
    return row.is_null() ? nullptr : _read(row);
}

character* characters::_read(const Value& row) {
    const std::string id = row["id"].text();
    const auto known = _present.find(id);
    if (known != _present.end())
        return &known->second;
    character who;
    who.id = id;
    who.account = row["account"].whole();
    who.world = row["world"].text();
    who.state = json::read(row["state"].view()).value_or(Value::record());
    who.profile = Value::record();
    for (const Value& section : _kept.rows("SELECT name, value FROM sections WHERE character = ? ORDER BY rowid", {id}).items())
        who.profile.set(section["name"].view(), json::read(section["value"].view()).value_or(Value()));
    character& present = _present[id] = std::move(who);
    _give(present);
    return &present;
}

character& characters::make(int64_t account, std::string_view world, std::string_view name, double now) {
    character who;
    who.id = random_hex(8);
    who.account = account;
    who.world = world;
    _kept.change("INSERT INTO characters (id, account, world, name_key, played_at) VALUES (?, ?, ?, ?, ?)",
                 {who.id, account, world, text::lower(name), now});
    character& present = _present[who.id] = std::move(who);
    put(present, starter_profile::make(present.id, name, now));
    return present;
}

bool characters::is_name_taken(std::string_view world, std::string_view name) {
    return !_kept.row("SELECT id FROM characters WHERE world = ? AND name_key = ?", {world, text::lower(name)}).is_null();
}

Value characters::present(character& who, double now) {
    who.used_at = now;
    Value profile = who.profile;
    pass_time(profile, std::max(now, profile["travel"]["updated_at"].real()));
    return profile;
}

bool characters::put(character& who, Value profile) {
    character_stats::refresh(profile);
    const Value changed = changes(who.profile, profile);
    if (changed.empty())
        return true;
    const std::string_view fault = player_profile::fault(profile, who.profile, who.profile.empty() ? Value() : changed);
    if (!fault.empty()) {
        tell("A profile was about to leave with unsound \"" + std::string(fault) + "\".");
        return false;
    }
    for (const Entry& section : changed.entries()) {
        if (profile.has(section.name()))
            _kept.change("INSERT INTO sections (character, name, value) VALUES (?, ?, ?) "
                         "ON CONFLICT (character, name) DO UPDATE SET value = excluded.value",
                         {who.id, section.key, json::write(profile[section.name()])});
        else
            _kept.change("DELETE FROM sections WHERE character = ? AND name = ?", {who.id, section.key});
    }
    who.profile = std::move(profile);
    _give(who);
    return true;
}

void characters::put_state(character& who, std::string_view area, Value state) {
    who.state.set(area, std::move(state));
    _kept.change("UPDATE characters SET state = ? WHERE id = ?", {json::write(who.state), who.id});
}

void characters::_give(character& who) {
    who.given.push_back({_run + "-" + std::to_string(++_revision), who.profile});
    if (who.given.size() > MOST_GIVEN)
        who.given.pop_front();
}

Value characters::shown(const character& who, std::string_view revision) {
    const character::Given& present = who.given.back();
    const auto held = std::ranges::find(who.given, revision, &character::Given::revision);
    if (held == who.given.end())
        return Value::record({{"profile", present.profile}, {"profile_revision", present.revision}});
    return Value::record({{"profile_patch", profile_patch::difference(held->profile, present.profile, revision)},
                          {"profile_revision", present.revision}});
}

void characters::forget_idle(double before) {
    std::erase_if(_present, [&](const auto& entry) { return entry.second.used_at < before; });
}
