/*
 * Draws small scenes into unseen windows and targets, reads the pixels back and compares them with
 * worked out colours or with a second drawing of the same scene. Most tests go through drawn(),
 * which opens a window, begins the canvas, runs the given drawing, finishes and returns the image.
 * Reading comes after finish(), and difference() allows for rounding where blending or smoothing
 * takes part. Two tests also count draw calls, since batching and leaving out covered shapes
 * change the cost and not the look. The shaders are compiled in this process and once more in a
 * child process with a window opened the ordinary way.
 */
#include "Platform/Canvas/canvas.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "Platform/Canvas/prelude.h"
#include "Platform/Canvas/program.h"
#include "Platform/Core/format.h"
#include "Platform/Device/window.h"
#include "Tests/Platform/Picture/fonts.h"

namespace {

constexpr Pixel BLACK{0, 0, 0, 255};
constexpr Pixel WHITE{255, 255, 255, 255};

// What a small window shows after the drawing, at one pixel a unit.
template <class Draw>
Image drawn(int width, int height, const Draw& draw, const Colour& background = {0, 0, 0, 1}) {
    // The window and its canvas have the same size, so coordinates in the tests can be read as
    // pixels.
    const auto window = Window::unseen(Size(width, height));
    window->set_stretch({.canvas = Size(width, height)});
    Canvas canvas;
    // This has to be EXPECT, as ASSERT returns without a value and cannot be used in a function
    // that returns an image.
    EXPECT_TRUE(canvas.begin(*window, background));
    draw(canvas);
    canvas.finish();
    return canvas.image(*window);
}

// The largest difference in any one channel, so errors in several channels do not add up.
int difference(Pixel a, Pixel b) {
    return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b), std::abs(a.a - b.a)});
}

int difference(const Image& a, const Image& b) {
    // Images of different area start at 255, the greatest difference there is, and no tolerance
    // lets them pass.
    int most = a.area() == b.area() ? 0 : 255;
    for (int y = 0; y < a.height(); y++)
        for (int x = 0; x < a.width(); x++)
            most = std::max(most, difference(a.at(x, y), b.at(x, y)));
    return most;
}

}

TEST(canvas, blends_in_three_ways) {
    struct Case {
        const char* name;
        Blend blend;
        Colour colour;
        Pixel result;
    };
    // The background is 100 in every channel. For the first channel, half of normal is (200 + 100)
    // / 2 = 150 and half of add is 100 + 200 / 2 = 200. Multiply by 0x80 gives 100 * 128 / 255 =
    // 50, and at half strength the result is midway between that and the background, 75.
    const Case cases[] = {
        {"normal", Blend::normal, rgb(0xc86432), {200, 100, 50, 255}},
        {"normal, half", Blend::normal, rgb(0xc86432, 0.5f), {150, 100, 75, 255}},
        {"add", Blend::add, rgb(0xc86432), {255, 200, 150, 255}},
        {"add, half", Blend::add, rgb(0xc86432, 0.5f), {200, 150, 125, 255}},
        {"multiply", Blend::multiply, rgb(0xff8000), {100, 50, 0, 255}},
        {"multiply, half", Blend::multiply, rgb(0xff8000, 0.5f), {100, 75, 50, 255}},
        {"brighter than white is cut at the end", Blend::normal, {3, 0.5f, 0, 1}, {255, 128, 0, 255}},
    };
    for (const Case& c : cases) {
        const auto draw = [&](Canvas& canvas) {
            canvas.set_blend(c.blend);
            canvas.rect({1, 1, 2, 2}, c.colour);
        };
        const Image image = drawn(4, 4, draw, rgb(0x646464));
        EXPECT_LE(difference(image.at(1, 1), c.result), 1) << c.name;
        // The rectangle covers pixels 1 and 2 each way, so these two lie just outside it and must
        // keep the background exactly.
        EXPECT_EQ(image.at(0, 1), (Pixel{100, 100, 100, 255})) << c.name;
        EXPECT_EQ(image.at(3, 2), (Pixel{100, 100, 100, 255})) << c.name;
    }
}

TEST(canvas, clips_below_transforms) {
    const Image image = drawn(40, 40, [](Canvas& canvas) {
        // From here a unit u lies at pixel 10 + 2 * u, so the clip from 0 to 10 covers pixels 10
        // to 29.
        canvas.shift({10, 10});
        canvas.scale(2, 2);
        canvas.clip({0, 0, 10, 10});
        {
            const Canvas::Scope scope(canvas);
            // A clip can only narrow the one before it. This one asks for 5 to 15 and is left with
            // 5 to 10, which is pixels 20 to 29; visible() reports it in the units of the current
            // transform.
            canvas.clip({5, 5, 10, 10});
            canvas.rect({-50, -50, 100, 100}, {1, 0, 0, 1});
            EXPECT_EQ(canvas.visible(), Rect(5, 5, 5, 5));
        }
        // The scope has ended, so the outer clip holds again and the strip reaches from pixel 10
        // to 29, in rows 10 and 11.
        canvas.rect({-50, 0, 100, 1}, {1, 1, 1, 1});
    });
    EXPECT_EQ(image.at(20, 20), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(image.at(29, 29), (Pixel{255, 0, 0, 255}));
    // Each of these is one pixel past an edge of the red square or of the white strip.
    for (const auto& [x, y] : {std::pair{19, 20}, {20, 19}, {30, 29}, {29, 30}, {9, 10}, {30, 10}, {10, 12}})
        EXPECT_EQ(image.at(x, y), BLACK) << x << " " << y;
    EXPECT_EQ(image.at(10, 10), WHITE);
    EXPECT_EQ(image.at(29, 11), WHITE);
}

TEST(canvas, neighbours_meet_and_thin_things_stay) {
    for (const double scale : {0.37, 0.8, 1.25, 1.5}) {
        const Image image = drawn(60, 8, [&](Canvas& canvas) {
            canvas.scale(scale, scale);
            // The edges fall between pixels at these scales. Half transparent white shows both
            // faults: an overlap would be brighter than 128 and a gap darker.
            for (int i = 0; i < 60 / scale; i++)
                canvas.rect({static_cast<double>(i), 0, 1, 2 / scale}, {1, 1, 1, 0.5f});
            // At these scales 0.1 is far less than a pixel, yet the rectangle has to fill a whole
            // row in full white.
            canvas.rect({0, 4 / scale, 50, 0.1}, {1, 1, 1, 1});
            canvas.line({0, 6 / scale}, {20, 6 / scale}, {1, 1, 1, 1}, 0.1);
        });
        // Below a scale of 1 a rectangle is narrower than a pixel, and no even tone is expected.
        for (int x = 0; x < 60 && scale >= 1; x++)
            EXPECT_LE(std::abs(image.at(x, 0).r - 128), 1) << scale << " " << x;
        EXPECT_EQ(image.at(3, 4), WHITE) << scale;
        // The line lies exactly between rows 5 and 6, so either may take it.
        EXPECT_TRUE(image.at(3, 5) == WHITE || image.at(3, 6) == WHITE) << scale;
    }
}

TEST(canvas, parts_of_a_picture_do_not_bleed) {
    // Small ones share a texture with others, large ones have their own.
    for (const int side : {8, 300}) {
        Image sheet(2 * side, side, {255, 0, 0, 255});
        // Blue has red on both sides in the sheet, so smoothing that reads past the edge of the
        // part would show as purple.
        sheet.fill({side / 2, 0, side, side}, {0, 0, 255, 255});
        const Picture blue = Picture(sheet).part(Area{side / 2, 0, side, side});
        const Image image = drawn(64, 64, [&](Canvas& canvas) {
            canvas.picture(blue, {0, 0, 64, 32});
            // The scale makes the part exactly 16 high, the height of the strip. The tiles below
            // come out 5.5 by 11, so their edges fall inside pixels and the last row is cut.
            canvas.nine(blue, {0, 32, 64, 16}, {.margins = side / 4.0, .scale = 16.0 / side, .tiled_across = true});
            canvas.tiles(blue, {0, 48, 64, 16}, 11.0 / side);
        });
        for (int y = 0; y < 64; y++)
            for (int x = 0; x < 64; x++)
                ASSERT_EQ(image.at(x, y), (Pixel{0, 0, 255, 255})) << side << ": " << x << " " << y;
    }
}

TEST(canvas, draws_pictures_pixel_by_pixel) {
    Image sheet(3, 2);
    // Every pixel gets its own red and blue, so a swapped or turned one is noticed.
    for (int i = 0; i < 6; i++)
        sheet.set(i % 3, i / 3, {static_cast<uint8_t>(40 * i), 200, static_cast<uint8_t>(255 - 40 * i), 255});
    const Picture picture(sheet);
    const Image plain = drawn(9, 6, [&](Canvas& canvas) { canvas.picture(picture, {0, 0, 9, 6}, {.hard = true}); });
    EXPECT_EQ(plain, sheet.resized_hard(9, 6));
    const Image flipped = drawn(9, 6, [&](Canvas& canvas) {
        canvas.shift({9, 0});
        // Mirrored across by the negative scale and down by upside_down, the picture is turned by
        // half a circle. The shift comes first, to bring the mirrored picture back into the
        // window.
        canvas.scale(-1, 1);
        canvas.picture(picture, {0, 0, 9, 6}, {.hard = true, .upside_down = true});
    });
    EXPECT_EQ(flipped, sheet.resized_hard(9, 6).turned(2));
    const Image grey = drawn(3, 2, [&](Canvas& canvas) {
        canvas.tint({0.5f, 0.5f, 0.5f, 1});
        // The canvas tint of 0.5 and the picture tint of 2 cancel out, leaving only the lost
        // saturation. This fails if a tint above 1 is cut before the two are multiplied.
        canvas.picture(picture, {0, 0, 3, 2}, {.tint = {2, 2, 2, 1}, .saturation = 0, .hard = true});
    });
    Image expected = sheet;
    expected.saturate(0);
    EXPECT_LE(difference(grey, expected), 1);
}

TEST(canvas, text_is_as_sharp_when_scaled) {
    const Font font = any_font();
    const std::string text = "Съешь ещё булок";
    const auto at_scale = [&](double scale) {
        return drawn(300, 60, [&](Canvas& canvas) {
            // Size, place and outline are divided by the scale, so the text should cover the same
            // pixels each time. The difference must be 0, which rules out stretching letters that
            // were made for another size.
            canvas.scale(scale, scale);
            canvas.text(font, 36 / scale, {10 / scale, 40 / scale}, text,
                        {.colour = {1, 1, 1, 1}, .outline = 2 / scale, .outline_colour = {0.4f, 0, 0, 1}});
        });
    };
    const Image plain = at_scale(1);
    // Without this, a canvas that draws no text at all would pass the comparisons below.
    EXPECT_FALSE(plain == Image(300, 60, BLACK));
    EXPECT_EQ(difference(at_scale(1.5), plain), 0);
    EXPECT_EQ(difference(at_scale(3), plain), 0);
}

TEST(canvas, letters_survive_a_crowd_of_others) {
    const Font font = any_font();
    const std::string text = "Щёголь";
    const auto write = [&](Canvas& canvas) { canvas.text(font, 40, {4, 44}, text, rgb(0xffffff)); };
    // Many more than there is room for: pages are emptied on the way.
    const auto crowd = [&] {
        // Each size needs its own letters, so this asks for 300 sizes of three letters.
        for (int size = 30; size < 330; size++)
            drawn(200, 60, [&](Canvas& canvas) { canvas.text(font, size, {0, 50}, "Жук", rgb(0xffffff)); });
    };
    const Image before = drawn(200, 60, write);
    crowd();
    EXPECT_EQ(difference(drawn(200, 60, write), before), 0);
    Recording recording;
    // The recording is made on one canvas and replayed on another, after the crowd has had the
    // pages to itself. It must not depend on letters still lying where they were when it was
    // recorded.
    drawn(200, 60, [&](Canvas& canvas) { canvas.record(recording, [&] { write(canvas); }); });
    crowd();
    EXPECT_EQ(difference(drawn(200, 60, [&](Canvas& canvas) { canvas.replay(recording); }), before), 0);
}

TEST(canvas, an_updated_picture_is_drawn_anew) {
    // The small picture shares a texture and the large one has its own, so an update takes a
    // different path for each.
    for (const int side : {16, 300}) {
        Picture picture(Image(side, side, {255, 0, 0, 255}));
        const auto shown = [&] {
            return drawn(4, 4, [&](Canvas& canvas) { canvas.picture(picture, {0, 0, 4, 4}); }).at(2, 2);
        };
        EXPECT_EQ(shown(), (Pixel{255, 0, 0, 255}));
        picture.update(Image(side, side, {0, 255, 0, 255}));
        EXPECT_EQ(shown(), (Pixel{0, 255, 0, 255})) << side;
        // The new image has the same area in another shape, so the old place does not fit it and
        // the picture must take on the new size as well.
        picture.update(Image(side / 2, side * 2, {0, 0, 255, 255}));
        EXPECT_EQ(shown(), (Pixel{0, 0, 255, 255})) << side;
        EXPECT_EQ(picture.image(), Image(side / 2, side * 2, {0, 0, 255, 255}));
    }
}

TEST(canvas, a_recording_looks_like_the_drawing_itself) {
    const Font font = any_font();
    const Picture picture(Image(5, 5, {250, 120, 10, 255}));
    const auto shapes = [&](Canvas& canvas) {
        canvas.box({2, 2, 40, 30}, {.fill = rgb(0x405060), .border = rgb(0xffffff), .border_width = 1, .radius = 6});
        canvas.text(font, 16, {6, 20}, "Карта", rgb(0xffffff));
        // This scope and its clip are part of what is recorded, and must act within the clip that
        // place() has set.
        const Canvas::Scope scope(canvas);
        canvas.clip({10, 24, 8, 4});
        canvas.picture(picture, {4, 20, 30, 30}, {.hard = true});
    };
    const auto place = [](Canvas& canvas) {
        canvas.scale(1.5, 1.5);
        canvas.shift({10, 4});
        // The box reaches to 42, so this clip cuts its right side off.
        canvas.clip({0, 0, 38, 40});
        canvas.tint({1, 0.5f, 1, 1});
    };
    const Image direct = drawn(90, 60, [&](Canvas& canvas) {
        place(canvas);
        shapes(canvas);
    });
    Recording recording;
    const Image replayed = drawn(90, 60, [&](Canvas& canvas) {
        place(canvas);
        // An empty recording fits nothing, which tells a caller that it has to record first.
        EXPECT_FALSE(canvas.fits(recording));
        // Recording does not draw by itself. If it did, the smooth edges would be laid down twice
        // and differ from the direct drawing.
        canvas.record(recording, [&] { shapes(canvas); });
        canvas.shift({3, 3});
        // A recording can be moved, so a shift leaves it usable. A change of scale does not, since
        // its shapes and letters were worked out for the old one.
        EXPECT_TRUE(canvas.fits(recording));
        canvas.shift({-3, -3});
        canvas.replay(recording);
        canvas.scale(2, 2);
        EXPECT_FALSE(canvas.fits(recording));
    });
    EXPECT_LE(difference(replayed, direct), 1);
}

TEST(canvas, a_target_shows_what_was_drawn_into_it) {
    const auto shapes = [](Canvas& canvas) {
        canvas.rect({2, 2, 10, 10}, rgb(0xff8040, 0.5f));
        canvas.disc({16, 8}, 6, rgb(0x4080ff));
    };
    Canvas canvas;
    Target target(24, 16);
    ASSERT_TRUE(canvas.begin(target));
    shapes(canvas);
    canvas.finish();
    // The target starts out transparent, and the colour comes back undimmed with its alpha beside
    // it: 255, 128, 64 at 128, and not 128, 64, 32.
    EXPECT_LE(difference(target.image().at(4, 4), {255, 128, 64, 128}), 2);
    EXPECT_EQ(target.image().at(0, 0), Pixel{});
    const Colour background = rgb(0x203040);
    // Drawing by way of the target must match drawing straight onto the background, also at the
    // half covered edge of the disc, where a wrong use of alpha would leave a dark or light rim.
    const Image through = drawn(
        24, 16,
        [&](Canvas& c) {
            c.picture(target.picture(), {0, 0, 24, 16}, {.hard = true});
        },
        background);
    EXPECT_LE(difference(through, drawn(24, 16, shapes, background)), 2);
}

TEST(canvas, what_a_copied_picture_covers_is_left_out_and_nothing_else) {
    Canvas canvas;
    Target green(8, 8), target(8, 8);
    ASSERT_TRUE(canvas.begin(green, rgb(0x00ff00)));
    canvas.finish();
    for (const double width : {8, 4}) {
        ASSERT_TRUE(canvas.begin(target));
        canvas.rect({0, 0, 8, 8}, rgb(0xff0000));
        // With replaces the picture overwrites what is beneath instead of blending with it. At
        // width 8 it hides the red rectangle completely, which is then left out, and one call
        // remains. At width 4 half of the red still shows, so both are drawn.
        canvas.picture(green.picture(), {0, 0, width, 8}, {.hard = true, .replaces = true});
        canvas.finish();
        EXPECT_EQ(canvas.calls(), width < 8 ? 2 : 1);
        EXPECT_EQ(target.image().at(2, 4), (Pixel{0, 255, 0, 255}));
        EXPECT_EQ(target.image().at(6, 4), (width < 8 ? Pixel{255, 0, 0, 255} : Pixel{0, 255, 0, 255}));
    }
}

TEST(canvas, a_filter_reads_what_lies_beneath) {
    Material adjust("picture_adjust");
    adjust.set("brightness", 0.5);
    adjust.set("saturation", 0);
    const Image image = drawn(8, 8, [&](Canvas& canvas) {
        canvas.rect({0, 0, 8, 4}, rgb(0xffffff));
        canvas.rect({0, 4, 8, 4}, rgb(0x00ff00));
        // The filter changes what has been drawn so far, from x = 2 on. White at half brightness
        // is 128, and green first becomes a grey of about 150, by its weight of 0.587, and then
        // 75. The red rectangle comes later and keeps its colour.
        canvas.filter(adjust, {2, 0, 6, 8});
        canvas.rect({6, 0, 2, 2}, rgb(0xff0000));
    });
    EXPECT_EQ(image.at(0, 0), WHITE);
    EXPECT_LE(difference(image.at(3, 1), {128, 128, 128, 255}), 1);
    EXPECT_LE(difference(image.at(3, 6), {75, 75, 75, 255}), 1);
    EXPECT_EQ(image.at(7, 1), (Pixel{255, 0, 0, 255}));
}

TEST(canvas, a_full_page_takes_few_calls) {
    const Font font = any_font();
    const Picture plate(Image(24, 24, {90, 100, 110, 255})), icon(Image(48, 48, {200, 180, 90, 255}));
    const auto window = Window::unseen({1600, 900});
    Canvas canvas;
    ASSERT_TRUE(canvas.begin(*window));
    for (int i = 0; i < 300; i++) {
        const Canvas::Scope scope(canvas);
        // The 300 cells fill the window, 20 across and 15 down. The remainder and the whole
        // division are taken before the multiplication by a fraction, so each cell starts on a
        // whole step.
        canvas.shift({i % 20 * 80.0, i / 20 * 60.0});
        canvas.clip({0, 0, 78, 58});
        canvas.nine(plate, {0, 0, 78, 58}, {.margins = 6});
        canvas.text(font, 15, {4, 20}, worded("Ящик %d", i), {.colour = rgb(0xffffff), .shadow_offset = {1, 1}});
        if (i % 3 == 0)
            canvas.box({4, 30, 60, 20},
                       {.fill = rgb(0x304050), .border = rgb(0x8090a0), .border_width = 1, .radius = 4});
        canvas.picture(icon, {50, 30, 20, 20}, {.tint = {1.2f, 1.2f, 1.2f, 1}});
    }
    canvas.finish();
    // Every cell has its own clip, shift, text and pictures, so this holds only if none of these
    // changes breaks a batch.
    EXPECT_LE(canvas.calls(), 4);
}

namespace {

// Every shader of the canvas, for both kinds of pictures.
void compile_all() {
    int count = 0;
    for (const std::string& file : packaged::list("Data/Shaders")) {
        const std::string source = packaged::text("Data/Shaders/" + file);
        // Only shaders that define this function go with the canvas prelude, and the others are
        // passed over.
        if (source.find("vec4 paint(vec2") == std::string::npos)
            continue;
        count++;
        for (const bool own : {false, true})
            EXPECT_TRUE(Program(file, canvas_parts::CORNERS, canvas_parts::prelude({.own = own}), source).works())
                << file;
    }
    // If nothing were found, by a wrong folder or a changed signature, the loop would pass without
    // compiling anything.
    EXPECT_GT(count, 0);
}

// A seen window has its own dialect of OpenGL, and its first row of pixels is the lower one.
void draw_in_a_real_window() {
    // SDL reads this when its video starts, so it must be set before the window is opened.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const auto window = Window::open("", {64, 48});
    if (!window)
        std::exit(2);
    window->set_stretch({.canvas = {64, 48}});
    Canvas canvas;
    // With none of its values set the material should leave the picture as it is, so the filter
    // tests only the copying of what lies beneath.
    const Material keep("picture_adjust");
    const bool began = canvas.begin(*window, rgb(0x102030));
    canvas.rect({0, 0, 10, 5}, rgb(0xff0000));
    canvas.filter(keep, {0, 0, 64, 48});
    canvas.finish();
    const Image image = canvas.image(*window);
    // The two pixels are the last inside the red rectangle and the first below it. An image read
    // upside down, or off by one row, fails on one of them.
    const bool right = began && image.at(9, 4) == Pixel{255, 0, 0, 255} && image.at(9, 5) == Pixel{16, 32, 48, 255};
    compile_all();
    // Failed expectations in the child process are not seen by the parent, so they are turned into
    // the exit code. Code 2 above means that no window could be opened.
    std::exit(right && !testing::Test::HasFailure() ? 0 : 1);
}

}

TEST(canvas, shaders_compile_for_phones) {
    ASSERT_TRUE(Window::has_graphics());
    compile_all();
}

TEST(canvas, draws_alike_in_a_real_window) {
    // In this style the child runs the test program anew instead of going on from a fork, so it
    // does not inherit graphics already started here.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(draw_in_a_real_window(), testing::ExitedWithCode(0), "");
}

// Their edges often lie on half a pixel, and each is worked out from the last.
TEST(canvas, tiles_leave_no_gap) {
    const Picture tile(Image(8, 8, WHITE));
    const auto window = Window::unseen({20, 900});
    window->set_stretch({.canvas = {24, 1080}});
    Canvas canvas;
    // A unit is 5 / 6 of a pixel in this window, so starts of 3, 9 and 15 lie at 2.5, 7.5 and 12.5
    // pixels.
    for (int start = 3; start < 60; start += 6) {
        ASSERT_TRUE(canvas.begin(*window));
        canvas.tiles(tile, {0, static_cast<double>(start), 24, 1000}, 2 / window->pixel());
        canvas.finish();
        const Image image = canvas.image(*window);
        // The start is in units but is used here as a row, which is always a little inside the
        // strip. The strip ends at row 835 or later, so 830 is inside it for every start.
        for (int y = start; y < 830; y++)
            EXPECT_EQ(image.at(10, y), WHITE) << start << ", " << y;
    }
}
