// page.h
// The pages of the gallery. For a new one, write a function that fills a column, and give it a line in "pages.cpp".
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Platform/Core/format.h"
#include "Platform/Interface/label.h"
#include "Platform/Interface/series.h"

class Tree;

struct GalleryPage {
    // As `--page=` and the picture's file have it.
    const char* name;
    const char* title;
    void (*fill)(Column& page);
};

const std::vector<GalleryPage>& gallery_pages();

// What takes the whole window, in one of its states.
struct GalleryScreen {
    std::string name;
    std::string title;
    std::function<void(Control& window)> open;
};

const std::vector<GalleryScreen>& gallery_screens();
// Where a screen shows the field, its place is built and seen from then on.
void wait_for_gallery_place(Tree& tree);

// Whether pictures are being drawn: nobody presses anything, so pages show by themselves what a player would open.
bool gallery_poses();
void set_gallery_poses(bool poses);

std::shared_ptr<Theme> gallery_theme();
Font gallery_font(const char* name);

// A caption with a column below it for the caller to fill; in a row it takes that share of the room.
Column* section(Control& parent, std::string caption, double share = 0);
Row* row_of(Control& parent);
Label* note(Control& parent, std::string text);

// What the player presses first; while pictures are drawn it presses itself.
void add_opener(Control& parent, const char* caption, std::function<void()> open);

// Small pixel pictures, and a large soft one.
Picture medkit_picture();
Picture flask_picture();
Picture glow_picture();
