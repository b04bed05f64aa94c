/*
 * Sets up one named fault at a time on the server, sends a single discard through it, and compares
 * the status, the stream header and the loss of cartridges with a table.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "Data/Models/rows.h"
#include "Tests/local_game.h"

// A client that throws away one cartridge at a time over a bad connection.
TEST(faults, do_to_answers_what_they_say) {
    LocalGame game;
    const std::string token = game.play("Невезучий");
    // Status 0 stands for no answer at all, and thrown is how far the stack must fall. With "lose"
    // the discard still counts though its answer never arrives (0, 1); with "repeat" one request
    // takes two cartridges (200, 2).
    struct Case {
        const char* kind;
        int status;
        int64_t thrown;
    };
    const Case cases[] = {
        {"", 200, 1},      {"refuse", 503, 0}, {"drop", 0, 0},   {"lose", 0, 1},
        {"delay", 200, 1}, {"repeat", 200, 2}, {"hide", 200, 1},
    };
    for (const Case& c : cases) {
        const Value rule = Value::record({{"on", "discard"},
                                          {"do", c.kind},
                                          {"times", 1},
                                          {"seconds", 0.05},
                                          {"status", 503},
                                          {"error", "maintenance"}});
        // The empty kind gets an empty list of faults and so serves as the undisturbed case.
        const Value before = game.server->arrange(
            Value::record({{"player", "Невезучий"},
                           {"anew", true},
                           {"give", Value::record({{"ammo_pistol", 10}})},
                           {"faults", Value::list(*c.kind ? std::vector{rule} : std::vector<Value>())}}));
        const Value stack = rows::find(before["profile"]["inventory"], "definition_id", "ammo_pistol");
        const LocalGame::Reply reply = game.command(
            token, "inventory", "discard", Value::record({{"instance_id", stack["instance_id"]}, {"slot_id", "1"}}));
        EXPECT_EQ(reply.status, c.status) << c.kind;
        // The bool is compared as a number: exactly one such header with a 200, none with another
        // status or with "hide".
        EXPECT_EQ(std::ranges::count(reply.headers, "X-Tverdyn-Stream: 1"),
                  c.status == 200 && c.kind != std::string("hide"))
            << c.kind;
        // Asked for separately, since a dropped or lost answer has no profile to read.
        const Value after = game.ask("/v1/me", {}, token).body["profile"];
        EXPECT_EQ(stack["quantity"].whole() -
                      rows::find(after["inventory"], "definition_id", "ammo_pistol")["quantity"].whole(),
                  c.thrown)
            << c.kind;
    }
    EXPECT_EQ(
        game.server->arrange(Value::record({{"faults", Value::list({Value::record({{"do", "explode"}})})}}))["error"]
            .text(),
        "invalid_payload");
}
