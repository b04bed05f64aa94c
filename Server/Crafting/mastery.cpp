#include "Server/Crafting/mastery.h"

#include <algorithm>

#include "Data/Models/profession_model.h"
#include "Platform/Core/number.h"

int64_t mastery::practise(Value& profile, std::string_view profession, int64_t level, double share) {
    const Value row = profession_model::active(profile, profession);
    if (row.empty())
        return 0;
    const int64_t learnt = rounded(static_cast<double>(profession_model::lesson(row, level)) * share);
    const int64_t cap = profession_model::cap(row);
    int64_t own = row["level"].whole(1), xp = row["xp"].whole() + learnt;
    while (own < cap && xp >= profession_model::xp_to_next(own))
        xp -= profession_model::xp_to_next(own++);
    // At the rank's last level one waits for the next rank.
    profile.set({"professions", profession, "level"}, own);
    profile.set({"professions", profession, "xp"}, std::min(xp, profession_model::xp_to_next(own)));
    return learnt;
}
