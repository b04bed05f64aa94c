// The dynamic type that everything is made of: sharing, writing, comparing.
#include "Platform/Core/value.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <limits>
#include <map>
#include <set>

#include "Platform/Core/json.h"
#include "Platform/Core/random.h"

namespace {

Value read(std::string_view text) {
    const auto value = json::read(text);
    EXPECT_TRUE(value) << text;
    return value.value_or(Value());
}

TEST(Value, reads_anything_with_a_default) {
    const Value profile = read(R"({"level":12.0,"big":1e300,"name":"Ян","bag":[1,2],"dead":false})");
    EXPECT_EQ(profile["level"].whole(), 12);
    EXPECT_TRUE(profile["level"].is_whole(1, 12));
    EXPECT_FALSE(profile["level"].is_whole(13, 20));
    EXPECT_EQ(profile["big"].whole(), std::numeric_limits<int64_t>::max());
    EXPECT_EQ(profile["name"].whole(7), 7);
    EXPECT_EQ(profile["name"]["deeper"][3].text("yard"), "yard");
    EXPECT_EQ(profile["bag"][-1], Value());
    EXPECT_EQ(profile["bag"][2], Value());
    EXPECT_EQ(profile["bag"]["1"], Value());
    EXPECT_TRUE(profile["dead"].boolean(true) == false);
    EXPECT_EQ(Value(std::nan("")).whole(5), 5);
}

TEST(Value, writing_leaves_every_copy_alone) {
    Value profile = read(R"({"travel":{"cordon":{"room":"yard","at":[1,2]}},"bag":[{"id":"a"},{"id":"b"}]})");
    const Value before = profile;
    const std::string text = json::write(before);

    EXPECT_TRUE(profile.set({"travel", "cordon", "at", 1}, 5));
    EXPECT_TRUE(profile.set({"bag", 2}, "new"));
    EXPECT_TRUE(profile.remove({"bag", 0}));
    EXPECT_TRUE(profile.set({"new", "deep", "key"}, true));
    EXPECT_EQ(json::write(before), text);
    EXPECT_EQ(
        json::write(profile),
        R"({"travel":{"cordon":{"room":"yard","at":[1,5]}},"bag":[{"id":"b"},"new"],"new":{"deep":{"key":true}}})");
    EXPECT_TRUE(same(profile["bag"][0], before["bag"][1]));
}

TEST(Value, a_path_that_leads_nowhere_changes_nothing) {
    Value value = read(R"({"name":"Ян","bag":[1]})");
    const Value before = value;
    EXPECT_FALSE(value.set({"name", "first"}, 1));
    EXPECT_FALSE(value.set({"bag", 2}, 1));
    EXPECT_FALSE(value.set({"bag", "key"}, 1));
    EXPECT_FALSE(value.set({"fresh", 1}, 1));
    EXPECT_FALSE(value.remove("missing"));
    EXPECT_FALSE(value.remove({"bag", 1}));
    EXPECT_FALSE(value.add("name", 1));
    EXPECT_TRUE(same(value, before));
}

TEST(Value, loops_survive_changes_of_what_they_walk) {
    Value bag = Value::list({1, 2, 3});
    for (const Value& item : bag.items())
        bag.add(item.whole() * 10);
    EXPECT_EQ(bag, Value::list({1, 2, 3, 10, 20, 30}));
    Value record = Value::record({{"a", 1}, {"b", 2}});
    for (const auto& [key, value] : record.entries())
        record.remove(key.view());
    EXPECT_TRUE(record.empty());
}

TEST(Value, compares_by_content) {
    EXPECT_EQ(read(R"({"a":1,"b":[2.0]})"), read(R"({"b":[2],"a":1.0})"));
    EXPECT_NE(read("[1,2]"), read("[2,1]"));
    EXPECT_NE(Value(9007199254740993), Value(9007199254740992.0));
    EXPECT_NE(Value(std::numeric_limits<int64_t>::max()), Value(9223372036854775808.0));
    EXPECT_NE(Value(), Value(false));
    EXPECT_NE(Value(0), Value(false));
}

TEST(Value, large_records_agree_with_an_ordinary_map) {
    Random random(7);
    Value record = Value::record();
    std::map<std::string, int> twin;
    for (int i = 0; i < 4000; i++) {
        const std::string key = "a_rather_long_key_" + std::to_string(random.whole(0, 300));
        const Value copy = random.chance(0.1) ? record : Value();
        if (random.chance(0.3)) {
            EXPECT_EQ(record.remove(key), twin.erase(key) == 1);
        } else {
            record.set(key, i);
            twin[key] = i;
        }
        ASSERT_EQ(record.size(), twin.size());
    }
    for (const auto& [key, value] : twin)
        EXPECT_EQ(record[key].whole(-1), value) << key;
    // An entry's own key may name what is written.
    record.set(record["x"].view(), 1);
    Value small = Value::record({{"to", "fresh"}});
    small.set(small["to"].view(), 1);
    EXPECT_EQ(small["fresh"], 1);
}

Value nested(int levels) {
    Value deep;
    for (int i = 0; i < levels; i++)
        deep = i % 2 ? Value::list({deep}) : Value::record({{"in", deep}});
    return deep;
}

TEST(Value, no_depth_exhausts_the_stack) {
    const Value deep = nested(1000000), twin = nested(1000000), deeper = nested(1000002);
    EXPECT_TRUE(deep == twin);
    EXPECT_FALSE(deep == deeper);
    EXPECT_TRUE(json::read(json::write(deep)));
}

// Ids of one kind differ in a few signs; a large record must still find each at once.
TEST(Value, keys_that_are_alike_spread_over_the_index) {
    for (const char* kind : {"%04d", "%04d_npc", "npc_%04d", "starter_%04d", "%04d_starter_it"}) {
        std::set<uint32_t> slots;
        for (int i = 0; i < 1000; i++) {
            char key[32];
            std::snprintf(key, sizeof key, kind, i);
            slots.insert(ShortText(key).hash() % 2048);
        }
        // By chance it would be 790.
        EXPECT_GT(slots.size(), 700u) << kind;
    }
}

// Names chosen so that they crowd in one place of the index would take a server's whole time.
TEST(Value, names_that_were_made_to_crowd_are_not_read) {
    const auto record = [](uint32_t places) {
        std::string text;
        for (int i = 0, count = 0; count < 3000; i++) {
            const std::string key = std::to_string(i);
            if (ShortText(key).hash() % 8192 >= places)
                continue;
            text += (count++ ? ",\"" : "{\"") + key + "\":0";
        }
        return json::read(text + '}');
    };
    EXPECT_TRUE(record(8192));
    EXPECT_FALSE(record(64));
}

TEST(Value, unchanged_parts_keep_their_storage) {
    const Value old =
        read(R"({"bag":[{"id":"a","n":1},{"id":"b"}],"travel":{"at":[1,2]},"text":"a text beyond fifteen"})");
    const Value fresh =
        read(R"({"bag":[{"id":"a","n":2},{"id":"b"}],"travel":{"at":[1,2]},"text":"a text beyond fifteen"})");
    const Value woven = reuse(fresh, old);
    EXPECT_EQ(woven, fresh);
    EXPECT_TRUE(same(woven["travel"], old["travel"]));
    EXPECT_TRUE(same(woven["bag"][1], old["bag"][1]));
    EXPECT_FALSE(same(woven["bag"], old["bag"]));
    EXPECT_TRUE(same(reuse(read(json::write(old)), old), old));
    // Another order is another content for whoever walks it.
    const Value turned = read(R"({"b":1,"a":2})");
    EXPECT_EQ(json::write(reuse(turned, read(R"({"a":2,"b":1})"))), R"({"b":1,"a":2})");
    // 1 and 1.0 print differently.
    EXPECT_EQ(json::write(reuse(read("[1.0]"), read("[1]"))), "[1.0]");
}

TEST(json, gives_back_what_it_took_or_nothing) {
    const char* const kept[] = {R"({"b":1,"a":[0.1,-5,1e+22,12.0,null,true,"\"\\\n\u0001я"]})",
                                "[]",
                                "{}",
                                "\"\"",
                                "9223372036854775807",
                                "5e-324"};
    for (const char* text : kept)
        EXPECT_EQ(json::write(read(text)), text);
    EXPECT_EQ(json::write(read(R"({"a":1,"b":2,"a":3})")), R"({"a":3,"b":2})");

    const auto lists = [](int levels) { return std::string(levels, '[') + "1" + std::string(levels, ']'); };
    EXPECT_TRUE(json::read(lists(json::MOST_LEVELS)));
    for (const std::string& text :
         {std::string(), std::string("{"), std::string("[1e999]"), std::string("[NaN]"), std::string("{} {}"),
          std::string("[1,]"), std::string("\"\xFF\""), lists(json::MOST_LEVELS + 1)})
        EXPECT_FALSE(json::read(text)) << text.substr(0, 20);
    EXPECT_EQ(json::write_sorted(read(R"({"b":[1],"a":{}})")), "{\n\t\"a\": {},\n\t\"b\": [\n\t\t1\n\t]\n}\n");
}

}
