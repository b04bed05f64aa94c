#include "Systems/UI/chrome_palette.h"

#include <map>

Colour chrome_palette::color(const Colour& source, float saturation) {
    return source.saturated(saturation);
}

Picture chrome_palette::texture(const Picture& source, float saturation) {
    static std::map<std::pair<std::shared_ptr<Picture::Source>, float>, Picture> made;
    if (!source)
        return source;
    const auto key = std::pair(source.source(), saturation);
    auto found = made.find(key);
    if (found == made.end()) {
        Image image = source.whole().image();
        if (image.empty())
            return source;
        image.saturate(saturation);
        found = made.emplace(key, Picture(std::move(image))).first;
    }
    return source.is_part() ? found->second.part(source.area()) : found->second;
}
