// idle_view.h
// Stands where there is nothing to list yet: a view of the Sector, and why it is so quiet.
#pragma once
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_label.h"

class idle_view : public Column {
public:
    // The picture fills whatever room there is. Which part of it stays, when it is too high: 0 is the top, 1 the foot.
    explicit idle_view(std::string picture, std::string reason = {}, double kept = 1);
    void set_reason(std::string reason) { _reason->set_text(std::move(reason)); }

private:
    soft_label* _reason;
};
