#include "Systems/Combat/landscape_combat.h"

#include <algorithm>

#include "Data/Models/adventure_model.h"
#include "Data/Models/ecology_model.h"
#include "Data/Models/pvp_model.h"
#include "Data/Models/server_time.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Interface/scaled.h"
#include "Systems/Combat/environment_art.h"
#include "Systems/Landscape/concept_layout.h"
#include "Systems/Landscape/vovezev_os.h"
#include "Systems/Retro/Windows/loot_window.h"
#include "Systems/Settings/key_bindings.h"
#include "Systems/UI/art_frame.h"
#include "Systems/UI/large_picture.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/safe_frame.h"
#include "Systems/UI/safe_layout.h"

using namespace FieldTheme;

namespace {

constexpr Colour DANGER = rgb(0xed6868), DEATH = rgb(0xd9140f);
constexpr double BUTTON = 62;
// Seconds on the floor before somebody comes by himself, and between two attempts.
constexpr double LIES = 5, AGAIN = 3;
// Radians a second.
constexpr double SEEKING = 2;

struct Immunity {
    const char* kind;
    const char* name;
    const char* picture;
    const char* hint;
};
constexpr Immunity IMMUNITIES[] = {{"physical", "PhysicalImmunity", "Data/Art/Icons/physical_immune.svg",
                                    "Физический урон не действует. Уязвим только к энергии."},
                                   {"chemical", "ChemicalImmunity", "Data/Art/Icons/chemical_immune.svg",
                                    "Полная невосприимчивость к химическому урону"}};

double seconds_until(const Value& profile, const Value& moment) {
    return moment.real() - server_time(profile);
}

}

landscape_combat::landscape_combat() {
    set_name("LandscapeCombat");
    set_updating(true);
}

void landscape_combat::assemble() {
    _build();
}

std::string landscape_combat::_group() const {
    const std::string phase = _encounter()["phase"].text();
    if (phase == "search_loot")
        return "loot";
    return phase == "warning" || phase == "search" || phase == "loot" || phase == "defeat" ? phase : "sync";
}

Value landscape_combat::_key() const {
    return Value::list({_group(), _encounter()["id"], _encounter()["loot"], _encounter()["weapons"]});
}

void landscape_combat::update_profile(const Value& newer) {
    device_page::update_profile(newer);
    if (adventure_model::locked(profile) && _key() != _shown)
        _build();
    _tick();
}

void landscape_combat::_build() {
    clear();
    _loot = nullptr;
    _countdown = nullptr;
    _flee = _wake = nullptr;
    _seeker = nullptr;
    status = nullptr;
    _shown = _key();
    const std::string group = _group();
    // Without the device around it nobody else makes it readable on a phone.
    const auto enlarged = [this]() -> Control& { return *add<Scaled>(safe_layout::phone() ? safe_frame::LARGER : 1); };
    if (group == "warning") {
        _build_warning(enlarged());
    } else if (group == "search") {
        _build_search(enlarged());
    } else if (group == "defeat") {
        add<Shade>(rgb(0x000000), false)->set_name("DeathBlack");
        _build_death(enlarged());
    } else if (group == "loot") {
        const bool fell = _encounter()["phase"].view() == "loot";
        _loot = add<loot_window>(profile, _encounter()["loot"],
                                 fell ? adventure_model::enemy(profile)["name"].text() : std::string());
        _loot->fill_parent();
        _loot->finished.connect(this, [this](const Value& selection) { _ask("finish", selection); });
    } else {
        // One still sees who came out of the wood, in the dusk behind the words.
        auto* scene = add<large_picture>("Data/Art/Environment/attack_warning.png");
        scene->set_tint({0.45f, 0.45f, 0.45f});
        scene->keep(0.7);
        scene->fill_parent();
        auto* wait = enlarged().add(label("Подготовка полевого боя…", 30, GOLD));
        wait->set_align(Align::center);
    }
    _tick();
}

// --- Before the fight

void landscape_combat::_build_warning(Control& parent) {
    auto* sides = parent.add<Row>();
    sides->set_name("CombatColumns");
    sides->set_gap(8);
    Column* left = concept_layout::panel(*sides, 1.55);
    auto* heading = left->add<Row>();
    concept_layout::text(*heading, "НАПАДЕНИЕ", 45, DANGER);
    _add_enemy(*heading);
    auto* scene = left->add<Control>();
    scene->set_name("AttackIllustration");
    scene->set_least(0, 240);
    scene->set_stretch(1, 1);
    scene->set_clips(true);
    scene->add<large_picture>("Data/Art/Environment/attack_warning.png")->fill_parent();
    art_frame::attach(*scene);

    Column* right = concept_layout::panel(*sides);
    static_cast<Control*>(right->parent())->set_least(460, 0);
    Scroll* scroll = concept_layout::hinted_scroll(*right);
    auto* words = scroll->add<Column>();
    words->set_gap(14);
    _add_odds(*words);
    _add_attacker(*words);

    auto* answers = right->add<Row>();
    answers->set_gap(8);
    const auto add_answer = [&](Control& parent, const char* name, std::string caption, std::function<void()> act) {
        soft_button* button = concept_layout::button(parent, std::move(caption), std::move(act));
        button->set_name(name);
        button->set_stretch(1);
        button->set_least(0, BUTTON);
        button->override("font_size", 30.0);
        VovezevOS::keep_wide(*button);
        offer(*button);
        return button;
    };
    primary(*add_answer(*answers, "BeginCombat", "Атаковать", [this] { _ask("attack"); }));
    const int64_t chance = ecology_model::flee_chance(profile, adventure_model::enemy(profile));
    _flee = add_answer(*answers, "FleeEncounter", worded("Сбежать · %d%%", chance), [this] { _ask("flee"); });
    add_answer(*right, "PrepareEquipment", "Экипировка", [this] { equipment_requested.emit(); });
}

void landscape_combat::_add_enemy(Control& heading) {
    const Value enemy = adventure_model::enemy(profile);
    for (const Immunity& one : IMMUNITIES) {
        if (enemy["resistances"][one.kind].real() < 100)
            continue;
        auto* mark = heading.add<Art>(Picture::load(one.picture, {48, 48}));
        mark->set_name(one.name);
        mark->set_least(48, 48);
        mark->set_tooltip(one.hint);
        mark->set_pointer(Pointer::passes);
        break;
    }
    heading.add(label(worded("Ур. %d", enemy["level"].whole(1)), 30, GOLD));
}

void landscape_combat::_add_odds(Control& column) {
    const Value enemy = adventure_model::enemy(profile);
    const adventure_model::Damage damage = adventure_model::incoming_range(profile);
    // He reads it in a hurry. On a phone both healths are seen at once.
    constexpr int WORDS = 30;
    const int title = safe_layout::phone() ? WORDS : 45;
    concept_layout::text(column, worded("Урон противника · %d–%d", damage.low, damage.high), WORDS, MUTED);
    if (enemy["id"].view() == "kolos_773")
        concept_layout::text(column, "Уязвим только к энергетическому урону", WORDS, GOLD);
    _countdown = concept_layout::text(column, "", title, GOLD);
    concept_layout::text(column, "На вас нападает: " + enemy["name"].text(), title);
    concept_layout::text(
        column, worded("Здоровье · противник: %d · вы: %d", enemy["health"].whole(), profile["health"].whole()), WORDS,
        GOLD);
    concept_layout::text(column,
                         std::string(key_bindings::enabled() ? "Двигайтесь клавишами, цельтесь мышью"
                                                             : "Двигайтесь левым стиком, цельтесь правым") +
                             " и удерживайте огонь. Используйте укрытия, следите за здоровьем и перезарядкой.",
                         WORDS, MUTED);
    const Value& weapons = _encounter()["weapons"];
    const auto hurts = [](const Value& weapon) { return weapon["damage_max"].real(weapon["damage"].real()) > 0; };
    if (weapons.empty())
        concept_layout::text(column, "Оружие не экипировано. Откройте экипировку или попробуйте отступить.", WORDS,
                             GOLD);
    else if (std::ranges::none_of(weapons.items(), hurts))
        concept_layout::text(
            column, "Экипированное оружие не наносит урон этому противнику. Смените оружие или попробуйте отступить.",
            WORDS, GOLD);
}

// Large, where the words leave room.
void landscape_combat::_add_attacker(Control& column) {
    const Value enemy = adventure_model::enemy(profile);
    const std::string path = worded("Data/Art/Encyclopedia/Creatures/%s.png", ecology_model::kind(enemy["id"].view()));
    if (!Picture::exists(path))
        return;
    // Beasts leave much of their picture empty.
    const Image whole = Image::load(path);
    auto* attacker = column.add<Art>(Picture(whole.part(whole.drawn())));
    attacker->set_name("Attacker");
    attacker->set_stretch(1, 1);
    attacker->set_material(even_pixels());
}

// --- A search outside the field

void landscape_combat::_build_search(Control& parent) {
    Column* column = concept_layout::panel(parent);
    concept_layout::text(*column, "Обыск местности", 45, GOLD);
    auto* stage = column->add<Control>();
    stage->set_name("BattleStage");
    stage->set_least(0, 200);
    stage->set_stretch(1, 1);
    stage->set_clips(true);
    auto* land = stage->add<Art>(environment_art::texture(profile), Art::Fit::cover);
    land->set_material(even_pixels());
    land->fill_parent();
    stage->add<Shade>(Colour{0.04f, 0.06f, 0.04f, 0.65f}, false)->fill_parent();
    constexpr double SIDE = 68;
    _seeker = stage->add(texture("search", {SIDE, SIDE}));
    _seeker->anchor({{0.5, 0.5, 0.5, 0.5}, {-SIDE / 2, -SIDE / 2, SIDE / 2, SIDE / 2}});
    art_frame::attach(*stage);
    _countdown = concept_layout::text(*column, "", 30, GOLD);
    _countdown->set_align(Align::center);
    concept_layout::text(*column, "Осматриваете местность и разбираете уцелевшие детали…", 20, MUTED)
        ->set_align(Align::center);
    auto* cancel = concept_layout::button(*column, "Отменить обыск", [this] { _ask("search_cancel"); });
    cancel->set_name("CancelSearch");
    concept_layout::compact(*cancel);
    offer(*cancel);
}

// --- Death

void landscape_combat::_build_death(Control& parent) {
    const Value death = pvp_model::death(profile);
    auto* column = parent.add<Column>();
    column->set_gap(24);
    column->set_align(Fill::center);
    auto* title = concept_layout::text(
        *column, death.empty() ? "Вы погибли!" : "Вас убил игрок\n" + death["killer_name"].text(), 60, DEATH);
    title->set_name("DeathTitle");
    title->set_align(Align::center);
    if (const std::string killer = ecology_model::killer(profile["adventure"]["death_marker"]);
        death.empty() && !killer.empty())
        concept_layout::text(*column, killer, 24, TEXT)->set_align(Align::center);
    if (!death.empty()) {
        _countdown = concept_layout::text(*column, "", 24, TEXT);
        _countdown->set_name("DeathCountdown");
        _countdown->set_align(Align::center);
        auto* kept =
            concept_layout::text(*column, "Деньги сохранены. Вернётесь с тем, что убийца не заберёт.", 20, MUTED);
        kept->set_name("DeathKept");
        kept->set_align(Align::center);
    }
    _wake = concept_layout::button(*column, "ВОЗРОДИТЬСЯ", [this] { _ask("recover"); });
    _wake->set_name("Recover");
    concept_layout::compact(*_wake, 420, 84);
    _wake->override("font_size", 30.0);
    primary(*_wake);
    offer(*_wake, _wait() <= 0);
    _wake->take_focus();
    _wakes_at = Clock::now() + LIES;
}

double landscape_combat::_wait() const {
    const Value death = pvp_model::death(profile);
    return death.empty() ? 0 : std::max(0.0, death["until"].real() + 0.5 - server_time(profile));
}

// --- Time

void landscape_combat::update(double seconds) {
    if (_seeker)
        _seeker->set_turn(_seeker->turn() + SEEKING * seconds);
    _tick();
}

void landscape_combat::_tick() {
    const std::string_view group = _shown[0].view();
    if (group == "warning") {
        _countdown->set_text("До нападения · " + countdown_clock(seconds_until(profile, _encounter()["deadline"])));
        const bool is_used = _encounter()["warning_flee_used"].boolean();
        if (is_used)
            _flee->set_text("Попытка побега использована");
        offer(*_flee, !is_used && server_time(profile) >= _encounter()["next_flee_at"].real());
    } else if (group == "search") {
        _countdown->set_text(
            worded("Обыск · %d сек.", countdown_seconds(seconds_until(profile, _encounter()["search_end"]))));
    } else if (group == "defeat") {
        const double wait = _wait();
        if (_countdown) {
            _countdown->set_visible(wait > 0);
            _countdown->set_text(
                worded("Возрождение через %d с · убийца может обыскать ваш крест", countdown_seconds(wait)));
        }
        offer(*_wake, wait <= 0);
        if (wait <= 0 && !busy() && Clock::now() >= _wakes_at) {
            _wakes_at = Clock::now() + AGAIN;
            _ask("recover");
        }
    }
}

void landscape_combat::request_ended(const std::string& action, int number, const request_failure* refusal) {
    // Whoever lies there is asked for again a little later.
    if (refusal && action == "recover")
        _wakes_at = std::max(_wakes_at, Clock::now() + AGAIN);
    device_page::request_ended(action, number, refusal);
}

bool landscape_combat::handle_back() {
    if (_group() != "loot")
        return false;
    if (_loot)
        _loot->finish(loot_window::Take::nothing);
    return true;
}

void landscape_combat::_ask(const std::string& action, Value payload) {
    if (busy())
        return;
    payload.set("encounter_id", _encounter()["id"]);
    action_requested.emit(action, std::move(payload));
}
