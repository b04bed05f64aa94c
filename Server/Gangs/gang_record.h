// gang_record.h
// A gang as the server keeps it, and the questions that every action asks of it.
//
//     id, world, name, color, emblem, motd
//     xp, treasury
//     members     who belongs to it, in the order in which they came: `id`, `rank`, `debt`, `given`, `paid`, `taken`
//                 {`money`, `items`} and `share` of the tasks today, the day when he has `risen`, when he `said`
//                 something last; and the `purse` of those whom the server plays
//     invited     who may come: `id`, `by`, `until`; also those who have `declined`, until nobody may ask them again
//     left        what those who left today have taken, by id: it counts if they come back
//     rights, limits, tax {`period`, `amounts`, `next_at`}
//     by_piece    its limits for things count pieces; older ones counted stacks
//     stock, warehouse, look, looks, look_next, cells, vault
//     day         Moscow's, since 1970: that of `tasks` (their progress by id) and of what was taken
//     log, chat
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace gang_record {

constexpr double HOUR = 3600, DAY = 24 * HOUR;
// That of Moscow, since 1970; and how much of it has passed.
int64_t day_of(double now);
double seconds_of_day(double now);

// With the rights and limits with which ranks begin, and without members.
Value make(std::string_view id, std::string_view world, std::string_view name, int64_t color, int64_t emblem,
           double now);

// Brings an older one up: new ranks, the lowest for whoever's is gone, and limits that count pieces, not stacks.
void learn_ranks(Value& gang);

int64_t level(const Value& gang);
// The row of the rules for its level.
Value level_row(const Value& gang);
// Of each resource.
int64_t capacity(const Value& gang);

// His place among the members; -1 for strangers.
int64_t place(const Value& gang, std::string_view character);
Value member(const Value& gang, std::string_view character);
// 0 for the boss, growing downwards; -1 for what is no rank.
int64_t height(std::string_view rank);
std::string_view lowest_rank();
bool may(const Value& gang, std::string_view rank, std::string_view right);

bool is_full(const Value& gang);
Value boss(const Value& gang);

void add_member(Value& gang, std::string_view character, std::string_view rank);
// When the boss goes, whoever stands highest after him follows, players first in a gang of theirs.
void remove_member(Value& gang, std::string_view character);

// So many letters and digits, in words with one blank between them: gangs and cells are called so.
bool is_name(std::string_view name, int64_t least, int64_t most);

// Never more than a purse can hold.
void earn(Value& gang, int64_t rubles);
// The member at this place pays what he owes, as far as his purse reaches. Gives what he has paid.
int64_t pay_debt(Value& gang, size_t place, int64_t purse);
// Experience, and the levels that it brings.
void learn(Value& gang, int64_t points, double now);
// What has happened, for the gang's log.
void note(Value& gang, std::string_view text, double now);
void say(Value& gang, std::string_view name, std::string_view text);

// What the profile of a member tells of his gang.
Value card(const Value& gang, std::string_view character);

}
