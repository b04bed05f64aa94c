#include "Systems/Online/landscape_arena.h"

#include "Systems/Landscape/coming_page.h"

void landscape_arena::assemble() {
    coming_page::fill(*this, "arena", "АРЕНА");
}
