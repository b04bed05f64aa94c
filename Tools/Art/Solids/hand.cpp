#include "Tools/Art/Solids/hand.h"

#include "Tools/Art/Solids/prints.h"

namespace {

constexpr float RADIANS = 3.14159265f / 180;
constexpr std::string_view GLOVE = "#43474a", SKIN = "#c08a68", CUFF = "#35383a";

std::string_view glove(const Hand& hand) {
    return hand.bare.empty() ? GLOVE : std::string_view(hand.bare);
}
std::string_view skin(const Hand& hand) {
    return hand.bare.empty() ? SKIN : std::string_view(hand.bare);
}

void fingers(Model& clay, const Hand& hand) {
    // Tips lie on the near side, flat on what is held.
    constexpr float ANGLES[] = {-40, 34, 118, 238}, OFF[] = {0.95f, 0.95f, 0.95f, 1.5f};
    for (int i = 0; i < 4; i++) {
        const float y = 3.1f - 2.05f * static_cast<float>(i), more = i == 3 ? -0.15f : 0;
        std::array<Spot3, 4> joints;
        for (size_t k = 0; k < 4; k++) {
            const float turn = (ANGLES[k] - (k == 3 ? 8.0f * static_cast<float>(i % 2) : 0)) * RADIANS,
                        out = hand.radius + OFF[k];
            joints[k] = {out * std::cos(turn), y, out * std::sin(turn)};
        }
        if (i == 0 && hand.points) {
            joints[1] = joints[0] + Spot3{0.3f, 0.9f, 4.4f};
            joints[2] = joints[1] + Spot3{-0.9f, 0.2f, 2.6f};
            joints[3] = joints[2] + Spot3{-1.4f, -0.1f, 1.4f};
        }
        clay.of(glove(hand));
        clay.rod(joints[0], joints[1], 1.12f + more, 1.05f + more, i == 0 ? 0 : 0.25f);
        clay.rod(joints[1], between(joints[1], joints[2], 0.75f), 1.05f + more, 1 + more, 0.2f);
        clay.of(skin(hand));
        clay.rod(between(joints[1], joints[2], 0.8f), joints[2], 0.9f + more, 0.9f + more, 0.1f);
        clay.rod(joints[2], joints[3], 0.92f + more, 0.78f + more, 0.2f);
    }
}

}

uint16_t hold(Solids& solids, const Hand& hand, Materials& materials) {
    const Spot3 wrist = hand.wrist;
    Model clay(materials);
    fingers(clay, hand);
    clay.of(glove(hand));
    // The back of the hand, from each knuckle.
    for (int i = 0; i < 4; i++) {
        const float y = 3.1f - 2.05f * static_cast<float>(i), out = hand.radius + 0.95f;
        const Spot3 knuckle = {out * std::cos(-40 * RADIANS), y, out * std::sin(-40 * RADIANS)};
        clay.rod(knuckle, wrist + Spot3{0, y * 0.35f, 0}, 1.25f, 1.9f, 1);
    }
    clay.rod(wrist, between(wrist, hand.thumb[0], 0.9f), 2.3f, 1.8f, 1.4f);
    clay.rod(hand.thumb[0], hand.thumb[1], 1.5f, 1.25f, 0.8f);
    clay.of(skin(hand));
    clay.rod(between(hand.thumb[0], hand.thumb[1], 0.85f), hand.thumb[1], 1.05f, 1.05f, 0.1f);
    clay.rod(hand.thumb[1], hand.thumb[2], 1.08f, 0.85f, 0.2f);
    const Stand before = solids.stand();
    solids.stand(hand.bar);
    solids.melted(clay, 0.3f);
    // Of wool, or dark hands would be taken for bare ones.
    for (Stuff& stuff : solids.stuffs)
        if (stuff.colour == Colour::from_hex(GLOVE))
            stuff.print = prints::knitted(0.8f);

    // The arm: a glove's edge, then the sleeve.
    const Spot3 elbow = hand.bar.inward(hand.elbow), way = unit(elbow - wrist);
    hand.bare.empty() ? solids.of(CUFF) : solids.of(hand.sleeve);
    const Ring cuff[] = {{wrist - way * 1.2f, 2.9f}, {wrist + way * 2.2f, 3.3f}, {wrist + way * 4.6f, 3.6f}};
    solids.tube(cuff, {.high = 0.06f, .apart = 1.6f}, 18, 0.7f);
    solids.of(hand.sleeve);
    const Spot3 middle = between(wrist, elbow, 0.5f) + Spot3{0, -1.5f, 0};
    const Ring sleeve[] = {
        {wrist + way * 3.4f, 3.9f}, {wrist + way * 4.4f, 4.3f}, {wrist + way * 9, 4.2f}, {middle, 5.1f}, {elbow, 6.4f}};
    solids.tube(sleeve, {.high = 0.3f, .apart = 4.2f}, 28, 0.7f);
    solids.stand(before);
    return static_cast<uint16_t>(solids.stuffs.size() - 1);
}

Image sleeve_marks(const Look& look, const Finish& finish, const std::vector<uint16_t>& sleeves) {
    // How often a cloth's picture lies along a sleeve.
    constexpr float CLOTH = 48;
    const auto part = [](float share) { return static_cast<uint8_t>(255 * std::clamp(share, 0.0f, 1.0f)); };
    const auto place = [&part](float own) { return part(own / CLOTH - std::floor(own / CLOTH)); };
    Image marks(look.width, look.height);
    for (int y = 0; y < look.height; y++)
        for (int x = 0; x < look.width; x++) {
            const Dot& dot = look.at(x, y);
            if (std::ranges::find(sleeves, dot.stuff) == sleeves.end())
                continue;
            const float light = std::round(dot.light * finish.tones) / finish.tones;
            marks.set(x, y, {part((light - 0.12f) / 1.75f), place(dot.own.x), place(dot.own.y), 255});
        }
    return marks;
}
