// enemy_status.h
// The plate over an enemy's head: name, health, level; for bosses a panel that tells which kinds of damage hurt them.
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "Platform/Canvas/canvas.h"
#include "Platform/Core/value.h"
#include "Systems/UI/ui_theme.h"

class canvas;
struct EnemyRow;

namespace enemy_status {

struct Cell {
    std::string_view kind = {};
    std::string_view label = {};
    // This kind hurts it.
    bool passes = false;
    Rect rect = {};
};

struct Plate {
    // It found a place.
    bool visible = false;
    std::string hp = {}, level = {}, level_number = {}, title = {};
    // Size of the letters.
    int points = 24;
    Rect bar = {};
    // Where the mark of its awareness goes, even where no plate found a place.
    Point awareness = {};

    // Of an ordinary plate: where its lines begin, and its badge.
    Point hp_at = {}, name_at = {};
    Rect badge = {};

    // Of a boss: the panel, the labels' size and the icons' side, the four kinds of damage, and whether signs are
    // explained.
    Rect panel = {};
    int small = 0;
    double icon = 0;
    std::vector<Cell> cells = {};
    bool legend = false;

    // All that it covers, with the mark; empty where it found no place.
    Rect area() const;
};

// What is over the figure's head at `anchor`, and what the plate must keep clear of.
struct Around {
    Point anchor = {};
    // The figure itself; empty for nothing.
    Rect occupied = {};
    std::vector<Rect> reserved = {};
};

// The body that gets a plate: null for the dead, for those who aren't shown, and for those whom the dark hides.
Value shown_body(const ::canvas& host, const EnemyRow& enemy);
Plate layout(const Value& body, Size bounds, const Around& around, bool compact = false);
void paint(Canvas& canvas, const Plate& plate, const Value& body, const Colour& level_tint = FieldTheme::TEXT);

}
