/*
 * Turns one quest and the player's profile into controls: the story, the goals of the stage, the
 * reward, besides a picture of the place and a text on what the quest requires. Every function
 * reads the profile, the quest and the game data afresh and keeps no state, so a changed profile
 * shows only after the controls are built again. Controls are appended to the parent given, which
 * makes the order of calls the order of the lines, and a repeated call without emptying the parent
 * adds them twice. View, story and goals share stage_of, so they speak of the same stage.
 */
#include "Systems/Quests/quest_detail.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/campaign_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/pet_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/text.h"
#include "Platform/Interface/panel.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/parchment_style.h"
#include "Systems/UI/pixel_art.h"

namespace {

constexpr int POINTS = 21;
// MISSING marks items still short of their number; INK replaces the usual text colour of the story
// on parchment.
constexpr Colour MISSING = rgb(0xd78a7d), INK = rgb(0x2c2519);

// The result refers into the quest, so the quest must outlive it. The index comes from
// campaign_model, which keeps the stage shown here in step with the number printed by add_story.
const Value& stage_of(const Value& profile, const Value& quest) {
    return quest["stages"][campaign_model::display_stage(profile, quest["id"].view())];
}

std::string name_of_map(std::string_view map) {
    // A map without a name is shown by its id.
    return campaign_model::world()["maps"][map]["name"].text(map);
}

// A thing's picture beside a line about it.
Column* add_thing(Control& parent, const std::string& item, std::string line, const Colour& colour) {
    auto* row = parent.add<Row>();
    row->set_gap(10);
    auto picture = concept_layout::icon(item_catalog::make_instance(item, ""), {56, 56});
    picture->set_fill(Fill::center, Fill::start);
    row->add(std::move(picture));
    auto* texts = row->add<Column>();
    texts->set_gap(2);
    texts->set_align(Fill::center);
    // The texts take the width that the picture leaves.
    texts->set_stretch(1);
    concept_layout::text(*texts, std::move(line), POINTS, colour);
    return texts;
}

// One row for each item the stage wants, with what the player has against what is needed: 3 of 5
// is in the MISSING colour, 7 of 5 is green and is printed as 7 / 5, since the count isn't capped.
void add_items(Control& parent, const Value& profile, const Value& quest, const Value& stage) {
    const bool handed_over = campaign_model::done(profile, quest["id"].view());
    for (const auto& [item, count] : stage["items"].entries()) {
        const std::string id = item.text();
        // A finished quest no longer looks at the player's things: it shows need / need, so that
        // spending or handing over the items can't turn the line back to missing.
        const int64_t need = count.whole(), have = handed_over ? need : workshop_model::count(profile, id);
        Column* texts =
            add_thing(parent, id, worded("%s · %d / %d", item_catalog::peek(id)["name"].text(id), have, need),
                      have >= need ? FieldTheme::GREEN : MISSING);
        // Where to search matters only while the quest is unfinished.
        if (handed_over)
            continue;
        // Names already printed for this item. Two sites may give the same place name, and it is
        // then told once.
        Value told = Value::list();
        for (const Entry& site : stage["find_at"].entries()) {
            const std::string place = campaign_model::place_name(site.name());
            // A site is a record keyed by item id; one that doesn't hold this item is passed over.
            if (!site.value.has(id) || told.contains(place))
                continue;
            told.add(place);
            concept_layout::text(*texts, "Искать: " + place, POINTS, FieldTheme::MUTED);
        }
    }
}

void add_kills(Control& parent, const Value& profile, const Value& quest, const Value& stage) {
    for (const Value& target : stage["kills"].items()) {
        // A site is written as map/region: "a/b" gives map "a" and region "b". Without a slash the
        // region stays empty and only the map is known. The views point into the target's own
        // text, so they are used while it lives.
        const std::vector<std::string_view> site = text::split(target["site"].view(), "/");
        const std::string region(site.size() > 1 ? site[1] : "");
        const Value& regions = campaign_model::world()["maps"][site[0]]["regions"];
        const std::string enemy = target["enemy"].text();
        // Counted for this quest and this target, not as a total of all such enemies in the
        // profile.
        const int64_t killed = campaign_model::kill_count(profile, quest["id"].view(), target);
        const int64_t need = target["count"].whole();
        concept_layout::text(
            parent,
            worded("%s · %s / %s · %d / %d", ecology_model::data()["enemies"][enemy]["name"].text(enemy),
                   name_of_map(site[0]), rows::find(regions, "id", region)["name"].text(region), killed, need),
            POINTS, killed >= need ? FieldTheme::GREEN : FieldTheme::GOLD);
    }
}

void add_visits(Control& parent, const Value& profile, const Value& quest, const Value& stage) {
    const Value& its = profile["campaign"]["quests"][quest["id"].view()];
    for (const Value& place : stage["visits"].items()) {
        // Only a visit at or after the acceptance counts. Accepted at 100, a visit at 90 leaves
        // the goal open and one at 120 meets it. A place never visited reads as -1, and a quest
        // without a numeric acceptance time has no visit fulfilled.
        const bool been = its["accepted_at"].is_number() &&
                          profile["campaign"]["visits"][place.view()].real(-1) >= its["accepted_at"].real();
        concept_layout::text(
            parent, (been ? "Посещено: " : "Посетить после принятия: ") + campaign_model::place_name(place.view()),
            POINTS, been ? FieldTheme::GREEN : FieldTheme::MUTED);
    }
}

void add_boss(Control& parent, const Value& profile, const std::string& boss) {
    // A boss is a flag and not a counter, hence the fixed 0 / 1 or 1 / 1.
    const bool beaten = profile["campaign"]["bosses"][boss].boolean();
    const std::string name = adventure_model::rules()["enemies"][boss]["name"].text(boss);
    concept_layout::text(parent, worded("Победить: %s · %d / 1", name, beaten ? 1 : 0), POINTS,
                         beaten ? FieldTheme::GREEN : FieldTheme::GOLD);
}

Colour rarity_of(const Value& definition) {
    // A definition without a rarity is taken as common, and a colour that can't be read falls back
    // to the plain text colour.
    return Colour::from_hex(item_catalog::rarity(definition["rarity"].text("common"))["color"].text(),
                            FieldTheme::TEXT);
}

void add_fragments(Control& parent, const Value& profile, const Value& quest) {
    const bool done = campaign_model::done(profile, quest["id"].view());
    // Fragments belong to locks, not to quests, so all locks are searched for those that name this
    // quest. A quest may give several, or none, and then nothing is added.
    for (const Entry& lock : campaign_model::data()["locks"].entries())
        for (const Value& fragment : lock.value["fragments"].items()) {
            if (fragment["quest"] != quest["id"])
                continue;
            const std::string title = lock.value["fragment_title"].text();
            // The digits and the note are revealed only once the quest is done; before that the
            // line just says that two digits are to be had.
            concept_layout::text(parent, worded("%s · %s", title, done ? fragment["digits"].text() : "две цифры"),
                                 POINTS, done ? FieldTheme::GOLD : FieldTheme::MUTED);
            if (done)
                concept_layout::text(parent, fragment["note"].text(), POINTS);
        }
}

void add_pet(Control& parent, const Value& pet) {
    auto* row = parent.add<Row>();
    row->set_gap(10);
    auto* picture = row->add(even_art(Picture::load(pet["texture"].text())));
    picture->set_least(110, 90);
    auto* texts = row->add<Column>();
    texts->set_gap(2);
    texts->set_align(Fill::center);
    texts->set_stretch(1);
    const Colour colour = rarity_of(pet);
    concept_layout::text(*texts, worded("СПУТНИК · %s · ур. %d", pet["name"].text(), pet["level"].whole()), POINTS,
                         colour);
    concept_layout::text(*texts,
                         worded("Находка: %d%% · урон %d–%d", pet["find_chance"].whole(), pet["damage_min"].whole(),
                                pet["damage_max"].whole()),
                         POINTS, colour);
}

}

// Gathers candidate sites in order of preference: where items are found, where enemies are killed,
// what is visited, and last the map of the stage's person. The first with an existing picture
// wins; with none, an empty Picture is returned.
Picture quest_detail::view(const Value& profile, const Value& quest) {
    const Value& stage = stage_of(profile, quest);
    std::vector<std::string> sites;
    for (const Entry& site : stage["find_at"].entries())
        sites.push_back(site.key.text());
    for (const Value& target : stage["kills"].items())
        sites.push_back(target["site"].text());
    for (const Value& place : stage["visits"].items())
        sites.push_back(place.text());
    sites.push_back(campaign_model::data()["npcs"][stage["npc"].view()]["map"].text());
    for (const std::string& site : sites) {
        // Only the part before the slash names the file: "a/b" looks for a.png. Without a slash,
        // find gives npos and the whole site is used.
        const std::string path = "Data/Art/Retro/loading/" + site.substr(0, site.find('/')) + ".png";
        if (Picture::exists(path))
            return Picture::load(path);
    }
    return {};
}

// The level line is written in every case; each earlier quest that isn't done adds a line of its
// own.
std::string quest_detail::reason(const Value& profile, const Value& quest) {
    std::string text = worded("Требуется уровень %d.", quest["level"].whole());
    for (const Value& id : quest["previous"].items())
        if (!campaign_model::done(profile, id.view()))
            text += "\nСначала: " + campaign_model::quest(id.view())["name"].text(id.view());
    return text;
}

void quest_detail::add_story(Control& parent, const Value& profile, const Value& quest, bool on_paper) {
    const Value& stage = stage_of(profile, quest);
    const int64_t index = campaign_model::display_stage(profile, quest["id"].view());
    const int64_t level = quest["level"].whole();
    // The stage may state its own number and the quest its own total; otherwise they come from the
    // list, so index 0 of 3 stages reads 1 / 3.
    const std::string count = worded("ЭТАП %d / %d", stage["step_no"].whole(index + 1),
                                     quest["step_total"].whole(static_cast<int64_t>(quest["stages"].size())));
    const std::string story =
        campaign_model::state(profile, quest["id"].view()) == "locked"
            ? worded(
                  "Ты пока недостаточно опытен для этого дела. Наберись опыта и возвращайся, когда достигнешь %d-го "
                  "уровня.",
                  level)
            : stage["text"].text();
    // Both labels go into the holder: the parent itself, or a column within the parchment panel.
    Control* holder = &parent;
    if (on_paper) {
        auto* paper = parent.add<Panel>();
        paper->set_style(std::make_shared<parchment_style>(18));
        holder = paper->add<Column>();
        static_cast<Column*>(holder)->set_gap(4);
    }
    soft_label* step = concept_layout::text(*holder, count, POINTS, FieldTheme::MUTED);
    soft_label* told = concept_layout::text(*holder, story, on_paper ? POINTS : 24);
    // Named before the early return, so the label can be found by this name on paper and off it.
    told->set_name("QuestStory");
    if (!on_paper)
        return;
    // Light text with a shadow doesn't suit parchment, so both lines get dark colours and lose the
    // shadow.
    for (soft_label* line : {step, told}) {
        line->override("font_color", line == step ? rgb(0x6b5a3c) : INK);
        line->set_shadow_strength(0);
    }
}

void quest_detail::add_goals(Control& parent, const Value& profile, const Value& quest) {
    const Value& stage = stage_of(profile, quest);
    const Value& npc = campaign_model::data()["npcs"][stage["npc"].view()];
    concept_layout::text(
        parent, "Собеседник: " + npc["name"].text(stage["npc"].view()) + " · " + name_of_map(npc["map"].view()), POINTS,
        FieldTheme::MUTED);
    if (stage.has("radio_repairs")) {
        const int64_t have = campaign_model::radio_count(profile, stage), need = stage["radio_repairs"].whole();
        concept_layout::text(parent, worded("Вышки восстановлены · %d / %d", have, need), POINTS,
                             have >= need ? FieldTheme::GREEN : FieldTheme::GOLD);
    }
    add_items(parent, profile, quest, stage);
    add_kills(parent, profile, quest, stage);
    add_visits(parent, profile, quest, stage);
    // A stage without a boss reads as empty text and gets no line.
    if (!stage["boss"].view().empty())
        add_boss(parent, profile, stage["boss"].text());
}

void quest_detail::add_reward(Control& parent, const Value& profile, const Value& quest) {
    const std::string id = quest["id"].text();
    // While a quest with several endings is unfinished, its rubles and items aren't settled. Only
    // the experience, which doesn't depend on the ending, is then promised.
    const bool done = campaign_model::done(profile, id), open = quest.has("endings") && !done;
    // For a finished quest the prize follows the ending recorded in the profile, so the page shows
    // what that outcome gives.
    const Value prize =
        campaign_model::prize(quest, done ? profile["campaign"]["quests"][id]["ending"].text() : std::string());
    // A pending reward takes precedence over both other wordings, but replaces this line only; the
    // rows below are still added.
    const std::string line =
        quest["reward_pending"].boolean() ? "Продолжение истории машины и награда появятся позже."
        : open                            ? worded("НАГРАДА · %d опыта · рубли и вещи зависят от исхода", quest["xp"].whole())
               : worded("НАГРАДА · %d опыта · %d ₽", quest["xp"].whole(), prize["rubles"].whole());
    concept_layout::text(parent, line, POINTS, FieldTheme::GOLD);
    if (!open)
        for (const auto& [item, count] : prize["rewards"].entries()) {
            const Value& definition = item_catalog::peek(item.view());
            add_thing(parent, item.text(),
                      worded("%s ×%d · ур. %d", definition["name"].text(item.view()), count.whole(),
                             definition["required_level"].whole(1)),
                      rarity_of(definition));
        }
    add_fragments(parent, profile, quest);
    if (quest.has("reward_pet"))
        add_pet(parent, pet_model::definition(quest["reward_pet"].view()));
    for (const Value& letter : quest["reward_mail"].items()) {
        // Letters without money show the subject alone, rather than a sum of 0 ₽.
        const int64_t rubles = letter["rubles"].whole();
        concept_layout::text(
            parent, worded("ПИСЬМО · %s%s", letter["subject"].text(), rubles > 0 ? worded(" · %d ₽", rubles) : ""),
            POINTS);
    }
}
