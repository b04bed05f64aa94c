// The server runs the line; here stands what the player sees of it and what he does.
#include "Systems/Field/fishing_view.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/fishing_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/points.h"
#include "Data/Models/profession_model.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Device/phone.h"
#include "Platform/Interface/art.h"
#include "Platform/Interface/panel.h"
#include "Platform/Interface/series.h"
#include "Systems/Field/anomaly_capture.h"
#include "Systems/Field/canvas.h"
#include "Systems/Field/field_hud.h"
#include "Systems/Field/field_sounds.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Retro/View/retro_field.h"
#include "Systems/UI/chrome_palette.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr const char* FISHER = "fisher";
constexpr Colour LIVELY = rgb(0x8be07a), WRONG = rgb(0xff8a6a), QUIET = rgb(0xa9b39c);
// The tackle's panel closes so far beyond the reach of a cast.
constexpr double SLACK = 30;
// After what the server has to decide, before it is asked.
constexpr double LATER = 0.3;
constexpr int VIBRATION_MS = 60;

struct Escape {
    std::string_view kind;
    const char* note;
    double seconds;
    const char* sound;
    double level;
};
constexpr Escape ESCAPES[] = {
    {"escaped", "Рыба сорвалась с крючка!", 5, "fishing_escape", -6},
    {"early", "Рано подсекли — рыба ушла. Наживка цела.", 5, "fishing_escape", -12},
    {"late", "Поклёвку прозевали — рыба объела наживку.", 5, nullptr, 0},
    {"left", "Вы отошли от воды — снасть смотана.", 4, nullptr, 0},
};

int64_t percent(const Value& share) {
    return rounded(share.real() * 100);
}

const Value& traits(const Value& item, std::string_view kind) {
    return item_catalog::definition_of(item)[kind];
}

}

fishing_view::fishing_view(field_activity host, field_hud& hud) : _host(std::move(host)) {
    set_name("FishingView");
    set_updating(true);
    _reel = hud.hang(field_hud::REEL,
                     make<anomaly_capture>(anomaly_capture::Words{"ВЫВАЖИВАНИЕ", "ТЯНИ!", "fishing_reel"}));
    _reel->set_name("FishingReel");
    _reel->pressed_capture.connect(this, [this](int64_t step, double at) {
        _ask("cordon_reel", Value::record({{"step", step}, {"at", at}}));
    });
    _build_panel(hud);
    _build_hook(hud);
}

void fishing_view::_build_panel(field_hud& hud) {
    _panel = hud.hang<Panel>(field_hud::TACKLE);
    _panel->set_name("FishingPanel");
    _panel->set_style(FieldTheme::plaque(12));
    _panel->set_visible(false);
    auto* whole = _panel->add<Column>();
    whole->set_gap(8);
    auto* head = whole->add<Row>();
    _title = head->add(FieldTheme::label("", 22, FieldTheme::GOLD));
    _title->set_stretch(1);
    soft_button* close = _add_button(*head, "✕", "CloseFishing", false);
    close->set_least(46, 40);
    close->pressed.connect(this, &fishing_view::close_panel);
    _list = whole->add<Column>();
    _list->set_gap(6);
    _status = whole->add(FieldTheme::label("", 17, WRONG));
    _status->set_wrapped(true);
    _status->set_visible(false);
}

void fishing_view::_build_hook(field_hud& hud) {
    _hook_plate = hud.hang<Panel>(field_hud::BITE);
    _hook_plate->set_name("FishingHook");
    _hook_plate->set_style(FieldTheme::plaque(12));
    _hook_plate->set_visible(false);
    auto* whole = _hook_plate->add<Column>();
    whole->set_gap(6);
    _hook_caption = whole->add(FieldTheme::label("ЖДЁМ ПОКЛЁВКУ…", 20, FieldTheme::GOLD));
    _hook_caption->set_align(Align::center);
    _hook_button = _add_button(*whole, "ВЫЛОВИТЬ", "HookButton", true);
    _hook_button->set_eager(true);
    _hook_button->pressed.connect(this, &fishing_view::_hook);
}

soft_button* fishing_view::_add_button(Control& parent, std::string caption, const char* name, bool is_main) {
    auto* button = parent.add<soft_button>(std::move(caption));
    button->set_name(name);
    button->set_least(0, is_main ? 52 : 40);
    if (is_main)
        paint_green(*button);
    else
        FieldTheme::button_box(*button, rgb(0x26302a), rgb(0x6f8a62), 8, 10);
    return button;
}

// Commands -----------------------------------------------------------------------------------------------------------

void fishing_view::_ask(const char* action, Value payload) {
    _waiting = true;
    action_requested.emit(action, std::move(payload));
}

void fishing_view::_hook() {
    if (_waiting || !fishing_model::casting(_profile) || fishing_model::reeling(_profile))
        return;
    field_sounds::play("fishing_reel", -10);
    _ask("cordon_hook");
}

bool fishing_view::reels() const {
    return _reel->running();
}

void fishing_view::set_key(const std::string& caption) {
    _reel->set_key(caption);
    _hook_button->set_text(worded("[%s] ВЫЛОВИТЬ", caption));
}

bool fishing_view::waits_for_press() const {
    return _reel->running() || _hook_plate->visible();
}

void fishing_view::press_now() {
    _reel->running() ? _reel->press_now() : _hook();
}

void fishing_view::open(const Value& spot) {
    _spot = spot;
    _status->set_visible(false);
    _listed = {};
    _list_gear();
}

void fishing_view::close_panel() {
    _spot = {};
    _panel->set_visible(false);
}

bool fishing_view::chooses() const {
    return _panel->visible();
}

void fishing_view::show_error(const std::string& message, bool lost) {
    _waiting = false;
    if (lost)
        _reel->press_lost();
    _status->set_text(message);
    _status->set_visible(!message.empty());
}

// Profiles -----------------------------------------------------------------------------------------------------------

void fishing_view::update_profile(const Value& profile, double now) {
    const bool first = _profile.is_null();
    _profile = profile;
    _now = now;
    _waiting = false;
    const Value own = fishing_model::state(profile);
    _take_cast(own, first);
    _take_reel(own);
    const int64_t told = own["result"]["seq"].whole();
    if (_told && told > *_told)
        _tell(own["result"]);
    _told = std::max(told, _told.value_or(0));
    if (!_spot.is_null())
        _list_gear();
}

void fishing_view::_take_cast(const Value& own, bool first) {
    const int64_t cast = own["seq"].whole();
    const bool lies_there = own.has("float");
    if (lies_there && fishing_model::casting(_profile) && (first || cast > _cast.value_or(0))) {
        _announced = false;
        const Point target = to_point(own["float"]);
        _fx.cast_to(target, !first);
        // Whoever casts looks where the float goes. The eye counts its turns the other way round.
        _host.eyes.ease_yaw(wrapped(_host.eyes.forward2d().angle() - (target - _host.scene.point).angle()));
        if (!first)
            field_sounds::play("fishing_cast", -6);
    }
    _cast = std::max(cast, _cast.value_or(0));
    if (!fishing_model::casting(_profile))
        _fx.clear();
}

void fishing_view::_take_reel(const Value& own) {
    const Value& reel = own["reel"];
    const int64_t step = reel["step"].whole();
    _fx.set_reeling(reel.is_record());
    if (step > 1 && step > _step) {
        _reel->result("step");
        field_sounds::play("capture_step", -8);
    }
    _step = step;
    _reel->update_state(reel, _now, Colour::from_hex(fishing_model::tier_color(reel["tier"].whole(1))));
}

void fishing_view::_tell(const Value& result) {
    const std::string_view kind = result["kind"].view(), item = result["item_id"].view();
    if (kind == "caught") {
        const bool is_fish = item.starts_with("fish_");
        const int64_t learnt = result["profession_xp"].whole();
        const std::string name = item_catalog::peek(item)["name"].text(is_fish ? "рыба" : "хлам");
        _reel->result("captured");
        _fx.caught(item);
        _host.note(is_fish ? worded("Улов: %s!%s", name, learnt > 0 ? worded(" · +%d опыта рыбака", learnt) : "")
                           : worded("Улов неудачника: %s.", name),
                   is_fish ? 6 : 5);
        return field_sounds::play(is_fish ? "fishing_catch" : "fishing_junk", is_fish ? -4 : -6);
    }
    if (kind == "escaped") {
        _reel->result("escaped");
        _fx.splash(_fx.scene().target, true);
    }
    const auto known = std::ranges::find(ESCAPES, kind, &Escape::kind);
    if (known == std::end(ESCAPES))
        return;
    _host.note(known->note, known->seconds);
    if (known->sound)
        field_sounds::play(known->sound, known->level);
}

bool fishing_view::wants_sync() const {
    const Value own = fishing_model::state(_profile);
    if (_waiting || !fishing_model::casting(_profile))
        return false;
    const Value& rules = fishing_model::rules()["capture"];
    if (const Value& reel = own["reel"]; reel.is_record())
        return _now > reel["started_at"].real() + rules["idle_seconds"].real() + LATER;
    return !own.has("bite_at") || _now > own["bite_until"].real() + rules["press_window"].real() + LATER;
}

// Each frame ---------------------------------------------------------------------------------------------------------

void fishing_view::update(double seconds) {
    if (_profile.is_null())
        return;
    _now += seconds;
    const bool casting = fishing_model::casting(_profile);
    const double reach = fishing_model::rules()["cast_radius"].real() + SLACK;
    if (!_spot.is_null() && !casting && _host.scene.point.distance(to_point(_spot["point"])) > reach)
        close_panel();
    _panel->set_visible(!_spot.is_null() && !casting && !_waiting);
    _hook_plate->set_visible(casting && !fishing_model::reeling(_profile));
    if (_hook_plate->visible())
        _show_line();
    else
        _fx.set_bite(false);
    _fx.update(seconds);
    _host.eyes.fishing = _fx.scene();
}

void fishing_view::_show_line() {
    const Value own = fishing_model::state(_profile);
    const bool is_known = own.has("bite_at");
    const bool bites = is_known && own["bite_at"].real() <= _now && _now <= own["bite_until"].real();
    if (bites && !_announced) {
        _announced = true;
        field_sounds::play("fishing_bite", -4);
        if (Phone* its = phone())
            its->vibrate(VIBRATION_MS);
    }
    _fx.set_bite(bites);
    _hook_caption->set_text(bites                                         ? "КЛЮЁТ!"
                            : is_known && _now > own["bite_until"].real() ? "ПОКЛЁВКА УШЛА…"
                                                                          : "ЖДЁМ ПОКЛЁВКУ…");
    _hook_caption->override("font_color", chrome_palette::color(bites ? LIVELY : FieldTheme::GOLD));
    _hook_button->set_enabled(!_waiting);
    const auto pulse = static_cast<float>(0.5 + 0.5 * std::sin(9 * _now));
    _hook_button->set_tint(bites ? Colour().mixed({1.35f, 1.35f, 1.1f}, pulse) : Colour{0.82f, 0.82f, 0.82f});
}

// The tackle ---------------------------------------------------------------------------------------------------------

void fishing_view::_add_text(std::string text, int points, const Colour& colour) {
    _list->add(FieldTheme::label(std::move(text), points, colour))->set_wrapped(true);
}

void fishing_view::_list_gear() {
    const Value rods = fishing_model::gear(_profile, "fishing_rod"),
                baits = fishing_model::gear(_profile, "fishing_bait");
    const Value fisher = profession_model::active(_profile, FISHER);
    const std::string_view map = _host.scene.map_id;
    const Value thrown = fishing_model::groundbait(_profile, map, _spot["id"].view(), _now);
    const Value shown = Value::list({rods, baits, fishing_model::gear(_profile, "fishing_groundbait"), fisher, thrown,
                                     static_cast<int64_t>(_rod), static_cast<int64_t>(_bait), _profile["level"]});
    if (shown == _listed)
        return;
    _listed = shown;
    _list->clear();
    _title->set_text("РЫБАЛКА · " + text::upper(fishing_model::place(map)["name"].text(_spot["name"].view())));
    if (fisher.empty())
        _add_text(
            "Без профессии клюёт только мелкая рыба и хлам. Профессию «Рыбак» дают учителя в столицах: Аврорск, "
            "Космический, Великознаменск.",
            16, FieldTheme::TEXT);
    else
        _add_text(worded("Рыбак · ур. %d", fisher["level"].whole(1)), 16, QUIET);

    if (rods.empty()) {
        _add_text("Нет удочки. Удочки продают рыбаки и бакалейщики.", 16, WRONG);
    } else {
        const Value& rod = rods[_rod % rods.size()];
        const Value& rules = traits(rod, "fishing_rod");
        const int64_t level = item_catalog::definition_of(rod)["required_level"].whole();
        _add_gear(
            "Удочка", rods, _rod,
            (level > _profile["level"].whole(1) ? worded("нужен ур. %d · ", level) : "") +
                worded("ширина шкалы +%d%% · редкая рыба +%d%%", percent(rules["power"]), percent(rules["rare"])));
    }
    if (baits.empty()) {
        _add_text("Нет наживки. Хлеб и червей продают рыбаки, наживку готовит сам рыбак.", 16, WRONG);
    } else {
        const Value& bait = baits[_bait % baits.size()];
        const Value& rules = traits(bait, "fishing_bait");
        _add_gear("Наживка", baits, _bait,
                  worded("×%d · клюёт быстрее на %d%% · редкая +%d%%", bait["quantity"].whole(1),
                         rounded((1 - rules["bite"].real(1)) * 100), percent(rules["rare"])));
    }
    _add_groundbait(thrown);

    soft_button* cast = _add_button(*_list, "ЗАКИНУТЬ", "CastButton", true);
    cast->set_enabled(!rods.empty() && !baits.empty());
    cast->pressed.connect(this, [this, rods, baits] {
        if (_waiting || _spot.is_null())
            return;
        _status->set_visible(false);
        _panel->set_visible(false);
        _ask("cordon_cast", Value::record({{"object", _spot["id"]},
                                           {"rod", rods[_rod % rods.size()]["instance_id"]},
                                           {"bait", baits[_bait % baits.size()]["instance_id"]}}));
    });
}

void fishing_view::_add_gear(const char* caption, const Value& items, size_t& index, const std::string& detail) {
    const Value& item = items[index % items.size()];
    const Value& definition = item_catalog::definition_of(item);
    auto* row = _list->add<Row>();
    row->set_gap(10);
    auto* icon = row->add<Art>(item_icon::texture_for(definition));
    icon->set_least(52, 52);
    icon->set_hard(true);
    auto* lines = row->add<Column>();
    lines->set_gap(0);
    lines->set_stretch(1);
    lines->add(FieldTheme::label(worded("%s: %s", caption, definition["name"].text()), 19));
    soft_label* traits = lines->add(FieldTheme::label(detail, 16, QUIET));
    traits->set_wrapped(true);
    if (items.size() < 2)
        return;
    soft_button* change = _add_button(*row, "СМЕНИТЬ", "ChangeGear", false);
    change->set_fill(Fill::whole, Fill::center);
    change->pressed.connect(this, [this, &index, count = items.size()] {
        index = (index + 1) % count;
        _list_gear();
    });
}

void fishing_view::_add_groundbait(const Value& thrown) {
    const Value owned = fishing_model::gear(_profile, "fishing_groundbait");
    if (!thrown.empty()) {
        const int64_t left = cut(thrown["until"].real() - _now);
        return _add_text(worded("Прикормка: %s · ещё %d:%02d", item_catalog::peek(thrown["id"].view())["name"].text(),
                                left / 60, left % 60),
                         16, LIVELY);
    }
    if (owned.empty() || profession_model::active(_profile, FISHER).empty())
        return;
    soft_button* button =
        _add_button(*_list,
                    worded("Бросить прикормку: %s ×%d", item_catalog::definition_of(owned[0])["name"].text(),
                           owned[0]["quantity"].whole(1)),
                    "GroundbaitButton", false);
    button->pressed.connect(this, [this, item = owned[0]["instance_id"]] {
        if (!_waiting && !_spot.is_null())
            _ask("cordon_groundbait", Value::record({{"object", _spot["id"]}, {"item", item}}));
    });
}
