// password.h
// Passwords as they are kept: a slow hash with a salt of its own (scrypt). One takes about a tenth of a second,
// so it is worked out beside the server's loop.
#pragma once
#include <string>
#include <string_view>

namespace password {

std::string hash(std::string_view password);
// Takes the same time when there is nothing to compare with.
bool matches(std::string_view password, std::string_view hashed);

}
