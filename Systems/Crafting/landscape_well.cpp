#include "Systems/Crafting/landscape_well.h"

#include "Data/Models/item_catalog.h"
#include "Data/Models/well_model.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Systems/Crafting/slot_look.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/page_bar.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

namespace {

// A double press doesn't take back what it began.
constexpr double DOUBLE_PRESS = 1.2;

}

landscape_well::landscape_well() {
    set_name("LandscapeWell");
    set_updating(true);
}

void landscape_well::assemble() {
    auto* column = add<Column>();
    column->set_gap(8);
    column->add<page_bar>("ИСТОЧНИК ВОДЫ")->add_way_out("WellClose", "К КАРТЕ", [this] { closed.emit(); });
    auto* sides = column->add<Row>();
    sides->set_gap(8);
    sides->set_stretch(1, 1);
    _add_picture(*sides);
    _add_work(*sides);
    _job.follow(profile, profile["workshop"]["well_job"]);
    _show();
}

void landscape_well::_add_picture(Control& parent) {
    Column* column = concept_layout::panel(parent, safe_layout::phone() ? 1 : 1.65);
    auto* scene = column->add<Control>();
    scene->set_stretch(1, 1);
    scene->set_clips(true);
    auto* well = scene->add<large_picture>("Data/Art/Water/well_scene.png");
    well->keep(0.7);
    well->fill_parent();
    _veil = scene->add<Shade>(rgb(0x06090a, 0.62f), false);
    _veil->fill_parent();
    _countdown = _veil->add(label("", 45, TEXT));
    _countdown->set_align(Align::center);
    _countdown->set_wrapped(true);
    _countdown->fill_parent();
    art_frame::attach(*scene);
}

void landscape_well::_add_work(Control& parent) {
    Column* column = concept_layout::panel(parent);
    concept_layout::text(*column, "ТАРА И НАБОР ВОДЫ", 24, GOLD);
    Scroll* scroll = concept_layout::hinted_scroll(*column);
    auto* all = scroll->add<Column>();
    all->set_gap(10);
    _hint = concept_layout::text(*all, "", 20, MUTED);
    Series* vessels = all->add<Column>();
    vessels->set_down(!safe_layout::phone());
    for (const char* kind : {"empty_bottle", "canteen"}) {
        auto* button = concept_layout::button(*vessels, "", [this, kind] { _choose(kind); });
        button->set_name(std::string("Vessel_") + kind);
        button->set_wrapped(true);
        button->set_align(Align::left);
        button->set_stretch(1);
        button->set_least(0, 92);
        button->set_icon(item_icon::texture_for(item_catalog::definition(kind)), safe_layout::phone() ? 44 : 64);
        _vessels.push_back({kind, button});
    }
    _line = concept_layout::text(*all, "Выберите тару. Повторное нажатие отменяет набор без затрат.", 20, MUTED);
    status = _line;
    _progress = column->add<Progress>();
    _progress->set_least(0, 12);
    _fill = concept_layout::button(*column, "", [this] { _press(); });
    _fill->set_name("WellFill");
    _fill->override("font_size", 26.0);
    _fill->set_least(0, 68);
    primary(*_fill);
}

int64_t landscape_well::_count(std::string_view kind) const {
    return static_cast<int64_t>(well_model::containers(profile, kind, well_model::region(profile, region_id)).size());
}

bool landscape_well::_fills() const {
    return _job.record().is_record() && _job.now() <= _job.record()["hold_until"].real();
}

void landscape_well::_choose(const char* kind) {
    _kind = _kind == kind ? "" : kind;
    _show();
}

void landscape_well::_press() {
    if (_fills()) {
        if (Clock::now() > _pressed_at + DOUBLE_PRESS)
            _cancel();
        return;
    }
    _pressed_at = Clock::now();
    _send("well_start", Value::record({{"region_id", region_id}, {"container_id", _kind}}));
}

void landscape_well::_cancel() {
    if (_job.cancellable())
        _send("well_cancel", Value::record({{"job_id", _job.record()["id"]}}));
}

void landscape_well::cancel_before_exit() {
    _cancel();
}

void landscape_well::_send(const std::string& action, Value payload) {
    if (!busy())
        action_requested.emit(action, std::move(payload));
}

void landscape_well::update_profile(const Value& newer) {
    const int64_t before = profile["workshop"]["water_delivered"].whole();
    device_page::update_profile(newer);
    const Value& workshop = profile["workshop"];
    _job.follow(profile, workshop["well_job"]);
    if (workshop["water_delivered"].whole() > before) {
        _kind.clear();
        _line->set_text(
            worded("✓ ГОТОВО · %s в рюкзаке.", item_catalog::peek(workshop["last_water_item"].view())["name"].text()));
    }
    _show();
}

void landscape_well::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    _show();
}

void landscape_well::update(double) {
    if (!_fill)
        return;
    if (!busy() && _job.take_due())
        _send("well_finish", Value::record({{"job_id", _job.record()["id"]}}));
    _show();
}

void landscape_well::_show() {
    const bool fills = _fills(), is_clean = well_model::region(profile, region_id)["water_item"] == "clean_water";
    const char* water = is_clean ? "чистая вода" : "грязная вода · прокипятите на костре";
    _hint->set_text(_kind.empty() ? "1. Выберите тару   2. Нажмите «Набрать воду»"
                                  : worded("%s → %s", _kind == "canteen" ? "Фляга · 5/5" : "Бутылка", water));
    const int64_t bottles = workshop_model::count(profile, "empty_bottle"), canteens = _count("canteen");
    _show_vessel(_vessels[0],
                 worded("%s · %d\u00A0шт.",
                        _kind == "empty_bottle" ? "✓ БУТЫЛКА УСТАНОВЛЕНА" : "Пустая бутылка · выбрать", bottles),
                 bottles > 0);
    _show_vessel(
        _vessels[1],
        worded("%s · %d\u00A0шт.", _kind == "canteen" ? "✓ ФЛЯГА УСТАНОВЛЕНА" : "Фляга · наполнить до 5/5", canteens),
        canteens > 0);
    _fill->set_text(fills ? "Отменить набор" : "Набрать воду · 8 сек.");
    _fill->set_enabled(!busy() && (fills || (!_kind.empty() && _count(_kind) > 0)));
    _veil->set_visible(fills);
    if (fills)
        _countdown->set_text(worded("НАБИРАЕМ ВОДУ\n%02d сек.", _job.seconds_left()));
    _progress->set_value(fills ? _job.progress() : 0);
}

void landscape_well::_show_vessel(Vessel& vessel, const std::string& caption, bool possible) {
    vessel.button->set_text(caption);
    vessel.button->set_enabled(possible && !busy() && !_fills());
    const int look = _kind == vessel.kind ? 1 : 0;
    if (look == vessel.look)
        return;
    vessel.look = look;
    dress_slot(*vessel.button, look == 1, false);
}
