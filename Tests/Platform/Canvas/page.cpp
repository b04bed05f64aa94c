/*
 * Draws one page with text, boxes, pictures, lines, polygons, blends and clips, and writes it out
 * as a PNG for the eye. Everything goes through a single canvas between begin() and finish(), in
 * an unseen window with one pixel to a unit, and scopes keep a transform, clip or blend from
 * reaching the next group. Only two things are checked by the test itself: the number of draw
 * calls for the whole page, and the background in a corner that nothing touches. How the shapes
 * look is left to whoever opens the picture.
 */
#include <gtest/gtest.h>

#include "Platform/Canvas/canvas.h"
#include "Platform/Core/number.h"
#include "Platform/Device/window.h"
#include "Tests/Platform/Picture/fonts.h"
#include "Tests/house.h"

namespace {

Image checked_sheet() {
    Image image(32, 16);
    for (int y = 0; y < 16; y++)
        for (int x = 0; x < 16; x++) {
            // The left half has checks of four pixels and the right half is plain red. Only the
            // left half is drawn below, so any red at the edge of a picture comes from the wrong
            // side of the sheet.
            image.set(x, y, (x / 4 + y / 4) % 2 ? Pixel{230, 180, 60, 255} : Pixel{60, 90, 160, 255});
            image.set(x + 16, y, {255, 0, 0, 255});
        }
    return image;
}

}

// Leaves a picture to look at: build/pictures/page.png.
TEST(page, shows_everything_the_canvas_draws) {
    // The fallback has to be set before the text is drawn, since the first line holds signs such
    // as ★ and ₽ beside its letters.
    Font::set_fallback(signs_font());
    const Font font = any_font();
    const auto window = Window::unseen({1200, 900});
    window->set_stretch({.canvas = {1200, 900}});
    Canvas canvas;
    ASSERT_TRUE(canvas.begin(*window, rgb(0x20262b)));

    canvas.text(
        font, 24, {20, 40},
        "Сектор Твердын: «Съешь же ещё этих мягких булок» → ★ ✓ ● ₽ "
        "№",
        {.colour = rgb(0xe8e4d8)});
    canvas.text(font, 45, {20, 90}, "Заголовок 45 «Ёж»",
                {.colour = rgb(0xf0c060), .shadow_offset = {2, 3}, .shadow = {0, 0, 0, 0.7f}});
    canvas.text(font, 30, {600, 90}, "С обводкой", {.colour = {1, 1, 1, 1}, .outline = 3});
    canvas.text(font, 14, {20, 115}, "Мелкий текст в 14 единиц: пропускная способность, шёлк, щит.",
                {.colour = rgb(0xb8c4c8)});
    // Both words share one baseline and one width of 200, so they should end up at opposite ends
    // of the same line.
    canvas.text(font, 24, {20, 150}, "вправо", {.colour = rgb(0xffffff), .align = Align::right, .width = 200});
    canvas.text(font, 24, {20, 150}, "влево", {.colour = rgb(0x80c0ff), .width = 200});

    canvas.box({20, 180, 200, 90}, {.fill = rgb(0x39434a), .border = rgb(0x8fa3ad), .border_width = 1});
    canvas.box({240, 180, 200, 90}, {.fill = rgb(0x39434a),
                                     .border = rgb(0x8fa3ad),
                                     .border_width = 2,
                                     .radius = 12,
                                     .shadow_size = 12,
                                     .shadow_offset = {0, 4}});
    canvas.box(
        {460, 180, 200, 90},
        {.fill = rgb(0x504038), .border = rgb(0xe0b060), .border_width = {6, 1, 1, 1}, .radius = {20, 0, 20, 0}});
    canvas.box({680, 180, 200, 90},
               {.fill = rgb(0x39434a, 0.5f), .border = rgb(0xff8080, 0.5f), .border_width = 4, .radius = 45});
    canvas.box({900, 180, 100, 90}, {.fill = rgb(0x2a6a4a), .radius = 3});

    const Picture sheet(checked_sheet());
    const Picture left = sheet.part({0, 0, 16, 16});
    canvas.picture(left, {20, 300, 96, 96}, {.hard = true});
    canvas.picture(left, {130, 300, 96, 96});
    canvas.picture(left, {240, 300, 96, 96}, {.tint = {1.6f, 1.6f, 1.6f, 1}, .hard = true});
    canvas.picture(left, {350, 300, 96, 96}, {.saturation = 0, .hard = true});
    canvas.tiles(left, {460, 300, 100, 96}, 2, {.hard = true});
    canvas.nine(left, {580, 300, 180, 96}, {.margins = 4, .scale = 3, .tiled_across = true}, {.hard = true});
    canvas.nine(left, {780, 300, 180, 96}, {.margins = 4, .scale = 3, .centre = false}, {.hard = true});
    {
        const Canvas::Scope scope(canvas);
        // The shift goes to the middle of the picture and the picture starts at -48, so the turn
        // is about its centre. The box and the text follow the same turn.
        canvas.shift({1060, 348});
        canvas.turn(-0.4);
        canvas.picture(left, {-48, -48, 96, 96}, {.hard = true});
        canvas.box({-48, 55, 96, 30}, {.fill = rgb(0x405060), .border = rgb(0xffffff), .border_width = 2, .radius = 8});
        canvas.text(font, 24, {-44, 78}, "повёрнут", {.colour = {1, 1, 1, 1}});
    }

    canvas.line({20, 420}, {220, 420}, rgb(0xffffff));
    canvas.line({20, 430}, {220, 470}, rgb(0xffffff));
    canvas.line({20, 440}, {220, 480}, rgb(0xffa040), 5);
    const Point zigzag[] = {{240, 480}, {280, 420}, {320, 480}, {360, 420}, {380, 480}, {390, 420}};
    canvas.lines(zigzag, rgb(0x80ff80), 4);
    canvas.ring({450, 450}, 28, rgb(0xc080ff), 3);
    canvas.arc({520, 450}, 28, -PI / 2, PI, rgb(0xffc040), 8);
    canvas.disc({590, 450}, 28, rgb(0x4090d0));
    std::vector<Point> star, moon;
    // Ten points in steps of a tenth of a circle, with radius 30 and 13 in turn, make a star with
    // five tips, the first one pointing up.
    for (int i = 0; i < 10; i++)
        star.push_back(Point{670, 450} + Point{0, i % 2 ? -13.0 : -30.0}.turned(i * PI / 5));
    canvas.polygon(star, rgb(0xffe060));
    for (const double width : {28.0, 12.0})
        for (int i = 0; i <= 30; i++) {
            // The wide arc goes round from the bottom to the top, and the narrow one runs
            // backwards from the top to the bottom. Both are 28 high, so they meet at the tips and
            // form one closed outline. If both ran the same way, the outline would cross itself.
            const double angle = PI / 2 + (width > 20 ? i : 30 - i) * PI / 30;
            moon.push_back({740 + width * std::cos(angle), 450 + 28 * std::sin(angle)});
        }
    canvas.polygon(moon, rgb(0xd0d8e8));
    canvas.gradient({800, 420, 150, 60}, rgb(0xff0000), rgb(0x00ff00), rgb(0x0000ff), rgb(0xffff00));
    canvas.outline({970, 420, 60, 60}, rgb(0xffffff), 2);

    canvas.rect({20, 510, 360, 60}, rgb(0x808080));
    for (const Blend blend : {Blend::normal, Blend::add, Blend::multiply}) {
        const Canvas::Scope scope(canvas);
        canvas.set_blend(blend);
        // The number of the blend sets the place, so the discs stand 110 apart, each partly on the
        // grey strip and partly past it.
        canvas.disc({80.0 + 110 * static_cast<int>(blend), 540}, 40, rgb(0xc06020, 0.8f));
    }
    {
        const Canvas::Scope scope(canvas);
        canvas.clip({420, 510, 100, 60});
        canvas.disc({470, 540}, 45, rgb(0x40c0a0));
        // The second clip is cut by the first, leaving x from 470 to 520 and y from 540 to 570.
        // The white disc therefore shows only in the lower right quarter of the green one.
        canvas.clip({470, 540, 100, 60});
        canvas.disc({470, 540}, 45, rgb(0xffffff));
    }
    double y = 600;
    for (const double scale : {0.75, 1.0, 1.25, 1.5, 2.0}) {
        const Canvas::Scope scope(canvas);
        canvas.shift({20, y});
        canvas.scale(scale, scale);
        canvas.text(font, 15, {0, 15},
                    "Один и тот же текст при любом масштабе: 12 500 ₽",
                    {.colour = rgb(0xe8e4d8)});
        canvas.outline({420, 0, 60, 15}, rgb(0xe8e4d8));
        // The step grows with the scale, so that larger lines do not run into each other: the
        // lines start at 600, 622, 650, 684 and 724.
        y += 24 * scale + 4;
    }
    canvas.finish();
    const Image shown = canvas.image(*window);
    user_files::write(HOUSE + "/build/pictures/page.png", shown.png());
    // Shapes, letters and pictures have to share calls for this to hold, although the page draws
    // far more than twelve things.
    EXPECT_LT(canvas.calls(), 12);
    EXPECT_EQ(shown.at(1190, 890), (Pixel{0x20, 0x26, 0x2b, 255}));
}
