#include "Systems/Crafting/profession_page.h"

#include "Data/Models/bench_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Systems/Crafting/needed_materials.h"
#include "Systems/Crafting/profession_sign.h"
#include "Systems/Crafting/recipe_line.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/detail_dialog.h"
#include "Systems/UI/pixel_art.h"

using namespace FieldTheme;

namespace {

constexpr double WORK = 1.8;
constexpr double SIGN = 72, TALENT = 56;
constexpr Size QUESTION{460, 340};

}

void profession_page::assemble() {
    auto* row = add<Row>();
    row->set_gap(8);
    Column* left = concept_layout::panel(*row, WORK);
    _add_head(*left);
    _add_recipes(*left);
    _add_talents(*concept_layout::panel(*row));
    _show();
    set_updating(true);
}

void profession_page::_add_head(Control& parent) {
    auto* row = parent.add<Row>();
    row->add(profession_sign(_profession, SIGN));
    auto* texts = row->add<Column>();
    texts->set_gap(6);
    texts->set_stretch(1);
    texts->set_align(Fill::center);
    _level = texts->add(label("", 30, GOLD));
    _level->set_wrapped(true);
    _experience = texts->add<Progress>();
    _experience->set_least(0, 15);
    _experience->override("background", meter_track(rgb(0x161814)));
    _experience->override("fill", box(GOLD, rgb(0, 0), 0, 0));
    if (!bench_model::rules(_profession).empty()) {
        auto* bench = concept_layout::button(*row, "СТАНОК", [this] { bench_requested.emit(); });
        bench->set_name("OpenBench");
        bench->set_fill(Fill::whole, Fill::center);
        bench->set_least(150, 60);
        primary(*bench);
    }
    auto* leave = concept_layout::button(*row, "Отказаться", [this] { _ask_to_abandon(); });
    leave->set_name("Abandon");
    leave->set_capitals(true);
    leave->set_fill(Fill::whole, Fill::center);
}

void profession_page::_add_recipes(Control& parent) {
    auto* list = concept_layout::hinted_scroll(parent)->add<Column>();
    list->set_gap(6);
    const auto add_line = [this, list](const Value& recipe, const Value& variant) {
        auto* line = list->add<recipe_line>(recipe, variant);
        const std::string id = variant["id"].text();
        line->pressed.connect(this, [this, id] { _press(id); });
        _recipes.push_back(line);
    };
    for (const Value& recipe : profession_model::recipes_of(_profession).items()) {
        if (recipe["variants"].empty()) {
            add_line(recipe, recipe);
            continue;
        }
        auto* heading = list->add(label("", 24));
        heading->set_wrapped(true);
        _headings.emplace_back(recipe, heading);
        for (const Value& variant : recipe["variants"].items())
            add_line(recipe, variant);
    }
    _status = concept_layout::text(parent, "", 20, GREEN);
    concept_layout::say(*_status, "");
}

void profession_page::_add_talents(Control& parent) {
    _points = concept_layout::text(parent, "", 24, GOLD);
    auto* list = concept_layout::hinted_scroll(parent)->add<Column>();
    list->set_gap(8);
    for (const Value& talent : profession_model::definition(_profession)["talents"].items()) {
        const std::string id = talent["id"].text();
        auto* tile = list->add<Panel>();
        tile->set_style(header_material(10));
        auto* row = tile->add<Row>();
        row->set_gap(10);
        auto* sign = row->add(even_art(Picture::load(talent["icon"].text())));
        sign->set_least(TALENT, TALENT);
        sign->set_fill(Fill::start, Fill::start);
        auto* texts = row->add<Column>();
        texts->set_gap(2);
        texts->set_stretch(1);
        soft_label* caption = concept_layout::text(*texts, "", 24);
        concept_layout::text(*texts, talent["description"].text(), 20, MUTED);
        auto* more = concept_layout::button(*row, "+", [this, id] {
            if (!busy())
                action_requested.emit("profession_talent",
                                      Value::record({{"profession", _profession}, {"talent", id}}));
        });
        more->set_name("Talent_" + id);
        more->set_fill(Fill::end, Fill::center);
        _talents.push_back({talent, caption, more});
    }
}

void profession_page::_show() {
    const Value row = profession_model::active(profile, _profession);
    const int64_t level = row["level"].whole(1), points = profession_model::talent_points(row);
    _level->set_text(worded("%s · %s · ур. %d / %d",
                            profession_model::definition(_profession)["name"].text(_profession),
                            profession_model::rank(row)["name"].text(), level, profession_model::cap(row)));
    _experience->set_range(0, static_cast<double>(profession_model::xp_to_next(level)));
    _experience->set_value(row["xp"].real());
    _experience->redraw();
    for (recipe_line* recipe : _recipes)
        recipe->show(profile, row);
    for (const auto& [recipe, heading] : _headings) {
        const bool known = row["recipes"].contains(recipe["id"]);
        heading->set_text(recipe["name"].text(recipe["id"].text()) +
                          (known ? ""
                                 : worded(" · у учителя: %d ₽, ур. %d", recipe["price"].whole(),
                                          recipe["level"].whole())));
        heading->override("font_color",
                          known ? profession_model::color(row, recipe["level"].whole()) : chrome_palette::color(MUTED));
    }
    _points->set_text(worded("ТАЛАНТЫ · свободных очков: %d", points));
    for (const Talent& talent : _talents) {
        const int64_t taken = row["talents"][talent.definition["id"].view()].whole(),
                      ranks = talent.definition["ranks"].whole(), least = talent.definition["level"].whole();
        talent.caption->set_text(worded("%s · %d/%d", talent.definition["name"].text(), taken, ranks) +
                                 (level < least ? worded(" · с %d ур.", least) : ""));
        offer(*talent.more, points > 0 && taken < ranks && level >= least);
    }
    _job.follow(profile, profile["workshop"]["job"]);
    _refresh();
}

void profession_page::_refresh() {
    const double progress = _job.progress();
    for (recipe_line* recipe : _recipes)
        recipe->show_job(_job, progress, busy());
}

void profession_page::update(double) {
    _refresh();
    const Value pair = profession_model::recipe_of(_job.record()["recipe"].view());
    if (!busy() && pair[0]["profession"].view() == _profession && _job.take_due())
        action_requested.emit("craft_finish", Value::record({{"job_id", _job.record()["id"]}}));
}

void profession_page::_press(const std::string& recipe) {
    const bool gives_up = _job.cancellable() && _job.record()["recipe"].view() == recipe;
    if (busy() || (gives_up && _job.just_begun()))
        return;
    concept_layout::say(*_status, "");
    if (gives_up)
        return action_requested.emit("craft_cancel", Value::record({{"job_id", _job.record()["id"]}}));
    const Value variant = profession_model::recipe_of(recipe)[1];
    const std::string name = item_catalog::peek(variant["product"].view())["name"].text();
    spend_or_ask(*this, profile, variant["ingredients"], "Изготовить «" + name + "»?", [this, recipe] {
        if (!busy())
            action_requested.emit("craft_start", Value::record({{"recipe", recipe}}));
    });
}

void profession_page::_ask_to_abandon() {
    if (!_question) {
        _question = add<detail_dialog>();
        _question->set_name("AbandonDialog");
        _question->ok->set_text("Отказаться");
        _question->confirmed.connect(this, [this] {
            if (!busy())
                action_requested.emit("profession_abandon", Value::record({{"profession", _profession}}));
        });
    }
    _question->body->clear();
    concept_layout::text(*_question->body,
                         worded("Забыть профессию «%s»? Уровень, таланты и выученные рецепты пропадут, вещи "
                                "останутся. Изучить её снова можно у учителя.",
                                profession_model::definition(_profession)["name"].text(_profession)),
                         24);
    _question->popup("Отказ от профессии", QUESTION.y, QUESTION.x);
}

void profession_page::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (_level && (changed("professions") || changed("inventory") || changed("workshop")))
        _show();
}

void profession_page::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    if (_level)
        _refresh();
}

void profession_page::request_ended(const std::string& action, int number, const request_failure* refusal) {
    device_page::request_ended(action, number, refusal);
    if (!refusal && action == "craft_cancel")
        concept_layout::say(*_status, "Изготовление отменено. Материалы сохранены.");
}
