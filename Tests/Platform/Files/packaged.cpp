#include "Platform/Files/packaged.h"

#include <gtest/gtest.h>

#include "Platform/Files/archive.h"
#include "Tests/user_folder.h"

TEST(packaged, later_layers_win_file_by_file) {
    const UserFolder folder;
    const auto put = [](const char* path) { ASSERT_TRUE(user_files::write(path, path)); };
    put("root/Data/a.txt");
    put("root/Data/Sub/b.txt");
    put("root/secret.txt");
    put("made/Data/a.txt");
    put("made/Data/made.txt");
    write_archive("first.zip", {{"Data/a.txt", "first"}, {"Data/Sub/new.txt", "first"}});
    write_archive("second.zip", {{"Data/a.txt", "second"}, {"Data/Deep/er/c.txt", "second"}});
    put("broken.zip");

    packaged::set_root(user_files::place("root"), user_files::place("made"));
    EXPECT_EQ(packaged::text("Data/a.txt"), "root/Data/a.txt");
    EXPECT_TRUE(packaged::lay_over("first.zip"));
    EXPECT_TRUE(packaged::lay_over("second.zip"));
    EXPECT_FALSE(packaged::lay_over("broken.zip"));

    struct Case {
        const char* path;
        const char* content;
    };
    const Case cases[] = {
        {"Data/a.txt", "second"},
        {"Data/Sub/new.txt", "first"},
        {"Data/Sub/b.txt", "root/Data/Sub/b.txt"},
        {"Data/made.txt", "made/Data/made.txt"},
        {"Data/none.txt", nullptr},
        {"Data/Sub", nullptr},
        {"Data/../secret.txt", "no"},
        {"", nullptr},
    };
    for (const Case& c : cases) {
        const bool reachable = c.content && std::string_view(c.content) != "no";
        EXPECT_EQ(packaged::exists(c.path), reachable) << c.path;
        EXPECT_EQ(packaged::read(c.path), reachable ? std::optional<std::string>(c.content) : std::nullopt) << c.path;
    }
    EXPECT_FALSE(packaged::exists(user_files::place("root/secret.txt")));
    EXPECT_EQ(packaged::list("Data"), (std::vector<std::string>{"Deep/", "Sub/", "a.txt", "made.txt"}));
    EXPECT_EQ(packaged::list("Data/Sub/"), (std::vector<std::string>{"b.txt", "new.txt"}));
}

TEST(packaged, ids_from_outside_stay_in_their_folder) {
    EXPECT_EQ(packaged::path("Data/Art/", "ak_74", ".png"), "Data/Art/ak_74.png");
    for (const char* id : {"", "../up", "Ak", "a/b", "a.b", "нож"})
        EXPECT_EQ(packaged::path("Data/Art/", id, ".png"), "") << id;
}
