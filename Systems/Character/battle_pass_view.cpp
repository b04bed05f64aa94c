#include "Systems/Character/battle_pass_view.h"

#include "Systems/Landscape/coming_page.h"

void battle_pass_view::assemble() {
    coming_page::fill(*this, "battle_pass", "ПРОПУСК");
}
