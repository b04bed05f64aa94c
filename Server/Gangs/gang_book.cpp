#include "Server/Gangs/gang_book.h"

#include <utility>

#include "Platform/Core/json.h"
#include "Server/Gangs/gang_record.h"

std::map<std::string, Value, std::less<>>& gang_book::_gangs() {
    if (std::exchange(_known, true))
        return _by_id;
    _by_id.clear();
    _lands.clear();
    _rests_until.clear();
    _gang_of.clear();
    for (const Value& row : _kept.rows("SELECT record FROM gangs ORDER BY rowid").items()) {
        Value gang = json::read(row["record"].view()).value_or(Value());
        gang_record::learn_ranks(gang);
        _enter(gang);
    }
    for (const Value& row : _kept.rows("SELECT world, flags FROM gang_lands").items())
        _lands[row["world"].text()] = json::read(row["flags"].view()).value_or(Value());
    return _by_id;
}

void gang_book::_enter(const Value& gang) {
    for (const Value& member : gang["members"].items())
        _gang_of[member["id"].text()] = gang["id"].text();
    _by_id[gang["id"].text()] = gang;
}

const Value& gang_book::find(std::string_view gang) {
    static const Value nobody;
    const auto found = _gangs().find(gang);
    return found == _by_id.end() ? nobody : found->second;
}

std::string gang_book::of(std::string_view character) {
    _gangs();
    const auto found = _gang_of.find(std::string(character));
    return found == _gang_of.end() ? std::string() : found->second;
}

std::vector<std::string> gang_book::in(std::string_view world) {
    std::vector<std::string> found;
    for (const auto& [id, gang] : _gangs())
        if (gang["world"].view() == world)
            found.push_back(id);
    return found;
}

void gang_book::put(const Value& gang) {
    // A tax may be due earlier now.
    if (gang["tax"] != find(gang["id"].view())["tax"])
        _rests_until.erase(gang["world"].text());
    for (const Value& member : find(gang["id"].view())["members"].items())
        _gang_of.erase(member["id"].text());
    _enter(gang);
    _kept.change("INSERT INTO gangs (id, record) VALUES (?, ?) ON CONFLICT (id) DO UPDATE SET record = excluded.record",
                 {gang["id"], json::write(gang)});
}

void gang_book::remove(std::string_view gang) {
    for (const Value& member : find(gang)["members"].items())
        _gang_of.erase(member["id"].text());
    _kept.change("DELETE FROM gangs WHERE id = ?", {gang});
    _by_id.erase(std::string(gang));
}

Value gang_book::lands(std::string_view world) {
    _gangs();
    const auto found = _lands.find(world);
    return found == _lands.end() ? Value::record({{"flags", Value::record()}}) : found->second;
}

void gang_book::put_lands(std::string_view world, const Value& lands) {
    _gangs();
    _lands[std::string(world)] = lands;
    _rests_until.erase(std::string(world));
    _kept.change(
        "INSERT INTO gang_lands (world, flags) VALUES (?, ?) ON CONFLICT (world) DO UPDATE SET flags = excluded.flags",
        {world, json::write(lands)});
}

double gang_book::rests_until(std::string_view world) const {
    const auto found = _rests_until.find(world);
    return found == _rests_until.end() ? 0 : found->second;
}
