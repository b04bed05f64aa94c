#include "Systems/Online/landscape_chat.h"

#include "Systems/Landscape/coming_page.h"

void landscape_chat::assemble() {
    coming_page::fill(*this, "chat", "ОБЩИЙ ЧАТ");
}
