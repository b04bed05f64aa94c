/*
 * Draws a camp's fire and its kitchen and turns presses and a held button into requests. What is
 * shown comes from the profile: _show rereads it each frame, because countdowns move with server
 * time, while _show_choices rebuilds the open slot's list only on a press, a new profile, a busy
 * change or a finished request. Requests leave through _send, and their results return through
 * request_ended and update_profile. Lighting runs in _follow_hold, which shares _lighting,
 * _finishing, _knows and _next_word with those methods and sends nothing until a profile has
 * arrived after the last request.
 */
#include "Systems/Crafting/landscape_camp.h"

#include <cmath>

#include "Data/Models/camp_model.h"
#include "Data/Models/item_catalog.h"
#include "Data/Models/server_time.h"
#include "Data/Models/workshop_model.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/range.h"
#include "Platform/Interface/shown_list.h"
#include "Systems/Crafting/hold_craft_button.h"
#include "Systems/Crafting/slot_look.h"
#include "Systems/Inventory/item_icon.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/page_bar.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/safe_layout.h"
#include "Systems/UI/text_scale.h"

using namespace FieldTheme;

namespace {

// Below this width fit() puts the fireplace and the kitchen one above the other: 699 stacks them,
// 700 keeps them side by side.
constexpr double NARROW = 700;
// So much of an open slot's choices comes into sight by itself.
constexpr double FIRST_CHOICES = 150;
// Seconds between two words to the server while the button is held.
constexpr double WORD_EVERY = 0.5;

// Pairs an action with the line shown once it has succeeded.
struct Done {
    std::string_view action;
    const char* text;
};
constexpr const char *ADDED = "✓ Добавлено на костёр. Содержимое слотов обновлено.",
                     *RETURNED = "✓ Предмет возвращён в рюкзак или ожидает свободного места.";
// "ignite", "ignite_hold" and "cancel" are absent, so they succeed without a message and leave the
// open slot as it is. An action added to _choices() needs an entry here too, or its slot stays
// open after success.
constexpr Done OUTCOMES[] = {{"fuel", ADDED},
                             {"food", ADDED},
                             {"food_game", ADDED},
                             {"water", ADDED},
                             {"pot", ADDED},
                             {"stew", ADDED},
                             {"pot_remove", RETURNED},
                             {"water_remove", RETURNED},
                             {"food_remove", RETURNED},
                             {"ignite_finish", "✓ Костёр разожжён. Готовые припасы поступают в рюкзак."}};

// The id itself is the fallback, so an item without a name in the catalogue still gets a readable
// caption.
std::string name_of(std::string_view item) {
    return item_catalog::peek(item)["name"].text(item);
}

// Only the phase counts here. Whether the fire burns is asked of camp_model::burning, which also
// needs the time.
bool is_igniting(const Value& camp) {
    return camp["phase"].view() == "igniting";
}

}

landscape_camp::landscape_camp() {
    set_name("LandscapeCamp");
    // Without updates the countdowns would stand still and a held button would send nothing after
    // its first request.
    set_updating(true);
}

void landscape_camp::assemble() {
    // A camp_id set beforehand wins. Otherwise the first camp near the player is taken; the inner
    // test stops later ones from replacing it.
    if (camp_id.empty())
        for (const Value& camp : profile["workshop"]["camps"].items())
            if (camp_id.empty() && workshop_model::near(profile, camp))
                camp_id = camp["id"].text();
    auto* column = add<Column>();
    column->set_gap(8);
    column->add<page_bar>("КОСТЁР И ПОЛЕВАЯ КУХНЯ")->add_way_out("CampClose", "В ЛАГЕРЬ", [this] { closed.emit(); });
    _sides = column->add<Row>();
    _sides->set_gap(8);
    _sides->set_stretch(1, 1);
    _add_fireplace(*_sides);
    _add_kitchen(*_sides);
    // Both calls write to labels, slots and the list, so they must follow the building of both
    // halves.
    _show_choices();
    _show();
}

void landscape_camp::_add_fireplace(Control& parent) {
    Column* column = concept_layout::panel(parent);
    _hint = concept_layout::text(*column, "", 20, GOLD);
    // Larger ones would hide the fire on a phone.
    if (safe_layout::phone())
        _hint->set_mark(text_scale::CATEGORY, "fixed");
    // The picture area takes the height that the texts and the button leave over, but never less
    // than 65. It clips, since the pictures fill it and may be cut.
    auto* fire = column->add<Control>();
    fire->set_least(0, 65);
    fire->set_stretch(1, 1);
    fire->set_clips(true);
    // Both pictures lie in the same place, and _show() makes exactly one of them visible.
    _unlit = fire->add<large_picture>("Data/Art/Camping/campfire.png");
    _lit = fire->add<large_picture>("Data/Art/Camping/campfire_lit.png");
    for (large_picture* picture : {_unlit, _lit}) {
        picture->fill_parent();
        // On a low page the fire stays in sight, not the trees.
        picture->keep(0.85);
    }
    art_frame::attach(*fire);
    _kindled = column->add<Progress>();
    _kindled->set_least(0, 10);
    _ignite = column->add<hold_craft_button>();
    _ignite->set_name("HoldIgnite");
    primary(*_ignite);
    _ignite->override("font_size", 24.0);
    _ignite->override("most_width", 0.0);
    _ignite->set_wrapped(true);
    _ignite->set_least(280, safe_layout::phone() ? 60 : 76);
    // If the page is busy, _send drops this request. _lighting is set all the same, so
    // _follow_hold sends "ignite" later, provided the button is still held.
    _ignite->hold_started.connect(this, [this] {
        _lighting = true;
        // A flag left from an earlier attempt would keep _follow_hold from sending "ignite_hold"
        // and "ignite_finish" for this one.
        _finishing = false;
        _send("ignite", Value::record({{"method", "matches"}}));
    });
    // Reacts to the release at once instead of at the next frame. If a request is still out,
    // _lighting stays set and update() tries again.
    _ignite->hold_ended.connect(this, [this] { _follow_hold(); });
}

void landscape_camp::_add_kitchen(Control& parent) {
    Column* column = concept_layout::panel(parent, 1.4);
    if (!safe_layout::phone())
        concept_layout::text(*column, "ПОЛЕВАЯ КУХНЯ", 24, GOLD);
    _choosing = concept_layout::hinted_scroll(*column);
    auto* all = _choosing->add<Column>();
    all->set_gap(8);
    auto* grid = all->add<Grid>();
    grid->set_column_width(250, 2, 2);
    grid->set_even(true);
    grid->set_gaps(8, 8);
    // The order is fixed: _show_slots addresses these by index, 0 fuel, 1 pot, 2 food, 3 water.
    // The keys are literals, so the pointers kept in the slots and handlers stay valid.
    for (const char* key : {"fuel", "pot", "food", "water"}) {
        auto* button = concept_layout::button(*grid, "", [this, key] { _toggle(key); });
        button->set_name(std::string("CampSlot_") + key);
        button->set_align(Align::left);
        button->set_wrapped(true);
        button->set_least(0, safe_layout::phone() ? 78 : 112);
        _slots.push_back({key, button});
    }
    _recipe = concept_layout::text(*all, "ПОСУДА + ОГОНЬ → ЧИСТАЯ ВОДА · 12 СЕК.", 20, GOLD);
    _list = all->add<ShownList>();
    _list->set_gaps(8, 8);
    // It belongs to the column and not to the scroll, so results stay in sight however far the
    // choices are scrolled.
    _line = concept_layout::text(*column, "", 20, MUTED);
    // On a phone the slots need its room, and each says itself what is to be done.
    concept_layout::say(*_line, safe_layout::phone() ? ""
                                                     : "Добавьте топливо. Для кипячения и похлёбки установите посуду. "
                                                       "Содержимое каждого слота показано ниже названия.");
    status = _line;
}

void landscape_camp::fit(double width) {
    _sides->set_down(width < NARROW);
    device_page::fit(width);
}

Value landscape_camp::_camp() const {
    return workshop_model::camp(profile, camp_id);
}

// --- What is there

void landscape_camp::update_profile(const Value& newer) {
    // The base goes first, so that _camp() and the time below are read from the new profile.
    device_page::update_profile(newer);
    // This reopens _follow_hold, which has been waiting since the last _send.
    _knows = true;
    // A fire that still doesn't burn means the finish has not taken effect, so it may be sent
    // again while the button is held. A missing camp proves nothing and leaves the flag alone.
    if (!_camp().empty() && !camp_model::burning(_camp(), server_time(profile)))
        _finishing = false;
    _show_choices();
    _show();
}

void landscape_camp::set_busy(bool now_busy) {
    device_page::set_busy(now_busy);
    // Slots, choices and the lighting button all depend on busy(), so both halves are shown anew.
    _show_choices();
    _show();
}

void landscape_camp::update(double) {
    // Until assemble() has run there are no controls to write to.
    if (!_sides)
        return;
    _follow_hold();
    _show();
}

void landscape_camp::_show() {
    const Value camp = _camp();
    const double now = server_time(profile);
    // The page only acts on a camp that exists and has the player near it. Otherwise the slots and
    // the lighting button are disabled and the hint says where to go.
    const bool open = !camp.empty() && workshop_model::near(profile, camp), burns = camp_model::burning(camp, now);
    const bool igniting = is_igniting(camp);
    _lit->set_visible(burns);
    _unlit->set_visible(!burns);
    _show_slots(camp, now, open);

    const int64_t matches = workshop_model::count(profile, "matches");
    _ignite->set_text(burns ? "Огонь горит · добавляйте припасы"
                      : igniting ? worded("Удерживайте · Розжиг · %d сек.", camp_model::seconds_left(camp, now))
                                 : worded("Удерживать · Разжечь · 3 сек. · Спички: %d", matches));
    // objection() gives null when nothing stands in the way. Once lighting is under way, the
    // conditions for starting it are no longer asked.
    const bool ready = igniting || !camp_model::objection(profile, camp, "ignite", "", now);
    // The requests sent during a hold can make the page busy. The exception for holding() keeps
    // them from disabling the button under the player's finger.
    _ignite->set_enabled(open && !burns && ready && (!busy() || _ignite->holding()));
    _kindled->set_value(camp_model::kindled(camp, now));
    _hint->set_text(!open ? "Войдите в свой лагерь и подойдите к костру."
                    : burns ? "ГОТОВКА · Мясо: 10 сек. · Вода: 12 сек. · Похлёбка: 15 сек."
                    : igniting ? "Не отпускайте кнопку. При отмене спички и топливо сохраняются."
                               : "1. Добавьте ветки   2. Удерживайте розжиг   3. Добавьте припасы");
    // As _show() runs each frame, this line replaces the result of any action for as long as items
    // are waiting.
    if (!profile["workshop"]["pending"].empty())
        concept_layout::say(*_line, "Готовые предметы ждут свободного места. Ничего не потеряно.");
}

void landscape_camp::_show_slots(const Value& camp, double now, bool open) {
    const bool burns = camp_model::burning(camp, now);
    const int64_t fuel = camp_model::fuel(camp), food = camp_model::food(camp), water = camp_model::water(camp);
    const std::string pot = camp["cookware"].text();
    // A burning fire counts as filled even with no branches in store, and its caption then gives
    // the seconds left instead of the number of branches.
    _dress(_slots[0], "branches",
           burns ? worded("ОГОНЬ · %d сек.\nДобавить ветку", camp_model::seconds_left(camp, now))
                 : worded("ТОПЛИВО · %d веток\nНажмите, чтобы добавить", fuel),
           burns || fuel > 0);
    // An empty slot shows the mess tin as its sign. The pointer from pot lives only in this
    // method, which is enough because _dress copies the text.
    _dress(_slots[1], pot.empty() ? "mess_tin" : pot.c_str(),
           pot.empty() ? "ПОСУДА · ПУСТО\nВыберите из рюкзака" : "✓ ПОСУДА УСТАНОВЛЕНА\n" + name_of(pot), !pot.empty());
    _dress(_slots[2], camp["raw_id"].view() == "raw_game" ? "raw_game" : "raw_pork",
           food > 0 ? worded("ЕДА НА КОСТРЕ\nМясо: %d · Похлёбка: %d", camp["raw"].whole(), camp["stews"].size())
                    : "ЕДА · ПУСТО\nВыберите мясо или рецепт",
           food > 0);
    _dress(_slots[3], "dirty_water",
           water > 0 ? worded("ВОДА НА КОСТРЕ · %d\nГотовая вода вернётся в рюкзак", water)
                     : "ВОДА · ПУСТО\nДобавьте грязную воду",
           water > 0);
    // What lies on the fire can't be opened for changes during lighting or while a request is out.
    for (const Slot& slot : _slots)
        slot.button->set_enabled(open && !busy() && !is_igniting(camp));
}

// Called for each slot every frame, so the icon and the style are set only when they differ from
// what the slot remembers.
void landscape_camp::_dress(Slot& slot, const char* item, const std::string& caption, bool filled) {
    slot.button->set_text(caption);
    if (slot.item != item) {
        slot.item = item;
        slot.button->set_icon(item_icon::texture_for(item_catalog::definition(item)), safe_layout::phone() ? 38 : 76);
    }
    const bool is_open = _open == slot.key;
    // Two flags in one number: empty and shut is 0, filled 1, open 2, filled and open 3. A new
    // slot starts at -1, which matches none of them, so its first call always dresses it.
    const int look = (filled ? 1 : 0) + (is_open ? 2 : 0);
    if (look == slot.look)
        return;
    slot.look = look;
    dress_slot(*slot.button, filled, is_open);
}

// --- What can be done

void landscape_camp::_toggle(const std::string& slot) {
    // A press on the open slot shuts it; a press on another one moves the choices there.
    _open = _open == slot ? "" : slot;
    _show_choices();
    _show();
    // The list must be filled before the scroll is moved to its first 150 units.
    if (!_open.empty())
        _choosing->show(_list, {0, 0, 1, FIRST_CHOICES});
}

// One row for each thing that can be done with the open slot; the fire's own rules tell which of them are possible.
Value landscape_camp::_choices() const {
    const Value camp = _camp();
    const double now = server_time(profile);
    Value all = Value::list();
    const auto carried = [this](std::string_view item) { return workshop_model::count(profile, item); };
    // Choices that aren't possible are still added, with "possible" false, so the player sees them
    // as disabled rows. Without an item the payload stays an empty record.
    const auto add = [&](std::string_view icon, std::string caption, const char* action, std::string_view item = {}) {
        all.add(Value::record({{"icon", icon},
                               {"caption", std::move(caption)},
                               {"action", action},
                               {"payload", item.empty() ? Value::record() : Value::record({{"item_id", item}})},
                               {"possible", camp_model::objection(profile, camp, action, item, now) == nullptr}}));
    };
    if (_open == "fuel")
        add("branches", worded("Добавить ветку · в рюкзаке %d\nКаждая ветка — 60 сек. огня", carried("branches")),
            "fuel");
    // With cookware in place the only choice is to take it back; another pot can be chosen only
    // after that.
    if (_open == "pot" && !camp["cookware"].view().empty())
        add(camp["cookware"].view(), "Забрать посуду в рюкзак", "pot_remove");
    else if (_open == "pot")
        for (const std::string_view pot : camp_model::POTS)
            add(pot, worded("Установить: %s · %d шт.", name_of(pot), carried(pot)), "pot", pot);
    if (_open == "water") {
        for (const std::string_view vessel : camp_model::VESSELS)
            add(vessel, worded("Добавить: %s · %d шт.", name_of(vessel), carried(vessel)), "water", vessel);
        // The last vessel added is the one offered back: with three queued, the icon is that of
        // index 2.
        if (const Value& queued = camp["water"]; !queued.empty())
            add(queued[queued.size() - 1].view(), "Забрать последнюю ёмкость до кипячения", "water_remove");
    }
    if (_open == "food") {
        for (const std::string_view meat : camp_model::MEATS) {
            // Roasting has an action of its own for each kind, so no item goes along. The stew is
            // one action for all meats and has to name its meat.
            add(meat, worded("Жарить: %s · %d шт.\nОдин кусок · 10 сек.", name_of(meat), carried(meat)),
                meat == "raw_pork" ? "food" : "food_game");
            add(meat, "Сварить похлёбку · 15 сек.\n1 мясо + 1 чистая вода + посуда", "stew", meat);
        }
        if (camp["raw"].whole() > 0)
            add(camp["raw_id"].text("raw_pork"), "Забрать один сырой кусок", "food_remove");
    }
    return all;
}

void landscape_camp::_show_choices() {
    _recipe->set_visible(_open == "water");
    // Action and item together make the key, since the action alone can repeat: "stew" with
    // "raw_pork" gives "stewraw_pork". The handler uses just these two values, so it stays right
    // for as long as the key does.
    _list->show(
        _choices(), [](const Value& one) { return one["action"].text() + one["payload"]["item_id"].text(); },
        [this](const Value& one) {
            auto row = make<soft_button>();
            row->set_name("CampChoice_" + one["action"].text() + one["payload"]["item_id"].text());
            row->set_align(Align::left);
            row->set_wrapped(true);
            row->set_least(0, safe_layout::phone() ? 70 : 84);
            row->override("font_size", 24.0);
            slot_button(*row);
            row->pressed.connect(
                this, [this, action = one["action"].text(), payload = one["payload"]] { _send(action, payload); });
            return row;
        },
        [this](soft_button& row, const Value& one) {
            // Counts, and with them the captions, change under the same key, so they are set here
            // and not where the row is made.
            row.set_text(one["caption"].text());
            row.set_icon(item_icon::texture_for(item_catalog::definition(one["icon"].view())), 56);
            row.set_enabled(one["possible"].boolean() && !busy());
        });
}

// The one way out for requests: it drops what comes while the page is busy and adds the camp's id,
// so callers give only what is special to their action.
void landscape_camp::_send(const std::string& action, Value payload) {
    if (busy())
        return;
    // This holds for kitchen actions too: lighting waits for the profile after any request.
    _knows = false;
    payload.set("camp_id", camp_id);
    action_requested.emit(action, std::move(payload));
}

void landscape_camp::request_ended(const std::string& action, int number, const request_failure* refusal) {
    // The fire lives for a few seconds without a word: a lost answer doesn't put it out, and the next profile tells.
    const bool is_of_lighting = action == "ignite" || action == "ignite_hold" || action == "ignite_finish";
    // _lighting stays set, so after the next profile _follow_hold goes on from whatever state the
    // fire is in. Clearing _finishing lets a lost "ignite_finish" be repeated.
    if (is_of_lighting && refusal && refusal->passing() && _ignite->holding()) {
        _finishing = false;
        return;
    }
    if (refusal) {
        // Any other refusal ends the attempt, even if the button is still held; lighting then
        // needs a new press.
        _lighting = false;
        return device_page::request_ended(action, number, refusal);
    }
    for (const Done& outcome : OUTCOMES) {
        if (outcome.action != action)
            continue;
        concept_layout::say(*_line, outcome.text);
        // The finish ends lighting and leaves the slots alone. The other listed actions shut the
        // open slot, whose choice has been carried out.
        if (action == "ignite_finish")
            _lighting = false;
        else
            _open.clear();
    }
    _show_choices();
    _show();
}

// --- Lighting: a word every half second while the button is held, then the last one.

void landscape_camp::_follow_hold() {
    const Value camp = _camp();
    // Waiting loses nothing: _lighting stays set, so a release during a request is handled at the
    // first frame after the profile arrives.
    if (!_lighting || busy() || !_knows)
        return;
    const double now = server_time(profile);
    if (!_ignite->holding()) {
        _lighting = false;
        // After "ignite_finish" has gone out a release no longer cancels, or letting go at the
        // last moment would undo a fire that is about to burn.
        if (is_igniting(camp) && !_finishing)
            _send("cancel");
    } else if (camp_model::burning(camp, now)) {
        _lighting = false;
    } else if (!is_igniting(camp)) {
        // It went out on a bad line; he still holds the match.
        if (Clock::now() >= _next_word) {
            _next_word = Clock::now() + WORD_EVERY;
            _send("ignite", Value::record({{"method", "matches"}}));
        }
    } else if (!_finishing && now >= camp["ignite_end"].real()) {
        _finishing = true;
        _send("ignite_finish");
    } else if (!_finishing && Clock::now() >= _next_word) {
        _next_word = Clock::now() + WORD_EVERY;
        _send("ignite_hold");
    }
}

void landscape_camp::cancel_before_exit() {
    // The same rule as for a release, but without waiting for a fresh profile. A finish already
    // sent is left to take effect.
    if (_lighting && !_finishing && is_igniting(_camp()))
        _send("cancel");
    _lighting = false;
}
