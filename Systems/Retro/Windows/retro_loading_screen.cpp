// The card's life, and where its pieces lie.
#include "Systems/Retro/Windows/retro_loading_screen.h"

#include "Data/Models/game_data.h"
#include "Platform/Canvas/canvas.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/surface.h"
#include "Platform/Space/space_view.h"
#include "Systems/Retro/Windows/loading_pieces.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/ui_theme.h"

namespace {

// Seconds.
constexpr double FADE = 0.22, MIN_SHOW = 0.5, HOLD = 0.12;
// The bar's fastest, in shares a second.
constexpr double RUN = 4;
// Of the art's width, that is always seen.
constexpr double CORE = 0.8;
constexpr size_t LONGEST_RUMOUR = 110;
// Building a place is this share of its loading; the rest is made ready to be drawn.
constexpr double BUILT = 0.5;

double window_pixels(const Control& control) {
    const Surface* surface = control.in_tree() ? control.surface() : nullptr;
    return surface ? surface->pixel() : 1;
}

}

// What changes in every frame.
class LoadingStrip : public Control {
public:
    explicit LoadingStrip(RetroLoadingScreen& screen) : _screen(screen) {}

protected:
    void assemble() override {
        set_name("LoadingStrip");
        fill_parent();
        set_pointer(Pointer::ignores);
    }
    void draw(Canvas& canvas) override { _screen._draw_live(canvas); }

private:
    RetroLoadingScreen& _screen;
};

int RetroLoadingScreen::scale_for(Size window_pixels, Size art) {
    return static_cast<int>(
        std::max(1.0, std::floor(std::min(window_pixels.y / art.y, window_pixels.x / (art.x * CORE)) + 1e-6)));
}

Rect RetroLoadingScreen::whole_cover(Size art, Size room, double pixels) {
    const Size shown = art * scale_for(room * pixels, art);
    const Point offset = (room * pixels - shown) / 2;
    return {Point{std::round(offset.x), std::round(offset.y)} / pixels, shown / pixels};
}

RetroLoadingScreen::RetroLoadingScreen() {
    set_pointer(Pointer::takes);
    set_visible(false);
    set_updating(true);
}

void RetroLoadingScreen::assemble() {
    fill_parent();
    _strip = add<LoadingStrip>(*this);
}

// Life ---------------------------------------------------------------------------------------------------------------

void RetroLoadingScreen::open(LoadingCard its_card) {
    _fade.stop();
    _generation++;
    _card = std::move(its_card);
    _step = "Подготовка";
    _ratio = _shown_ratio = 0;
    _open = true;
    _closing = false;
    _full_at = -1;
    _opened_at = _clock;
    set_opacity(1);
    set_visible(true);
    set_pointer(Pointer::takes);
    _choose_tip();
    _lay_out();
}

// The place's rumour on every third card, else a tip.
void RetroLoadingScreen::_choose_tip() {
    const Value &tips = game_data::parsed("loading_tips.json")[_card.sign == "sign_duel" ? "duel" : "tips"],
                &rumours = game_data::parsed("rumors.json")["locations"];
    const std::string rumour = rumours[_card.map_id].text();
    const bool short_enough = !rumour.empty() && text::length(rumour) <= LONGEST_RUMOUR;
    if (short_enough && (_generation % 3 == 0 || tips.empty()))
        _tip = rumour;
    else if (!tips.empty())
        _tip = tips[modulo(_generation * int64_t{7919} + text_hash(_card.title), static_cast<int64_t>(tips.size()))]
                   .text();
    else
        _tip.clear();
}

void RetroLoadingScreen::report(std::string step, double value) {
    _step = std::move(step);
    _ratio = value;
}

void RetroLoadingScreen::report_building(std::string step, double value) {
    // Its last step isn't the card's.
    report(value < 1 ? std::move(step) : _step, BUILT * value);
}

Task<> RetroLoadingScreen::make_ready(SpaceView& view) {
    while (view.prepare()) {
        // What comes in meanwhile begins from the start; the bar doesn't.
        report("Свет и тени", std::max(_ratio, BUILT + (1 - BUILT) * view.prepared()));
        co_await frames(1);
    }
}

void RetroLoadingScreen::set_subtitle(std::string text, bool failed) {
    _card.subtitle = std::move(text);
    _card.failed = failed;
    if (failed)
        _card.waiting = false;
    _lay_out();
}

void RetroLoadingScreen::set_waiting(bool waiting) {
    _card.waiting = waiting;
}

void RetroLoadingScreen::close(int of_generation) {
    if (!_open || _closing || (of_generation >= 0 && of_generation != _generation))
        return;
    _closing = true;
    _ratio = 1;
    _step = "Готово";
    // Nobody would see the bar run.
    if (!visible_in_tree())
        _full_at = _opened_at = -1e9;
}

void RetroLoadingScreen::update(double seconds) {
    if (!visible())
        return;
    _clock += seconds;
    _shown_ratio = toward(_shown_ratio, _ratio, RUN * seconds);
    if (_closing && _full_at == -1 && _shown_ratio >= 1)
        _full_at = _clock;
    if (_closing && _open && _full_at != -1 && _clock - _full_at >= HOLD && _clock - _opened_at >= MIN_SHOW) {
        _open = _closing = false;
        set_pointer(Pointer::ignores);
        _fade = tween().to(this, OPACITY, 0.0, FADE).call([this, faded = _generation] {
            if (faded == _generation && !_open)
                set_visible(false);
        });
    }
    if (_strip)
        _strip->redraw();
}

// Layout -------------------------------------------------------------------------------------------------------------

void RetroLoadingScreen::arrange() {
    Control::arrange();
    _lay_out();
}

double RetroLoadingScreen::_line(int points) const {
    return std::ceil(FieldTheme::tier_font(points).line_height(FieldTheme::font_size(points)) / _at.unit);
}

double RetroLoadingScreen::_width(std::string_view text, int points) const {
    return FieldTheme::text_width(FieldTheme::tier_font(points), text, points) / _at.unit;
}

std::string RetroLoadingScreen::_fitted(const std::string& text, int points, double width) const {
    return FieldTheme::tier_font(points).shortened(text, FieldTheme::font_size(points), width * _at.unit);
}

Rect RetroLoadingScreen::_safe_area() const {
    const Rect safe = to_window().undone().around(safe_layout::rect()).cut(inside());
    const Rect usable = safe.empty() ? inside() : safe;
    return {usable.place() / _at.unit, usable.size() / _at.unit};
}

// Low windows, as phones have them, show a strip of the scene rather than a small picture between black edges.
Size RetroLoadingScreen::_extent(Size window) const {
    constexpr double LEAST = 0.78;
    const Size whole = _card.scene ? _card.scene.size() : ART;
    const int larger = scale_for(window, whole) + 1;
    const double height = std::floor(window.y / larger);
    const bool fits = window.x >= larger * whole.x * CORE && height >= whole.y * LEAST;
    return {whole.x, fits ? std::min(height, whole.y) : whole.y};
}

void RetroLoadingScreen::_lay_out() {
    if (!_strip || size().x <= 0 || size().y <= 0)
        return;
    double pixels = window_pixels(*this);
    // On a phone the whole device is enlarged: whole pixels of the glass may make the larger picture.
    const double sharp = pixels * to_window().a;
    const auto unit_at = [this](double scale) { return scale_for(size() * scale, _extent(size() * scale)) / scale; };
    if (unit_at(sharp) > unit_at(pixels))
        pixels = sharp;
    const Size extent = _extent(size() * pixels);
    _at = Layout();
    _at.unit = scale_for(size() * pixels, extent) / pixels;
    _at.screen = size() / _at.unit;
    _at.title_points = _at.unit >= 2 ? 45 : 30;
    const Rect safe = _safe_area();
    const Sides edge = loading_pieces::margins("console");
    const double block =
        std::max(std::max(36.0, _line(_at.title_points) + 16) + 2 + _line(30), _line(30) + 19 + _line(24));
    const double needed = std::ceil(edge.top + edge.bottom + block + 4), free = _at.screen.y - extent.y;
    const double height = std::clamp(std::floor(free), std::max(72.0, needed), std::max(96.0, needed));
    _at.art = {{std::round((_at.screen.x - extent.x) / 2), free > height ? std::floor((free - height) / 2) : 0},
               extent};
    _at.console = {0, std::floor(_at.screen.y - height), std::ceil(_at.screen.x), std::ceil(height) + 1};

    const double left = std::max(safe.x, 0.0) + edge.left + 4, top = _at.console.y + edge.top;
    double right = std::min(safe.right(), _at.screen.x) - edge.right - 4;
    const double bottom = std::min(safe.bottom(), _at.console.bottom()) - edge.bottom;
    if (_card.art) {
        const Picture& bezel = loading_pieces::piece("nav_bezel");
        const Size size = bezel ? bezel.size() : Size{104, 72};
        _at.navigator = {{right - size.x, bottom + edge.bottom - 3 - size.y}, size};
        right = _at.navigator.x - 8;
        _lay_out_map();
    }
    _lay_out_left(edge, left, right, top, bottom);
    redraw();
    _strip->redraw();
}

// The sign with what there is to know, and beside it status, bar and tip; below it where there is no room.
void RetroLoadingScreen::_lay_out_left(const Sides&, double left, double right, double top, double bottom) {
    const double width = std::max(40.0, right - left), limit = std::max(80.0, width / 2);
    const Sides m = loading_pieces::margins(_card.sign);
    const double beside = m.left + m.right;
    if (_width(_card.title, _at.title_points) + beside + 16 > limit)
        _at.title_points = 30;
    _at.title = _fitted(_card.title, _at.title_points, limit - beside - 8);
    const double least = _card.sign == "sign_room" || _card.sign == "sign_duel" ? 28 : 36;
    const Size sign{std::ceil(std::max(96.0, _width(_at.title, _at.title_points) + beside + 16)),
                    std::ceil(std::max(least, _line(_at.title_points) + m.top + m.bottom))};
    const auto middle = [&](double block) { return std::floor(top + std::max(0.0, (bottom - top - block) / 2)); };
    _at.sign = {{left, middle(sign.y + 2 + _line(30))}, sign};
    _at.facts = _fitted(_card.subtitle, 30, std::max(sign.x, 0.42 * width));

    double x = left + std::max(sign.x, _width(_at.facts, 30)) + 10, y = middle(_line(30) + 19 + _line(24));
    if (right - x < 140) {
        x = left;
        y = _at.sign.bottom() + 2 + _line(30) + 2;
    }
    _at.status = {x, y, right - x, _line(30)};
    const double cells = std::max(4.0, std::floor((_at.status.width - 12) / loading_pieces::CELL.x));
    _at.bar = {x, _at.status.bottom() + 2, cells * loading_pieces::CELL.x + 12, 14};
    _at.tip = {x, _at.bar.bottom() + 3, _at.status.width, _line(24)};
    _at.tip_text = _tip.empty() ? "" : _fitted(_tip, 24, _at.tip.width - 14);
}

// The part of the sector's picture around the marker, kept inside its region.
Point RetroLoadingScreen::_map_view(Size view) const {
    const Rect& region = _card.region;
    const Point focus = _card.marker.value_or(region.center());
    const auto from = [](double middle, double shown, double start, double length) {
        return std::clamp(std::floor(middle - shown / 2), start, std::max(start, start + length - shown));
    };
    return {from(focus.x, view.x, region.x, region.width), from(focus.y, view.y, region.y, region.height)};
}

void RetroLoadingScreen::_lay_out_map() {
    if (_card.region.empty())
        return;
    const Sides m = loading_pieces::margins("nav_bezel");
    const Rect& frame = _at.navigator;
    const Size view{std::min(frame.width - m.left - m.right, _card.region.width),
                    std::min(frame.height - m.top - m.bottom, _card.region.height)};
    _at.map = {frame.place() + Point{m.left, m.top}, view};
    _at.map_from = _map_view(view);
}
