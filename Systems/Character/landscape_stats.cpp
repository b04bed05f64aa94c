#include "Systems/Character/landscape_stats.h"

#include "Systems/Landscape/coming_page.h"

void landscape_stats::assemble() {
    coming_page::fill(*this, "stats", "ПАРАМЕТРЫ");
}
