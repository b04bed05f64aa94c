#include "Systems/Crafting/landscape_professions.h"

#include "Systems/Landscape/coming_page.h"

void landscape_professions::assemble() {
    coming_page::fill(*this, "craft", "РЕМЕСЛО");
}
