// world_layers.h
// The ground of the world map: each sector's picture by day and night, and the fog over what nobody has seen yet.
//
// A sector always has a small picture. The full ones are read beside the frame while it is on the screen and large.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "Platform/Canvas/canvas.h"
#include "Platform/Scene/node.h"
#include "Platform/Scene/task.h"
#include "Systems/Map/map_view.h"

class world_layers : public Node {
public:
    // A picture has arrived: what was drawn is old.
    Signal<> arrived;

    // 0 by day, 1 by night. True when that is another look.
    bool set_night(double blend);
    // `explored` and `discovered_regions` of the travel record.
    void set_fog(const Value& explored, const Value& discovered);
    // Reads the full pictures of what is large on the screen, and lets go of the others. `pixel`: pixels in one unit.
    void stream(const map_view& view, double pixel);
    void draw(Canvas& canvas, const map_view& view);

    // Opens the fog cells of a region with an outline.
    static void reveal_contour(Image& mask, Point origin, const Value& region);

protected:
    void assemble() override;

private:
    struct Layer {
        Value row = {};
        Point origin = {};
        Picture overview = {};
        Picture night_overview = {};
        bool wanted = false;
        Material art = {};
        // Seam pictures lie along its borders.
        bool joined = false;
        // What lies over it: a grey survey, drawn anew when something was seen for the first time.
        Material fog = {};
        Picture mask = {};
        Target survey{1, 1};
        Target covered{1, 1};
        bool fog_is_old = false;
    };

    // That part of a whole picture which shows the sector.
    static Picture _cut(const Layer& layer, const Picture& whole);
    // The full picture, if it is here.
    Picture _detail(const Layer& layer, const char* key) const;
    // Whoever draws the screen into a file waits for what is being read.
    void _note_reading(int more);
    Task<> _read(std::string path);
    Task<> _read_night(size_t index);
    void _draw_art(Canvas& canvas, Layer& layer, const Rect& area);
    void _draw_fog(Layer& layer);

    std::vector<Layer> _layers;
    double _night = 0;
    bool _nights_asked = false;
    // Full pictures by path while a sector wants them, those on their way, and those that can't be read.
    std::map<std::string, Picture> _details;
    std::set<std::string> _pending;
    int _reading = 0;
    std::set<std::string> _failed;
};
