// key_bindings.h
// Keyboard and mouse of the desktop: what each of the field's actions is bound to.
//
// A code is a key's number (see Platform/Device/keys.h) or minus a mouse button's; 0 is none. A set of bindings is a
// record of all actions with a code each, no two alike.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "Platform/Core/value.h"
#include "Platform/Device/event.h"

namespace key_bindings {

struct Action {
    const char* id;
    const char* caption;
    int code;
};
// In the order in which the player reads them, with their first codes.
extern const std::array<Action, 19> ACTIONS;

// Whether the game is played with keyboard and mouse: started with `--pc-controls`, or built so.
bool enabled();

// The first set.
Value defaults();
// The stored set; the first one in place of a set that makes no sense.
Value read();
// False when the file can't be written.
bool save(const Value& bindings);
// Who had the code gets the old one in exchange.
void assign(Value& bindings, std::string_view action, int code);

bool valid(int64_t code);
std::string caption(int code);
// By the key's place, so that W, A, S and D stay where they are on a Russian keyboard. 0 for fingers and all else.
int event_code(const Event& event);

}
