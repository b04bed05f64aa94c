#include "Systems/Retro/Preview/retro_hud.h"

#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Systems/UI/ui_theme.h"

namespace {

constexpr Colour RED{0.86f, 0.2f, 0.16f}, STEEL{0.62f, 0.72f, 0.78f}, AMBER{0.98f, 0.66f, 0.24f},
    LABEL{0.86f, 0.84f, 0.78f};

const Font& title_font() {
    return FieldTheme::BODY_FONT;
}
const Font& body_font() {
    return FieldTheme::CAPTION_FONT;
}

void draw_plate(Canvas& canvas, const Rect& area) {
    canvas.rect(area.grown(3), rgb(0, 0.55f));
    canvas.rect(area, {0.13f, 0.13f, 0.12f, 0.92f});
    canvas.outline(area, {0.42f, 0.4f, 0.36f}, 2);
    canvas.outline(area.grown(-4), {0.22f, 0.21f, 0.19f}, 1);
    for (const double x : {area.x + 6, area.right() - 6})
        for (const double y : {area.y + 6, area.bottom() - 6})
            canvas.disc({x, y}, 2.5, {0.5f, 0.48f, 0.44f});
}

void draw_centred(Canvas& canvas, Point at, const std::string& text, double size) {
    const double width = body_font().width(text, size);
    draw_plate(canvas, {at.x - width / 2 - 22, at.y - size - 10, width + 44, size + 26});
    canvas.text(body_font(), size, {at.x - width / 2, at.y + 4}, text, LABEL);
}

void draw_shadowed(Canvas& canvas, Point at, const std::string& text, double size, const Colour& colour) {
    canvas.text(title_font(), size, at + Point{2, 2}, text, rgb(0, 0.7f));
    canvas.text(title_font(), size, at, text, colour);
}

}

void RetroHud::assemble() {
    fill_parent();
    set_pointer(Pointer::ignores);
    set_updating(true);
}

void RetroHud::toast(std::string text, double seconds) {
    _message = std::move(text);
    _message_time = seconds;
}

void RetroHud::update(double seconds) {
    _message_time -= seconds;
    _hit -= seconds;
    _hurt = toward(_hurt, 0, 2.5 * seconds);
    redraw();
}

Rect RetroHud::_bar() const {
    return {10, size().y - 138, size().x - 20, 128};
}

Rect RetroHud::slot_rect(int index) const {
    const Rect bar = _bar();
    return {bar.right() - 4 * 92 - 14 + 92 * index, bar.y + 20, 84, bar.height - 34};
}

void RetroHud::draw(Canvas& canvas) {
    if (!player)
        return;
    if (_hurt > 0)
        _draw_hurt(canvas);
    _draw_crosshair(canvas);
    _draw_names(canvas);
    if (!prompt.empty())
        draw_centred(canvas, {size().x / 2, size().y * 0.62}, (touch_mode ? "" : "[E]  ") + prompt, 26);
    if (_message_time > 0)
        draw_centred(canvas, {size().x / 2, size().y * 0.3}, _message, 24);
    _draw_bar(canvas);
}

void RetroHud::_draw_hurt(Canvas& canvas) const {
    const double strength = 0.45 * _hurt;
    const auto red = [strength](double share) { return Colour{0.7f, 0, 0, static_cast<float>(strength * share)}; };
    for (int i = 0; i < 4; i++) {
        const double thick = 60 + 40 * i;
        const Colour colour = red(0.5 - 0.1 * i);
        canvas.rect({0, 0, size().x, thick}, colour);
        canvas.rect({0, size().y - thick, size().x, thick}, colour);
        canvas.rect({0, 0, thick, size().y}, colour);
        canvas.rect({size().x - thick, 0, thick, size().y}, colour);
    }
    canvas.rect(inside(), red(0.25));
}

void RetroHud::_draw_crosshair(Canvas& canvas) const {
    const Point c = size() / 2;
    for (const Point way : {Point{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
        canvas.line(c + way * 6, c + way * 16, rgb(0, 0.5f), 4);
        canvas.line(c + way * 6, c + way * 16, rgb(0xffffff, 0.8f), 2);
    }
    for (const Point way : {Point{1, 1}, {-1, 1}, {1, -1}, {-1, -1}})
        if (_hit > 0)
            canvas.line(c + way * 8, c + way * 18, {1, 0.3f, 0.2f}, 3);
}

void RetroHud::_draw_names(Canvas& canvas) const {
    draw_plate(canvas, {18, 16, title_font().width(location_name, 26) + 40, 46});
    canvas.text(title_font(), 26, {38, 49}, location_name, LABEL);
    constexpr const char* LOGO = "СЕКТОР  ТВЕРДЫН";
    draw_shadowed(canvas, {size().x - 24 - title_font().width(LOGO, 24), 46}, LOGO, 24, {0.85f, 0.82f, 0.76f});
    if (rats_total == 0)
        return;
    const bool clear = rats_killed >= rats_total;
    const std::string count = clear ? worded("ЗАЧИЩЕНО: %d / %d", rats_killed, rats_total)
                                    : worded("КРЫСЫ: %d / %d", rats_killed, rats_total);
    draw_shadowed(canvas, {size().x / 2 - title_font().width(count, 26) / 2, 44}, count, 26,
                  clear ? Colour{0.6f, 0.9f, 0.5f} : AMBER);
}

void RetroHud::_draw_bar(Canvas& canvas) const {
    const Rect bar = _bar();
    draw_plate(canvas, bar);
    const Rect portrait{bar.x + 12, bar.y + 12, 128, 104};
    if (constexpr const char* FACE = "Data/Art/UI/Profile/portrait122.png"; Picture::exists(FACE))
        canvas.picture(Picture::load(FACE), portrait, {.hard = true});
    canvas.outline(portrait, {0.05f, 0.05f, 0.05f}, 2);
    const double start = bar.x + 160, room = (slot_rect(0).x - 12 - start) / 3;
    const auto panel = [&](int i) { return Rect{start + i * room, bar.y + 12, room - 10, 104}; };
    const auto share = [](int64_t value) { return static_cast<double>(value) / 100; };
    _draw_stat(canvas, panel(0), "ЗДОРОВЬЕ", std::to_string(player->health), RED, share(player->health));
    _draw_stat(canvas, panel(1), "БРОНЯ", std::to_string(player->armor), STEEL, share(player->armor));
    _draw_stat(canvas, panel(2), "ПАТРОНЫ",
               player->reloading > 0 ? "ПЕРЕЗАРЯДКА" : worded("%d / %d", player->mag, player->reserve), AMBER, -1);
    _draw_slot(canvas, 0, "ai2", player->medkits, "H");
    _draw_slot(canvas, 1, "rgd", player->grenades, "G");
    _draw_slot(canvas, 2, {}, 0, {});
    _draw_slot(canvas, 3, {}, 0, {});
}

void RetroHud::_draw_stat(Canvas& canvas, const Rect& area, std::string_view caption, const std::string& value,
                          const Colour& colour, double share) const {
    canvas.rect(area, {0.08f, 0.08f, 0.08f, 0.85f});
    canvas.outline(area, {0.3f, 0.29f, 0.26f}, 2);
    canvas.text(body_font(), 22, area.place() + Point{16, 30}, caption, LABEL);
    const double letters = text::length(value) >= 10 ? 26 : 46;
    canvas.text(title_font(), letters, area.place() + Point{16, 88}, value, rgb(0, 0.6f));
    canvas.text(title_font(), letters, area.place() + Point{14, 86}, value, colour);
    if (share >= 0) {
        const Rect meter{area.x + 110, area.y + 58, area.width - 126, 20};
        canvas.rect(meter, {0.03f, 0.03f, 0.03f});
        canvas.rect({meter.place(), {meter.width * std::clamp(share, 0.0, 1.0), meter.height}}, colour.darkened(0.15f));
        canvas.outline(meter, {0.35f, 0.33f, 0.3f}, 1);
        return;
    }
    for (int i = 0; i < 3; i++) {
        const Point at{area.right() - 70 + 16 * i, area.y + 50};
        canvas.rect({at, {10, 38}}, {0.78f, 0.6f, 0.3f});
        canvas.rect({at, {10, 10}}, {0.55f, 0.38f, 0.2f});
    }
}

void RetroHud::_draw_slot(Canvas& canvas, int index, std::string_view picture, int64_t count,
                          std::string_view key) const {
    const Rect slot = slot_rect(index);
    canvas.rect(slot, {0.06f, 0.06f, 0.06f, 0.9f});
    canvas.outline(slot, {0.36f, 0.34f, 0.3f}, 2);
    if (picture.empty())
        return;
    const std::string path = "Data/Art/Retro/icons/" + std::string(picture) + ".png";
    if (Picture::exists(path))
        canvas.picture(Picture::load(path), {slot.center() - Point{26, 30}, {52, 52}},
                       {.tint = Colour().with_alpha(count > 0 ? 1 : 0.3f), .hard = true});
    canvas.text(title_font(), 22, {slot.right() - 22, slot.bottom() - 8}, std::to_string(count), LABEL);
    if (!touch_mode)
        canvas.text(body_font(), 15, slot.place() + Point{6, 18}, key, Colour{0.6f, 0.58f, 0.52f});
}
