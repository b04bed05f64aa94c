#include "Systems/Online/landscape_gang.h"

#include "Systems/Landscape/coming_page.h"

void landscape_gang::assemble() {
    coming_page::fill(*this, "gang", "БАНДА");
}
