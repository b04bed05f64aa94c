/*
 * A constant table is searched from the top for a route whose method and path both match exactly,
 * so a path that answers GET and POST stands in it twice. The pointer given out leads into the
 * table and stays good as long as the program runs.
 */
#include "Server/Frame/routes.h"

#include <algorithm>

#include "Server/Accounts/account_page.h"
#include "Server/Accounts/accounts.h"
#include "Server/Accounts/support.h"
#include "Server/Frame/commands.h"
#include "Server/Gangs/gangs.h"
#include "Server/Social/social.h"
#include "Server/Worlds/presence.h"
#include "Server/Worlds/worlds.h"

namespace {

using enum Route::Caller;

// The columns follow the fields of `Route`, and what is left out takes their defaults: a route is
// for those logged in unless it says `anybody`. The last columns differ with the use of passwords:
// registering has a new one under "password" and nothing to compare; "/v1/account" compares
// "password" and takes the new one from "new_password"; confirming a reset names "new_password"
// for both.
const Route ROUTES[] = {
    {"POST", "/v1/auth/register", accounts::enlist, anybody, nullptr, "password"},
    {"POST", "/v1/auth/register/confirm", accounts::confirm, anybody},
    {"POST", "/v1/auth/code/resend", accounts::resend_code, anybody},
    {"POST", "/v1/auth/reset/start", accounts::start_reset, anybody},
    {"POST", "/v1/auth/reset/confirm", accounts::confirm_reset, anybody, accounts::password_of_code, "new_password",
     "new_password"},
    {"POST", "/v1/auth/login", accounts::log_in, anybody, accounts::password_of_username},
    {"POST", "/v1/auth/logout", accounts::log_out},
    {"GET", "/v1/servers", worlds::directory},
    {"POST", "/v1/servers", worlds::choose},
    {"GET", "/v1/me", show_profile},
    {"POST", "/v1/travel/action", run_command},
    {"POST", "/v1/adventure/action", run_command},
    {"POST", "/v1/workshop/action", run_command},
    {"POST", "/v1/trade/action", run_command},
    {"POST", "/v1/inventory/action", run_command},
    {"POST", "/v1/profile/name", account_page::rename},
    {"POST", "/v1/presence", presence::hear},
    {"GET", "/v1/background/poll", presence::poll_journey},
    {"POST", "/v1/background/poll", presence::poll_journey},
    {"GET", "/v1/social", social::show},
    {"POST", "/v1/social/action", social::act},
    {"GET", "/v1/gang", gangs::show},
    {"POST", "/v1/gang/action", gangs::act},
    {"GET", "/v1/account", account_page::show},
    {"POST", "/v1/account", account_page::act, logged_in, accounts::password_of_caller, "new_password"},
    {"GET", "/v1/support", support::show},
    {"POST", "/v1/support", support::write},
};

}

const Route* find_route(std::string_view method, std::string_view path) {
    const auto* found =
        std::ranges::find_if(ROUTES, [&](const Route& route) { return route.method == method && route.path == path; });
    return found == std::end(ROUTES) ? nullptr : found;
}
