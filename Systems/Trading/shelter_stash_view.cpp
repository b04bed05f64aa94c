#include "Systems/Trading/shelter_stash_view.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/shelter_model.h"
#include "Platform/Core/text.h"

std::string shelter_stash_view::store_title() const {
    return text::upper(item_catalog::peek(shelter_model::placed(profile, "dresser"))["name"].text("Комод"));
}

std::string shelter_stash_view::store_hint() const {
    return "Ваш личный схрон в доме лесника. Вес не ограничен. Чем лучше мебель, тем больше ячеек. Материалы отсюда "
           "сразу идут в дело на верстаке.";
}

Value shelter_stash_view::state() const {
    const Value shelter = shelter_model::state(profile);
    return Value::record({{"items", shelter["stash"]}, {"revision", shelter["revision"]}, {"level", 1}});
}

int64_t shelter_stash_view::cells() const {
    return shelter_model::capacity(profile);
}

bool shelter_stash_view::open_here() const {
    return shelter_model::inside(profile) && cells() > 0;
}

bool shelter_stash_view::storable(const Value& item) const {
    return shelter_model::storable(profile, item);
}
