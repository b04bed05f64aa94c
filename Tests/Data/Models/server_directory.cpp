/*
 * Checks which server directories are accepted. One sound directory serves as the base: a table
 * alters it one field at a time and says whether the result should still pass, and expect_validity
 * goes through that table. A separate test adds worlds one by one until the list becomes too long.
 */
#include "Data/Models/server_directory.h"

#include "Tests/Data/Models/changed.h"
#include "Tests/Data/Models/definitions.h"

namespace {

// The first world has empty texts, a null online count and no character; the second fills these in
// and adds the optional fields, which most changes below then alter.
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
    // Builds a quoted JSON string; the length doesn't count the quotes. The pairs 320 and 321, 80
    // and 81, 1600 and 1601 stand on either side of a limit.
    const auto text = [](size_t length) { return '"' + std::string(length, 'x') + '"'; };
    const std::string label = text(320), name = text(80), longest = text(1600);
    const std::string long_label = text(321), long_name = text(81), too_long = text(1601), long_document = text(16001);
    // A third member of true marks a change that has to pass; without it the change has to be
    // refused. The documents may be missing, but not an empty list or four of them, and the id
    // "w1" fails because the first world has it.
    const Change changes[] = {
        {"rules", "", true},
        {"rules", "null"},
        {"rules.required", "1"},
        {"rules.title", R"("")"},
        {"rules.text", long_document},
        {"rules.documents", "", true},
        {"rules.documents", "[]"},
        {"rules.documents.0.text", R"("")"},
        {"rules.documents.3", R"({"id": "d", "title": "d", "text": "d"})"},
        {"servers", ""},
        {"servers", "[]", true},
        {"servers.1", "5"},
        {"servers.1.id", R"("w1")"},
        {"servers.1.id", name, true},
        {"servers.1.id", long_name},
        {"servers.1.status", longest, true},
        {"servers.1.status", too_long},
        {"servers.1.online", ""},
        {"servers.1.online", "3.5"},
        {"servers.1.online", "-1"},
        {"servers.1.capacity", "0"},
        {"servers.1.available", "null"},
        {"servers.1.character", "null", true},
        {"servers.1.character", "5"},
        {"servers.1.character", R"({"exists": false})", true},
        {"servers.1.character.level", "101"},
        {"servers.1.character.name", ""},
        {"servers.1.local", "null"},
        {"servers.1.ping_ms", "null", true},
        {"servers.1.ping_ms", "600001"},
        {"servers.1.region", label, true},
        {"servers.1.region", long_label},
    };
    expect_validity(server_directory::valid, DIRECTORY, changes);
}

TEST(server_directory, lists_at_most_128_worlds) {
    Value directory = R"({"servers": []})"_json;
    for (int i = 0; i < 129; i++) {
        Value world = DIRECTORY["servers"][0];
        // Ids must differ, or the second world would be refused as a repeat long before the limit.
        world.set("id", std::to_string(i));
        directory.add("servers", world);
        // At i = 127 the list holds 128 worlds and passes; at i = 128 it holds 129.
        EXPECT_EQ(server_directory::valid(directory), i < 128);
    }
}

}
