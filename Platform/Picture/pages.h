// pages.h
// Small pictures and letters share the pages of one texture, so that a whole screen is drawn in few calls.
// For the canvas and for what is drawn; everybody else has `Picture` and `Font`.
#pragma once
#include <map>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "Platform/Picture/image.h"

// An array of textures as the graphics card has it, with so many smaller copies of each, itself among them.
struct Layers {
    int width = 0;
    int height = 0;
    int count = 0;
    int sizes = 1;
};
// To the first layers of another array, which has the same form.
void copy_layers(unsigned from, unsigned to, const Layers& layers);

class Pages {
public:
    // A place on a page, in pixels.
    struct Spot {
        int page = -1;
        Area area;

        bool exists() const { return page >= 0; }
    };

    static constexpr int SIDE = 1024;
    // Larger pictures have textures of their own.
    static constexpr int LARGEST = 256;

    // Of the present thread's graphics context.
    static Pages& all();

    // For a thread that only tries what reads them: a texture of that form, with hardly any pixels.
    void begin_small();

    // For pictures, which come and go one by one.
    Spot take(int width, int height);
    // The place is free once the present frame is drawn.
    void give_back(const Spot& spot);

    // For letters, which go by whole pages: the page used longest ago is emptied when all are full. `emptied` then
    // names it. Whoever keeps drawing from a page without asking again, as recordings do, holds its `pin`.
    Spot take_for_letter(int width, int height, int& emptied);
    void use(int page) { _pages[static_cast<size_t>(page)].used = _frame; }
    std::shared_ptr<const int> pin(int page) const { return _pages[static_cast<size_t>(page)].pin; }

    void write(const Spot& spot, const Pixel* pixels);
    // White all over, with room for places inside it.
    const Spot& white();
    // An array of pages; another one after it has grown.
    unsigned texture() const { return _texture; }
    void end_frame();

private:
    // Rows of places as high as the first one in them.
    struct Shelf {
        int top = 0;
        int height = 0;
        int taken = 0;
    };
    struct Page {
        std::vector<Shelf> shelves = {};
        bool has_letters = false;
        int64_t used = 0;
        std::shared_ptr<const int> pin = std::make_shared<const int>(0);
    };

    Spot _take_on(int page, int width, int height);
    int _add_page(bool for_letters);
    int _oldest_letters() const;

    unsigned _texture = 0;
    int _room = 0;
    int64_t _frame = 1;
    std::vector<Page> _pages;
    // By width and height.
    std::multimap<std::pair<int, int>, Spot> _free;
    std::vector<Spot> _given_back;
    Spot _white;
};
