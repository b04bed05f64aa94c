#include "Tools/Art/Brushes/portrait/person.h"

#include <cmath>

namespace {

using person::Looks;

void add_skull(Model& model, const Looks& looks) {
    const float fat = looks.number("fat"), jaw = looks.number("jaw"), woman = looks.is("woman") ? 1 : 0;
    model.ball({0, 6, -3}, {18.6f + fat, 19.5f, 21.5f});
    model.ball({0, -8, 2}, {14.6f + 2.6f * fat + 1.5f * jaw - 1.4f * woman, 16.5f - 0.5f * woman, 15.5f}, 9);
    model.ball({0, -20.5f, 10}, {6.2f + jaw + fat - woman, 4.8f, 5.2f + jaw}, 7);
    // The corners of the jaw.
    twin(model.ball({11, -15, 0}, {4.5f + 2 * fat + 1.5f * jaw - 2.2f * woman, 5 - woman, 7}, 7));
    if (fat > 0.3f)
        model.ball({0, -25, 5}, {10 * fat + 3, 4, 8}, 5);
    twin(model.ball({11.5f + fat, -5, 10.5f}, {5 + fat, 4.6f, 6}, 5));
    twin(model.ball({19.3f + fat, -1.5f, -3}, {2.6f, 6.2f, 4.2f}, 1.5f));
    twin(model.rod({0, -22, -6}, {0, -48, -9}, 10.5f - 2 * woman + fat, 12 - 2 * woman + fat, 3));
}

void add_nose(Model& model, const Looks& looks) {
    const float size = looks.number("nose", looks.is("woman") ? 0.35f : 1), hooked = looks.number("hooked");
    model.rod({0, 4, 17.5f}, {0, -4.5f + hooked, 21.5f + 1.5f * size}, 1.8f, 2.3f + 0.5f * size, 4);
    model.ball({0, -6.2f - hooked, 21.5f + 1.4f * size}, {2.5f + 0.7f * size, 2.5f, 3}, 2.5f);
    twin(model.ball({2.9f + 0.4f * size, -7.4f, 19.8f + size}, {1.9f, 1.8f, 2.4f}, 2));
}

void add_age(Model& model, const Looks& looks) {
    const float age = looks.number("age");
    if (age > 0.25f) {
        // Folds from the nose to the mouth, bags under the eyes, lines on the forehead.
        cut(twin(model.rod({6.2f, -8.5f, 19.5f}, {9.3f, -16, 15.5f}, 0.7f * age, 0.4f * age, 1.6f)));
        cut(twin(model.rod({4.5f, -3.6f, 19.2f}, {11.5f, -3.3f, 17.2f}, 0.6f * age, 0.4f * age, 1.4f)));
    }
    if (age > 0.55f)
        for (const float up : {11.5f, 15.0f})
            cut(model.rod({-8, up, 17.4f - (up - 11.5f) * 0.5f}, {8, up, 17.4f - (up - 11.5f) * 0.5f}, 0.9f, 0.9f,
                          1.2f));
    if (looks.number("fat") < -0.3f)
        cut(twin(model.ball({15.5f, -12, 9}, {3.5f, 6, 5}, 6)));
}

void add_eyes(Model& model, const Looks& looks) {
    const std::string skin = looks.text("skin", "skin");
    const float look = looks.number("look"), tired = looks.number("tired"), woman = looks.is("woman") ? 1 : 0;
    cut(twin(model.ball({8, 0.4f, 21.5f}, {5.6f, 3.4f, 5}, 4)));
    model.of("eyes");
    twin(model.ball({8, 0, 13.9f}, {4.3f + 0.3f * woman, 2.7f + 0.6f * woman, 4.2f}, 0.2f));
    model.of(looks.text("iris", "dark_glass"));
    for (const float side : {-1.0f, 1.0f})
        painted(model.ball({8 * side + look, 0.2f, 18}, {1.75f + 0.3f * woman, 2.2f + 0.3f * woman, 2.4f}));
    model.of(skin);
    // Lids: the upper one throws a shadow on the eye.
    twin(model.rod({3.8f, 2.1f - tired, 17.3f}, {12.4f, 1.7f - tired, 15.4f}, 1.35f, 1.2f, 0.8f));
    twin(model.rod({4.4f, -2.9f, 17.2f}, {11.8f, -2.7f, 15.4f}, 1.0f, 0.9f, 1.2f));
    if (woman > 0) {
        model.of("black_hair");
        painted(twin(model.rod({4, 1.3f - tired, 18.8f}, {13.2f, 1.5f - tired, 16.2f}, 0.75f, 0.9f)));
    }
}

void add_brows(Model& model, const Looks& looks) {
    const float angry = looks.number("angry"), woman = looks.is("woman") ? 1 : 0;
    const float heavy = looks.number("brow", 1);
    twin(model.ball({7.5f, 5.8f, 15.8f}, {7.5f, 2.2f + 0.5f * heavy - woman, 3.6f + 0.5f * heavy - 1.8f * woman}, 4));
    model.of(looks.text("brows", looks.text("hair", "brown_hair")));
    const float thick = (1.05f + 0.35f * heavy) * (woman > 0 ? 0.62f : 1);
    twin(model.rod({3.8f, 6 - 1.4f * angry, 20 + 0.6f * heavy}, {12.9f, 6.4f + 0.9f * angry, 16.8f + 0.6f * heavy},
                   thick, thick * 0.65f, 0.4f));
}

// A line across the mouth as it bends, its middle at `up`.
void add_line(Model& model, float up, float half, float bend, float thick) {
    constexpr int STEPS = 5;
    for (int i = -STEPS; i <= STEPS; i++) {
        const float share = static_cast<float>(i) / STEPS;
        painted(model.ball({half * share, up + bend * share * share, 16}, {half / STEPS + 0.2f, thick, 8}));
    }
}

void add_mouth(Model& model, const Looks& looks) {
    const float smile = looks.number("smile"), woman = looks.is("woman") ? 1 : 0;
    const float half = 5.6f + std::abs(smile) - 0.4f * woman, up = -14.4f - 0.6f * smile;
    model.ball({0, -15, 11}, {7, 4.5f, 5.6f}, 4);
    if (woman > 0) {
        model.of("lips");
        painted(model.ball({0, up, 16}, {half - 0.8f, 2.4f, 8}));
    }
    model.of("mouth");
    add_line(model, up, half, 2 * smile, smile > 0.8f ? 1.5f : 0.62f);
    if (smile > 0.8f) {
        model.of("enamel");
        add_line(model, up + 0.3f, half - 1.6f, 1.2f * smile, 0.8f);
        model.of(looks.is("gold_tooth") ? "gold" : "mouth");
        if (looks.is("gold_tooth") || looks.is("gap"))
            painted(model.ball({1.6f, up + 0.4f, 16}, {0.9f, 1.1f, 8}));
    }
}

}

void person::add_face(Model& model, const Looks& looks) {
    const std::string skin = looks.text("skin", "skin");
    model.of(skin);
    add_skull(model, looks);
    add_nose(model, looks);
    add_age(model, looks);
    add_eyes(model, looks);
    model.of(skin);
    add_brows(model, looks);
    model.of(skin);
    add_mouth(model, looks);
    if (const std::string red = looks.text("red_nose"); !red.empty()) {
        model.of(red);
        painted(model.ball({0, -6.5f, 23}, {3, 2.6f, 3}));
        painted(twin(model.ball({12.5f, -6.5f, 14}, {3.6f, 2.6f, 5})));
    }
    if (looks.is("scar")) {
        model.of("lips");
        painted(model.rod({11, 10, 16}, {13.5f, -9, 15}, 0.7f, 0.7f));
    }
}
