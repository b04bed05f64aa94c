// npc_portrait_preview.h
// A portrait as large as the screen allows. Its button, Escape and a phone's "back" close it.
#pragma once
#include <string>

#include "Platform/Interface/popup.h"

class Art;

class npc_portrait_preview : public Popup {
public:
    static constexpr std::string_view GROUP = "npc_portrait_previews";

    npc_portrait_preview(const Picture& picture, std::string title);

    // A press on the portrait opens it, framed from now on; or another picture, by its path.
    static void attach(Art& portrait, std::string title, const std::string& path = {});
    // The whole that a part was cut from.
    static Picture full_texture(const Picture& picture) { return picture.whole(); }
};
