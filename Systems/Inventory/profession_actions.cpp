#include "Systems/Inventory/profession_actions.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Data/Models/player_profile.h"
#include "Data/Models/profession_model.h"
#include "Data/Models/rows.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Platform/Interface/range.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/device_page.h"
#include "Systems/UI/detail_dialog.h"

namespace {

constexpr const char *ASSEMBLER = "assembler", *TECHNICIAN = "technician";

Value worn(const Value& profile) {
    Value ids = Value::list();
    for (const std::string_view slot : player_profile::EQUIPMENT_SLOTS)
        ids.add(profile["equipment"][slot]["instance_id"]);
    return ids;
}

int64_t kits(const Value& profile) {
    return workshop_model::count(profile, profession_model::data()["dismantle"]["toolkit"].view());
}

std::string name_of(std::string_view item) {
    return item_catalog::peek(item)["name"].text(item);
}

void add_part(Control& body, const std::string& id, const std::string& count) {
    auto* row = body.add<Row>();
    auto icon = make<item_icon>(item_catalog::definition(id), Value(), false);
    icon->set_least(40, 40);
    row->add(std::move(icon));
    concept_layout::text(*row, name_of(id) + " ×" + count);
}

}

profession_actions::profession_actions() {
    set_gap(6);
    set_visible(false);
}

void profession_actions::assemble() {
    _question = add<detail_dialog>();
    _question->set_name("DismantleDialog");
    // A tap takes nothing apart.
    _question->ok->pressed.cut_all();
    _question->ok->went_down.connect(this, [this] { _hold(true); });
    _question->ok->went_up.connect(this, [this] { _hold(false); });
    // Below the list, so that it is in sight however many parts there are.
    _bar = _question->heading->parent()->insert(2, make<Progress>());
    _bar->set_name("DismantleHold");
    _bar->set_least(0, 14);
}

void profession_actions::set_busy(bool busy) {
    _busy = busy;
    for (const Offer& offer : _offers)
        offer.button->set_enabled(offer.possible && !busy);
}

void profession_actions::show(const Value& profile, const std::string& instance) {
    _profile = profile;
    _instance = instance;
    const int64_t last = profile["workshop"]["last_dismantle"]["id"].whole();
    if (last > _seen) {
        if (_seen >= 0 && _waits)
            _show_result();
        _waits = false;
        _seen = last;
    }
    const Value item = rows::find(profile["inventory"], "instance_id", instance);
    const Value made_of = Value::list({item, profile["professions"], worn(profile), kits(profile)});
    if (made_of == _shown)
        return;
    _shown = made_of;
    for (const Offer& offer : _offers)
        offer.button->free_later();
    _offers.clear();
    if (!item.is_null()) {
        const Value definition = item_catalog::definition_of(item);
        _offer_stones(item, definition);
        _offer_dismantling(item, definition);
        _offer_repair(item, definition);
    }
    set_visible(!_offers.empty());
}

void profession_actions::_add(std::string caption, bool possible, std::function<void()> press) {
    auto* button = concept_layout::button(*this, std::move(caption), std::move(press));
    button->override("most_width", 0.0);
    button->set_wrapped(true);
    button->set_least(0, 50);
    button->set_enabled(possible && !_busy);
    _offers.push_back({button, possible});
}

void profession_actions::_offer_stones(const Value& item, const Value& definition) {
    const Value assembler = profession_model::active(_profile, ASSEMBLER);
    if (assembler.empty())
        return;
    const Value& cells = item["cells"];
    const double reach = assembler["level"].real() + profession_model::bonus(_profile, ASSEMBLER, "cell_level");
    if (profession_model::sockets(definition) > static_cast<int64_t>(cells.size()))
        for (const Value& stone : _profile["inventory"].items()) {
            const Value& its = item_catalog::definition_of(stone);
            if (!its.has("cell"))
                continue;
            const int64_t need =
                profession_model::data()["cell_levels"][std::to_string(its["cell"]["tier"].whole())].whole(1);
            const std::string missing = reach < static_cast<double>(need)  ? worded(" · сборщик %d ур.", need)
                                        : item["condition"].real(100) <= 0 ? " · сначала почините"
                                                                           : "";
            _add("Вставить: " + its["name"].text() + missing, missing.empty(), [this, id = stone["instance_id"]] {
                _ask("socket_insert", Value::record({{"instance_id", _instance}, {"cell", id}}));
            });
        }
    for (size_t i = 0; i < cells.size(); i++)
        _add("Извлечь: " + name_of(cells[i].view()), true, [this, i] {
            _ask("socket_remove", Value::record({{"instance_id", _instance}, {"index", std::to_string(i)}}));
        });
}

void profession_actions::_offer_dismantling(const Value& item, const Value& definition) {
    if (profession_model::dismantle_category(definition).empty())
        return;
    const bool free = profession_model::dismantle_free(_profile);
    const char* reason = !profession_model::salvageable(_profile, item) ? "из этой вещи нечего извлечь"
                         : worn(_profile).contains(item["instance_id"]) ? "сначала снимите"
                         : !item["cells"].empty() ? "сначала извлеките ячейки у сборщика"
                         : !free && kits(_profile) == 0 ? "нужен набор инструментов"
                                                        : nullptr;
    _add("Разобрать · " + (reason ? std::string(reason)
                           : free ? "бесплатно (техник)"
                                  : worded("набор инструментов (есть %d)", kits(_profile))),
         !reason, [this] { _confirm_dismantling(); });
}

void profession_actions::_offer_repair(const Value& item, const Value& definition) {
    const Value technician = profession_model::active(_profile, TECHNICIAN);
    if (technician.empty() || !item_catalog::durable(definition["id"].view()) || item["condition"].real(100) >= 100)
        return;
    const double more = 1 + profession_model::bonus(_profile, TECHNICIAN, "repair_bonus");
    const bool mends_all = profession_model::bonus(_profile, TECHNICIAN, "repair_full") > 0;
    for (const Value& kit : _profile["inventory"].items()) {
        const Value& its = item_catalog::definition_of(kit);
        const Value& rules = its["repair_kit"];
        if (!its.has("repair_kit"))
            continue;
        const int64_t need = rules["profession_level"].whole(), most = rules["max_level"].whole();
        const std::string missing = !mends_all && definition["required_level"].whole(1) > most
                                        ? worded(" · для вещей до %d уровня", most)
                                    : technician["level"].whole() < need ? worded(" · техник %d ур.", need)
                                                                         : "";
        _add(worded("Починить: %s (+%d%%)", its["name"].text(), std::llround(rules["power"].real() * more)) + missing,
             missing.empty(), [this, id = kit["instance_id"]] {
                 _ask("repair_kit", Value::record({{"instance_id", _instance}, {"kit", id}}));
             });
    }
}

void profession_actions::_ask(const char* action, Value payload) {
    if (!_busy)
        action_requested.emit(action, std::move(payload));
}

// Taking apart -------------------------------------------------------------------------------------------------------

void profession_actions::_confirm_dismantling() {
    const Value item = rows::find(_profile["inventory"], "instance_id", _instance);
    Column& body = *_question->body;
    body.clear();
    const bool free = profession_model::dismantle_free(_profile);
    concept_layout::text(
        body, worded("«%s» пропадёт. Цена разбора: %s.", name_of(item["definition_id"].view()),
                     free ? "бесплатно, вы техник" : worded("1 набор инструментов (есть %d)", kits(_profile))));
    const Value parts = profession_model::dismantle_parts(_profile, item);
    concept_layout::text(body, parts.empty() ? "Деталей не будет, только шанс находки." : "Детали:", 20,
                         FieldTheme::GOLD);
    for (const auto& [part, amount] : parts.entries()) {
        const auto low = static_cast<int64_t>(std::floor(amount.real())),
                   high = static_cast<int64_t>(std::ceil(amount.real()));
        add_part(body, part.text(), low == high ? std::to_string(low) : worded("%d–%d", low, high));
    }
    if (item.has("bound_owner"))
        concept_layout::text(body, "Вещь личная: детали тоже будут личными.", 20, FieldTheme::GOLD);
    _question->ok->set_text("Удерживайте: разобрать");
    _question->popup("Разбор", 480, 460);
}

void profession_actions::_hold(bool begins) {
    _held = begins ? 0 : -1;
    set_updating(begins);
    _bar->set_value(0);
}

void profession_actions::update(double seconds) {
    if (_held < 0 || !_question->visible())
        return _hold(false);
    _held += seconds;
    const double whole = profession_model::data()["dismantle"]["hold_seconds"].real(1);
    _bar->set_value(std::min(1.0, _held / whole));
    if (_held < whole)
        return;
    _hold(false);
    _question->set_visible(false);
    _waits = true;
    _ask("dismantle", Value::record({{"instance_id", _instance}, {"request", random_hex(8)}}));
}

void profession_actions::_show_result() {
    const Value record = _profile["workshop"]["last_dismantle"];
    if (game_audio* audio = game_audio::current())
        audio->play(record["sound"].text("dismantle_metal"), -4);
    // The thing is gone, and whatever showed it goes, too: this window belongs to the page.
    auto* result = above<device_page>()->add<detail_dialog>();
    result->set_name("DismantleResult");
    result->cancel->set_visible(false);
    result->ok->set_text("Принять");
    for (Signal<>* end : {&result->confirmed, &result->dismissed})
        end->connect(result, [result] { result->free_later(); });
    Column& body = *result->body;
    concept_layout::text(body, worded("«%s» разобрано%s.", name_of(record["item"].view()),
                                      record["toolkit"].boolean() ? ", ушёл 1 набор инструментов" : " бесплатно"));
    if (record["parts"].empty())
        concept_layout::text(body, "Ничего полезного не нашлось.");
    for (const auto& [part, count] : record["parts"].entries())
        add_part(body, part.text(), std::to_string(count.whole()));
    result->popup("Получено", 360, 420);
}
