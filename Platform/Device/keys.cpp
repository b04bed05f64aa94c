#include "Platform/Device/keys.h"

#include <SDL2/SDL_keyboard.h>

#include "Platform/Core/text.h"

std::string keys::name(int key) {
    struct Name {
        int key;
        const char* name;
    };
    static constexpr Name NAMES[] = {
        {SPACE, "Пробел"},
        {ENTER, "Enter"},
        {ESCAPE, "Esc"},
        {BACKSPACE, "Backspace"},
        {TAB, "Tab"},
        {CONTROL, "Ctrl"},
        {SHIFT, "Shift"},
        {ALT, "Alt"},
        {INSERT, "Insert"},
        {DELETE, "Delete"},
        {HOME, "Home"},
        {END, "End"},
        {PAGE_UP, "PgUp"},
        {PAGE_DOWN, "PgDn"},
        {LEFT, "←"},
        {RIGHT, "→"},
        {UP, "↑"},
        {DOWN, "↓"},
        {OTHER | 57, "Caps Lock"},
        {PAD_ENTER, "Num Enter"},
        {OTHER | 100, "Слева от Z"},
    };
    for (const Name& known : NAMES)
        if (known.key == key)
            return known.name;
    if (key & OTHER) {
        const std::string theirs = SDL_GetScancodeName(static_cast<SDL_Scancode>(key & ~OTHER));
        return text::replace(theirs, "Keypad", "Num");
    }
    return key > ' ' ? text::from_characters(std::u32string(1, static_cast<char32_t>(key))) : "";
}
