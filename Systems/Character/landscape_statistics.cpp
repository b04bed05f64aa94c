#include "Systems/Character/landscape_statistics.h"

#include "Systems/Landscape/coming_page.h"

void landscape_statistics::assemble() {
    coming_page::fill(*this, "statistics", "СТАТИСТИКА");
}
