// retro_town_marks.h
// The one thing by which one knows a public building from afar, by the `look` of what is planned: a bank's columns, a
// clinic's cross.
#pragma once
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroTownMarks : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Before the walls are built: no window where a cross will hang, and doors onto balconies.
    static void make_room(std::vector<WallOpening>& windows, const DoorFace& face, std::string_view look);
    // On the side of the door; the walls are that high. Nothing for a building without a look.
    void add(RetroMeshBatch& batch, const DoorFace& face, double height, std::string_view look,
             const std::vector<WallOpening>& windows);

private:
    struct Wall {
        RetroMeshBatch& batch;
        const DoorFace& face;
        double height;
        const std::vector<WallOpening>& windows;

        // Metres to the right of the door, and out of the wall.
        Point at(double along, double out) const { return face.c + face.t * along + face.n * out; }
        Rect ground(double from, double to, double near, double far) const {
            return Rect(at(from, near), {}).with(Rect(at(to, far), {}));
        }
    };

    void _columns(const Wall& wall);
    void _clock(const Wall& wall);
    void _neon(const Wall& wall);
    void _cross(const Wall& wall);
    void _balcony(const Wall& wall);
    void _star(const Wall& wall);
    void _awning(const Wall& wall);
    void _flag(const Wall& wall);
    void _aerials(const Wall& wall);
};
