/*
 * Exercises saving from the bottom up: whole files, a file written in parts, the typed settings
 * text and the sealed secret. Each test first makes a UserFolder and holds it to its end, and the
 * full listings count on that folder starting empty. The upper layers store ordinary files in it,
 * so the tests reach under them with user_files to spoil the stored bytes, then ask the upper
 * layer what it makes of them.
 */
#include "Platform/Files/user_files.h"

#include <gtest/gtest.h>

#include "Platform/Files/ini.h"
#include "Platform/Files/secret.h"
#include "Tests/user_folder.h"

TEST(user_files, write_replaces_whole_and_loses_nothing) {
    const UserFolder folder;
    EXPECT_TRUE(user_files::write("a/b/note.txt", "one"));
    // The length 4 is given because a view made from the bare literal would end at the leading
    // zero byte and be empty.
    EXPECT_TRUE(user_files::write("a/b/note.txt", std::string_view("\0two", 4)));
    EXPECT_EQ(user_files::read("a/b/note.txt"), std::string("\0two", 4));

    // Something else bears the name: it must survive.
    user_files::write("taken/inside.txt", "kept");
    // The name belongs to a folder here, so the write has to move it aside as "taken.bad-1",
    // contents included, before the file can take its place.
    EXPECT_TRUE(user_files::write("taken", "new"));
    EXPECT_EQ(user_files::read("taken"), "new");
    EXPECT_EQ(user_files::read("taken.bad-1/inside.txt"), "kept");

    // The way is barred by a file.
    EXPECT_FALSE(user_files::write("taken/more.txt", "x"));
    // The whole listing also shows that the refused write left nothing behind. Folders carry a
    // slash at the end, files don't.
    EXPECT_EQ(user_files::list(""), (std::vector<std::string>{"a/", "taken", "taken.bad-1/"}));
    EXPECT_EQ(user_files::list("a/b"), (std::vector<std::string>{"note.txt"}));
}

TEST(open_file, goes_on_where_a_download_stopped) {
    const UserFolder folder;
    OpenFile file;
    ASSERT_TRUE(file.open("pack.part", OpenFile::Start::keep));
    EXPECT_TRUE(file.write("01234567"));
    EXPECT_TRUE(file.close());

    ASSERT_TRUE(file.open("pack.part", OpenFile::Start::keep));
    EXPECT_EQ(file.size(), 8);
    EXPECT_TRUE(file.seek(6));
    EXPECT_EQ(file.read(1), "6");
    // Reading one byte at 6 leaves the place at 7, so "xyz" covers the old "7" and makes the file
    // 10 long. The cut to 9 then drops the "z".
    EXPECT_TRUE(file.write("xyz"));
    EXPECT_EQ(file.size(), 10);
    EXPECT_TRUE(file.cut(9));
    EXPECT_TRUE(file.close());
    EXPECT_EQ(user_files::read("pack.part"), "0123456xy");

    ASSERT_TRUE(file.open("pack.part", OpenFile::Start::empty));
    EXPECT_EQ(file.size(), 0);
}

TEST(ini, every_value_reads_back_with_its_type) {
    const UserFolder folder;
    // The text holds quotes and a line that looks like an entry of its own, so it breaks the file
    // unless it is escaped. 7 and 7.0 differ in kind alone.
    const Value values = Value::list({true, 7, 7.0, 0.35, "\"two\"\nlines = 1", Value::list({1, "a"}),
                                      Value::record({{"shape", "dot"}, {"size", 2}}), Value()});
    Ini file = Ini::open("settings.cfg");
    file.set("other", "карта = [1]", 1);
    int number = 0;
    for (const Value& value : values.items())
        file.set("game", "key" + std::to_string(number++), value);
    ASSERT_TRUE(file.save());

    file = Ini::open("settings.cfg");
    EXPECT_EQ(file.get("other", "карта = [1]"), 1);
    number = 0;
    for (const Value& value : values.items()) {
        const Value back = file.get("game", "key" + std::to_string(number++), "missing");
        EXPECT_EQ(back, value) << number;
        // The kind is compared apart from the value, so that 7.0 can't come back as 7 unnoticed.
        // The number has already moved on: a failure at key0 is reported as 1.
        EXPECT_EQ(back.kind(), value.kind()) << number;
    }
    file.erase("other");
    file.erase("game", "key0");
    EXPECT_EQ(file.get("game", "key0", "missing"), "missing");
    EXPECT_FALSE(Ini::read(file.text())->has("other", "карта = [1]"));
}

TEST(ini, a_damaged_file_is_used_as_far_as_it_goes_and_put_aside) {
    const UserFolder folder;
    // One good entry among the faults: a value that can't be read, a line without "=", and a
    // header that isn't closed. "lost" stands below that header and must not slip into "game".
    const std::string damaged = "; by hand\r\n[game]\r\nvsync=false\r\nfps_limit = oops\nno equals\n[bad\nlost = 1\n";
    EXPECT_FALSE(Ini::read(damaged));
    user_files::write("settings.cfg", damaged);
    Ini file = Ini::open("settings.cfg");
    EXPECT_EQ(file.sections(), Value::record({{"game", Value::record({{"vsync", false}})}}));
    EXPECT_TRUE(file.save());
    // The second save finds a good file and must not put that aside too, or a "settings.cfg.bad-2"
    // could join the list below.
    EXPECT_TRUE(file.save());
    EXPECT_EQ(user_files::read("settings.cfg.bad-1"), damaged);
    EXPECT_EQ(user_files::list(""), (std::vector<std::string>{"settings.cfg", "settings.cfg.bad-1"}));
}

TEST(secret, only_whole_and_unreadable_for_others) {
    const UserFolder folder;
    const Value login = Value::record({{"server", "https://game.example"}, {"token", "0123456789abcdef"}});
    ASSERT_TRUE(secret::write("login", login));
    EXPECT_EQ(secret::read("login"), login);

    const std::string sealed = *user_files::read("login");
    EXPECT_EQ(sealed.find("0123456789"), sealed.npos);
    // One bit is flipped near the start, further in and in the last byte. A single changed bit is
    // enough to make the whole secret read as null.
    for (const size_t place : {size_t(3), size_t(10), size_t(30), sealed.size() - 1}) {
        std::string altered = sealed;
        altered[place] ^= 1;
        user_files::write("login", altered);
        EXPECT_TRUE(secret::read("login").is_null()) << place;
    }
    user_files::write("login", sealed.substr(0, 20));
    EXPECT_TRUE(secret::read("login").is_null());

    // A leftover under the temporary name would still hold the secret, so forgetting has to remove
    // it along with the file itself.
    user_files::write("login.tmp", sealed);
    EXPECT_TRUE(secret::forget("login"));
    EXPECT_TRUE(user_files::list("").empty());
}
