// npc_portrait.h
// The painted portrait of somebody who lives in the sector.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Picture/picture.h"

namespace npc_portrait {

// None for somebody whom nobody has painted.
Picture whole(std::string_view npc);
// What pages show that cut him off above his hands, by the path of his portrait: without the thing that he holds there.
std::string talking(const std::string& path);
// A square with the face; the sign for "somebody" in place of a missing one.
Picture face(std::string_view npc);

}
