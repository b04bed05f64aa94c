// gang_actions.h
// What a player does in or with a gang. Each action is a function in a file of its kind, with a row in the table at the
// end of that file.
#pragma once
#include <initializer_list>
#include <span>
#include <string_view>

#include "Server/Frame/game.h"
#include "Server/Gangs/gang_record.h"

// One action on its way. Profile and gang are written down after it, unless it refuses.
struct gang_turn {
    game& all;
    character& who;
    // As the player sent it. Nothing in it has been checked.
    const Value payload;
    const double now;
    Value profile;
    // The player's own; null without one.
    Value gang;

    Value me() const { return gang_record::member(gang, who.id); }
    std::string rank() const { return me()["rank"].text(); }
    std::string_view name() const { return who.profile["display_name"].view(); }
};

struct GangAction {
    std::string_view name;
    // An error code, or null.
    const char* (*run)(gang_turn& now);
    // All that the function may refuse with.
    std::initializer_list<std::string_view> refusals;
    // What his rank must allow him; empty for what every member may do.
    std::string_view right = {};
    // Whether he needs a gang for it.
    enum class By { members, anybody } by = By::members;
};
using GangActions = std::span<const GangAction>;

GangActions membership_actions();
GangActions order_actions();
GangActions vault_actions();
GangActions stock_actions();

inline constexpr GangActions (*GANG_AREAS[])() = {membership_actions, order_actions, vault_actions, stock_actions};
