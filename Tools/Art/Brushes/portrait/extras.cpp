#include "Tools/Art/Brushes/portrait/bust.h"
#include "Tools/Art/Solids/prints.h"

void Bust::_mask() {
    _solids.of(Stuff{.colour = rgb(0x565c52), .shine = 0.3f, .print = prints::worn()});
    const float w = 7.4f * _wide;
    const Ring face[] = {{{0, 8, 1}, w - 1.6f, 8.4f},
                         {{0, 3, 1.4f}, w + 0.4f, 9.2f},
                         {{0, -3, 1.8f}, w - 0.2f, 8.8f},
                         {{0, -9, 3}, w - 2.2f, 7},
                         {{0, -12, 3}, w - 4, 5}};
    _solids.tube(face, {}, 36, 0.7f);
    for (const float side : {1.0f, -1.0f}) {
        const Spot3 middle = {side * 3.5f, 0.2f, 9.6f}, way = unit({side * 0.28f, 0, 1});
        _solids.of(Stuff{.colour = rgb(0x8f9488), .shine = 0.6f});
        _solids.turned(middle, way, std::vector<Point>{{0, 3.1}, {1.2, 3.1}, {1.4, 2.6}, {0.6, 2.5}, {0.6, 0}}, 28);
        _solids.of(Stuff{.colour = Colour::from_hex(_extra("gas_mask")[1].text("#b8642c")), .shine = 1.2f});
        _solids.turned(middle + way * 0.62f, way, std::vector<Point>{{0, 2.5}, {0.3, 1.8}, {0.45, 0}}, 24);
    }
    _solids.of(Stuff{.colour = rgb(0x6f7a52), .shine = 0.3f, .print = prints::worn()});
    _solids.turned({1.4f, -6, 9.2f}, unit({0.35f, -0.45f, 1}),
                   std::vector<Point>{{0, 2.6}, {2, 2.8}, {2, 4}, {7, 4.1}, {7.4, 3.6}, {7.4, 0}}, 28);
    _solids.of(Stuff{.colour = rgb(0x9aa09a), .shine = 0.6f});
    _solids.turned({-3, -6.4f, 8.2f}, unit({-0.4f, -0.3f, 1}), std::vector<Point>{{0, 1.7}, {1.3, 1.5}, {1.5, 0}}, 18);
}

void Bust::_extras() {
    _solids.stand(_head);
    const auto of = [this](const Value& extra, int index, std::string_view otherwise) {
        Stuff own = _solids.stuff(extra[index].text(otherwise));
        _solids.of(own);
    };
    const auto ring = [this](Spot3 middle, float across, float high, float thick) {
        std::vector<Ring> rings;
        for (int i = 0; i <= 20; i++) {
            const float turn = 6.2832f * static_cast<float>(i) / 20;
            rings.push_back({middle + Spot3{across * std::cos(turn), high * std::sin(turn),
                                            -0.25f * std::abs(middle.x + across * std::cos(turn) - middle.x)},
                             thick});
        }
        _solids.tube(rings, {}, 8, 0.3f);
    };
    for (const Value& extra : _row["extras"].items()) {
        const std::string_view kind = extra[0].view();
        if (kind == "gas_mask") {
            _mask();
        } else if (kind == "glasses" || kind == "goggles") {
            const bool is_thick = kind == "goggles";
            for (const float side : {1.0f, -1.0f}) {
                const Spot3 middle = {side * 3.3f, -0.3f, 9.3f};
                const std::string_view glass = extra[2].view();
                if (is_thick || glass == "dark_glass" || glass == "rubber" || glass == "ember") {
                    Stuff own = _solids.stuff(glass.empty() ? "dark_glass" : glass);
                    own.shine = 1;
                    _solids.of(own);
                    _solids.ball(middle - Spot3{0, 0, 0.3f}, {2.3f, 2, 0.5f}, 20);
                }
                of(extra, 1, "steel");
                ring(middle, 2.45f, 2.15f, is_thick ? 0.55f : 0.22f);
                const Ring arm[] = {{middle + Spot3{side * 2.4f, 0.5f, -0.8f}, 0.22f},
                                    {{side * 7.7f * _wide, 0.9f, 2}, 0.22f},
                                    {{side * 7.9f * _wide, 1, -1}, 0.22f}};
                _solids.tube(arm, {}, 6, 0.7f);
            }
            const Ring bridge[] = {{{0.9f, 0, 9.3f}, 0.22f}, {{0, 0.5f, 9.5f}, 0.22f}, {{-0.9f, 0, 9.3f}, 0.22f}};
            _solids.tube(bridge, {}, 6, 0.4f);
        } else if (kind == "eyepatch") {
            of(extra, 1, "black_leather");
            _solids.ball({3.2f * _wide, 0, 7.6f}, {2.2f, 2, 1.2f}, 20);
            const float w = 7.75f * _wide;
            const Ring strap[] = {{{3.2f, 1.5f, 8.4f}, 0.36f},
                                  {{-1, 4.2f, 8.9f}, 0.36f},
                                  {{-5, 6.4f, 5.6f}, 0.36f},
                                  {{-w + 0.6f, 7, 0}, 0.36f}};
            _solids.tube(strap, {}, 8, 0.6f);
            const Ring back[] = {
                {{4.4f, 0.4f, 7.6f}, 0.36f}, {{w - 0.6f, 1, 3.4f}, 0.36f}, {{w + 0.2f, 1.6f, -1}, 0.36f}};
            _solids.tube(back, {}, 8, 0.6f);
        } else if (kind == "gauze") {
            Stuff own = _solids.stuff(extra[1].text("grey_cloth"));
            own.print = prints::worn();
            _solids.of(own);
            const float w = 6.9f * _wide, nose = _number("nose", 1) - 1 + 0.5f * _number("hooked");
            const Ring cloth[] = {{{0, -2.6f, 1.6f}, w + 0.4f, 8.6f + nose},
                                  {{0, -4.4f, 1.7f}, w + 0.1f, 9.2f + nose},
                                  {{0, -7.4f, 1.8f}, w - 0.9f, 7.6f},
                                  {{0, -11, 1.9f}, w - 2.4f, 5.8f},
                                  {{0, -12.8f, 1.6f}, w - 3.6f, 3.6f}};
            _solids.tube(cloth, {.high = 0.07f, .apart = 3}, 36, 0.6f);
        } else if (kind == "headphones") {
            of(extra, 1, "steel");
            const float w = 7.7f * _wide;
            const Ring band[] = {{{w + 0.6f, 1, -1}, 0.5f},
                                 {{w * 0.85f, 9, -1}, 0.5f},
                                 {{0, 13.2f, -1}, 0.5f},
                                 {{-w * 0.85f, 9, -1}, 0.5f},
                                 {{-w - 0.6f, 1, -1}, 0.5f}};
            _solids.tube(band, {}, 8, 0.8f);
            of(extra, 2, "rubber");
            for (const float side : {1.0f, -1.0f})
                _solids.ball({side * (w + 0.9f), -0.6f, -0.8f}, {1.4f, 3.3f, 2.8f}, 18);
        } else if (kind == "earrings") {
            of(extra, 1, "gold");
            for (const float side : {1.0f, -1.0f})
                _solids.ball({side * 7.6f * _wide, -4.8f, -0.6f}, {0.6f, 1, 0.6f}, 10);
        } else if (kind == "cigarette") {
            of(extra, 1, "white_cloth");
            _solids.rod({1.5f, -6.9f, 8.2f}, {3.6f, -7.8f, 13.4f}, 0.4f, 0.4f, 10);
            _solids.of(Stuff{.colour = rgb(0xff9a4a), .glows = 1.1f});
            _solids.rod({3.6f, -7.8f, 13.4f}, {3.75f, -7.86f, 13.9f}, 0.42f, 0.36f, 10);
        } else if (kind == "loupe") {
            of(extra, 1, "brass");
            _solids.turned({3.2f, 0, 8.6f}, {0, 0, 1},
                           std::vector<Point>{{0, 2.3}, {3, 2}, {3.2, 1.5}, {1, 1.4}, {1, 0}}, 22);
            const float w = 7.75f * _wide;
            const Ring strap[] = {{{1.2f, 1.4f, 9}, 0.36f}, {{-4.4f, 3.6f, 7.2f}, 0.36f}, {{-w, 3.4f, -0.5f}, 0.36f}};
            _solids.tube(strap, {}, 8, 0.6f);
            of(extra, 2, "blue_light");
            _solids.ball({3.2f, 0, 9.8f}, {1.4f, 1.4f, 0.3f}, 14);
        } else if (kind == "pencil") {
            of(extra, 1, "yellow_paint");
            _solids.rod({-7.9f * _wide, 1.6f, -3}, {-8.5f * _wide, 2.6f, 7}, 0.45f, 0.45f, 8);
            _solids.of("pale_wood");
            _solids.rod({-8.5f * _wide, 2.6f, 7}, {-8.6f * _wide, 2.8f, 8.4f}, 0.42f, 0.1f, 8);
        }
    }
}
