// source.h
// What stands behind a `Picture`: its pixels until they are drawn, and where they lie on the graphics card.
// For the canvas and the 3D view; everybody else has `Picture`.
#pragma once
#include <array>
#include <map>
#include <string>

#include "Platform/Picture/pages.h"
#include "Platform/Picture/picture.h"

struct Picture::Source {
    std::string path;
    // As drawings are made at a size.
    Area wanted;
    int width = 0;
    int height = 0;
    bool exists = false;
    // What a target holds: colours already multiplied by alpha.
    bool multiplied = false;
    // Its transparent pixels already have the colour of their neighbours.
    bool coloured = false;
    // Counts the times that it was updated in place.
    int version = 0;

    Source() = default;
    explicit Source(Image image);
    explicit Source(std::vector<Image> sizes);
    ~Source();
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;

    // Where a small picture stands among the others, or nowhere for a large one.
    const Pages::Spot& spot();
    // A part halved so many times, also among the others: drawn small, a picture would lose pixels, and its smaller
    // copies would mix with its neighbours. Nowhere when even that is too large. No halving gives the part itself.
    Pages::Spot smaller(const Area& part, int halvings);
    // A texture of its own, without and with its smaller copies for being drawn small. 0 for an empty picture.
    unsigned texture(bool with_smaller = false);
    void update(const Image& image);
    Image image() const;
    // For targets: takes over a texture that others draw into.
    void adopt(unsigned texture, int new_width, int new_height);

private:
    void _forget_pixels();
    void _forget_smaller();
    // Its pixels, which nobody else needs then.
    Image _taken();
    Image _pixels(const Area& part);
    Image _ready(Image image) const;

    // Until the first drawing.
    Image _waiting;
    std::vector<Image> _smaller_waiting;
    Pages::Spot _spot;
    std::map<std::array<int, 5>, Pages::Spot> _smaller;
    unsigned _texture = 0;
    bool _has_smaller = false;
};

// Half as wide and high, at least 1: each pixel is the mean of four, by their alpha.
Image halved(const Image& image);

// Gives back textures of pictures that are gone. Called at the end of a drawn frame, when none of them is in use.
void end_picture_frame();
