/*
 * Packs small pictures and letters into the layers of one array texture. A page holds either
 * pictures or letters: places of pictures are given back and reused one by one, while letter pages
 * are emptied whole. Both kinds find room on shelves, and a page is added when none has any. The
 * frame counter, moved on by end_frame, tells which letter pages are still in use.
 */
#include "Platform/Picture/pages.h"

#include <epoxy/gl.h>

#include <algorithm>

namespace {

constexpr int FIRST_PAGES = 4;
// Letters of one screen fill a page or two; more are kept for screens that come back.
constexpr size_t LETTER_PAGES = 4;

unsigned make_texture(int pages, int side = Pages::SIDE) {
    unsigned texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
    // Only one size is given; without this limit the default filter would want smaller ones too,
    // and the texture would be incomplete.
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAX_LEVEL, 0);
    glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_RGBA8, side, side, pages, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    return texture;
}

}

// Attaches each layer and size in turn to a reading framebuffer and copies from there. The former
// reading framebuffer is bound again, but the array binding stays on the target.
void copy_layers(unsigned from, unsigned to, const Layers& layers) {
    int before = 0;
    unsigned reading = 0;
    glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &reading);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, reading);
    glBindTexture(GL_TEXTURE_2D_ARRAY, to);
    for (int layer = 0; layer < layers.count; layer++)
        for (int size = 0; size < layers.sizes; size++) {
            glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, from, size, layer);
            glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, size, 0, 0, layer, 0, 0, std::max(layers.width >> size, 1),
                                std::max(layers.height >> size, 1));
        }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<unsigned>(before));
    glDeleteFramebuffers(1, &reading);
}

Pages& Pages::all() {
    // Never destroyed: pictures kept until the end of the program give their places back.
    thread_local auto* pages = new Pages;
    return *pages;
}

// The room stays 0, so the first page taken replaces this with an array of full form.
void Pages::begin_small() {
    _texture = make_texture(1, 4);
}

// Takes the lowest shelf that is high enough and has width left. For a height of 20, a shelf above
// 27 is passed over while a new one fits below. Gives nowhere when the page is full; places must
// be no wider than SIDE.
Pages::Spot Pages::_take_on(int page, int width, int height) {
    std::vector<Shelf>& shelves = _pages[static_cast<size_t>(page)].shelves;
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves)
        if (shelf.height >= height && shelf.taken + width <= SIDE && (!best || shelf.height < best->height))
            best = &shelf;
    const int top = shelves.empty() ? 0 : shelves.back().top + shelves.back().height;
    // A shelf much too high is left for higher ones while there is room below.
    if ((!best || best->height > height + height / 4 + 2) && top + height <= SIDE)
        best = &shelves.emplace_back(Shelf{top, height, 0});
    if (!best)
        return {};
    const Spot spot{page, {best->taken, best->top, width, height}};
    best->taken += width;
    return spot;
}

// A page's number is its layer, and the old layers are copied, so spots handed out before stay
// valid. The room goes 4, 8, 16.
int Pages::_add_page(bool for_letters) {
    const int page = static_cast<int>(_pages.size());
    if (page == _room) {
        const int room = std::max(FIRST_PAGES, 2 * _room);
        const unsigned larger = make_texture(room);
        copy_layers(_texture, larger, {SIDE, SIDE, _room});
        glDeleteTextures(1, &_texture);
        _texture = larger;
        _room = room;
    }
    _pages.push_back({.has_letters = for_letters, .used = _frame});
    return page;
}

// A free place may be up to an eighth larger each way: for 40 by 40, at most 45 by 45.
Pages::Spot Pages::take(int width, int height) {
    for (auto free = _free.lower_bound({width, height}); free != _free.end() && free->first.first <= width + width / 8;
         ++free)
        if (free->first.second >= height && free->first.second <= height + height / 8) {
            const Spot spot = free->second;
            _free.erase(free);
            return {spot.page, {spot.area.x, spot.area.y, width, height}};
        }
    for (size_t page = 0; page < _pages.size(); page++)
        if (!_pages[page].has_letters)
            if (const Spot spot = _take_on(static_cast<int>(page), width, height); spot.exists())
                return spot;
    return _take_on(_add_page(false), width, height);
}

// Only for places from take: a letter page is emptied as a whole, so its places could be handed
// out twice.
void Pages::give_back(const Spot& spot) {
    if (spot.exists())
        _given_back.push_back(spot);
}

int Pages::_oldest_letters() const {
    int oldest = -1;
    for (size_t page = 0; page < _pages.size(); page++) {
        const Page& p = _pages[page];
        // A use count of 1 means that only the page itself holds its pin.
        const bool is_free = p.has_letters && p.used < _frame && p.pin.use_count() == 1;
        if (is_free && (oldest < 0 || p.used < _pages[static_cast<size_t>(oldest)].used))
            oldest = static_cast<int>(page);
    }
    return oldest;
}

Pages::Spot Pages::take_for_letter(int width, int height, int& emptied) {
    emptied = -1;
    size_t with_letters = 0;
    for (size_t page = 0; page < _pages.size(); page++) {
        if (!_pages[page].has_letters)
            continue;
        with_letters++;
        if (const Spot spot = _take_on(static_cast<int>(page), width, height); spot.exists())
            return spot;
    }
    // When each letter page is pinned or used in this frame, none can be emptied and one more is
    // added past the limit.
    if (with_letters >= LETTER_PAGES)
        emptied = _oldest_letters();
    if (emptied < 0)
        return _take_on(_add_page(true), width, height);
    _pages[static_cast<size_t>(emptied)].shelves.clear();
    return _take_on(emptied, width, height);
}

void Pages::write(const Spot& spot, const Pixel* pixels) {
    glBindTexture(GL_TEXTURE_2D_ARRAY, _texture);
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, spot.area.x, spot.area.y, spot.page, spot.area.width, spot.area.height, 1,
                    GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

const Pages::Spot& Pages::white() {
    if (!_white.exists()) {
        const Image image(8, 8, {255, 255, 255, 255});
        _white = take(image.width(), image.height());
        write(_white, image.pixels());
    }
    return _white;
}

// Counting up lets letter pages used in the frame just ended be emptied, unless they are pinned.
void Pages::end_frame() {
    _frame++;
    for (const Spot& spot : _given_back)
        _free.insert({{spot.area.width, spot.area.height}, spot});
    _given_back.clear();
}
