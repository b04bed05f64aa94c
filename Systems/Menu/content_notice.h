// content_notice.h
// A plate at the upper edge with what the server tells all players.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/layer.h"
#include "Systems/UI/notification_layout.h"
#include "Systems/UI/safe_layout.h"

class Panel;
class soft_label;

class content_notice : public Layer, public safe_layout::Listener, public notification_layout::Listener {
public:
    content_notice();

    // `server_notice` of the profile: a record with a `text`. Anything else hides the plate.
    void show_notice(const Value& notice);
    void safe_layout_changed() override { relayout(); }
    void notification_corner_changed() override { relayout(); }

protected:
    void arrange() override;

private:
    Panel* _plate;
    soft_label* _text;
};
