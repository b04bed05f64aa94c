// retro_object_props.h
// Gives bodies to things of the scene that are only points: old tractors, buses, wells,
// the way out of an anomaly.
#pragma once
#include <string>
#include <vector>

#include "Systems/Retro/Place/retro_kit.h"

class RetroObjectProps : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // What a thing is, by the words of its name; empty for most.
    static std::string kind_of_object(const Value& object);

    // Which bare solids they take.
    void match();
    // The kind that a solid was taken for, or an empty text.
    std::string kind_of(const Value& pixels) const;
    // Those that found no solid, beside their points.
    void add_lone(RetroMeshBatch& batch);
    // Where one leaves an anomaly.
    void add_anomaly_exit();

private:
    bool _in_yard() const;
    // Whether something of its own was planned where one searches.
    bool _has_find(const Value& point) const;
    Rect _free_beside(Point at, Size size) const;

    // By the solid's rectangle.
    std::vector<std::pair<Value, std::string>> _taken;
};
