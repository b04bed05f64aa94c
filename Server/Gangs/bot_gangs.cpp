#include "Server/Gangs/bot_gangs.h"

#include "Platform/Core/json.h"
#include "Platform/Files/packaged.h"
#include "Server/Gangs/gang_record.h"
#include "Server/Social/bots.h"

namespace {

const Value& definitions() {
    static const Value all = json::read(packaged::text("Data/Server/gangs.json")).value_or(Value());
    return all;
}

Value make(game& all, std::string_view world, const Value& its) {
    Value gang = gang_record::make(bot_gangs::id_in(world, its["id"].view()), world, its["name"].view(),
                                   its["color"].whole(), its["emblem"].whole(), all.now());
    for (const char* key : {"xp", "treasury", "motd", "warehouse", "look", "looks", "cells"})
        if (its.has(key))
            gang.set(key, its[key]);
    for (const Entry& amount : its["stock"].entries())
        gang.set({"stock", amount.name()}, amount.value);
    for (const Value& member : its["members"].items())
        gang_record::add_member(gang, bots::id_in(world, member["person"].view()), member["rank"].view());
    return gang;
}

}

std::string bot_gangs::id_in(std::string_view world, std::string_view gang) {
    return "gang_" + std::string(world) + "_" + std::string(gang);
}

void bot_gangs::settle(game& all, std::string_view world) {
    Value flags = all.gangs.flags(world);
    for (const Value& its : definitions()["gangs"].items()) {
        const std::string id = id_in(world, its["id"].view());
        if (!all.gangs.find(id).is_null())
            continue;
        all.gangs.put(make(all, world, its));
        for (const Value& territory : its["territories"].items())
            if (!flags.has(territory.view()))
                flags.set(territory.view(), Value::record({{"owner", id}}));
    }
    if (flags != all.gangs.flags(world))
        all.gangs.put_flags(world, flags);
}
