// card_styles.h
// Boxes with a look of their own: letters, toasts, and the cards of rewards, achievements and the black market.
#pragma once
#include "Systems/UI/kit_style.h"

class parchment_style : public StyleBox {
public:
    explicit parchment_style(const Sides& margins = 22) : StyleBox(margins) {}
    void draw(Canvas& canvas, const Rect& area) override;
};

// A paper plate with a soft shadow; with a piece of the kit, that piece and its own shadow.
class notification_paper : public StyleBox {
public:
    explicit notification_paper(Picture plate = {}, const Sides& margins = 32);
    void use_kit(std::shared_ptr<kit_picture> piece);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    Picture _plate;
    std::shared_ptr<kit_picture> _kit;
};

struct reward_look {
    bool premium = false;
    Colour rarity = rgb(0x929ca1);
    bool available = false;
    bool claimed = false;

    bool operator==(const reward_look&) const = default;
};

class reward_material : public StyleBox {
public:
    explicit reward_material(const reward_look& look = {}) : StyleBox(10), _look(look) {}
    const reward_look& look() const { return _look; }
    void set_look(const reward_look& look);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    reward_look _look;
};

class achievement_frame : public StyleBox {
public:
    // Tiers 1 to 4.
    explicit achievement_frame(int tier = 1, bool earned = false);
    void set(int tier, bool earned);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    int _tier;
    bool _earned;
    Style _plate;
};

// A frame over a box that lies beneath it; either may be missing.
class market_frame : public StyleBox {
public:
    explicit market_frame(Picture texture = {}, Style background = {}, double corner = 27)
        : StyleBox(16), _texture(std::move(texture)), _background(std::move(background)), _corner(corner) {}
    void set_background(Style background);
    void set_corner(double corner);
    void draw(Canvas& canvas, const Rect& area) override;

private:
    Picture _texture;
    Style _background;
    double _corner;
};
