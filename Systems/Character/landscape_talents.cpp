#include "Systems/Character/landscape_talents.h"

#include "Systems/Landscape/coming_page.h"

void landscape_talents::assemble() {
    coming_page::fill(*this, "talents", "ТАЛАНТЫ");
}
