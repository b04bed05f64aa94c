#include "Systems/Field/field_icons.h"

#include <map>
#include <string>

#include "Platform/Core/format.h"

Picture hud_icon(std::string_view name) {
    // Asked for in every frame; a missing one is remembered, too.
    static std::map<std::string, Picture, std::less<>> known;
    if (const auto found = known.find(name); found != known.end())
        return found->second;
    const std::string path = worded("Data/Art/Retro/ui/hud/%s.png", name);
    return known[std::string(name)] = Picture::exists(path) ? Picture::load(path) : Picture();
}
