// routes.h
// Which function answers which address.
#pragma once
#include <string>
#include <string_view>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

struct Route {
    std::string_view method;
    std::string_view path;
    answer (*run)(game& all, const call& request);

    enum class Caller { anybody, logged_in };
    Caller caller = Caller::logged_in;

    // Gives the hash that a password of the body is to be compared with, for `password_is_right`.
    std::string (*password_of)(game& all, const call& request) = nullptr;
    // The key of the body under which a new password stands, for `new_password`.
    std::string_view new_password = {};
    // The key of the one that is compared.
    std::string_view password = "password";
};

// Null for an address that leads nowhere.
const Route* find_route(std::string_view method, std::string_view path);
