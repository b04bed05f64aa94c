#include "Systems/Map/retro_navigator.h"

#include "Systems/Landscape/coming_page.h"

void retro_navigator::assemble() {
    coming_page::fill(*this, "map", "НАВИГАТОР");
}
