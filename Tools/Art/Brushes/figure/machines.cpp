#include "Tools/Art/Brushes/figure/machines.h"

#include <map>

#include "Platform/Core/format.h"
#include "Tools/Art/Brushes/figure/limbs.h"
#include "Tools/Art/Solids/prints.h"

namespace {

constexpr float PI = 3.14159265f;

class Machine {
public:
    Machine(Solids& solids, const Gait& gait, float broken) : _solids(solids), _gait(gait), _broken(broken) {}

    void drone() {
        // It hovers; hit, it tumbles to the ground.
        _solids.stand(
            Stand().moved({0, 24 * (1 - _broken), 0}).turned(0, -14 * _gait.stride - 24 * _broken, 32 * _broken));
        _metal("#4b4f4e", 0.3f);
        _solids.box({0, 6, 0}, {5, 3.2f, 9}, 1.2f);
        _metal("#7c7048", 0.1f);
        _solids.box({0, 10, -1}, {4, 1.6f, 6}, 0.6f);
        for (const float x : {1.0f, -1.0f})
            for (const float z : {1.0f, -1.0f}) {
                const Spot3 end = {x * 21, 7, z * 19};
                _metal("#35393a", 0.3f);
                _solids.rod({x * 3, 6, z * 5}, end, 1.5f, 1.3f, 8);
                _solids.rod(end + Spot3{0, -4, 0}, end + Spot3{0, 3.5f, 0}, 2.4f, 2, 10);
                _metal("#9da19a", 0.4f);
                const float turn = x * 0.9f + z * 0.5f + _gait.stride;
                const Spot3 blade = {13 * std::cos(turn), 0, 13 * std::sin(turn)};
                const Spot3 points[] = {end + Spot3{0, 4.4f, 0} - blade, end + Spot3{0, 4.4f, 0},
                                        end + Spot3{0, 4.4f, 0} + blade};
                _solids.strip(points, 1.7f, {0, 1, 0.2f}, 0.9f);
            }
        // What it carries, and what it sees with.
        _metal("#5d6a3c", 0.15f);
        _solids.turned({0, -1, -9}, {0, -0.1f, 1}, std::vector<Point>{{0, 1}, {4, 2.6}, {12, 3.2}, {19, 2}, {23, 0.4}},
                       10);
        _light("#ff5a38", {0, 6, 9.6f}, 2);
    }

    void beetle() {
        const float tall = 46 * (1 - 0.3f * _gait.crouch);
        _roll();
        _legs(3, 27, 62, tall, 52, 3.6f, "#4d4a44");
        _paint("#8a4a2e");
        // A car's bonnet became its back.
        const Ring shell[] = {{{0, tall + 2, -44}, 14, 8},
                              {{0, tall + 10, -24}, 30, 19},
                              {{0, tall + 9, 4}, 31, 20},
                              {{0, tall + 2, 27}, 22, 13}};
        _solids.tube(shell, {.high = 0.05f, .apart = 16}, 18, 4);
        _metal("#6c6a63", 0.3f);
        for (const float z : {-24.0f, -6.0f, 12.0f})
            _solids.tube(std::vector<Ring>{{{0, tall + 10, z}, 32, 21}, {{0, tall + 10, z + 2.6f}, 32, 21}}, {}, 18, 3);
        _solids.box({10, tall + 31, -8}, {4, 7, 4}, 1);
        _solids.rod({-9, tall + 26, -14}, {-12, tall + 48, -24}, 2, 2);
        _metal("#51544f", 0.4f);
        const Spot3 head = {0, tall - 2 + 8 * _gait.head, 36 + _gait.reach};
        _solids.box(head, {13, 8, 9}, 2.5f);
        for (const float side : {1.0f, -1.0f}) {
            _light("#ffd98a", head + Spot3{side * 7, 3, 9}, 3);
            _metal("#a7aaa6", 0.6f);
            const float open = 8 + 9 * _gait.bite;
            _solids.tube(std::vector<Ring>{{head + Spot3{side * 9, -5, 6}, 2.6f},
                                           {head + Spot3{side * (open + 6), -9, 19}, 2.2f},
                                           {head + Spot3{side * open * 0.4f, -10, 30}, 0.7f}},
                         {}, 8, 2.5f);
        }
    }

    void harvester() {
        const float tall = 120 * (1 - 0.25f * _gait.crouch);
        _roll();
        _legs(2, 34, 66, tall, 92, 6, "#5b5750");
        _paint("#94452f");
        _solids.box({0, tall + 14, -10}, {32, 26, 44}, 5);
        _solids.tube(std::vector<Ring>{{{0, tall + 8, 30}, 24, 18}, {{0, tall - 8, 62 + _gait.reach}, 17, 13}}, {}, 14,
                     4);
        _metal("#6a6861", 0.25f);
        _solids.rod({16, tall + 38, -34}, {18, tall + 72, -42}, 5, 5);
        _solids.box({0, tall + 42, -6}, {20, 4, 26}, 1);
        for (const float side : {1.0f, -1.0f}) {
            // Sickles where arms would be.
            const Spot3 shoulder = {side * 34, tall + 24, 24},
                        hand = {side * 54, tall + 36 + 40 * _gait.head + 30 * _gait.bite, 66 + 2 * _gait.reach};
            _metal("#55524b", 0.3f);
            _solids.tube(
                std::vector<Ring>{
                    {shoulder, 7}, {between(shoulder, hand, 0.5f) + Spot3{side * 14, 20, 0}, 6}, {hand, 4.5f}},
                {}, 10, 4);
            _metal("#b9bcb4", 0.7f);
            _solids.tube(std::vector<Ring>{{hand, 3.4f, 1.5f},
                                           {hand + Spot3{-side * 6, 10, 34}, 4.4f, 1.2f},
                                           {hand + Spot3{-side * 18, -20, 58}, 1, 0.5f}},
                         {}, 8, 4);
            _light("#dff0ff", {side * 12, tall + 32, 34.5f}, 5);
        }
        _teeth({0, tall - 16, 78 + _gait.reach}, 34, 13);
        _light("#ff9b3a", {0, tall + 6, 34}, 5);
    }

    void guard() {
        const float lean = -10.0f * _gait.bite + 14 * std::min(0.0f, _gait.head);
        _solids.stand(Stand().turned(0, 86 * _broken));
        const float down = 10 * _gait.crouch;
        const Spot3 hips = {0, 108 - down, 0};
        for (const float side : {1.0f, -1.0f}) {
            Spot3 foot = {side * 17, 10 + std::max(0.0f, -side * _gait.stride) * 9,
                          side * _gait.stride * 34 + side * 3};
            _limb(hips + Spot3{side * 13, 0, 0}, foot, 54, 52, {0, 0, 1}, 8, "#4e5552");
            _metal("#3d4341", 0.3f);
            _solids.box(foot + Spot3{0, -5, 6}, {8, 5, 16}, 2);
            _metal("#a5a38f", 0.2f);
            _solids.tube(std::vector<Ring>{{between(hips, foot, 0.5f) + Spot3{side * 8, 6, 7}, 8, 6},
                                           {between(hips, foot, 0.85f) + Spot3{side * 3, 0, 5}, 6, 5}},
                         {}, 10, 4);
        }
        const Stand before = _solids.stand();
        _solids.stand(before.moved(hips).turned(0, lean - 6));
        // Pale plates over a dark frame, a hexagon on the breast.
        _metal("#454b49", 0.3f);
        _solids.tube(
            std::vector<Ring>{{{0, -8, 0}, 19, 13}, {{0, 20, 0}, 15, 11}, {{0, 46, 0}, 27, 17}, {{0, 68, -2}, 16, 11}},
            {}, 14, 4);
        _metal("#aba894", 0.25f);
        _solids.box({0, 48, 11}, {21, 16, 8}, 4);
        for (const float side : {1.0f, -1.0f})
            _solids.ball({side * 32, 62, 0}, {13, 11, 14}, 12);
        _metal("#59605c", 0.3f);
        _solids.tube(std::vector<Ring>{{{0, 68, 2}, 9, 9}, {{0, 80, 4}, 11, 12}, {{0, 92, 3}, 8, 10}}, {}, 12, 3);
        _light("#ff6a3c", {0, 82, 15}, 3.2f, {7.5f, 1.8f, 2});
        _light("#ff9b3a", {0, 50, 19.5f}, 3.4f);
        Spot3 left = {34, 22, 34}, right = {-34, 30 + 60 * _gait.bite, 30 + 24 * _gait.bite};
        _limb({32, 58, 0}, left, 34, 34, {0.6f, -1, -0.3f}, 6.5f, "#4e5552");
        _limb({-32, 58, 0}, right, 34, 34, {-0.6f, -1, -0.3f}, 6.5f, "#4e5552");
        _metal("#7d8078", 0.3f);
        _solids.box(left + Spot3{2, 4, 8}, {18, 32, 2.5f}, 2);
        _paint("#8c4a33");
        _solids.box(left + Spot3{2, 12, 10.6f}, {14, 3, 0.6f}, 0.2f);
        _metal("#33383a", 0.4f);
        _solids.rod(right + Spot3{0, -10, -4}, right + Spot3{-4, 34, 36}, 2.8f, 3.4f);
        _light("#9fd8ff", right + Spot3{-4, 35, 37}, 4);
        _solids.stand(before);
    }

    void white_robot() {
        _solids.stand(Stand().turned(0, 84 * _broken));
        const Spot3 hips = {0, 44 - 6 * _gait.crouch, 0};
        for (const float side : {1.0f, -1.0f}) {
            Spot3 foot = {side * 9, 5 + std::max(0.0f, -side * _gait.stride) * 5, side * _gait.stride * 14};
            _limb(hips + Spot3{side * 8, 0, 0}, foot, 22, 21, {0, 0, 1}, 3.6f, "#74776f");
            _metal("#c9c7b8", 0.35f);
            _solids.box(foot + Spot3{0, -1, 3}, {5, 3.5f, 9}, 1.6f);
        }
        _metal("#d6d3c2", 0.4f);
        _solids.tube(
            std::vector<Ring>{
                {hips + Spot3{0, -4, 0}, 12, 10}, {hips + Spot3{0, 16, 0}, 16, 13}, {hips + Spot3{0, 32, 0}, 13, 10}},
            {}, 16, 3);
        _paint("#9a5a3c");
        _solids.box(hips + Spot3{0, 15, 12.4f}, {6, 5, 1}, 0.4f);
        const Spot3 head = hips + Spot3{0, 48 + 4 * _gait.head, 2};
        _metal("#d6d3c2", 0.4f);
        _solids.box(head, {13, 10, 10}, 4);
        _metal("#2d3638", 0.6f);
        _solids.box(head + Spot3{0, 0, 9.4f}, {10, 6, 1.4f}, 1);
        for (const float side : {1.0f, -1.0f}) {
            _light("#8fe0e6", head + Spot3{side * 4.6f, 1, 10.6f}, 2);
            Spot3 hand = {side * (22 + 4 * _gait.bite), hips.y + 6 + 22 * _gait.bite, 12 + 10 * _gait.bite};
            _limb(hips + Spot3{side * 15, 26, 0}, hand, 17, 17, {side * 0.6f, -1, -0.4f}, 3, "#74776f");
            _metal("#c9c7b8", 0.35f);
            _solids.ball(hand, {4.4f, 4.4f, 4.4f}, 8);
        }
        _metal("#74776f", 0.4f);
        _solids.rod(head + Spot3{6, 9, -2}, head + Spot3{9, 24, -4}, 0.9f, 0.9f, 6);
        _light("#ff9b3a", head + Spot3{9, 25, -4}, 1.6f);
    }

    // A log house that leans forward, a drill below, two legs of trunks and roots.
    void house() {
        const float high = _broken > 0 ? 190 * (1 - _broken) + 30 : 205 - 30 * _gait.crouch;
        const Stand before = Stand().turned(0, 0, 13 * _broken);
        _solids.stand(before);
        if (_broken < 0.8f)
            for (const float side : {1.0f, -1.0f}) {
                const Spot3 hip = {side * 62, high + 8, 0};
                Spot3 foot = {side * (78 + 60 * _broken), 16 + std::max(0.0f, -side * _gait.stride) * 40,
                              side * _gait.stride * 72 + 8};
                const Spot3 knee = limbs::joint(hip, foot, 135, 130, {0, 0, -1});
                _bark();
                _solids.tube(std::vector<Ring>{{hip, 34, 38},
                                               {between(hip, knee, 0.6f), 25, 28},
                                               {knee, 18},
                                               {between(knee, foot, 0.5f), 13},
                                               {foot, 15}},
                             {.high = 0.18f, .apart = 16, .along = true}, 14, 7);
                for (const float toe : {-0.7f, 0.0f, 0.7f}) {
                    const Spot3 way = {std::sin(toe), 0, std::cos(toe)};
                    _solids.tube(
                        std::vector<Ring>{
                            {foot, 11}, {foot + way * 36 + Spot3{0, 2, 0}, 8}, {foot + way * 66 + Spot3{0, -14, 0}, 2}},
                        {.high = 0.1f, .apart = 12}, 8, 6);
                }
                _solids.tube(std::vector<Ring>{{foot, 9}, {foot + Spot3{0, -6, -34}, 2}}, {}, 8, 6);
            }
        _solids.stand(
            before.moved({0, high, -10}).turned(0, -8 - 14 * _gait.bite + 8 * std::min(0.0f, _gait.head), 6 * _broken));
        _drill();
        _walls();
        _roof();
    }

    // A combine harvester on six legs, sheaves on its back like passengers, its cab empty.
    void colossus(bool is_armada) {
        const float tall = _broken > 0 ? 250 * (1 - _broken) + 28 : 260 - 40 * _gait.crouch;
        _solids.stand(Stand().turned(0, 0, 3 * _broken));
        const std::string_view body = is_armada ? "#59655a" : "#9a4a33";
        _legs(3, 120, 190, tall, 260 * (1 - 0.4f * _broken), 13, "#5d5850");
        _paint(body);
        _solids.tube(std::vector<Ring>{{{0, tall + 26, -216}, 62, 48},
                                       {{0, tall + 36, -150}, 88, 64},
                                       {{0, tall + 40, -30}, 92, 68},
                                       {{0, tall + 40, 90}, 84, 62},
                                       {{0, tall + 34, 160}, 60, 46}},
                     {.high = 0.04f, .apart = 50}, 14, 14);
        _solids.box({0, tall + 66, -60}, {70, 34, 130}, 10);
        for (const float side : {1.0f, -1.0f}) {
            // Mudguards, a ladder, and a hose that nobody fixed.
            _solids.box({side * 84, tall + 66, -100}, {18, 7, 52}, 4);
            _metal("#3d3e3b", 0.2f);
            for (int i = 0; i < 5; i++)
                _solids.box({side * 93, tall + 12 + 11 * static_cast<float>(i), -112}, {3, 2.6f, 34}, 0.6f);
            _solids.tube(std::vector<Ring>{{{side * 80, tall + 84, -40}, 6},
                                           {{side * 112, tall + 40, 0}, 6},
                                           {{side * 92, tall - 8, 70}, 6},
                                           {{side * 50, tall - 20, 130}, 6}},
                         {}, 8, 8);
            _paint(body);
        }
        _solids.tube(std::vector<Ring>{{{0, tall + 30, 140}, 62, 50},
                                       {{0, tall - 40 + 60 * _broken, 240 + 4 * _gait.reach}, 50, 44},
                                       {{0, tall - 110 + 124 * _broken, 300 + 4 * _gait.reach}, 60, 38}},
                     {}, 16, 12);
        _metal("#6d6a62", 0.25f);
        for (const float z : {-150.0f, -60.0f, 40.0f})
            _solids.box({0, tall + 40, z}, {92, 50, 5}, 2);
        _cab(tall, is_armada);
        _load(tall, is_armada);
        for (const float side : {1.0f, -1.0f}) {
            // The governor: warm copper, where to hit it.
            _metal("#c07a40", 0.5f);
            _solids.turned({side * 86, tall + 44, 40}, {side, 0, 0},
                           std::vector<Point>{{0, 34}, {8, 34}, {12, 20}, {20, 18}, {22, 0}}, 16);
            _light("#ffb545", {side * 108, tall + 44, 40}, 12, {5, 15, 15});
            const Spot3 shoulder = {side * 70, tall + 90, 150};
            const Spot3 hand = {side * (120 - 30 * _gait.bite),
                                tall + 170 - 150 * _gait.bite - 50 * _broken + 40 * _gait.head, 290 + 60 * _gait.bite};
            _metal("#6a655b", 0.3f);
            _solids.tube(
                std::vector<Ring>{{shoulder, 16},
                                  {between(shoulder, hand, 0.5f) + Spot3{side * 20, 70 * (1 - _broken), 0}, 13},
                                  {hand, 9}},
                {}, 10, 10);
            _metal("#c4c6bc", 0.6f);
            _solids.tube(std::vector<Ring>{{hand, 10, 4},
                                           {hand + Spot3{-side * 10, 10, 80}, 12, 3},
                                           {hand + Spot3{-side * 30, -70, 130}, 2, 1}},
                         {}, 8, 8);
        }
        _teeth({0, tall - 150 + 174 * _broken, 340 + 4 * _gait.reach}, 165, 44);
    }

    // Segments like a train of hives, a ring of teeth in front.
    void centipede() {
        const float tall = 150 - 30 * _gait.crouch - 90 * _broken;
        _solids.stand(Stand().turned(0, 0, 14 * _broken));
        for (int i = 0; i < 6; i++) {
            const auto place = static_cast<float>(i);
            const float rise =
                std::max(0.0f, 2 - place) * 62 * (1 - _broken) + 20 * _gait.head * std::max(0.0f, 2 - place);
            const Spot3 middle = {26 * std::sin(place * 1.1f + _gait.stride), tall + rise,
                                  200 - place * 92 + _gait.reach * (place < 2 ? 4.0f : 0)};
            const float wide = 64 - place * 5;
            _metal(i % 2 == 0 ? "#b1a78a" : "#8f8870", 0.2f);
            const size_t first = _solids.triangles.size();
            _solids.tube(std::vector<Ring>{{middle + Spot3{0, 0, -52}, wide * 0.55f, wide * 0.5f},
                                           {middle + Spot3{0, 4, -14}, wide, wide * 0.9f},
                                           {middle + Spot3{0, 3, 22}, wide * 0.96f, wide * 0.86f},
                                           {middle + Spot3{0, 0, 46}, wide * 0.6f, wide * 0.55f}},
                         {.high = 0.07f, .apart = 18}, 16, 7);
            // Plates of steel over what grew beneath, bristles between them.
            _metal("#54574f", 0.35f);
            limbs::fur(_solids, first, {.count = 70, .longest = 30, .swept = {0, 0.5f, -0.8f}, .above = middle.y});
            for (const float z : {-26.0f, 10.0f})
                _solids.tube(std::vector<Ring>{{middle + Spot3{0, 8, z}, wide * 1.03f, wide * 0.93f},
                                               {middle + Spot3{0, 8, z + 13}, wide * 1.03f, wide * 0.93f}},
                             {}, 16, 8);
            _light("#ff8a3c", middle + Spot3{0, wide * 0.9f, 2}, 9, {15, 7, 9});
            for (const float side : {1.0f, -1.0f}) {
                _light("#ff8a3c", middle + Spot3{side * wide * 0.98f, 14, -4}, 6, {5, 10, 6});
                if (i == 0 && _broken < 0.5f) {
                    // Those that rear up end in claws.
                    Spot3 claw = middle + Spot3{side * 100, -40 + 70 * _gait.bite, 90};
                    _limb(middle + Spot3{side * 40, -20, 10}, claw, 80, 80, {side * 1.0f, 0.6f, 0}, 10, "#4a4d48");
                    continue;
                }
                const float swing = _gait.stride * ((i % 2 == 0) == (side > 0) ? 1.0f : -1.0f);
                Spot3 foot = {side * (wide + 74), 4 + std::max(0.0f, -swing) * 24, middle.z + swing * 32};
                _limb(middle + Spot3{side * wide * 0.7f, -wide * 0.4f, 0}, foot, 92, 150, {side * 0.5f, 1, 0}, 9,
                      "#4a4d48");
            }
        }
        const Spot3 head = {26 * std::sin(_gait.stride), tall + 124 * (1 - _broken) + 40 * _gait.head,
                            252 + 4 * _gait.reach};
        _metal("#4a4d48", 0.3f);
        _solids.turned(head, {0, 0, 1}, std::vector<Point>{{-14, 44}, {10, 48}, {20, 40}, {12, 30}, {-6, 26}, {-6, 0}},
                       20);
        _light("#ff5230", head + Spot3{0, 0, 2}, 20, {20, 20, 6});
        for (int i = 0; i < 10; i++) {
            const float turn = 2 * PI * static_cast<float>(i) / 10, out = 44 + 12 * _gait.bite;
            _metal("#d8d4c2", 0.5f);
            _solids.rod(head + Spot3{out * std::cos(turn), out * std::sin(turn), 14},
                        head + Spot3{(out - 22) * std::cos(turn), (out - 22) * std::sin(turn), 44}, 5.5f, 1, 6);
        }
    }

    // A heart of fire in a torn shell of plates; its pupil looks at whoever comes.
    void core() {
        _solids.stand(Stand().moved({0, 170, 0}));
        const float alive = 1 - _broken;
        if (_broken < 0.9f) {
            _light("#ff8a32", {0, 0, 0}, 96 * (0.75f + 0.25f * alive), {}, true);
            _light("#ffd27a", {0, 0, 40}, 68, {}, true);
            _metal("#160d0b", 0);
            _solids.ball({0, 0, 96}, {26 + 10 * _gait.bite, 30 + 8 * _gait.bite, 20}, 20);
        } else {
            _metal("#2b2320", 0.05f);
            _solids.ball({0, 0, 0}, {92, 84, 92}, 24);
            _light("#e0521e", {20, 10, 84}, 5, {26, 3, 8}, true);
            _light("#e0521e", {-24, -26, 80}, 5, {4, 22, 8}, true);
        }
        for (int i = 0; i < 130; i++) {
            // Evenly over the ball, but for the torn side.
            const float up = 1 - 2 * (static_cast<float>(i) + 0.5f) / 130, turn = 2.39996f * static_cast<float>(i),
                        out = std::sqrt(1 - up * up);
            const Spot3 way = {out * std::cos(turn), up, out * std::sin(turn)};
            if (way.z > 0.52f || (way.z > 0.2f && cloud(way * 3, 5) < 0.45f))
                continue;
            const float far = 138 + 14 * cloud(way * 4, 7) + 16 * _gait.bite - 60 * _broken * cloud(way * 2, 8);
            const Spot3 side = unit(cross(way, {0.1f, 1, 0})), other = cross(way, side);
            const Stand here = _solids.stand();
            _solids.stand({here.outward(way * far), {side, other, way}});
            _metal(i % 3 == 0 ? "#6e6a62" : "#54544f", 0.3f);
            const std::vector<Point> plate = {{25, 0},  {12.5, 21.6},   {-12.5, 21.6},
                                              {-25, 0}, {-12.5, -21.6}, {12.5, -21.6}};
            _solids.board(plate, 3, 1.5f);
            _solids.stand(here);
        }
        _metal("#3d3d3b", 0.2f);
        for (int i = 0; i < 9; i++) {
            const float turn = 2 * PI * static_cast<float>(i) / 9 + 0.2f;
            const Spot3 end = {150 * std::cos(turn), i % 3 == 0 ? 165.0f : -168, 130 * std::sin(turn)};
            const Spot3 from = {84 * std::cos(turn), end.y > 0 ? 90.0f : -90, 84 * std::sin(turn)};
            _solids.tube(
                std::vector<Ring>{{from, 9}, {between(from, end, 0.5f) + Spot3{0, 20 * _gait.stride, 12}, 7}, {end, 4}},
                {.high = 0.1f, .apart = 12}, 8, 8);
        }
    }

private:
    void _metal(std::string_view colour, float shine) {
        _solids.of(Stuff{.colour = Colour::from_hex(colour), .shine = shine, .print = prints::worn()});
    }
    // Paint of which rust has taken its part.
    void _paint(std::string_view colour) {
        _solids.of(Stuff{.colour = Colour::from_hex(colour),
                         .shine = 0.2f,
                         .print = prints::all({prints::spots(rgb(0x6b4431), 26, 0.36f), prints::worn()})});
    }
    void _bark() {
        _solids.of(Stuff{.colour = rgb(0x6d5a44), .print = prints::all({prints::wood(1), prints::worn()})});
    }
    // Whatever is beaten has its lights out.
    void _light(std::string_view colour, Spot3 at, float size, Spot3 radii = {}, bool always = false) {
        const Colour own = Colour::from_hex(colour);
        const bool is_out = _broken > 0.5f && !always;
        _solids.of(is_out ? Stuff{.colour = own.mixed(rgb(0x2a2a28), 0.75f), .shine = 0.4f, .wins = true}
                          : Stuff{.colour = own, .wins = true, .glows = 1.05f});
        _solids.ball(at, radii.x > 0 ? radii : Spot3{size, size, size * 0.7f}, size > 40 ? 24 : 10);
    }
    void _roll() { _solids.stand(Stand().turned(0, 0, 172 * _broken)); }

    void _limb(Spot3 from, Spot3& to, float upper, float lower, Spot3 bent, float thick, std::string_view colour) {
        const Spot3 knee = limbs::joint(from, to, upper, lower, bent);
        _metal(colour, 0.3f);
        _solids.rod(from, knee, thick, thick * 0.85f, 10);
        _solids.rod(knee, to, thick * 0.85f, thick * 0.6f, 10);
        _solids.ball(knee, Spot3{1, 1, 1} * (thick * 1.25f), 8);
        // A piston beside the upper half.
        _metal("#a3a49c", 0.5f);
        _solids.rod(between(from, knee, 0.15f) + Spot3{0, thick, thick},
                    between(from, knee, 0.9f) + Spot3{0, thick * 0.9f, thick * 0.9f}, thick * 0.3f, -1, 6);
    }

    void _legs(int pairs, float wide, float spread, float tall, float reach, float thick, std::string_view colour) {
        for (int i = 0; i < pairs; i++)
            for (const float side : {1.0f, -1.0f}) {
                const float along = pairs == 1 ? 0 : 1 - 2 * static_cast<float>(i) / static_cast<float>(pairs - 1);
                const float swing = _gait.stride * ((i % 2 == 0) == (side > 0) ? 1.0f : -1.0f);
                const Spot3 hip = {side * wide * 0.7f, tall, along * wide * 0.9f};
                Spot3 foot = {side * spread, thick * 0.5f + std::max(0.0f, -swing) * tall * 0.16f,
                              along * spread * 1.05f + swing * tall * 0.2f};
                foot = between(foot, hip + Spot3{side * 10, -tall * 0.4f, 0},
                               std::min(1.0f, _broken) * (_broken > 0.3f ? 0.6f : 0.2f));
                _limb(hip, foot, reach * 0.62f, reach * 0.8f, {side * 0.55f, 1, along * 0.3f}, thick, colour);
                _metal("#3b3a36", 0.2f);
                _solids.ball(foot, {thick * 1.5f, thick * 0.8f, thick * 1.8f}, 8);
            }
    }

    // A reel with steel teeth: the danger.
    void _teeth(Spot3 at, float wide, float radius) {
        _metal("#7d4a36", 0.2f);
        _solids.rod(at - Spot3{wide, 0, 0}, at + Spot3{wide, 0, 0}, radius * 0.55f, -1, 12);
        for (const float side : {1.0f, -1.0f})
            _solids.turned(at + Spot3{side * wide, 0, 0}, {side, 0, 0},
                           std::vector<Point>{{0, radius * 1.15}, {radius * 0.2, radius * 1.15}}, 14);
        _metal("#d3d5cc", 0.7f);
        const int rows = 6, across = 11;
        for (int row = 0; row < rows; row++)
            for (int i = 0; i < across; i++) {
                const float turn = 2 * PI * static_cast<float>(row) / rows + 0.5f * _gait.stride;
                const float x = wide * (2 * (static_cast<float>(i) + 0.5f) / across - 1);
                const Spot3 out = {0, std::cos(turn), std::sin(turn)};
                _solids.rod(at + Spot3{x, 0, 0} + out * (radius * 0.5f), at + Spot3{x, 0, 0} + out * (radius * 1.5f),
                            radius * 0.12f, radius * 0.05f, 5);
            }
    }

    void _cab(float tall, bool is_armada) {
        const Spot3 cab = {0, tall + 150, 96};
        _paint(is_armada ? "#59655a" : "#8f4631");
        _solids.box(cab + Spot3{0, 46, 0}, {50, 7, 46}, 4);
        _solids.box(cab + Spot3{0, -40, 0}, {46, 10, 42}, 4);
        for (const float x : {1.0f, -1.0f})
            for (const float z : {1.0f, -1.0f})
                _solids.box(cab + Spot3{x * 42, 0, z * 38}, {4, 42, 4}, 1);
        _solids.of(Stuff{.colour = rgb(0x24303a), .shine = 0.9f});
        _solids.box(cab, {41, 38, 37}, 2);
        for (const float x : {-36.0f, -13.0f, 13.0f, 36.0f})
            _light(is_armada ? "#ff6a4a" : "#e6f4ff", cab + Spot3{x, 58, 44}, 8);
        _metal("#6d6a62", 0.3f);
        // A bent pipe at the back blows the chaff.
        _solids.tube(std::vector<Ring>{{{40, tall + 90, -120}, 15},
                                       {{46, tall + 210, -140}, 14},
                                       {{50, tall + 236, -220}, 13},
                                       {{52, tall + 190, -290}, 12}},
                     {}, 12, 10);
    }

    void _load(float tall, bool is_armada) {
        if (is_armada) {
            // Guns of other machines, welded on.
            for (const float x : {-46.0f, 0.0f, 46.0f}) {
                _metal("#4c524c", 0.3f);
                _solids.box({x, tall + 122, -70}, {19, 19, 50}, 5);
                _solids.rod({x, tall + 128, -30}, {x, tall + 150, 70}, 7, 6);
            }
            return;
        }
        for (int i = 0; i < 5; i++) {
            const float z = -170 + 46 * static_cast<float>(i);
            _solids.of(Stuff{.colour = rgb(0xb3945a), .print = prints::worn()});
            const size_t first = _solids.triangles.size();
            _solids.tube(
                std::vector<Ring>{
                    {{-6, tall + 100, z}, 30, 20}, {{0, tall + 142, z}, 19, 14}, {{4, tall + 190, z}, 27, 20}},
                {.high = 0.1f, .apart = 7, .along = true}, 12, 8);
            limbs::fur(_solids, first, {.count = 60, .longest = 24, .swept = {0, 1, 0}, .above = tall + 150});
        }
    }

    void _drill() {
        _metal("#8b8d86", 0.5f);
        _solids.turned({0, 4, 0}, {0, -1, 0}, std::vector<Point>{{0, 34}, {16, 34}, {22, 22}, {110, 5}, {122, 0}}, 16);
        for (int i = 0; i < 26; i++) {
            const float turn = 0.55f * static_cast<float>(i) + 2 * _gait.stride,
                        down = -18 - 3.6f * static_cast<float>(i), out = 27 - 0.85f * static_cast<float>(i);
            _solids.rod({0, down, 0}, {out * std::cos(turn), down - 2, out * std::sin(turn)}, 4, 3, 5);
        }
    }

    void _walls() {
        constexpr float WIDE = 86, DEEP = 96, HIGH = 13;
        for (int i = 0; i < 7; i++) {
            const float y = 12 + static_cast<float>(i) * HIGH * 1.5f;
            _solids.of(Stuff{.colour = i % 3 == 1 ? rgb(0x8a7458) : rgb(0x7a664c),
                             .print = prints::all({prints::wood(1), prints::worn()})});
            for (const float side : {1.0f, -1.0f}) {
                _solids.rod({-WIDE - 14, y, side * DEEP}, {WIDE + 14, y, side * DEEP}, 10.5f, -1, 8);
                _solids.rod({side * WIDE, y + 9, -DEEP - 14}, {side * WIDE, y + 9, DEEP + 14}, 10.5f, -1, 8);
            }
        }
        for (const float turn : {0.0f, 90.0f, 180.0f, 270.0f}) {
            const Stand before = _solids.stand();
            _solids.stand(before.turned(turn));
            const float out = (turn == 0 || turn == 180 ? DEEP : WIDE) + 10;
            for (const float x : turn == 180 ? std::vector<float>{}
                                 : turn == 0 ? std::vector<float>{-38, 38}
                                             : std::vector<float>{0}) {
                _solids.of(Stuff{.colour = rgb(0x5f86a0)});
                _solids.box({x, 78, out}, {25, 28, 3}, 1);
                _solids.of(_broken > 0.5f ? Stuff{.colour = rgb(0x20242a), .shine = 0.6f}
                                          : Stuff{.colour = rgb(0xffd676), .wins = true, .glows = 1.05f});
                _solids.box({x, 78, out + 2}, {18, 21, 3}, 0.5f);
                _solids.of(Stuff{.colour = rgb(0xcfd0c0)});
                _solids.box({x, 78, out + 5.5f}, {2.2f, 21, 0.8f}, 0.2f);
                _solids.box({x, 84, out + 5.5f}, {18, 2.2f, 0.8f}, 0.2f);
                for (const float side : {1.0f, -1.0f}) {
                    _solids.of(Stuff{.colour = rgb(0x4f7896), .print = prints::worn()});
                    _solids.box({x + side * 32, 78, out + 3}, {8, 27, 2}, 0.8f);
                }
            }
            _solids.stand(before);
        }
    }

    void _roof() {
        const Stand before = _solids.stand();
        for (const float side : {1.0f, -1.0f}) {
            _solids.stand(before.moved({side * 60, 178, 0}).turned(0, 0, side * 40));
            _solids.of(Stuff{
                .colour = rgb(0x75584a),
                .print = prints::all({prints::pieces(16, 20, 1.6f, 0.35f), prints::spots(rgb(0x5d6a42), 40, 0.36f)})});
            _solids.box({0, 0, 0}, {92, 5, 126}, 2);
        }
        _solids.stand(before);
        for (const float z : {1.0f, -1.0f}) {
            _solids.of(Stuff{.colour = rgb(0x836c50), .print = prints::pieces(12, 300, 1.2f, 0.3f)});
            _solids.stand(before.moved({0, 134, z * 98}));
            _solids.board({{-100, 0}, {100, 0}, {0, 84}}, 5, 1);
        }
        _solids.stand(before);
        _solids.of(Stuff{.colour = rgb(0x8b5442), .print = prints::pieces(14, 8, 1, 0.3f)});
        _solids.box({-42, 236, -40}, {15, 40, 15}, 2);
        // A derrick rises from the ridge.
        _metal("#6a6a62", 0.3f);
        for (int i = 0; i < 4; i++) {
            const float x = i % 2 == 0 ? 24.0f : -24, z = i < 2 ? 24.0f : -24;
            _solids.rod({x + 20, 196, z}, {20 + x * 0.2f, 340, z * 0.2f}, 3.4f, 2.4f, 6);
        }
        for (int i = 0; i < 4; i++) {
            const float y = 215 + 32 * static_cast<float>(i), out = 22 - 5 * static_cast<float>(i);
            _solids.rod({20 - out, y, out}, {20 + out, y + 24, out}, 2, 2, 5);
            _solids.rod({20 + out, y, out}, {20 - out, y + 24, out}, 2, 2, 5);
            _solids.rod({20 + out, y, out}, {20 + out, y + 24, -out}, 2, 2, 5);
        }
        _light("#ff4a34", {20, 346, 0}, 7);
    }

    Solids& _solids;
    const Gait& _gait;
    const float _broken;
};

}

void build_machine(Solids& solids, std::string_view name, const Gait& gait, float broken) {
    static const std::map<std::string_view, void (*)(Machine&)> known = {
        {"fpv_drone", [](Machine& own) { own.drone(); }},         {"scrap_beetle", [](Machine& own) { own.beetle(); }},
        {"harvester", [](Machine& own) { own.harvester(); }},     {"hive_guard", [](Machine& own) { own.guard(); }},
        {"white_robot", [](Machine& own) { own.white_robot(); }}, {"izbushka_1376", [](Machine& own) { own.house(); }},
        {"kolos_773", [](Machine& own) { own.colossus(false); }}, {"armada", [](Machine& own) { own.colossus(true); }},
        {"uley_hypernet", [](Machine& own) { own.centipede(); }}, {"uley_core", [](Machine& own) { own.core(); }},
    };
    const auto found = known.find(name);
    if (found == known.end())
        throw Fault(worded("there is no machine \"%s\"", name));
    Machine machine(solids, gait, broken);
    found->second(machine);
    solids.stand({});
}
