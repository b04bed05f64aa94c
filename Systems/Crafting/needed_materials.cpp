#include "Systems/Crafting/needed_materials.h"

#include <utility>

#include "Data/Models/campaign_model.h"
#include "Data/Models/item_catalog.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/confirm_window.h"
#include "Systems/Landscape/concept_layout.h"

void spend_or_ask(Control& page, const Value& profile, const Value& materials, const std::string& question,
                  std::function<void()> go_on) {
    for (const auto& [material, count] : materials.entries()) {
        const std::string quest = campaign_model::quest_in_need(profile, material.view(), count.whole());
        if (quest.empty())
            continue;
        const std::string name = item_catalog::peek(material.view())["name"].text();
        auto* window = concept_layout::question(page, question, worded("%s: нужно для задания «%s».", name, quest),
                                                "Потратить", "Оставить");
        window->set_name("CraftQuestion");
        window->confirmed.connect(&page, std::move(go_on));
        return;
    }
    go_on();
}
