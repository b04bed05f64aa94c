/*
 * Keeps a table of brushes by name and runs them. Each Brush enters its function as it is
 * constructed; make and paint look it up and hand on the row and the materials. A brush either
 * makes its finished text itself or paints an Image, which make then turns into SVG or PNG.
 */
#include "Tools/Art/brush.h"

#include <filesystem>
#include <map>

#include "Platform/Core/format.h"

namespace {

struct Hand {
    Brush::Make make = nullptr;
    Brush::Paint paint = nullptr;
    std::string source;
};

std::map<std::string, Hand, std::less<>>& hands() {
    // Built at the first call, so a Brush constructed before main finds it ready, whatever the
    // order.
    static std::map<std::string, Hand, std::less<>> all;
    return all;
}

const Hand& hand(std::string_view brush) {
    const auto found = hands().find(brush);
    if (found == hands().end())
        throw Fault(worded("there is no brush \"%s\"", brush));
    return found->second;
}

// A drawing with one bar for each run of equal pixels.
std::string squares(const Image& picture) {
    std::string drawing = worded("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"%d\" height=\"%d\">",
                                 picture.width(), picture.height());
    for (int y = 0; y < picture.height(); y++)
        for (int x = 0, end = 0; x < picture.width(); x = end) {
            const Pixel own = picture.at(x, y);
            // The first pixel equals itself, so `end` moves on by at least one. Three equal pixels
            // from x 2 in row 5 become M2 5h3v1h-3z.
            while (end < picture.width() && picture.at(end, y) == own)
                end++;
            if (own.a > 0)
                drawing += worded("<path fill=\"#%s\" d=\"M%d %dh%dv1h-%dz\"/>", colour(own).with_alpha(1).hex(), x, y,
                                  end - x, end - x);
        }
    return drawing + "</svg>";
}

}

Brush::Brush(std::string_view name, Make make, std::source_location stands) {
    // A name entered again replaces the brush that had it.
    hands()[std::string(name)] = {make, nullptr, stands.file_name()};
}

Brush::Brush(std::string_view name, Paint paint, std::source_location stands) {
    hands()[std::string(name)] = {nullptr, paint, stands.file_name()};
}

std::string source_of(std::string_view brush) {
    const auto found = hands().find(brush);
    // How a compiler names the folders before it is its own affair.
    return found == hands().end() ? "" : std::filesystem::path(found->second.source).filename().string();
}

std::string make(std::string_view brush, std::string_view path, const Value& row, Materials& materials) {
    const Hand& own = hand(brush);
    // Such a brush settles its own format, so the ending of `path` counts for painted ones only.
    if (own.make)
        return own.make(row, materials);
    const Image picture = own.paint(row, materials);
    return path.ends_with(".svg") ? squares(picture) : picture.png();
}

Image paint(const Value& row, Materials& materials) {
    const Hand& own = hand(row["brush"].text());
    if (!own.paint)
        throw Fault(worded("\"%s\" makes no picture", row["brush"].text()));
    return own.paint(row, materials);
}
