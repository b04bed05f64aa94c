#include "Systems/Networking/client_identity.h"

#include <algorithm>

#include "Data/Models/game_data.h"
#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Platform/Files/ini.h"
#include "Platform/Files/secret.h"

namespace {

constexpr std::string_view INSTALLATION = "install.cfg";
constexpr std::string_view LOGIN = "remembered_session.cfg";
constexpr size_t LONGEST_TOKEN = 512;
constexpr size_t ID_BYTES = 16;

}

std::string client_identity::install_id() {
    Ini file = Ini::open(INSTALLATION);
    std::string id = text::lower(file.get("install", "id").text());
    if (text::is_hex(id, ID_BYTES * 2))
        return id;
    // What can't be saved holds for this run.
    static std::string unsaved;
    id = unsaved.empty() ? random_hex(ID_BYTES) : unsaved;
    file.set("install", "id", id);
    unsaved = file.save() ? "" : id;
    return id;
}

std::string client_identity::install_header() {
    return "X-Tverdyn-Install: " + install_id();
}

std::string client_identity::content_header() {
    const int64_t newest = std::max(game_data::version(), game_data::refused());
    return worded("X-Tverdyn-Content: %d;%d", newest, game_data::client());
}

std::string client_identity::client_header() {
    return worded("X-Tverdyn-Client: %d", game_data::client());
}

std::string client_identity::remembered_token(std::string_view server) {
    const Value login = secret::read(LOGIN)["session"];
    const std::string token = login["token"].text();
    return login["server"].view() == server && text::length(token) <= LONGEST_TOKEN ? token : "";
}

bool client_identity::remember(std::string_view server, std::string_view token) {
    return secret::write(LOGIN, Value::record({{"session", Value::record({{"server", server}, {"token", token}})}}));
}

void client_identity::forget_login() {
    secret::forget(LOGIN);
}
