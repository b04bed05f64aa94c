// quest_detail.h
// What there is to read about a quest, piece by piece: the page puts the pieces where they belong.
#pragma once
#include <string>

#include "Platform/Core/value.h"
#include "Platform/Picture/picture.h"

class Control;

namespace quest_detail {

// Where the running stage leads, as it looks from afar.
Picture view(const Value& profile, const Value& quest);
// What keeps a locked quest from being taken.
std::string reason(const Value& profile, const Value& quest);
// The stage's story on paper, or on the bare page.
void add_story(Control& parent, const Value& profile, const Value& quest, bool on_paper);
// Whom to talk to, what to bring, whom to beat, where to go.
void add_goals(Control& parent, const Value& profile, const Value& quest);
void add_reward(Control& parent, const Value& profile, const Value& quest);

}
