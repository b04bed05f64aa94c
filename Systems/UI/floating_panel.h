// floating_panel.h
// The shadow of a window that lies over others. It goes wherever its panel goes, and with it.
#pragma once

class Panel;

namespace floating_panel {

void attach(Panel& panel);
void detach(Panel& panel);

}
