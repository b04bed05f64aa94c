// quest_tracker.h
// The quests that the player follows, in the corner of the field: for each the next thing to do, and where.
#pragma once
#include "Platform/Core/value.h"
#include "Platform/Interface/series.h"

class quest_tracker : public Column {
public:
    quest_tracker();

    void update_profile(const Value& profile);
    // What it shows; equal rows are never built anew.
    const Value& rows() const { return _rows; }

protected:
    void draw(Canvas& canvas) override;

private:
    void _keep_on_screen();

    Value _rows = Value::list();
};
