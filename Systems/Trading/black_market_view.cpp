#include "Systems/Trading/black_market_view.h"

#include "Systems/Landscape/coming_page.h"

void black_market_view::assemble() {
    coming_page::fill(*this, "black_market", "ЧЁРНЫЙ РЫНОК");
}
