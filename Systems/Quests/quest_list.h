// quest_list.h
// Which quests the journal and a person's page list, and in which order.
#pragma once
#include <string>
#include <string_view>

#include "Platform/Core/value.h"

namespace quest_list {

// Ids of the active or the finished ones.
Value journal(const Value& profile, bool finished);
// Ids of what the person offers, hears of or will offer as soon as the character is more experienced.
Value of_person(const Value& profile, std::string_view npc);
// The first of those that goes on with this person at once, because all that he waits for is done; empty for none.
std::string ready(const Value& profile, std::string_view npc);
// After the person's quest is done: what he goes on with, else anything that has just become possible; empty for none.
std::string next(const Value& before, const Value& profile, std::string_view npc, std::string_view finished);

// "Вас ждёт …" or "Вас ждут: …", empty while nobody has work for him; and the same, or else when somebody will.
std::string who_waits(const Value& profile);
std::string who_has_work(const Value& profile);

// How a quest stands, in the player's words.
std::string status(const Value& profile, std::string_view id);

}
