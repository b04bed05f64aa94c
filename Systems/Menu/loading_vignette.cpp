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

// With the middle of its upper edge there.
Rect below(Point top, Size size) {
    return {top - Point{size.x / 2, 0}, size};
}

Rect shade_of(const Rect& area, Size larger) {
    return {area.place() - larger / 2, area.size() + larger};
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
    _figure->set_picture(
        sheet.part({static_cast<double>(index % 2) * cell.x, static_cast<double>(index / 2) * cell.y, cell.x, cell.y}));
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
    constexpr double GAP = 18, ABOVE_BUTTON = 24;
    const Rect room = safe_layout::rect().grown(-EDGE);
    const Point top{room.center().x, room.y}, bottom{top.x, room.bottom()};
    const bool waiting = !_enter->visible();

    const Rect name = below(top + Point{0, 0.15 * room.height},
                            {std::min(700.0, 0.58 * room.width), std::min(230.0, 0.29 * room.height)});
    place(*_wordmark, name);
    place(*_wordmark_shade, shade_of(name, {200, 130}));

    const Size button{std::min(460.0, room.width), 88};
    const Rect enter = below(bottom - Point{0, button.y}, button);
    const double width = std::min(620.0, room.width), height = _progress->height_needed(width);
    const Point end = waiting ? bottom : bottom - Point{0, button.y + ABOVE_BUTTON};
    const Rect words = below(end - Point{0, height}, {width, height});
    const double tall = std::clamp(0.19 * room.height, 72.0, 160.0);
    const Rect figure = below({end.x, words.y - GAP - tall}, {width, tall});
    place(*_enter, enter);
    place(*_progress, words);
    place(*_figure, figure);
    place(*_shade, shade_of(waiting                ? figure.with(words)
                            : _progress->visible() ? enter.with(words)
                                                   : enter,
                            {280, 180}));
}
