// picture_adjust.h
// Brightness, contrast and saturation as the player set them, over all that is drawn. It costs nothing while all three
// are as usual.
#pragma once
#include "Platform/Interface/layer.h"

class picture_adjust : public Layer {
public:
    picture_adjust();
    // At the root, as `PictureAdjust`, unless it stands there.
    static void install();

    void refresh_preferences();

protected:
    void enter() override { refresh_preferences(); }
};
