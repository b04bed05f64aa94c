#include "Systems/Crafting/landscape_well.h"

#include "Systems/Landscape/coming_page.h"

void landscape_well::assemble() {
    coming_page::fill(*this, "map", "ИСТОЧНИК ВОДЫ");
}
