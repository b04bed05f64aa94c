// picture_adjust.h
// Brightness, contrast and saturation as the player set them, over all that is drawn. Its node stands at the root as
// `PictureAdjust`, and costs nothing while all three are as usual.
#pragma once
#include "Platform/Interface/layer.h"
#include "Systems/Menu/preferences_listener.h"

class picture_adjust : public Layer, public preferences_listener {
public:
    picture_adjust();
    // Does nothing when there is one.
    static void install();

    void refresh_preferences() override;

protected:
    void enter() override { refresh_preferences(); }
};
