#include "Systems/UI/npc_portrait.h"

#include <algorithm>

#include "Data/Models/campaign_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/text.h"
#include "Systems/UI/beta_art.h"

namespace {

// Shares of the shorter side and of the height.
constexpr double FACE = 0.56, EYES = 0.34;

}

Picture npc_portrait::whole(std::string_view npc) {
    const Value& person = campaign_model::data()["npcs"][npc];
    const Value& regions = campaign_model::world()["maps"][person["map"].view()]["regions"];
    const std::string path = rows::find(regions, "id", person["region"])["resident"]["portrait"].text();
    return !path.empty() && Picture::exists(path) ? Picture::load(path) : Picture();
}

std::string npc_portrait::talking(const std::string& path) {
    constexpr std::string_view PEOPLE = "Data/Art/Merchants/";
    const std::string own =
        path.starts_with(PEOPLE) ? text::replace(path, PEOPLE, "Data/Art/Merchants/Talking/") : path;
    return Picture::exists(own) ? own : path;
}

Picture npc_portrait::face(std::string_view npc) {
    const Picture portrait = whole(npc);
    if (!portrait)
        return beta_art::icon("character");
    const Size size = portrait.size();
    const double side = FACE * std::min(size.x, size.y);
    const double top = std::clamp(EYES * size.y - side / 2, 0.0, size.y - side);
    return portrait.part({(size.x - side) / 2, top, side, side});
}
