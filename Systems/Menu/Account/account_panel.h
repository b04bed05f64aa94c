// account_panel.h
// A plate on the account page, and what stands on such plates.
#pragma once
#include <functional>
#include <string>

#include "Platform/Interface/panel.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_controls.h"

class profile_view;

// Of headings on the account page, and of answers there.
inline constexpr Colour AMBER = rgb(0xf0b24a);
// A short bar before a heading, which fills the rest of the row.
Held<Row> marked_heading(Held<soft_label> heading);

class account_panel : public Panel {
public:
    // What can't be taken back is red.
    enum class Look { plain, dangerous };

    // Without a title it has no heading.
    account_panel(profile_view& page, std::string title, Look look = Look::plain);

protected:
    soft_label* add_text(Control& parent, std::string text, const Colour& colour);
    // A field with its caption beside it, or above it where there is little room.
    soft_line_edit* add_field(Control& parent, std::string caption, Held<soft_line_edit> field);
    soft_button* add_button(Control& parent, std::string caption, std::function<void()> press);

    profile_view& page;
    Column* body;
};

// A password, with an eye that shows it.
class secret_field : public soft_line_edit {
public:
    explicit secret_field(std::string placeholder);
};

Held<soft_line_edit> plain_field(std::string placeholder, int most);
