// special_rules.h
// What a form can't tell: rules between rows and between files, one function for each corner of the game.
#pragma once
#include "Tools/Definitions/faults.h"

namespace special_rules {

// Ids that the code or its texts name, and ids that must differ.
void ids(Faults& faults);
// Quests, talks and code locks; everybody stands somewhere.
void story(Faults& faults);
// The world map with its sectors, roads, wilderness and anomalies.
void world(Faults& faults);
// Every room can be walked: nothing is walled in, doors and roads lead somewhere.
void rooms(Faults& faults);
// Nobody earns money by buying, making, taking apart and selling.
void money(Faults& faults);
// Talents, professions, benches and the shelter.
void work(Faults& faults);
// Everything can be had, and in time; people have tasks, enemies have bodies and habits.
void supply(Faults& faults);
// Season, arena, gangs and the other shelves of goods.
void goods(Faults& faults);

}
