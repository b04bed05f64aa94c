#include "Systems/Character/landscape_achievements.h"

#include "Systems/Landscape/coming_page.h"

void landscape_achievements::assemble() {
    coming_page::fill(*this, "achievements", "ДОСТИЖЕНИЯ");
}
