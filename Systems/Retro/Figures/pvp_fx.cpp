#include "Systems/Retro/Figures/pvp_fx.h"

#include "Data/Models/arena_model.h"

namespace {

constexpr double DEGREES = M_PI / 180;
constexpr int BURST_FRAMES = 6;
constexpr double BURST_SIDE = 48;

}

Colour pvp_fx::drawn_accent(std::string_view item) {
    const Value set = arena_model::set_of(item);
    std::string id = set["id"].text();
    if (id.ends_with("_g")) {
        id.back() = 'b';
        if (const Value twin = arena_model::gear_set(id); twin.is_record())
            return Colour::from_hex(twin["accent"].text());
    }
    return arena_model::accent(item);
}

Picture pvp_fx::burst(std::string_view item, int frame) {
    const Value set = arena_model::set_of(item);
    const std::string path = "Data/Art/Retro/fx/pvp_" + set["fx"].text() + ".png";
    if (!set.is_record() || !Picture::exists(path))
        return {};
    return Picture::load(path).part({std::clamp(frame, 0, BURST_FRAMES - 1) * BURST_SIDE, 0, BURST_SIDE, BURST_SIDE});
}

Material pvp_fx::glow_material(const Colour& accent, const Colour& drawn, double strength) {
    Material material("pvp_glow");
    material.set("accent", accent);
    material.set("source", drawn);
    material.set("strength", strength);
    return material;
}

Held<Sparks> pvp_fx::sparks(const Colour& colour, int amount) {
    auto sparks = make<Sparks>(SparkLook{
        .count = amount,
        .life = 1.6,
        .spread = 25 * DEGREES,
        .slowest = 8,
        .fastest = 26,
        .pull = {0, -30},
        .smallest = 1,
        .largest = 2,
        .colours = {
            {0, colour.with_alpha(0)}, {0.2, colour.lightened(0.25f).with_alpha(1)}, {1, colour.with_alpha(0)}}});
    sparks->set_name("PvpSparks");
    return sparks;
}

std::optional<RetroActor::SetGlow> pvp_fx::worn(const Value& equipment) {
    struct Worn {
        Value set;
        std::string piece;
        size_t count = 0;
    };
    std::vector<Worn> all;
    for (const auto& [slot, item] : equipment.entries()) {
        const std::string id = item.is_text() ? item.text() : item["definition_id"].text();
        const Value set = arena_model::set_of(id);
        if (!set.is_record())
            continue;
        const auto known = std::ranges::find_if(all, [&](const Worn& one) { return one.set["id"] == set["id"]; });
        if (known == all.end())
            all.push_back({set, id, 1});
        else
            known->count++;
    }
    // Of equal ones the first.
    const auto most = std::ranges::max_element(all, {}, &Worn::count);
    if (most == all.end() || most->count < 2)
        return {};
    return RetroActor::SetGlow{.accent = arena_model::accent(most->piece),
                               .drawn = drawn_accent(most->piece),
                               .full = most->count + 1 >= most->set["pieces"].size()};
}

Held<Particles> pvp_fx::aura(const Colour& colour, double height) {
    ParticleLook look;
    look.count = 14;
    look.life = look.ahead = 1.8;
    look.room = {0.64, 0.84 * height, 0.64};
    look.spread = 12 * DEGREES;
    look.slowest = 0.12;
    look.fastest = 0.4;
    look.pull = {0, 0.35, 0};
    look.size = {0.045, 0.045};
    look.colours = {{0, colour.with_alpha(0)}, {0.25, colour.lightened(0.3f).with_alpha(1)}, {1, colour.with_alpha(0)}};
    look.cover = Cover::added;
    look.moves_along = true;
    auto motes = make<Particles>(look, Point3{0, height / 2, 0});
    motes->set_name("PvpAura");
    return motes;
}
