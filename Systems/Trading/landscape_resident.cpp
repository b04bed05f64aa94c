#include "Systems/Trading/landscape_resident.h"

#include "Systems/Landscape/coming_page.h"

void landscape_resident::assemble() {
    coming_page::fill(*this, "phone", "РАЗГОВОР");
}
