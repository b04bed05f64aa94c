// Players from near by: the clothes of wear.cpp, from the same solids, on a head like those of portrait.cpp. All is
// drawn for itself on one body, and the game lays what somebody wears upon each other.
//   wear portrait   `shows`: "heads" (all in Models/players.json), "coats", or the things of that name in the wardrobe
#include "Tools/Art/Brushes/wear_portrait.h"

#include "Tools/Art/Brushes/figure/person.h"
#include "Tools/Art/Brushes/portrait/bust.h"
#include "Tools/Art/Solids/look.h"
#include "Tools/Art/brush.h"

namespace {

using person::Layer;
using wear_portrait::PEOPLE;
using wear_portrait::SIDE;

constexpr const char* TABLE = "Tools/Art/Recipes/wardrobe.json";
constexpr const char* KINDS[] = {"man", "woman"};
// Pixels a centimetre, and the row of the eyes.
constexpr float SCALE = 2.8f, EYES = 54, AWAY = 190;
// The field's people have large heads: their clothes shrink to what a head is in life.
constexpr float FIELD_HEAD = 1.12f, HAT = 1.07f;
constexpr Spot3 CHIN = {0, -7.3f, -0.3f}, NECK = {0, 63, 2.5f};

struct Thing {
    std::string name;
    Value looks;
};

// Their names in the wardrobe.
std::vector<Thing> things(std::string_view shows, Materials& materials) {
    std::vector<Thing> all;
    for (const Value& table : materials.json(TABLE).items()) {
        const std::string_view brush = table["brush"].view();
        for (const auto& [name, row] : table["rows"].entries()) {
            if (shows == "coats" && brush == "wear sheet" && row["only"].view() == "coat")
                all.push_back({std::string(name.view()), row});
            if (brush == "wear things" && name.view() == shows)
                for (const auto& [id, looks] : row["things"].entries())
                    all.push_back({std::string(id.view()), looks});
        }
    }
    return all;
}

// Somebody's head, for as many clothes as are drawn on it.
class Sitter {
public:
    Sitter(const Value& face, Materials& materials) : _materials(materials), _head(materials) {
        Value small = face;
        small.set("fine", 0.42);
        Bust bust(_head, small, materials);
        bust.build_head();
        _turned = bust.head();
        _look = 1.35f * static_cast<float>(face["turn"].real(16));
    }

    // Dressed like this, and only what of it belongs to some layers.
    Image picture(const Value& looks, std::initializer_list<Layer> only) const {
        Solids all = _head;
        std::vector<Layer> layers(all.stuffs.size(), Layer::head);
        const size_t first = all.triangles.size();
        const person::Posture posture = {
            .turn = 0.4f * _look, .look = 0.8f * _look, .elbows = person::Posture::Elbows::last};
        all.stand(_body(posture));
        Value dressed = _materials.part("Tools/Art/Models/body.json", "underwear");
        dressed.merge(looks);
        const person::Near near = {.pixel = 1 / SCALE};
        person::build(all, dressed, posture, &layers, &near);
        // His own head is better.
        size_t index = 0;
        std::erase_if(all.triangles, [&](const Solids::Triangle& triangle) {
            return index++ >= first && (layers[triangle.stuff] == Layer::head || layers[triangle.stuff] == Layer::legs);
        });
        return _seen(all, layers, only);
    }

private:
    // Where the field's body stands so that its neck ends in this head.
    Stand _body(const person::Posture& posture) const {
        constexpr float SMALLER = HAT / FIELD_HEAD;
        const Stand trunk = Stand().moved(posture.hips).turned(posture.turn, -posture.lean, posture.tilt);
        Stand made;
        for (Spot3& axis : made.axes)
            axis = axis * SMALLER;
        made.place = _turned.outward(CHIN) - trunk.outward(NECK) * SMALLER;
        return made;
    }

    static Image _seen(const Solids& all, const std::vector<Layer>& layers, std::initializer_list<Layer> only) {
        const Sight sight = {.eye = Stand().moved({0, 0, AWAY}),
                             .width = SIDE,
                             .height = SIDE,
                             .middle_x = SIDE / 2.0f,
                             .middle_y = EYES,
                             .lens = SCALE * AWAY};
        const Light light = portrait_light();
        const Look look(all, sight, light, 2);
        Image picture = look.picture({.tones = 9, .dither = 0.25f, .lines = 2.5f});
        for (int y = 0; y < SIDE; y++)
            for (int x = 0; x < SIDE; x++) {
                const Dot& dot = look.at(x, y);
                if (dot.empty() || std::ranges::find(only, layers[dot.stuff]) == only.end())
                    picture.set(x, y, {});
            }
        return picture;
    }

    Materials& _materials;
    Solids _head;
    Stand _turned;
    float _look;
};

Image paint_portraits(const Value& row, Materials& materials) {
    const std::string_view shows = row["shows"].view();
    std::vector<Image> all;
    if (shows == "heads") {
        for (const char* kind : KINDS)
            for (const Value& face : materials.json(PEOPLE)[kind].items()) {
                Value covered = face;
                covered.set("hat", Value::list({"cap"}));
                // A knot would stand out of it.
                if (covered["cut"].view() == "bun")
                    covered.set("cut", "parted");
                for (const Value& own : {face, covered})
                    all.push_back(Sitter(own, materials).picture({}, {Layer::head, Layer::coat}));
            }
    } else {
        const Sitter sitter(materials.json(PEOPLE)[KINDS[0]][0], materials);
        for (const Thing& thing : things(shows, materials))
            all.push_back(shows == "coats" ? sitter.picture(thing.looks, {Layer::coat})
                                           : sitter.picture(thing.looks, {Layer::thing, Layer::hat}));
    }
    Image sheet(static_cast<int>(all.size()) * SIDE, SIDE);
    for (size_t i = 0; i < all.size(); i++)
        sheet.copy(all[i], static_cast<int>(i) * SIDE, 0);
    return sheet;
}
const Brush portraits("wear portrait", paint_portraits);

}

std::vector<std::string> wear_portrait::names(std::string_view shows, Materials& materials) {
    std::vector<std::string> all;
    if (shows == "heads")
        for (const std::string kind : KINDS)
            for (size_t i = 0; i < materials.json(PEOPLE)[kind].size(); i++)
                for (const char* covered : {"", "_hat"})
                    all.push_back(kind + "_" + std::to_string(i) + covered);
    for (Thing& thing : things(shows, materials))
        all.push_back(std::move(thing.name));
    return all;
}
