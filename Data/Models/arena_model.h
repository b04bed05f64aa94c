// arena_model.h
// The arena: ranks and rating, modes, token pay, its gear sets, and what a refusal of arena or group finder says.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "Platform/Core/colour.h"
#include "Platform/Core/value.h"

namespace arena_model {

// Picture paths. `BOSS` takes the id of a finder board, `COIN` the number of a frame.
#define ARENA_ART "Data/Art/Retro/ui/arena/"
inline constexpr char TOKEN[] = ARENA_ART "token.png";
inline constexpr char COIN[] = ARENA_ART "coin_%d.png";
inline constexpr char FOUND[] = ARENA_ART "found.png";
inline constexpr char GATHERED[] = ARENA_ART "gathered.png";
inline constexpr char BOSS[] = ARENA_ART "boss_%s.png";
#undef ARENA_ART
inline constexpr int COIN_FRAMES = 8;

struct Pay {
    int64_t base = 0;
    int64_t first = 0;
    int64_t total = 0;
};

// What a gear set does in fights between players, in percent.
struct Pvp {
    double resilience = 0;
    double power = 0;
};

const Value& rules();
Value ranks();
Value gear();

// Ranks count from 1; an id outside the table gives its nearest row.
Value rank(int64_t id);
// Nothing at the highest rank.
Value next_rank(int64_t id);
// The rank of whoever has that rating.
int64_t rank_at(int64_t rating);
// What a fight changes in one's own rating: `won` is 1, 0, or 0.5 for a draw. Nobody grows by beating the weak.
int64_t rating_change(int64_t own, int64_t other, double won);
// The share of the way from this rank to the next, 0 to 1.
double progress(double rating, int64_t id);

// The path itself where the picture exists, else nothing.
std::string picture(std::string_view path);
std::string emblem(int64_t rank_id);
std::string emblem_of(const Value& gear_set);

// "duel", "ranked", or nothing for a level that is too low.
std::string mode_for(int64_t level);
// "ДУЭЛЬ", "РЕЙТИНГ"
std::string mode_title(std::string_view mode);
Pay pay(std::string_view mode, bool first_ready, int64_t multiplier);

// "1,50"
std::string ratio(double value);
// "+12,5%"
std::string percent(double value);
// "01:00"
std::string clock(double seconds);

Value gear_set(std::string_view id);
// The set that an item belongs to, by the item's id; nothing for other items.
Value set_of(std::string_view item_id);
// The colour of an item's set; white for other items.
Colour accent(std::string_view item_id);
// Whether the player has such an item on them, worn or in the bank.
bool owns(const Value& profile, std::string_view item_id);
// Why a set isn't sold to somebody of that level whose rating was once that high: the code of the refusal, or null.
const char* refuses(const Value& gear_set, int64_t level, int64_t peak);
int64_t owned_count(const Value& profile, const Value& gear_set);
Pvp set_pvp(const Value& gear_set);
// What is worn does together, each set with its bonus.
Pvp worn_pvp(const Value& profile);

// What a refusal says; empty for codes of others.
std::string message(std::string_view code);

}
