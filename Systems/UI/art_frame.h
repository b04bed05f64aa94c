// art_frame.h
// The frame of a picture on the page: portraits, places, banners.
#pragma once

class Control;

namespace art_frame {

// Once for each control. Around a picture that keeps its shape it follows the picture, not the room.
void attach(Control& target);

}
