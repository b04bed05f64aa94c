#include "Systems/Online/landscape_mail.h"

#include "Systems/Landscape/coming_page.h"

void landscape_mail::assemble() {
    coming_page::fill(*this, "mail", "ПОЧТА");
}
