#include "Server/Frame/characters.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Data/Models/character_stats.h"
#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/points.h"
#include "Data/Models/starter_profile.h"
#include "Platform/Core/json.h"
#include "Platform/Core/log.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Server/Field/moment.h"
#include "Server/Frame/passing_time.h"
#include "Server/Frame/up_to_date.h"
#include "Server/Travel/whereabouts.h"

namespace {

// Of a name that gets a number: both together are a name again.
constexpr size_t LONGEST_BASE = 17;

// What is long and seldom changes has a row of its own beside its section, which changes with every step.
struct Apart {
    std::string_view section;
    std::string_view key;
    std::string_view row;
};
constexpr Apart APART[] = {
    {"travel", "explored", "travel/explored"},
    {"adventure", "areas", "adventure/areas"},
    {"adventure", "container_areas", "adventure/container_areas"},
};

// What the store keeps of a section in its own row.
Value own_row(std::string_view name, Value section) {
    for (const Apart& part : APART)
        if (part.section == name)
            section.remove(part.key);
    // Fights and all that live in the room follow from what `run` keeps of them: they are told anew.
    if (name == "adventure" && section["encounter"]["phase"].view() == "field")
        section.set("encounter", {});
    if (name == "travel") {
        section.remove({"cordon", "population"});
        // Shots are seen for a second. When the server has started again, nobody looks for them.
        section.remove({"cordon", "shot_traces"});
    }
    return section;
}

// The keys that differ between two profiles, as a set.
Value changes(const Value& before, const Value& after) {
    Value changed = Value::record();
    const auto older = before.entries();
    const Entry* next = older.begin();
    for (const Entry& section : after.entries()) {
        // Most sections stand where they stood, and are what they were.
        const Entry* there = next == older.end() ? nullptr : next++;
        if (there && same(there->value, section.value) && there->name() == section.name())
            continue;
        if (!before.has(section.name()) || before[section.name()] != section.value)
            changed.set(section.name(), true);
    }
    for (const Entry& section : before.entries())
        if (!after.has(section.name()))
            changed.set(section.name(), true);
    return changed;
}

// What follows from the rest of a changed profile is made anew. Gives what differs; null when the client would refuse
// it.
Value finish(const Value& before, Value& profile) {
    character_stats::refresh(profile);
    Value changed = changes(before, profile);
    if (changed.empty())
        return changed;
    const Value due = before.empty() ? Value() : changed;
    if (player_profile::is_valid(profile, before, due))
        return changed;
    player_profile::tell_fault("A change was undone that no client would have taken", profile, before, due);
    return {};
}

}

const std::string& characters::played(int64_t account, std::string_view world) {
    std::string& id = _played[{account, std::string(world)}];
    if (id.empty())
        id = _kept
                 .row("SELECT id FROM characters WHERE account = ? AND world = ? ORDER BY played_at DESC",
                      {account, world})["id"]
                 .text();
    return id;
}

character* characters::find(int64_t account, std::string_view world) {
    const std::string& id = played(account, world);
    return id.empty() ? nullptr : by_id(id);
}

character* characters::by_id(std::string_view id) {
    if (const auto known = _present.find(std::string(id)); known != _present.end())
        return &known->second;
    const Value row = _kept.row("SELECT id, account, world, state FROM characters WHERE id = ?", {id});
    return row.is_null() ? nullptr : _read(row);
}

character* characters::second(const character& who) {
    const Value row =
        _kept.row("SELECT id, account, world, state FROM characters WHERE account = ? AND world = ? AND id <> ?",
                  {who.account, who.world, who.id});
    return row.is_null() ? nullptr : _read(row);
}

Value characters::section(std::string_view id, std::string_view name) {
    const auto known = _present.find(std::string(id));
    if (known != _present.end())
        return known->second.profile[name];
    const Value row = _kept.row("SELECT value FROM sections WHERE character = ? AND name = ?", {id, name});
    return json::read(row["value"].view()).value_or(Value());
}

double characters::reset_at(const character& who) {
    return _kept.row("SELECT reset_at FROM characters WHERE id = ?", {who.id})["reset_at"].real();
}

double characters::latest() {
    return _kept.row("SELECT max(json_extract(value, '$.updated_at')) AS at FROM sections WHERE name = 'travel'")["at"]
        .real();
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
    Value stored = Value::record();
    for (const Value& section :
         _kept.rows("SELECT name, value FROM sections WHERE character = ? ORDER BY rowid", {id}).items())
        stored.set(section["name"].view(), json::read(section["value"].view()).value_or(Value()));
    for (const Apart& part : APART)
        if (stored.has(part.row)) {
            stored.set({part.section, part.key}, stored[part.row]);
            stored.remove(part.row);
        }
    who.profile = stored;
    // Nobody has one before his first steps.
    const Value field = _kept.row("SELECT run FROM fields WHERE character = ?", {id});
    who.run = field_run::from_text(field["run"].text("{}"));
    bring_up_to_date(stored);
    // In an anomaly the run still holds the place that he came from.
    const Value& travel = stored["travel"];
    if (!who.run.enemies.empty() && who.run.map == travel["map_id"].view() &&
        who.run.room == travel["cordon"]["room"].view()) {
        field_moment moment{stored, who.run};
        field::show_population(moment);
    }
    character& present = _present[id] = std::move(who);
    // What has changed is written down at once: a thing that has moved between two sections must never lie in both.
    _take_over(present, stored, changes(present.profile, stored));
    return &present;
}

character* characters::make(int64_t account, std::string_view world, std::string_view name, double now,
                            double played_at, const std::string& id,
                            const std::function<void(Value& profile)>& change) {
    character who;
    who.id = id.empty() ? random_hex(8) : id;
    who.account = account;
    who.world = world;
    Value profile = starter_profile::make(who.id, name, now);
    stand_apart(profile, world);
    if (change)
        change(profile);
    const Value changed = finish(who.profile, profile);
    if (changed.is_null())
        return nullptr;
    _kept.change("INSERT INTO characters (id, account, world, name_key, played_at) VALUES (?, ?, ?, ?, ?)",
                 {who.id, account ? Value(account) : Value(), world, text::lower(name), played_at});
    _played.clear();
    character& present = _present[who.id] = std::move(who);
    _take_over(present, std::move(profile), changed);
    return &present;
}

void characters::stand_apart(Value& profile, std::string_view world) const {
    // In a small room they move closer together.
    constexpr double STEPS[] = {80, 40}, TOUCHING = 50;
    constexpr int PLACES = 20;
    const Point start = geometry::position(profile);
    const Value &map = profile["travel"]["map_id"], &room = profile["travel"]["cordon"]["room"];
    const auto is_taken = [&](Point place) {
        return std::ranges::any_of(_present, [&](const auto& entry) {
            const character& other = entry.second;
            const Value& there = other.profile["travel"];
            return other.world == world && other.profile["id"] != profile["id"] && there["map_id"] == map &&
                   there["cordon"]["room"] == room && geometry::position(other.profile).distance(place) < TOUCHING;
        });
    };
    // Not behind a counter or a fence.
    const auto is_open = [&](Point place) {
        const Point way = place - start;
        return std::ranges::all_of(std::array{0.25, 0.5, 0.75, 1.0}, [&](double part) {
            return geometry::clear(start + way * part, room.view(), map.view());
        });
    };
    for (const double step : STEPS)
        for (int i = 0; i < PLACES; i++) {
            const Point place = start + Point{-step * std::sqrt(i), 0}.turned(2.4 * i);
            if (!is_taken(place) && is_open(place))
                return whereabouts::move(profile, place);
        }
}

bool characters::is_name_taken(std::string_view world, std::string_view name) {
    return !_kept.row("SELECT id FROM characters WHERE world = ? AND name_key = ?", {world, text::lower(name)})
                .is_null();
}

std::string characters::free_name(std::string_view world, std::string_view name) {
    std::string free(name);
    for (int number = 2; is_name_taken(world, free); number++)
        free = std::string(text::first(name, LONGEST_BASE)) + "-" + std::to_string(number);
    return free;
}

Value characters::present(character& who, double now) {
    who.used_at = now;
    Value profile = who.profile;
    pass_time(profile, std::max(now, profile["travel"]["updated_at"].real()));
    return profile;
}

bool characters::put(character& who, Value profile) {
    return put_all({{who, std::move(profile)}});
}

bool characters::put_all(std::vector<changed_character> all) {
    std::vector<Value> changed;
    for (changed_character& one : all) {
        changed.push_back(finish(one.who.profile, one.profile));
        if (changed.back().is_null())
            return false;
    }
    for (size_t i = 0; i < all.size(); i++)
        if (!changed[i].empty() || !all[i].who.fighters.empty())
            _take_over(all[i].who, std::move(all[i].profile), changed[i]);
    return true;
}

void characters::_take_over(character& who, Value profile, const Value& changed) {
    for (const Entry& section : changed.entries()) {
        const Value &before = who.profile[section.name()], &after = profile[section.name()];
        for (const Apart& part : APART)
            if (part.section == section.name() && after[part.key] != before[part.key])
                after.has(part.key) ? _write(who.id, part.row, after[part.key]) : _remove(who.id, part.row);
        if (!profile.has(section.name()))
            _remove(who.id, section.name());
        else if (const Value row = own_row(section.name(), after);
                 // Where time has passed nothing need be compared.
                 after["updated_at"] != before["updated_at"] || !who.profile.has(section.name()) ||
                 row != own_row(section.name(), before))
            _write(who.id, section.name(), row);
    }
    who.profile = std::move(profile);
    Value shown = who.profile;
    if (shown["adventure"]["encounter"].is_record() && !who.fighters.empty())
        shown.set({"adventure", "encounter", "coop_members"}, who.fighters);
    // Clients that hold older definitions fetch these: see `main::needs_content`.
    if (game_data::version() > game_data::bundled()["version"].whole()) {
        shown.set("content_version", game_data::version());
        shown.set("content_client", game_data::client());
    }
    if (!notice.is_null())
        shown.set("server_notice", notice);
    who.given.give(std::move(shown));
}

void characters::_write(std::string_view character, std::string_view section, const Value& value) {
    _kept.change(
        "INSERT INTO sections (character, name, value) VALUES (?, ?, ?) "
        "ON CONFLICT (character, name) DO UPDATE SET value = excluded.value",
        {character, section, json::write(value)});
}

void characters::_remove(std::string_view character, std::string_view section) {
    _kept.change("DELETE FROM sections WHERE character = ? AND name = ?", {character, section});
}

bool characters::put(character& who, Value profile, field_run&& run) {
    if (!put(who, std::move(profile)))
        return false;
    who.run = std::move(run);
    _write_run(who);
    return true;
}

void characters::tell(character& who, Value news) {
    who.run.hear(std::move(news));
    _write_run(who);
}

void characters::_write_run(const character& who) {
    _kept.change(
        "INSERT INTO fields (character, run) VALUES (?, ?) ON CONFLICT (character) DO UPDATE SET run = excluded.run",
        {who.id, who.run.to_text()});
}

void characters::put_state(character& who, std::string_view area, Value state) {
    who.state.set(area, std::move(state));
    _kept.change("UPDATE characters SET state = ? WHERE id = ?", {json::write(who.state), who.id});
}

void characters::play(const character& who, double now) {
    _kept.change("UPDATE characters SET played_at = ? WHERE id = ?", {now, who.id});
    _played.clear();
}

void characters::forget() {
    _present.clear();
    _played.clear();
}

void characters::forget_idle(double before) {
    std::erase_if(_present, [&](const auto& entry) { return entry.second.used_at < before; });
}

void characters::forget_account(int64_t account) {
    std::erase_if(_present, [&](const auto& entry) { return entry.second.account == account; });
}
