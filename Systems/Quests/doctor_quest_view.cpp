#include "Systems/Quests/doctor_quest_view.h"

#include "Data/Models/doctor_quest.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/series.h"
#include "Systems/Landscape/concept_layout.h"

void doctor_quest_view::assemble() {
    _column = concept_layout::hinted_scroll(*concept_layout::panel(*this))->add<Column>();
    _build();
}

void doctor_quest_view::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_column)
        _build();
}

void doctor_quest_view::_build() {
    const Value& rules = doctor_quest::rules();
    const std::string state = doctor_quest::state(profile);
    const bool grown = profile["level"].whole(1) >= rules["level"].whole(), near = doctor_quest::near(profile);
    _column->clear();
    concept_layout::button(*_column, "← Назад к заданиям", [this] { back_requested.emit(); });
    concept_layout::text(*_column, rules["name"].text(), 30, FieldTheme::GOLD);
    concept_layout::text(*_column, worded("ДОКТОР ЛЕНКА · УРОВЕНЬ %d", rules["level"].whole()), 20, FieldTheme::MUTED);
    for (const Value& line : rules["dialogue"].items()) {
        auto* said = _column->add<Panel>();
        said->set_style(FieldTheme::header_material(12));
        concept_layout::text(*said, line.text());
    }
    if (state == "claimed")
        concept_layout::text(*_column, rules["completion"].text(), 20, FieldTheme::GREEN);
    else
        for (const Entry& item : rules["requirements"].entries()) {
            const int64_t have = workshop_model::count(profile, item.name()), need = item.value.whole();
            concept_layout::text(*_column,
                                 worded("%s   %d / %d", item_catalog::peek(item.name())["name"].text(), have, need), 20,
                                 have >= need ? FieldTheme::GREEN : rgb(0xc27476));
        }
    concept_layout::text(
        *_column,
        worded("НАГРАДА · %s ×%d · %d ОП", item_catalog::peek(rules["reward_item"].view())["name"].text(),
               rules["reward_count"].whole(), rules["reward_xp"].whole()),
        20, FieldTheme::GOLD);
    if (state == "available" || state == "ready") {
        const bool offered = state == "available";
        auto* button =
            concept_layout::button(*_column, offered ? "Принять задание" : "Передать припасы", [this, offered] {
                if (!busy())
                    action_requested.emit(offered ? "lenka_accept" : "lenka_claim", Value::record());
            });
        FieldTheme::primary(*button);
        offer(*button, grown && near);
    }
    status = concept_layout::text(*_column,
                                  !grown  ? "Задание доступно со второго уровня."
                                  : !near ? "Вернитесь к Ленке в больницу Раздолья."
                                          : "",
                                  20, FieldTheme::MUTED);
}
