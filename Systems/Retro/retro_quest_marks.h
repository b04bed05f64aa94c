// retro_quest_marks.h
// Marks over people, doors and search spots that quests want next, and over enemies that are to be killed.
#pragma once
#include "Systems/Retro/retro_kit.h"

class RetroQuestMarks : public RetroBuilder {
public:
    using RetroBuilder::RetroBuilder;

    // Both are called by the field: four times a second, and for each enemy that it shows with the record of its body.
    void update(const Value& profile);
    void mark_enemy(RetroActor& enemy, const Value& body, bool alive);
};
