#include "Systems/Online/landscape_auction.h"

#include "Systems/Landscape/coming_page.h"

void landscape_auction::assemble() {
    coming_page::fill(*this, "auction", "РЫНОК");
}
