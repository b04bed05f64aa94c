#include "Tools/Art/Brushes/figure/vehicles.h"

#include <map>

#include "Platform/Core/format.h"
#include "Tools/Art/Solids/prints.h"

namespace {

constexpr float PI = 3.14159265f;
using Outline = std::vector<Point>;
using Rings = std::vector<Ring>;

class Vehicle {
public:
    Vehicle(Solids& solids, const Colour& paint) : _solids(solids), _colour(paint) {}

    void bicycle() {
        for (const float z : {52.0f, -52.0f})
            _spokes({0, 33, z}, 33);
        _paint();
        const Spot3 seat = {0, 82, -22}, head = {0, 86, 36}, pedals = {0, 30, -8};
        for (const auto& [from, to] : {std::pair{seat, pedals},
                                       {head, pedals},
                                       {seat - Spot3{0, 8, 0}, head},
                                       {seat - Spot3{0, 12, 0}, {0, 33, -52}},
                                       {pedals, {0, 33, -52}}})
            _solids.rod(from, to, 2, -1, 8);
        _metal("#8f949a", 0.6f);
        _solids.rod(head, {0, 33, 52}, 1.7f, -1, 8);
        _solids.rod(head, head + Spot3{0, 12, -2}, 1.6f, -1, 8);
        _solids.tube(Rings{{{28, 98, 24}, 1.6f}, {{14, 100, 36}, 1.5f}, {{-14, 100, 36}, 1.5f}, {{-28, 98, 24}, 1.6f}},
                     {}, 8, 3);
        _solids.turned(pedals - Spot3{4, 0, 0}, {1, 0, 0}, Outline{{0, 9}, {1.4, 9}}, 14);
        _solids.rod(pedals + Spot3{7, 0, 0}, pedals + Spot3{8, -14, 6}, 1.2f, -1, 6);
        _solids.rod(pedals - Spot3{7, 0, 0}, pedals + Spot3{-8, 14, -6}, 1.2f, -1, 6);
        _leather();
        _solids.tube(Rings{{seat + Spot3{0, 4, -10}, 9, 4},
                           {seat + Spot3{0, 5, 2}, 6, 3.4f},
                           {seat + Spot3{0, 4, 14}, 2.4f, 2.4f}},
                     {}, 10, 2);
        _solids.of("pale_wood");
        _solids.tube(Rings{{{0, 76, 58}, 13, 9}, {{0, 96, 58}, 16, 12}}, {.high = 0.08f, .apart = 4}, 12, 3);
        _lamp({0, 88, 69}, 4);
    }

    void scooter() {
        _wheel({0, 24, 88}, 24, 6);
        for (const float x : {44.0f, -44.0f})
            _wheel({x, 24, -62}, 24, 6);
        _paint();
        _solids.tube(Rings{{{0, 26, 96}, 9, 16}, {{0, 48, 84}, 16, 14}, {{0, 80, 72}, 26, 5}, {{0, 104, 66}, 19, 5}},
                     {}, 16, 4);
        _solids.box({0, 26, 30}, {22, 4, 46}, 3);
        _solids.tube(Rings{{{0, 30, -14}, 20, 16}, {{0, 62, -14}, 19, 18}}, {}, 14, 5);
        _leather();
        _solids.box({0, 70, -14}, {17, 6, 26}, 4);
        _paint(0.8f);
        // A tray for four sacks of potatoes, or for whoever pushes.
        _solids.box({0, 46, -72}, {52, 4, 46}, 1);
        for (const float side : {1.0f, -1.0f}) {
            _solids.box({side * 52, 62, -72}, {2, 16, 46}, 0.8f);
            _solids.box({0, 62, -72 + side * 46}, {52, 16, 2}, 0.8f);
        }
        _solids.of("canvas");
        _solids.tube(Rings{{{-18, 52, -66}, 17, 15}, {{-20, 76, -70}, 16, 14}, {{-18, 84, -70}, 6, 6}},
                     {.high = 0.12f, .apart = 8}, 12, 3);
        _solids.of("wood");
        _solids.box({20, 64, -80}, {18, 13, 22}, 1);
        _bars({0, 112, 62}, 32);
        _lamp({0, 92, 79}, 8);
    }

    void motorcycle() {
        for (const float z : {66.0f, -66.0f})
            _wheel({0, 33, z}, 33, 6);
        _wheel({-78, 33, -34}, 33, 6);
        _metal("#6d7176", 0.5f);
        _solids.tube(Rings{{{0, 26, -10}, 16, 15}, {{0, 44, -8}, 13, 17}, {{0, 60, -6}, 9, 12}}, {}, 12, 4);
        for (const float side : {1.0f, -1.0f}) {
            for (int i = 0; i < 4; i++)
                _solids.turned({side * (12 + 4 * static_cast<float>(i)), 40, -4}, {side, 0, 0},
                               Outline{{0, 10}, {1.6, 10}}, 12);
            _solids.rod({side * 9, 94, 42}, {side * 8, 33, 66}, 2.8f, -1, 8);
            _solids.tube(Rings{{{side * 14, 34, 4}, 3.4f}, {{side * 17, 22, -20}, 3.6f}, {{side * 17, 26, -100}, 4.6f}},
                         {}, 10, 5);
        }
        _paint();
        _solids.tube(Rings{{{0, 74, -16}, 10, 8}, {{0, 79, 6}, 15, 12}, {{0, 81, 32}, 11, 10}}, {}, 16, 3);
        for (const float z : {66.0f, -66.0f})
            _solids.tube(Rings{{{0, 44, z - 34}, 9, 3},
                               {{0, 68, z - 16}, 9.5f, 3},
                               {{0, 72, z + 6}, 9.5f, 3},
                               {{0, 56, z + 29}, 9, 3}},
                         {}, 10, 4);
        // The sidecar is a little boat.
        _solids.tube(
            Rings{{{-52, 40, -72}, 20, 16}, {{-52, 44, -40}, 26, 22}, {{-52, 42, 8}, 24, 20}, {{-52, 42, 52}, 10, 9}},
            {}, 16, 5);
        _metal("#26282a", 0.1f);
        _solids.box({-52, 62, -24}, {18, 5, 22}, 4);
        _solids.of("canvas");
        _solids.rod({-52, 60, -70}, {-52, 78, -76}, 14, 12);
        _metal("#8f949a", 0.5f);
        _solids.rod({-30, 34, 20}, {0, 36, 20}, 2.6f);
        _solids.rod({-30, 34, -50}, {0, 36, -50}, 2.6f);
        _leather();
        _solids.tube(Rings{{{0, 84, -62}, 13, 6}, {{0, 82, -36}, 14, 7}, {{0, 82, -14}, 8, 5}}, {}, 12, 3);
        _bars({0, 100, 34}, 36);
        _lamp({0, 90, 52}, 9);
    }

    void car() {
        for (const float x : {66.0f, -66.0f})
            for (const float z : {122.0f, -122.0f})
                _wheel({x, 29, z}, 29, 9);
        _paint();
        _side({{-205, 34},
               {-210, 62},
               {-204, 82},
               {-120, 88},
               {96, 88},
               {190, 78},
               {206, 66},
               {208, 36},
               {158, 30},
               {150, 52},
               {122, 64},
               {94, 52},
               {86, 30},
               {-86, 30},
               {-94, 52},
               {-122, 64},
               {-150, 52},
               {-158, 30}},
              78, 5);
        _side({{-128, 86}, {-88, 134}, {-70, 140}, {24, 140}, {38, 136}, {84, 86}}, 66, 7);
        _glass();
        _side({{-74, 92}, {-62, 129}, {-26, 131}, {-26, 92}}, 67.5f, 0.5f);
        _side({{-18, 92}, {-18, 131}, {22, 131}, {34, 128}, {66, 92}}, 67.5f, 0.5f);
        _sheet_across({84, 90}, {42, 134}, 56);
        _sheet_across({-124, 92}, {-92, 133}, 56);
        _metal("#a7abad", 0.7f);
        _solids.box({0, 45, 209}, {78, 5, 4}, 2);
        _solids.box({0, 45, -211}, {78, 5, 4}, 2);
        _metal("#33363a", 0.3f);
        _solids.box({0, 65, 205}, {42, 8, 3}, 1);
        for (const float side : {1.0f, -1.0f}) {
            _lamp({side * 58, 65, 205}, 9);
            _tail({side * 60, 68, -208}, {12, 6, 2});
            _metal("#33363a", 0.3f);
            _solids.box({side * 82, 96, 66}, {6, 4, 2}, 1);
        }
        // Everything that did not fit inside.
        _solids.of("pale_wood");
        _solids.box({-8, 148, -24}, {50, 2, 52}, 0.5f);
        _solids.of("canvas");
        _solids.tube(Rings{{{-40, 157, -20}, 14, 12}, {{30, 157, -26}, 15, 11}}, {.high = 0.1f, .apart = 8}, 12, 4);
    }

    void buggy(bool is_electric) {
        const float low = is_electric ? 10.0f : 0;
        for (const float x : {76.0f, -76.0f})
            for (const float z : {98.0f, -98.0f})
                _wheel({x, 36, z}, 36, 13);
        _paint();
        if (is_electric) {
            _side({{-150, 40}, {-156, 78}, {-90, 96}, {10, 84}, {120, 68}, {158, 50}, {154, 36}}, 46, 9);
            _glass();
            _side({{-84, 92}, {-60, 132}, {0, 134}, {66, 80}}, 38, 10);
            _metal("#30363a", 0.5f);
            _side({{-60, 30}, {-60, 52}, {60, 48}, {60, 30}}, 64, 4);
            _shine("#8fe4ff", {0, 52, 155}, {30, 2.4f, 2});
            _shine("#ff5a44", {0, 76, -155}, {30, 2.4f, 2});
            for (const float side : {1.0f, -1.0f})
                _shine("#8fe4ff", {side * 65, 44, 0}, {1.6f, 2, 40});
        } else {
            _side({{-120, 36}, {-120, 58}, {70, 62}, {138, 54}, {140, 38}}, 42, 5);
            _leather();
            for (const float side : {1.0f, -1.0f}) {
                _solids.box({side * 20, 68, -14}, {15, 5, 18}, 3);
                _solids.box({side * 20, 92, -32}, {15, 22, 5}, 3);
            }
            _metal("#5d6166", 0.5f);
            _solids.box({0, 72, -88}, {26, 18, 22}, 4);
        }
        // A cage of pipes around whoever dares.
        _metal(is_electric ? "#3b4248" : "#3a3c3e", 0.4f);
        for (const float side : {1.0f, -1.0f}) {
            const Spot3 bend[] = {{side * 42, 58, 84},
                                  {side * 40, 96, 52},
                                  {side * 36, 154 - low, 8},
                                  {side * 36, 154 - low, -40},
                                  {side * 42, 60, -112}};
            for (size_t i = 0; i + 1 < std::size(bend); i++)
                _solids.rod(bend[i], bend[i + 1], 3.2f, -1, 8);
            for (const float z : {98.0f, -98.0f})
                _solids.rod({side * 36, 50, z * 0.9f}, {side * 68, 36, z}, 3.4f, -1, 8);
        }
        for (const float z : {8.0f, -40.0f})
            _solids.rod({-36, 154 - low, z}, {36, 154 - low, z}, 3.2f, -1, 8);
        if (!is_electric)
            for (const float x : {-27.0f, -9.0f, 9.0f, 27.0f})
                _lamp({x, 164, 12}, 7);
        _bars({0, 92, 40}, 18);
    }

    void truck() {
        for (const float x : {84.0f, -84.0f})
            for (const float z : {196.0f, -92.0f, -196.0f})
                _wheel({x, 48, z}, 48, z > 0 ? 13.0f : 20.0f);
        _metal("#33363a", 0.2f);
        _side({{-290, 62}, {-290, 84}, {250, 84}, {250, 62}}, 40, 3);
        _paint();
        // Bonnet, cab, mudguards.
        _side({{126, 84}, {126, 150}, {236, 142}, {262, 128}, {264, 84}}, 52, 9);
        _side({{20, 84}, {20, 214}, {34, 226}, {112, 226}, {134, 154}, {134, 84}}, 88, 10);
        for (const float side : {1.0f, -1.0f})
            _solids.tube(Rings{{{side * 80, 64, 128}, 22, 6},
                               {{side * 80, 104, 168}, 22, 6},
                               {{side * 80, 110, 206}, 22, 6},
                               {{side * 80, 84, 256}, 22, 6}},
                         {}, 12, 8);
        _glass();
        _sheet_across({132, 158}, {116, 212}, 76);
        _side({{48, 150}, {48, 208}, {104, 208}, {118, 156}}, 89, 0.5f);
        _metal("#2a2d2f", 0.3f);
        for (int i = 0; i < 7; i++)
            _solids.box({-36 + 12 * static_cast<float>(i), 112, 264}, {3, 18, 2}, 0.5f);
        _metal("#7b8084", 0.5f);
        _solids.box({0, 68, 272}, {94, 9, 6}, 2);
        for (const float side : {1.0f, -1.0f})
            _lamp({side * 66, 104, 264}, 12);
        _solids.of(Stuff{.colour = rgb(0x7a6344),
                         .print = prints::all({prints::pieces(400, 16, 1.4f, 0.25f), prints::worn()})});
        _side({{-292, 92}, {-292, 156}, {8, 156}, {8, 92}}, 104, 2);
        // Canvas over five bows.
        _solids.of("canvas");
        const Rings cover = {{{0, 206, -288}, 100, 54},
                             {{0, 206, -214}, 102, 57},
                             {{0, 204, -140}, 101, 53},
                             {{0, 206, -66}, 102, 57},
                             {{0, 206, 6}, 100, 54}};
        _solids.tube(cover, {.high = 0.04f, .apart = 34, .along = true}, 20, 8);
        _tail({84, 100, -294}, {10, 5, 2});
        _tail({-84, 100, -294}, {10, 5, 2});
    }

    void armour() {
        for (const float x : {88.0f, -88.0f})
            for (const float z : {140.0f, -140.0f})
                _wheel({x, 52, z}, 52, 16);
        _paint();
        // Slanted plates, as if folded from paper.
        _side(
            {{-250, 70}, {-262, 116}, {-236, 158}, {60, 160}, {168, 132}, {266, 100}, {262, 66}, {206, 46}, {-200, 46}},
            74, 12);
        _side({{-200, 96}, {-196, 132}, {70, 134}, {150, 108}, {140, 92}}, 104, 10);
        _side({{-112, 158}, {-92, 192}, {22, 192}, {62, 158}}, 56, 12);
        _metal("#4b5040", 0.2f);
        _solids.turned({0, 190, -30}, {0, 1, 0}, Outline{{0, 42}, {20, 34}, {24, 20}, {24, 0}}, 12);
        _solids.rod({0, 202, 0}, {0, 206, 128}, 4.6f, 3.8f);
        _solids.rod({14, 204, 0}, {14, 206, 62}, 2.4f);
        for (const float side : {1.0f, -1.0f}) {
            _metal("#23272a", 0.7f);
            _solids.box({side * 32, 150, 104}, {18, 7, 4}, 1);
            _solids.box({side * 106, 118, 30}, {1, 6, 12}, 0.4f);
            _lamp({side * 62, 108, 254}, 9);
            _tail({side * 62, 128, -256}, {10, 5, 3});
            _solids.of("canvas");
            _solids.tube(Rings{{{side * 96, 144, -150}, 13, 11}, {{side * 96, 145, -60}, 13, 12}},
                         {.high = 0.1f, .apart = 10}, 12, 5);
        }
        _metal("#6f7276", 0.4f);
        _solids.rod({-62, 160, -190}, {-66, 290, -204}, 1.4f, 0.8f, 6);
    }

private:
    void _paint(float light = 1) {
        const Colour own = {_colour.r * light, _colour.g * light, _colour.b * light};
        _solids.of(Stuff{.colour = own,
                         .shine = 0.35f,
                         .print = prints::all({prints::spots(rgb(0x74492f), 22, 0.24f), prints::worn()})});
    }
    void _metal(std::string_view colour, float shine) {
        _solids.of(Stuff{.colour = Colour::from_hex(colour), .shine = shine});
    }
    void _leather() { _metal("#3d3029", 0.2f); }
    void _glass() { _metal("#34454d", 0.9f); }
    void _shine(std::string_view colour, Spot3 at, Spot3 half) {
        _solids.of(Stuff{.colour = Colour::from_hex(colour), .wins = true, .glows = 1.05f});
        _solids.box(at, half, 0.5f);
    }
    void _tail(Spot3 at, Spot3 half) {
        _metal("#a83a2c", 0.5f);
        _solids.box(at, half, 0.6f);
    }
    void _lamp(Spot3 at, float size) {
        _metal("#8f949a", 0.6f);
        _solids.turned(at - Spot3{0, 0, size * 0.8f}, {0, 0, 1}, Outline{{0, size * 0.4}, {size * 0.8, size * 1.1}},
                       14);
        _solids.of(Stuff{.colour = rgb(0xe9e4c8), .shine = 0.9f, .wins = true});
        _solids.ball(at, {size * 0.9f, size * 0.9f, size * 0.35f}, 12);
    }

    // An outline as seen from its left side, along z and up, so wide to both sides.
    void _side(Outline outline, float half, float bevel) {
        const Stand before = _solids.stand();
        _solids.stand({before.place, {before.axes[2], before.axes[1], before.axes[0] * -1}});
        _solids.board(std::move(outline), half, bevel);
        _solids.stand(before);
    }
    // A pane from side to side between two points along z and up.
    void _sheet_across(Point low, Point high, float half) {
        const auto spot = [](float x, Point at) {
            return Spot3{x, static_cast<float>(at.y), static_cast<float>(at.x)};
        };
        const float out = low.x > high.x ? 1.5f : -1.5f;
        const Spot3 before = {0, 1, out};
        _solids.sheet(spot(-half, low) + before, spot(half, low) + before, spot(half * 0.92f, high) + before,
                      spot(-half * 0.92f, high) + before);
    }

    void _wheel(Spot3 middle, float radius, float half) {
        _metal("#2b2b2a", 0.1f);
        const double r = radius, w = half;
        for (const float side : {1.0f, -1.0f})
            _solids.turned(middle, {side, 0, 0},
                           Outline{{0, r}, {w * 0.7, r}, {w, r * 0.9}, {w, r * 0.64}, {w * 0.7, r * 0.6}}, 20);
        _metal("#7d8288", 0.5f);
        for (const float side : {1.0f, -1.0f})
            _solids.turned(
                middle + Spot3{side * half * 0.6f, 0, 0}, {side, 0, 0},
                Outline{{0, r * 0.6}, {w * 0.2, r * 0.5}, {w * 0.3, r * 0.2}, {w * 0.5, r * 0.18}, {w * 0.5, 0}}, 14);
    }
    void _spokes(Spot3 middle, float radius) {
        const double r = radius;
        _metal("#2f2f2e", 0.1f);
        _solids.turned(middle - Spot3{1.8f, 0, 0}, {1, 0, 0},
                       Outline{{0, r - 3.4}, {0, r}, {3.6, r}, {3.6, r - 3.4}, {0, r - 3.4}}, 28);
        _metal("#a2a6aa", 0.6f);
        for (int i = 0; i < 9; i++) {
            const float turn = 2 * PI * static_cast<float>(i) / 9;
            _solids.rod(middle, middle + Spot3{0, (radius - 2) * std::cos(turn), (radius - 2) * std::sin(turn)}, 0.6f,
                        -1, 4);
        }
    }
    void _bars(Spot3 middle, float half) {
        _metal("#8f949a", 0.5f);
        _solids.tube(Rings{{middle + Spot3{half, 0, -12}, 1.8f},
                           {middle + Spot3{half * 0.5f, 4, 0}, 1.8f},
                           {middle + Spot3{-half * 0.5f, 4, 0}, 1.8f},
                           {middle + Spot3{-half, 0, -12}, 1.8f}},
                     {}, 8, 3);
        _metal("#2a2a2a", 0.1f);
        for (const float side : {1.0f, -1.0f})
            _solids.rod(middle + Spot3{side * half, 0, -12}, middle + Spot3{side * half * 0.7f, 2, -6}, 2.6f);
    }

    Solids& _solids;
    const Colour _colour;
};

}

void build_vehicle(Solids& solids, std::string_view name, const Colour& paint) {
    static const std::map<std::string_view, void (*)(Vehicle&)> known = {
        {"pchelka", [](Vehicle& own) { own.bicycle(); }},      {"muravey", [](Vehicle& own) { own.scooter(); }},
        {"lastochka", [](Vehicle& own) { own.motorcycle(); }}, {"sokol", [](Vehicle& own) { own.car(); }},
        {"shmel", [](Vehicle& own) { own.buggy(false); }},     {"kometa", [](Vehicle& own) { own.buggy(true); }},
        {"groza", [](Vehicle& own) { own.truck(); }},          {"skif", [](Vehicle& own) { own.armour(); }},
    };
    const auto found = known.find(name);
    if (found == known.end())
        throw Fault(worded("there is no vehicle \"%s\"", name));
    Vehicle vehicle(solids, paint);
    found->second(vehicle);
}
