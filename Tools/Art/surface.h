// surface.h
// The skin of metal, paper and walls: a few tones between two colours, in patches, streaks and scratches that repeat
// without a seam.
//   tones      [dark, …, light]: the colours in between are mixed
//   steps      how many tones there are (7)
//   patches    [[width, height, share], …] in pixels: how large they are and how much they weigh
//   specks     share of what varies from pixel to pixel
//   joints     [width, height, shift, depth] of the boards, bricks or tiles it is made of, each row moved by `shift`
//   scratches  how many, along the grain
//   seed       another of the same kind
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Picture/image.h"

Image surface(const Value& row, int width, int height);
