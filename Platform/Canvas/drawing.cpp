#include "Platform/Canvas/drawing.h"

#include <algorithm>

uint16_t packed(float factor) {
    return static_cast<uint16_t>(std::clamp(factor * 4096 + 0.5f, 0.0f, 65535.0f));
}

std::array<uint16_t, 4> packed(const Colour& factor) {
    return {packed(factor.r), packed(factor.g), packed(factor.b), packed(factor.a)};
}

void Drawing::clear() {
    vertices.clear();
    indices.clear();
    batches.clear();
    materials.clear();
    held.clear();
}

void Drawing::close() {
    if (!batches.empty())
        batches.back().count = indices.size() - batches.back().first;
}

void Drawing::start(const Paint& paint, bool smooth) {
    if (batches.empty() || !(batches.back().paint == paint) || !paint.beneath.empty()) {
        close();
        batches.push_back({paint, indices.size(), 0, false});
    }
    batches.back().smooth |= smooth;
}

int Drawing::add_material(const Material& material) {
    if (!material)
        return -1;
    const auto place = std::find(materials.begin(), materials.end(), material) - materials.begin();
    if (place == std::ssize(materials))
        materials.push_back(material);
    return static_cast<int>(place);
}

void Drawing::hold(std::shared_ptr<const void> thing) {
    if (std::find(held.begin(), held.end(), thing) == held.end())
        held.push_back(std::move(thing));
}
