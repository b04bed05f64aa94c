// retro_quest_marks.h
// Marks over people, doors and search spots that quests want next, and over enemies that are to be killed.
#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "Platform/Space/sprite.h"
#include "Systems/Retro/Place/retro_kit.h"

class RetroQuestMarks : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // All are called by the field: four times a second, and for each enemy that it shows with the record of its body.
    void update(const Value& profile);
    // Those of doors are also seen from afar.
    void see_from(Point3 eyes);
    void mark_enemy(RetroActor& enemy, const Value& body, bool alive);

private:
    struct Mark {
        std::string picture = {};
        Point3 place = {};
        double height = 0;
        Colour colour = {};
        bool at_door = false;
    };
    using Marks = std::map<std::string, Mark>;
    // What a door leads on to: nothing, something to search, somebody to kill.
    enum Need { NOTHING, SEARCH, KILL };

    void _find_kills(const Value& profile);
    Marks _wanted(const Value& profile) const;
    void _mark_door(const Value& profile, const Value& indicators, const Value& door, Marks& marks) const;
    Need _need_of(const Value& profile, std::string_view room, std::set<std::string, std::less<>>& seen) const;
    void _show(const Marks& marks);

    Value _profile, _inputs;
    // Kinds of enemies by site.
    std::map<std::string, std::set<std::string, std::less<>>, std::less<>> _kills;
    struct Shown {
        std::string picture = {};
        Sprite* sprite = nullptr;
        // Where it rocks, and how tall it is.
        double level = 0;
        double height = 0;
    };
    std::map<std::string, Shown> _shown;
};
