// retro_camps.h
// The camps of a room: fires with logs around them, people who sit there, roast and talk.
#pragma once
#include <vector>

#include "Platform/Space/lights.h"
#include "Systems/Field/ambient_camps.h"
#include "Systems/Retro/Place/retro_effect_batch.h"

class Model;
class PlacedPlayer;
class RetroActor;
class RetroField;
class soft_label;

class retro_camps : public retro_effect_batch {
public:
    retro_camps(const ::canvas& state, RetroField& field) : _state(state), _field(field) {}

    // Which of 24 directions around a fire has the most room for the gear, 0 along +x.
    static Point gear_way(Point fire, const std::vector<Point>& taken);

protected:
    void assemble() override;
    void leave() override;
    void update(double seconds) override;

private:
    struct Person {
        RetroActor* actor = nullptr;
        Model* stick = nullptr;
    };

    void _build_camp(size_t index);
    void _lay_log(const Value& log);
    void _lay_gear(const Value& camp, size_t index);
    Model* _prop(std::string_view name, Point3 at, double turn = 0);
    void _stand_flat(std::string_view picture, Point at, bool lies);
    void _seat(const ambient_camps::Seat& seat);
    Point _on_log(const Value& camp, Point at, Point facing) const;
    Model* _hold_stick(const Value& camp, const ambient_camps::Seat& seat);
    void _tend(const ambient_camps::Seat& seat, Person& person, size_t number);
    void _speak(const ambient_camps::Seat& seat, const RetroActor& actor, size_t number);

    const ::canvas& _state;
    RetroField& _field;
    std::string _place_key;
    std::vector<Person> _people;
    std::vector<PointLight*> _lights;
    std::vector<PlacedPlayer*> _sounds;
    std::vector<soft_label*> _bubbles;
};
