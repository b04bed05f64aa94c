/*
 * Runs the page of one profession's bench. The player opens a tab and chooses a thing, and
 * `_refresh` derives the plan and its tools from profile, tab, choice and picked tools. `_work`
 * sends the request with a random mark and freezes the page through `_playing`. The result comes
 * inside a later profile, where `_hear_result` knows it by that mark and lets the stage play it.
 * The stage's signals then lead to `_tell_result` and `_end_play`, which frees the page. A refused
 * request frees it at once.
 */
#include "Systems/Crafting/landscape_bench.h"

#include <algorithm>
#include <utility>

#include "Data/Models/bench_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Systems/Crafting/bench_stage.h"
#include "Systems/Crafting/needed_materials.h"
#include "Systems/Crafting/tool_slot.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/cost_line.h"
#include "Systems/UI/item_grid.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

namespace {

constexpr double GAP = 8;
// Widths of stock, stage and plan.
constexpr double STOCK = 0.9, STAGE = 2.3, PLAN = 1;
constexpr double SLOT = 84, ON_PHONE = 64;
constexpr Colour FAILED = rgb(0xe08a6c);
constexpr const char* DUST_ICON = "Data/Art/Retro/icons/vovoz_dust.png";

std::string name_of(std::string_view item) {
    return item_catalog::peek(item)["name"].text(std::string(item));
}

Picture art_of(const Value& item) {
    return item_icon::texture_for(item_catalog::definition_of(item));
}

std::string picture_path(const std::string& profession, const char* part) {
    return "Data/Art/Professions/Bench/" + profession + "/" + part + ".png";
}

}

landscape_bench::landscape_bench(std::string profession) : _profession(std::move(profession)) {
    set_name("LandscapeBench");
}

// Making it ----------------------------------------------------------------------------------------------------------

void landscape_bench::assemble() {
    // What was decided before the player came isn't played again.
    _seen_result = profile["workshop"]["last_bench"]["id"].whole(-1);
    _tab = bench_stock::tabs(_profession).front();
    auto* whole = add<Column>();
    whole->set_gap(GAP);
    _add_heading(*whole);
    auto* row = whole->add<Row>();
    row->set_gap(GAP);
    row->set_stretch(1, 1);
    _add_stock(*row);
    _add_stage(*row);
    _add_plan(*row);
    _status = concept_layout::note(*whole, "", 20, FAILED);
    // Last, because it writes into the stock, the slots, the plan and the status line built above.
    _open(*_tab);
}

void landscape_bench::_add_heading(Control& parent) {
    auto* plate = parent.add<Panel>();
    plate->set_style(header_material(6));
    auto* row = plate->add<Row>();
    _back = concept_layout::button(*row, "← К ПРОФЕССИИ", [this] { closed.emit(); });
    _back->set_name("CloseBench");
    auto* title = row->add(label(text::upper(bench_model::rules(_profession)["title"].text("Станок")), 30, GOLD));
    title->set_most_lines(1);
    title->set_stretch(1);
    // Dust belongs to benches that cut. Elsewhere `_dust` and `_dust_icon` are not made, which is
    // why their readers test them first.
    if (!bench_model::rules(_profession).has("cut"))
        return;
    auto* icon_of_dust = row->add<Art>(Picture::exists(DUST_ICON) ? Picture::load(DUST_ICON) : icon("craft"));
    icon_of_dust->set_least(36, 36);
    icon_of_dust->set_hard(true);
    _dust_icon = icon_of_dust;
    _dust = row->add<Margin>(Sides{0, 0, 16, 0})->add(label("", 24));
}

void landscape_bench::_add_stock(Control& parent) {
    Column* column = concept_layout::panel(parent, STOCK);
    column->set_gap(8);
    // The buttons must keep the order of `bench_stock::tabs`, for `_open` matches them by index.
    // The captured `tab` points into a fixed table, so it outlives this vector.
    for (const bench_stock::Tab* tab : bench_stock::tabs(_profession)) {
        const std::string caption = *tab->caption ? tab->caption : text::upper(_upgrade_name());
        _tabs.push_back(concept_layout::button(*column, caption, [this, tab] {
            if (!_playing)
                _open(*tab);
        }));
        _tabs.back()->set_name("Stock_" + std::string(tab->id));
        _tabs.back()->override("most_width", 0.0);
    }
    _nothing = concept_layout::text(*column, "", 20, MUTED);
    _stock = concept_layout::hinted_scroll(*column)->add<item_grid>(safe_layout::phone() ? 2 : 3, 40);
    // Reads `_tab` when it is called, so the captions follow the opened tab.
    _stock->caption = [this](const Value& entry) { return bench_stock::caption(*_tab, entry); };
    _stock->chosen.connect(this, [this](const Value& entry) {
        if (!_playing)
            _choose(entry);
    });
}

void landscape_bench::_add_stage(Control& parent) {
    auto* column = parent.add<Column>();
    column->set_gap(GAP);
    column->set_stretch(STAGE);
    auto* frame = column->add<Panel>();
    frame->set_style(kit_box("panel_inset", 6));
    frame->set_stretch(1, 1);
    _stage = frame->add<bench_stage>(picture_path(_profession, "backdrop"), picture_path(_profession, "disc"),
                                     bench_model::rules(_profession)["stage"]);
    _stage->set_least(300, 180);
    // The words come with the reveal; the page is freed when the stage has finished.
    _stage->revealed.connect(this, &landscape_bench::_tell_result);
    _stage->finished.connect(this, &landscape_bench::_end_play);
    auto* tools = column->add<Row>();
    tools->set_gap(GAP);
    for (const Value& tool : bench_model::rules(_profession)["tools"].items()) {
        auto* slot = tools->add<tool_slot>(tool["id"].text(), tool["name"].text());
        slot->set_least(0, safe_layout::phone() ? ON_PHONE : SLOT);
        slot->pressed.connect(this, [this, slot] { _pick_next(slot->kind()); });
        _slots.push_back(slot);
    }
}

void landscape_bench::_add_plan(Control& parent) {
    Column* column = concept_layout::panel(parent, PLAN);
    _facts = concept_layout::hinted_scroll(*column);
    auto* facts = _facts->add<Column>();
    facts->set_gap(6);
    _piece = concept_layout::text(*facts, "", 24, GOLD);
    _chance = concept_layout::text(*facts, "", 24, GREEN);
    _offer = concept_layout::text(*facts, "", 20);
    _cost = facts->add<cost_line>(cost_line::BENCH);
    _risk = concept_layout::text(*facts, "", 20, MUTED);
    _outcome = concept_layout::text(*facts, "", 24, MUTED);
    _button = concept_layout::button(*column, "", [this] { _press(); });
    _button->set_name("BenchWork");
    _button->override("most_width", 0.0);
    _button->set_least(0, 60);
    primary(*_button);
}

// What lies on the bench ---------------------------------------------------------------------------------------------

std::string landscape_bench::_upgrade_name() const {
    return bench_model::rules(_profession)["upgrade"]["name"].text("Улучшение");
}

void landscape_bench::_open(const bench_stock::Tab& tab) {
    _tab = &tab;
    // A choice and hand-picked tools belong to one tab, so the next begins without them, and the
    // plan is made anew with nothing chosen.
    _chosen.clear();
    _picked = Value::record();
    const auto tabs = bench_stock::tabs(_profession);
    for (size_t i = 0; i < _tabs.size(); i++)
        selection(*_tabs[i], tabs[i] == _tab);
    _show_stock();
    _refresh();
}

void landscape_bench::_choose(const Value& entry) {
    // Recipes are known by their id, things by `instance_id`: an entry `recipe:ring` with the
    // recipe `ring` gives `ring`. `_show_stock` finds the entry again by the same expression, so
    // the two must agree.
    _chosen = entry["recipe"].text(entry["instance_id"].text());
    _picked = Value::record();
    _outcome->set_text("");
    // A recipe's mark is its level, which must not show as stars.
    _stage->set_piece(art_of(entry), entry.has("recipe") ? 0 : entry["mark"].whole());
    _stock->mark(entry["instance_id"].text());
    _refresh();
}

void landscape_bench::_show_stock() {
    const Value entries = bench_stock::entries(profile, _profession, *_tab);
    _nothing->set_text(entries.empty() ? _tab->nothing : "");
    _nothing->set_visible(entries.empty());
    _stock->show_items(entries, 0);
    const Value* chosen = nullptr;
    for (const Value& entry : entries.items())
        if (entry["recipe"].text(entry["instance_id"].text()) == _chosen)
            chosen = &entry;
    // What was used up or has left the inventory is no longer chosen, and the next plan must not
    // be built on it.
    if (!chosen)
        _chosen.clear();
    _stock->mark(chosen ? (*chosen)["instance_id"].text() : "");
}

void landscape_bench::_pick_next(const std::string& kind) {
    if (_playing || !_plan["tools"].has(kind))
        return;
    std::vector<std::string> fitting;
    for (const Value& item : profile["inventory"].items())
        if (bench_model::fits(item, _profession, kind, _plan["tools"][kind].whole()))
            fitting.push_back(item["instance_id"].text());
    if (fitting.size() < 2)
        return;
    const auto now = std::ranges::find(fitting, _tools[kind]["instance_id"].text());
    // Goes round: of a, b and c, b is followed by c, and c by a. If the present tool isn't among
    // them, a is taken.
    _picked.set(kind, now == fitting.end() || now + 1 == fitting.end() ? fitting.front() : *(now + 1));
    _refresh();
}

// What is told about it ----------------------------------------------------------------------------------------------

void landscape_bench::_refresh() {
    // What is being worked at stays as it was until the result was seen.
    if (!_playing) {
        // The plan first, since the tools are sought for it. The dust count waits for the end of
        // the play as well, or it would betray the result before the stage shows it.
        _plan = bench_model::plan(profile, _profession, _tab->mode, _chosen);
        _tools = bench_model::tools(profile, _profession, _plan, _picked);
        if (_dust)
            _dust->set_text(worded("Пыльца: %d", profile["dust"].whole()));
    }
    for (tool_slot* slot : _slots)
        slot->show(_plan["tools"][slot->kind()].whole(), _tools[slot->kind()]);
    _tell_plan();

    std::string problems;
    for (const auto& objection : bench_model::objections(profile, _profession, _plan, _tools))
        problems += (problems.empty() ? "" : " · ") + objection.text;
    // Fewer tools than the plan names: something is missing, and the hint says how to come by it.
    if (_tools.size() < _plan["tools"].size())
        problems += ". Инструменты продаёт учитель, сломанные можно починить.";
    // An objection keeps the button off, so `problems` has to be complete by here. The sentence
    // about the profession, set below, changes only what is read.
    const bool possible = !_plan.empty() && problems.empty() && !_playing;
    _button->set_text(_tab->mode == std::string_view("upgrade")
                          ? bench_model::rules(_profession)["upgrade"]["verb"].text(_tab->button)
                          : _tab->button);
    offer(*_button, possible);
    _stock->set_open(!_playing);
    _back->set_enabled(!_playing);
    // While a request runs or a result plays, the status keeps what it says; `set_busy` and
    // `_end_play` refresh it afterwards.
    if (busy() || _playing)
        return;
    if (profession_model::active(profile, _profession).empty())
        problems = worded("Станок доступен изучившим профессию «%s».",
                          profession_model::definition(_profession)["name"].text(_profession));
    _status->set_text(problems);
}

void landscape_bench::_tell_plan() {
    const bool empty = _plan.empty();
    _piece->set_text(_piece_line());
    const double chance = bench_model::chance(profile, _profession, _plan, _tools);
    _chance->set_text(chance > 0 ? worded("Шанс удачи: %d%%", rounded(100 * chance)) : "");
    _chance->set_visible(chance > 0);
    _offer->set_text(empty ? "" : _terms());
    _offer->set_visible(!_offer->text().empty());
    _cost->show(profile, _plan["materials"].is_record() ? _plan["materials"] : Value::record());
    _cost->set_visible(!_plan["materials"].empty());
    _risk->set_text(_plan["talents"].empty() ? "" : _tab->failure);
}

std::string landscape_bench::_piece_line() const {
    const std::string_view mode = _tab->mode;
    const Value& rules = bench_model::rules(_profession);
    const std::string name = name_of(_plan["product"].view()), upgrade = text::lower(_upgrade_name());
    if (_plan.empty())
        return mode == "upgrade"
                   ? worded("Положите на станок вещь — %s: %s.", upgrade, rules["upgrade"]["effect"].text())
                   : _tab->prompt;
    if (mode == "make") {
        const int64_t count = _plan["count"].whole(1);
        // Three of a thing by a recipe of level 2 add ` ×3 · рецепт 2 ур.` to its name; for a
        // single one the count is left out.
        return name + (count > 1 ? worded(" ×%d", count) : "") +
               worded(" · рецепт\u00A0%d\u00A0ур.", _plan["level"].whole());
    }
    if (mode == "cut")
        return name_of(_plan["shard"].view());
    if (mode == "facet")
        return name + worded(" · огранка %d\u00A0из\u00A0%d", _plan["facets"].whole(), rules["max_facets"].whole());
    return name + worded(" · %s +%d\u00A0из\u00A0%d", upgrade, _plan["step"].whole(), rules["upgrade"]["max"].whole());
}

// What comes of it, or what it takes beside materials.
std::string landscape_bench::_terms() const {
    const std::string_view mode = _tab->mode;
    // Nothing more can be done with it.
    if (_plan["talents"].empty())
        return "";
    if (mode == "cut")
        return worded("Выход: %s и %d–%d пыльцы", name_of(_plan["product"].view()), _plan["dust"][0].whole(),
                      _plan["dust"][1].whole());
    if (mode == "facet")
        return worded("Пыльца: %d из %d", _plan["cost"].whole(), profile["dust"].whole());
    // `step` is how many are done, so the offer names the next: where the piece line says `+2`,
    // this one says `Шаг +3`.
    if (mode == "upgrade")
        return worded("Шаг +%d: %s", _plan["step"].whole() + 1,
                      bench_model::rules(_profession)["upgrade"]["effect"].text());
    return "";
}

// The work -----------------------------------------------------------------------------------------------------------

void landscape_bench::_press() {
    Value spent = _plan["materials"];
    // One shard goes into the work beside the materials, so it counts among what is spent.
    if (_plan.has("shard"))
        spent.set(_plan["shard"].view(), 1);
    if (!_plan.empty() && !_playing && !busy())
        spend_or_ask(*this, profile, spent, "Начать работу?", [this] { _work(); });
}

void landscape_bench::_work() {
    // Asked again, because this runs from a callback: the plan may have emptied or other work
    // begun since the press.
    if (_plan.empty() || _playing || busy())
        return;
    // By this mark the result is told from older and foreign ones.
    _request = random_hex(8);
    Value payload = Value::record({{"request", _request}});
    payload.set(_tab->mode == std::string_view("make") ? "recipe" : "instance_id", _chosen);
    if (_tab->mode == std::string_view("upgrade"))
        payload.set("profession", _profession);
    for (const Entry& tool : _tools.entries())
        payload.set("tool_" + std::string(tool.name()), tool.value["instance_id"]);
    // Before `_refresh`, which then keeps plan, tools and dust as they are and switches off the
    // button, the stock and the way back.
    _playing = true;
    _outcome->set_text("");
    _status->set_text("");
    _stage->start_work();
    _refresh();
    // Last, so that an answer finds the page already playing, however soon it comes.
    action_requested.emit(_tab->action, payload);
}

void landscape_bench::request_ended(const std::string& action, int number, const request_failure* refusal) {
    device_page::request_ended(action, number, refusal);
    // Nothing more is done on success: what came of the work arrives with the profile.
    if (!refusal || !_playing)
        return;
    _stage->stop();
    _playing = false;
    // The work may have been done although the request failed. The mark is kept here, so that a
    // late result can still be told.
    _lost_request = std::exchange(_request, "");
    _refresh();
}

void landscape_bench::_hear_result() {
    const Value result = profile["workshop"]["last_bench"];
    if (!result.is_record() || result["id"].whole() == _seen_result)
        return;
    // Noted before the marks are compared, so that the same result in the next profile isn't
    // played twice. One with a foreign mark is passed over for good.
    _seen_result = result["id"].whole();
    if (!_request.empty() && result["request"].view() == _request)
        return _play(result);
    // Too late for a play, but the player wants to know.
    if (!_lost_request.empty() && result["request"].view() == _lost_request) {
        // Told in words at once, for the stage was stopped and no reveal will call `_tell_result`.
        _result = result;
        _tell_result();
    }
}

void landscape_bench::_play(const Value& result) {
    _result = result;
    // `step` gives the stars where the result has one, else `facets`: an improvement to step 3
    // shows 3. A failure hands over an empty picture, and without a dust icon the target is a
    // default point.
    const bool ok = result["ok"].boolean();
    _stage->reveal(ok, ok ? item_icon::texture_for(item_catalog::peek(result["product"].view())) : Picture(),
                   result["step"].whole(result["facets"].whole()), result["dust"].whole(),
                   _dust_icon ? _dust_icon->window_area().center() : Point());
}

// Only now: words would tell before the bench does.
void landscape_bench::_tell_result() {
    const Value& result = _result;
    const bool ok = result["ok"].boolean();
    const int64_t dust = result["dust"].whole();
    const std::string_view kind = result["kind"].view();
    std::string wear;
    // One part for each worn tool, by its name in the rules or else by its id, joined as in `a −2%
    // · b −1%`.
    for (const auto& [tool, lost] : result["wear"].entries()) {
        const Value& row = rows::find(bench_model::rules(_profession)["tools"], "id", tool);
        wear += (wear.empty() ? "" : " · ") +
                worded("%s −%s%%", text::lower(row["name"].text(tool.text())), plain(lost.real()));
    }
    std::string told = "Неудача.";
    if (ok) {
        told = "Удача! " + item_catalog::peek(result["product"].view())["name"].text();
        if (kind == "facet")
            told += worded(" · огранка %d", result["facets"].whole());
        if (const int64_t count = result["count"].whole(1); count > 1)
            told += worded(" ×%d", count);
        if (kind == "upgrade")
            told += worded(" · %s +%d", text::lower(_upgrade_name()), result["step"].whole());
        if (dust > 0)
            told += worded("\n+%d пыльцы", dust);
        // A product that found no room is listed in `pending`, so a success has to say why the
        // inventory lacks it.
        if (!rows::find(profile["workshop"]["pending"], "id", result["product"]).is_null())
            told += "\nВ рюкзаке нет места: освободите, и вещь придёт сама.";
    }
    _outcome->set_text(told + worded("\nОпыт +%d", result["xp"].whole()) + (wear.empty() ? "" : " · износ: " + wear));
    _outcome->override("font_color", ok ? GREEN : FAILED);
    // The outcome stands last in a scrolled column and could lie out of sight.
    _facts->show(_outcome);
}

// After a success the chosen thing may be gone from the inventory. Then the choice passes to an
// item with the product's definition and the same number of facets, and among several to the last.
// For recipes `_chosen` is no `instance_id`, so they are left out of this.
void landscape_bench::_end_play() {
    // Before `_refresh`, which makes a new plan only when nothing plays.
    _playing = false;
    _request.clear();
    // The piece became another one: the player goes on with that.
    if (_tab->mode != std::string_view("make") && _result["ok"].boolean() &&
        rows::find(profile["inventory"], "instance_id", _chosen).is_null())
        for (const Value& item : profile["inventory"].items())
            if (item["definition_id"] == _result["product"] && item["facets"].whole(1) == _result["facets"].whole(1))
                _chosen = item["instance_id"].text();
    // Catches up with the inventory, which wasn't shown anew during the play, and drops a choice
    // that this tab doesn't have.
    _show_stock();
    _refresh();
}

void landscape_bench::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    // Until the stage is built there is nothing on the page to fill.
    if (!_stage)
        return;
    // Runs whichever fields changed, and after the base class, since it reads the result from
    // `profile`.
    _hear_result();
    if (changed("inventory") || changed("professions") || changed("dust") || changed("travel")) {
        // While a result is played, its piece stays chosen.
        if (!_playing)
            _show_stock();
        _refresh();
    }
}

void landscape_bench::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    // Brings back the status line, which `_refresh` leaves alone while busy.
    if (_stage)
        _refresh();
}
