#include "Data/Models/game_data.h"

#include "Platform/Core/json.h"
#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/packaged.h"
#include "Tests/Data/Models/definitions.h"
#include "Tests/house.h"
#include "Tests/user_folder.h"

namespace {

using enum game_data::Installed;

constexpr const char* PACK = "content/pack.zip";

// A player's folder, packaged definitions beside it, and a server that offers packs.
class content_pack : public testing::Test {
protected:
    content_pack() {
        user_files::make_folder("content");
        package("content_version.json", R"({"version":5,"client":2})");
        package("bank.json", R"({"from":"package"})");
        packaged::set_root(user_files::place("game"), HOUSE);
        game_data::restart();
    }
    ~content_pack() override {
        user_files::remove_tree("content");
        packaged::set_root({});
        game_data::restart();
    }

    static void package(const std::string& name, const std::string& content) {
        user_files::write("game/Data/Definitions/" + name, content);
    }

    // Packs the files and gives the channel record that describes them.
    static Value publish(int version, std::vector<std::pair<std::string, std::string>> files = {
                                          {"bank.json", R"({"from":"pack"})"}}) {
        Value digests = Value::record();
        for (const auto& [name, content] : files)
            digests.set(name, sha256(content));
        EXPECT_TRUE(write_archive(PACK, files));
        return Value::record({
            {"version", version},
            {"client", 2},
            {"size", user_files::size(PACK)},
            {"title", "Новости Сектора"},
            {"sha256", sha256_of_file(PACK)},
            {"files", digests},
        });
    }

    static std::string source() { return game_data::parsed("bank.json")["from"].text(); }

    UserFolder _folder;
};

TEST_F(content_pack, serves_its_files_from_the_next_start) {
    const Value channel = publish(7);
    ASSERT_TRUE(game_data::offered(channel));
    ASSERT_EQ(game_data::install(PACK, channel), success);
    EXPECT_EQ(source(), "package");

    game_data::restart();
    EXPECT_EQ(source(), "pack");
    EXPECT_EQ(game_data::version(), 7);
    EXPECT_EQ(game_data::text("Data/Definitions/Any/bank.json"), R"({"from":"pack"})");
    EXPECT_EQ(game_data::path("Data/Art/bank.json"), "Data/Art/bank.json");
    EXPECT_FALSE(game_data::offered(channel));
}

TEST_F(content_pack, leaves_what_it_does_not_change_where_it_is) {
    const Value& from = game_data::parsed("bank.json")["from"];
    game_data::restart();
    EXPECT_EQ(&game_data::parsed("bank.json")["from"], &from);
}

TEST_F(content_pack, is_given_up_after_two_starts_without_login) {
    const Value channel = publish(7);
    ASSERT_EQ(game_data::install(PACK, channel), success);
    for (const char* expected : {"pack", "pack", "package"}) {
        game_data::restart();
        EXPECT_EQ(source(), expected);
    }
    EXPECT_EQ(game_data::refused(), 7);
    EXPECT_FALSE(game_data::offered(channel));
    EXPECT_TRUE(game_data::offered(publish(8)));
    EXPECT_EQ(user_files::list("content"), std::vector<std::string>({"pack.zip", "refused.json"}));
}

TEST_F(content_pack, is_given_up_when_it_keeps_everybody_out_and_not_when_nobody_tried) {
    ASSERT_EQ(game_data::install(PACK, publish(7)), success);
    for (int start = 0; start < 4; start++) {
        game_data::restart();
        game_data::doubt(false);
    }
    for (const char* expected : {"pack", "pack", "package"}) {
        game_data::restart();
        game_data::doubt(false);
        game_data::doubt(true);
        EXPECT_EQ(source(), expected);
    }
}

TEST_F(content_pack, stays_once_confirmed_until_the_package_catches_up) {
    ASSERT_EQ(game_data::install(PACK, publish(7)), success);
    game_data::restart();
    game_data::confirm();
    for (int start = 0; start < 4; start++)
        game_data::restart();
    EXPECT_EQ(source(), "pack");

    package("content_version.json", R"({"version":7,"client":2})");
    game_data::restart();
    EXPECT_EQ(source(), "package");
    EXPECT_EQ(game_data::refused(), 0);
}

TEST_F(content_pack, counts_for_the_server_that_it_came_from) {
    ASSERT_EQ(game_data::install(PACK, publish(1000)), success);
    const auto start_for = [](const char* server) {
        game_data::set_origin(server);
        game_data::restart();
        return source();
    };
    EXPECT_EQ(start_for("http://other"), "package");
    EXPECT_TRUE(game_data::offered(publish(6)));
    EXPECT_EQ(start_for(""), "pack");
}

TEST_F(content_pack, is_dropped_when_its_files_were_touched) {
    ASSERT_EQ(game_data::install(PACK, publish(7)), success);
    user_files::write("content/7/bank.json", R"({"from":"somebody"})");
    game_data::restart();
    EXPECT_EQ(source(), "package");
    EXPECT_FALSE(user_files::exists("content/active.json"));
}

TEST_F(content_pack, leaves_no_trace_when_it_is_corrupt) {
    ASSERT_EQ(game_data::install(PACK, publish(6)), success);
    const auto damaged = [](Value channel, const Path& path, Value value) {
        channel.set(path, value);
        return channel;
    };
    const auto install = [](const Value& channel) { return game_data::install(PACK, channel); };
    EXPECT_EQ(install(publish(7, {{"bank.json", "[1]"}})), corrupt);
    EXPECT_EQ(install(publish(7, {{"bank.json", "{}"}, {"shop.json", "{"}})), corrupt);
    EXPECT_EQ(install(damaged(publish(7), "sha256", sha256("x"))), corrupt);
    EXPECT_EQ(install(damaged(publish(7), "size", 10)), corrupt);
    EXPECT_EQ(install(damaged(publish(7), {"files", "bank.json"}, sha256("x"))), corrupt);
    EXPECT_EQ(install(damaged(publish(7), {"files", "shop.json"}, sha256("x"))), corrupt);
    // Shorter than it claims when packed, far too long when unpacked.
    EXPECT_EQ(install(publish(7, {{"bank.json", "{\"a\":\"" + std::string(65 << 20, 'a') + "\"}"}})), corrupt);
    user_files::write(PACK, "no archive");
    EXPECT_EQ(install(damaged(damaged(publish(7), "size", 10), "sha256", sha256("no archive"))), corrupt);

    EXPECT_FALSE(user_files::exists("content/7"));
    EXPECT_FALSE(user_files::exists("content/7.new"));
    game_data::restart();
    EXPECT_EQ(game_data::version(), 6);
}

TEST(content_channel, is_checked_field_by_field) {
    const std::string digest(64, 'a');
    const Value good = Value::record({{"version", 12.0},
                                      {"client", 0},
                                      {"size", 67108864},
                                      {"title", ""},
                                      {"sha256", digest},
                                      {"files", Value::record({{"items_2.json", digest}})}});
    EXPECT_TRUE(game_data::valid_channel(good));
    const std::pair<Path, Value> damages[] = {
        {"version", 12.5},
        {"version", 0},
        {"version", 2147483648},
        {"client", -1},
        {"size", 67108865},
        {"size", 0},
        {"title", 5},
        {"sha256", std::string(64, 'A')},
        {"files", Value::record()},
        {"files", Value::list({digest})},
    };
    for (const auto& [path, value] : damages) {
        Value channel = good;
        channel.set(path, value);
        EXPECT_FALSE(game_data::valid_channel(channel)) << json::write(channel);
    }
    for (const char* name : {"content_version.json", "Items.json", "a-b.json", "../items.json", ".json", "items"}) {
        Value channel = good;
        channel.set({"files", name}, digest);
        EXPECT_FALSE(game_data::valid_channel(channel)) << name;
    }
}

}
