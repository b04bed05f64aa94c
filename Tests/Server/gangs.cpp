// Gangs: who belongs to them and what he may do there.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "Data/Models/gang_model.h"
#include "Data/Models/geometry.h"
#include "Data/Models/item_state.h"
#include "Data/Models/points.h"
#include "Data/Models/rows.h"
#include "Platform/Core/clock.h"
#include "Platform/Core/format.h"
#include "Platform/Core/number.h"
#include "Platform/Core/text.h"
#include "Platform/Files/user_files.h"
#include "Server/Frame/store.h"
#include "Server/Gangs/bot_gangs.h"
#include "Server/Gangs/flags.h"
#include "Server/Gangs/gang_hours.h"
#include "Server/Gangs/gang_record.h"
#include "Server/Gangs/gangs.h"
#include "Server/Gangs/under_flags.h"
#include "Tests/Server/online_player.h"
#include "Tests/read_json.h"

namespace {

class Member : public OnlinePlayer {
public:
    Member(LocalGame& game, std::string_view name) : OnlinePlayer(game, name), _game(game) {}

    Value gang(std::string_view more = "vault=1&after=0") const {
        return _game.ask("/v1/gang?" + std::string(more), {}, token).body;
    }
    Value order(std::string_view action, std::string_view payload = "{}",
                const std::string& request = random_hex(16)) const {
        const Value command =
            Value::record({{"action", action}, {"payload", read_json(payload)}, {"request_id", request}});
        return _game.ask("/v1/gang/action", command, token).body;
    }
    std::string forbidden(std::string_view action, std::string_view payload = "{}") const {
        return order(action, payload)["error"].text();
    }

private:
    LocalGame& _game;
};

// In front of somebody who stands in a room.
Value before(std::string_view map, std::string_view room, std::string_view npc) {
    const Value object = rows::find(geometry::objects(room, map), "npc", npc);
    return Value::list({
        Value::list({Value::list({"travel", "map_id"}), map}),
        Value::list({Value::list({"location"}), map}),
        Value::list({Value::list({"travel", "cordon", "room"}), room}),
        Value::list({Value::list({"travel", "cordon", "point"}), object["point"]}),
    });
}

// Before the registrar of the capital, with all that it takes.
constexpr const char* FOUNDER = R"({"set": [[["level"], 100], [["rubles"], 1500000],
    [["travel", "map_id"], "avrorsk"], [["location"], "avrorsk"], [["travel", "cordon", "room"], "town_hall"],
    [["travel", "cordon", "point"], [447, 290]]]})";

}

TEST(gangs, one_is_founded_and_calls_others) {
    LocalGame game;
    const Member anna(game, "Анна"), boris(game, "Борислав");
    const auto found = [&](const char* name, int emblem = 3) {
        return anna.order("gang_register",
                          json::write(Value::record(
                              {{"npc", "registrar_avrorsk"}, {"name", name}, {"color", 2}, {"emblem", emblem}})));
    };
    EXPECT_EQ(found("Ночной дозор")["error"].text(), "gang_registrar_far");
    anna.arrange(FOUNDER);
    for (const char* name : {"", "Мы", "Дозор!", "Ночной  дозор", " Дозор", "Двадцать пять букв и ещёх"})
        EXPECT_EQ(found(name)["error"].text(), "gang_name_invalid") << name;
    EXPECT_EQ(found("вторая СМЕНА")["error"].text(), "gang_name_taken");
    EXPECT_EQ(found("Ночной дозор", 16)["error"].text(), "invalid_payload");
    const Value made = found("Ночной дозор");
    EXPECT_EQ(made["gang"]["rank"].text(), "boss");
    EXPECT_EQ(made["profile"]["rubles"].whole(), 500000);
    EXPECT_EQ(made["profile"]["gang"]["name"].text(), "Ночной дозор");
    EXPECT_EQ(found("Ещё один")["error"].text(), "gang_already_member");

    EXPECT_EQ(anna.forbidden("gang_invite", R"({"name": "Никто"})"), "player_not_found");
    EXPECT_EQ(anna.forbidden("gang_invite", R"({"name": "анна"})"), "self_action");
    EXPECT_EQ(anna.forbidden("gang_invite", R"({"name": "борислав"})"), "");
    const Value call = boris.gang()["invites"][0];
    EXPECT_EQ(call["by"].text(), "Анна");
    EXPECT_EQ(boris.look()["events"][0]["target"], call["id"]);
    const std::string answer = json::write(Value::record({{"gang", call["id"]}}));
    EXPECT_EQ(boris.order("gang_accept", answer)["gang"]["rank"].text(), "recruit");
    EXPECT_EQ(anna.forbidden("gang_leave"), "gang_boss_must_transfer");
    game.start_again();
    EXPECT_EQ(boris.gang()["gang"]["members"].size(), 2u);
    EXPECT_EQ(boris.forbidden("gang_leave"), "");
    EXPECT_TRUE(boris.gang()["gang"].is_null());
    EXPECT_EQ(boris.forbidden("gang_accept", answer), "gang_invite_expired");
    // Whoever has said no isn't asked again at once.
    EXPECT_EQ(anna.forbidden("gang_invite", R"({"name": "борислав"})"), "");
    boris.order("gang_decline", answer);
    EXPECT_EQ(boris.gang()["invites"].size(), 0u);
    EXPECT_EQ(boris.forbidden("gang_accept", answer), "gang_invite_expired");
    EXPECT_EQ(anna.forbidden("gang_invite", R"({"name": "борислав"})"), "gang_call_declined");
    boris.arrange(R"({"gang": "Ночной дозор"})");
    const auto last_news = [&] {
        const Value events = boris.look()["events"];
        return events[events.size() - 1]["text"].text();
    };
    EXPECT_EQ(anna.forbidden("gang_rank", json::write(Value::record({{"user", boris.id}, {"rank", "officer"}}))), "");
    EXPECT_EQ(last_news(), "Ваш новый ранг в банде: Бригадир.");
    EXPECT_EQ(anna.forbidden("gang_disband"), "");
    EXPECT_EQ(last_news(), "Банда «Ночной дозор» распущена. С этого дня каждый виноват сам за себя.");
    EXPECT_FALSE(game.ask("/v1/me", {}, anna.token).body["profile"].has("gang"));
}

// Notices are gone by the time he is back.
TEST(gangs, whoever_was_away_finds_a_letter_about_what_became_of_him) {
    LocalGame game;
    const Member anna(game, "Анна"), boris(game, "Борислав"), vera(game, "Веста");
    anna.arrange(FOUNDER);
    anna.order("gang_register", R"({"npc": "registrar_avrorsk", "name": "Ночной дозор", "color": 2, "emblem": 3})");
    const auto enlist = [&](const Member& who, const char* rank) {
        game.server->arrange(Value::record({{"player", who.name}, {"gang", "Ночной дозор"}, {"rank", rank}}));
    };
    // Somebody is always there.
    enlist(vera, "recruit");
    const std::string him = json::write(Value::record({{"user", boris.id}}));
    const auto begin_anew = [&] {
        game.ask("/v1/account",
                 Value::record({{"action", "reset_character"},
                                {"nickname", anna.name},
                                {"password", LocalGame::PASSWORD},
                                {"request_id", random_hex(16)}}),
                 anna.token);
        game.server->arrange(read_json(R"({"skip": 3601})"));
    };
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { anna.order("gang_kick", him); }, "прощается с вами"},
        {[&] { anna.order("gang_transfer", him); }, "Анна передаёт вам банду"},
        {begin_anew, "Теперь босс — вы."},
        {[&] { anna.order("gang_disband"); }, "распущена"},
    };
    for (const auto& [happens, told] : cases) {
        enlist(boris, "officer");
        enlist(anna, "boss");
        happens();
        game.server->arrange(read_json(R"({"skip": 7200})"));
        const Value letters = boris.act("mail_list", "", R"({"offset": 0})")["mail"]["letters"];
        EXPECT_TRUE(text::holds(letters[0]["body"].view(), told)) << letters[0]["body"].view() << " / " << told;
    }
}

// Those whom the server plays are good company, and no heirs.
TEST(gangs, of_players_end_with_the_last_of_them) {
    LocalGame game;
    const Member anna(game, "Анна"), vera(game, "Веста");
    const auto found = [&] {
        anna.arrange(FOUNDER);
        return anna.forbidden("gang_register",
                              R"({"npc": "registrar_avrorsk", "name": "Ночной дозор", "color": 2, "emblem": 3})");
    };
    const auto enlist = [&](const char* name, const char* rank) {
        game.server->arrange(Value::record({{"player", name}, {"gang", "Ночной дозор"}, {"rank", rank}}));
    };
    EXPECT_EQ(found(), "");
    enlist("Дуэт Ложкиных", "deputy");
    enlist("Веста", "recruit");
    anna.arrange(R"({"gang": ""})");
    EXPECT_EQ(vera.gang()["gang"]["rank"].text(), "boss");
    EXPECT_EQ(found(), "gang_name_taken");
    enlist("Дуэт Ложкиных", "boss");
    // What lies there isn't theirs either.
    game.server->arrange(Value::record({{"player", "Веста"},
                                        {"set", before("gang_hq", "hall", "gang_treasurer")},
                                        {"give", read_json(R"({"bread": 3})")}}));
    const Value loaf =
        rows::find(vera.arrange(R"({"set": [[["rubles"], 500]]})")["inventory"], "definition_id", "bread");
    const Value all = Value::record({{"instance_id", loaf["instance_id"]}, {"quantity", 3}, {"cell", 1}});
    EXPECT_EQ(vera.forbidden("gang_item_in", json::write(all)), "");
    EXPECT_EQ(vera.forbidden("gang_money_in", R"({"amount": 400})"), "");
    EXPECT_EQ(vera.forbidden("gang_leave"), "");
    const Value letters = vera.act("mail_list", "", R"({"offset": 0})")["mail"]["letters"];
    EXPECT_EQ(letters[0]["item"]["quantity"].whole(), 3);
    EXPECT_EQ(letters[1]["item"]["rubles"].whole(), 400);
    EXPECT_EQ(found(), "");

    // Once those whom the server plays inherited them.
    enlist("Дуэт Ложкиных", "deputy");
    game.server.reset();
    {
        store kept;
        ASSERT_TRUE(kept.open(game.folder + "/world.sqlite"));
        kept.change("UPDATE gangs SET record = json_remove(record, '$.members[0]') WHERE record LIKE '%Ночной дозор%'");
        ASSERT_TRUE(kept.commit());
    }
    game.start_again();
    EXPECT_EQ(found(), "");
}

// Each rank tries everything, once without the right to it and once with it.
TEST(gangs, nobody_does_more_than_his_rank_allows) {
    struct Try {
        const char* payload;
        const char* refused = "";
    };
    struct Order {
        const char* action;
        // What it takes: a right, "boss", or nothing.
        const char* right;
        std::vector<Try> tries;
    };
    const Order orders[] = {
        {"gang_motd", "motd", {{R"({"text": 5})", "invalid_message"}, {R"({"text": "Завтра не стреляем"})"}}},
        {"gang_chat", "", {{R"({"text": "  "})", "invalid_message"}, {R"({"text": "Кто взял лом?"})"}}},
        {"gang_invite", "invite", {{R"({"name": "Веста"})", "gang_target_in_gang"}, {R"({"name": "Глеб"})"}}},
        {"gang_money_in",
         "",
         {{R"({"amount": -5})", "insufficient_funds"},
          {R"({"amount": 0.5})", "insufficient_funds"},
          {R"({"amount": 300001})", "insufficient_funds"},
          {R"({"amount": 700})"}}},
        {"gang_money_out",
         "",
         {{R"({"amount": 0})", "gang_treasury_short"},
          {R"({"amount": 900000000})", "gang_treasury_short"},
          {R"({"amount": 10})"}}},
        {"gang_item_in",
         "",
         {{R"({"instance_id": "@own", "quantity": 1, "cell": 4})", "gang_cell_full"},
          {R"({"instance_id": "@own", "quantity": 0, "cell": 1})", "gang_item_refused"},
          {R"({"instance_id": "@own", "quantity": 99, "cell": 1})", "gang_item_refused"},
          {R"({"instance_id": "@worn", "quantity": 1, "cell": 1})", "gang_item_refused"},
          {R"({"instance_id": "@own", "quantity": 1, "cell": 2})"}}},
        {"gang_item_out",
         "",
         {{R"({"instance_id": "@own", "quantity": 1})", "gang_item_gone"},
          {R"({"instance_id": "@kept", "quantity": 99})", "gang_item_gone"},
          {R"({"instance_id": "@kept", "quantity": 1})"}}},
        {"gang_stock_take",
         "stock",
         {{R"({"resource": "gold", "item": "stew", "times": 1})", "gang_stock_short"},
          {R"({"resource": "food", "item": "stew", "times": -1})", "gang_stock_short"},
          {R"({"resource": "food", "item": "stew", "times": 99})", "gang_stock_short"},
          {R"({"resource": "food", "item": "stew", "times": 1})"}}},
        {"gang_stock_sell",
         "upgrade",
         {{R"({"resource": "food", "units": 0})", "gang_stock_short"}, {R"({"resource": "food", "units": 2})"}}},
        {"gang_fortify",
         "fortify",
         {{R"({"territory": "old_shaft"})", "gang_not_your_territory"}, {R"({"territory": "refinery"})"}}},
        {"gang_cell_name",
         "cells",
         {{R"({"cell": 9, "name": "Еда"})", "gang_cell_name"},
          {R"({"cell": 1, "name": "Еда!"})", "gang_cell_name"},
          {R"({"cell": 1, "name": "Не еда"})"}}},
        {"gang_rank",
         "promote",
         {{R"({"user": "@nobody", "rank": "recruit"})", "gang_not_your_member"},
          {R"({"user": "@vera", "rank": "boss"})", "gang_rank_too_high"},
          {R"({"user": "@vera", "rank": "tsar"})", "invalid_payload"},
          {R"({"user": "@vera", "rank": "recruit"})"}}},
        {"gang_rights",
         "rights",
         {{R"({"rights": {"recruit": ["fly"]}})", "gang_no_right"},
          {R"({"rights": {"recruit": ["motd", "motd"]}})", "gang_no_right"},
          {R"({"rights": {"tsar": []}})", "gang_rank_too_high"},
          {R"({"limits": {"recruit": {"money": -1, "items": 3}}})", "gang_no_right"},
          {R"({"limits": {"recruit": {"money": 1000, "items": 4}}})"}}},
        {"gang_tax",
         "tax",
         {{R"({"period": 0, "amounts": {"recruit": 100001}})", "gang_no_right"},
          {R"({"period": 2, "amounts": {}})", "gang_no_right"},
          {R"({"period": 0, "amounts": {"recruit": 50}})"}}},
        {"gang_look", "boss", {{R"({"look": "cinema"})", "gang_look_not_owned"}, {R"({"look": ""})"}}},
        {"gang_warehouse_up", "upgrade", {{"{}", "gang_warehouse_top"}}},
        {"gang_cell_buy", "upgrade", {{"{}", "gang_cells_all_open"}}},
        {"gang_kick", "kick", {{R"({"user": "@self"})", "gang_rank_too_high"}, {R"({"user": "@vera"})"}}},
        {"gang_transfer", "boss", {{R"({"user": "@nobody"})", "gang_not_your_member"}}},
        {"gang_disband", "boss", {{"{}", "gang_not_empty"}}},
    };
    // Meanwhile nobody answers in the chat, comes or leaves.
    LocalGame game;
    const Member anna(game, "Анна"), boris(game, "Борислав"), vera(game, "Веста");
    const Value counter = before("gang_hq", "hall", "gang_treasurer");
    const auto enlist = [&](const Member& who, std::string_view rank) {
        Value wishes = Value::record({{"player", who.name}, {"gang", "quiet_hour"}, {"rank", rank}, {"set", counter}});
        wishes.add(Path{"set"}, read_json(R"([["rubles"], 300000])"));
        ASSERT_FALSE(game.server->arrange(wishes).has("error"));
    };
    game.play("Глеб");
    const auto filled = [&](std::string payload) {
        const Value profile = boris.arrange("{}"), kept = boris.gang()["gang"]["vault"];
        std::string own, worn;
        for (const Value& item : profile["inventory"].items())
            (item_state::may_leave(profile, item) ? own : worn) = item["instance_id"].text();
        const std::pair<const char*, std::string> names[] = {{"@own", own},
                                                             {"@worn", worn},
                                                             {"@kept", kept[0]["item"]["instance_id"].text()},
                                                             {"@self", boris.id},
                                                             {"@vera", vera.id}};
        for (const auto& [name, id] : names)
            payload = text::replace(payload, name, id);
        return payload;
    };
    // All that an action could change.
    const auto all = [&] {
        Value state = boris.gang();
        state.remove("server_time");
        const Value profile = boris.arrange("{}");
        return Value::list({state, profile["rubles"], profile["inventory"], profile["gang"]});
    };
    // Upwards: what one has set is nothing new for the next.
    std::vector<std::string> ranks = gang_model::rank_ids();
    std::ranges::reverse(ranks);
    for (const std::string& rank : ranks) {
        const bool is_boss = rank == "boss";
        for (const Order& order : orders) {
            const std::string right = order.right;
            enlist(anna, "boss");
            enlist(vera, "recruit");
            enlist(boris, rank);
            const auto allow = [&](std::string_view what) {
                const Value rights = what.empty() ? Value::list() : Value::list({what});
                const Value payload = Value::record({{"rights", Value::record({{rank, rights}})}});
                EXPECT_EQ(anna.forbidden("gang_rights", json::write(payload)), "") << rank;
            };
            if (!is_boss)
                allow(right == "boss" ? "" : right);
            for (const Try& one : order.tries) {
                const std::string payload = filled(one.payload), name = order.action + (" of " + rank + ": " + payload);
                std::string refused = one.refused;
                // A recruit has nobody below him.
                const bool is_lowest = rank == "recruit";
                if (is_lowest && (text::holds(one.payload, "@vera") || text::holds(one.payload, "recruit")))
                    refused = refused == "gang_not_your_member" ? refused : "gang_rank_too_high";
                if (!is_boss && right == "boss")
                    refused = order.action == std::string("gang_look") ? "gang_look_boss" : "gang_no_right";
                const Value before = refused.empty() ? Value() : all();
                EXPECT_EQ(boris.forbidden(order.action, payload), refused) << name;
                if (!refused.empty()) {
                    EXPECT_EQ(all(), before) << name;
                }
            }
            if (is_boss || right.empty() || right == "boss")
                continue;
            allow("");
            const Value before = all();
            EXPECT_EQ(boris.forbidden(order.action, filled(order.tries.back().payload)), "gang_no_right")
                << order.action;
            EXPECT_EQ(all(), before) << order.action;
        }
    }
}

// The answer is lost, the server killed, and the same is asked for again.
TEST(gangs, money_and_things_are_there_once) {
    LocalGame game;
    const Member anna(game, "Анна");
    const Value counter = before("gang_hq", "hall", "gang_treasurer");
    game.server->arrange(Value::record(
        {{"player", anna.name}, {"gang", "second_shift"}, {"set", counter}, {"give", read_json(R"({"bread": 3})")}}));
    const auto bread = [&] {
        Value kept = Value::list();
        for (const Value& row : anna.gang()["gang"]["vault"].items())
            kept.add(row["item"]);
        return std::pair(rows::owned(anna.arrange("{}")["inventory"], "bread"), rows::owned(kept, "bread"));
    };
    const auto order = [&](const char* action, const Value& payload) {
        const std::string request = random_hex(16), text = json::write(payload);
        game.server->arrange(read_json(R"({"faults": [{"on": "/v1/gang/action", "do": "lose", "times": 1}]})"));
        EXPECT_TRUE(anna.order(action, text, request).is_null()) << action;
        game.start_again();
        EXPECT_TRUE(anna.order(action, text, request).has("gang")) << action;
        return anna.order(action, text, request);
    };
    const int64_t rubles = anna.arrange(R"({"set": [[["rubles"], 500]]})")["rubles"].whole(),
                  treasury = anna.gang()["gang"]["treasury"].whole();
    const auto [owned, none] = bread();
    EXPECT_EQ(order("gang_money_in", read_json(R"({"amount": 100})"))["profile"]["rubles"].whole(), rubles - 100);
    EXPECT_EQ(order("gang_money_out", read_json(R"({"amount": 30})"))["gang"]["treasury"].whole(), treasury + 70);
    const Value loaf = rows::find(anna.arrange("{}")["inventory"], "definition_id", "bread");
    order("gang_item_in", Value::record({{"instance_id", loaf["instance_id"]}, {"quantity", 2}, {"cell", 2}}));
    EXPECT_EQ(bread(), std::pair(owned - 2, none + 2));
    Value kept;
    for (const Value& row : anna.gang()["gang"]["vault"].items())
        if (row["item"]["definition_id"].view() == "bread")
            kept = row;
    EXPECT_EQ(kept["cell"].whole(), 2);
    order("gang_item_out", Value::record({{"instance_id", kept["item"]["instance_id"]}, {"quantity", 1}}));
    EXPECT_EQ(bread(), std::pair(owned - 1, none + 1));
    EXPECT_EQ(anna.gang()["gang"]["used_today"]["items"].whole(), 1);
}

// Nobody begins his day anew by going and coming back, and a stack is as many things as it holds.
TEST(gangs, what_somebody_has_taken_today_counts_until_it_ends) {
    LocalGame game;
    const Member anna(game, "Анна");
    const auto join = [&] {
        game.server->arrange(Value::record({{"player", anna.name},
                                            {"gang", "second_shift"},
                                            {"rank", "recruit"},
                                            {"set", before("gang_hq", "hall", "gang_treasurer")}}));
    };
    join();
    anna.arrange(R"({"give": {"ammo_rifle": 100}, "set": [[["rubles"], 9000]]})");
    EXPECT_EQ(anna.forbidden("gang_money_in", R"({"amount": 9000})"), "");
    const Value ammo = rows::find(anna.arrange("{}")["inventory"], "definition_id", "ammo_rifle");
    EXPECT_EQ(anna.forbidden(
                  "gang_item_in",
                  json::write(Value::record({{"instance_id", ammo["instance_id"]}, {"quantity", 100}, {"cell", 1}}))),
              "");
    // On some days her money is a task done, for which she has risen.
    join();
    const auto take = [&](int64_t count) {
        for (const Value& row : anna.gang()["gang"]["vault"].items())
            if (row["item"]["definition_id"].view() == "ammo_rifle" && row["item"]["quantity"].whole() >= count)
                return anna.forbidden(
                    "gang_item_out",
                    json::write(Value::record({{"instance_id", row["item"]["instance_id"]}, {"quantity", count}})));
        return std::string("none");
    };
    const Value most = rows::find(gang_model::rules()["ranks"], "id", "recruit")["limits"];
    const std::string all = json::write(Value::record({{"amount", most["money"]}}));
    EXPECT_EQ(anna.forbidden("gang_money_out", all), "");
    EXPECT_EQ(take(most["items"].whole() + 1), "gang_limit_reached");
    EXPECT_EQ(take(most["items"].whole()), "");
    EXPECT_EQ(anna.forbidden("gang_leave"), "");
    join();
    EXPECT_EQ(anna.forbidden("gang_money_out", all), "gang_limit_reached");
    EXPECT_EQ(take(1), "gang_limit_reached");
    game.server->arrange(read_json(R"({"skip": 86400})"));
    EXPECT_EQ(anna.forbidden("gang_money_out", all), "");
}

// What goes on by itself is the same however often somebody asks.
TEST(gangs, a_week_passes_in_one_leap_as_in_a_thousand_steps) {
    Clock::hold();
    const auto live = [](int steps) {
        constexpr double WEEK = 7 * 24 * 3600;
        game all{{.data = user_files::place("world-" + random_hex(4))}};
        user_files::make_folder(all.settings.data);
        EXPECT_TRUE(all.kept.open(all.settings.data + "/world.sqlite"));
        const std::string gang = bot_gangs::id_in("oparino", "second_shift");
        character& anna = *all.people.make(0, "oparino", "Анна", all.now(), 0, "anna");
        bot_gangs::settle(all, "oparino");
        EXPECT_TRUE(gangs::enlist(all, anna, "second_shift", "officer"));
        Value taxed = all.gangs.find(gang);
        taxed.set("tax", Value::record({{"period", 1},
                                        {"amounts", read_json(R"({"officer": 700, "recruit": 2000})")},
                                        {"next_at", all.now() + 5000}}));
        all.gangs.put(taxed);
        gang_hours::go_on(all, "oparino");
        // She takes one flag, and has begun with another when she falls silent.
        Value profile = anna.profile;
        profile.set("rubles", 2500);
        const auto stand = [&](std::string_view territory) {
            profile.set({"travel", "map_id"}, "predator_lands");
            profile.set({"travel", "cordon", "room"}, "yard");
            profile.set({"travel", "cordon", "point"}, gang_model::territory(territory)["point"]);
            under_flags::note(all, anna, profile, {});
            anna.profile = profile;
        };
        for (int second = 0; second < 125; second += 5) {
            stand("fair");
            all.skip(5);
            gang_hours::go_on(all, "oparino");
        }
        EXPECT_EQ(all.gangs.lands("oparino")["flags"]["fair"]["owner"].text(), gang);
        stand("pharmacy");
        for (int step = 0; step < steps; step++) {
            all.skip(WEEK / steps);
            gang_hours::go_on(all, "oparino");
        }
        Value state = Value::list({all.gangs.lands("oparino"), anna.profile["rubles"]});
        for (const std::string& id : all.gangs.in("oparino"))
            for (const char* what : {"treasury", "xp", "stock", "tasks", "members", "day"})
                state.add(all.gangs.find(id)[what]);
        user_files::remove_tree(all.settings.data);
        return state;
    };
    const Value leap = live(1), steps = live(1008);
    Clock::let_go();
    EXPECT_EQ(json::write(leap), json::write(steps));
}

// Whoever has risen to be its boss and disbanded it finds nothing to take a second time.
TEST(gangs, of_the_server_come_back_with_empty_hands) {
    game all{{.data = user_files::place("world-" + random_hex(4))}};
    user_files::make_folder(all.settings.data);
    ASSERT_TRUE(all.kept.open(all.settings.data + "/world.sqlite"));
    bot_gangs::settle(all, "oparino");
    const std::string id = bot_gangs::id_in("oparino", "second_shift");
    const Value before = all.gangs.find(id);
    EXPECT_GT(before["treasury"].whole(), 0);
    gangs::dissolve(all, before);
    bot_gangs::settle(all, "oparino");
    const Value after = all.gangs.find(id);
    EXPECT_EQ(after["members"].size(), before["members"].size());
    EXPECT_EQ(after["treasury"].whole(), 0);
    EXPECT_TRUE(after["vault"].empty());
    for (const Entry& resource : after["stock"].entries())
        EXPECT_EQ(resource.value.whole(), 0) << resource.name();
    user_files::remove_tree(all.settings.data);
}

TEST(gangs, a_flag_changes_its_colour_when_nobody_stops_it) {
    Clock::hold();
    game all{{.data = user_files::place("world-" + random_hex(4))}};
    user_files::make_folder(all.settings.data);
    ASSERT_TRUE(all.kept.open(all.settings.data + "/world.sqlite"));
    bot_gangs::settle(all, "oparino");
    const std::string ours = bot_gangs::id_in("oparino", "second_shift"),
                      theirs = bot_gangs::id_in("oparino", "corkscrew");
    const auto come = [&](const char* name, const char* gang) -> character& {
        character& who = *all.people.make(0, "oparino", name, all.now(), 0, name);
        EXPECT_TRUE(gangs::enlist(all, who, gang, "fighter"));
        return who;
    };
    character &anna = come("Анна", "second_shift"), &boris = come("Борислав", "corkscrew");
    // At noon: by night nobody takes what others hold.
    all.skip(24 * 3600 + 12 * 3600 - gang_record::seconds_of_day(all.now()));
    gang_hours::go_on(all, "oparino");
    const auto flag = [&] {
        const Value kept = all.gangs.lands("oparino")["flags"]["checkpoint"];
        const Value now = flags::at(kept, all.now());
        return std::string(flags::state(kept, all.now())) +
               worded(" %d %d", rounded(now["hold"].real()), rounded(now["attack"].real()));
    };
    field_run guarded;
    enemy guard;
    guard.group = "gang_raider";
    guard.home = to_point(gang_model::territory("checkpoint")["point"]);
    guarded.enemies.push_back(guard);
    // Whoever stands there says something every ten seconds.
    const auto pass = [&](int seconds, std::vector<character*> there, bool is_guarded = false) {
        for (int gone = 0; gone < seconds; gone += 10) {
            for (character* who : {&anna, &boris}) {
                const bool is_there = std::ranges::find(there, who) != there.end();
                Value profile = who->profile;
                profile.set({"travel", "map_id"}, "predator_lands");
                profile.set({"travel", "cordon", "room"}, "yard");
                profile.set({"travel", "cordon", "point"},
                            is_there ? gang_model::territory("checkpoint")["point"] : Value::list({1000, 1000}));
                who->profile = profile;
                gang_hours::go_on(all, "oparino");
                under_flags::note(all, *who, profile, is_guarded ? guarded : field_run());
            }
            all.skip(10);
            gang_hours::go_on(all, "oparino");
        }
        return flag();
    };
    EXPECT_EQ(pass(30, {}), "held 100 0");
    EXPECT_EQ(pass(30, {&anna}, true), "contested 100 0");
    EXPECT_EQ(pass(30, {&anna}), "attack 50 0");
    const Value alarm = all.kept.row("SELECT kind FROM events WHERE character = ?", {boris.id});
    EXPECT_EQ(alarm["kind"].text(), "gang_alert");
    EXPECT_EQ(pass(60, {&anna, &boris}), "contested 50 0");
    EXPECT_EQ(pass(60, {&anna}, true), "contested 50 0");
    boris.profile.set("health", 0);
    EXPECT_EQ(pass(90, {&anna, &boris}), "attack 0 50");
    // He is back, and she has gone: first what she did is undone.
    boris.profile.set("health", 50);
    EXPECT_EQ(pass(30, {&boris}), "held 0 25");
    EXPECT_EQ(pass(100, {&anna}), "shield 100 0");
    EXPECT_EQ(all.gangs.lands("oparino")["flags"]["checkpoint"]["owner"].text(), ours);
    EXPECT_EQ(pass(60, {&boris}), "shield 100 0");
    // At one in the night the truce begins.
    all.skip(13 * 3600 + 60);
    gang_hours::go_on(all, "oparino");
    EXPECT_EQ(pass(60, {&boris}), "quiet 100 0");
    user_files::remove_tree(all.settings.data);
}

// The last of its people may still have stood there, and worlds are kept in which one does.
TEST(gangs, win_no_flag_once_they_are_dissolved) {
    game all{{.data = user_files::place("world-" + random_hex(4))}};
    user_files::make_folder(all.settings.data);
    ASSERT_TRUE(all.kept.open(all.settings.data + "/world.sqlite"));
    bot_gangs::settle(all, "oparino");
    const std::string id = bot_gangs::id_in("oparino", "second_shift");
    const auto pull = [&] {
        gang_hours::go_on(all, "oparino");
        Value flag = flags::held_by("", all.now());
        flag.set("attack", 80.0);
        flag.set("attacker", id);
        flag.set({"there", "anna"},
                 Value::record({{"gang", id}, {"kept_off", false}, {"until", all.now() + 10 * gang_record::HOUR}}));
        Value lands = all.gangs.lands("oparino");
        lands.set({"flags", "fair"}, flag);
        all.gangs.put_lands("oparino", lands);
    };
    const auto fair = [&] { return all.gangs.lands("oparino")["flags"]["fair"]; };
    pull();
    gangs::dissolve(all, all.gangs.find(id));
    EXPECT_TRUE(fair()["there"].empty());
    EXPECT_EQ(fair()["attack"].real(), 0);
    pull();
    all.skip(gang_record::HOUR);
    gang_hours::go_on(all, "oparino");
    EXPECT_GT(all.gangs.rests_until("oparino"), all.now());
    EXPECT_EQ(fair()["owner"].text(), "");
    EXPECT_EQ(flags::state(fair(), all.now()), "free");
    user_files::remove_tree(all.settings.data);
}

TEST(gangs, nobody_stands_under_a_flag_who_has_closed_the_game) {
    LocalGame game;
    const Member anna(game, "Анна"), boris(game, "Борислав");
    anna.arrange(R"({"gang": "second_shift", "set": [[["level"], 40], [["location"], "predator_lands"],
        [["travel", "map_id"], "predator_lands"], [["travel", "cordon", "point"], [20200, 21600]]]})");
    game.command(anna.token, "travel", "cordon_sync");
    const auto state = [&] { return rows::find(boris.gang()["territories"], "id", "fair")["state"].text(); };
    EXPECT_EQ(state(), "contested");
    game.ask("/v1/presence", Value::record({{"mode", "closed"}}), anna.token);
    EXPECT_EQ(state(), "free");
}

TEST(gangs, walls_that_two_order_at_once_are_paid_once) {
    LocalGame game;
    const Member anna(game, "Анна");
    anna.arrange(R"({"gang": "quiet_hour", "rank": "boss"})");
    const auto scrap = [&] { return anna.gang()["gang"]["stock"]["scrap"].whole(); };
    const int64_t before = scrap();
    for (int times = 0; times < 2; times++)
        EXPECT_EQ(anna.forbidden("gang_fortify", R"({"territory": "refinery"})"), "");
    EXPECT_EQ(scrap(), before - gang_model::rules()["capture"]["fortify"]["cost"]["scrap"].whole());
}

// Who does his share for some days comes to lead those who once called him.
TEST(gangs, one_who_plays_alone_becomes_a_boss) {
    LocalGame game;
    const Member anna(game, "Анна");
    const auto calls = [&] {
        anna.look();
        return anna.gang()["invites"];
    };
    anna.arrange(R"({"set": [[["level"], 7]]})");
    EXPECT_EQ(calls(), Value::list());
    anna.arrange(R"({"set": [[["level"], 8]]})");
    const Value call = calls()[0];
    ASSERT_EQ(call["name"].text(), "Вторая смена");
    EXPECT_EQ(call["level"].whole(), 3);
    EXPECT_EQ(anna.look()["events"][0]["kind"].text(), "gang_invite");
    EXPECT_EQ(anna.order("gang_accept", json::write(Value::record({{"gang", call["id"]}})))["gang"]["chat"].size(), 1u);
    anna.order("gang_chat", R"({"text": "Привет всем!"})");
    game.server->arrange(read_json(R"({"skip": 25})"));
    const Value chat = anna.gang()["gang"]["chat"];
    ASSERT_EQ(chat.size(), 3u);
    EXPECT_NE(chat[2]["name"], chat[1]["name"]);
    const auto work = [&](double share) {
        const Value task = anna.gang()["gang"]["tasks"][1];
        const Value metric = rows::find(gang_model::rules()["tasks"], "id", task["id"])["metric"];
        const Value deeds = Value::record({{metric.view(), std::ceil(share * task["target"].real())}});
        game.server->arrange(Value::record(
            {{"player", anna.name}, {"set", Value::list({Value::list({Value::list({"gang", "deeds"}), deeds})})}}));
        const int64_t after = std::min(task["target"].whole(), task["progress"].whole() + deeds[metric.view()].whole());
        const Value profile = game.ask("/v1/me", {}, anna.token).body["profile"];
        EXPECT_EQ(anna.gang()["gang"]["tasks"][1]["progress"].whole(), after);
        return profile["gang"]["rank"].text();
    };
    EXPECT_EQ(work(0.1), "recruit");
    EXPECT_EQ(work(0.2), "fighter");
    // Once a day.
    EXPECT_EQ(work(0.1), "fighter");
    for (const char* rank : {"officer", "deputy", "boss"}) {
        game.server->arrange(read_json(R"({"skip": 86400})"));
        EXPECT_EQ(work(0.3), rank);
    }
    const Value people = anna.gang()["gang"]["members"];
    EXPECT_EQ(people[0]["id"].text(), anna.id);
    EXPECT_EQ(people[1]["rank"].text(), "deputy");

    // She buys another look for the hall, and turns it on.
    anna.arrange(R"({"set": [[["zps"], 90000]]})");
    const Value purchase = Value::record({{"offer", "look_cinema"}, {"revision", 0}, {"nonce", random_hex(16)}});
    const Value bought = game.command(anna.token, "adventure", "black_market_buy", purchase).body;
    EXPECT_EQ(bought["profile"]["gang"]["looks"], Value::list({"cinema"}));
    EXPECT_EQ(anna.order("gang_look", R"({"look": "cinema"})")["profile"]["gang"]["look"].text(), "cinema");
    EXPECT_EQ(anna.forbidden("gang_look", R"({"look": ""})"), "gang_look_wait");

    // Who says no to them is left alone for two weeks.
    const Member vera(game, "Веста");
    vera.arrange(R"({"set": [[["level"], 8]]})");
    const auto calls_after = [&](int days) {
        game.server->arrange(Value::record({{"skip", days * 86400}}));
        vera.look();
        return vera.gang()["invites"].size();
    };
    EXPECT_EQ(calls_after(0), 1u);
    EXPECT_EQ(vera.forbidden("gang_decline", json::write(Value::record({{"gang", call["id"]}}))), "");
    EXPECT_EQ(calls_after(10), 0u);
    EXPECT_EQ(calls_after(5), 1u);
}

TEST(gangs, hall_and_lands_lead_back_to_where_one_came_from) {
    LocalGame game;
    const Member anna(game, "Анна"), boris(game, "Борислав");
    const auto go = [&](const Member& who, const char* way, const Value& payload = Value::record()) {
        const Value body = game.command(who.token, "travel", way, payload).body;
        const Value& travel = body["profile"]["travel"];
        return body.has("error") ? body["error"].text() : travel["map_id"].text();
    };
    const auto place = [&] {
        const Value travel = anna.arrange("{}")["travel"];
        return std::pair(travel["map_id"].text(), to_point(travel["cordon"]["point"]));
    };
    EXPECT_EQ(go(anna, "gang_hq_enter"), "gang_not_member");
    anna.arrange(R"({"gang": "second_shift"})");
    boris.arrange(R"({"gang": "den"})");
    const auto home = place();
    for (const Member* who : {&anna, &boris})
        EXPECT_EQ(go(*who, "gang_hq_enter"), "gang_hq");
    EXPECT_EQ(go(anna, "gang_hq_enter"), "gang_already_here");
    // Each gang has a hall of its own.
    const Value seen = anna.look()["players"];
    EXPECT_FALSE(rows::find(seen, "name", "Клава Кран").is_null());
    EXPECT_TRUE(rows::find(seen, "name", "Борислав").is_null());
    EXPECT_EQ(boris.look()["players"].size(), 0u);
    EXPECT_EQ(go(anna, "gang_hq_leave"), home.first);
    EXPECT_EQ(place(), home);
    EXPECT_EQ(go(anna, "gang_hq_leave"), "gang_not_here");

    EXPECT_EQ(go(anna, "gang_lands_enter"), "cordon_too_far");
    Value guide = before("avrorsk", "yard", "guide_avrorsk");
    game.server->arrange(Value::record({{"player", anna.name}, {"set", guide}}));
    EXPECT_EQ(go(anna, "gang_lands_enter"), "gang_lands_level");
    anna.arrange(R"({"set": [[["level"], 30]]})");
    const auto station = place();
    EXPECT_EQ(go(anna, "gang_lands_enter"), "predator_lands");
    EXPECT_EQ(go(anna, "gang_hq_enter"), "gang_hq");
    EXPECT_EQ(go(anna, "gang_hq_leave"), "predator_lands");
    anna.arrange(R"({"set": [[["travel", "cordon", "point"], [11500, 14900]]]})");
    EXPECT_EQ(go(anna, "gang_hq_enter"), "gang_green_zone_required");
    EXPECT_EQ(go(anna, "gang_lands_leave"), "cordon_too_far");
    game.server->arrange(
        Value::record({{"player", anna.name}, {"set", before("predator_lands", "yard", "guide_lands")}}));
    EXPECT_EQ(go(anna, "gang_lands_leave"), station.first);
    EXPECT_EQ(place(), station);
}
