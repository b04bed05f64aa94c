// seats.h
// Who is in which world, and who waits to be let in.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Server/Frame/store.h"

class seats {
public:
    explicit seats(store& kept) : _kept(kept) {}

    // Takes a seat, or a place in the queue. True when the player is in. Whoever has a seat keeps it.
    bool enter(std::string_view world, int64_t account, std::string_view token, int64_t capacity, double now);
    // Whether this login still holds its seat. One that was silent for long gets it back while there is room.
    bool holds(std::string_view world, int64_t account, std::string_view token, int64_t capacity, double now);
    void hear(int64_t account, double now) { _heard[account] = now; }
    // The place of a waiting player, as the client shows it.
    Value queue(std::string_view world, int64_t account, int64_t capacity);
    void leave_queue(int64_t account);
    // Only the login that has the seat can give it up.
    void leave(std::string_view world, int64_t account, std::string_view token);
    int64_t taken(std::string_view world);
    bool has_seat(std::string_view world, int64_t account);

    // Frees the seats and places of those who haven't been heard for long.
    void clear_out(double now);
    // The seats are read from the store again.
    void forget() { _known = false; }

private:
    // When each account was last heard; after a start of the server everybody gets a fresh chance.
    std::map<int64_t, double> _heard;
    struct Seat {
        std::string world;
        std::string token;
    };
    // The store's seats, by account; an account has one at most.
    const std::map<int64_t, Seat>& _seats();
    std::map<int64_t, Seat> _taken;
    bool _known = false;
    store& _kept;
};
