#include "Tools/Art/Brushes/figure/limbs.h"

#include "Platform/Core/random.h"
#include "Tools/Art/Solids/prints.h"

Spot3 limbs::joint(Spot3 from, Spot3& to, float upper, float lower, Spot3 bent) {
    const float most = (upper + lower) * 0.985f;
    float away = length(to - from);
    if (away > most) {
        to = from + (to - from) * (most / away);
        away = most;
    }
    const Spot3 way = unit(to - from);
    const float along = (upper * upper - lower * lower + away * away) / (2 * away);
    const Spot3 out = unit(bent - way * way.dot(bent));
    return from + way * along + out * std::sqrt(std::max(0.0f, upper * upper - along * along));
}

void limbs::fur(Solids& solids, size_t since, const Fur& fur) {
    Random random(since + static_cast<size_t>(fur.count));
    const auto any = [&random](double from, double to) { return static_cast<float>(random.real(from, to)); };
    // Large triangles get more of it.
    std::vector<float> sums;
    float all = 0;
    const size_t last = solids.triangles.size();
    for (size_t i = since; i < last; i++) {
        const auto& [a, b, c] = solids.triangles[i].corners;
        const bool grows = solids.at[a].y > fur.above;
        all += grows ? length(cross(solids.at[b] - solids.at[a], solids.at[c] - solids.at[a])) : 0;
        sums.push_back(all);
    }
    const Stand before = solids.stand();
    solids.stand({});
    for (int i = 0; i < fur.count; i++) {
        const auto found = std::ranges::lower_bound(sums, any(0, static_cast<double>(all)));
        const auto& [a, b, c] = solids.triangles[since + static_cast<size_t>(found - sums.begin())].corners;
        const float share = any(0, 1);
        const Spot3 root = between(between(solids.at[a], solids.at[b], share), solids.at[c], any(0, 0.6));
        const Spot3 faces = unit(solids.facing[a] + solids.facing[b]);
        const float high =
            fur.longest * any(0.5, 1) * (1 + fur.crest * std::max(0.0f, faces.y) * std::max(0.0f, faces.y));
        const Spot3 way = unit(fur.swept + faces * 0.45f + Spot3{any(-0.3, 0.3), any(-0.3, 0.3), any(-0.3, 0.3)});
        const Spot3 tip = root + way * high;
        const Spot3 points[] = {root - way * 0.5f, tip};
        // Each hair is lit a little differently.
        solids.strip(points, high * 0.16f, unit(faces + Spot3{any(-0.5, 0.5), any(-0.5, 0.5), any(-0.5, 0.5)}), 0.1f);
    }
    solids.stand(before);
}

void limbs::of_worn(Solids& solids, std::string_view material) {
    Stuff own = solids.stuff(material);
    own.print = own.print ? prints::all({own.print, prints::worn()}) : prints::worn();
    own.shine *= 0.4f;
    solids.of(own);
}

Light limbs::daylight(const Sight& sight, float feet) {
    Light light;
    light.from = sight.eye.outward(light.from);
    light.direct = 0.98f;
    light.above = 0.34f;
    light.around = 0.15f;
    light.feet = feet;
    light.corners = 30;
    return light;
}

void limbs::dust(Solids& solids) {
    for (Stuff& stuff : solids.stuffs)
        if (stuff.glows <= 0 && !stuff.wins)
            stuff.colour = stuff.colour.mixed(rgb(0x666140), 0.16f);
}

void limbs::wash(Solids& solids) {
    for (Stuff& stuff : solids.stuffs) {
        const auto [low, high] = std::minmax({stuff.colour.r, stuff.colour.g, stuff.colour.b});
        // Skin and yellow hair are light, but not white.
        if (low > 0.55f && high - low < 0.13f)
            stuff.colour = stuff.colour.mixed(rgb(0xf6f4ee), 0.5f);
    }
}

void limbs::lay_down(Solids& solids) {
    float low = 1e9f;
    for (const Spot3 corner : solids.at)
        low = std::min(low, corner.y);
    for (Spot3& corner : solids.at)
        corner.y -= low;
}
