// retro_loading_screen.h
// The card that covers the view while a place is built, or while the server thinks: a picture, what there is to know, a
// tip, a little map and a bar. All of it in pixels that cover whole pixels of the window; its texts are sharp.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "Platform/Interface/control.h"
#include "Platform/Scene/task.h"
#include "Platform/Scene/tween.h"
#include "Systems/Retro/Windows/loading_card.h"

class SpaceView;

class RetroLoadingScreen : public Control {
public:
    static constexpr Colour INK{0.02f, 0.025f, 0.02f};
    static constexpr Size ART{800, 360};

    // How many window pixels a pixel of such art takes; a fifth of its width may lie beside the screen.
    static int scale_for(Size window_pixels, Size art = ART);
    // Where art of that size lies in a room, of which a unit has so many window pixels.
    static Rect whole_cover(Size art, Size room, double pixels);

    RetroLoadingScreen();

    void open(LoadingCard its_card);
    const LoadingCard& card() const { return _card; }
    const std::string& tip() const { return _tip; }
    // Counts the cards.
    int generation() const { return _generation; }
    // What is being done, and how much of all is done, 0 to 1.
    void report(std::string step, double value);
    // The same of a place that is being built. Its view comes afterwards: it is made ready with all that stands there.
    void report_building(std::string step, double value);
    Task<> make_ready(SpaceView& view);
    void set_subtitle(std::string text, bool failed = false);
    void set_waiting(bool waiting);
    // The bar fills up and the card fades. One of another card's generation does nothing.
    void close(int of_generation = -1);
    // Until it begins to fade.
    bool covering() const { return _open; }

protected:
    void assemble() override;
    void update(double seconds) override;
    void arrange() override;
    void draw(Canvas& canvas) override;
    bool press(const Touch&) override { return true; }

private:
    friend class LoadingStrip;

    // All in art pixels.
    struct Layout {
        // Units in an art pixel.
        double unit = 1;
        Size screen = {};
        Rect art = {}, console = {}, sign = {}, status = {}, bar = {}, tip = {}, navigator = {}, map = {};
        std::string title = {}, facts = {}, tip_text = {};
        int title_points = 45;
        // The pixel of the sector's picture in the upper left corner of the map.
        Point map_from = {};
    };

    void _choose_tip();
    // The scene's size, or of what is seen of it in a window of so many pixels.
    Size _extent(Size window) const;
    void _lay_out();
    void _lay_out_left(const Sides& edge, double left, double right, double top, double bottom);
    void _lay_out_map();
    Rect _safe_area() const;
    double _line(int points) const;
    double _width(std::string_view text, int points) const;
    std::string _fitted(const std::string& text, int points, double width) const;
    Point _map_view(Size view) const;

    void _draw_art(Canvas& canvas) const;
    void _draw_shades(Canvas& canvas) const;
    void _draw_navigator(Canvas& canvas) const;
    void _draw_dots(Canvas& canvas, Point from, Point to, double side) const;
    void _draw_texts(Canvas& canvas) const;
    void _draw_live(Canvas& canvas);
    void _draw_bar(Canvas& canvas);
    void _draw_marker(Canvas& canvas) const;
    void _write(Canvas& canvas, Point corner, std::string_view text, int points, const Colour& colour) const;

    LoadingCard _card;
    std::string _step;
    double _ratio = 0, _shown_ratio = 0;
    int _generation = 0;
    bool _open = false, _closing = false;
    double _clock = 0, _opened_at = 0, _full_at = -1;
    std::string _tip;
    Tween _fade;

    Layout _at;
    int _lit = -1;
    double _lit_at = -1;
    Control* _strip = nullptr;
};
