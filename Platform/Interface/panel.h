// panel.h
// A style box with content: each child fills the room within the box's margins, unless it has an anchor. `Margin` is
// the same without a look.
#pragma once
#include "Platform/Interface/control.h"

class Panel : public Control {
public:
    Panel();

    // Without one of its own it wears the theme's "panel".
    void set_style(Style style) { override("panel", std::move(style)); }

protected:
    // Around all children.
    virtual Sides margins() const { return _style->margins(); }

    void restyle() override;
    double least_width() override;
    double least_height(double width) override;
    double wanted_width() override;
    void arrange() override;
    void draw(Canvas& canvas) override;

private:
    Style _style;
};

class Margin : public Panel {
public:
    explicit Margin(const Sides& margins = {}) : _margins(margins) { set_kind("Margin"); }
    void set_margins(const Sides& margins);

protected:
    Sides margins() const override { return _margins; }

private:
    Sides _margins;
};
