// Pictures are made anew when, and only when, something that went into them changed.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "Platform/Picture/font.h"

namespace fs = std::filesystem;

namespace {

class Workshop : public testing::Test {
protected:
    void SetUp() override { write("words.txt", "old"); }
    void TearDown() override { fs::remove_all(_house); }

    void write(const std::string& file, const std::string& content) {
        fs::create_directories((_house / file).parent_path());
        std::ofstream(_house / file) << content;
        // Files are told apart by their times, which are coarse on some disks.
        fs::last_write_time(_house / file, fs::file_time_type::clock::now() + std::chrono::seconds(++_writes));
    }
    void write_rows(const std::string& rows) {
        write("Tools/Art/Recipes/test.json",
              R"([{"brush": "plate", "to": "Data/%s.png", "rows": {)" + rows +
                  R"(}}, {"brush": "copy", "to": "Data/%s.txt", "rows": {"words": {"from": "words.txt"}}}])");
    }

    // Names of the files that a run made; "fault" when it told one.
    std::set<std::string> run() {
        for (const std::string& name : made())
            fs::last_write_time(_house / "made/Data" / name, LONG_AGO);
        const std::string house = _house.string(), cache = "XDG_CACHE_HOME=" + house + "/cache ";
        const int code = std::system((cache + MAKE_ART " " + house + " " + house + "/made >/dev/null 2>&1").c_str());
        std::set<std::string> fresh;
        for (const std::string& name : made())
            if (fs::last_write_time(_house / "made/Data" / name) != LONG_AGO)
                fresh.insert(name);
        if (code != 0)
            fresh.insert("fault");
        return fresh;
    }
    void remove(const char* file) { fs::remove(_house / file); }
    std::set<std::string> made() const {
        std::set<std::string> names;
        if (fs::is_directory(_house / "made/Data"))
            for (const auto& entry : fs::directory_iterator(_house / "made/Data"))
                names.insert(entry.path().filename().string());
        return names;
    }

private:
    static constexpr fs::file_time_type LONG_AGO{};
    const fs::path _house = fs::temp_directory_path() / ("make_art_" + std::to_string(getpid()));
    int _writes = 0;
};

using Names = std::set<std::string>;

TEST_F(Workshop, makes_only_what_changed) {
    const std::string a = R"("a": {"size": [4, 4], "rings": [], "fill": "#ffffff"})";
    const std::string b = R"("b": {"size": [4, 4], "rings": [], "fill": "#000000"})";
    write_rows(a + ", " + b);
    EXPECT_EQ(run(), (Names{"a.png", "b.png", "words.txt"}));
    EXPECT_EQ(run(), Names{});
    write_rows(a + R"(, "b": {"size": [4, 4], "rings": [], "fill": "#ff0000"})");
    EXPECT_EQ(run(), Names{"b.png"});
    write("words.txt", "new");
    EXPECT_EQ(run(), Names{"words.txt"});
    write("Tools/Art/Brushes/plate.cpp", "// Another way to paint plates.");
    EXPECT_EQ(run(), (Names{"a.png", "b.png"}));
    remove("made/Data/a.png");
    EXPECT_EQ(run(), Names{"a.png"});
    write_rows(a);
    EXPECT_EQ(run(), Names{});
    EXPECT_EQ(made(), (Names{"a.png", "words.txt"}));
}

TEST_F(Workshop, tells_faults_and_makes_the_rest) {
    write_rows(
        R"("a": {"size": [4, 4], "rings": [], "fill": "#ffffff"}, "bad": {"size": [4, 4], "rings": [], "fill": {"tones": []}})");
    write("Tools/Art/Recipes/other.json",
          R"([{"brush": "icon", "to": "Data/%s.png", "rows": {"c": {"shape": "M0 0z", "of": "moon"}}}])");
    EXPECT_EQ(run(), (Names{"a.png", "fault", "words.txt"}));
}

TEST(made_fonts, have_every_sign_that_texts_use) {
    const Font pixels = Font::load("Data/Font/TverdynPixel.ttf"), signs = Font::load("Data/Font/Signs.ttf");
    // Counters rely on digits that stand six squares apart at size 15.
    EXPECT_NEAR(pixels.width("8", 15), 6, 1e-5);
    for (const char32_t sign : U"Жж8№₽")
        EXPECT_TRUE(sign == 0 || pixels.has(sign)) << static_cast<uint32_t>(sign);
    for (const char32_t sign : U"→★✓●▂▄█₽№✕⌖＋⌫")
        EXPECT_TRUE(sign == 0 || signs.has(sign)) << static_cast<uint32_t>(sign);
}

}
