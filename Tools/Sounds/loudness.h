// loudness.h
// How loud people find a sound.
#pragma once
#include <cstddef>

// Of its loudest 400 ms, in LUFS; of what lasts over eleven seconds all in all, as one hears music and places. One
// channel counts as heard from both sides.
double loudness(const float* samples, size_t frames, size_t channels, int rate);
