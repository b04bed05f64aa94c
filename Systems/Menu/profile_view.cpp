#include "Systems/Menu/profile_view.h"

#include "Systems/Landscape/coming_page.h"

void profile_view::assemble() {
    coming_page::fill(*this, "profile", "ПРОФИЛЬ");
}
