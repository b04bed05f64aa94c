// retro_people.h
// Other players in the built place: what they wear and hold, what they ride, and the lamps they carry.
#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "Platform/Scene/task.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/model.h"
#include "Systems/Field/remote_player.h"
#include "Systems/Retro/Figures/retro_vehicle.h"

class RetroField;

class retro_people {
public:
    explicit retro_people(RetroField& field) : _field(field) {}

    // The place is gone, and all that stood in it.
    void forget_place() { _people.clear(); }
    // Every frame, while there is a place. `light` is how bright flat things are.
    void update(double light);

    // By the identity of his row; null for one who isn't seen.
    const RetroActor* person(uint64_t model) const;
    template <class Function>
    void for_all(Function function) const {
        for (const auto& [model, person] : _people) {
            if (person.actor)
                function(*person.actor);
            if (person.ride)
                function(*person.ride);
        }
    }

    // How a flashlight dazzles, 0 to 1, and where it stands in the picture, in shares of it.
    struct Glare {
        double strength = 0;
        Point at{0.5, 0.5};
    };
    Glare glare() const;

private:
    struct Person {
        RetroActor* actor = nullptr;
        RetroVehicle* ride = nullptr;
        double health = 0;
        int64_t shot_id = 0;
        // The last clothes, and the key of how they look.
        Value equipment = {};
        std::string weapon = {};
        std::string look = {};
        std::string set_of_look = {};
        SpotLight* lamp = nullptr;
        Model* beam = nullptr;
        Thing* goggles = nullptr;
        bool seen = false;
    };

    void _dress(Person& person, const RemotePlayer& row);
    void _take_look(Person& person, const RemotePlayer& row);
    Task<> _tailor(std::string look, Value equipment, std::string weapon);
    void _drive(Person& person, const RemotePlayer& row, bool is_new);
    void _ride(Person& person, const RemotePlayer& row, Point at, Point heading);
    void _light(Person& person, const RemotePlayer& row, Point heading, double light);
    void _free(Person& person);

    RetroField& _field;
    std::map<uint64_t, Person> _people;
    // Looks that are being put together.
    std::set<std::string> _at_the_tailor;
};
