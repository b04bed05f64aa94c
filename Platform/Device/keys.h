// keys.h
// Keys as numbers that may be stored: a printable key is its upper-case character (W is 87, 1 is 49), every other one
// lies above all characters. Left and right Shift, Control and Alt are one key each.
#pragma once
#include <string>

namespace keys {

constexpr int OTHER = 1 << 30;
constexpr int ENTER = OTHER | 40;
constexpr int ESCAPE = OTHER | 41;
constexpr int BACKSPACE = OTHER | 42;
constexpr int TAB = OTHER | 43;
constexpr int SPACE = ' ';
constexpr int F1 = OTHER | 58;
constexpr int F11 = OTHER | 68;
constexpr int F12 = OTHER | 69;
constexpr int INSERT = OTHER | 73;
constexpr int HOME = OTHER | 74;
constexpr int PAGE_UP = OTHER | 75;
constexpr int DELETE = OTHER | 76;
constexpr int END = OTHER | 77;
constexpr int PAGE_DOWN = OTHER | 78;
constexpr int RIGHT = OTHER | 79;
constexpr int LEFT = OTHER | 80;
constexpr int DOWN = OTHER | 81;
constexpr int UP = OTHER | 82;
constexpr int PAD_ENTER = OTHER | 88;
constexpr int CONTROL = OTHER | 224;
constexpr int SHIFT = OTHER | 225;
constexpr int ALT = OTHER | 226;

// What a caption calls a key: "W", "Пробел", "Shift". Empty for a number that is no key.
std::string name(int key);

}
