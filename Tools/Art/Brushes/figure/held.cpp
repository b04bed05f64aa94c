#include "Tools/Art/Brushes/figure/held.h"

#include "Tools/Art/Brushes/figure/limbs.h"

namespace {

using held::Hands;

void add_basket(Solids& solids, Spot3 hand) {
    limbs::of_worn(solids, "pale_wood");
    const Ring basket[] = {
        {hand + Spot3{0, -15, 0}, 12, 9}, {hand + Spot3{0, -22, 0}, 12, 9}, {hand + Spot3{0, -29, 0}, 9, 7}};
    solids.tube(basket, {.high = 0.1f, .apart = 3}, 16, 2);
    for (int i = 0; i < 6; i++) {
        const float turn = 3.14159f * static_cast<float>(i) / 6, next = turn + 0.53f;
        solids.rod(hand + Spot3{-11 * std::cos(turn), 14 * std::sin(turn) - 14, 0},
                   hand + Spot3{-11 * std::cos(next), 14 * std::sin(next) - 14, 0}, 1.1f);
    }
}

enum class Gun { pistol, shotgun, rifle };

void add_gun(Solids& solids, const Hands& hands, Spot3 way, Gun gun) {
    solids.stand(held::at_grip(hands.trunk, hands.right, way));
    const auto metal = [&solids] { solids.of(Stuff{.colour = rgb(0x6a6e72), .shine = 0.5f, .wins = true}); };
    const auto wood = [&solids] { solids.of(Stuff{.colour = rgb(0x8a5a32), .shine = 0.2f}); };
    if (gun == Gun::pistol) {
        metal();
        solids.box({0, 4, 6}, {1.6f, 2.2f, 10}, 0.4f);
        solids.box({0, -1, 0}, {1.5f, 5, 2.2f}, 0.4f);
        return;
    }
    metal();
    solids.box({0, 4.5f, 8}, {1.9f, 3.2f, 13}, 0.6f);
    solids.rod({0, 6, 16}, {0, 6, gun == Gun::shotgun ? 62.0f : 58.0f}, gun == Gun::shotgun ? 2.1f : 1.4f);
    solids.rod({0, 3.5f, 16}, {0, 3.5f, 48}, 1.4f);
    if (gun == Gun::rifle) {
        const Ring magazine[] = {{{0, 2, 14}, 1.5f, 3.2f}, {{0, -8, 17}, 1.5f, 3.2f}, {{0, -15, 21}, 1.5f, 3}};
        solids.tube(magazine, {}, 8, 4);
        solids.box({0, 8.5f, 55}, {0.8f, 3, 1}, 0.2f);
    }
    wood();
    solids.rod({0, 4, 20}, {0, 4.5f, 40}, 2.8f, 2.4f);
    const Ring stock[] = {{{0, 4, -4}, 1.9f, 2.6f}, {{0, 1, -16}, 1.9f, 3.8f}, {{0, -2, -28}, 2, 5.8f}};
    solids.tube(stock, {}, 8, 4);
    solids.rod({0, 2, -1}, {0, -7, -3}, 2, 2);
}

// Where something long in one hand points.
Spot3 swing(const Hands& hands) {
    return hands.aims ? Spot3{0.1f, 0.75f, 0.65f} : Spot3{0.1f, 0.3f, 0.95f};
}

// Raised, so that whoever he walks up to sees it. Its claw is bent down.
void add_crowbar(Solids& solids, const Hands& hands) {
    const Spot3 hand = hands.right;
    const Spot3 way = hands.aims ? swing(hands) : Spot3{-0.3f, 0.8f, 0.5f}, end = hand + way * 50,
                down = unit(cross({1, 0, 0}, way));
    solids.of(Stuff{.colour = rgb(0x8a4a3a), .shine = 0.5f, .wins = true});
    const Ring bar[] = {{hand - way * 16, 2, 2},
                        {end, 2, 2},
                        {end + way * 5 + down * 3, 2, 2},
                        {end + way * 4 + down * 11, 2.6f, 1.2f}};
    solids.tube(bar, {}, 8, 3);
}

void add_axe(Solids& solids, const Hands& hands) {
    const Spot3 hand = hands.right;
    const Spot3 way = swing(hands);
    limbs::of_worn(solids, "wood");
    solids.rod(hand - way * 14, hand + way * 52, 1.9f);
    solids.of(Stuff{.colour = rgb(0x9a9ea0), .shine = 0.6f, .wins = true});
    const Spot3 head = hand + unit(way) * 48, down = unit(cross({1, 0, 0}, way));
    const Ring blade[] = {
        {head - down * 5, 1.6f, 3}, {head, 1.6f, 4}, {head + down * 9, 0.7f, 7.5f}, {head + down * 12, 0.4f, 8}};
    solids.tube(blade, {}, 8, 3);
}

}

Stand held::at_grip(const Stand& trunk, Spot3 grip, Spot3 way) {
    const Spot3 side = unit(cross({0, 1, 0}, way)), up = cross(way, side);
    return {trunk.outward(grip),
            {trunk.outward(side) - trunk.place, trunk.outward(up) - trunk.place, trunk.outward(way) - trunk.place}};
}

void held::add(Solids& solids, std::string_view holds, const Hands& hands) {
    if (holds == "basket")
        add_basket(solids, hands.right);
    else if (holds == "pistol")
        add_gun(solids, hands, hands.aims ? Spot3{0, 0.06f, 1} : Spot3{0.3f, -0.7f, 0.6f}, Gun::pistol);
    else if (holds == "axe")
        add_axe(solids, hands);
    else if (holds == "crowbar")
        add_crowbar(solids, hands);
    else
        add_gun(solids, hands, unit(hands.left - hands.right), holds == "shotgun" ? Gun::shotgun : Gun::rifle);
}
