#include "Platform/Space/sign.h"

#include <cmath>

#include "Platform/Canvas/canvas.h"
#include "Platform/Core/text.h"
#include "Platform/Space/scene.h"

namespace {

std::vector<std::string_view> lines_of(std::string_view text) {
    std::vector<std::string_view> lines;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size());
        lines.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return lines;
}

double line_step(const SignLook& look) {
    return look.font.line_height(look.size) + look.line_spacing;
}

// In pixels of the letters.
Size extent(const std::string& text, const SignLook& look) {
    const auto lines = static_cast<double>(lines_of(text).size());
    return {std::ceil(look.font.width(text, look.size) + 2 * look.outline + look.bold + 2),
            std::ceil(look.font.line_height(look.size) + (lines - 1) * line_step(look) + 2 * look.outline + 2)};
}

Picture written(const std::string& text, const SignLook& look) {
    const Size size = extent(text, look);
    Target target(static_cast<int>(size.x), static_cast<int>(size.y));
    Canvas canvas;
    if (!canvas.begin(target))
        return {};
    double baseline = look.outline + 1 + look.font.ascent(look.size);
    for (const std::string_view line : lines_of(text)) {
        // All outlines first: they would cover the letters before them.
        for (const double outline : {look.outline, 0.0})
            for (double aside = 0; aside <= look.bold; aside++)
                canvas.text(look.font, look.size, {aside, baseline}, line,
                            {.colour = look.colour,
                             .align = Align::center,
                             .width = size.x - look.bold,
                             .outline = outline,
                             .outline_colour = look.outline_colour});
        baseline += line_step(look);
    }
    canvas.finish();
    return Picture(target.image());
}

}

Size Sign::size() const {
    return extent(text, look) * look.pixel;
}

void Sign::show(space_parts::Scene& scene, const Transform3& to_world) {
    if (text.empty())
        return;
    if (text != _written || !(look == _looked)) {
        _written = text;
        _looked = look;
        // Mixed with what lies behind: cut out, thin strokes would be missing from afar.
        const Finish ink({.picture = written(text, look),
                          .cover = Cover::blended,
                          .facing = look.facing,
                          .lit = look.lit,
                          .both_sides = look.both_sides,
                          .over_all = look.over_all,
                          .shader = look.shader});
        _mesh = shapes::quad(size()).with(ink);
    }
    scene.add(_mesh, {}, to_world);
}
