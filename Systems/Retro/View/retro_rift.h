// retro_rift.h
// A tear in the air that leads into an anomaly: it opens, hums and falls shut. And who decides when and where: an
// anomaly of the world map that is active where the player stands.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Scene/weak.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/mesh.h"

class Model;
class PlacedPlayer;
class RetroField;

class RetroRift : public PointLight {
public:
    // "forest", "field", "road" or "shore".
    explicit RetroRift(std::string kind, Point3 at = {});

    void collapse();

    // Its body, to be made ready before one opens.
    static Mesh tear(const std::string& kind);

protected:
    void assemble() override;

private:
    void _play(std::string_view file, double level);

    const std::string _kind;
    Thing* _body = nullptr;
    PlacedPlayer* _hum = nullptr;
};

class retro_rifts {
public:
    explicit retro_rifts(RetroField& field) : _field(field) {}

    // Every frame, while there is a place; looks about once a second.
    void update(double seconds);
    void forget_place() { _rift = nullptr; }
    // As the field's interactions list it; null without a rift.
    Value object() const;
    // Where a rift would open in a yard for someone who stands there.
    static Point spot(Point point, std::string_view map, const Value& anomaly);

private:
    // The nearest one that leads somewhere for long enough; null for none.
    Value _anomaly() const;

    RetroField& _field;
    Value _row;
    // The id of the last one that he was told of.
    Value _told;
    Point _spot;
    Weak<RetroRift> _rift;
    double _until_look = 0;
};
