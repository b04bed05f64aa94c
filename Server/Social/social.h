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
    // Its `request_id`, the same whenever it is sent again; empty for those whom the server plays.
    std::string request = {};
    // What the answer carries beside the snapshot.
    Value reply = Value::record();

    // A text that holds a record; null for any other.
    Value told() const;
};

struct SocialCommand {
    std::string_view action;
    // An error code, or null.
    const char* (*run)(social_turn& now);
    std::initializer_list<std::string_view> refusals;
    // What is only read is read again for a request that comes twice; all else has happened, and gives its first
    // answer.
    enum class Repeated { did_once, asks_anew } repeated = Repeated::did_once;
};
using SocialCommands = std::span<const SocialCommand>;

// One function for each file that holds actions.
SocialCommands friend_actions();
SocialCommands message_actions();
SocialCommands bag_actions();
SocialCommands group_actions();
SocialCommands boss_ready_actions();
SocialCommands letter_actions();
SocialCommands market_actions();
SocialCommands look_actions();
SocialCommands trade_actions();
SocialCommands duel_actions();
SocialCommands arena_actions();
SocialCommands arena_shop_actions();
SocialCommands finder_actions();

inline constexpr SocialCommands (*SOCIAL_AREAS[])() = {
    friend_actions, message_actions, bag_actions,  group_actions, boss_ready_actions, letter_actions, market_actions,
    look_actions,   trade_actions,   duel_actions, arena_actions, arena_shop_actions, finder_actions,
};

namespace social {

answer show(game& all, const call& request);
answer act(game& all, const call& request);

// A notice that the player gets once.
void notify(game& all, std::string_view character, std::string_view kind, std::string_view text,
            std::string_view target);
// `id`, `name`, `level` and `online` of anybody; null when there is no such character.
Value card(game& all, std::string_view character);

// As much of what he wears as his portrait shows, for lists of many.
Value clothes(const Value& equipment);

// The same action by whomever: the code of its refusal, or null. What it would tell is lost.
const char* perform(game& all, character& who, std::string_view action, std::string_view target, std::string_view text);

// Parts of the snapshot, each made in the file of its actions.
void add_friends(game& all, const character& who, Value& snapshot);
void add_messages(game& all, const character& who, Value& snapshot);
Value nearby(game& all, const character& who);

// What people may write: something, not too much, and nothing that isn't a letter or a sign.
bool is_writing(std::string_view text, size_t longest);
// Whether somebody plays the character just now.
bool is_present(game& all, const character& who);
// A character as others see it, in the field and in lists.
Value look(character& who);
// Whether they stand in one room, at most so far apart.
bool are_near(const Value& one, const Value& other, double reach);
// Between two profiles.
double distance_km(const Value& from, const Value& to);
// For numbers that hardly change, so that answers stay short.
double hundredths(double number);

}
