#include "Server/Worlds/seats.h"

#include <algorithm>
#include <utility>

namespace {

// Seconds of silence. A phone may lose its net in a tunnel; who waits asks every few seconds.
constexpr double LONGEST_SILENCE = 60;
constexpr double LONGEST_SILENCE_IN_QUEUE = 30;
constexpr int64_t POLL_AFTER = 3;

}

const std::map<int64_t, seats::Seat>& seats::_seats() {
    if (!std::exchange(_known, true)) {
        _taken.clear();
        for (const Value& row : _kept.rows("SELECT world, account, token FROM seats").items())
            _taken[row["account"].whole()] = {row["world"].text(), row["token"].text()};
    }
    return _taken;
}

int64_t seats::taken(std::string_view world) {
    return std::ranges::count_if(_seats(), [&](const auto& seat) { return seat.second.world == world; });
}

bool seats::has_seat(std::string_view world, int64_t account) {
    const auto seat = _seats().find(account);
    return seat != _taken.end() && seat->second.world == world;
}

bool seats::enter(std::string_view world, int64_t account, std::string_view token, int64_t capacity, double now) {
    _heard[account] = now;
    if (!has_seat(world, account)) {
        _kept.change("DELETE FROM queue WHERE account = ? AND world <> ?", {account, world});
        _kept.change("INSERT INTO queue (world, account) VALUES (?, ?) ON CONFLICT DO NOTHING", {world, account});
        if (queue(world, account, capacity)["position"].whole() > capacity - taken(world))
            return false;
    }
    leave_queue(account);
    _kept.change("DELETE FROM seats WHERE account = ?", {account});
    _kept.change("INSERT INTO seats (world, account, token) VALUES (?, ?, ?)", {world, account, token});
    forget();
    return true;
}

bool seats::holds(std::string_view world, int64_t account, std::string_view token, int64_t capacity, double now) {
    if (world.empty())
        return false;
    if (!has_seat(world, account))
        return _kept.row("SELECT number FROM queue WHERE world = ?", {world}).is_null() &&
               enter(world, account, token, capacity, now);
    _heard[account] = now;
    return _seats().at(account).token == token;
}

Value seats::queue(std::string_view world, int64_t account, int64_t capacity) {
    const Value place = _kept.row(
        "SELECT (SELECT count(*) FROM queue WHERE world = ?1 AND number <= own.number) AS position, "
        "(SELECT count(*) FROM queue WHERE world = ?1) AS total FROM queue AS own WHERE world = ?1 AND account = ?2",
        {world, account});
    return Value::record({{"position", place["position"].whole()},
                          {"total", place["total"].whole()},
                          {"online", taken(world)},
                          {"capacity", capacity},
                          {"poll_after", POLL_AFTER}});
}

void seats::leave_queue(int64_t account) {
    _kept.change("DELETE FROM queue WHERE account = ?", {account});
}

void seats::leave(std::string_view world, int64_t account, std::string_view token) {
    _kept.change("DELETE FROM seats WHERE world = ? AND account = ? AND token = ?", {world, account, token});
    forget();
}

void seats::clear_out(double now) {
    const auto silence = [&](const Value& row) {
        return now - _heard.try_emplace(row["account"].whole(), now).first->second;
    };
    for (const Value& row : _kept.rows("SELECT account FROM seats").items())
        if (silence(row) > LONGEST_SILENCE)
            _kept.change("DELETE FROM seats WHERE account = ?", {row["account"]});
    forget();
    for (const Value& row : _kept.rows("SELECT account FROM queue").items())
        if (silence(row) > LONGEST_SILENCE_IN_QUEUE)
            leave_queue(row["account"].whole());
}
