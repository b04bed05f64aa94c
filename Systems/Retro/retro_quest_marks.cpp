#include "Systems/Retro/retro_quest_marks.h"

void RetroQuestMarks::update(const Value&) {}

void RetroQuestMarks::mark_enemy(RetroActor&, const Value&, bool) {}
