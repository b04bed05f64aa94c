#include "Platform/Device/clipboard.h"

#include <SDL2/SDL.h>

namespace {

// Where there is no window, and so no clipboard of the system's.
std::string own_clipboard;

}

std::string clipboard::text() {
    if (!SDL_WasInit(SDL_INIT_VIDEO))
        return own_clipboard;
    char* theirs = SDL_GetClipboardText();
    const std::string text = theirs ? theirs : "";
    SDL_free(theirs);
    return text;
}

void clipboard::set_text(const std::string& text) {
    own_clipboard = text;
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetClipboardText(text.c_str());
}
