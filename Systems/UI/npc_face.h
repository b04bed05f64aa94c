// npc_face.h
// Somebody's face, cut from his portrait: for rows and headings that tell of him.
#pragma once
#include <string_view>

#include "Platform/Picture/picture.h"

// Of the portrait at that packaged path; the theme's figure where there is none.
Picture npc_face(std::string_view portrait);
