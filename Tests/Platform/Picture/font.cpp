/*
 * Checks how a font breaks, shortens, measures and searches lines of text, with whatever real font
 * any_font finds. The break table and the shortening cases take their limits from sample strings
 * measured with that same font, so the expected lines hold for different fonts. Sizes passed to
 * measuring and breaking have to agree, which is why the wrapped helper fixes one size.
 */
#include "Platform/Picture/font.h"

#include <gtest/gtest.h>

#include "Tests/Platform/Picture/fonts.h"

using Lines = std::vector<std::string>;

namespace {

Lines wrapped(const Font& font, std::string_view text, double width) {
    const auto lines = font.wrap(text, 20, width);
    return {lines.begin(), lines.end()};
}

}

TEST(font, breaks_lines_where_a_reader_expects_it) {
    const Font font = any_font();
    ASSERT_TRUE(font.exists());
    // Room for ten letters а, so cases can be counted by hand: "аааа аааа" is eight letters and a
    // blank and fits, while a further " аааа" does not.
    const double ten = font.width("аааааааааа", 20);
    struct Case {
        const char* text;
        Lines lines;
    };
    const Case cases[] = {
        {"", {""}},
        {"аааа аааа", {"аааа аааа"}},
        {"аааа аааа аааа", {"аааа аааа", "аааа"}},
        {"аааааааааа аа", {"аааааааааа", "аа"}},
        // Blanks hang over the edge, but stay where nothing is broken.
        {"аааааааааа    аа", {"аааааааааа", "аа"}},
        {"аа  аа", {"аа  аа"}},
        {"  аа", {"  аа"}},
        {"аа\n\nаа\n", {"аа", "", "аа", ""}},
        {"ааааааааааааа", {"аааааааааа", "ааа"}},
        {"а ааааааааааааа", {"а", "аааааааааа", "ааа"}},
        {"аааа-ааааааааа", {"аааа-", "ааааааааа"}},
        // No line begins with a dash or ends with a number or a single letter, if it can be helped.
        {"аааа аааа — аа", {"аааа", "аааа — аа"}},
        {"аааааааааа — аа", {"аааааааааа", "— аа"}},
        {"аааа «В 10 аа»", {"аааа", "«В 10 аа»"}},
        {"1 аааааааааа", {"1", "аааааааааа"}},
        // A dot between two facts gives way to the break, whether it would have fitted or not.
        {"аааа аааа · аа", {"аааа аааа", "аа"}},
        {"аааааааааа · аа", {"аааааааааа", "аа"}},
        {"· аа · аа", {"· аа · аа"}},
    };
    for (const Case& c : cases)
        EXPECT_EQ(wrapped(font, c.text, ten), c.lines) << c.text;
    // Even without any room a line holds one character.
    EXPECT_EQ(wrapped(font, "ёж", 0), (Lines{"ё", "ж"}));
}

TEST(font, lines_break_alike_at_every_scale) {
    const Font font = any_font();
    const std::string text = "Пропускной пункт закрыт до утра: ждите у ворот или ищите обход через старую подстанцию.";
    for (const double size : {12.0, 24.0, 31.7})
        for (int width = 4; width < 30; width++) {
            // The width is a multiple of the size, so both calls ask for the same layout, once
            // enlarged by 1.37. Rounding that depended on the size would move a break.
            const auto lines = font.wrap(text, size, width * size);
            EXPECT_EQ(lines, font.wrap(text, size * 1.37, width * size * 1.37));
            for (const std::string_view line : lines)
                EXPECT_LE(font.width(line, size), width * size + 0.02);
        }
    // What was measured fits into its own width.
    EXPECT_EQ(font.wrap(text, 23.3, font.width(text, 23.3)).size(), 1u);
}

TEST(font, shortens_with_an_ellipsis) {
    const Font font = any_font();
    const double width = font.width("Путники…", 24);
    EXPECT_EQ(font.shortened("Путники", 24, width), "Путники");
    EXPECT_EQ(font.shortened("Путники из Твердына", 24, width), "Путники…");
    // A width of 1 has room for nothing, and the result is empty rather than a lone ellipsis.
    EXPECT_EQ(font.shortened("Путники", 24, 1), "");
    EXPECT_EQ(font.lines("один два три", 24, font.width("один…", 24), 2), (Lines{"один", "два…"}));
    // The width is ample here: the ellipsis stands for the second line, which the limit of 1 cuts
    // off.
    EXPECT_EQ(font.lines("один\nдва", 24, 500, 1), (Lines{"один…"}));
    EXPECT_EQ(font.lines("один\nдва", 24, 500, 3), (Lines{"один", "два"}));
}

TEST(font, finds_the_caret) {
    const Font font = any_font();
    const std::string line = "Привет, ёж!";
    // Indices count characters, not bytes: the line has 11 characters in 19 bytes, and so 12
    // places for the caret, the last one behind the end.
    for (int i = 0; i <= 11; i++)
        EXPECT_EQ(font.index_at(line, 30, font.place_of(line, 30, i)), i);
    EXPECT_EQ(font.index_at(line, 30, 1e6), 11);
    EXPECT_EQ(font.index_at(line, 30, -5), 0);
}

// A family, a man of some trade, a flag.
TEST(font, small_pictures_joined_to_one_are_one) {
    const Font font = any_font();
    const double one = font.width("👨", 20);
    EXPECT_GT(one, 0);
    for (const char* joined : {"👨‍👩‍👧", "👨🏽‍🚀", "🇷🇺"})
        EXPECT_DOUBLE_EQ(font.width(joined, 20), one) << joined;
    // Without a joiner a new picture begins. Four flag letters pair up from the left into two
    // flags.
    for (const char* two : {"👨👩", "👨‍👩👧", "🇷🇺🇰🇿"})
        EXPECT_DOUBLE_EQ(font.width(two, 20), 2 * one) << two;
}

TEST(font, takes_damaged_texts_and_missing_files) {
    // \xD0 opens a two-byte character that \xFF cannot continue, and \xF0\x9F ends after two of
    // four bytes.
    EXPECT_GT(any_font().width("\xD0\xFF\xF0\x9F", 20), 0);
    const Font missing = Font::load("Data/Font/no_such_font.ttf");
    EXPECT_FALSE(missing.exists());
    EXPECT_EQ(missing.width("текст", 20), 0);
    EXPECT_EQ(missing.wrap("текст", 20, 10).size(), 1u);
}
