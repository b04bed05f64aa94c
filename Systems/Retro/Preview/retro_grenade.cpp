#include "Systems/Retro/Preview/retro_grenade.h"

#include "Platform/Scene/tree.h"
#include "Platform/Scene/tween.h"
#include "Platform/Space/lights.h"
#include "Platform/Space/sprite.h"
#include "Systems/Retro/Place/retro_assets.h"
#include "Systems/Retro/Place/retro_place.h"
#include "Systems/Retro/Preview/retro_fighter.h"
#include "Systems/Retro/Preview/retro_voice.h"

RetroGrenade::RetroGrenade(Point3 at, Point3 speed) : Thing(at), _ball{.place = at, .speed = speed} {}

const Solids& RetroGrenade::_solids() const {
    return above<RetroPlace>()->solids;
}

void RetroGrenade::assemble() {
    add<Sprite>(RetroAssets::texture("Data/Art/Retro/icons/rgd.png"))->set_height(0.22);
    set_stepping(true);
}

void RetroGrenade::step() {
    constexpr double TICK = 1.0 / 60;
    _solids().roll(_ball, TICK);
    place = _ball.place;
    _age += TICK;
    if (_age >= FUSE)
        _explode();
}

void RetroGrenade::_explode() {
    tree().for_group<RetroFighter>("retro_enemies", [this](RetroFighter& enemy) {
        const double distance = enemy.place.distance(place);
        const Point3 up{0, 0.3, 0};
        if (distance <= RADIUS && _solids().sees(place + up, enemy.place + up))
            enemy.hurt(static_cast<int64_t>(70 * (1 - distance / RADIUS)) + 10, place);
    });
    _flash();
    exploded.emit(place);
    free_later();
}

void RetroGrenade::_flash() {
    auto* blast = parent()->add<Thing>(raised(place.ground()));
    blast->add<retro_voice>()->say("explosion.ogg");
    auto* fire = blast->add<Sprite>();
    fire->facing = Facing::fully;
    const RetroSheet sheet = RetroActor::sheet("fx/fx_explosion");
    const int frames = std::max(1, static_cast<int>(sheet.form["columns"].whole(1)));
    auto* light = blast->add<PointLight>();
    light->colour = {1, 0.65f, 0.3f};
    light->range = 12;
    light->place.y = 0.6;
    blast->tween()
        .slide(0.0, frames - 0.01, 0.6,
               [fire, sheet](double frame) {
                   fire->picture = sheet.picture.part(sheet.cell(0, static_cast<int>(frame)));
                   fire->set_width(4.5);
               })
        .call([fire] { fire->set_visible(false); })
        .with()
        .slide(6.0, 0.0, 0.45, [light](double energy) { light->energy = energy; })
        .wait(1.5)
        .call([blast] { blast->free_later(); });
}
