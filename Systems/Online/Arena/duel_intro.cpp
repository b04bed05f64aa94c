#include "Systems/Online/Arena/duel_intro.h"

#include <algorithm>

#include "Data/Models/arena_model.h"
#include "Data/Models/rows.h"
#include "Platform/Core/number.h"
#include "Platform/Interface/art.h"
#include "Systems/Audio/game_audio.h"
#include "Systems/Online/Arena/arena_layout.h"
#include "Systems/Online/Arena/duel_view.h"
#include "Systems/Retro/Windows/retro_loading_screen.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr int NUMBER = 29;
constexpr const char* WEAPONS = "Data/Art/Retro/ui/arena/weapons/";
constexpr Colour DUSK{0.025f, 0.024f, 0.017f, 0.6f}, LAMP{1, 0.45f, 0.12f, 0.23f};
constexpr double FADES = 0.25, SLIDES = 0.85;
// Weapons come to rest crossed.
constexpr double TILT = 38 * PI / 180, APART = 0.55, DOWN = 0.54, LONGEST = 460, HIGH = 0.18;
constexpr double LINE = 70;

}

duel_intro::duel_intro() : Layer(NUMBER) {
    set_name("DuelIntro");
    join_group(duel_view::GROUP);
    set_updating(true);
}

Value duel_intro::section(const Value& snapshot) {
    return snapshot["duel"]["phase"].view() == "intro" ? snapshot["duel"] : Value();
}

void duel_intro::assemble() {
    add<Shade>(RetroLoadingScreen::INK)->fill_parent();
    auto* pit = add(even_art(Picture::load("Data/Art/Retro/loading/duel.png")));
    pit->set_fit(Art::Fit::cover);
    pit->fill_parent();
    add<Shade>(DUSK)->fill_parent();
    auto* glow = add<Art>(Picture::load("Data/Art/UI/Masks/radial_glow.png"), Art::Fit::stretch);
    glow->set_tint(LAMP);
    glow->fill_parent();
    if (game_audio* audio = game_audio::current())
        audio->set_music("duel_music");
    arena_layout::play("duel_intro", -4);
}

void duel_intro::_write(const std::string& text, int points, double down, const Colour& colour) {
    soft_label* line = add(FieldTheme::label(text, points, colour));
    line->set_wrapped(true);
    line->set_align(Align::center, Fill::start);
    line->anchor({{0.04, down, 0.96, down}, {0, 0, 0, LINE}});
}

void duel_intro::show(const Value& duel) {
    if (_weapons[0])
        return;
    const Value &arena = duel["arena"], &players = duel["players"];
    const bool ranked = arena["mode"].view() == "ranked";
    _write(ranked ? "РЕЙТИНГОВЫЙ БОЙ" : "ДУЭЛЬ", 48, 0.18, FieldTheme::GOLD);
    for (size_t i = 0; i < _weapons.size(); i++) {
        const Value &actor = duel["actors"][players[i].text()], card = rows::find(arena["cards"], "id", players[i]);
        std::string name = actor["name"].text();
        if (ranked && !card.is_null())
            name += " · " + arena_model::rank(card["rank"].whole(1))["name"].text();
        _write(name, 23, i == 0 ? 0.34 : 0.7, FieldTheme::TEXT);
        _weapons[i] = add<Art>(Picture::load(weapon_icon(actor)));
        _weapons[i]->set_hard(true);
        _weapons[i]->set_needs_room(false);
        _weapons[i]->set_mirrored(i == 1);
    }
    _write("ПОДПОЛЬНАЯ АРЕНА", 14, 0.83, FieldTheme::GOLD);
    update(0);
}

std::string duel_intro::weapon_icon(const Value& actor) {
    std::string weapon = actor["field"]["weapon"]["item_id"].text();
    if (weapon.empty() || weapon == "unarmed") {
        weapon = "unarmed";
        for (const char* slot : {"melee", "secondary_weapon", "primary_weapon"})
            if (const Value& worn = actor["equipment"][slot]; worn.is_record())
                weapon = worn["definition_id"].text();
    }
    // A new one may have nothing but an icon yet.
    for (const char* folder : {WEAPONS, "Data/Art/Retro/icons/"})
        if (const std::string path = folder + weapon + ".png"; Picture::exists(path))
            return path;
    return std::string(WEAPONS) + "unarmed.png";
}

void duel_intro::update(double seconds) {
    _age += seconds;
    set_opacity(std::clamp(_age / FADES, 0.0, 1.0));
    const double left = 1 - std::clamp(_age / SLIDES, 0.0, 1.0), come = 1 - left * left * left;
    const Size room = size(), weapon{std::min(0.9 * room.x, LONGEST), HIGH * room.y};
    double side = -1;
    for (Art* one : _weapons) {
        if (!one)
            continue;
        const Point middle{room.x / 2 + side * (room.x * (1 - come) + APART * weapon.y * come), DOWN * room.y};
        one->put({middle - weapon / 2, weapon});
        one->set_turn(side * TILT * come);
        side = 1;
    }
}
