// retro_settlement.h
// What people have built: every planned piece of an outdoor place goes from here to its builder.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Systems/Retro/Place/retro_facade.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroSettlement : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // A piece with its `id`, `kind` and `rect`; the ground is the same rectangle in metres.
    void plan(RetroMeshBatch& batch, const Rect& ground, const Value& item);
    // Whether there is a builder of that name, as `pieces.json` gives them to its kinds.
    static bool builds(std::string_view builder);

    // Where vehicles and wells stand already.
    const std::vector<Rect>& drawn_water() const { return _drawn_water; }
    const std::vector<Rect>& drawn_vehicles() const { return _drawn_vehicles; }

private:
    struct Piece;
    using Build = void (RetroSettlement::*)(RetroMeshBatch& batch, const Piece& piece);
    static const std::map<std::string_view, Build>& _builders();

    Rect _clear_of_bodies(const Rect& ground);
    void _building(RetroMeshBatch& batch, const Piece& piece);
    // The walls of what its name makes of it; none for the smallest.
    std::optional<Rect> _by_archetype(RetroMeshBatch& batch, const Piece& piece, int floors);
    void _path_to_road(const DoorFace& face);

    void _house(RetroMeshBatch& batch, const Piece& piece);
    void _burned_house(RetroMeshBatch& batch, const Piece& piece);
    void _block(RetroMeshBatch& batch, const Piece& piece);
    void _kiosk(RetroMeshBatch& batch, const Piece& piece);
    void _guard_post(RetroMeshBatch& batch, const Piece& piece);
    void _barn(RetroMeshBatch& batch, const Piece& piece);
    void _garage(RetroMeshBatch& batch, const Piece& piece);
    void _shed(RetroMeshBatch& batch, const Piece& piece);
    void _porch(RetroMeshBatch& batch, const Piece& piece);
    void _covered(RetroMeshBatch& batch, const Piece& piece);
    void _plot(RetroMeshBatch& batch, const Piece& piece);
    void _fence(RetroMeshBatch& batch, const Piece& piece);
    void _well(RetroMeshBatch& batch, const Piece& piece);
    void _sprites(RetroMeshBatch& batch, const Piece& piece);
    void _model(RetroMeshBatch& batch, const Piece& piece);
    void _guide_van(RetroMeshBatch& batch, const Piece& piece);
    void _mark(RetroMeshBatch& batch, const Piece& piece);
    void _cars(RetroMeshBatch& batch, const Piece& piece);
    void _bus(RetroMeshBatch& batch, const Piece& piece);
    void _wreck(RetroMeshBatch& batch, const Piece& piece);
    void _aircraft(RetroMeshBatch& batch, const Piece& piece);
    void _low_prop(RetroMeshBatch& batch, const Piece& piece);
    void _landmark(RetroMeshBatch& batch, const Piece& piece);
    void _utility(RetroMeshBatch& batch, const Piece& piece);
    void _stop_sign(RetroMeshBatch& batch, const Piece& piece);
    void _road_sign(RetroMeshBatch& batch, const Piece& piece);
    void _sign(RetroMeshBatch& batch, const Piece& piece);
    void _park(RetroMeshBatch& batch, const Piece& piece);
    void _grove(RetroMeshBatch& batch, const Piece& piece);
    void _bench(RetroMeshBatch& batch, const Piece& piece);
    void _find(RetroMeshBatch& batch, const Piece& piece);
    void _wicket(RetroMeshBatch& batch, const Piece& piece);
    void _foundation(RetroMeshBatch& batch, const Piece& piece);
    void _post(RetroMeshBatch& batch, const Piece& piece);
    void _outpost(RetroMeshBatch& batch, const Piece& piece);

    // Walled buildings so far.
    std::vector<Rect> _bodies, _drawn_water, _drawn_vehicles;
};
