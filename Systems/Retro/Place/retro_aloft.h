// retro_aloft.h
// What hangs over an anomaly: a second wood, floating fields, a road that has curled up, or the sea. Nothing of it
// stands in anybody's way.
#pragma once
#include <string_view>

#include "Platform/Core/colour.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroAloft : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Once the trees stand.
    Task<> build();

    // What is left of the day below it.
    struct Gloom {
        // Factors of the light from above, the sun and the sky.
        double around = 1, sun = 1, sky = 1;
        // Laid into the fog.
        Colour fog = {};
        double fog_share = 0;
    };
    // None where nothing hangs.
    const Gloom* gloom() const;

private:
    struct Kind {
        std::string_view name;
        void (RetroAloft::*hang)();
        Gloom gloom;
    };
    static const Kind* _kind_of(const Value& room);

    void _hang_wood();
    void _hang_fields();
    void _curl_road();
    void _hang_sea();

    void _clod(RetroMeshBatch& batch, const Transform3& top, double radius, Random& random);
};
