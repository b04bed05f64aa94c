#include "Systems/Trading/landscape_merchant.h"

#include "Systems/Landscape/coming_page.h"

void landscape_merchant::assemble() {
    coming_page::fill(*this, "auction", "ТОРГОВЛЯ");
}
