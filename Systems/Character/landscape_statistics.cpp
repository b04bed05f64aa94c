#include "Systems/Character/landscape_statistics.h"

#include <algorithm>

#include "Data/Models/field_record.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/series.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"

namespace {

struct Line {
    const char* caption;
    // Of the field record; null for what is found elsewhere.
    const char* counter;
    std::string (*reading)(const Value& profile) = nullptr;
};

struct Section {
    const char* icon;
    const char* title;
    std::vector<Line> lines;
};

std::string value_of(const Line& line, const Value& profile) {
    if (!line.counter)
        return line.reading(profile);
    const Value& counted = profile["field_record"]["counters"][line.counter];
    const bool is_way = std::string_view(line.counter).starts_with("distance");
    return is_way ? worded("%.2f км", counted.real()) : std::to_string(counted.whole());
}

const std::vector<Section> SECTIONS = {
    {"map",
     "ДОРОГА",
     {{"Пройдено пешком", "distance_foot"},
      {"Проехано на транспорте", "distance_drive"},
      {"Быстрые перемещения", "distance_fast"},
      {"Открыто областей", nullptr,
       [](const Value& profile) { return std::to_string(profile["travel"]["discovered_regions"].size()); }}}},
    {"damage_physical",
     "БОЙ",
     {{"Встреч с противником", "encounters"},
      {"Побеждено противников", "kills"},
      {"Нанесено урона", "damage_dealt"},
      {"Получено урона в бою", "damage_taken"},
      {"Критических ударов", "criticals"},
      {"Поглощено урона", "damage_blocked"},
      {"Поражений в бою", "defeats"}}},
    {"quests",
     "ЖИЗНЬ В СЕКТОРЕ",
     {{"Предметов получено", "items_received"},
      {"Заданий завершено", nullptr,
       [](const Value& profile) {
           return std::to_string(std::ranges::count_if(profile["campaign"]["quests"].entries(), [](const Entry& quest) {
               return quest.value["done"].boolean();
           }));
       }},
      {"Записей в энциклопедии", nullptr,
       [](const Value& profile) { return std::to_string(field_record::known_entries(profile).size()); }},
      {"Вышек восстановлено", nullptr,
       [](const Value& profile) { return worded("%d / 4", profile["radio"]["repaired"].size()); }},
      {"Ёмкостей наполнено", nullptr,
       [](const Value& profile) { return std::to_string(profile["workshop"]["water_delivered"].whole()); }},
      {"Порций приготовлено", nullptr,
       [](const Value& profile) { return std::to_string(profile["workshop"]["cooked_delivered"].whole()); }}}}};

}

void landscape_statistics::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    whole->add<view_heading>("ПОЛЕВОЙ ЖУРНАЛ", "shore");
    auto* row = whole->add<Row>();
    row->set_gap(8);
    row->set_stretch(1, 1);
    for (const Section& section : SECTIONS) {
        Column* column = concept_layout::panel(*row);
        column->add(FieldTheme::section_heading(section.icon, section.title));
        auto* lines = concept_layout::hinted_scroll(*column)->add<Column>();
        lines->set_gap(6);
        for (const Line& line : section.lines) {
            auto* frame = lines->add<Panel>();
            frame->set_style(FieldTheme::header_material(10));
            auto* parts = frame->add<Row>();
            concept_layout::text(*parts, line.caption, 20);
            _values.push_back(parts->add(FieldTheme::label("", 22, FieldTheme::GOLD)));
        }
    }
    concept_layout::note(*whole, "Путь, бои и находки с момента появления полевого журнала.");
    _refresh();
}

void landscape_statistics::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    bool touched = false;
    for (const char* section : {"field_record", "campaign", "radio", "workshop"})
        touched |= changed(section);
    if (touched || profile["travel"]["discovered_regions"].size() != _regions)
        _refresh();
}

void landscape_statistics::_refresh() {
    _regions = profile["travel"]["discovered_regions"].size();
    auto value = _values.begin();
    if (value == _values.end())
        return;
    for (const Section& section : SECTIONS)
        for (const Line& line : section.lines)
            (*value++)->set_text(value_of(line, profile));
}
