#include "Systems/Crafting/landscape_camp.h"

#include "Systems/Landscape/coming_page.h"

void landscape_camp::assemble() {
    coming_page::fill(*this, "map", "ЛАГЕРЬ");
}
