// offline_signal.h
// Laid over the portrait of somebody who is out of reach: a red sign without a signal.
#pragma once
#include "Platform/Interface/control.h"

class offline_signal : public Control {
public:
    offline_signal() {
        set_name("OfflineSignal");
        set_pointer(Pointer::ignores);
    }

protected:
    void draw(Canvas& canvas) override;
};
