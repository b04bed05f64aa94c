#include "Systems/Online/Arena/arena_price.h"

#include "Data/Models/arena_model.h"
#include "Systems/Online/community_layout.h"

namespace {

constexpr double TOKEN = 30;
constexpr Size LEAST{118, 56};

}

arena_price::arena_price(int64_t price, std::function<void()> buy) : _price(price) {
    set_least(LEAST);
    set_fill(Fill::end, Fill::center);
    override("font_size", 24.0);
    pressed.connect(this, std::move(buy));
}

void arena_price::show(bool can_buy, bool owned) {
    set_text(owned ? "У ВАС" : std::to_string(_price));
    set_icon(owned ? Picture() : community_layout::load(arena_model::TOKEN), TOKEN);
    set_enabled(can_buy);
}
