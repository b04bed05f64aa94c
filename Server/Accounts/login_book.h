// login_book.h
// Who is logged in: the store's sessions, held in memory, since every command asks for its own.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "Server/Frame/store.h"

class login_book {
public:
    explicit login_book(store& kept) : _kept(kept) {}

    struct Login {
        // 0 where there is no such login.
        int64_t account = 0;
        double begun_at = 0;
        // Entered last.
        std::string world;
        // Why the account is blocked; empty when it isn't.
        std::string blocked;
    };
    // By the digest of its token.
    Login find(std::string_view token);

    // Of one account so many are good at the same time: the oldest end.
    void begin(std::string_view token, int64_t account, double now, int64_t most);
    void enter(std::string_view token, std::string_view world);
    void end(std::string_view token);
    // All of an account but one.
    void end_others(int64_t account, std::string_view token = {});
    void end_older(double than);

    // Everything is read from the store again.
    void forget() { _known.clear(); }

private:
    store& _kept;
    std::map<std::string, Login, std::less<>> _known;
};
