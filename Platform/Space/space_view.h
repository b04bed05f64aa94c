// space_view.h
// A control that shows a 3D world of its own in hard pixels, each a whole number of window pixels wide. Above the world
// lies a 2D surface in the same coarse pixels.
//
//     auto* view = page->add<SpaceView>();
//     view->set_coarseness(3);
//     view->set_camera(view->world().add<Camera>(Point3{0, 1.6, 0}));
//     view->set_environment(place->environment);
//
// While it stands still, is hidden or switched off it keeps its last picture.
#pragma once
#include <memory>

#include "Platform/Interface/surface.h"
#include "Platform/Picture/target.h"
#include "Platform/Space/camera.h"
#include "Platform/Space/environment.h"

namespace space_parts {
class Scene;
}

class SpaceView;

// The 2D surface over the world; its unit is one coarse pixel. What stands on it hears no input.
class ViewSurface : public Surface {
public:
    ViewSurface();
    double pixel() const override;
    Transform surface_to_window() const override;

private:
    void assemble() override;
    void enter() override;
    void update(double seconds) override;
    SpaceView* _view() const;
};

// Where the last frame's time went, and what it took. Milliseconds.
struct SpaceCost {
    double picking = 0;
    double drawing = 0;
    int triangles = 0;
    int calls = 0;
};

class SpaceView : public Control {
public:
    SpaceView();

    // The root of what it shows. Both can be used before the view enters the tree.
    Thing& world() const { return *_world; }
    ViewSurface& surface_above() const { return *_above; }

    // Null shows the background alone. A camera that is freed is forgotten.
    Camera* camera() const;
    void set_camera(Camera* camera);
    const std::shared_ptr<Environment>& environment() const { return _environment; }
    // Shared: changing it changes what is seen. Null for a black world with full light.
    void set_environment(std::shared_ptr<Environment> environment);

    // Window pixels in a coarse one, a whole number.
    int coarseness() const { return _coarseness; }
    void set_coarseness(int window_pixels);
    // Fills the whole window, wherever the control stands and whatever clips it.
    void set_covers_window(bool covers);
    // Shows its last picture and doesn't draw the world.
    bool still() const { return _still; }
    void set_still(bool still);

    // In coarse pixels.
    Size picture_size() const;
    // Where a place of the world is seen: in coarse pixels, and in the window's units.
    Point project(Point3 place) const;
    Point window_place(Point3 place) const;
    // Through a place of the window, in its units.
    Camera::Ray ray(Point window_place) const;

    // What was drawn last. `snapshot` stays as it is when the view draws on; both are empty before the first drawing.
    const Picture& picture() const;
    Picture snapshot() const;
    // Draws the world now, whatever the window does. False without a graphics context.
    bool render();
    // The same, read back: for pictures to be kept and for tests.
    Image image();
    // For loading screens, once a frame until it is false: makes ready what stands in the world, a little at a time.
    // Else the first frame and the first lamps would stall. The last picture stays.
    bool prepare();
    // How much of that is done, 0 to 1.
    double prepared() const { return _prepared; }
    const SpaceCost& cost() const { return _cost; }

protected:
    ~SpaceView() override;
    void draw(Canvas& canvas) override;

private:
    friend class ViewSurface;
    // What it covers, in the window's units, and how many of those a coarse pixel is wide.
    Rect _covered() const;
    double _unit() const;
    Target& _fitting_target();
    // All that stands in the world, not yet picked.
    space_parts::Scene& _collected() const;

    Thing* _world = nullptr;
    ViewSurface* _above = nullptr;
    Weak<Camera> _camera;
    std::shared_ptr<Environment> _environment;
    std::unique_ptr<Target> _target;
    SpaceCost _cost;
    double _prepared = 0;
    // Calls of the first frame that were drawn once.
    size_t _tried = 0;
    int _coarseness = 1;
    bool _covers_window = false;
    bool _still = false;
    bool _drawn = false;
};
