#include "Systems/Trading/resident_view.h"

#include <algorithm>

#include "Data/Models/merchant_model.h"
#include "Systems/UI/npc_greeting.h"

namespace {

struct Role {
    std::string_view trade;
    const char* name;
};
constexpr Role ROLES[] = {{"general", "Торговец"},
                          {"military", "Военное снабжение"},
                          {"doctor", "Врач"},
                          {"mechanic", "Автомеханик"},
                          {"fisher", "Рыбак"}};

}

Value resident_view::presentation(const Value& region, std::string_view npc) {
    if (region["resident"]["npc_id"].view() == npc)
        return region;
    const Value merchant = merchant_model::definition(npc);
    const auto* role = std::ranges::find(ROLES, merchant["trade_role"].view(), &Role::trade);
    const std::string_view greeting = npc_greeting::line(npc);
    Value shown = region;
    shown.set("resident",
              Value::record({{"npc_id", npc},
                             {"name", merchant["name"].text(npc)},
                             {"role", role == std::end(ROLES) ? "Житель сектора" : role->name},
                             {"portrait", merchant["portrait_path"].text()},
                             {"text", greeting.empty() ? "Заходи, путник. Рассказывай, с чем пришёл." : greeting}}));
    return shown;
}
