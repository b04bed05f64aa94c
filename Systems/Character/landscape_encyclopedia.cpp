#include "Systems/Character/landscape_encyclopedia.h"

#include "Systems/Landscape/coming_page.h"

void landscape_encyclopedia::assemble() {
    coming_page::fill(*this, "encyclopedia", "ЭНЦИКЛОПЕДИЯ");
}
