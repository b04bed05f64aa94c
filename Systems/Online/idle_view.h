// idle_view.h
// Stands where there is nothing to list yet: a view of the Sector, and why it is so quiet.
#pragma once
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_label.h"

class idle_view : public Column {
public:
    // The picture fills whatever room there is.
    explicit idle_view(std::string picture, std::string reason = {});
    void set_reason(std::string reason) { _reason->set_text(std::move(reason)); }

private:
    soft_label* _reason;
};
