#include "Tools/Art/Solids/hats.h"

#include <string>

#include "Tools/Art/Solids/prints.h"

void add_hat(Solids& solids, const Value& hat, float wide, float fine) {
    const std::string kind = hat[0].text();
    const std::string cloth = hat[1].text("khaki"), trim = hat[2].text(cloth);
    const auto of = [&](std::string_view material) {
        Stuff own = solids.stuff(material);
        own.print = prints::all({own.print, prints::worn()});
        own.shine *= 0.4f;
        if (kind == "kerchief" && material == cloth)
            own.print = prints::all({own.print, prints::flowers()});
        solids.of(own);
    };
    const int around = fine < 1 ? 36 : 18;
    of(cloth);
    const auto cap = [&](float low, float thick, float high, float front = 0) {
        const Ring rings[] = {{{0, low, front - 0.6f}, wide + thick, 9.6f + thick},
                              {{0, (low + high) / 2 + 2, -0.6f}, wide + thick, 9.6f + thick},
                              {{0, high, -0.8f}, wide * 0.55f, 5.4f}};
        solids.tube(rings, {.high = 0.05f, .apart = 5}, around, fine);
    };
    if (kind == "hood" || kind == "kerchief") {
        // A shell around the head, open before the face, its edge turned over.
        const bool is_hood = kind == "hood";
        const Spot3 radii = is_hood ? Spot3{10.4f, 12.6f, 11.6f} : Spot3{8.8f, 10.6f, 10.4f};
        const Spot3 middle = {0, is_hood ? 8.6f : 9.2f, -1.2f};
        const float high = is_hood ? 8.6f : 7.6f, across = is_hood ? 7.4f : 6.6f, low = 5.4f;
        const size_t first = solids.triangles.size();
        solids.ball(middle, radii, fine < 1 ? 80 : 20);
        const auto is_face = [=](Spot3 own) {
            return own.z > 2 && std::hypot(own.x / across, (own.y - low) / high) < 1;
        };
        // A stand may be larger than life.
        const float size = length(solids.stand().axes[0]);
        solids.carve(first, [=](Spot3 own) { return is_face(own * (1 / (size * size))); });
        of(trim);
        std::vector<Ring> edge;
        for (int i = 0; i <= 24; i++) {
            const float turn = 6.2832f * static_cast<float>(i) / 24;
            const Spot3 own = {across * std::sin(turn), low + high * std::cos(turn), 0};
            const Spot3 out = own - middle;
            const float left = 1 - out.x * out.x / radii.x / radii.x - out.y * out.y / radii.y / radii.y;
            edge.push_back(
                {{own.x, own.y, middle.z + radii.z * std::sqrt(std::max(0.05f, left))}, is_hood ? 1.1f : 0.6f});
        }
        solids.tube(edge, {}, 10, fine);
        of(cloth);
        const Ring neck[] = {{{0, 1, -2.6f}, 7.6f, 7.6f},
                             {{0, -5, -3}, is_hood ? 9.6f : 7.6f, 8},
                             {{0, -10, -3.4f}, is_hood ? 13.0f : 8.6f, is_hood ? 10.0f : 8}};
        solids.tube(neck, {.high = 0.1f, .apart = 5}, around, fine);
        if (!is_hood) {
            solids.ball({0, -5.6f, 6.4f}, {2.4f, 1.9f, 1.9f}, around);
            for (const float side : {1.0f, -1.0f}) {
                const Ring end[] = {{{side * 0.8f, -6, 6.8f}, 1, 0.7f},
                                    {{side * 3, -10, 7}, 2.2f, 0.6f},
                                    {{side * 4, -15, 7.6f}, 3, 0.4f}};
                solids.tube(end, {.high = 0.14f, .apart = 3}, around, fine);
            }
        }
    } else if (kind == "ushanka") {
        cap(9.5f, 1.6f, 20);
        of(trim);
        const Ring fur[] = {{{0, 9.5f, -0.4f}, wide + 3, 11.6f}, {{0, 13.5f, -0.4f}, wide + 3, 11.8f}};
        solids.tube(fur, {.high = 0.12f, .apart = 2}, around, fine);
        for (const float side : {1.0f, -1.0f}) {
            const Ring flap[] = {{{side * (wide + 1.4f), 11, -0.5f}, 2, 4.6f},
                                 {{side * (wide + 1.8f), 3, 0}, 1.9f, 4},
                                 {{side * (wide + 1), -2, 1}, 1.4f, 2.4f}};
            solids.tube(flap, {.high = 0.1f, .apart = 2}, 10, 1.5f);
        }
    } else if (kind == "helmet" || kind == "hard_hat") {
        cap(9.4f, 2, 20);
        const Ring edge[] = {{{0, 9.6f, 0}, wide + 3.6f, 12.4f}, {{0, 10.8f, 0}, wide + 3.2f, 12}};
        solids.tube(edge, {}, around, fine);
    } else if (kind == "peaked_cap" || kind == "flat_cap") {
        cap(11, 0.9f, kind == "peaked_cap" ? 18 : 17.5f);
        if (kind == "peaked_cap") {
            const Ring top[] = {{{0, 16, -0.6f}, wide + 3.4f, 12},
                                {{0, 18.5f, -0.6f}, wide + 3.6f, 12.2f},
                                {{0, 20, -0.8f}, wide - 1, 8}};
            solids.tube(top, {}, around, fine);
            of(trim);
            const Ring band[] = {{{0, 11, -0.5f}, wide + 1.4f, 11}, {{0, 14.5f, -0.5f}, wide + 1.4f, 11}};
            solids.tube(band, {}, around, fine);
        }
        of(kind == "peaked_cap" ? "black_leather" : cloth);
        const Ring peak[] = {{{0, 11.5f, 8}, 6.6f, 1}, {{0, 10.4f, 13.5f}, 5, 0.8f}};
        solids.tube(peak, {}, 10, 2);
    } else if (kind == "fedora") {
        cap(12, 0.8f, 22);
        const Ring edge[] = {{{0, 11.6f, 0}, wide + 6, 15.5f}, {{0, 12.6f, 0}, wide + 5.6f, 15}};
        solids.tube(edge, {}, around, fine);
    } else if (kind == "toque") {
        const Ring toque[] = {{{0, 11, -0.5f}, wide + 0.8f, 10.4f},
                              {{0, 18, -0.5f}, wide + 0.8f, 10},
                              {{0, 25, -1}, wide + 3, 12},
                              {{0, 29, -1.4f}, 5, 6}};
        solids.tube(toque, {.high = 0.08f, .apart = 4, .along = true}, around, fine);
    } else if (kind == "beret" || kind == "sailor_cap" || kind == "nurse_cap") {
        const float tilt = kind == "beret" ? 2.0f : 0;
        const Ring beret[] = {{{0, 13, -0.5f}, wide + 0.8f, 10.2f},
                              {{-tilt, 16, -0.8f}, wide + 2, 11.2f},
                              {{-tilt * 1.5f, 18.6f, -1}, 5, 6.4f}};
        solids.tube(beret, {}, around, fine);
    } else {
        // A knitted cap, with its edge turned up.
        Stuff wool = solids.stuff(cloth);
        wool.print = prints::all({prints::knitted(1.6f), prints::worn()});
        solids.of(wool);
        cap(10, 1, 20);
        of(trim);
        const Ring edge[] = {{{0, 10, -0.5f}, wide + 1.8f, 11.2f}, {{0, 13.4f, -0.5f}, wide + 1.8f, 11.2f}};
        solids.tube(edge, {}, around, fine);
    }
}
