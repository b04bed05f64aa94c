#include "Data/Models/server_directory.h"

#include "Tests/Data/Models/definitions.h"

namespace {

const Value DIRECTORY = R"({
    "rules": {"required": true, "version": "3", "digest": "d", "title": "Правила", "text": "Не шуметь.", "documents": [
        {"id": "a", "title": "Соглашение", "text": "1"},
        {"id": "b", "title": "Правила", "text": "2"},
        {"id": "c", "title": "Данные", "text": "3"}]},
    "servers": [
        {"id": "w1", "name": "", "description": "", "mode": "", "status": "", "online": null, "capacity": 1,
         "available": true},
        {"id": "w2", "name": "Сибирь", "description": "", "mode": "PvE", "status": "Открыт", "online": 12,
         "capacity": 500, "available": true, "character": {"exists": true, "name": "Волк", "level": 100},
         "local": false, "full": false, "can_rejoin": true, "ping_ms": 600000, "region": "RU"}]
})"_json;

TEST(server_directory, is_checked_field_by_field) {
    EXPECT_TRUE(server_directory::valid(DIRECTORY));
    EXPECT_TRUE(server_directory::valid(R"({"servers": []})"_json));

    struct Case {
        std::vector<Step> place;
        Value value;
        bool valid = false;
    };
    const std::string long_text(1601, 'x');
    const Case cases[] = {
        {{"rules"}, {}},
        {{"rules", "required"}, 1},
        {{"rules", "title"}, ""},
        {{"rules", "text"}, std::string(16001, 'x')},
        {{"rules", "documents"}, {}},
        {{"rules", "documents", 0, "text"}, ""},
        {{"rules", "documents", 3}, DIRECTORY["rules"]["documents"][0]},
        {{"servers"}, {}},
        {{"servers", 1}, "w2"},
        {{"servers", 1, "id"}, "w1"},
        {{"servers", 1, "id"}, std::string(81, 'x')},
        {{"servers", 1, "status"}, long_text},
        {{"servers", 1, "status"}, long_text.substr(1), true},
        {{"servers", 1, "online"}, 3.5},
        {{"servers", 1, "online"}, -1},
        {{"servers", 1, "capacity"}, 0},
        {{"servers", 1, "available"}, {}},
        {{"servers", 1, "character"}, {}, true},
        {{"servers", 1, "character"}, "Волк"},
        {{"servers", 1, "character"}, Value::record({{"exists", false}}), true},
        {{"servers", 1, "character", "level"}, 101},
        {{"servers", 1, "character", "name"}, {}},
        {{"servers", 1, "local"}, {}},
        {{"servers", 1, "ping_ms"}, {}, true},
        {{"servers", 1, "ping_ms"}, 600001},
        {{"servers", 1, "region"}, std::string(321, 'x')},
    };
    for (const Case& c : cases) {
        Value directory = DIRECTORY;
        ASSERT_TRUE(directory.set(Path(c.place), c.value));
        EXPECT_EQ(server_directory::valid(directory), c.valid) << json::write(directory);
    }
    Value without_seats = DIRECTORY;
    without_seats.remove({"servers", 1, "online"});
    EXPECT_FALSE(server_directory::valid(without_seats));
}

TEST(server_directory, lists_at_most_128_worlds) {
    Value directory = R"({"servers": []})"_json;
    for (int i = 0; i < 129; i++) {
        Value world = DIRECTORY["servers"][0];
        world.set("id", std::to_string(i));
        directory.add("servers", world);
        EXPECT_EQ(server_directory::valid(directory), i < 128);
    }
}

}
