#include "Systems/Retro/Figures/wardrobe.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <vector>

namespace {

using wardrobe::Drawing;
using Row = std::pair<std::string, Drawing>;

constexpr size_t KEPT = 14;

std::mutex guard;
// The latest last.
std::vector<Row> last;

thread_local int open = 0;
thread_local std::map<std::string, Drawing> at_hand;

Drawing kept(const std::string& path) {
    const std::lock_guard lock(guard);
    const auto known = std::ranges::find(last, path, &Row::first);
    if (known == last.end())
        return {};
    std::rotate(known, known + 1, last.end());
    return last.back().second;
}

void keep(const std::string& path, const Drawing& drawing) {
    const std::lock_guard lock(guard);
    // Another thread may have read it, too.
    std::erase_if(last, [&path](const Row& row) { return row.first == path; });
    last.emplace_back(path, drawing);
    if (last.size() > KEPT)
        last.erase(last.begin());
}

}

Drawing wardrobe::get(const std::string& path) {
    if (const auto near = at_hand.find(path); near != at_hand.end())
        return near->second;
    Drawing drawing = kept(path);
    if (!drawing) {
        drawing = std::make_shared<const Image>(Image::load(path));
        keep(path, drawing);
    }
    if (open > 0)
        at_hand.emplace(path, drawing);
    return drawing;
}

wardrobe::Open::Open() {
    open++;
}

wardrobe::Open::~Open() {
    if (--open == 0)
        at_hand.clear();
}
