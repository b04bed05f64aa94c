#include "Systems/Networking/connection_settings.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>

#include "Platform/Core/text.h"
#include "Platform/Device/system_services.h"
#include "Platform/Files/ini.h"
#include "Platform/Files/packaged.h"
#include "Platform/Network/address.h"

namespace {

constexpr std::string_view CHOSEN = "server_connection.cfg";
constexpr int64_t USUAL_PORT = 8080;
constexpr double SHORTEST_TIMEOUT = 3;
constexpr double LONGEST_TIMEOUT = 60;

std::string without_slash(std::string_view address) {
    address = text::trim(address);
    if (address.ends_with('/'))
        address.remove_suffix(1);
    return std::string(address);
}

std::string base_url(const Value& configuration) {
    return without_slash(configuration["base_url"].view());
}

bool is_latin(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}

// Scheme, host and port, and nothing else.
std::optional<Address> read_origin(std::string_view text) {
    const auto address = Address::read(text);
    const bool has_path = address && text.find('/', text.find("://") + 3) != text.npos;
    return has_path ? std::nullopt : address;
}

bool is_secure_origin(std::string_view text) {
    const auto address = read_origin(text);
    return address && address->secure && is_latin(address->host.front()) && is_latin(address->host.back());
}

bool is_port_of(std::string_view text, int64_t port) {
    return port >= 1 && port <= 65535 && text.ends_with(":" + std::to_string(port));
}

// The numbers of an address such as "192.168.0.7".
std::optional<std::array<int, 4>> read_numbers(std::string_view host) {
    const auto parts = text::split(host, ".");
    std::array<int, 4> numbers{};
    if (parts.size() != numbers.size())
        return {};
    for (size_t i = 0; i < numbers.size(); i++) {
        const std::string_view part = parts[i];
        const auto end = std::from_chars(part.data(), part.data() + part.size(), numbers[i]);
        if (part.empty() || part.front() == '-' || end.ec != std::errc() || end.ptr != part.data() + part.size() ||
            numbers[i] > 255)
            return {};
    }
    return numbers;
}

bool is_private(const std::array<int, 4>& numbers) {
    const auto [first, second, third, fourth] = numbers;
    return first == 10 || (first == 192 && second == 168) || (first == 172 && second >= 16 && second <= 31);
}

}

Value connection_settings::packaged() {
    const auto content = packaged::read("Data/Config/network.cfg");
    const auto file = content ? Ini::read(*content) : std::nullopt;
    return file ? file->section("connection") : Value();
}

std::string connection_settings::patch_origin() {
    return without_slash(packaged()["patches"].text());
}

std::string connection_settings::support_contact() {
    return packaged()["support_contact"].text();
}

std::string connection_settings::web_site() {
    return packaged()["web_site"].text();
}

connection_settings::Connection connection_settings::load(const Value& configuration) {
    Connection connection;
    if (!configuration.is_record()) {
        connection.error = "Не удалось загрузить настройки соединения.";
        return connection;
    }
    connection.base_url = base_url(configuration);
    connection.locked = configuration["locked_server"].boolean();
    connection.timeout = std::clamp(configuration["request_timeout_seconds"].real(connection.timeout), SHORTEST_TIMEOUT,
                                    LONGEST_TIMEOUT);
    if (configuration["mode"].view() != "http") {
        connection.error = "Неизвестный режим соединения.";
    } else if (connection.locked) {
        if (!is_secure_origin(connection.base_url))
            connection.error = "Не удалось загрузить защищённое подключение. Обновите игру.";
    } else {
        connection.base_url = Ini::open(CHOSEN).get("server", "address", connection.base_url).text();
        if (!valid_server(connection.base_url, configuration))
            connection.error = "Введите адрес сервера на ПК.";
    }
    if (const std::string given = local_test_server(); !given.empty()) {
        connection.base_url = given;
        connection.error.clear();
    }
    return connection;
}

void connection_settings::remember(std::string_view address) {
    Ini chosen = Ini::open(CHOSEN);
    chosen.set("server", "address", address);
    chosen.save();
    // What he has typed last counts, also when the program starts again by itself.
    if (!local_test_server().empty())
        system_services::set_argument("server", address);
}

std::string connection_settings::normalize_server(std::string_view address, const Value& configuration) {
    std::string normal = without_slash(address);
    if (text::holds(normal, "://"))
        return normal;
    const int64_t port = configuration["test_server_port"].whole();
    if (!text::holds(normal, ":"))
        normal += ":" + std::to_string(port > 0 ? port : USUAL_PORT);
    return "http://" + normal;
}

bool connection_settings::valid_server(std::string_view address, const Value& configuration) {
    if (configuration["locked_server"].boolean())
        return is_secure_origin(address) && address == base_url(configuration);
    const int64_t port = configuration["test_server_port"].whole();
    if (port != 0 && !is_port_of(address, port))
        return false;

    const auto origin = read_origin(address);
    if (origin && origin->secure)
        return true;
    const auto numbers = origin ? read_numbers(origin->host) : std::nullopt;
    if (!numbers || !address.ends_with(":" + std::to_string(origin->port)))
        return false;
    const bool is_loopback = numbers->front() == 127;
    return (is_loopback && configuration["allow_insecure_localhost"].boolean()) ||
           ((is_loopback || is_private(*numbers)) && configuration["allow_lan_http"].boolean());
}

std::string connection_settings::local_test_server() {
#ifdef DEBUG_BUILD
    return without_slash(system_services::argument("server"));
#else
    return {};
#endif
}
