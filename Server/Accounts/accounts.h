// accounts.h
// Registration, login and forgotten passwords.
#pragma once
#include <string>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

namespace accounts {

// Seconds, from the day on which it was made.
inline constexpr double LOGIN_LASTS = 90 * 24 * 3600.0;

// The digest under which a token is known.
std::string token_digest(std::string_view token);
// Fills in who calls. Whoever gets another status than 200 is turned away: the login has expired, or its owner is
// blocked.
answer recognise(game& all, call& request);

bool is_email(std::string_view text);
bool is_username(std::string_view text);
bool is_password(std::string_view text);

// The hash that the password of a call is to be compared with.
std::string password_of_username(game& all, const call& request);
std::string password_of_caller(game& all, const call& request);
// Of whoever has used up that code.
std::string password_of_code(game& all, const call& request);

// Why the password of a call won't do for that login: it is wrong, or too many were; empty when all is well.
std::string password_error(game& all, const call& request, std::string_view username);

answer enlist(game& all, const call& request);
answer confirm(game& all, const call& request);
answer resend_code(game& all, const call& request);
answer start_reset(game& all, const call& request);
answer confirm_reset(game& all, const call& request);
answer log_in(game& all, const call& request);
answer log_out(game& all, const call& request);

}
