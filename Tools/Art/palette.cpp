/*
 * Makes ramps of seven tones and keeps them for the life of the program. `ramp` looks a name up
 * and calls `read` only for one not yet known; `read` takes the colour from the table or from the
 * name itself, and `mixed` spreads it toward dark and light.
 */
#include "Tools/Art/palette.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <string>

#include "Platform/Core/format.h"

namespace {

constexpr int TONES = 7;
constexpr const char* TABLE = "Tools/Art/Palette/materials.json";
const Colour COLD = rgb(0x14161c);
const Colour WARM = rgb(0xf6ead0);

Ramp mixed(const Colour& middle, double contrast) {
    Ramp made;
    for (int i = 0; i < TONES; i++) {
        // Runs evenly from -contrast to +contrast, with 0 at the middle tone: 0.72 gives -0.72,
        // -0.48, -0.24, 0, 0.24, 0.48, 0.72.
        const double place = (i - (TONES - 1) / 2.0) / ((TONES - 1) / 2.0) * contrast;
        made.tones.push_back(pixel(middle.mixed(place < 0 ? COLD : WARM, static_cast<float>(std::abs(place)))));
    }
    return made;
}

Ramp read(std::string_view name, Materials& materials) {
    if (name.starts_with('#'))
        return mixed(Colour::from_hex(name), 0.72);
    const Value row = materials.part(TABLE, name);
    if (row.is_null())
        throw Fault(worded("there is no material \"%s\"", name));
    Ramp made = mixed(Colour::from_hex(row["colour"].text()), row["contrast"].real(0.72));
    made.grain = row["grain"].real();
    made.shine = row["shine"].real(0.3);
    return made;
}

}

Pixel Ramp::tone(double light) const {
    const int last = static_cast<int>(tones.size()) - 1;
    return tones[static_cast<size_t>(std::clamp(static_cast<int>(std::lround(light * last)), 0, last))];
}

const Ramp& ramp(std::string_view name, Materials& materials) {
    static std::mutex guard;
    // Entries of a map don't move when others are added, so the references given out stay valid.
    static std::map<std::string, Ramp, std::less<>> known;
    // Notes that its row was read, also by those who find the material made.
    if (!name.starts_with('#'))
        materials.part(TABLE, name);
    const std::lock_guard lock(guard);
    const auto found = known.find(name);
    return found != known.end() ? found->second : known.emplace(name, read(name, materials)).first->second;
}
