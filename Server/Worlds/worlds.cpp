#include "Server/Worlds/worlds.h"

#include "Data/Models/game_data.h"
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/packaged.h"
#include "Server/Social/bots.h"
#include "Server/Worlds/content.h"

namespace {

Value read(std::string_view file) {
    return json::read(packaged::text(file)).value_or(Value());
}

const Value& definitions() {
    static const Value worlds = read("Data/Server/worlds.json")["worlds"];
    return worlds;
}

// The documents that a player accepts once, and again when they change.
const Value& rules() {
    static const Value made = [] {
        Value rules = read("Data/Server/rules.json");
        rules.set("digest", sha256(json::write(rules)));
        return rules;
    }();
    return made;
}

Value character_row(game& all, int64_t account, std::string_view world) {
    const character* who = all.people.find(account, world);
    if (!who)
        return Value::record({{"exists", false}});
    return Value::record({{"exists", true}, {"name", who->profile["display_name"]}, {"level", who->profile["level"]}});
}

Value world_row(game& all, int64_t account, const Value& definition) {
    const std::string id = definition["id"].text();
    const int64_t seats = worlds::capacity(all, id), taken = all.places.taken(id);
    Value row = definition;
    row.set("capacity", seats);
    row.set("character", character_row(all, account, id));
    if (!definition["available"].boolean()) {
        row.set("online", {});
        row.set("status_code", "closed");
        return row;
    }
    row.set("local", true);
    row.set("online", taken);
    row.set("full", taken >= seats);
    row.set("can_rejoin", all.places.has_seat(id, account));
    row.set("status", taken >= seats ? "Заполнен" : taken * 10 >= seats * 8 ? "Людно" : "Стабильно");
    row.set("status_code", taken >= seats ? "full" : taken * 10 >= seats * 8 ? "busy" : "stable");
    return row;
}

character* character_in(game& all, const call& request, std::string_view world) {
    if (character* who = all.people.find(request.account, world))
        return who;
    const Value account = all.kept.row("SELECT username FROM accounts WHERE id = ?", {request.account});
    return all.people.make(request.account, world, all.people.free_name(world, account["username"].view()), all.now(),
                           all.now());
}

answer enter(game& all, const call& request, std::string_view world) {
    const Value definition = rows::find(definitions(), "id", world);
    if (definition.is_null())
        return refusal("unknown_server", 404);
    if (!definition["available"].boolean())
        return refusal("maintenance");
    if (content::is_outdated(all, request))
        return refusal("content_update_required", 409);
    const int64_t seats = worlds::capacity(all, world);
    if (!all.places.enter(world, request.account, request.token, seats, all.now())) {
        if (request.body["queue"].boolean())
            return {200, Value::record({{"queue", all.places.queue(world, request.account, seats)}})};
        all.places.leave_queue(request.account);
        return refusal("server_full");
    }
    all.logins.enter(request.token, world);
    bots::settle(all, world);
    character* who = character_in(all, request, world);
    if (!who)
        return unsound_profile();
    all.people.put(*who, characters::present(*who, all.now()));
    return worlds::show(*who, "");
}

}

std::string_view worlds::first() {
    return definitions()[0]["id"].view();
}

character* worlds::played(game& all, const call& request) {
    return all.people.find(request.account, request.world.empty() ? first() : request.world);
}

character* worlds::seated(game& all, const call& request) {
    if (!all.places.holds(request.world, request.account, request.token, capacity(all, request.world), all.now()))
        return nullptr;
    return all.people.find(request.account, request.world);
}

answer worlds::show(const character& who, std::string_view held) {
    return {200, Value::record(), who.given.shown("profile", held)};
}

// One account has one seat, which its latest login takes over.
answer worlds::lost_seat(game& all, const call& request) {
    const bool was_replaced = all.places.has_seat(request.world, request.account);
    return refusal("server_full", 409, was_replaced ? "В игру вошли с другого устройства под этим же логином." : "");
}

int64_t worlds::capacity(const game& all, std::string_view world) {
    return all.settings.capacity > 0 ? all.settings.capacity
                                     : rows::find(definitions(), "id", world)["capacity"].whole(1);
}

answer worlds::refuse_old_client(const call& request) {
    if (request.client < 0 || request.client >= game_data::client())
        return {};
    return refusal("client_outdated", 426, "Вышла новая версия игры. Обновите клиент.");
}

answer worlds::directory(game& all, const call& request) {
    if (const answer old = refuse_old_client(request); old.status != 200)
        return old;
    Value list = Value::list();
    for (const Value& definition : definitions().items())
        list.add(world_row(all, request.account, definition));
    const Value accepted = all.kept.row("SELECT rules FROM accounts WHERE id = ?", {request.account})["rules"];
    Value shown = rules();
    shown.set("required", accepted != rules()["digest"]);
    return {200, Value::record({{"servers", list}, {"rules", shown}})};
}

answer worlds::choose(game& all, const call& request) {
    if (const answer old = refuse_old_client(request); old.status != 200)
        return old;
    const Value& body = request.body;
    if (body["action"].view() == "leave_queue") {
        all.places.leave_queue(request.account);
        return {200, Value::record({{"left", true}})};
    }
    if (body["action"].view() == "accept_rules") {
        // The text may have changed while the player was reading: then the new one is shown.
        if (body["accepted"].boolean() && body["digest"] == rules()["digest"])
            all.kept.change("UPDATE accounts SET rules = ? WHERE id = ?", {body["digest"], request.account});
        return directory(all, request);
    }
    return enter(all, request, body["server_id"].view());
}
