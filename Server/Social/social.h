// social.h
// The social channel: one snapshot of everything about other people, and the actions that change it.
#pragma once
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "Server/Frame/call.h"
#include "Server/Frame/game.h"

// One action on its way. Target and text are as the player sent them.
struct social_turn {
    game& all;
    character& who;
    std::string target;
    std::string text;
    // What the answer carries beside the snapshot.
    Value reply = Value::record();
};

struct SocialCommand {
    std::string_view action;
    // An error code, or null.
    const char* (*run)(social_turn& now);
    std::initializer_list<std::string_view> refusals;
};
using SocialCommands = std::span<const SocialCommand>;

// One function for each file that holds actions; the table of all stands in social.cpp.
SocialCommands friend_actions();
SocialCommands message_actions();
SocialCommands bag_actions();

namespace social {

answer show(game& all, const call& request);
answer act(game& all, const call& request);

// A notice that the player gets once.
void notify(game& all, std::string_view character, std::string_view kind, std::string_view text,
            std::string_view target);
// `id`, `name`, `level` and `online` of anybody; null when there is no such character.
Value card(game& all, std::string_view character);

// Parts of the snapshot, each made in the file of its actions.
void add_friends(game& all, const character& who, Value& snapshot);
void add_messages(game& all, const character& who, Value& snapshot);
Value nearby(game& all, const character& who);

}
