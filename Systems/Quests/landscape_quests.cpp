#include "Systems/Quests/landscape_quests.h"

#include "Systems/Landscape/coming_page.h"

void landscape_quests::assemble() {
    build();
}

void landscape_quests::build() {
    clear();
    coming_page::fill(*this, "quests", "ЗАДАНИЯ");
}
