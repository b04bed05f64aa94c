// preferences_listener.h
// Whoever shows a preference joins one of these groups; whoever changed one calls `tell`.
#pragma once
#include "Platform/Scene/tree.h"

class preferences_listener {
public:
    static constexpr const char* GRAPHICS = "graphics_preferences";
    static constexpr const char* PICTURE = "picture_listeners";
    static constexpr const char* CROSSHAIR = "crosshair_listeners";

    virtual ~preferences_listener() = default;
    virtual void refresh_preferences() = 0;

    static void tell(const char* group) {
        tree().for_group<preferences_listener>(group, [](preferences_listener& one) { one.refresh_preferences(); });
    }
};
