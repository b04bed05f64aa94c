// control.h
// Whatever has a place on the screen. Widgets derive from it, containers place others.
//
// Layout goes over what changed in four sweeps: least widths from below, widths from above, least heights for those
// widths from below, heights from above. So a width never depends on a height. A container gives its children their
// rectangles in `arrange`; nobody else does.
//
// `shift`, `scale`, `turn`, `tint` and `opacity` are motion: drawing and hit tests follow, the layout doesn't see them.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Device/event.h"
#include "Platform/Device/window.h"
#include "Platform/Interface/theme.h"
#include "Platform/Scene/node.h"
#include "Platform/Scene/tween.h"

class Surface;

// What a control does with the room of its slot along one axis, when it needs less.
enum class Fill { whole, start, center, end };

// How a control hears the mouse and fingers: it ends the search, lets its parent hear what it doesn't take, or isn't
// there.
enum class Pointer { takes, passes, ignores };

// Where a control stands under a parent that isn't a container: each edge as a share of the parent plus an offset.
struct Anchor {
    Sides share = {};
    Sides offset = {};

    bool operator==(const Anchor&) const = default;
};

// The mouse or a finger as a control sees it, in the control's own units.
struct Touch {
    int finger = MOUSE;
    int button = LEFT_BUTTON;
    Point place = {};
    Point way = {};
    // Whether it is over the control at this moment.
    bool over = true;

    bool is_mouse() const { return finger == MOUSE; }
};

class Control : public Node {
public:
    Control() = default;

    // In the parent's units, as the last layout gave it.
    const Rect& area() const { return _area; }
    Size size() const { return _area.size(); }
    Rect inside() const { return {{}, size()}; }
    // After the layout, once, for a size that changed.
    Signal<> resized;
    // After the layout, once, when it needs more or less than before.
    Signal<> needs_changed;

    // What it needs at least, whatever its content; 0 leaves it to the content.
    Size least() const { return _least; }
    void set_least(Size least);
    void set_least(double width, double height) { set_least(Size{width, height}); }
    // With its content.
    double width_needed();
    double height_needed(double width);
    // With all its texts on one line.
    double width_wanted();
    // What it takes of a slot that wide.
    double width_in(double slot);

    // What it takes where it doesn't fill its slot and there is room for it; 0 leaves it to the content.
    void set_wanted_width(double width);

    // In the slot that its parent gives it.
    void set_fill(Fill across, Fill down);
    Fill fill_down() const { return _down; }
    // Its part of the room that is left over in a row or column, compared with its siblings'; 0 takes none.
    void set_stretch(double across, double down = 0);
    Size stretch() const { return _stretch; }

    // Under a parent that isn't a container. Panels and buttons place such children likewise, and give them no room.
    void anchor(const Anchor& anchor);
    bool anchored() const { return _anchored; }
    void put(const Rect& area) { anchor({{}, {area.x, area.y, area.right(), area.bottom()}}); }
    void fill_parent(const Sides& margins = {}) {
        anchor({{0, 0, 1, 1}, {margins.left, margins.top, -margins.right, -margins.bottom}});
    }
    // Has its needed size, in the middle of the parent.
    void center_in_parent();

    // Motion. `scale` and `turn` go about the pivot, a share of the size.
    Point shift() const { return _motion ? _motion->shift : Point{}; }
    void set_shift(Point shift);
    Point scale() const { return _motion ? _motion->scale : Point{1, 1}; }
    void set_scale(Point scale);
    double turn() const { return _motion ? _motion->turn : 0; }
    void set_turn(double angle);
    Point pivot() const { return _motion ? _motion->pivot : Point{0.5, 0.5}; }
    void set_pivot(Point pivot);
    // These hold for it and all below it. A tint may exceed 1.
    Colour tint() const { return _motion ? _motion->tint : Colour(); }
    void set_tint(Colour tint);
    double opacity() const { return _motion ? _motion->opacity : 1; }
    void set_opacity(double opacity);
    double saturation() const { return _motion ? _motion->saturation : 1; }
    void set_saturation(double saturation);
    // For it alone.
    Colour own_tint() const { return _motion ? _motion->own_tint : Colour(); }
    void set_own_tint(Colour tint);

    // For tweens: `tween().to(this, Control::OPACITY, 1.0, 0.2)`.
    static const Property<Control, Point> SHIFT;
    static const Property<Control, Point> SCALE;
    static const Property<Control, double> TURN;
    static const Property<Control, Colour> TINT;
    static const Property<Control, double> OPACITY;

    // Nothing of its children is seen or touched outside its rectangle.
    bool clips() const { return _clips; }
    void set_clips(bool clips);
    // Drawn before its parent.
    bool behind() const { return _behind; }
    void set_behind(bool behind);

    // From its own units into the surface's, motion included; and where it lies in the window, in the window's units.
    Transform to_surface() const;
    Transform to_window() const;
    Rect window_area() const { return to_window().around(inside()); }
    Surface* surface() const;

    // The mouse, fingers and keys.
    Pointer pointer() const { return _pointer; }
    void set_pointer(Pointer pointer) { _pointer = pointer; }
    bool enabled() const { return _enabled; }
    void set_enabled(bool enabled);
    // The mouse came over it, or left.
    Signal<bool> hover_changed;
    Cursor cursor() const { return _cursor; }
    void set_cursor(Cursor cursor) { _cursor = cursor; }
    const std::string& tooltip() const { return _tooltip; }
    void set_tooltip(std::string tooltip) { _tooltip = std::move(tooltip); }
    // For places that have words of their own.
    virtual std::string tooltip_at(Point) const { return _tooltip; }
    bool has_focus() const;
    void take_focus();
    void release_focus();
    // Whether Tab comes by here.
    bool focusable() const { return _focusable; }
    void set_focusable(bool focusable) { _focusable = focusable; }
    // Letters mean text to it: while it has the focus, keys aren't commands of the game.
    virtual bool takes_text() const { return false; }
    // What lists and phones keep in sight while it has the focus, in its own units.
    virtual Rect in_sight() const { return inside(); }

    // Look. The kind names its rows in the theme.
    const std::string& kind() const { return _kind; }
    void set_kind(std::string kind);
    void set_theme(std::shared_ptr<Theme> theme);
    const std::shared_ptr<Theme>& theme() const { return _theme; }
    // After a theme in use was changed: it and all below look their items up again.
    void restyle_all();
    void override(std::string_view item, ThemeItem value);
    void clear_override(std::string_view item);
    bool has_override(std::string_view item) const { return _overrides.find(item) != _overrides.end(); }
    bool has_item(std::string_view item) const { return _look_up(item); }
    Colour colour(std::string_view item, const Colour& otherwise) const;
    Colour colour(std::string_view item) const { return colour(item, Colour()); }
    double number(std::string_view item, double otherwise = 0) const;
    Font font(std::string_view item = "font") const;
    Picture picture(std::string_view item) const;
    // An empty style where the theme has none; never null.
    Style style(std::string_view item) const;
    // Its looks were looked up anew.
    Signal<> restyled;

    // What it shows has changed: a frame is due.
    void redraw();
    // What it needs, or how it places its children, has changed.
    void relayout();

protected:
    // What the content needs, without `least()`. The height is asked after `fit` with the same width.
    virtual double least_width();
    virtual double least_height(double width);
    // Only where it differs from the least one: text that would break. Asked when it doesn't fill its slot.
    virtual double wanted_width() { return 0; }
    // What it takes of a slot that it may fill; with less it stands in the middle.
    virtual double filled_width(double slot) { return slot; }
    // The place to choose what depends on the room: columns, row or column, size of letters. Makes and frees nothing.
    virtual void fit(double) {}
    // Gives each of `parts()` its rectangle with `place`. By default they stand where their anchors say.
    virtual void arrange();
    // The child controls that take room: visible ones, without layers.
    const std::vector<Control*>& parts();
    // Puts a part into a slot, as its `Fill` says; or where its anchor says. The slot is all the room there is, and
    // texts choose their letters for it; without a height it takes what it needs.
    void place(Control& part, const Rect& slot);
    void place_by_anchor(Control& part);
    // The same for containers that grow with their parts: the slot was made for what this one needs.
    void place_grown(Control& part, const Rect& slot);
    // What its slot leaves it, whatever it needs; 0 where its parent makes room for it.
    double slot_height() const { return _slot_height; }
    // For scrolling: the part keeps its size, so nothing is laid out.
    void slide(Control& part, Point to);

    // Looks up colours, fonts and boxes in the theme and keeps them. Comes before the first measuring and drawing.
    virtual void restyle() {}
    // Draws it, in its own units; changes nothing.
    virtual void draw(Canvas&) {}
    // The same, above its children.
    virtual void draw_above(Canvas&) {}

    // Whether a point of its rectangle's surroundings belongs to it.
    virtual bool hit(Point place) const { return inside().holds(place); }
    // True takes the finger: all else that it does comes here too, until it is released or cancelled.
    virtual bool press(const Touch&) { return false; }
    virtual void drag(const Touch&) {}
    virtual void release(const Touch&) {}
    virtual void cancel(const Touch&) {}
    virtual bool wheel(const Touch&, Point /*notches*/) { return false; }
    // The mouse moved over it without a press.
    virtual void point(const Touch&) {}
    virtual void hover(bool /*over*/) {}
    // While it has the focus; true when the key meant something to it.
    virtual bool key(const Event&) { return false; }
    virtual void focus_changed(bool /*has_it*/) {}

    void visibility_changed() override;
    void children_changed() override;

private:
    friend class Surface;
    friend class WindowSurface;

    struct Motion {
        Point shift;
        Point scale{1, 1};
        double turn = 0;
        Point pivot{0.5, 0.5};
        Colour tint;
        double opacity = 1;
        double saturation = 1;
        Colour own_tint;
    };

    template <class Type>
    void _move(Type Motion::*part, const Type& value);
    // Whether motion takes it away from its area.
    bool _is_moved() const;
    void _note_spread();
    void _arrive() override;
    void _hover(bool over);
    void _restyle_below(Node& node);
    void _restyle();
    void _style();
    void _fit(double width);
    const ThemeItem* _look_up(std::string_view item) const;
    void _set_area(const Rect& area);
    Transform _transform() const;
    // Layout ends here: layers and surfaces have their size from elsewhere.
    virtual bool _stands_alone() const { return false; }

    Rect _area;
    Size _least;
    double _wanted = 0;
    Size _needs;
    Size _stretch;
    Anchor _anchor;
    std::string _kind;
    std::string _tooltip;
    std::vector<Control*> _parts;
    std::unique_ptr<Motion> _motion;
    std::shared_ptr<Theme> _theme;
    std::map<std::string, ThemeItem, std::less<>> _overrides;

    // What the last sweeps found; -1 where it must be found anew.
    double _width_needed = -1;
    double _height_needed = -1;
    double _height_for = -1;
    double _fitted = -1;
    double _slot_height = 0;

    Fill _across = Fill::whole;
    Fill _down = Fill::whole;
    Pointer _pointer = Pointer::passes;
    Cursor _cursor = Cursor::arrow;
    bool _anchored = false;
    bool _parts_known = false;
    bool _arranged = false;
    bool _styled = false;
    // Something below may be seen outside its rectangle: then it is drawn wherever it stands.
    bool _spreads = false;
    bool _clips = false;
    bool _behind = false;
    bool _enabled = true;
    bool _focusable = false;
};

inline constexpr Property<Control, Point> Control::SHIFT{&Control::shift, &Control::set_shift};
inline constexpr Property<Control, Point> Control::SCALE{&Control::scale, &Control::set_scale};
inline constexpr Property<Control, double> Control::TURN{&Control::turn, &Control::set_turn};
inline constexpr Property<Control, Colour> Control::TINT{&Control::tint, &Control::set_tint};
inline constexpr Property<Control, double> Control::OPACITY{&Control::opacity, &Control::set_opacity};
