#include "Systems/Crafting/recipe_line.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Interface/range.h"
#include "Systems/Crafting/running_job.h"
#include "Systems/Landscape/presentation_icon.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/cost_line.h"
#include "Systems/UI/ui_theme.h"

using namespace FieldTheme;

namespace {

constexpr double PICTURE = 64, BUTTON = 60;

std::string title(const Value& recipe, const Value& variant) {
    const int64_t count = recipe["count"].whole(1);
    const std::string product = variant["product"].text();
    return item_catalog::peek(product)["name"].text(product) + (count > 1 ? worded(" ×%d", count) : "");
}

}

recipe_line::recipe_line(const Value& recipe, const Value& variant) : _recipe(recipe), _variant(variant) {
    const std::string id = variant["id"].text();
    set_name("Recipe_" + id);
    set_style(header_material(10));
    auto* row = add<Row>();
    row->set_gap(12);
    auto* picture = row->add<presentation_icon>(item_catalog::definition(variant["product"].text()));
    picture->set_least(PICTURE, PICTURE);
    picture->set_fill(Fill::start, Fill::center);
    auto* texts = row->add<Column>();
    texts->set_gap(0);
    texts->set_stretch(1);
    texts->set_align(Fill::center);
    _title = texts->add(label(title(recipe, variant), 30));
    _title->set_wrapped(true);
    _info = texts->add(label("", 20, MUTED));
    _info->set_wrapped(true);
    _cost = texts->add<cost_line>(cost_line::RECIPE);
    _progress = texts->add<Progress>();
    _progress->set_least(0, 6);
    _progress->override("background", meter_track(rgb(0x161814)));
    _progress->override("fill", box(GREEN, rgb(0, 0), 0, 0));
    _progress->set_visible(false);
    if (recipe.has("bench"))
        return;
    _button = row->add<soft_button>();
    _button->set_name("Craft_" + id);
    _button->set_least(BUTTON, BUTTON);
    _button->set_fill(Fill::end, Fill::center);
    _button->pressed.connect(this, [this] { pressed.emit(); });
}

void recipe_line::show(const Value& profile, const Value& row) {
    _known = row["recipes"].contains(_recipe["id"]);
    const int64_t level = _recipe["level"].whole();
    _title->override("font_color", _known ? profession_model::color(row, level) : chrome_palette::color(MUTED));
    _info->set_text(
        !_known ? worded("Рецепт у учителя: %d ₽, с %d уровня", _recipe["price"].whole(), level)
        : _recipe.has("bench")
            ? worded("Ур. %d · на станке", level)
            : worded("Ур. %d · %d с", level, rounded(profession_model::craft_seconds(profile, _recipe))));
    _cost->show(profile, _variant["ingredients"]);
    _enough = _cost->enough();
    if (_button)
        _button->set_visible(_known);
}

void recipe_line::show_job(const running_job& job, double progress, bool busy) {
    const bool own = job.record()["recipe"] == _variant["id"], cancel = own && job.cancellable();
    _progress->set_visible(own);
    if (own && progress != _progress->value()) {
        _progress->set_value(progress);
        _progress->redraw();
    }
    if (!_button)
        return;
    if (const std::string hint = cancel ? "Отменить" : "Создать"; hint != _button->tooltip()) {
        _button->set_tooltip(hint);
        _button->set_icon(icon(cancel ? "craft_cancel" : "craft"), 36);
    }
    _button->set_enabled(!busy && _known && (cancel || (!job.working() && _enough)));
}
