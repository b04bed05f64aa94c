// Things built of solids, as model.h has them. One unit is one pixel of a picture that is 48 wide.
//   parts   [[kind, material, numbers …, {more}], …] in order:
//             ball  x y z, three radii             box   x y z, three half sides, how round
//             rod   from x y z, to x y z, thick at both ends
//             ring  x y z, radius, thick (flat)    drum  x y z, radius, half height, how round (standing)
//             tuft  x y z, how wide, how high, count, thick: blades that spread from the ground
//             crown x y z, three radii, count, size: leaves and twigs all over a ball
//           more: turn [right, up, tilt] in degrees, twin (on both sides of x = 0), melts, does "cuts" or "paints"
//   model   [table, name] instead of parts: those of `Models/<table>.json`, which several pictures share
//   swap    {material of the model: another one}
//   view    [right, up, tilt] in degrees: from where the whole is seen (up below 0: from above)
//   at      [x, y]: where its origin lies ([24, 24]);  zoom  larger or smaller (1)
//   side    of the picture in pixels (48);  size  [width, height] in the same pixels, for one that is not square
//   trim    cuts away what is empty around the thing;  outline  false: none, for what stands in the 3D places
#include <cmath>

#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Tools/Art/brush.h"
#include "Tools/Art/model.h"

namespace {

constexpr double UNITS = 48;

float number(const Value& part, int index, float otherwise = 0) {
    return static_cast<float>(part[index].real(otherwise));
}

Stand turned(const Stand& stand, const Value& angles) {
    return stand.turned(number(angles, 0), number(angles, 1), number(angles, 2));
}

// As if the thing stood on a table before the viewer: what is upright stays so, however it is turned.
Stand viewed(const Value& view) {
    return Stand().turned(0, 0, number(view, 2)).turned(0, number(view, 1)).turned(number(view, 0));
}

class Builder {
public:
    Builder(Model& model, const Stand& stand, float scale, const Value& swap)
        : _model(model), _stand(stand), _scale(scale), _swap(swap) {}

    void add(const Value& part) const {
        if (part[0].view() == "tuft" || part[0].view() == "crown")
            return _scatter(part);
        const Value& more = part[part.size() - 1];
        const std::string material = part[1].text();
        _model.of(_swap[material].text(material));
        _model.stand(_stand);
        const Spot3 middle = _spot(part, 2);
        const bool is_turned = more["turn"].is_list();
        if (is_turned)
            _model.stand(turned(_stand.moved(middle), more["turn"]));
        Solid& solid = _solid(part, is_turned ? Spot3{} : middle);
        solid.twin = more["twin"].boolean();
        solid.melts = static_cast<float>(more["melts"].real()) * _scale;
        if (const std::string does = more["does"].text(); !does.empty())
            solid.does = does == "cuts" ? Solid::Does::cuts : Solid::Does::paints;
    }

private:
    void _scatter(const Value& part) const {
        const std::string material = part[1].text();
        _model.of(_swap[material].text(material));
        _model.stand(_stand);
        const Spot3 middle = _spot(part, 2);
        Random random(text_hash(json::write(part)));
        const auto any = [&random] { return static_cast<float>(random.real(-1, 1)); };
        if (part[0].view() == "tuft") {
            const float wide = _length(part, 5), high = _length(part, 6), thick = _length(part, 8, 0.7f);
            for (int64_t i = 0; i < part[7].whole(); i++) {
                const Spot3 foot = middle + Spot3{any(), 0, any()} * (wide * 0.4f);
                const Spot3 tip = foot + Spot3{any() * wide, high * (0.75f + 0.25f * any()), any() * wide};
                _model.rod(foot, tip, thick, thick * 0.3f);
            }
            return;
        }
        const Spot3 radii = _spot(part, 5);
        const float size = _length(part, 9, 2);
        for (int64_t i = 0; i < part[8].whole(); i++) {
            Spot3 way = {any(), any(), any()};
            way = way * (1 / std::max(0.1f, std::sqrt(way.dot(way))));
            const float own = size * (1 + 0.3f * any());
            _model.ball(middle + Spot3{way.x * radii.x, way.y * radii.y, way.z * radii.z}, {own, own * 0.8f, own},
                        0.4f);
        }
    }

    float _length(const Value& part, int index, float otherwise = 0) const {
        return number(part, index, otherwise) * _scale;
    }
    Spot3 _spot(const Value& part, int index) const {
        return {_length(part, index), _length(part, index + 1), _length(part, index + 2)};
    }

    Solid& _solid(const Value& part, Spot3 middle) const {
        const std::string kind = part[0].text();
        if (kind == "ball")
            return _model.ball(middle, _spot(part, 5));
        if (kind == "box")
            return _model.box(middle, _spot(part, 5), _length(part, 8, 0.4f));
        if (kind == "rod")
            return _model.rod(middle, _spot(part, 5), _length(part, 8, 1), _length(part, 9, number(part, 8, 1)));
        if (kind == "ring")
            return _model.ring(middle, _length(part, 5), _length(part, 6));
        if (kind == "drum")
            return _model.drum(middle, _length(part, 5), _length(part, 6), _length(part, 7, 0.4f));
        throw Fault(worded("there is no solid \"%s\"", kind));
    }

    Model& _model;
    const Stand _stand;
    const float _scale;
    const Value& _swap;
};

Image paint_model(const Value& row, Materials& materials) {
    const int side = static_cast<int>(row["side"].whole(48));
    const double scale = side / UNITS;
    Value parts = row["parts"];
    if (const Value& model = row["model"]; model.is_list()) {
        parts = materials.part(worded("Tools/Art/Models/%s.json", model[0].text()), model[1].text());
        if (parts.is_null())
            throw Fault(worded("there is no model \"%s\"", model[1].text()));
    }
    Model model(materials);
    const Builder builder(model, viewed(row["view"]), static_cast<float>(scale * row["zoom"].real(1)), row["swap"]);
    for (const Value& part : parts.items())
        builder.add(part);
    const int width = static_cast<int>(row["size"][0].whole(side)),
              height = static_cast<int>(row["size"][1].whole(side));
    Image seen = model.seen(width, height, row["at"][0].real(UNITS / 2) * scale, row["at"][1].real(UNITS / 2) * scale,
                            row["outline"].boolean(true));
    if (row["trim"].boolean())
        seen = seen.part(seen.drawn());
    return seen;
}

const Brush model("model", paint_model);

}
