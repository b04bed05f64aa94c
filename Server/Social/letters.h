// letters.h
// What the post brings: words, and sometimes a parcel, which waits until there is room for it.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Server/Frame/game.h"

struct letter {
    // The mail page knows a few subjects: "Покупка на рынке", "Возврат с рынка", "Лот снят с продажи", "Продажа на
    // рынке" (the text begins with the thing's name and " × "), and "Чёрный рынок…".
    std::string subject;
    std::string body;
    // Things as they lie in a backpack, with ids and marks.
    Value things = Value::list();
    int64_t rubles = 0;
    int64_t zps = 0;
    // Without one it comes from the market.
    Value sender = {};
};

namespace letters {

// For what people write: the text tells who it was.
inline constexpr std::string_view POST = "Почта Сектора";

void send(game& all, std::string_view to, const letter& its);
// One that stands in the definitions: `subject`, `text` and `rubles`.
void send(game& all, std::string_view to, const Value& its);
// The thanks for quests that were done before there was a post.
void bring_old(game& all, character& who);
// Somebody elsewhere has a quest for which the character has just grown up, and writes once.
void call(game& all, character& who);
// He begins anew, and will be called again.
void forget_calls(game& all, character& who);
int64_t unread(game& all, const character& who);

}
