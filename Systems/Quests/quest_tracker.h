// quest_tracker.h
// The quests that the player follows, in the corner of the field: for each the next thing to do, and where. It goes
// down while a notice lies there.
#pragma once
#include "Platform/Interface/series.h"
#include "Systems/UI/notification_layout.h"

class quest_tracker : public Column, public notification_layout::Listener {
public:
    quest_tracker();

    void update_profile(const Value& profile);
    // What it shows; equal rows are never built anew.
    const Value& rows() const { return _rows; }
    void notification_corner_changed() override;

protected:
    void arrange() override;
    void draw(Canvas& canvas) override;

private:
    Value _rows = Value::list();
};
