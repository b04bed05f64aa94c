// views.h
// Photographs of the places for the title, loading cards, headings and stories: what Tools/preview/views.json lists.
//
// Each list has a path `to`, with the row's name in it, a `size` and a `lens` (degrees from top to bottom). A row:
//   map, room   where it is taken (its yard)
//   gang        {look, name, level, color, emblem}: whose hall it is
//   eye, at     [x, z] from where and whereto one looks, in metres from the room's north-western corner
//               (`eye` has a third number, the height)
//   tilt        degrees up
//   hour        "dawn", "morning", "noon", "evening", "sunset", "dusk", "night" or "discharge"
//   weather     "overcast", "rain", "fog" or "snow"; else it is clear
//   who         [[pictures of a figure, ahead, to the right, which way it looks], …], as the eye sees it
//   bright      less than 1 for what lies behind words
//   four        instead of all this: four such rows, which share the picture
#pragma once
#include <string>
#include <string_view>

class Tree;

// Takes all whose path holds the text, and writes them below that folder. False when one can't be taken.
bool take_views(Tree& tree, const std::string& folder, std::string_view which);
