// fonts.h
// A font with Cyrillic letters for tests: a packaged one, or one that the system has.
#pragma once
#include "Platform/Files/packaged.h"
#include "Platform/Files/user_files.h"
#include "Platform/Picture/font.h"

inline Font any_font(const FontLook& look = {}) {
    for (const std::string& name : packaged::list("Data/Font"))
        if (name.ends_with(".ttf"))
            return Font::load("Data/Font/" + name, look);
    for (const char* path :
         {"/usr/share/fonts/truetype/paratype/PTS55F.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"})
        if (user_files::exists(path))
            return Font::load(path, look);
    return {};
}

inline Font signs_font() {
    const char* path = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    return user_files::exists(path) ? Font::load(path) : Font();
}
