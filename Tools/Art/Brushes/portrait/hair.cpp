#include "Tools/Art/Brushes/portrait/person.h"

#include <span>

namespace {

using person::Looks;

struct Cut {
    const char* name;
    void (*add)(Model& model);
};

void short_cut(Model& model) {
    model.ball({0, 9.5f, -6}, {20.6f, 19.5f, 21.5f}, 1);
    twin(model.ball({18.6f, 2, -2.5f}, {1.9f, 6, 4}, 1));
}

void crew_cut(Model& model) {
    model.ball({0, 8.6f, -5.5f}, {19.6f, 18.6f, 21}, 1);
}

void bald(Model& model) {
    twin(model.ball({14.5f, 3, -8}, {6.4f, 9.5f, 12}, 1.5f));
}

void tousled(Model& model) {
    short_cut(model);
    for (const auto& [x, y, z] : {std::array{-9.0f, 24.0f, 6.0f},
                                  {0.0f, 26.0f, 6.0f},
                                  {9.0f, 23.0f, 7.0f},
                                  {-14.0f, 17.0f, 8.0f},
                                  {14.0f, 18.0f, 7.0f}})
        model.ball({x, y, z}, {6, 5, 6}, 2);
}

void parted(Model& model) {
    short_cut(model);
    model.rod({-8, 23, 8}, {14, 17, 10}, 4.5f, 3.5f, 2);
    model.rod({-10, 22, 8}, {-16, 14, 7}, 4, 2.5f, 2);
}

void bob(Model& model) {
    model.ball({0, 10, -6}, {21.5f, 20, 22}, 1);
    twin(model.rod({17.5f, 8, 2}, {17, -17, -1}, 5, 5.5f, 3));
    model.rod({-12, 19, 9}, {12, 18, 9}, 4.5f, 4.5f, 3);
}

void bun(Model& model) {
    model.ball({0, 9.5f, -5.5f}, {20.4f, 19.6f, 21.6f}, 1);
    twin(model.rod({1, 22, 8}, {17.5f, 7, 5}, 3.4f, 3, 2));
    model.ball({0, 28, -9}, {8.5f, 7.5f, 8}, 1);
}

void long_hair(Model& model) {
    model.ball({0, 10, -6}, {21.5f, 20, 22}, 1);
    twin(model.rod({16.5f, 14, 6}, {20, -36, -3}, 5, 7, 3));
}

void braid(Model& model) {
    bun(model);
    for (int i = 0; i < 7; i++)
        model.ball(
            {-17.0f - static_cast<float>(i % 2), -12.0f - 6.0f * static_cast<float>(i), 2.0f + static_cast<float>(i)},
            {4.6f, 4, 4.4f}, 0.5f);
}

constexpr Cut CUTS[] = {{"short", short_cut}, {"crew", crew_cut},  {"bald", bald},
                        {"tousled", tousled}, {"parted", parted},  {"bob", bob},
                        {"bun", bun},         {"long", long_hair}, {"braid", braid}};

void moustache(Model& model) {
    twin(model.rod({1, -11.2f, 20}, {8.5f, -13.5f, 16.8f}, 2.1f, 1.4f, 0.8f));
}

void walrus(Model& model) {
    twin(model.rod({1, -11.4f, 20}, {9.5f, -18, 15.5f}, 2.9f, 2.1f, 0.8f));
}

void stubble(Model& model) {
    painted(model.ball({0, -23.5f, 8}, {15, 7, 14}));
    painted(twin(model.ball({13, -15, 6}, {5.5f, 8.5f, 12})));
    painted(twin(model.rod({1, -10.6f, 18}, {7, -11.4f, 16}, 1.3f, 1.3f)));
}

void goatee(Model& model) {
    moustache(model);
    model.ball({0, -22, 13}, {4.6f, 5.5f, 4.2f}, 1);
}

void full_beard(Model& model) {
    moustache(model);
    model.ball({0, -22.5f, 8}, {13, 8.5f, 10}, 3);
    twin(model.rod({16.5f, -4, 4}, {10, -20, 9}, 3, 5, 3));
}

void long_beard(Model& model) {
    walrus(model);
    full_beard(model);
    model.rod({0, -24, 11}, {0, -41, 11}, 10, 5, 4);
}

constexpr Cut BEARDS[] = {{"moustache", moustache}, {"walrus", walrus},   {"stubble", stubble},
                          {"goatee", goatee},       {"full", full_beard}, {"long", long_beard}};

void add(Model& model, std::span<const Cut> all, const std::string& name) {
    for (const Cut& cut : all)
        if (name == cut.name)
            return cut.add(model);
    if (!name.empty())
        throw Fault("nobody wears \"" + name + "\"");
}

}

void person::add_hair(Model& model, const Looks& looks) {
    model.of(looks.text("hair", "brown_hair"));
    add(model, CUTS, looks.text("cut", "short"));
    const std::string beard = looks.text("beard");
    model.of(beard == "stubble" ? "stubble" : looks.text("beard_hair", looks.text("hair", "brown_hair")));
    add(model, BEARDS, beard);
}
