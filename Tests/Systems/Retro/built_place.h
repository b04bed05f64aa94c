// built_place.h
// For tests: a 3D place built without a window, from a room written down as JSON or from the game's own scenes.
#pragma once
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "Data/Models/geometry.h"
#include "Platform/Scene/tree.h"
#include "Systems/Retro/Figures/retro_actor.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Tests/read_json.h"

// What is worked out beside the frames gets the processor meanwhile.
inline void pass_frame(Tree& tree) {
    tree.frame();
    std::this_thread::sleep_for(std::chrono::microseconds(100));
}

class BuiltPlace {
public:
    BuiltPlace(const Value& scenes, std::string_view map, std::string_view room, Value gang = {}) {
        place = tree.root().add<RetroPlace>();
        place->setup(scenes, map, room);
        place->gang = std::move(gang);
        place->make_inhabitant = [] { return make<RetroActor>(); };
        place->progress.connect(place,
                                [this](const std::string& step, double ratio) { steps.emplace_back(step, ratio); });
        for (const Running<> build = place->build(); build.running();)
            pass_frame(tree);
    }

    static Value yard(std::string_view room, std::string_view map = "{}") {
        Value its_map = read_json(map);
        its_map.set({"rooms", "yard"}, read_json(room));
        return Value::record({{"meters_per_pixel", 0.03125}, {"maps", Value::record({{"place", its_map}})}});
    }
    explicit BuiltPlace(std::string_view room) : BuiltPlace(yard(room), "place", "yard") {}

    RetroPlace* operator->() const { return place; }

    Tree tree;
    RetroPlace* place = nullptr;
    std::vector<std::pair<std::string, double>> steps;
};
