// chrome_palette.h
// The worn look of the interface: colours and pictures keep 68 % of their distance from grey.
//
// Do it once, where a colour or picture enters: style boxes, `FieldTheme::label` and `FieldTheme::icon` do it
// themselves.
#pragma once
#include "Platform/Picture/picture.h"

namespace chrome_palette {

constexpr float SATURATION = 0.68f;

Colour color(const Colour& source, float saturation = SATURATION);
// A copy, made once for each picture; parts share that of their whole. For what is drawn by oneself `Look::saturation`
// does the same and costs nothing.
Picture texture(const Picture& source, float saturation = SATURATION);
// That of a large one may be made as slow work, by `worn`: it is what `texture` gives once it is kept.
std::vector<Image> worn(Image image);
void keep(const Picture& source, std::vector<Image> sizes);

}
