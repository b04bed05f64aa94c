// map_canvas.h
// The world map: drag it, zoom it with the wheel, the slider or two fingers.
//
// Its ground (sectors, fog, grid, borders) is kept as a picture and drawn anew only when the view, the light or the fog
// changes; what moves on it is drawn over that. It sends nothing and shows the profile that it is given, whose
// `travel.position` is a point of the world.
#pragma once
#include <optional>
#include <utility>
#include <vector>

#include "Systems/Map/day_clock.h"
#include "Systems/Map/map_view.h"
#include "Systems/Map/map_zoom.h"
#include "Systems/Map/world_layers.h"
#include "Systems/Settings/late_settings.h"

class map_canvas : public Control {
public:
    static constexpr double MAXIMUM_ZOOM = 6;

    map_canvas();

    // May be set before it is shown.
    Value profile;
    // An older one than the last is ignored.
    void update_profile(const Value& newer);

    const map_view& view() const { return _view; }
    Point map_to_screen(Point point) const { return _view.to_screen(point); }
    // Where the player's mark stands now: it glides to where he is.
    Point player_point() const { return _shown_point; }
    // The world time that the map shows.
    double time() const { return _time; }

    // The zoom at which the whole world fits.
    double minimum_zoom() const;
    // About a place on the canvas, or its middle.
    void set_zoom(double value, std::optional<Point> anchor = {});
    void center_on_player();
    void refresh_preferences();

    // The player's camps, lit or not. Whoever draws roads over the map calls it after them.
    void draw_camps(Canvas& canvas) const;

protected:
    void assemble() override;
    void arrange() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

    bool press(const Touch& touch) override;
    void drag(const Touch& touch) override;
    void release(const Touch& touch) override { _lift(touch); }
    void cancel(const Touch& touch) override { _lift(touch); }
    bool wheel(const Touch& touch, Point notches) override;

    void redraw_ground();
    // What lies over the map and hides it: no caption is written there.
    virtual std::vector<Rect> instruments() const { return {clock->area(), slider->area()}; }

    day_clock* clock = nullptr;
    map_zoom* slider = nullptr;

private:
    void _resize();
    void _measure();
    void _move(Point pan);
    double _stored_zoom() const;
    void _begin_pinch();
    void _pinch();
    void _lift(const Touch& touch);

    void _draw_ground(Canvas& canvas);
    // map_markers.cpp
    void _draw_markers(Canvas& canvas);
    void _draw_regions(Canvas& canvas);
    void _draw_anomalies(Canvas& canvas);
    // Its caption gives way to what is taken.
    void _draw_anomaly(Canvas& canvas, const Value& anomaly, std::vector<Rect>& taken);
    void _draw_companions(Canvas& canvas);
    void _draw_player(Canvas& canvas);
    void _draw_cross(Canvas& canvas);
    void _draw_scale(Canvas& canvas);
    bool _region_visible(const Value& region) const;

    map_view _view;
    double _zoom = 0;
    std::optional<Point> _point;
    Point _shown_point{0.5, 0.72};
    double _time = 0;
    double _fade = 0;
    double _since_drawn = 0;
    bool _camp_burns = false;
    Value _quest_markers;

    world_layers* _layers = nullptr;
    late_settings* _settings = nullptr;
    Canvas _ground_canvas;
    Target _ground{1, 1};
    bool _ground_is_old = true;

    // Fingers in the order in which they came; the mouse is one, too.
    std::vector<std::pair<int, Point>> _fingers;
    bool _pinched = false;
    double _pinch_width = 0;
    Point _pinch_center;
    Point _pressed_at;
    Point _last;
    double _dragged = 0;
};
