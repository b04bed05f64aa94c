#include "Systems/Trading/landscape_repair.h"

#include <utility>

#include "Data/Models/item_catalog.h"
#include "Data/Models/repair_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

namespace {

constexpr int NUMBER = 22;
constexpr Size WINDOW{950, 650};
constexpr Size BUTTON{520, 76};
constexpr double PICTURE = 56;

std::string name_of(const Value& item) {
    return item_catalog::definition_of(item)["name"].text();
}

}

landscape_repair::landscape_repair(const Value& its_profile) : page_window(NUMBER, WINDOW, "РЕМОНТ СНАРЯЖЕНИЯ") {
    set_name("LandscapeRepair");
    profile = its_profile;
    _slot = concept_layout::button(*body, "", [this] {
        _choosing = !_choosing;
        _show();
    });
    _slot->set_name("RepairSlot");
    concept_layout::compact(*_slot, BUTTON.x, BUTTON.y);
    Scroll* scroll = concept_layout::hinted_scroll(*body);
    _offers = static_cast<Control*>(scroll->parent());
    auto* column = scroll->add<Column>();
    _nothing = concept_layout::text(*column, "В рюкзаке нет вещей для ремонта.", 21);
    _list = column->add<ShownList>();
    // Large letters want whole rows, else only short names have them.
    _list->set_column_width(380 * text_scale::factor(), 1, 2);
    _list->set_even(true);
    _list->set_gaps(8, 8);
    _picture = body->add<Margin>();
    _picture->set_stretch(1, 1);

    _price = concept_layout::text(*body, "", 21, FieldTheme::GOLD);
    _price->set_align(Align::center);
    // On a phone it scrolls along with the things.
    concept_layout::text(
        safe_layout::phone() ? *column : *body,
        "Полное восстановление. Цена зависит от уровня, редкости и износа вещи; скидка вашей репутации "
        "у ремонтника уже учтена.",
        21, FieldTheme::MUTED)
        ->set_align(Align::center);
    _confirm = concept_layout::button(*body, "", [this] {
        const Value item = _chosen();
        action_requested.emit("repair", Value::record({{"instance_id", item["instance_id"]},
                                                       {"condition", item["condition"].real(100)}}));
    });
    _confirm->set_name("RepairConfirm");
    for (soft_button* button : {_slot, _confirm})
        button->override("font_size", 26.0);
    FieldTheme::primary(*_confirm);
    concept_layout::compact(*_confirm, BUTTON.x, BUTTON.y);
    _show();
}

Value landscape_repair::_chosen() const {
    const Value item = rows::find(profile["inventory"], "instance_id", _selected);
    return !item.is_null() && repair_model::available(profile, item) ? item : Value();
}

void landscape_repair::_choose(const std::string& instance) {
    _selected = instance;
    _choosing = false;
    say("");
    _show();
}

void landscape_repair::_show() {
    const Value item = _chosen();
    const bool chosen = !item.is_null();
    _slot->set_text(chosen ? worded("%s\nСостояние: %.1f%% → 100%%", name_of(item), item["condition"].real(100))
                           : "+  Выбрать оружие или одежду");
    _slot->set_icon(chosen ? item_icon::texture_for(item_catalog::definition_of(item)) : Picture(), PICTURE);
    // Without one the list is open already.
    _slot->set_enabled(chosen && !busy());

    Value offers = Value::list();
    for (const Value& one : profile["inventory"].items())
        if (item_catalog::durable(one["definition_id"].view()) && repair_model::available(profile, one))
            offers.add(one);
    // Whoever has chosen nothing yet sees at once what there is.
    const bool lists = _choosing || !chosen;
    _offers->set_visible(lists);
    _picture->set_visible(!lists);
    _picture->clear();
    if (!lists)
        _picture->add(concept_layout::icon(item, {0, 160}));
    _nothing->set_visible(offers.empty());
    _list->show(
        offers, [](const Value& one) { return one["instance_id"].text(); },
        [this](const Value& one) {
            auto row = make<soft_button>();
            row->set_icon(item_icon::texture_for(item_catalog::definition_of(one)), PICTURE);
            row->set_align(Align::left);
            row->set_least(0, BUTTON.y);
            FieldTheme::list_row(*row, false);
            row->pressed.connect(this, [this, id = one["instance_id"].text()] { _choose(id); });
            return row;
        },
        [this](soft_button& row, const Value& one) {
            row.set_text(worded("%s · %.1f%%", name_of(one), one["condition"].real(100)));
            row.set_enabled(!busy());
        });

    const int64_t price = chosen ? repair_model::provider_quote(profile, item) : 0, rubles = profile["rubles"].whole();
    _price->set_text(worded("Цена ремонта: %d ₽   ·   У вас: %d ₽", price, rubles));
    _confirm->set_text(chosen && price == 0 ? "Вещь в полном порядке" : worded("Починить · %d ₽", price));
    _confirm->set_enabled(!busy() && price > 0 && price <= rubles);
    const bool was_poor = std::exchange(_is_poor, price > rubles);
    if (_is_poor)
        say("Недостаточно рублей.", FieldTheme::GOLD);
    else if (was_poor)
        say("");
}

void landscape_repair::update_profile(const Value& newer) {
    page_window::update_profile(newer);
    _show();
}

void landscape_repair::set_busy(bool now_busy) {
    page_window::set_busy(now_busy);
    _show();
}

void landscape_repair::request_ended(const std::string& action, const request_failure* refusal) {
    page_window::request_ended(action, refusal);
    if (!refusal && action == "repair")
        say("Готово. Вещь восстановлена.", FieldTheme::GOLD);
}
