// anomaly_model.h
// Where anomalies are open, the same for everybody without a word from the server, and the player's own anomaly.
#pragma once
#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "Platform/Core/colour.h"
#include "Platform/Core/value.h"

namespace anomaly_model {

// The schedule counts by place in these lists.
constexpr std::array<std::string_view, 4> SECTORS = {"siberia", "aurora", "soyuz", "tverdyn"};
constexpr std::array<std::string_view, 4> KINDS = {"forest", "field", "road", "shore"};

struct Tint {
    std::string_view id;
    Colour colour;
};
constexpr std::array<Tint, 4> KIND_COLORS = {
    {{"forest", rgb(0x7fe36a)}, {"field", rgb(0xf0c24e)}, {"road", rgb(0xe2674f)}, {"shore", rgb(0x5fb6f2)}}};
constexpr std::array<Tint, 5> SHARD_COLORS = {{{"emerald", rgb(0x58f27a)},
                                               {"ruby", rgb(0xff4f5e)},
                                               {"sapphire", rgb(0x4fa8ff)},
                                               {"amethyst", rgb(0xc178ff)},
                                               {"amber", rgb(0xffb43b)}}};

// `anomalies.json`
const Value& rules();

// The hash behind everything that looks random but must be the same on every device.
uint32_t mix(std::span<const int64_t> values);
inline uint32_t mix(std::initializer_list<int64_t> values) {
    return mix(std::span(values.begin(), values.size()));
}

// The anomalies open at a world time: `id`, `sector`, `kind`, `position`, `level`, `starts_at`, `expires_at`, `room`.
// Worked out once a second.
const Value& active(double now);

// The profile's own record, and whether the character is inside an anomaly now.
Value state(const Value& profile);
bool inside(const Value& profile);
std::string kind_of(const Value& profile);
// Where the marker of a capture stands on its bar, 0 to 1.
double marker(const Value& capture, double elapsed);
// What the worn device can find: `style`, `scan_seconds`. Null without one.
Value detector(const Value& profile);

}
