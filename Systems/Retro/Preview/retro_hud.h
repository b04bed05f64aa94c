// retro_hud.h
// What the preview of 3D places shows over them: where one is, how one feels, what one carries.
#pragma once
#include <string>

#include "Platform/Interface/control.h"
#include "Systems/Retro/Preview/retro_player.h"

class RetroHud : public Control {
public:
    // To be set before it enters the tree.
    const RetroPlayer* player = nullptr;
    bool touch_mode = false;

    std::string location_name;
    int rats_total = 0, rats_killed = 0;
    // What the use key would do; empty for nothing.
    std::string prompt;

    void toast(std::string text, double seconds = 3);
    void flash_hurt() { _hurt = 1; }
    void flash_hit() { _hit = 0.15; }
    // Of the quick slots, 0 to 3.
    Rect slot_rect(int index) const;

protected:
    void assemble() override;
    void update(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    Rect _bar() const;
    void _draw_hurt(Canvas& canvas) const;
    void _draw_crosshair(Canvas& canvas) const;
    void _draw_names(Canvas& canvas) const;
    void _draw_bar(Canvas& canvas) const;
    void _draw_stat(Canvas& canvas, const Rect& area, std::string_view caption, const std::string& value,
                    const Colour& colour, double share) const;
    void _draw_slot(Canvas& canvas, int index, std::string_view picture, int64_t count, std::string_view key) const;

    std::string _message;
    double _message_time = 0, _hurt = 0, _hit = 0;
};
