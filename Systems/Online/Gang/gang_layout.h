// gang_layout.h
// What the pages and windows of gangs are made of.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Interface/panel.h"
#include "Systems/UI/pixel_art.h"
#include "Systems/UI/ui_theme.h"

class Progress;
class Scroll;

// Rubles, or pieces: only digits can be typed.
class amount_field : public soft_line_edit {
public:
    explicit amount_field(std::string placeholder = {});
    int64_t amount() const;
    void set_amount(int64_t amount);

protected:
    std::string accepted(std::string text) const override;
};

// A dark plate among others in a list.
class gang_card : public Panel {
public:
    gang_card();
};

namespace gang_layout {

inline constexpr Colour GOOD = rgb(0x9fd08a), DEBT = rgb(0xe08a5a);

// A gang's colour, for words on a plate.
Colour ink(const Value& color);
// An emblem, or the sign of a rank, a resource, a kind of territory; its square stays empty where nobody drew it.
pixel_art* picture(Control& parent, const std::string& path, double side);
// A gang's emblem, drawn in one colour, in that of its banner.
void show_emblem(pixel_art& art, const Value& emblem, const Value& color);
// How far something has come: of `most`, or from `least` on.
void show_progress(Progress& bar, int64_t value, int64_t most, int64_t least = 0);

// A list that scrolls, with what belongs to it above and below. On a phone all of it scrolls together.
struct Listing {
    Scroll* scroll;
    Column *head, *list, *foot;
};
Listing listing(Control& parent);

}
