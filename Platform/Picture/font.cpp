#include "Platform/Picture/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MULTIPLE_MASTERS_H

#include <algorithm>
#include <map>
#include <optional>

#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Platform/Core/text.h"
#include "Platform/Files/packaged.h"
#include "Platform/Files/user_files.h"
#include "Platform/Picture/face.h"

namespace {

constexpr std::string_view ELLIPSIS = "…";
// A text fits into the width that was measured for it, whatever was lost in between.
constexpr double SLACK = 0.01;

Font& signs_font() {
    static Font font;
    return font;
}

std::map<std::string, Font>& loaded_fonts() {
    static std::map<std::string, Font> fonts;
    return fonts;
}

void set_weight(FT_Face type, int weight) {
    FT_MM_Var* axes = nullptr;
    if (weight <= 0 || FT_Get_MM_Var(type, &axes) != 0)
        return;
    std::vector<FT_Fixed> places;
    for (unsigned i = 0; i < axes->num_axis; i++) {
        const FT_Var_Axis& axis = axes->axis[i];
        const bool is_weight = axis.tag == FT_MAKE_TAG('w', 'g', 'h', 't');
        places.push_back(is_weight ? std::clamp<FT_Fixed>(weight << 16, axis.minimum, axis.maximum) : axis.def);
    }
    FT_Set_Var_Design_Coordinates(type, axes->num_axis, places.data());
    FT_Done_MM_Var(type_library(), axes);
}

struct Measured {
    double width = 0;
    // Bytes that fit.
    size_t fitting = 0;
};

// A line measured up to `most`, in parts of the size.
Measured measure(Font::Face* face, std::string_view line, double most) {
    Measured measured;
    const Font::Face::Sign* last = nullptr;
    for (TextCharacters c(line); c.next();) {
        const Font::Face::Sign& sign = face->sign(c.character());
        const double width = sign.advance + (last ? face->kerning(*last, sign) : 0);
        if (measured.width + width > most)
            break;
        measured.width += width;
        measured.fitting = c.end();
        last = &sign;
    }
    return measured;
}

constexpr double ENDLESS = 1e9;

bool is_blank(char character) {
    return character == ' ' || character == '\t';
}

std::string_view without_blanks(std::string_view line) {
    while (!line.empty() && is_blank(line.back()))
        line.remove_suffix(1);
    return line;
}

// Between two facts stands a dot. Where a line is broken there, the break parts them.
constexpr std::string_view DOT_BEFORE = " ·", DOT_AFTER = "· ";

size_t after_gap(std::string_view text, size_t at) {
    const auto skip_blanks = [&] {
        while (at < text.size() && is_blank(text[at]))
            at++;
    };
    skip_blanks();
    if (at > 0 && is_blank(text[at - 1]) && text.substr(at).starts_with(DOT_AFTER)) {
        at += DOT_AFTER.size();
        skip_blanks();
    }
    return at;
}

std::string_view without_gap(std::string_view line) {
    line = without_blanks(line);
    return line.ends_with(DOT_BEFORE) ? without_blanks(line.substr(0, line.size() - DOT_BEFORE.size())) : line;
}

// Where the last word begins, as far as a word stands before it; else 0.
size_t last_word(std::string_view line) {
    size_t at = without_blanks(line).size();
    while (at > 0 && !is_blank(line[at - 1]))
        at--;
    return without_blanks(line.substr(0, at)).empty() ? 0 : at;
}

// A number stands with what it counts, a word of one letter with the next one, a dash with the one before it.
bool belong_together(std::string_view word, std::string_view rest) {
    if (word.starts_with("«"))
        word.remove_prefix(std::string_view("«").size());
    TextCharacters first(word);
    const bool is_letter = first.next() && first.end() == word.size() && text::is_letter(first.character());
    return is_letter || word == "№" || word.find_first_not_of("0123456789") == word.npos || rest.starts_with("— ");
}

// How much of a paragraph the next line takes, and what it leaves for the following ones.
struct Broken {
    std::string_view line;
    std::string_view rest;
    bool is_last = true;
};

Broken break_line(Font::Face* face, std::string_view text, double most) {
    size_t fitting = measure(face, text, most).fitting;
    // Blanks may hang over the edge.
    size_t next = after_gap(text, fitting);
    if (next == text.size())
        return {text, {}, true};
    if (next == fitting) {
        // Inside a word: back to the blanks before it, or through one that fills the whole line, at its hyphen if it
        // has one.
        while (next > 0 && !is_blank(text[next - 1]))
            next--;
        if (without_blanks(text.substr(0, next)).empty()) {
            TextCharacters first(text);
            first.next();
            next = std::max(fitting, first.end());
            if (const size_t hyphen = text.substr(0, next).rfind('-'); hyphen != text.npos && hyphen > 0)
                next = hyphen + 1;
        }
    }
    for (size_t word = last_word(text.substr(0, next));
         word > 0 && belong_together(without_blanks(text.substr(word, next - word)), text.substr(next));
         word = last_word(text.substr(0, next)))
        next = word;
    return {without_gap(text.substr(0, next)), text.substr(next), next == text.size()};
}

std::string cut_with_ellipsis(Font::Face* face, std::string_view line, double most) {
    const double dots = measure(face, ELLIPSIS, ENDLESS).width;
    if (dots > most)
        return {};
    const size_t fitting = measure(face, line, most - dots).fitting;
    return std::string(without_blanks(line.substr(0, fitting))) + std::string(ELLIPSIS);
}

}

Font::Font() = default;

Font Font::load(std::string_view path, const FontLook& look) {
    const std::string key = worded("%s|%d|%s|%d", path, look.weight, plain(look.bolder), look.smooth ? 1 : 0);
    const auto [known, is_new] = loaded_fonts().try_emplace(key);
    if (!is_new)
        return known->second;
    std::optional<std::string> bytes = packaged::read(path);
    if (!bytes && path.starts_with('/'))
        bytes = user_files::read(path);
    auto face = std::make_shared<Face>();
    face->bytes = std::move(bytes).value_or("");
    face->look = look;
    const auto* data = reinterpret_cast<const FT_Byte*>(face->bytes.data());
    if (FT_New_Memory_Face(type_library(), data, static_cast<FT_Long>(face->bytes.size()), 0, &face->type) != 0 ||
        !FT_IS_SCALABLE(face->type)) {
        tell_once(worded("missing or damaged font: %s", path));
        return known->second;
    }
    set_weight(face->type, look.weight);
    face->units = face->type->units_per_EM;
    known->second._face = std::move(face);
    return known->second;
}

void Font::set_fallback(const Font& font) {
    if (font == signs_font())
        return;
    signs_font() = font;
    for (auto& [path, loaded] : loaded_fonts())
        if (loaded._face)
            loaded._face->forget_signs();
}

const Font& Font::fallback() {
    return signs_font();
}

bool Font::exists() const {
    return _face != nullptr;
}

double Font::ascent(double size) const {
    return _face ? _face->type->ascender * size / _face->units : 0;
}

double Font::descent(double size) const {
    return _face ? -_face->type->descender * size / _face->units : 0;
}

double Font::line_height(double size) const {
    return _face ? _face->type->height * size / _face->units : 0;
}

double Font::width(std::string_view text, double size) const {
    double widest = 0;
    while (_face && !text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        widest = std::max(widest, measure(_face.get(), text.substr(0, end), ENDLESS).width);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return widest * size;
}

bool Font::has(char32_t sign) const {
    return _face && _face->sign(sign).number != 0;
}

std::vector<std::string_view> Font::wrap(std::string_view text, double size, double width) const {
    if (!_face || size <= 0)
        return {text};
    std::vector<std::string_view> lines;
    const double most = (width + SLACK) / size;
    while (true) {
        const size_t end = std::min(text.find('\n'), text.size());
        Broken broken{.line = {}, .rest = text.substr(0, end), .is_last = false};
        while (!broken.is_last) {
            broken = break_line(_face.get(), broken.rest, most);
            lines.push_back(broken.line);
        }
        if (end == text.size())
            return lines;
        text.remove_prefix(end + 1);
    }
}

std::vector<std::string> Font::lines(std::string_view text, double size, double width, int most) const {
    const std::vector<std::string_view> all = wrap(text, size, width);
    const size_t count = std::min(all.size(), static_cast<size_t>(std::max(most, 1)));
    std::vector<std::string> lines(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(count));
    if (count == all.size() || !_face)
        return lines;
    // What follows in the same paragraph may still fill the last line.
    const std::string_view rest = text.substr(static_cast<size_t>(all[count - 1].data() - text.data()));
    lines.back() = cut_with_ellipsis(_face.get(), rest.substr(0, rest.find('\n')), (width + SLACK) / size);
    return lines;
}

std::string Font::shortened(std::string_view text, double size, double width) const {
    if (!_face || size <= 0 || this->width(text, size) <= width + SLACK)
        return std::string(text);
    return cut_with_ellipsis(_face.get(), text, (width + SLACK) / size);
}

double Font::place_of(std::string_view line, double size, int index) const {
    TextCharacters c(line);
    size_t end = 0;
    for (int i = 0; i < index && c.next(); i++)
        end = c.end();
    return width(line.substr(0, end), size);
}

int Font::index_at(std::string_view line, double size, double x) const {
    if (!_face || size <= 0)
        return 0;
    const size_t fitting = measure(_face.get(), line, std::max(x, 0.0) / size).fitting;
    int index = 0;
    TextCharacters c(line);
    while (c.next() && c.end() <= fitting)
        index++;
    const double before = width(line.substr(0, fitting), size), after = width(line.substr(0, c.end()), size);
    return x < (before + after) / 2 ? index : index + (fitting < line.size());
}
