// The part of `item_sources` that tells the player where a quest sends him.
#include <algorithm>

#include "Data/Models/item_sources.h"

namespace {

using Way = ItemSource::Way;

struct Words {
    Way way;
    const char* goal;
};
// What is easier comes first.
constexpr Words WORDS[] = {
    {Way::bought, "у торговцев"},          {Way::filled, "у колодца"},   {Way::found, "в ящиках и шкафах"},
    {Way::taken, "у зверей и врагов"},     {Way::caught, "на рыбалке"},  {Way::cooked, "у костра"},
    {Way::made, "в приложении «Ремесло»"}, {Way::reaped, "в аномалиях"}, {Way::given, "за задания"},
    {Way::earned, "не у торговцев"},       {Way::owned, "с собой"},
};

bool is_for_all(const ItemSource& source) {
    return source.way != Way::bought || !source.where.starts_with("gang_");
}

// The first level at which the thing can be had that way.
int64_t opens(std::string_view item, Way way) {
    int64_t level = item_sources::NEVER;
    for (const ItemSource& source : item_sources::of(item)) {
        int64_t its = source.level;
        for (const auto& [need, count] : source.needs)
            its = std::max(its, item_sources::earliest(need));
        if (source.way == way && is_for_all(source))
            level = std::min(level, its);
    }
    return level;
}

bool is_rare(Way way) {
    return way == Way::given || way == Way::earned || way == Way::owned;
}

// The way that is open first. What comes once, or for other money, counts only for what isn't had otherwise.
const Words* first_way(std::string_view item) {
    const Words* best = nullptr;
    int64_t level = item_sources::NEVER;
    for (const Words& words : WORDS) {
        if (best && is_rare(words.way))
            break;
        if (const int64_t its = opens(item, words.way); its < level) {
            best = &words;
            level = its;
        }
    }
    return best;
}

}

std::string item_sources::goal(Way way) {
    return std::ranges::find(WORDS, way, &Words::way)->goal;
}

std::string item_sources::goal(std::string_view item) {
    const Words* first = first_way(item);
    return first ? first->goal : "";
}
