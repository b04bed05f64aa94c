/*
 * Checks images as plain pixels (files, blending, cutting, turning, scaling) and then the pictures
 * that share such an image. Images of a few pixels with marked corners let the expected result be
 * worked out by hand. The last test needs a path that nothing in the process has loaded before,
 * since loaded pictures are remembered by path, even those whose file is missing.
 */
#include "Platform/Picture/image.h"

#include <gtest/gtest.h>

#include "Platform/Picture/picture.h"
#include "Platform/Picture/source.h"

namespace {

constexpr Pixel RED{255, 0, 0, 255};
constexpr Pixel BLUE{0, 0, 255, 255};

// The two marks differ and sit in opposite corners of an uneven shape, so no mirroring or turn
// looks like another.
Image corner_marked() {
    Image image(3, 2);
    image.set(0, 0, RED);
    image.set(2, 1, BLUE);
    return image;
}

}

TEST(image, keeps_every_byte_through_a_file) {
    // The alpha of a sheet carries marks, and transparent pixels have colours of their own.
    Image image(256, 2);
    // The first row takes alpha through 0 to 255 over a fixed colour; a detour through
    // premultiplied colour would lose the 7 and 200 at alpha 0. The second keeps alpha within 252
    // to 255, where values one step apart must stay apart.
    for (int x = 0; x < 256; x++) {
        image.set(x, 0, {static_cast<uint8_t>(x), 7, 200, static_cast<uint8_t>(x)});
        image.set(x, 1, {1, 2, 3, static_cast<uint8_t>(252 + x % 4)});
    }
    EXPECT_EQ(Image::read(image.png()), image);
}

TEST(image, refuses_damaged_files) {
    const std::string whole = Image(64, 64, RED).png();
    std::string torn = whole;
    // The length stays right, so only the checks inside the format can notice the change.
    torn[whole.size() / 2] ^= 0x55;
    const std::string files[] = {
        "",     "text",          whole.substr(0, 30),   whole.substr(0, whole.size() / 2), torn, "RIFF____WEBPVP8 ",
        "<svg", "<html></html>", std::string(100, '\0')};
    for (const std::string& bytes : files)
        EXPECT_TRUE(Image::read(bytes).empty()) << bytes.size();
}

TEST(image, reads_neither_for_ever_nor_what_no_card_can_draw) {
    using namespace std::string_literals;
    // 33 bytes are the PNG signature (8) and the header chunk (25). The chunk appended below
    // announces 9 bytes and brings 2, so a reader must give up at the end instead of waiting for
    // more.
    const std::string head = Image(64, 64, RED).png().substr(0, 33);
    EXPECT_TRUE(Image::read(head + "\0\0\0\x09pHYs\0\0"s).empty());
    // 16,383 pixels each way in a few bytes.
    const std::string webp = "RIFF\x24\0\0\0WEBPVP8L\x18\0\0\0\x2f\xfe\xbf\xff\x0f"s + std::string(20, '\0');
    EXPECT_TRUE(Image::read(webp).empty());
    for (const char* size : {"width='40000' height='10'", "viewBox='0 0 10 1e9'", "width='1e999' height='1'", ""})
        EXPECT_TRUE(
            Image::read(std::string("<svg xmlns='http://www.w3.org/2000/svg' ") + size + "><path d='M0 0h9v9z'/></svg>")
                .empty())
            << size;
}

TEST(image, draws_svg_at_the_wanted_size) {
    const char* drawing =
        "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 10 10' width='10' height='10'>"
        "<path d='M0 0h5v10h-5z' fill='#f00'/></svg>";
    EXPECT_EQ(Image::read(drawing).width(), 10);
    EXPECT_EQ(Image::read("<svg\nviewBox=\"0 0 12 7\"><path d='M0 0h5v10h-5z'/></svg>").area(), (Area{0, 0, 12, 7}));
    // The given area overrules the drawing's own 10 by 10. At four times the size the red half
    // ends at x = 20, between the two points looked at.
    const Image large = Image::read(drawing, {0, 0, 40, 40});
    EXPECT_EQ(large.area(), (Area{0, 0, 40, 40}));
    EXPECT_EQ(large.at(10, 20), RED);
    EXPECT_EQ(large.at(30, 20).a, 0);
}

TEST(image, lays_one_over_another_by_alpha) {
    struct Case {
        Pixel below, above, result;
    };
    // Alpha 51 is a fifth of 255, so red keeps 204 and blue adds 51. In the last case alpha is 128
    // + 128 * 127 / 255 = 191.75, and the colour is weighted by share: (200 * 128 + 100 * 63.75) /
    // 191.75 = 166.75, both rounded up.
    const Case cases[] = {
        {RED, BLUE, BLUE},
        {RED, {0, 0, 255, 0}, RED},
        {{9, 9, 9, 0}, {10, 20, 30, 40}, {10, 20, 30, 40}},
        {RED, {0, 0, 255, 51}, {204, 0, 51, 255}},
        {{100, 100, 100, 128}, {200, 200, 200, 128}, {167, 167, 167, 192}},
    };
    for (const Case& c : cases) {
        Image image(1, 1, c.below);
        image.blend(Image(1, 1, c.above), 0, 0);
        EXPECT_EQ(image.at(0, 0), c.result);
    }
}

TEST(image, is_cut_at_the_edges) {
    Image image(4, 4);
    const Image red(3, 3, RED);
    image.copy(red, -2, -2);
    image.copy(red, 3, 3);
    // The part is first cut to the 2 by 2 pixels that red has there. Placed at (3, -1), only its
    // lower left pixel lands inside, on (3, 0).
    image.blend(red, {1, 1, 9, 9}, 3, -1);
    image.copy(red, 9, 9);
    EXPECT_EQ(image.drawn(), (Area{0, 0, 4, 4}));
    EXPECT_EQ(image.at(0, 0), RED);
    EXPECT_EQ(image.at(3, 3), RED);
    EXPECT_EQ(image.at(3, 0), RED);
    EXPECT_EQ(image.at(3, 1), Pixel{});
    EXPECT_EQ(image.at(1, 0), Pixel{});
    EXPECT_EQ(image.part({3, 3, 5, 5}).area(), (Area{0, 0, 1, 1}));
    EXPECT_TRUE(image.part({4, 0, 2, 2}).empty());
}

TEST(image, turns_and_resizes) {
    const Image image = corner_marked();
    EXPECT_EQ(image.mirrored().at(2, 0), RED);
    EXPECT_EQ(image.upside_down().at(0, 1), RED);
    // A positive quarter turn is clockwise: the upper left mark goes to the upper right, and width
    // and height change places.
    EXPECT_EQ(image.turned(1).area(), (Area{0, 0, 2, 3}));
    EXPECT_EQ(image.turned(1).at(1, 0), RED);
    EXPECT_EQ(image.turned(-1).at(0, 2), RED);
    EXPECT_EQ(image.turned(2).at(2, 1), RED);
    EXPECT_EQ(image.turned(1).turned(-1), image);
    EXPECT_EQ(image.resized_hard(6, 4).at(1, 1), RED);
    EXPECT_EQ(image.resized_hard(6, 4).at(2, 1), Pixel{});
    EXPECT_EQ(image.resized_hard(6, 4).resized_hard(3, 2), image);
    // Transparent pixels lend their neighbours no colour.
    Image half(2, 1, RED);
    half.set(1, 0, {0, 255, 0, 0});
    // Colour is weighted by alpha, so the green adds nothing; alpha itself is the plain mean,
    // 127.5 rounded to 128.
    EXPECT_EQ(half.resized(1, 1), Image(1, 1, {255, 0, 0, 128}));
}

TEST(picture, shares_what_was_loaded_and_survives_a_missing_file) {
    EXPECT_FALSE(Picture::holds("Data/Art/no_such_picture"));
    const Picture missing = Picture::load("Data/Art/no_such_picture");
    EXPECT_TRUE(Picture::holds("Data/Art/no_such_picture.png"));
    EXPECT_FALSE(missing.exists());
    EXPECT_GT(missing.size().x, 0);
    EXPECT_EQ(missing.path(), "Data/Art/no_such_picture.png");
    EXPECT_EQ(missing, Picture::load("Data/Art/no_such_picture.png"));
    // Also in a page and in the 3D view, one after the other.
    const Image hatched = missing.image();
    EXPECT_NE(missing.source()->texture(), 0u);
    EXPECT_NE(missing.source()->texture(true), 0u);
    EXPECT_EQ(missing.image(), hatched);

    Picture picture(corner_marked());
    // Cut to the 2 by 2 pixels that exist. A part of a part counts from the outer part, so (1, 1)
    // below is (2, 1) of the whole, the blue mark.
    const Picture part = picture.part({1, 0, 9, 9});
    EXPECT_EQ(part.size(), Size(2, 2));
    EXPECT_EQ(part.part({1, 1, 1, 1}).image().at(0, 0), BLUE);
    EXPECT_EQ(part.whole(), picture);
    const uint64_t before = picture_changes();
    // The part was taken before this and still shows the new pixels, because it looks into the
    // shared source.
    picture.update(Image(3, 2, RED));
    EXPECT_EQ(part.image().at(1, 1), RED);
    EXPECT_NE(picture_changes(), before);
}
