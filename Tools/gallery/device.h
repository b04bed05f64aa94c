// device.h
// The device in the gallery, in the hands of somebody who has been around for a while.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/control.h"

class landscape_screen;

namespace gallery_device {

Value owner();
// With `people` there are others, too: the server's answer about them.
landscape_screen* open(Control& window, const char* page, const Value& profile = owner(), const Value& people = {});

}
