/*
 * Lists the known recipes, shows one of them in detail, and asks for craft jobs to be started,
 * cancelled and finished. _show() fills the page from the profile and hands the current job to
 * _job, which _refresh(), update() and _press() then read. Requests go out through
 * action_requested, and the page changes its rows and job only when a later profile brings the
 * result.
 */
#include "Systems/Crafting/landscape_craft.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/item_inspection.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Crafting/craft_row.h"
#include "Systems/Crafting/needed_materials.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/view_heading.h"
#include "Systems/UI/item_facts.h"
#include "Systems/UI/safe_layout.h"

namespace {

// The list's share of the width, the least width of the details, and the picture's height on a
// large screen and on a phone.
constexpr double LIST = 1.9, DETAILS = 370, PICTURE = 200, ON_PHONE = 120;
constexpr const char* HINT =
    "Нажмите кнопку рецепта: изготовление продолжится само. Отмена до завершения вернёт ресурсы без затрат.";

// Keeps the order of the workshop data, so the first known recipe there is the one selected by
// default.
Value known_recipes(const Value& profile) {
    Value known = Value::list();
    for (const Value& recipe : workshop_model::data()["recipes"].items())
        if (workshop_model::known(profile, recipe["id"].view()))
            known.add(recipe);
    return known;
}

}

void landscape_craft::assemble() {
    auto* whole = add<Column>();
    whole->set_gap(8);
    if (heading_visible)
        whole->add<view_heading>("МАСТЕРСКАЯ", "works");
    auto* row = whole->add<Row>();
    row->set_gap(8);
    row->set_stretch(1, 1);
    Column* list = concept_layout::panel(*row, LIST);
    list->add(FieldTheme::label("ИЗВЕСТНЫЕ РЕЦЕПТЫ", 24, FieldTheme::GOLD));
    _rows = concept_layout::hinted_scroll(*list)->add<ShownList>();
    _rows->set_gaps(0, 8);
    _add_details(*row);
    // _show() writes to the details and the status as well as the rows, so it comes after all of
    // them are built. Updates start last, because _refresh() needs _rows.
    _show();
    set_updating(true);
}

void landscape_craft::_add_details(Control& parent) {
    Column* column = concept_layout::panel(parent);
    // The least width goes on the panel around the column, since the column is only its content.
    static_cast<Control*>(column->parent())->set_least(DETAILS, 0);
    auto* details = concept_layout::hinted_scroll(*column)->add<Column>();
    _details = details;
    _name = concept_layout::text(*details, "", 30, FieldTheme::GOLD);
    _picture = details->add<Margin>();
    _facts = details->add<item_facts>();
    details->add(FieldTheme::label("ВРЕМЯ ИЗГОТОВЛЕНИЯ", 24, FieldTheme::MUTED));
    _time = concept_layout::text(*details, "", 24);
    concept_layout::text(*details, HINT, 20, FieldTheme::MUTED);
    // Outside the scroll and outside _details, so it stays in sight and _show_details() doesn't
    // hide it when there is no recipe.
    _status = concept_layout::text(*column, "", 24, FieldTheme::GREEN);
}

void landscape_craft::_show() {
    const Value known = known_recipes(profile);
    _rows->show(
        known, [](const Value& recipe) { return recipe["id"].text(); },
        [this](const Value& recipe) {
            auto row = make<craft_row>(recipe);
            const std::string id = recipe["id"].text();
            row->pressed.connect(this, [this, id] { _press(id); });
            // Asking only selects the recipe and scrolls its details back to the top; pressing is
            // what starts or cancels work.
            row->asked.connect(this, [this, id] {
                _selected = id;
                _details->above<Scroll>()->set_offset({});
                _show_details();
            });
            return row;
        },
        [this](craft_row& row, const Value&) { row.show_materials(profile); });
    // True on the first showing and when the selected recipe is no longer listed. With no known
    // recipes the selection finds nothing, and the details say so.
    if (!_rows->row(_selected)) {
        _selected = known[0]["id"].text();
        _show_details();
    }
    const bool waits = !profile["workshop"]["pending"].empty();
    concept_layout::say(*_status, waits ? "Освободите место в инвентаре: готовые предметы ожидают выдачи." : "");
    // The job must be current before _refresh() passes it to the rows.
    _job.follow(profile, profile["workshop"]["job"]);
    _refresh();
}

void landscape_craft::_show_details() {
    const Value& recipe = workshop_model::recipe(_selected);
    _picture->clear();
    // Without a recipe only the name label stays visible, to carry the message set below.
    for (Node* node : _details->children())
        node->set_visible(node == _name || !recipe.empty());
    if (recipe.empty())
        return _name->set_text("Рецептов пока нет");
    // The icon and the facts are made from an item instance, so one is built just for showing.
    const Value preview = item_catalog::make_instance(recipe["item_id"].view(), "recipe_preview");
    _name->set_text(item_catalog::definition_of(preview)["name"].text());
    _picture->add(concept_layout::icon(preview, {0, safe_layout::phone() ? ON_PHONE : PICTURE}));
    _facts->display(item_inspection::facts(preview));
    const int64_t experience = recipe["first_craft_xp"].whole();
    // A recipe without a required level counts as level 1: 30 seconds and no first experience give
    // "30 сек. · Уровень 1" and no second line.
    _time->set_text(worded("%d сек. · Уровень %d", recipe["seconds"].whole(), recipe["required_level"].whole(1)) +
                    (experience == 0 ? "" : worded("\nПервое изготовление: %d опыта", experience)));
}

void landscape_craft::_refresh() {
    const double progress = _job.progress();
    // The cast holds because _show() puts nothing but craft_row into this list.
    for (Node* row : _rows->children())
        static_cast<craft_row*>(row)->show_job(_job, progress, busy());
}

void landscape_craft::update(double) {
    _refresh();
    // take_due() is asked last, so it isn't called while the page is busy or for a job without
    // "auto".
    if (!busy() && _job.record()["auto"].boolean() && _job.take_due())
        action_requested.emit("craft_finish", Value::record({{"job_id", _job.record()["id"]}}));
}

void landscape_craft::_press(const std::string& recipe) {
    // One button does both: on the recipe being made it cancels, on another it starts.
    const bool gives_up = _job.cancellable() && _job.record()["recipe"].view() == recipe;
    // A second press right after the start is ignored, so a double tap doesn't cancel the job it
    // has just begun.
    if (busy() || (gives_up && _job.just_begun()))
        return;
    if (gives_up)
        return action_requested.emit("craft_cancel", Value::record({{"job_id", _job.record()["id"]}}));
    concept_layout::say(*_status, "");
    const Value& its = workshop_model::recipe(recipe);
    const std::string name = item_catalog::peek(its["item_id"].view())["name"].text();
    spend_or_ask(*this, profile, its["ingredients"], "Изготовить «" + name + "»?", [this, recipe] {
        // The player may have been asked in between, so busy() is tested again when the answer
        // comes.
        if (!busy())
            action_requested.emit("craft_start", Value::record({{"recipe", recipe}}));
    });
}

void landscape_craft::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    // Other changes in the profile don't rebuild the rows. Before assemble() there are no rows to
    // fill.
    if (_rows && (changed("workshop") || changed("inventory") || changed("level")))
        _show();
}

void landscape_craft::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    // Busy affects only the rows, so the details and the status needn't be filled again.
    if (_rows)
        _refresh();
}

void landscape_craft::request_ended(const std::string& action, int number, const request_failure* refusal) {
    device_page::request_ended(action, number, refusal);
    // Only a cancel gets a message of its own here; a refusal is left to the base page.
    if (!refusal && action == "craft_cancel")
        concept_layout::say(*_status, "Крафт отменён. Ресурсы сохранены.");
}
