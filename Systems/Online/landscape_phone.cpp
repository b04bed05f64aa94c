#include "Systems/Online/landscape_phone.h"

#include "Systems/Landscape/coming_page.h"

void landscape_phone::assemble() {
    coming_page::fill(*this, "phone", "СВЯЗЬ");
}
