// game.h
// What all areas of the server share.
#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>

#include "Platform/Core/clock.h"
#include "Server/Accounts/login_book.h"
#include "Server/Frame/characters.h"
#include "Server/Frame/store.h"
#include "Server/Gangs/gang_book.h"
#include "Server/Social/group_book.h"
#include "Server/Social/message_book.h"
#include "Server/Social/trade_book.h"
#include "Server/Worlds/seats.h"

struct arena_hall;

struct game_settings {
    // Holds the world and the mail that was sent. Made when missing.
    std::string data;
    std::string address = "127.0.0.1";
    // 0 picks a free one.
    int port = 0;
    // Of every world, in place of what its definition says.
    int64_t capacity = 0;
    // Whether accounts are confirmed by mailed codes.
    bool codes = true;
    // Whoever started the server reads all letters: for one who plays alone.
    bool shows_mail = false;
    // Answers are packed for callers from elsewhere, and with this for all who take it.
    bool packs = false;
    // Opens `/test`, where whoever reaches the port may change everything.
    bool testing = false;
};

struct game {
    explicit game(game_settings its) : settings(std::move(its)) {}

    // The one time of all worlds, in epoch seconds. It never goes back nor stands still, whatever is done to the clock.
    double now();
    // Goes on from a moment of an earlier run, if that lies ahead.
    void go_on_from(double moment) { _last = std::max(_last, moment); }
    // Sets it forward: for tests.
    void skip(double seconds) { go_on_from(now() + seconds); }

    const game_settings settings;
    store kept;
    login_book logins{kept};
    characters people{kept};
    gang_book gangs{kept};
    group_book groups{kept};
    message_book messages{kept};
    trade_book trades{kept};
    seats places{kept};
    // All of these know by heart what stands in the store. Now they read it again.
    void forget();

    // The content pack that clients are offered; null for none.
    Value published;
    // Who fights in the arena just now; nothing before the first.
    std::shared_ptr<arena_hall> hall;

private:
    double _last = 0;
    double _last_asked = Clock::now();
};
