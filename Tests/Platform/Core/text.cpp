// Texts, numbers in texts, and what must come out the same on every machine.
#include "Platform/Core/text.h"

#include <gtest/gtest.h>

#include "Platform/Core/colour.h"
#include "Platform/Core/format.h"
#include "Platform/Core/hash.h"
#include "Platform/Core/number.h"
#include "Platform/Core/plane.h"
#include "Platform/Core/random.h"

namespace {

TEST(text, counts_and_cuts_characters) {
    EXPECT_EQ(text::length("Ёлка\xFF!"), 6u);
    EXPECT_EQ(text::first("Аврорск", 3), "Авр");
    EXPECT_EQ(text::part("Аврорск", 3, 2), "ор");
    EXPECT_EQ(text::part("Ян", 5), "");
    EXPECT_EQ(text::upper("зона № 5, ёлка"), "ЗОНА № 5, ЁЛКА");
    EXPECT_EQ(text::lower("СЕРВЕР"), "сервер");
    EXPECT_EQ(text::trim(" \t Ян Волк\u00A0\n"), "Ян Волк");
    EXPECT_EQ(text::trim("   "), "");
    EXPECT_EQ(text::replace("a-b-c", "-", "+"), "a+b+c");
    EXPECT_LT(text::natural_order("Ящик 2", "ящик 10"), 0);
    EXPECT_EQ(text::natural_order("Дом 02", "дом 2"), 0);
    EXPECT_LT(text::natural_order("Ёж", "Жук"), 0);
    EXPECT_FALSE(text::is_plain_id("../secret"));
}

TEST(format, puts_texts_together) {
    EXPECT_EQ(worded("%d из %s: %.1f %%", 2.9, "ста", 0.25), "2 из ста: 0.3 %");
    EXPECT_EQ(worded("%02d:%02d %+d %+d %5d|", 7, 5, 3, -3, -42), "07:05 +3 -3   -42|");
    EXPECT_EQ(worded("%s", std::string("100 %d")), "100 %d");
    EXPECT_EQ(worded("%08x", 48879), "0000beef");
    struct Case {
        double number;
        int decimals;
        const char* shown;
    };
    for (const Case& c : {Case{1.005, 2, "1.01"},
                          {-0.04, 1, "0.0"},
                          {2.5, 0, "3"},
                          {-2.5, 0, "-3"},
                          {1e20, 1, "100000000000000000000.0"},
                          {0.1499, 1, "0.1"}})
        EXPECT_EQ(fixed(c.number, c.decimals), c.shown);
    EXPECT_EQ(short_decimals(2.50, 2), "2.5");
    EXPECT_EQ(short_decimals(40, 2), "40");
    EXPECT_EQ(plain(40.0), "40");
    EXPECT_EQ(grouped(-1234567), "-1 234 567");
}

TEST(random, draws_the_same_everywhere) {
    Random random(2026);
    const uint32_t first[] = {random.next(), random.next(), random.next()};
    Random again(2026);
    for (const uint32_t draw : first)
        EXPECT_EQ(again.next(), draw);
    for (int i = 0; i < 1000; i++) {
        const int64_t drawn = random.whole(-2, 2);
        EXPECT_TRUE(drawn >= -2 && drawn <= 2);
    }
    EXPECT_EQ(text_hash("аврора"), text_hash("аврора"));
    EXPECT_EQ(text_hash("a"), 0xE40C292Cu);
}

TEST(plane, transforms_undo_themselves) {
    const Transform there = Transform::shift({3, 4}) * Transform::turn(0.7) * Transform::scale(2, 3);
    const Point back = there.undone()(there({5, -6}));
    EXPECT_NEAR(back.x, 5, 1e-12);
    EXPECT_NEAR(back.y, -6, 1e-12);
    EXPECT_FALSE((Rect{0, 0, 2, 2}).overlaps({2, 0, 2, 2}));
    EXPECT_NEAR(wrapped(2.5 * PI), PI / 2, 1e-9);
    EXPECT_EQ(Colour::from_hex("#ff8000").hex(), "ff8000");
    EXPECT_EQ(Colour::from_hex("zz8000", rgb(0x123456)).hex(), "123456");
}

}
