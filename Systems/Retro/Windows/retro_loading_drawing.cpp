// How a loading card is drawn: what stands, and what moves.
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Systems/Retro/Windows/loading_pieces.h"
#include "Systems/Retro/Windows/retro_loading_screen.h"
#include "Systems/UI/ui_theme.h"

namespace {

using loading_pieces::CELL;
using loading_pieces::Side;

constexpr Colour AMBER{0.95f, 0.68f, 0.28f}, LCD{0.66f, 0.82f, 0.58f}, DIM{0.7f, 0.67f, 0.58f};
constexpr Colour BLACK{0, 0, 0};
constexpr double SHADE = 16;

Colour ink_of(std::string_view sign) {
    if (sign == "sign_place")
        return {0.12f, 0.1f, 0.08f};
    if (sign == "sign_duel")
        return AMBER;
    return sign == "sign_road" || sign == "sign_room" ? Colour{0.97f, 0.96f, 0.92f} : Colour();
}

Point whole(Point at) {
    return {std::floor(at.x), std::floor(at.y)};
}

}

void RetroLoadingScreen::draw(Canvas& canvas) {
    canvas.rect(inside(), INK);
    if (_generation == 0)
        return;
    {
        const Canvas::Scope scope(canvas);
        canvas.scale(_at.unit, _at.unit);
        _draw_art(canvas);
        _draw_shades(canvas);
        if (!loading_pieces::draw_frame(canvas, "console", _at.console)) {
            canvas.rect(_at.console, {0.08f, 0.085f, 0.08f});
            canvas.rect({_at.console.place(), {_at.console.width, 1}}, AMBER.with_alpha(0.7f));
        }
        if (!loading_pieces::draw_frame(canvas, _card.sign, _at.sign))
            canvas.rect(_at.sign, {0.18f, 0.2f, 0.22f});
        if (!loading_pieces::draw_frame(canvas, "bar_frame", _at.bar))
            canvas.rect(_at.bar, BLACK.with_alpha(0.8f));
        _draw_navigator(canvas);
        if (const Picture& icon = loading_pieces::piece("tip_icon"); icon && !_at.tip_text.empty())
            canvas.picture(icon,
                           {{_at.tip.x, _at.tip.y + std::floor((_at.tip.height - icon.size().y) / 2)}, icon.size()},
                           {.hard = true});
    }
    _draw_texts(canvas);
}

void RetroLoadingScreen::_draw_art(Canvas& canvas) const {
    if (_card.scene) {
        const Size whole = _card.scene.size(), seen = _at.art.size();
        canvas.picture(_card.scene.part({{0, std::floor((whole.y - seen.y) / 2)}, seen}), _at.art, {.hard = true});
    } else if (_card.art && !_card.region.empty()) {
        const double times = std::max(
            1.0, std::ceil(std::max(_at.art.width / _card.region.width, _at.art.height / _card.region.height)));
        const Size view{std::min(_at.art.width / times, _card.region.width),
                        std::min(_at.art.height / times, _card.region.height)};
        canvas.picture(_card.art.part({_map_view(view), view}), {_at.art.place(), view * times},
                       {.tint = {0.62f, 0.62f, 0.58f}, .hard = true});
    }
}

void RetroLoadingScreen::_draw_shades(Canvas& canvas) const {
    const Rect& art = _at.art;
    if (art.x > 0) {
        loading_pieces::draw_shade(canvas, Side::left, {art.x, art.y, SHADE, art.height});
        loading_pieces::draw_shade(canvas, Side::right, {art.right() - SHADE, art.y, SHADE, art.height});
    }
    if (art.y > 0) {
        loading_pieces::draw_shade(canvas, Side::top, {art.x, art.y, art.width, SHADE});
        loading_pieces::draw_shade(canvas, Side::bottom, {art.x, art.bottom() - SHADE, art.width, SHADE});
    }
    loading_pieces::draw_shade(canvas, Side::bottom, {0, _at.console.y - SHADE, _at.console.width, SHADE});
}

// The map ------------------------------------------------------------------------------------------------------------

void RetroLoadingScreen::_draw_navigator(Canvas& canvas) const {
    if (_at.navigator.empty())
        return;
    const Rect& map = _at.map;
    if (!map.empty()) {
        canvas.picture(_card.art.part({_at.map_from, map.size()}), map, {.tint = {0.78f, 0.86f, 0.72f}, .hard = true});
        for (const Polygon& outline : _card.outlines)
            for (size_t i = 0; i < outline.size(); i++)
                _draw_dots(canvas, outline[i], outline[(i + 1) % outline.size()], 1);
        if (_card.road.size() == 2)
            _draw_dots(canvas, _card.road[0], _card.road[1], 2);
        for (double y = 0; y < map.height; y += 2)
            canvas.rect({map.x, map.y + y, map.width, 1}, BLACK.with_alpha(0.18f));
    }
    if (!loading_pieces::draw_frame(canvas, "nav_bezel", _at.navigator))
        canvas.outline(_at.navigator, {0.3f, 0.2f, 0.12f}, 2);
    if (const Picture& glare = loading_pieces::piece("nav_glare"); glare && !map.empty())
        canvas.picture(glare, {map.place() + Point{2, 2}, glare.size()},
                       {.tint = Colour().with_alpha(0.55f), .hard = true});
}

// Between two pixels of the sector's picture.
void RetroLoadingScreen::_draw_dots(Canvas& canvas, Point from, Point to, double side) const {
    const Colour colour = side > 1 ? AMBER : AMBER.with_alpha(0.75f);
    const auto placed = [&](Point at) { return whole(_at.map.place() + at - _at.map_from); };
    const Point a = placed(from), b = placed(to);
    const double length = a.distance(b);
    const Rect room = _at.map.grown(-side);
    for (double done = 0; done < std::floor(length); done += 3) {
        const Point at = whole(a + (b - a) * (done / std::max(length, 1.0)));
        if (!room.holds(at))
            continue;
        canvas.rect({at + Point{1, 1}, {side, side}}, BLACK.with_alpha(0.6f * colour.a));
        canvas.rect({at, {side, side}}, colour);
    }
}

// Texts --------------------------------------------------------------------------------------------------------------

void RetroLoadingScreen::_write(Canvas& canvas, Point corner, std::string_view text, int points,
                                const Colour& colour) const {
    const Font& font = FieldTheme::tier_font(points);
    FieldTheme::draw_text(canvas, font, corner * _at.unit + Point{0, font.ascent(FieldTheme::font_size(points))}, text,
                          Align::left, 0, points, colour);
}

void RetroLoadingScreen::_draw_texts(Canvas& canvas) const {
    const Font& font = FieldTheme::tier_font(_at.title_points);
    const double size = FieldTheme::font_size(_at.title_points);
    const Colour ink = ink_of(_card.sign);
    const double width = _width(_at.title, _at.title_points);
    Point place = Point{_at.sign.center().x - width / 2, _at.sign.center().y} * _at.unit;
    place.y += (font.ascent(size) - font.descent(size)) / 2;
    // Dark letters need no shadow.
    if (ink.luminance() < 0.4f)
        canvas.text(font, size, {std::round(place.x), std::round(place.y)}, _at.title, ink);
    else
        FieldTheme::draw_text(canvas, font, place, _at.title, Align::left, 0, _at.title_points, ink);
    _write(canvas, {_at.sign.x, _at.sign.bottom() + 2}, _at.facts, 30, LCD);
    const Picture& icon = loading_pieces::piece("tip_icon");
    _write(canvas, _at.tip.place() + Point{icon ? icon.size().x + 4 : 0, 0}, _at.tip_text, 24, DIM);
}

// What moves ---------------------------------------------------------------------------------------------------------

void RetroLoadingScreen::_draw_live(Canvas& canvas) {
    if (_generation == 0 || _at.bar.empty())
        return;
    {
        const Canvas::Scope scope(canvas);
        canvas.scale(_at.unit, _at.unit);
        _draw_bar(canvas);
        _draw_marker(canvas);
    }
    const bool works = !_card.waiting && !_closing && !_card.failed;
    _write(canvas, _at.status.place(), _step + (works ? "…" : ""), 30, DIM);
    if (_card.waiting || _card.failed)
        return;
    const std::string share = worded("%d%%", rounded(_shown_ratio * 100));
    _write(canvas, {_at.bar.right() - _width(share, 30), _at.status.y}, share, 30, AMBER);
}

void RetroLoadingScreen::_draw_bar(Canvas& canvas) {
    const int cells = std::max(1, static_cast<int>((_at.bar.width - 12) / CELL.x));
    const Point start = _at.bar.place() + Point{6, 2};
    int first = 0, end = static_cast<int>(std::lround(_shown_ratio * cells));
    const bool runs = _card.waiting && !_closing;
    if (runs) {
        const int head = static_cast<int>(_clock * 12) % (cells + 3);
        first = std::max(0, head - 3);
        end = std::min(cells, head);
    } else if (end != _lit) {
        _lit = end;
        _lit_at = _clock;
    }
    const bool blinks = runs || _clock - _lit_at < 0.08 || (_shown_ratio < 1 && std::fmod(_clock, 0.5) < 0.25);
    const Picture& art = loading_pieces::piece("bar_cells");
    for (int i = 0; i < cells; i++) {
        const bool lit = i >= first && i < end;
        const int frame = !lit ? 0 : i == end - 1 && blinks ? 2 : 1;
        const Rect cell{start + Point{i * CELL.x, 0}, CELL};
        if (art)
            canvas.picture(art.part({{frame * CELL.x, 0}, CELL}), cell, {.hard = true});
        else
            canvas.rect(cell.grown(-1), lit ? AMBER : Colour{0.2f, 0.17f, 0.12f});
    }
    const Picture& glint = loading_pieces::piece("bar_glint");
    const double width = CELL.x * (end - first);
    if (!glint || width <= 0)
        return;
    const double travel = std::fmod(_clock, 1.4) / 1.4 * (width + glint.size().x) - glint.size().x;
    const double from = std::floor(std::max(0.0, travel)), to = std::floor(std::min(width, travel + glint.size().x));
    if (to > from)
        canvas.picture(glint.part({from - std::floor(travel), 0, to - from, CELL.y}),
                       {start + Point{first * CELL.x + from, 0}, {to - from, CELL.y}},
                       {.tint = Colour().with_alpha(0.7f), .hard = true});
}

void RetroLoadingScreen::_draw_marker(Canvas& canvas) const {
    if (_at.map.empty() || !_card.marker)
        return;
    const Point at = whole(_at.map.place() + *_card.marker - _at.map_from);
    if (!_at.map.grown(1).holds(at))
        return;
    const bool bright = std::fmod(_clock, 0.8) < 0.55;
    if (const Picture& art = loading_pieces::piece("marker")) {
        const double side = art.size().y;
        const Point corner = at - whole({side / 2, side / 2});
        canvas.picture(art.part({bright ? 0 : side, 0, side, side}), {corner, {side, side}}, {.hard = true});
    } else if (bright) {
        canvas.rect({at - Point{1, 1}, {3, 3}}, {1, 0.92f, 0.7f});
    }
}
