// talk.h
// What the people whom the server plays make of others. They answer after a while, each at his own pace; they ask a
// newcomer for his friendship, and their friends hear of them later, too.
//
// All that they do is done by the same actions as a player's, so whatever others can ask of him needs only a row in
// `ANSWERS`.
#pragma once
#include <string_view>

#include "Server/Frame/game.h"

namespace talk {

// What a player would get as a notice.
void hear(game& all, std::string_view bot, std::string_view notice, std::string_view target);
// Somebody has written to him.
void read(game& all, std::string_view bot, const character& sender, std::string_view words);
// Somebody has said something in the chat: perhaps one of them answers.
void overhear(game& all, const character& speaker, std::string_view words);
// Somebody has said something to his gang: one of its people answers.
void answer_in_gang(game& all, const character& speaker, std::string_view words);
// Somebody looks around: perhaps one of them turns to him.
void turn_to(game& all, character& who);
// They leave the groups of players who have gone.
void part(game& all);
// Carries out what they have made up their minds to.
void go_on(game& all);

}
