// Texts. Letters are drawn at the size in pixels at which they are seen, so they are sharp under any scale.
#include <algorithm>

#include "Platform/Canvas/state.h"

namespace {

// Larger ones are enlarged pictures: a letter must fit on a page.
constexpr double LARGEST = 512;
// Below this size a quarter of a pixel between letters is seen.
constexpr double CLOSE = 48;

// One line, placed and ready to be drawn in several passes.
class Line {
public:
    // Scale, clip and evenness are read once here, so a Line holds for one call of text, while the
    // transform stays as it is.
    Line(Canvas::State& state, const Font& font, double size, Point pen)
        : _state(state), _smooth(is_smooth(font)), _pen(pen), _size(size) {
        const Transform& t = state.now.pixels;
        // Even letters need the same positive scale on both axes and no turn; a mirrored or
        // stretched text goes through _put instead.
        _even = state.upright() && t.a == t.d && t.a > 0;
        // The larger scale counts, so a squeezed letter is shrunk along one axis rather than
        // enlarged along the other: size 10 under scales 3 and 2 is drawn at 30 pixels.
        const double scale = std::max(std::hypot(t.a, t.b), std::hypot(t.c, t.d));
        _pixels = std::min(size * scale, LARGEST);
        // At the limit the picture has to be stretched to its real size, which _put does and
        // _put_even doesn't. Size 300 at scale 2 would need 600 pixels and gets a picture of 512.
        _even &= _pixels < LARGEST;
    }

    bool is_seen() const { return _pixels >= 1; }

    void draw(Point moved, double outline, const Colour& colour) {
        if (colour.a <= 0)
            return;
        const Point start = _state.now.pixels(_pen + moved);
        // Both measures are in 64ths of a pixel, and the outline grows in proportion to the
        // letter: 2 at size 20, seen at 40 pixels, is 4 pixels, thus 256.
        const LetterSize size{static_cast<int>(std::lround(_pixels * 64)),
                              static_cast<int>(std::lround(outline / _size * _pixels * 64)), 0, !_even};
        _state.add_paint({.smooth = !_even});
        // Holds what the letters of this pass share; _add changes just the page and the part of
        // it.
        _basis = _state.corner(colour, _even ? Vertex::HARD : 0);
        for (const PlacedLetter& letter : _state.letters)
            _even ? _put_even(letter, size, start) : _put(letter, size, moved);
    }

private:
    void _put_even(const PlacedLetter& letter, LetterSize size, Point start) {
        const double x = start.x + letter.place * _pixels;
        const double parts = _smooth && _pixels < CLOSE ? 4 : 1;
        // Small smooth letters may stand on quarters of a pixel: 10.3 times 4 is 41.2, snapped to
        // 41, which gives 10.25.
        const double pen = snapped(x * parts) / parts;
        // The fraction goes into the picture and the whole part into the place, so 10.25 becomes
        // quarter 1 at pixel 10, and the picture's pixels still meet those of the surface.
        size.quarters = static_cast<int>((pen - std::floor(pen)) * 4);
        const LetterPicture picture = letter_picture(letter, size);
        const Area& spot = picture.spot.area;
        const Rect area{std::floor(pen) + picture.left, snapped(start.y) + picture.top, static_cast<double>(spot.width),
                        static_cast<double>(spot.height)};
        if (picture.spot.exists() && !_state.now.clip.misses(area))
            _add(picture.spot,
                 {area.place(), {area.right(), area.y}, {area.right(), area.bottom()}, {area.x, area.bottom()}});
    }

    // Turned or squeezed: the letter's picture is laid on the surface like any other.
    void _put(const PlacedLetter& letter, const LetterSize& size, Point moved) {
        const LetterPicture picture = letter_picture(letter, size);
        if (!picture.spot.exists())
            return;
        // Units in one pixel of the picture: size 20 drawn at 40 pixels gives 0.5. The area is
        // built in units first, and the transform then turns or squeezes its four corners.
        const double unit = _size / _pixels;
        const Area& spot = picture.spot.area;
        const Rect area{_pen + moved + Point{letter.place * _size + picture.left * unit, picture.top * unit},
                        Size(spot.width, spot.height) * unit};
        const Transform& t = _state.now.pixels;
        _add(picture.spot, {t(area.place()), t({area.right(), area.y}), t({area.right(), area.bottom()}),
                            t({area.x, area.bottom()})});
    }

    void _add(const Pages::Spot& spot, const std::array<Point, 4>& places) {
        const Area& a = spot.area;
        _basis.page = static_cast<uint16_t>(spot.page);
        _basis.part = {static_cast<uint16_t>(a.x), static_cast<uint16_t>(a.y), static_cast<uint16_t>(a.x + a.width),
                       static_cast<uint16_t>(a.y + a.height)};
        // What is recorded names the page by its number and is drawn later, so the recording holds
        // a pin on that page.
        if (_state.is_recording())
            _state.drawing->hold(Pages::all().pin(spot.page));
        _state.quad(_basis, places, a);
    }

    Canvas::State& _state;
    bool _smooth;
    Point _pen;
    double _size;
    // Upright and without distortion: letters lie on whole pixels.
    bool _even = true;
    double _pixels = 0;
    Vertex _basis;
};

// The part of the spare width that goes before the text: with 40 to spare, 0, 20 or 40. A text
// wider than its room gives a negative width, so a centred one sticks out on both sides.
double before(Align align, double width) {
    return align == Align::left ? 0 : align == Align::right ? width : width / 2;
}

}

// Places the letters once and then draws them in up to three passes, each over the one before:
// shadow, outline, letters.
void Canvas::text(const Font& font, double size, Point place, std::string_view text, const Writing& writing) {
    if (!font.exists() || text.empty() || size <= 0)
        return;
    State& s = *_state;
    // The list belongs to the state and is used again by the next text, so the letters of the last
    // one must go first.
    s.letters.clear();
    // Places and width are measured for size 1; here and in Line they are multiplied by the size.
    const double width = place_letters(font, text, s.letters) * size;
    Line line(s, font, size, place + Point{before(writing.align, writing.width - width), 0});
    if (!line.is_seen())
        return;
    // The shadow is given the outline's width too, so it has the shape of the outlined letters. An
    // offset of zero means no shadow.
    if (!(writing.shadow_offset == Point{}))
        line.draw(writing.shadow_offset, writing.outline, writing.shadow);
    if (writing.outline > 0)
        line.draw({}, writing.outline, writing.outline_colour);
    line.draw({}, 0, writing.colour);
}

void Canvas::text(const Font& font, double size, Point place, std::string_view text, const Colour& colour) {
    this->text(font, size, place, text, Writing{.colour = colour});
}
