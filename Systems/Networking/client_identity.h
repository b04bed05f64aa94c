// client_identity.h
// What the client tells the server about itself, as header lines, and the login that it remembers.
#pragma once
#include <string>
#include <string_view>

namespace client_identity {

// 32 hexadecimal digits, made once for this installation.
std::string install_id();
std::string install_header();
// Which definitions it has, and what it could use.
std::string content_header();
std::string client_header();

// The remembered token for a server; empty when there is none.
std::string remembered_token(std::string_view server);
bool remember(std::string_view server, std::string_view token);
void forget_login();

}
