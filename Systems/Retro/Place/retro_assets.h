// retro_assets.h
// Pictures, models, sounds and finishes that all 3D places share. Equal requests give the very same thing, so that
// walls with one look become one mesh. In winter, pictures come in their winter form wherever there is one.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Picture/picture.h"
#include "Platform/Space/mesh.h"

namespace RetroAssets {

// Packaged paths by name.
std::string texture_path(std::string_view name);
std::string sprite_path(std::string_view name);
std::string model_picture_path(std::string_view name);

// "winter" or "autumn": that of the place being built.
const std::string& season();
void set_season(std::string_view season);

// Empty for a missing file.
Picture texture(std::string_view path);
Picture sprite(std::string_view name);
Mesh model(std::string_view name);
// The packaged path of a sound by its file name, from whatever folder of sounds has it; empty where none does.
std::string sound(std::string_view file);

constexpr Colour WHITE{};
// A wall, floor or roof by the name of its picture; without that, the plain colour.
Finish surface(std::string_view name, const Colour& tint = WHITE, const Colour& otherwise = {0.45f, 0.43f, 0.40f});
// With holes where the picture is transparent.
Finish cutout(std::string_view path, const Colour& otherwise = {0.3f, 0.2f, 0.15f}, const Colour& tint = WHITE);
// A flat picture that turns to the camera. Always a new one, to be tinted by whoever asked.
Finish billboard(std::string_view path, const Colour& tint = WHITE);
Finish color(const Colour& colour);

// Finishes of roofs bear this mark: burned houses have none.
constexpr std::string_view ROOF = "roof";

// What only places left long ago have used is forgotten; the last three are kept.
void begin_place(std::string_view place);

}
