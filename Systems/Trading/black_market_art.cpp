#include "Systems/Trading/black_market_art.h"

#include <algorithm>
#include <string>

#include "Platform/Files/packaged.h"
#include "Systems/UI/icon_cells.h"
#include "Systems/UI/market_frame.h"

namespace {

constexpr std::string_view FOLDER = "Data/Art/BlackMarket/";

const icon_cells ICONS = {{"ruble", 0}, {"zps", 1}, {"black_market", 2}, {"wallet", 3}, {"map", 4}, {"premium", 5}};
const icon_cells PRODUCTS = {{"kit0", 0}, {"kit1", 1}, {"kit2", 2}, {"wallet", 3}, {"map", 4}, {"premium", 5}};

struct Tier {
    Colour colour;
    Rect frame;
};
constexpr Tier TIERS[] = {
    {rgb(0x8fbb73), {10, 10, 606, 590}},
    {rgb(0x76b7df), {635, 10, 608, 590}},
    {rgb(0xbc91dc), {10, 611, 606, 585}},
    {rgb(0xedbe66), {635, 611, 608, 585}},
};

Picture sheet(std::string_view name) {
    return Picture::load(std::string(FOLDER) + std::string(name));
}

// Three columns, row by row.
Picture cell(const Picture& whole, int index, int rows) {
    const Size size{whole.size().x / 3, whole.size().y / rows};
    return whole.part({{size.x * (index % 3), size.y * (index / 3)}, size});
}

const Tier& tier_of(int tier) {
    return TIERS[std::clamp(tier, 0, 3)];
}

// Goods whose picture lies elsewhere, by the beginning of their key.
struct Elsewhere {
    std::string_view begins;
    std::string_view before;
    std::string_view after;
};
constexpr Elsewhere ELSEWHERE[] = {
    {"gang_look_", "Data/Art/Retro/ui/gang/look_", ".png"},
    {"vehicle_", "Data/Art/Transport/", ".png"},
    {"pet_", "Data/Art/Pets/", "36.png"},
};

}

Picture black_market_art::product(std::string_view key) {
    if (key == "tramplin")
        return Picture::load("Data/Art/Boosters/tramplin.png");
    if (key == "rename")
        return Picture::load("Data/Art/Retro/icons/rename_card.png");
    for (const Elsewhere& place : ELSEWHERE)
        if (key.starts_with(place.begins))
            return Picture::load(packaged::path(place.before, key.substr(place.begins.size()), place.after));
    const std::string own = packaged::path("Data/Art/Retro/icons/", key, ".png");
    if (Picture::exists(own))
        return Picture::load(own);
    return cell(sheet("products.png"), cell_of(PRODUCTS, key), 2);
}

Picture black_market_art::icon(std::string_view key) {
    if (key == "tramplin")
        return product(key);
    if (key.size() == 4 && key.starts_with("kit") && key[3] >= '0' && key[3] <= '2')
        return cell(sheet("kits.png"), key[3] - '0', 1);
    return cell(sheet("icons.png"), cell_of(ICONS, key, ICONS.at("black_market")), 2);
}

Colour black_market_art::rarity_color(int tier) {
    return tier_of(tier).colour;
}

Picture black_market_art::price_plank() {
    static const Picture cut = [] {
        const Picture whole = sheet("price_plank.png");
        const Area drawn = whole.image().drawn();
        return drawn.empty() ? whole : whole.part(drawn);
    }();
    return cut;
}

std::shared_ptr<market_frame> black_market_art::frame(int tier, double padding) {
    return std::make_shared<market_frame>(sheet("frames.png").part(tier_of(tier).frame), Style(), 27, padding);
}
