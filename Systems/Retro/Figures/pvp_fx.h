// pvp_fx.h
// How the arena's gear sets are seen: in the hand, on whoever wears them, and where their shots hit.
#pragma once
#include "Platform/Canvas/material.h"
#include "Platform/Interface/sparks.h"
#include "Platform/Space/particles.h"
#include "Systems/Retro/Figures/retro_actor.h"

namespace pvp_fx {

// The colour that the art of an item's set was drawn in: sets of the other side borrow their twin's. White for other
// items.
Colour drawn_accent(std::string_view item);
// A picture of the burst of its hits, 0 to 5; none for other items.
Picture burst(std::string_view item, int frame);
// Over a picture of the set: its accents glow.
Material glow_material(const Colour& accent, const Colour& drawn, double strength = 0.75);
// Glints that rise over the control's whole room.
Held<Sparks> sparks(const Colour& colour, int amount = 26);

// The set of which someone wears most, from two pieces on.
std::optional<RetroActor::SetGlow> worn(const Value& equipment);
// Motes that rise around someone who wears a whole set.
Held<Particles> aura(const Colour& colour, double height);

}
