// codes.h
// Six digits sent by mail, for whatever only the owner of an address may do.
#pragma once
#include <string>
#include <string_view>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace codes {

// "new@example.org" as a stranger may see it: "n***@example.org".
std::string masked(std::string_view email);

struct Letter {
    std::string_view purpose;
    std::string email;
    // 0 before there is one.
    int64_t account = 0;
    // What the code will confirm, kept until then.
    Value given = {};
    // No letter goes out when nobody has the address, and nobody can tell.
    bool is_known = true;
};

struct Sent {
    // Why nothing was sent; empty when all is well.
    std::string error;
    std::string request;
};
Sent send(game& all, const Letter& letter);

struct Checked {
    std::string error;
    // Also with "code_invalid" when the code was right before: the answer may have been lost.
    Letter letter;
};
// A code is right once, and for its own purpose only.
Checked check(game& all, std::string_view purpose, std::string_view request, std::string_view code);

// The letter once more with a new code; the old one is worthless then.
Sent resend(game& all, std::string_view request, Letter& letter);

// Nobody needs a letter after a day; and none to somebody who is gone.
void burn_old_letters(game& all);
void burn_letters(game& all, std::string_view email);

}
