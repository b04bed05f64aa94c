#include "Systems/Field/fishing_fx.h"

#include <algorithm>
#include <cmath>

#include "Data/Models/item_catalog.h"
#include "Systems/Inventory/item_icon.h"

namespace {

// Seconds that a cast takes.
constexpr double FLIGHT = 0.6;

}

void fishing_fx::cast_to(Point target, bool flies) {
    _scene.target = target;
    _scene.out = true;
    _scene.flight = flies ? 0 : 1;
    _scene.bite = _scene.reeling = false;
}

void fishing_fx::clear() {
    _scene.out = _scene.bite = _scene.reeling = false;
}

// Rings that begin one after the other.
void fishing_fx::splash(Point at, bool strong) {
    for (int i = 0; i < (strong ? 3 : 2); i++)
        _scene.ripples.push_back({at, -0.16 * i, 1.3 + 0.2 * i, (strong ? 46.0 : 30.0) + 10 * i});
}

void fishing_fx::caught(std::string_view item_id) {
    _scene.catch_icon = item_icon::texture_for(item_catalog::peek(item_id));
    _scene.caught = 1;
    _scene.caught_at = _scene.target;
    splash(_scene.target, true);
}

bool fishing_fx::_beats(double every, double seconds) const {
    return std::floor(_scene.time / every) > std::floor((_scene.time - seconds) / every);
}

void fishing_fx::update(double seconds) {
    _scene.time += seconds;
    for (FishingScene::Ripple& ripple : _scene.ripples)
        ripple.age += seconds;
    std::erase_if(_scene.ripples, [](const FishingScene::Ripple& ripple) { return ripple.age >= ripple.life; });
    _scene.caught = std::max(0.0, _scene.caught - 1.25 * seconds);
    if (!_scene.out)
        return;
    if (_scene.flight < 1) {
        _scene.flight = std::min(1.0, _scene.flight + seconds / FLIGHT);
        if (_scene.flight >= 1)
            splash(_scene.target, false);
        return;
    }
    if (!_scene.reeling && _beats(2.6, seconds))
        _scene.ripples.push_back({_scene.target, 0, 1.6, 22});
    if (_scene.bite && _beats(0.45, seconds))
        _scene.ripples.push_back({_scene.target, 0, 0.9, 30});
}
