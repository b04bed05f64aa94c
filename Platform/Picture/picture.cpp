/*
 * Loads pictures by path and lets all who ask for the same one share its source. A path gets its
 * ending first, then source_of looks in the table, reads on a miss and puts a hatched picture
 * where nothing could be read. A Picture is only a handle on such a source, with a part of it if
 * one was cut out.
 */
#include "Platform/Picture/picture.h"

#include <algorithm>
#include <unordered_map>

#include "Platform/Core/format.h"
#include "Platform/Core/log.h"
#include "Platform/Files/packaged.h"
#include "Platform/Picture/source.h"

namespace {

// What was loaded stays for the next who asks, until this many bytes are kept that nobody holds.
constexpr size_t KEPT_BYTES = 64 << 20;

struct Kept {
    std::shared_ptr<Picture::Source> source;
    int64_t asked = 0;

    // Four bytes a pixel: 1024 by 1024 takes 4 MiB, so 16 such pictures fit while nobody holds
    // them.
    size_t bytes() const { return 4 * static_cast<size_t>(source->width) * static_cast<size_t>(source->height); }
};

std::unordered_map<std::string, Kept>& kept() {
    static std::unordered_map<std::string, Kept> loaded;
    return loaded;
}

int64_t asked = 0;
uint64_t changes = 0;

// A use count of 1 means that only the table holds the source. Those are dropped in the order they
// were last asked for, until the rest fits; pictures in use neither count nor go.
void forget_oldest() {
    std::vector<std::pair<int64_t, std::string>> unheld;
    size_t bytes = 0;
    for (const auto& [key, one] : kept())
        if (one.source.use_count() == 1) {
            bytes += one.bytes();
            unheld.emplace_back(one.asked, key);
        }
    std::sort(unheld.begin(), unheld.end());
    for (size_t i = 0; i < unheld.size() && bytes > KEPT_BYTES; i++) {
        const auto oldest = kept().find(unheld[i].second);
        bytes -= oldest->second.bytes();
        kept().erase(oldest);
    }
}

// Only a dot after the last slash counts: a.b/c becomes a.b/c.png. Without a slash the search
// starts at 0, as npos + 1 wraps around.
std::string with_ending(std::string_view path) {
    const bool has_ending = path.find('.', path.rfind('/') + 1) != std::string_view::npos;
    return std::string(path) + (has_ending ? "" : ".png");
}

Image hatched() {
    Image image(32, 32, {40, 30, 40, 160});
    for (int y = 0; y < 32; y++)
        for (int x = 0; x < 32; x++)
            if ((x + y) % 8 < 2 || x == 0 || y == 0 || x == 31 || y == 31)
                image.set(x, y, {150, 70, 130, 200});
    return image;
}

// What is known under a path, or else what `read` gives: null for nothing.
template <class Read>
std::shared_ptr<Picture::Source> source_of(const std::string& path, Area wanted, const Read& read) {
    // Each wanted size has an entry of its own, such as a.png@32x16 beside a.png.
    const std::string key = wanted.empty() ? path : path + worded("@%dx%d", wanted.width, wanted.height);
    Kept& one = kept()[key];
    one.asked = ++asked;
    if (one.source)
        return one.source;
    std::shared_ptr<Picture::Source> source = read();
    const bool exists = source != nullptr;
    // The hatched picture is kept like others, so the file isn't tried again while its entry
    // stays.
    if (!exists) {
        tell_once("missing or damaged picture: " + path);
        source = std::make_shared<Picture::Source>(hatched());
    }
    source->path = path;
    source->wanted = wanted;
    source->exists = exists;
    one.source = source;
    // The local source is a second holder here, so the new entry can't be the one dropped.
    forget_oldest();
    return source;
}

}

Picture::Picture() = default;

Picture::Picture(Image image) {
    if (!image.empty())
        _source = std::make_shared<Source>(std::move(image));
}

Picture::Picture(std::vector<Image> sizes) {
    if (!sizes.empty())
        _source = std::make_shared<Source>(std::move(sizes));
}

Picture Picture::load(std::string_view path) {
    return load(path, {});
}

Picture Picture::load(std::string_view path, Area wanted) {
    Picture picture;
    const std::string file = with_ending(path);
    if (!path.empty())
        picture._source = source_of(file, wanted, [&] {
            Image image = Image::load(file, wanted);
            return image.empty() ? nullptr : std::make_shared<Source>(std::move(image));
        });
    return picture;
}

// The sizes are used only if nothing is kept under the path yet; otherwise the earlier source
// stays and they are dropped.
Picture Picture::keep(std::string_view path, std::vector<Image> sizes) {
    Picture picture;
    picture._source = source_of(with_ending(path), {},
                                [&] { return sizes.empty() ? nullptr : std::make_shared<Source>(std::move(sizes)); });
    return picture;
}

bool Picture::exists(std::string_view path) {
    return !path.empty() && packaged::exists(with_ending(path));
}

// Looks only for the entry without a wanted size, and a hatched picture counts as well.
bool Picture::holds(std::string_view path) {
    return kept().contains(with_ending(path));
}

bool Picture::exists() const {
    return _source && _source->exists;
}

Rect Picture::area() const {
    if (_part || !_source)
        return _part.value_or(Rect());
    return {0, 0, static_cast<double>(_source->width), static_cast<double>(_source->height)};
}

const std::string& Picture::path() const {
    static const std::string none;
    return _source ? _source->path : none;
}

// The area is relative to this picture's own: in a part at 10, 10 of 32 by 32, asking for 8, 0,
// 40, 16 gives 18, 10, 24, 16.
Picture Picture::part(const Rect& area) const {
    Picture picture = *this;
    const Rect own = this->area();
    picture._part = area.moved(own.place()).cut(own);
    return picture;
}

Picture Picture::whole() const {
    Picture picture = *this;
    picture._part.reset();
    return picture;
}

// Changes the shared source, so other pictures that hold it change as well, whatever their part.
void Picture::update(const Image& image) {
    if (!_source || image.empty())
        return;
    _source->update(image);
    note_picture_change();
}

Image Picture::image() const {
    if (!_source)
        return {};
    const Rect r = area();
    Image image = _source->image();
    return _part ? image.part({static_cast<int>(r.x), static_cast<int>(r.y), static_cast<int>(r.width),
                               static_cast<int>(r.height)})
                 : image;
}

// Whoever remembers the number can tell later that some picture has changed, but not which.
uint64_t picture_changes() {
    return changes;
}

void note_picture_change() {
    changes++;
}
