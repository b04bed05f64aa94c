#include "Tools/Art/Brushes/portrait/person.h"

#include <array>

namespace {

using person::Looks;

struct Hat {
    const char* name;
    // In the hat's material; the second one is for what is sewn on.
    void (*add)(Model& model, const std::string& first, const std::string& second);
};

void ushanka(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 17, -5}, {21, 14, 21}, 1);
    model.of(second);
    model.rod({-14, 15, 14}, {14, 15, 14}, 6.5f, 6.5f, 2);
    twin(model.rod({19.5f, 13, 4}, {21, -10, -1}, 5.5f, 6.5f, 3));
    model.of("red_paint");
    model.ball({0, 17, 21.5f}, {2.5f, 2.5f, 1.2f});
}

void flat_cap(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 17, -4}, {22, 9.5f, 23}, 1);
    model.of(second);
    model.ball({0, 13, 14}, {14, 2.2f, 13}, 1);
}

void peaked_cap(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 23, -1}, {26, 6.5f, 25}, 0);
    model.of(second);
    model.ring({0, 15.5f, -3}, 19, 3.6f, 0);
    model.of("rubber");
    model.ball({0, 11.5f, 16}, {14.5f, 1.8f, 10}, 1);
    model.of("gold");
    model.rod({-12, 13.2f, 15.5f}, {12, 13.2f, 15.5f}, 0.9f, 0.9f);
    model.ball({0, 18.5f, 20}, {3, 3.2f, 2.4f});
}

void knit_cap(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 15, -5}, {20.8f, 16.5f, 21.5f}, 1);
    model.of(second);
    model.ring({0, 12, -4}, 19.6f, 3.4f, 0);
}

void hard_hat(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 15, -4}, {22.5f, 16, 23}, 1);
    model.rod({0, 31, -8}, {0, 20, 18}, 2.4f, 2.4f, 1);
    model.ball({0, 13, 2}, {23.5f, 1.8f, 25}, 1);
    if (second == first)
        return;
    model.of(second);
    model.ball({0, 20, 19.5f}, {4.6f, 4.6f, 3});
    model.of("enamel");
    model.ball({0, 20, 21.5f}, {3.2f, 3.2f, 2.2f});
}

void helmet(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 15, -4}, {22.5f, 16.5f, 23.5f}, 1);
    twin(model.ball({13, 5, -9}, {11, 11, 17}, 4));
    model.ball({0, 12.5f, 1}, {24, 3, 24}, 3);
    model.of(second);
    twin(model.rod({18.6f, 6, 3}, {12, -19, 7}, 1, 1));
    twin(model.rod({12, -19, 7}, {0, -26, 11}, 1, 1));
}

void kerchief(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 9.5f, -4.5f}, {21.4f, 19.4f, 22}, 1);
    twin(model.rod({16.5f, 13, 5}, {14.5f, -18, 5}, 5.5f, 5, 4));
    model.ball({0, -26, 9}, {7, 4, 5}, 2);
    model.of(second);
    for (const auto& [x, y, z] : {std::array{-10.0f, 20.0f, 13.0f},
                                  {2.0f, 24.0f, 11.0f},
                                  {12.0f, 18.0f, 13.0f},
                                  {-16.0f, 10.0f, 10.0f},
                                  {18.0f, 4.0f, 9.0f},
                                  {-18.0f, -6.0f, 9.0f}})
        painted(model.ball({x, y, z}, {2.2f, 2.2f, 5}));
}

void hood(Model& model, const std::string& first, const std::string&) {
    model.of(first);
    model.ball({0, 7, -6}, {25, 24.5f, 24}, 1);
    twin(model.rod({15, 21, 8}, {20, -4, 9}, 6, 6, 5));
    twin(model.rod({20, -4, 9}, {9, -29, 8}, 6, 6, 5));
    model.rod({-13, 22, 9}, {13, 22, 9}, 6, 6, 5);
}

void toque(Model& model, const std::string& first, const std::string&) {
    model.of(first);
    model.rod({0, 16, -3}, {0, 24, -3}, 19, 18, 0);
    for (const auto& [x, z] : {std::array{-13.0f, 4.0f}, {0.0f, 9.0f}, {13.0f, 4.0f}, {-8.0f, -10.0f}, {8.0f, -10.0f}})
        model.ball({x, 33, z}, {11, 9, 11}, 3);
}

void nurse_cap(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.box({0, 23, 4}, {15, 6.5f, 9}, 3, 1);
    model.of(second);
    painted(model.box({0, 23.5f, 13}, {1.2f, 4, 4}, 0.2f));
    painted(model.box({0, 23.5f, 13}, {4, 1.2f, 4}, 0.2f));
}

void beret(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({4, 20, -4}, {23, 7.5f, 22}, 2);
    model.ring({0, 14, -4}, 18.6f, 2.4f, 2);
    model.of(second);
    model.ball({-8, 18, 15}, {2.8f, 3, 2});
}

void fedora(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 12.5f, 0}, {30, 2.2f, 29}, 1);
    model.rod({0, 14, -3}, {0, 20, -3}, 18, 15, 2);
    twin(model.ball({7, 28, -3}, {8.5f, 6, 14}, 3));
    model.of(second);
    model.ring({0, 16, -3}, 17.6f, 2, 0);
}

void sailor_cap(Model& model, const std::string& first, const std::string& second) {
    model.of(first);
    model.ball({0, 22, -3}, {24, 5.5f, 23.5f}, 1);
    model.of(second);
    model.ring({0, 15.5f, -4}, 18.8f, 3.4f, 0);
    model.of("gold");
    model.ball({0, 21, 18.5f}, {2.6f, 2.6f, 2});
}

constexpr Hat HATS[] = {{"ushanka", ushanka},      {"flat_cap", flat_cap}, {"peaked_cap", peaked_cap},
                        {"knit_cap", knit_cap},    {"hard_hat", hard_hat}, {"helmet", helmet},
                        {"kerchief", kerchief},    {"hood", hood},         {"toque", toque},
                        {"nurse_cap", nurse_cap},  {"beret", beret},       {"fedora", fedora},
                        {"sailor_cap", sailor_cap}};

void glasses(Model& model, const std::string& frame, const std::string& lens) {
    const Stand before = model.stand();
    for (const float side : {-1.0f, 1.0f}) {
        model.stand(before.moved({8.2f * side, -0.6f, 19.4f}).turned(8 * side, 90));
        model.of(frame);
        model.ring({0, 0, 0}, 5, 0.75f);
        if (lens != frame) {
            model.of(lens);
            model.ball({0, 0, 0}, {4.8f, 0.8f, 4.8f});
        }
    }
    model.stand(before);
    model.of(frame);
    model.rod({-3.2f, 0, 20.6f}, {3.2f, 0, 20.6f}, 0.7f, 0.7f);
    twin(model.rod({13, 0.5f, 18.4f}, {19.5f, 1.5f, 1}, 0.7f, 0.7f));
}

// Pushed up onto the forehead.
void goggles(Model& model, const std::string& frame, const std::string& lens) {
    model.of("black_leather");
    model.ring({0, 12.5f, -3.5f}, 20, 2, 0);
    const Stand before = model.stand();
    for (const float side : {-1.0f, 1.0f}) {
        model.stand(before.moved({7.5f * side, 13.5f, 16.5f}).turned(14 * side, 72));
        model.of(frame);
        model.ring({0, 0, 0}, 4.8f, 1.8f);
        model.of(lens);
        model.ball({0, 0, 0}, {4.6f, 1.4f, 4.6f});
    }
    model.stand(before);
}

void headphones(Model& model, const std::string& frame, const std::string& pads) {
    model.of(frame);
    twin(model.rod({0, 29, -3}, {16, 23, -3}, 2, 2, 1));
    twin(model.rod({16, 23, -3}, {22, 6, -3}, 2, 2, 1));
    model.of(pads);
    twin(model.ball({22, -1.5f, -2}, {4, 8, 7.5f}));
}

void gauze(Model& model, const std::string& cloth, const std::string&) {
    model.of(cloth);
    model.box({0, -14, 12}, {10.5f, 8, 9.5f}, 6, 2);
    model.ball({0, -9, 17}, {6.5f, 6, 7}, 4);
    for (const float up : {-11.0f, -15.0f, -19.0f})
        cut(model.rod({-12, up, 21}, {12, up, 21}, 0.7f, 0.7f, 1.2f));
    twin(model.rod({9, -8, 16}, {19.5f, 1, 0}, 0.8f, 0.8f));
    twin(model.rod({9, -20, 14}, {18, -12, -2}, 0.8f, 0.8f));
}

void eyepatch(Model& model, const std::string& leather, const std::string&) {
    model.of(leather);
    model.ball({8, 0.5f, 17}, {6, 5.2f, 3});
    model.rod({9, 4, 18.4f}, {-15, 15, 13}, 0.9f, 0.9f);
    model.rod({12, 2, 17}, {19.5f, -1, 4}, 0.9f, 0.9f);
}

void cigarette(Model& model, const std::string& paper, const std::string& fire) {
    model.of(paper);
    model.rod({5, -14.8f, 17.5f}, {10.5f, -17, 27}, 1, 1);
    model.of(fire);
    model.ball({11, -17.2f, 28}, {1.2f, 1.2f, 1.4f});
}

void pencil(Model& model, const std::string& paint, const std::string&) {
    model.of(paint);
    model.rod({20.5f, 4, -8}, {19, 9, 14}, 1.1f, 1.1f);
}

void earrings(Model& model, const std::string& metal, const std::string&) {
    model.of(metal);
    twin(model.ball({19.8f, -10.5f, -1}, {1.8f, 2.6f, 1.8f}));
}

void loupe(Model& model, const std::string& frame, const std::string& lens) {
    model.of(frame);
    model.rod({8, 0.2f, 17}, {8, 0.2f, 24.5f}, 5, 4.4f);
    model.of(lens);
    painted(model.ball({8, 0.2f, 29.5f}, {3.4f, 3.4f, 2.4f}));
    model.of("black_leather");
    model.ring({0, 8, -3.5f}, 20, 0.9f, 0);
}

constexpr Hat EXTRAS[] = {{"glasses", glasses}, {"goggles", goggles},   {"headphones", headphones},
                          {"gauze", gauze},     {"eyepatch", eyepatch}, {"cigarette", cigarette},
                          {"pencil", pencil},   {"earrings", earrings}, {"loupe", loupe}};

template <size_t Count>
void add(Model& model, const Hat (&all)[Count], const Value& worn) {
    for (const Hat& hat : all)
        if (worn[0].view() == hat.name)
            return hat.add(model, worn[1].text(), worn[2].text(worn[1].text()));
    throw Fault("nobody wears \"" + worn[0].text() + "\"");
}

}

void person::add_hat(Model& model, const Looks& looks) {
    if (looks.row.has("hat"))
        add(model, HATS, looks.row["hat"]);
}

void person::add_extras(Model& model, const Looks& looks) {
    for (const Value& worn : looks.row["extras"].items())
        add(model, EXTRAS, worn);
}
