// retro_anomaly.h
// The capture of a shard as one sees it: the shard, the beam that holds it, and what the anomaly fills the air with.
#pragma once
#include "Systems/Retro/Place/retro_effect_batch.h"
#include "Systems/Retro/View/retro_activities.h"

class canvas;
class PointLight;

class retro_anomaly : public retro_effect_batch {
public:
    // Nothing is drawn while there is no scene.
    retro_anomaly(const ::canvas& state, const std::optional<AnomalyScene>& scene) : _state(state), _scene(scene) {}

protected:
    void update(double seconds) override;
    void assemble() override;

private:
    void _show_shard(const AnomalyScene& scene);
    void _show_gone(const AnomalyScene& scene);
    void _show_mote(const AnomalyScene& scene, const AnomalyScene::Mote& mote);
    Point3 _hand() const;

    const ::canvas& _state;
    const std::optional<AnomalyScene>& _scene;
    Colour _tint;
    // Of the last shard, for its way into the bag.
    Colour _shard;
    // The shard lights the ground: one sees from afar where it is.
    PointLight* _lamp = nullptr;
};
