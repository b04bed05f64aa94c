#include "Platform/Network/address.h"

#include <algorithm>
#include <charconv>

namespace {

bool belongs_to_host(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.' || c == '-';
}

}

std::string Address::origin() const {
    return (secure ? "https://" : "http://") + host + ":" + std::to_string(port);
}

std::optional<Address> Address::read(std::string_view text) {
    Address address;
    address.secure = text.starts_with("https://");
    if (!address.secure && !text.starts_with("http://"))
        return {};
    text.remove_prefix(address.secure ? 8 : 7);

    const size_t slash = std::min(text.find('/'), text.size());
    const std::string_view place = text.substr(0, slash);
    address.path = slash < text.size() ? text.substr(slash) : "/";
    const bool clean = std::ranges::none_of(address.path, [](char c) { return c == '#' || (c >= 0 && c <= ' '); });

    const size_t colon = std::min(place.find(':'), place.size());
    address.host = place.substr(0, colon);
    if (address.host.empty() || !std::ranges::all_of(address.host, belongs_to_host) || !clean)
        return {};

    address.port = address.secure ? 443 : 80;
    if (colon == place.size())
        return address;
    const std::string_view digits = place.substr(colon + 1);
    const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), address.port);
    if (end.ec != std::errc() || end.ptr != digits.data() + digits.size() || address.port < 1 || address.port > 65535)
        return {};
    return address;
}
