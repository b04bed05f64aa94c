#include "Tools/Art/Brushes/portrait/person.h"

#include <array>

namespace {

using person::Looks;

struct Cloth {
    std::string first;
    std::string second;
    std::string third;
};

struct Coat {
    const char* name;
    void (*add)(Model& model, const Cloth& of);
};

// Shoulders and chest, which everybody has.
void body(Model& model, const std::string& material) {
    model.of(material);
    model.rod({-31, -57, -9}, {31, -57, -9}, 13, 13);
    twin(model.rod({6, -38, -10}, {30, -51, -10}, 8, 10, 6));
    model.ball({0, -74, -4}, {38, 28, 17}, 8);
    model.box({0, -100, -6}, {37, 30, 15}, 12, 8);
    twin(model.rod({40, -62, -9}, {45, -100, -5}, 12.5f, 11, 3));
}

void buttons(Model& model, const std::string& material, float x, float top, float step, int count, float z) {
    model.of(material);
    for (int i = 0; i < count; i++)
        model.ball({x, top - step * static_cast<float>(i), z}, {1.7f, 1.7f, 1.3f});
}

// What is worn beneath shows in the neck, down to a point.
void opening(Model& model, const std::string& material, float depth) {
    model.of(material);
    for (int i = 0; i < 5; i++) {
        const float share = static_cast<float>(i) / 4;
        painted(model.ball({0, -45 - depth * share, 8}, {9.5f * (1 - share) + 1.5f, depth / 5 + 2, 14}));
    }
}

void lapels(Model& model, const std::string& material, float depth, float thick) {
    model.of(material);
    twin(model.rod({9.5f, -37, -2}, {11, -46, 6}, thick, thick, 1.5f));
    twin(model.rod({11, -46, 6}, {2.5f, -46 - depth, 12.5f}, thick, thick * 0.6f, 1.5f));
}

void jacket(Model& model, const Cloth& of) {
    body(model, of.first);
    opening(model, of.second, 14);
    lapels(model, of.first, 14, 3.4f);
    cut(model.rod({0, -60, 14.5f}, {0, -110, 14}, 0.8f, 0.8f, 0.5f));
    for (const float side : {-1.0f, 1.0f}) {
        model.of(of.first);
        model.box({19 * side, -76, 11.5f}, {8, 7, 2.4f}, 1.5f, 0.6f);
        model.box({19 * side, -71, 13}, {8.6f, 2.6f, 2.4f}, 1, 0.3f);
    }
    buttons(model, of.third, 19, -71.5f, 1, 1, 15.8f);
    buttons(model, of.third, -19, -71.5f, 1, 1, 15.8f);
}

void quilted(Model& model, const Cloth& of) {
    body(model, of.first);
    for (int i = 0; i < 6; i++)
        cut(twin(model.rod({5 + 7.0f * static_cast<float>(i), -46, 13}, {5 + 7.0f * static_cast<float>(i), -112, 13},
                           1.5f, 1.5f, 2.5f)));
    opening(model, of.second, 8);
    model.of(of.first);
    twin(model.rod({10, -36, -3}, {4, -45, 9}, 4.4f, 3.8f, 2));
    buttons(model, of.third, 0, -56, 11, 5, 15);
}

void greatcoat(Model& model, const Cloth& of) {
    body(model, of.first);
    opening(model, of.second, 12);
    lapels(model, of.first, 20, 4.4f);
    buttons(model, of.third, 9, -72, 10, 4, 14.5f);
    buttons(model, of.third, -9, -72, 10, 4, 14.5f);
    for (const float side : {-1.0f, 1.0f}) {
        model.of(of.third);
        model.rod({20 * side, -43.5f, -6}, {38 * side, -47.5f, -6}, 3.4f, 4, 0.3f);
        model.of("red_cloth");
        painted(model.rod({20 * side, -40, -4}, {40 * side, -44, -4}, 1.1f, 1.1f));
        model.of("red_paint");
        model.box({11.8f * side, -44, 9.5f}, {2, 2.8f, 1.6f}, 0.8f);
    }
}

void gown(Model& model, const Cloth& of) {
    body(model, of.first);
    opening(model, of.second, 18);
    lapels(model, of.first, 20, 3);
    buttons(model, of.third, 0, -72, 12, 4, 14.5f);
    model.of(of.first);
    model.box({-19, -80, 11.5f}, {8, 8, 2}, 1.5f, 0.5f);
    model.of("blue_paint");
    model.rod({-21, -70, 14}, {-21, -76, 14}, 0.9f, 0.9f);
}

void stethoscope(Model& model, const Cloth& of) {
    gown(model, of);
    model.of("rubber");
    twin(model.rod({12.5f, -38, 0}, {13, -56, 13}, 1.3f, 1.3f));
    twin(model.rod({13, -56, 13}, {3, -74, 15.5f}, 1.3f, 1.3f));
    model.rod({3, -74, 15.5f}, {7, -86, 15}, 1.3f, 1.3f);
    model.of("steel");
    model.ball({7, -88, 15}, {3.6f, 3.6f, 2});
}

void striped(Model& model, const Cloth& of) {
    body(model, of.first);
    model.of(of.second);
    for (int i = 0; i < 8; i++)
        painted(model.box({0, -48.5f - 6.4f * static_cast<float>(i), 8}, {18, 1.5f, 14}, 0.5f));
    model.of(of.third);
    for (const float side : {-1.0f, 1.0f}) {
        model.rod({14 * side, -36, -4}, {18 * side, -58, 8}, 5.5f, 5.5f, 2);
        model.rod({18 * side, -58, 8}, {16 * side, -112, 11}, 5.5f, 6, 2);
        painted(model.box({36 * side, -80, -5}, {19, 48, 30}, 2));
    }
}

void apron(Model& model, const Cloth& of) {
    body(model, of.first);
    opening(model, of.third, 8);
    model.of(of.first);
    twin(model.rod({10, -37, -2}, {3, -47, 9}, 3, 2.4f, 1.5f));
    model.of(of.second);
    model.box({0, -92, 6}, {21, 27, 10}, 3, 0.5f);
    twin(model.rod({17, -68, 12}, {13, -40, 2}, 2.3f, 2.3f));
    model.box({0, -92, 15.5f}, {13, 9, 2}, 1.5f, 0.4f);
    cut(model.rod({0, -84, 18}, {0, -101, 18}, 0.6f, 0.6f, 0.6f));
    cut(twin(model.rod({19, -68, 16.5f}, {19, -118, 16.5f}, 0.5f, 0.5f, 0.6f)));
}

void suit(Model& model, const Cloth& of) {
    body(model, of.first);
    opening(model, of.second, 24);
    lapels(model, of.first, 25, 3.6f);
    model.of(of.second);
    twin(model.rod({8.5f, -38, 2}, {2.5f, -46, 10.5f}, 2.6f, 2, 0.5f));
    model.of(of.third);
    model.ball({0, -48.5f, 12}, {3.2f, 2.8f, 2.4f});
    model.rod({0, -52, 12}, {0, -70, 14}, 2.2f, 3.6f, 0.5f);
}

void sweater(Model& model, const Cloth& of) {
    body(model, of.first);
    for (int i = 0; i < 5; i++)
        cut(twin(model.rod({4 + 9.0f * static_cast<float>(i), -50, 13.5f},
                           {4 + 9.0f * static_cast<float>(i), -112, 13.5f}, 1.1f, 1.1f, 1.5f)));
    model.of(of.second);
    for (const float up : {-34.0f, -38.5f, -43.0f})
        model.ring({0, up, -6}, 12.5f + (-34 - up) * 0.35f, 3.4f, 1);
}

void leather_coat(Model& model, const Cloth& of) {
    body(model, of.first);
    opening(model, of.second, 20);
    model.of(of.first);
    twin(model.rod({11, -34, -4}, {17, -48, 8}, 4.4f, 4.8f, 2));
    twin(model.rod({17, -48, 8}, {4, -68, 13}, 5, 2.6f, 2));
    model.of(of.third);
    model.rod({6, -70, 14.5f}, {10, -112, 14}, 0.9f, 0.9f);
    for (const float side : {-1.0f, 1.0f})
        model.rod({22 * side, -43.5f, -6}, {34 * side, -46.5f, -6}, 2.6f, 2.6f, 0.5f);
}

void overall(Model& model, const Cloth& of) {
    body(model, of.first);
    opening(model, of.first, 3);
    model.of(of.first);
    twin(model.rod({10, -37, -2}, {3, -46, 9}, 3.2f, 2.6f, 1.5f));
    model.of(of.second);
    model.box({0, -96, 5}, {20, 26, 11}, 3, 0.5f);
    twin(model.rod({17, -74, 14}, {18, -56, 11.5f}, 3, 3));
    twin(model.rod({18, -56, 11.5f}, {19, -42, 0}, 3, 3));
    model.box({0, -88, 15}, {9, 7, 2}, 1.2f, 0.4f);
    buttons(model, of.third, 16.5f, -74, 1, 1, 16.5f);
    buttons(model, of.third, -16.5f, -74, 1, 1, 16.5f);
}

void armour(Model& model, const Cloth& of) {
    body(model, of.first);
    model.of(of.first);
    twin(model.rod({10, -36, -3}, {3, -46, 9}, 4, 3.4f, 2));
    model.of(of.second);
    model.box({0, -84, 4}, {26, 32, 14}, 5, 0.5f);
    twin(model.rod({18, -56, 8}, {17, -42, -6}, 4.6f, 4.6f, 1));
    model.of(of.third);
    for (const float x : {-16.0f, -5.5f, 5.5f, 16.0f})
        model.box({x, -88, 17}, {4.4f, 8, 3.4f}, 1.4f, 0.3f);
}

constexpr Coat COATS[] = {
    {"jacket", jacket},           {"quilted", quilted},           {"greatcoat", greatcoat}, {"gown", gown},
    {"stethoscope", stethoscope}, {"striped", striped},           {"apron", apron},         {"suit", suit},
    {"sweater", sweater},         {"leather_coat", leather_coat}, {"overall", overall},     {"armour", armour}};

}

void person::add_coat(Model& model, const Looks& looks) {
    const Value& worn = looks.row["coat"];
    const std::string first = worn[1].text("khaki");
    for (const Coat& coat : COATS)
        if (worn[0].view() == coat.name)
            return coat.add(model, {first, worn[2].text(first), worn[3].text("brass")});
    throw Fault("nobody wears \"" + worn[0].text() + "\"");
}
