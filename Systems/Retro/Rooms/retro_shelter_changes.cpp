// The house follows the live profile: four times a second it looks for what is new, shows it and celebrates it.
#include "Data/Models/shelter_model.h"
#include "Platform/Scene/tree.h"
#include "Platform/Scene/tween.h"
#include "Platform/Sound/placed_player.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/particles.h"
#include "Systems/Networking/auth_service.h"
#include "Systems/Networking/gang_service.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Rooms/retro_shelter.h"

namespace {

constexpr double LOOK_EVERY = 0.25;

// All of a shelter's record that is seen.
Value seen(const Value& profile) {
    const Value state = shelter_model::state(profile);
    // A missing or malformed part counts as an empty record, so a profile that gains an empty
    // "placed" doesn't look like a change to the house.
    const auto record = [&](std::string_view key) { return state[key].is_record() ? state[key] : Value::record(); };
    return Value::record({{"level", state["level"].whole(1)},
                          {"placed", record("placed")},
                          {"benches", record("benches")},
                          {"painting", state["painting"]["definition_id"].text()},
                          {"pet", state["pet"].text()}});
}

}

// The signed-in profile comes first, then the one the place carries. With neither, it hands back
// the profile already taken, so update() finds nothing new.
Value retro_shelter::_live_profile() const {
    if (in_tree())
        if (const auto* service = tree().first<gang_service>(gang_service::GROUP); service && service->auth)
            return service->auth->profile();
    return _place.shelter_profile.empty() ? _profile : _place.shelter_profile;
}

// Both fields change together: _profile is what the house is built from, _shown is what the next
// look compares with.
void retro_shelter::_take(const Value& profile) {
    _profile = profile;
    _shown = seen(profile);
}

void retro_shelter::update(double seconds) {
    if (!_house)
        return;
    // The fire moves in every frame, so this stands before the quarter-second gate.
    _flicker(seconds);
    _since_look += seconds;
    if (_since_look < LOOK_EVERY)
        return;
    _since_look = 0;
    const Value profile = _live_profile();
    // Most of a profile has nothing to do with the house. A change outside "shelter" ends here.
    if (same(profile["shelter"], _profile["shelter"]))
        return;
    // A change in the shelter that can't be seen is stored without a rebuild. Otherwise the check
    // above would let it through again at every look.
    if (seen(profile) != _shown)
        _show_changes(profile);
    else
        _profile = profile;
}

// Gives the slot to celebrate, or nothing. Later finds overwrite earlier ones: a raised bench
// beats a pet, a pet beats a painting, and that beats a placed piece. Something taken away is no
// news, as the loops go over what is there now.
std::string retro_shelter::_news(const Value& now) const {
    std::string where;
    for (const auto& [slot, piece] : now["placed"].entries())
        if (piece.text() != _shown["placed"][slot.view()].text())
            where = slot.text();
    // Neither is listed under "placed", so each is given the slot where it is seen. A new pet
    // leads to "pet_bed".
    for (const auto& [key, slot] : {std::pair("painting", "painting"), std::pair("pet", "pet_bed")})
        if (!now[key].text().empty() && now[key] != _shown[key])
            where = slot;
    for (const auto& [profession, level] : now["benches"].entries()) {
        const Value& bench = shelter_model::rules()["benches"][profession.view()];
        // Only a raised level counts: from 1 to 2 is news, from 2 to 2 isn't.
        if (level.whole(1) <= _shown["benches"][profession.view()].whole(1) || bench.empty())
            continue;
        // Benches are recorded by profession, not by slot, so the slot is the one that holds this
        // bench's item.
        for (const auto& [slot, piece] : now["placed"].entries())
            if (piece == bench["item"])
                where = slot.text();
    }
    return where;
}

void retro_shelter::_show_changes(const Value& profile) {
    const Value before = _shown;
    // Has to come before _take(), which overwrites the _shown that _news() compares with.
    // _rebuild() in turn comes after it, so that it works from the new profile.
    const std::string where = _news(seen(profile));
    _take(profile);
    _rebuild();
    // With the old slot still in _aim, set_aim() could return early and leave the rebuilt mark
    // grey.
    _aim.clear();
    if (!where.empty() || _shown["level"] != before["level"])
        celebrate(where);
}

void retro_shelter::celebrate(std::string_view slot) {
    // The middle of the room, for a new house level or a slot that isn't known.
    Point3 middle = at({4.5, 1.4, 3.5}), half{3, 1.2, 2.5};
    if (const Value& row = shelter_model::slot(slot); row["kind"].view() == "floor") {
        const Rect ground = _place.rect(row["rect"]);
        middle = raised(ground.center(), 0.5);
        half = {ground.width / 2, 0.4, ground.height / 2};
    } else if (!row.empty()) {
        const WallSpot spot = _wall_spot(row, 0.06);
        middle = spot.middle;
        // On the west wall the width runs along z, on the others along x. A spot 2 wide and 1 high
        // there gives {0.1, 0.5, 1}.
        half = spot.normal.x != 0 ? Point3{0.1, spot.size.y / 2, spot.size.x / 2}
                                  : Point3{spot.size.x / 2, spot.size.y / 2, 0.1};
    }
    auto* sparks = add<Particles>(ParticleLook{.count = 90,
                                               .life = 1.9,
                                               .room = half * 2,
                                               .spread = 62 * M_PI / 180,
                                               .slowest = 0.25,
                                               .fastest = 1.1,
                                               .pull = {0, -0.38, 0},
                                               .braking = 0.5,
                                               .size = {0.028, 0.028},
                                               .colour = {1, 0.8f, 0.28f},
                                               .colours = {{0, {1, 0.95f, 0.65f}}, {1, {1, 0.55f, 0.1f, 0}}},
                                               .cover = Cover::added,
                                               .once = true},
                                  middle);
    // Three seconds outlast the 1.9 that a spark lives. The weak pointer covers sparks that were
    // freed before then.
    after(3, [sparks = Weak<Particles>(sparks)] {
        if (sparks)
            sparks->free_later();
    });
    auto* flash = add<PointLight>(middle + Point3{0, 0.6, 0});
    flash->colour = {1, 0.78f, 0.35f};
    flash->range = 4.5;
    flash->fading = 1.2;
    flash->tween().slide(2.4, 0.0, 1.3, [flash](double energy) { flash->energy = energy; }).call([flash] {
        flash->free_later();
    });
    const std::string path = RetroAssets::sound("shelter_place.wav");
    // Sparks and light have begun by now, so without the file the celebration is merely silent.
    if (path.empty())
        return;
    auto* sound = add<PlacedPlayer>(Sound::load(path), "SFX", middle);
    sound->range = 18;
    sound->finished.connect(sound, [sound] { sound->free_later(); });
    sound->play();
}
