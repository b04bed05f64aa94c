#include "Systems/Quests/landscape_quests.h"

#include "Systems/Landscape/coming_page.h"

void landscape_quests::assemble() {
    coming_page::fill(*this, "quests", "ЗАДАНИЯ");
}
