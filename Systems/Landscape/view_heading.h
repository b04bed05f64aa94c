// view_heading.h
// The title of a page that has no picture of its own: a view of the Sector, which darkens towards the words.
#pragma once
#include "Platform/Interface/panel.h"
#include "Platform/Interface/series.h"
#include "Systems/UI/soft_label.h"

class pixel_art;

class view_heading : public Margin {
public:
    // Before a view of the Sector: "village", "wood"…
    explicit view_heading(std::string title, std::string_view view = "village");
    void set_title(std::string title) { _title->set_text(std::move(title)); }
    // Another view than the usual one, where there is one.
    void set_view(const Picture& view);
    // A line below the title.
    void set_line(std::string line);
    // Only as high as its title, for a page that needs the height.
    void set_low();
    // Beside the title, for what the player may press.
    Row* tools;

    // For other heads before a view: words at the left lie in the dark, as do tools at the right, if they are so wide.
    static void draw_shade(Canvas& canvas, Size size, double tools);

protected:
    void fit(double width) override;

private:
    bool _low = false;
    pixel_art* _view;
    soft_label* _title;
    soft_label* _line;
};
