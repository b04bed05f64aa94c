#include "Systems/Field/view.h"

#include "Systems/Landscape/coming_page.h"

void view::assemble() {
    coming_page::fill(*this, "map", "КАРТА");
}
