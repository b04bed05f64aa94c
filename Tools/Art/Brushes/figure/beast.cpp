/*
 * Turns a row of measures and a gait into solids: four-legged beasts by way of a short-lived
 * builder, crawlers in one function of their own. Both choose a material with a call and then add
 * tubes, balls and rods, which take whatever was chosen last. Up is y, ahead is z, and the
 * standing feet rest at height 0. Joints found early, such as shoulder, skull and toes, are what
 * later parts hang from, so the order of the steps matters. Fur is laid before the eyes and other
 * small parts exist.
 */
#include "Tools/Art/Brushes/figure/beast.h"

#include <string>
#include <vector>

#include "Tools/Art/Brushes/figure/limbs.h"
#include "Tools/Art/Solids/prints.h"

namespace {

// Lives for one build: it keeps references to the solids, the row and the gait, so all three must
// outlast it.
class Beast {
public:
    Beast(Solids& solids, const Value& body, const Gait& gait) : _solids(solids), _body(body), _gait(gait) {}

    // Shoulder and hip must be set before the trunk and legs. The legs then leave the toes, and
    // the neck leaves skull, muzzle and direction, for the features to use. A second call would
    // gather the toes twice.
    void build() {
        // A full crouch takes 30 % off the shoulder's height and the hips sink by 0.6 of that: 60
        // tall at a crouch of 0.25 lowers the shoulder by 4.5 and the hips by 2.7.
        const float drop = 0.3f * _gait.crouch * number("tall", 60);
        const float length = number("long", 55);
        _shoulder = {0, number("tall", 60) - drop, length / 2};
        _hip = {0, number("hips", number("tall", 60)) - drop * 0.6f, -length / 2};
        // Taken before anything is added, because in a pack the solids already hold the beasts
        // built earlier.
        const size_t first = _solids.triangles.size();
        _of("of", "fur");
        _trunk();
        _legs();
        _neck_and_head();
        // A list of how many hairs, the longest, and the crest. It comes before the features, so
        // that eyes, teeth and claws are not yet among the triangles from `first` on.
        if (const Value& fur = _body["fur"]; fur.is_list()) {
            // Without a mane of its own the hair takes the material of the hide.
            _of("mane", _body["of"].text("fur"));
            limbs::fur(_solids, first,
                       {.count = static_cast<int>(fur[0].whole(900)),
                        .longest = static_cast<float>(fur[1].real(6)),
                        .swept = {0, -0.25f, -1},
                        .crest = static_cast<float>(fur[2].real(0.4)),
                        .above = _shoulder.y * 0.3f});
        }
        _features();
    }

private:
    // What the row leaves out becomes `otherwise`. With the default of 0, ears, tusks, antlers and
    // claws are left off unless the row asks for them.
    float number(std::string_view key, float otherwise = 0) const {
        return static_cast<float>(_body[key].real(otherwise));
    }
    // Holds for all that is added until the next material is chosen.
    void _of(std::string_view key, std::string_view otherwise) {
        Stuff own = _solids.stuff(_body[key].text(otherwise));
        own.print = prints::worn();
        _solids.of(own);
    }

    // Runs from rump to chest. Measures depend on one another: a chest of 15 alone gives a waist
    // of 10.5 and a width of 11.25.
    void _trunk() {
        const float chest = number("chest", 15), waist = number("waist", chest * 0.7f),
                    wide = number("wide", chest * 0.75f);
        // Hip and shoulder mark the back, not the middle of the body, so the rings hang below that
        // line. A chest of 15 has its middle 11.25 lower.
        const Spot3 low = {0, -chest * 0.75f, 0};
        const Ring trunk[] = {{_hip + Spot3{0, -waist * 0.4f, -waist * 0.9f}, wide * 0.45f, waist * 0.5f},
                              {_hip + Spot3{0, -waist * 0.6f, 0}, wide * 0.82f, waist * 0.95f},
                              {between(_hip, _shoulder, 0.4f) + low * 0.8f, wide * 0.85f, waist * 0.9f},
                              {between(_hip, _shoulder, 0.8f) + low, wide, chest},
                              {_shoulder + low * 0.8f + Spot3{0, 0, chest * 0.5f}, wide * 0.8f, chest * 0.85f}};
        _solids.tube(trunk, {.high = 0.05f, .apart = 7}, 18, 3);
        // A list of length, lift and thickness; without one there is no tail.
        if (const Value& tail = _body["tail"]; tail.is_list()) {
            const auto part = [&](int i, double otherwise) { return static_cast<float>(tail[i].real(otherwise)); };
            const float tail_long = part(0, 30), up = part(1, 0), thick = part(2, 2.4);
            const Spot3 root = _hip + Spot3{0, -waist * 0.2f, -waist * 1.2f};
            // The first ring sits 4 inside the rump, which hides the joint. A tail of 30 with no
            // lift ends 30 behind and 7.5 below its root; with a lift of 1 it ends 18 behind and
            // 22.5 above.
            const Ring rings[] = {
                {root + Spot3{0, 0, 4}, thick},
                {root + Spot3{1, up * tail_long * 0.4f, -tail_long * 0.5f}, thick},
                {root + Spot3{3, (up - 0.25f) * tail_long, -tail_long * (1 - 0.4f * std::abs(up))}, thick * 0.4f}};
            _solids.tube(rings, {}, 8, 3);
        }
    }

    // Places each foot first and then finds the knee between it and the body, so a gait has to
    // move nothing but the feet.
    void _legs() {
        const float thick = number("leg", 3.4f), paw = number("paw", thick * 1.3f), wide = number("wide", 11) * 0.62f;
        for (const bool front : {true, false})
            for (const float side : {1.0f, -1.0f}) {
                const Spot3 top = (front ? _shoulder : _hip) + Spot3{side * wide, -number("chest", 15) * 0.7f, 0};
                // A front leg swings together with the hind leg of the other side, as in a trot. A
                // negative stride swaps the two pairs, which makes the second walking picture.
                const float swing = _gait.stride * (front == (side > 0) ? 1.0f : -1.0f), step = top.y * 0.32f;
                // The leg that swings back is the one in the air. With its top at 50 and a stride
                // of 0.9, one foot is 14.4 ahead on the ground, the other 14.4 behind and 7.2 up,
                // before the small shift below.
                const float lift = std::max(0.0f, -swing) * top.y * 0.16f;
                // The paw is a ball 0.6 of `paw` in half height, so this puts its sole exactly on
                // the ground.
                Spot3 foot = {side * wide * 0.95f, paw * 0.6f + lift, top.z + swing * step + (front ? 1.0f : -3.0f)};
                // Draws the foot up under the body of one who falls: from 0.2 of the way at the
                // first moment to 0.86 at the last.
                foot = between(foot, top + Spot3{side * 3, -top.y * 0.42f, front ? 5.0f : 9.0f}, _gait.curled);
                // Together 1.1 times the height of the leg's top, which leaves the knee some bend
                // when standing and lets the foot reach a full step.
                const float upper = top.y * 0.54f, lower = top.y * 0.56f;
                // Front legs bend forward at the elbow's height, hind legs back at the hock.
                const Spot3 knee = limbs::joint(top, foot, upper, lower, {0, 0, front ? -1.0f : 1.0f});
                if (front) {
                    const Ring leg[] = {{top + Spot3{-side, 3, 0}, thick * 1.7f, thick * 2.6f},
                                        {between(top, knee, 0.6f), thick * 1.25f, thick * 1.6f},
                                        {knee, thick},
                                        {foot, thick * 0.8f}};
                    _solids.tube(leg, {}, 10, 2.5f);
                } else {
                    // Pushes the hock backward for the bent hind leg; the more the leg is curled,
                    // the less of this remains.
                    const Spot3 hock = between(knee, foot, 0.5f) + Spot3{0, 0, -thick * 2.2f * (1 - _gait.curled)};
                    const Ring leg[] = {{top + Spot3{-side, 4, 0}, thick * 1.9f, thick * 3.2f},
                                        {between(top, knee, 0.7f), thick * 1.5f, thick * 2.4f},
                                        {hock, thick * 0.85f},
                                        {foot, thick * 0.8f}};
                    _solids.tube(leg, {}, 10, 2.5f);
                }
                _solids.ball(foot + Spot3{0, 0, paw * 0.5f}, {paw * 0.85f, paw * 0.6f, paw * 1.15f}, 8);
                // Lies just inside the front of the paw, so that claws grow out of it without a
                // gap.
                _toes.push_back(foot + Spot3{0, -paw * 0.1f, paw * 1.45f});
            }
    }

    // Leaves `_skull`, `_ahead` and `_end` behind, on which all features of the head are placed.
    void _neck_and_head() {
        // The gait's head changes the slope of the neck: 0.4 makes 0.3 into 0.58, while -0.7 makes
        // it -0.19, so that the neck points down.
        const float neck = number("neck", 18), rise = number("rise", 0.3f) + 0.7f * _gait.head,
                    skull = number("skull", 7), chest = number("chest", 15);
        const Spot3 way = unit({0, rise, 1});
        const Spot3 root = _shoulder + Spot3{0, -chest * 0.45f, chest * 0.5f};
        // The slope is a unit vector, so raising the head doesn't lengthen the neck; reach is
        // added afterwards, straight ahead.
        _skull = root + way * neck + Spot3{0, 0, _gait.reach};
        const Ring rings[] = {{root + Spot3{0, 0, -chest * 0.4f}, chest * 0.6f, chest * 0.8f},
                              {between(root, _skull, 0.5f), skull * 0.95f, std::max(skull, chest * 0.6f)},
                              {_skull, skull * 0.85f, skull}};
        _solids.tube(rings, {}, 14, 2.5f);
        // The muzzle follows a raised head less than the neck does: at 0.4 its dip goes from 0.25
        // to 0.13.
        const float snout = number("snout", 11), down = number("down", 0.25f) - _gait.head * 0.3f;
        _ahead = unit({0, -down, 1});
        _end = _skull + _ahead * (skull * 0.6f + snout);
        const Ring head[] = {{_skull - _ahead * skull * 0.6f, skull * 0.8f, skull * 0.8f},
                             {_skull + _ahead * skull * 0.3f, skull * 0.95f, skull * 0.9f},
                             {between(_skull, _end, 0.6f), skull * 0.55f, skull * 0.55f},
                             {_end, skull * 0.42f, skull * 0.4f}};
        _solids.tube(head, {}, 14, 2);
        // The lower jaw hangs from the skull.
        const Spot3 jaw = unit(_ahead + Spot3{0, -0.16f - 0.75f * _gait.bite, 0});
        // A bite of 1 makes the jaw's drop 0.91 instead of 0.16 for each unit ahead. It is also
        // shorter than the muzzle: with a skull of 7 and a snout of 11, 12.85 against 15.2.
        const Ring chin[] = {
            {_skull + Spot3{0, -skull * 0.5f, 0}, skull * 0.55f, skull * 0.5f},
            {_skull + jaw * (skull * 0.5f + snout * 0.85f) + Spot3{0, -skull * 0.3f, 0}, skull * 0.3f, skull * 0.2f}};
        _solids.tube(chin, {}, 10, 2);
    }

    // Needs the toes and the head in place. Materials are chosen anew for each part, since the
    // eyes before them have changed the choice.
    void _features() {
        const float skull = number("skull", 7);
        for (const float side : {1.0f, -1.0f}) {
            // The glow is what keeps the eyes on the sheet of lights, where everything that
            // doesn't shine is wiped out.
            _solids.of(Stuff{.colour = Colour::from_hex(_body["eyes"].text("#ffd27a")), .wins = true, .glows = 1});
            _solids.ball(_skull + _ahead * skull * 0.75f + Spot3{side * skull * 0.72f, skull * 0.42f, 0},
                         Spot3{1, 1, 1} * number("eye", 1.1f), 6);
            if (const float ears = number("ears"); ears > 0) {
                _of("of", "fur");
                const Ring ear[] = {
                    {_skull + Spot3{side * skull * 0.6f, skull * 0.6f, -skull * 0.2f}, ears * 0.3f, ears * 0.14f},
                    {_skull + Spot3{side * (skull * 0.75f + ears * 0.15f), skull * 0.7f + ears, -skull * 0.5f},
                     ears * 0.06f, ears * 0.05f}};
                _solids.tube(ear, {}, 8, 1.5f);
            }
            if (const float tusks = number("tusks"); tusks > 0) {
                _bone();
                const Spot3 root = between(_skull, _end, 0.72f) + Spot3{side * skull * 0.45f, -skull * 0.45f, 0};
                const Ring tusk[] = {{root, 1.1f},
                                     {root + Spot3{side * 2.4f, tusks * 0.4f, tusks * 0.3f}, 1},
                                     {root + Spot3{side * 2.8f, tusks, tusks * 0.2f}, 0.4f}};
                _solids.tube(tusk, {}, 6, 1.5f);
            }
            if (const float antlers = number("antlers"); antlers > 0)
                _antler(side, antlers, skull);
        }
        // Three to a paw, each going twice as far ahead as down.
        if (const float claws = number("claws"); claws > 0) {
            _bone();
            for (const Spot3 toe : _toes)
                for (const float aside : {-0.5f, 0.0f, 0.5f}) {
                    const Spot3 root = toe + Spot3{aside * number("paw"), 0, 0};
                    _solids.rod(root, root + Spot3{0, -claws * 0.5f, claws}, 2, 0.7f, 5);
                }
        }
        // Any bite bares the teeth, also that of the wounded and the falling; a row can ask for
        // them at all times. Three pairs stand at 0.6, 0.76 and 0.92 of the way from skull to
        // muzzle.
        if (_gait.bite > 0 || _body["teeth"].boolean()) {
            _bone();
            for (const float side : {1.0f, -1.0f})
                for (int i = 0; i < 3; i++)
                    _solids.rod(between(_skull, _end, 0.6f + 0.16f * static_cast<float>(i)) +
                                    Spot3{side * skull * 0.36f, -skull * 0.3f, 0},
                                between(_skull, _end, 0.6f + 0.16f * static_cast<float>(i)) +
                                    Spot3{side * skull * 0.34f, -skull * 0.3f - 2.4f, 0},
                                0.8f, 0.3f, 5);
        }
        _solids.of(Stuff{.colour = Colour::from_hex(_body["nose"].text("#2c2623")), .wins = true});
        _solids.ball(_end + _ahead * skull * 0.1f, Spot3{skull * 0.36f, skull * 0.3f, skull * 0.24f}, 8);
    }

    void _bone() { _solids.of(Stuff{.colour = rgb(0xe8dcb8), .wins = true}); }

    // A beam that flattens into a palm, with five points along it; `side` mirrors it.
    void _antler(float side, float high, float skull) {
        _solids.of("horn");
        const Spot3 root = _skull + Spot3{side * skull * 0.5f, skull * 0.7f, 0};
        const Spot3 palm = root + Spot3{side * high * 0.75f, high * 0.35f, -high * 0.1f};
        const Ring beam[] = {{root, 1.8f},
                             {between(root, palm, 0.6f), 1.7f},
                             {palm, 4.2f, 1.6f},
                             {palm + Spot3{side * high * 0.35f, high * 0.5f, 0}, 3, 1.2f}};
        _solids.tube(beam, {}, 8, 2.5f);
        // Each point leans further out than the one before: at a height of 30 all rise 10.2, the
        // first without any lean, the last 3.84 outward.
        for (int i = 0; i < 5; i++) {
            const float along = 0.2f * static_cast<float>(i);
            const Spot3 from = between(root + Spot3{side * high * 0.4f, high * 0.15f, 0},
                                       palm + Spot3{side * high * 0.35f, high * 0.5f, 0}, along);
            _solids.rod(from, from + Spot3{side * high * (0.16f * along), high * 0.34f, high * 0.22f}, 1.4f, 0.5f, 6);
        }
    }

    Solids& _solids;
    const Value& _body;
    const Gait& _gait;
    Spot3 _shoulder, _hip, _skull, _ahead, _end;
    // One for each paw, filled by the legs and read by the claws.
    std::vector<Spot3> _toes;
};

}

void build_beast(Solids& solids, const Value& body, const Gait& gait) {
    Beast(solids, body, gait).build();
}

// Builds trunk, fur, legs and face in this order. Where it stands and how far it has tipped is up
// to the caller, who sets that on the solids beforehand.
void build_crawler(Solids& solids, const Value& body, const Gait& gait) {
    const auto number = [&](std::string_view key, double otherwise) {
        return static_cast<float>(body[key].real(otherwise));
    };
    const auto take = [&](std::string_view key, std::string_view otherwise) {
        Stuff own = solids.stuff(body[key].text(otherwise));
        own.print = prints::worn();
        own.shine = 0.25f;
        solids.of(own);
    };
    // Crouching takes up to 35 % of the height: 70 at a crouch of 0.6 leaves 55.3.
    const float tall = number("tall", 70) * (1 - 0.35f * gait.crouch), length = number("long", 70),
                thick = number("thick", 16), span = number("span", 85);
    // Reach and head move the front end alone, so a blow stretches the body while its back stays
    // in place.
    const Spot3 front = {0, tall + 4 * gait.head, length * 0.3f + gait.reach},
                back = {0, tall * 1.05f, -length * 0.55f};
    take("shell", "#6f7362");
    const Ring trunk[] = {{back + Spot3{0, 2, -length * 0.2f}, thick * 0.5f, thick * 0.45f},
                          {back + Spot3{0, 6, 4}, thick * 1.35f, thick * 1.1f},
                          {between(back, front, 0.55f), thick * 0.85f, thick * 0.75f},
                          {front, thick * 0.8f, thick * 0.7f},
                          {front + Spot3{0, -4, 12}, thick * 0.45f, thick * 0.45f}};
    // Fur is laid before legs and face are added, so from here on there is just the trunk.
    const size_t first = solids.triangles.size();
    solids.tube(trunk, {.high = 0.12f, .apart = 9}, 18, 3);
    if (body["fur"].is_list())
        limbs::fur(solids, first,
                   {.count = static_cast<int>(body["fur"][0].whole(200)),
                    .longest = static_cast<float>(body["fur"][1].real(5)),
                    .crest = 0.8f});
    take("of", "#4d5245");
    const int pairs = static_cast<int>(body["legs"].whole(3));
    for (int i = 0; i < pairs; i++)
        for (const float side : {1.0f, -1.0f}) {
            // Runs from 0 at the front pair to 1 at the last; a single pair would divide by zero
            // and gets the middle instead.
            const float along = pairs == 1 ? 0.5f : static_cast<float>(i) / static_cast<float>(pairs - 1);
            const Spot3 hip = between(front, back, 0.1f + 0.65f * along) + Spot3{side * thick * 0.75f, -3, 0};
            // Neighbours swing against each other. Of three pairs, the first and last leg of one
            // side move with the middle one of the other.
            const float swing = gait.stride * ((i % 2 == 0) == (side > 0) ? 1.0f : -1.0f);
            // Fans the feet out: at a length of 70 and three pairs, 38.5 ahead, 0 and 38.5 behind
            // the hip.
            const float spread = (0.5f - along) * length * 1.1f;
            // Every second pair stands wider, at 0.82 of the span instead of 0.72, so that
            // neighbouring feet don't line up. A leg that swings back is lifted.
            Spot3 foot = {side * span * (0.72f + 0.1f * static_cast<float>(i % 2)), std::max(0.0f, -swing) * 8,
                          hip.z + spread + swing * 12};
            // Legs of the dead stand up and bend inward.
            foot = between(foot, hip + Spot3{side * 8, -tall * 0.8f, spread * 0.3f}, gait.curled);
            // The knee rises 0.75 of the height above the line from hip to foot. Curling lowers
            // it, and from 0.625 on it lies below that line; at 0.86 by 0.28 of the height.
            const Spot3 knee = hip + (foot - hip) * 0.42f + Spot3{side * 4, tall * (0.75f - gait.curled * 1.2f), 0};
            const Ring leg[] = {{hip, number("leg", 3.6)},
                                {between(hip, knee, 0.7f), number("leg", 3.6) * 0.8f},
                                {knee, number("leg", 3.6) * 0.9f},
                                {between(knee, foot, 0.5f), number("leg", 3.6) * 0.6f},
                                {foot, number("leg", 3.6) * 0.35f}};
            solids.tube(leg, {.high = 0.1f, .apart = 5}, 8, 3);
        }
    // A pale face that once belonged to something else.
    take("face", "#b9b294");
    const Spot3 head = front + Spot3{0, -6 + 6 * gait.head, 20};
    const Ring skull[] = {{head + Spot3{0, 6, -6}, 7, 7},
                          {head + Spot3{0, 3, 2}, 7.6f, 8},
                          {head + Spot3{0, -8, 6}, 5, 5.5f},
                          {head + Spot3{0, -14, 7}, 3, 3}};
    solids.tube(skull, {}, 12, 2);
    for (const float side : {1.0f, -1.0f}) {
        solids.of(Stuff{.colour = Colour::from_hex(body["eyes"].text("#ffe08a")), .wins = true, .glows = 1});
        solids.ball(head + Spot3{side * 3.8f, 2, 9}, {1.8f, 1.8f, 1.4f}, 8);
        solids.of(Stuff{.colour = rgb(0x3a352c), .wins = true});
        // From 3 when shut to 10 in a full bite, where the jaws bulge 12 to each side and their
        // tips come back to 4 from the middle.
        const float open = 3 + 7 * gait.bite;
        const Ring jaw[] = {{head + Spot3{side * 3, -10, 7}, 1.7f},
                            {head + Spot3{side * (open + 2), -16, 13}, 1.5f},
                            {head + Spot3{side * open * 0.4f, -20, 17}, 0.5f}};
        solids.tube(jaw, {}, 6, 2);
    }
}
