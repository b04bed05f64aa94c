#include "Systems/Shelter/landscape_shelter.h"

#include "Systems/Landscape/coming_page.h"

void landscape_shelter::assemble() {
    coming_page::fill(*this, "shelter", "УБЕЖИЩЕ");
}
