#include "Systems/Combat/landscape_combat.h"

#include "Systems/Landscape/coming_page.h"

void landscape_combat::assemble() {
    coming_page::fill(*this, "arena", "НАПАДЕНИЕ");
}
