// view_heading.h
// The title of a page that has no picture of its own: a view of the Sector, which darkens downwards.
#pragma once
#include "Platform/Interface/control.h"
#include "Systems/UI/soft_label.h"

class view_heading : public Control {
public:
    explicit view_heading(std::string title);
    void set_title(std::string title) { _title->set_text(std::move(title)); }

protected:
    void fit(double width) override;

private:
    soft_label* _title;
};
