#include "Tests/standing.h"

#include "Data/Models/game_data.h"
#include "Data/Models/geometry.h"

Value standing_before(std::string_view npc) {
    for (const Entry& map : game_data::parsed("local_scenes.json")["maps"].entries())
        for (const Entry& room : map.value["rooms"].entries())
            for (const Value& object : geometry::objects(room.name(), map.name()).items())
                if (object["npc"].is_text() && object["npc"].view() == npc) {
                    const Value place = Value::record({{"room", room.key}, {"point", object["point"]}, {"seq", 0}});
                    const auto row = [](const char* key, const Value& value) {
                        return Value::list({Value::list({"travel", key}), value});
                    };
                    return Value::list({row("map_id", map.key), row("cordon", place)});
                }
    return {};
}
