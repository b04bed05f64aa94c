// picture.h
// A picture to draw: the whole of one or a part of it. Copies share it; it goes to the graphics card when first drawn.
//
// A missing file is an ordinary case: one line on standard error, `exists()` is false, and what is drawn is a dim
// hatched square. Ask `Picture::exists(path)` first where nothing shall be drawn instead.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Core/plane.h"
#include "Platform/Picture/image.h"

class Picture {
public:
    // Draws nothing.
    Picture();
    explicit Picture(Image image);
    // A large one, whose way to the graphics card was prepared as slow work: see `with_smaller`.
    explicit Picture(std::vector<Image> sizes);

    // By packaged path, kept for the next who asks; without an ending, ".png" is meant.
    static Picture load(std::string_view path);
    // A drawing (SVG) made at a size in pixels.
    static Picture load(std::string_view path, Area wanted);
    // For a file that was read elsewhere, as slow work, by `read_with_smaller`: what `load` gives from now on.
    static Picture keep(std::string_view path, std::vector<Image> sizes);
    static bool exists(std::string_view path);
    // Whether `load` gives it without reading its file. It stays as long as somebody has it, and a while longer.
    static bool holds(std::string_view path);

    bool exists() const;
    explicit operator bool() const { return exists(); }
    // Of the part, in pixels.
    Size size() const { return area().size(); }
    // Where the file lies; empty for one made by the program.
    const std::string& path() const;

    // A part, in pixels of this one, cut at its edges. Neighbours never bleed into it.
    Picture part(const Rect& area) const;
    Picture whole() const;
    // Where the part lies in the whole.
    Rect area() const;
    bool is_part() const { return _part.has_value(); }

    // The same part of the same picture.
    bool operator==(const Picture&) const = default;

    // New pixels for the whole picture, in place: for everybody who draws it or a part of it. The size may change.
    void update(const Image& image);
    // The part's pixels; slow, since the file is read again or the graphics card asked.
    Image image() const;

    struct Source;
    const std::shared_ptr<Source>& source() const { return _source; }

private:
    friend class Target;
    std::shared_ptr<Source> _source;
    std::optional<Rect> _part;
};

// The image, with the colour behind its transparent pixels, and all its smaller copies.
std::vector<Image> with_smaller(Image image);
// The same of a packaged file: what `keep` wants.
std::vector<Image> read_with_smaller(const std::string& path);

// Goes up with everything that changes what is seen without a control knowing: pictures updated in place, parameters
// of a material. Whoever decides whether a frame is due compares it with the last.
uint64_t picture_changes();
void note_picture_change();
