#include "Systems/Online/landscape_finder.h"

#include "Systems/Landscape/coming_page.h"

void landscape_finder::assemble() {
    coming_page::fill(*this, "finder", "ПОИСК БОССА");
}
