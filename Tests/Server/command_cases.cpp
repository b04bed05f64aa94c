/*
 * Runs a table of commands against a local game and compares what each does to a profile. For each
 * case a character is arranged anew, the payload gets real item ids, and the command is sent; a
 * refusal ends the case there. Otherwise the new profile must be valid against the old one, and
 * one place in it, reached along a path, must read as expected.
 */
#include "Tests/Server/command_cases.h"

#include <gtest/gtest.h>

#include "Data/Models/player_profile.h"
#include "Data/Models/rows.h"
#include "Platform/Core/json.h"
#include "Tests/local_game.h"

namespace {

constexpr const char* NAME = "Ходок";

Value read(std::string_view text) {
    const auto value = json::read(text);
    EXPECT_TRUE(value) << text;
    return value.value_or(Value());
}

// The text with ids in place of "@bread"; nothing for what the character doesn't have.
std::string with_ids(std::string text, const Value& profile) {
    for (size_t at; (at = text.find('@')) != text.npos;) {
        const size_t end = text.find('"', at);
        const Value item = rows::find(profile["inventory"], "definition_id", text.substr(at + 1, end - at - 1));
        text.replace(at, end - at, item["instance_id"].text());
    }
    return text;
}

Value at(const Value& profile, const Value& path) {
    Value found = profile;
    // A list is searched by instance id and a record by key, so ["inventory","@stew","quantity"]
    // goes through both.
    for (const Value& step : path.items())
        found = found.is_list() ? rows::find(found, "instance_id", step) : found[step.view()];
    return found;
}

}

void try_commands(std::span<const CommandCase> cases) {
    LocalGame game;
    const std::string token = game.play(NAME);
    for (const CommandCase& c : cases) {
        SCOPED_TRACE(std::string(c.action) + " " + c.payload);
        const Value before = game.server->arrange(
            Value::record({{"player", NAME}, {"anew", true}, {"set", read(c.set)}, {"give", read(c.give)}}))["profile"];
        ASSERT_FALSE(before.is_null());
        const LocalGame::Reply reply = game.command(token, c.stage, c.action, read(with_ids(c.payload, before)));
        EXPECT_EQ(reply.body["error"].text(), c.refused);
        EXPECT_EQ(reply.status, *c.refused ? 400 : 200);
        if (*c.refused)
            continue;
        // Path and expected text take their ids from the profile afterwards, since the thing may
        // have just come or gone.
        const Value& after = reply.body["profile"];
        EXPECT_TRUE(player_profile::is_valid(after, before)) << player_profile::fault(after, before);
        EXPECT_EQ(json::write(at(after, read(with_ids(c.path, after)))), with_ids(c.expected, after));
    }
}
