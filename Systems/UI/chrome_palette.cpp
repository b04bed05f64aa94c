#include "Systems/UI/chrome_palette.h"

#include <map>

namespace {

using Key = std::pair<std::shared_ptr<Picture::Source>, float>;

std::map<Key, Picture>& copies() {
    static std::map<Key, Picture> made;
    return made;
}

}

Colour chrome_palette::color(const Colour& source, float saturation) {
    return source.saturated(saturation);
}

Picture chrome_palette::texture(const Picture& source, float saturation) {
    if (!source)
        return source;
    const Key key(source.source(), saturation);
    auto found = copies().find(key);
    if (found == copies().end()) {
        Image image = source.whole().image();
        if (image.empty())
            return source;
        image.saturate(saturation);
        found = copies().emplace(key, Picture(std::move(image))).first;
    }
    return source.is_part() ? found->second.part(source.area()) : found->second;
}

std::vector<Image> chrome_palette::worn(Image image) {
    image.saturate(SATURATION);
    return with_smaller(std::move(image));
}

void chrome_palette::keep(const Picture& source, std::vector<Image> sizes) {
    copies().try_emplace(Key(source.source(), SATURATION), std::move(sizes));
}
