// canvas.h
// 2D drawing. Places are in the units of the surface and go through the present transform; y points down, and angles
// turn clockwise from the right.
//
// Drawing is collected and reaches the graphics card in few calls when the surface is finished. Edges of upright
// rectangles and boxes lie on whole pixels, and what has any extent is at least one pixel wide.
#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "Platform/Canvas/material.h"
#include "Platform/Core/colour.h"
#include "Platform/Core/plane.h"
#include "Platform/Picture/font.h"
#include "Platform/Picture/picture.h"
#include "Platform/Picture/target.h"

class Window;
class Recording;

enum class Blend { normal, add, multiply };
enum class Align { left, center, right };

struct Sides {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;

    constexpr Sides() = default;
    constexpr Sides(double all) : left(all), top(all), right(all), bottom(all) {}
    constexpr Sides(double l, double t, double r, double b) : left(l), top(t), right(r), bottom(b) {}
    constexpr bool operator==(const Sides&) const = default;
};

struct Corners {
    double top_left = 0;
    double top_right = 0;
    double bottom_right = 0;
    double bottom_left = 0;

    constexpr Corners() = default;
    constexpr Corners(double all) : top_left(all), top_right(all), bottom_right(all), bottom_left(all) {}
    constexpr Corners(double tl, double tr, double br, double bl)
        : top_left(tl), top_right(tr), bottom_right(br), bottom_left(bl) {}
    constexpr bool operator==(const Corners&) const = default;
};

// A rounded rectangle with border and shadow: what flat style boxes are made of. The border lies inside the area.
struct Box {
    Colour fill = {};
    Colour border = {};
    Sides border_width = {};
    Corners radius = {};
    Colour shadow{0, 0, 0, 0.6f};
    // How far it reaches beyond the area; 0 for none, unless it is moved.
    double shadow_size = 0;
    Point shadow_offset = {};

    bool operator==(const Box&) const = default;
};

// How a picture is drawn. A tint may exceed 1: it multiplies, and the result is cut at the end.
struct Look {
    Colour tint = {};
    float saturation = 1;
    // The nearest pixel instead of a mean.
    bool hard = false;
    bool mirrored = false;
    bool upside_down = false;
    // Takes the place of all beneath, by plain copying: for opaque pictures that fill most of the window.
    bool replaces = false;
};

// A frame whose corners keep their size. Margins are in pixels of the picture.
struct Nine {
    Sides margins = {};
    // Units in one pixel of the picture.
    double scale = 1;
    bool centre = true;
    // Edges and centre repeat along an axis instead of being stretched.
    bool tiled_across = false;
    bool tiled_down = false;
};

struct Writing {
    Colour colour = {};
    // In `width` from the place on; a width of 0 aligns to the place itself.
    Align align = Align::left;
    double width = 0;
    // Under the fill, in units around it.
    double outline = 0;
    Colour outline_colour{0, 0, 0, 1};
    Point shadow_offset = {};
    Colour shadow{0, 0, 0, 0};
};

class Canvas {
public:
    Canvas();
    ~Canvas();

    // What follows is drawn there, until `finish`; a target drawn meanwhile takes another canvas. False without a
    // graphics context: then there is nothing to draw into.
    bool begin(Window& window, const Colour& background = {0, 0, 0, 1});
    // A target's units are its pixels, unless a size in units is given.
    bool begin(Target& target, const Colour& background = {0, 0, 0, 0}, Size units = {});
    // Over what the target shows already.
    bool begin_over(Target& target, Size units = {});
    void finish();
    // What the window shows, as drawn by the last `finish`.
    Image image(Window& window) const;

    // The whole surface in units.
    Size size() const;
    // Pixels in one unit under the present transform.
    double pixel() const;
    // The present transform, into the surface's units.
    const Transform& transform() const;
    // What the present clip leaves free, in present units: nothing outside is seen.
    Rect visible() const;

    // Holds the state (transform, clip, tint, saturation, blend, material) and gives it back at the end of its scope.
    class Scope {
    public:
        explicit Scope(Canvas& canvas);
        ~Scope();
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        Canvas& _canvas;
    };
    // Each goes on from the present state.
    void apply(const Transform& transform);
    void shift(Point by) { apply(Transform::shift(by)); }
    void scale(double x, double y) { apply(Transform::scale(x, y)); }
    void turn(double angle) { apply(Transform::turn(angle)); }
    // Under a turned transform, the upright rectangle around it.
    void clip(const Rect& area);
    // What follows may reach all of the surface, whatever was clipped.
    void unclip();
    void tint(const Colour& factor);
    void saturate(float factor);
    // These replace.
    void set_blend(Blend blend);
    // For the rectangles, pictures and polygons that follow.
    void set_material(const Material& material);

    void rect(const Rect& area, const Colour& colour);
    void outline(const Rect& area, const Colour& colour, double width = 1);
    // A colour for each corner, clockwise from the upper left.
    void gradient(const Rect& area, const Colour& a, const Colour& b, const Colour& c, const Colour& d);
    void box(const Rect& area, const Box& box);

    void line(Point from, Point to, const Colour& colour, double width = 1);
    void lines(std::span<const Point> points, const Colour& colour, double width = 1, bool closed = false);
    // Two points each.
    void segments(std::span<const Point> pairs, const Colour& colour, double width = 1);
    void arc(Point center, double radius, double from, double to, const Colour& colour, double width = 1);
    void ring(Point center, double radius, const Colour& colour, double width = 1);
    void disc(Point center, double radius, const Colour& colour);

    // Any simple outline, hollow ones too.
    void polygon(std::span<const Point> points, const Colour& colour);
    void polygon(std::span<const Point> points, std::span<const Colour> colours);
    // Places in the picture, in its pixels.
    void polygon(std::span<const Point> points, const Picture& picture, std::span<const Point> places,
                 const Look& look = {});

    void picture(const Picture& picture, const Rect& area, const Look& look = {});
    // Repeated from the upper left corner; `scale` units for one pixel of the picture.
    void tiles(const Picture& picture, const Rect& area, double scale = 1, const Look& look = {});
    void nine(const Picture& picture, const Rect& area, const Nine& nine, const Look& look = {});

    // One line; `place` is where its baseline begins.
    void text(const Font& font, double size, Point place, std::string_view text, const Writing& writing);
    void text(const Font& font, double size, Point place, std::string_view text, const Colour& colour);

    // Draws the area anew through a shader whose picture is all that was drawn beneath it so far.
    void filter(const Material& material, const Rect& area);

    // A costly drawing, kept and drawn again for little. It is made at the present scale; when that has changed,
    // `fits` says no, and it should be recorded anew.
    void record(Recording& recording, const std::function<void()>& draw);
    void replay(const Recording& recording);
    bool fits(const Recording& recording) const;

    // Whether something drawn last moves by itself, through a shader that reads the time.
    bool moves() const;
    // How many calls the last `finish` took.
    int calls() const;

    struct State;

private:
    std::unique_ptr<State> _state;
};

class Recording {
public:
    Recording();
    ~Recording();
    Recording(Recording&&) noexcept;
    Recording& operator=(Recording&&) noexcept;
    bool empty() const;

private:
    friend class Canvas;
    struct State;
    std::unique_ptr<State> _state;
};
