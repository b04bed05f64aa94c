#include "Systems/Character/reputation_view.h"

#include "Systems/Landscape/coming_page.h"

void reputation_view::assemble() {
    coming_page::fill(*this, "reputation", "РЕПУТАЦИЯ");
}
