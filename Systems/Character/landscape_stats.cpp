#include "Systems/Character/landscape_stats.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/character_stats.h"
#include "Data/Models/survival_model.h"
#include "Data/Models/talent_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/grid.h"
#include "Platform/Interface/range.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"
#include "Systems/UI/chrome_palette.h"

namespace {

constexpr int64_t HIGHEST_SHOWN = 100;

struct Marking {
    std::string_view stat;
    const char* icon;
    Colour colour;
};
constexpr Colour PLAIN = rgb(0xa8b4aa);
constexpr Marking LOOKS[] = {{"health", "stats", FieldTheme::GREEN},
                             {"stamina", "footstep", FieldTheme::GOLD},
                             {"physical_resistance", "damage_physical", PLAIN},
                             {"chemical_resistance", "damage_chemical", PLAIN},
                             {"energy_resistance", "damage_energy", PLAIN},
                             {"radiation_resistance", "radiation", PLAIN},
                             {"psychological_resistance", "face", PLAIN},
                             {"", "armor", PLAIN}};

const Marking& look_of(std::string_view stat) {
    const auto* found = std::ranges::find(LOOKS, stat, &Marking::stat);
    return found == std::end(LOOKS) ? LOOKS[std::size(LOOKS) - 1] : *found;
}

bool is_vital(const Value& definition) {
    return definition["id"].view() == "health" || definition["id"].view() == "stamina";
}

Progress* add_bar(Control& parent, double height, const Colour& colour) {
    auto* bar = parent.add<Progress>();
    bar->set_least(0, height);
    bar->override("background", FieldTheme::meter_track(rgb(0x161814)));
    bar->override("fill", FieldTheme::box(colour, rgb(0, 0), 0, 0));
    return bar;
}

}

void landscape_stats::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    whole->add<view_heading>("ХАРАКТЕРИСТИКИ ВЫЖИВШЕГО", "field");
    auto* row = whole->add<Row>();
    row->set_gap(8);
    row->set_stretch(1, 1);

    Column* left = concept_layout::panel(*row, 1.05);
    left->add(FieldTheme::section_heading("stats", "СОСТОЯНИЕ И ОПЫТ"));
    auto* state = concept_layout::hinted_scroll(*left)->add<Column>();
    _add_experience(*state);
    Column* right = concept_layout::panel(*row, 1.8);
    right->add(FieldTheme::section_heading("armor", "ЗАЩИТА СНАРЯЖЕНИЯ"));
    auto* guard = concept_layout::hinted_scroll(*right)->add<Grid>(2);
    guard->set_even(true);
    guard->set_gaps(8, 8);
    for (const Value& definition : character_stats::definitions().items())
        _add_stat(is_vital(definition) ? static_cast<Control&>(*state) : *guard, definition);
    _poison = concept_layout::text(*state, "", 20);
    concept_layout::text(*state, "Максимальные значения учитывают надетое снаряжение и изученные таланты.", 18,
                         FieldTheme::MUTED);
    _refresh();
}

void landscape_stats::_add_experience(Control& parent) {
    auto* row = parent.add<Row>();
    _level = row->add(FieldTheme::label("", 22, FieldTheme::GOLD));
    _way = row->add<Column>();
    _way->set_gap(2);
    _way->set_stretch(1);
    _xp = add_bar(*_way, 16, rgb(0x748556));
    _xp->set_name("ExperienceBar");
    _xp_line = _way->add(FieldTheme::label("", 16));
    _xp_line->set_align(Align::center);
    _next = row->add(FieldTheme::label("", 22, FieldTheme::MUTED));
}

void landscape_stats::_add_stat(Control& parent, const Value& definition) {
    const Marking& look = look_of(definition["id"].view());
    auto* panel = parent.add<Panel>();
    panel->set_name("Stat_" + definition["id"].text());
    panel->set_style(FieldTheme::header_material(12));
    panel->set_tooltip(definition["description"].text());
    panel->set_stretch(1);
    auto* column = panel->add<Column>();
    column->set_gap(6);
    auto* top = column->add<Row>();
    top->set_gap(8);
    top->add(FieldTheme::texture(look.icon, {32, 32}))->set_fill(Fill::center, Fill::center);
    concept_layout::text(*top, definition["name"].text(), 20);
    auto* value = top->add(FieldTheme::label("", 22, look.colour));
    value->set_name("Value");
    auto* parts = concept_layout::text(*column, "", 16, FieldTheme::MUTED);
    parts->set_name("EquipmentBonus");
    if (definition["id"].view() == "health")
        _ails = concept_layout::text(*column, "", 16, FieldTheme::GOLD);
    Progress* bar = add_bar(*column, 8, look.colour);
    bar->set_name("ConditionBar");
    _stats.push_back({definition, value, parts, bar});
}

void landscape_stats::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    bool touched = false;
    for (const char* section :
         {"level", "xp", "health", "stamina", "radiation", "needs", "equipment", "stats", "talents"})
        touched |= changed(section);
    if (_xp && touched)
        _refresh();
}

void landscape_stats::_refresh() {
    const int64_t level = profile["level"].whole(1), xp = profile["xp"].whole();
    const bool highest = level >= adventure_model::rules()["progression"]["max_level"].whole();
    const int64_t wanted = adventure_model::xp_required(level);
    _way->set_visible(!highest);
    _next->set_visible(!highest);
    _level->set_text(worded("Ур. %d", level) + (highest ? " · максимум" : ""));
    _next->set_text(worded("Ур. %d", std::min(HIGHEST_SHOWN, level + 1)));
    _xp->set_range(0, static_cast<double>(std::max<int64_t>(1, wanted)));
    _xp->set_value(static_cast<double>(xp));
    _xp_line->set_text(worded("%d / %d ОП", xp, wanted));
    _poison->set_text(worded("Накопленная радиация: %d / 100\nТоксичность: %d / 100", profile["radiation"].whole(),
                             profile["needs"]["toxicity"].whole()));
    concept_layout::say(*_ails, survival_model::healing_objection(profile));
    const Value totals = character_stats::calculate(profile), worn = character_stats::bonuses(profile);
    for (const Stat& stat : _stats)
        _show(stat, totals, worn);
}

void landscape_stats::_show(const Stat& stat, const Value& totals, const Value& worn) {
    const std::string id = stat.definition["id"].text(), unit = stat.definition["unit"].text();
    const int64_t total = totals[id].whole();
    if (is_vital(stat.definition)) {
        const int64_t now = std::clamp<int64_t>(profile[id].whole(total), 0, std::max<int64_t>(0, total));
        stat.value->set_text(worded("%d / %d", now, total));
        stat.bar->set_range(0, static_cast<double>(std::max<int64_t>(1, total)));
        stat.bar->set_value(static_cast<double>(now));
    } else {
        stat.value->set_text(worded("%d%s", total, unit));
        stat.bar->set_range(0, 100);
        stat.bar->set_value(static_cast<double>(total));
    }
    const double equipment = worn[id].real();
    const auto grown = static_cast<int64_t>(character_stats::level_bonus(profile, id)),
               learnt = static_cast<int64_t>(talent_model::bonus(profile, id));
    stat.parts->set_text(
        worded("База %d%s  ·  Снаряжение %s", profile["base_stats"][id].whole(stat.definition["base"].whole()), unit,
               character_stats::format_bonus(id, equipment)) +
        (grown > 0 ? worded("  ·  Уровень +%d", grown) : "") + (learnt > 0 ? worded("  ·  Таланты +%d", learnt) : ""));
    stat.parts->override("font_color", chrome_palette::color(equipment < 0   ? rgb(0xba9a80)
                                                             : equipment > 0 ? FieldTheme::GREEN
                                                                             : FieldTheme::MUTED));
}
