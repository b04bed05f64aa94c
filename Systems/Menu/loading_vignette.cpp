#include "Systems/Menu/loading_vignette.h"

#include "Systems/Menu/entry_art.h"
#include "Systems/Menu/entry_shade.h"
#include "Systems/UI/pixel_art.h"

namespace {

constexpr double EDGE = 24;
constexpr const char* ENTER = "EnterGame";
// Seconds that each picture of the sheet is seen; they stand in two rows of two.
constexpr double DURATIONS[] = {0.75, 0.26, 0.22, 0.52};
constexpr Colour FIRELIGHT{0.839f, 0.769f, 0.659f};

// Only the shapes count, whatever their colours.
Picture silhouettes() {
    Image sheet = Image::load(entry_art::LOADING);
    const auto count = static_cast<size_t>(sheet.width() * sheet.height());
    for (Pixel* pixel = sheet.pixels(); pixel != sheet.pixels() + count; ++pixel)
        pixel->r = pixel->g = pixel->b = 255;
    return Picture(std::move(sheet));
}

Rect around(Point middle, Size size) {
    return {middle - size / 2, size};
}

}

void loading_vignette::attach(Panel& progress) {
    Node* parent = progress.parent();
    if (dynamic_cast<loading_vignette*>(parent))
        return;
    auto* vignette = parent->insert(progress.index(), make<loading_vignette>());
    vignette->_enter = parent->child<Button>(ENTER);
    vignette->_progress = &progress;
    vignette->add(progress.remove());
    vignette->add(vignette->_enter->remove());
}

void loading_vignette::assemble() {
    set_name("LoadingVignette");
    fill_parent();
    join_group(safe_layout::LISTENERS);
    set_updating(true);
    _wordmark_shade = add<entry_shade>();
    _wordmark_shade->set_opacity(0.52);
    _wordmark = add<pixel_art>(Picture::load(entry_art::WORDMARK));
    _wordmark->set_name("CenteredGameLogo");
    _shade = add<entry_shade>();
    _figure = add<pixel_art>();
    _figure->set_own_tint(FIRELIGHT);
    _show_frame(0);
}

void loading_vignette::_show_frame(size_t index) {
    static const Picture sheet = silhouettes();
    const Size cell = sheet.size() / 2;
    _frame = index;
    _figure->set_picture(sheet.part({static_cast<double>(index % 2) * cell.x, static_cast<double>(index / 2) * cell.y,
                                     cell.x, cell.y}));
}

void loading_vignette::update(double seconds) {
    _figure->set_visible(!_enter->visible());
    _elapsed += seconds;
    if (_elapsed < DURATIONS[_frame])
        return;
    _elapsed -= DURATIONS[_frame];
    _show_frame((_frame + 1) % std::size(DURATIONS));
}

// The button stands alone once the player may press it; after a failure the words stay above it.
void loading_vignette::arrange() {
    constexpr double GAP = 18, BUTTON = 88, ABOVE_BUTTON = 24;
    const Rect room = safe_layout::rect().grown(-EDGE);
    const double middle = room.center().x, width = std::min(620.0, room.width);
    const bool waiting = !_enter->visible();

    const Size name{std::min(700.0, 0.58 * room.width), std::min(230.0, 0.29 * room.height)};
    const Rect wordmark{middle - name.x / 2, room.y + 0.15 * room.height, name.x, name.y};
    place(*_wordmark, wordmark);
    place(*_wordmark_shade, around(wordmark.center(), name + Size{200, 130}));

    const double words = _progress->height_needed(width), figure = std::clamp(0.19 * room.height, 72.0, 160.0);
    const Rect button{middle - std::min(460.0, room.width) / 2, room.bottom() - BUTTON, std::min(460.0, room.width), BUTTON};
    const double bottom = waiting ? room.bottom() : button.y - ABOVE_BUTTON;
    const Rect block{middle - width / 2, bottom - figure - GAP - words, width, figure + GAP + words};
    place(*_figure, {block.place(), {width, figure}});
    place(*_progress, {block.x, bottom - words, width, words});
    place(*_enter, button);
    const bool alone = !waiting && !_progress->visible();
    const Rect shaded = alone ? button : waiting ? block : button.with({block.x, bottom - words, width, words});
    place(*_shade, around(shaded.center(), shaded.size() + Size{280, 180}));
}
